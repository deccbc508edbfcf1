import './time-figures.css'
import { element } from '@qiv/events/element'

/** Writes a time whose figures keep their places while it counts, whatever typeface the project wears. */
export function writeTime(place: HTMLElement, time: string): void {
  if (place.textContent === time) return
  const signs = Array.from(time, (sign) =>
    /\d/.test(sign) ? element('span', { class: 'timeFigure', text: sign }) : sign,
  )
  place.replaceChildren(...signs)
}
