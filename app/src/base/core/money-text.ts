const formats = new Map<string, Intl.NumberFormat>()

/** "$25.00". A fundraiser may have thousands of donors, and each new format costs more than all its texts. */
export function currencyText(amount: number, currency: string): string {
  const format = formats.get(currency) ?? new Intl.NumberFormat('en-US', { style: 'currency', currency })
  formats.set(currency, format)
  return format.format(amount)
}

/**
 * What somebody means who writes "12,50", "1,250.00" or "1.250,00"; `NaN` for what is no sum. Money has two digits behind
 * its point, so three are thousands.
 */
export function readMoney(written: string): number {
  const sum = written.replace(/[\s'’\p{Sc}]/gu, '')
  const parts = /^(\d*|[1-9]\d{0,2}(?:,\d{3})+|[1-9]\d{0,2}(?:\.\d{3})+)(?:[.,](\d{0,2}))?$/.exec(sum)
  return parts ? Number(`${parts[1]!.replace(/\D/g, '')}.${parts[2] ?? ''}`) : Number.NaN
}

/** "$1,250", and cents only where there are some. */
export function moneyText(amount: number, currency: string): string {
  return currencyText(amount, currency).replace(/\.0+$/, '')
}
