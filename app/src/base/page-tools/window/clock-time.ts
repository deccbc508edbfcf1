/** Made once, because making a formatter is slow. */
const format = new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit' })
const day = new Intl.DateTimeFormat([], { weekday: 'short', day: 'numeric', month: 'short' })

/** The time of day as the creator's computer writes it; an empty text when there is no moment. */
export function clockTime(moment: string | number | undefined): string {
  const time = new Date(moment || Number.NaN)
  return Number.isNaN(time.getTime()) ? '' : format.format(time)
}

/** The same, with the day where that isn't today. */
export function momentInWords(moment: string | number | undefined): string {
  const time = new Date(moment || Number.NaN)
  const today = time.toDateString() === new Date().toDateString()
  return [!today && clockTime(moment) && day.format(time), clockTime(moment)].filter(Boolean).join(', ')
}
