import './celebrate.css'
import { element } from '@qiv/events/element'

const PIECES = 64
const usual = ['#ffd35c', '#ffffff', 'var(--accent)', 'var(--accent-light)']

/** Paper that flies up behind the winner's name and falls. The style sheet moves each piece by its own numbers. */
export function celebrate(colours: readonly string[] = usual): HTMLElement {
  const sky = element('div', { class: 'confetti' })
  for (let place = 0; place < PIECES; place += 1) {
    const piece = element('i')
    const side = place % 2 === 0 ? -1 : 1
    const far = Math.random()
    const numbers = {
      '--x': `${(side * (2 + far * 15)).toFixed(2)}em`,
      '--up': `${(-4 - Math.random() * 11 * (1.15 - far * 0.6)).toFixed(2)}em`,
      '--turn': `${Math.round(side * (360 + Math.random() * 900))}deg`,
      '--late': `${Math.round(Math.random() * 220)}ms`,
      '--long': `${Math.round(2300 + Math.random() * 1500)}ms`,
      '--colour': colours[place % colours.length]!,
    }
    for (const [name, value] of Object.entries(numbers)) piece.style.setProperty(name, value)
    sky.append(piece)
  }
  // What has fallen needs no place on the stream any more.
  setTimeout(() => sky.remove(), 4200)
  return sky
}
