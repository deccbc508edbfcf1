import { whenNeeded } from '../../core/when-needed.ts'

/** Making a formatter is slow, most of all the first one. */
const time = whenNeeded(() => new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit' }))
const day = whenNeeded(() => new Intl.DateTimeFormat('en-US', { weekday: 'short', day: 'numeric', month: 'short' }))

/** The time of day as the creator's computer writes it; an empty text when there is no moment. */
export function clockTime(moment: string | number | undefined): string {
  const date = new Date(moment || Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : time().format(date)
}

/** The same, with the day where that isn't today. */
export function momentInWords(moment: string | number | undefined): string {
  const date = new Date(moment || Number.NaN)
  const today = date.toDateString() === new Date().toDateString()
  return [!today && clockTime(moment) && day().format(date), clockTime(moment)].filter(Boolean).join(', ')
}
