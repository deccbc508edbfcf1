const formats = new Map<string, Intl.NumberFormat>()

/** "$25.00". A fundraiser may have thousands of donors, and each new format costs more than all its texts. */
export function currencyText(amount: number, currency: string): string {
  const format = formats.get(currency) ?? new Intl.NumberFormat('en-US', { style: 'currency', currency })
  formats.set(currency, format)
  return format.format(amount)
}

/** "$1,250", and cents only where there are some. */
export function moneyText(amount: number, currency: string): string {
  return currencyText(amount, currency).replace(/\.0+$/, '')
}
