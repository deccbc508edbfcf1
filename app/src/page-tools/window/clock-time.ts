/** Making one costs more than the row that it writes for. */
const format = new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit' })

/** The time of day as the creator's computer writes it; nothing for no moment. */
export function clockTime(moment: string | number | undefined): string {
  const time = new Date(moment || Number.NaN)
  return Number.isNaN(time.getTime()) ? '' : format.format(time)
}
