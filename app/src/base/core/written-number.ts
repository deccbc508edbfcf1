const digit = /\p{Nd}/u

/** The digits of every script stand in a row from nought to nine. */
function plainDigit(letter: string): string {
  const code = letter.codePointAt(0)!
  let value = 0
  while (digit.test(String.fromCodePoint(code - value - 1))) value += 1
  return String(value % 10)
}

/** Thousands, or lakhs, with the point that can follow them. */
const grouped = [
  /^(-?)([1-9]\d{0,2}(?:,\d{2,3})*,\d{3})(?:\.(\d*))?$/,
  /^(-?)([1-9]\d{0,2}(?:\.\d{2,3})*\.\d{3})(?:,(\d*))?$/,
]

/**
 * The number that somebody means who writes "1.000", "1,000", "1 000", "12,5", "1.234,5" or "١٢", as people do it in
 * their countries; `NaN` for what is none. Three digits behind a single point are `thousands`, unless nothing so large can
 * be meant.
 */
export function readNumber(written: string, thousands = true): number {
  const number = written
    .normalize('NFKC')
    .replace(/[\s\p{Cf}'’٬]/gu, '')
    .replace('−', '-')
    .replace('٫', '.')
    .replace(/\p{Nd}/gu, plainDigit)
  for (const form of thousands ? grouped : []) {
    const [, sign, whole, fraction = ''] = form.exec(number) ?? []
    if (whole) return Number(`${sign}${whole.replace(/\D/g, '')}.${fraction}`)
  }
  return /^-?(?:\d+[.,]?\d*|[.,]\d+)$/.test(number) ? Number(number.replace(',', '.')) : Number.NaN
}

/** What `readNumber` reads as this number; empty for none. */
export function writeNumber(number: number, thousands = true): string {
  if (Number.isNaN(number)) return ''
  const plain = String(number)
  return readNumber(plain, thousands) === number ? plain : `${plain}0`
}
