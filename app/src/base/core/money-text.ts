import { readNumber } from './written-number.ts'

const formats = new Map<string, Intl.NumberFormat>()

/** "$25.00". A fundraiser may have thousands of donors, and each new format costs more than all its texts. */
export function currencyText(amount: number, currency: string): string {
  const format = formats.get(currency) ?? new Intl.NumberFormat('en-US', { style: 'currency', currency })
  formats.set(currency, format)
  return format.format(amount)
}

/** "$", "US$", "USD", and those that have no sign of their own. */
const currency = '(?:[A-Z]{0,2}\\p{Sc}|[A-Z]{3}|[Kk]r|zł|Kč|Ft|Rs|RM|R)'
const around = new RegExp(`^\\s*${currency}\\.?(?=[\\s\\d])|(?<=[\\s\\d.,-])${currency}\\.?\\s*$`, 'gu')

/** The sum that somebody means who writes "12,50", "$1,250.00", "1.250,00 €" or "250.–"; `NaN` for what is none. */
export function readMoney(written: string): number {
  const sum = readNumber(written.replace(around, '').replace(/[.,][-–—]\s*$/, ''))
  // Money has two digits behind its point.
  return sum >= 0 && Number(sum.toFixed(2)) === sum ? sum : Number.NaN
}

/** "$1,250", and cents only where there are some. */
export function moneyText(amount: number, currency: string): string {
  return currencyText(amount, currency).replace(/\.0+$/, '')
}
