/** Made once, because making a formatter is slow. */
const format = new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit' })

/** The time of day as the creator's computer writes it; an empty text when there is no moment. */
export function clockTime(moment: string | number | undefined): string {
  const time = new Date(moment || Number.NaN)
  return Number.isNaN(time.getTime()) ? '' : format.format(time)
}
