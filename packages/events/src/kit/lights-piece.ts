import './lights.css'
import { element } from '../element.ts'
import { bulbPictures } from '../theme-kit-winter.ts'
import type { DrawnLights, DrawnPiece } from './drawn-piece.ts'

/** Between two bulbs, in units, and how large they then are. */
const BULB = { least: 30, most: 96, share: 1.05 }

const pictures = new Map<string, ReturnType<typeof bulbPictures>>()

function picturesOf(style: string, colour: string) {
  const key = `${style} ${colour}`
  const known = pictures.get(key) ?? bulbPictures(style, colour)
  pictures.set(key, known)
  return known
}

/** Bulbs differ by their number alone, so that every page shows the same string. */
const spread = (place: number, by: number, of: number) => ((place * by) % of) / (of - 1)

/** When the bulb twinkles, and when it has its turn. All of them began in the past. */
function timing(place: number, count: number, { mode, speed }: DrawnPiece['motion']): Record<string, string> {
  const far = spread(place, 6151, 89)
  const period = (1.5 - speed / 100) * (mode === 'sparkle' ? 1.3 + 1.3 * far : 3.2 + 3.8 * far)
  const cycle = 2.6 - (2.1 * speed) / 100
  return {
    '--twinkle': `${period.toFixed(2)}s`,
    '--twinkle-start': `${(-period * spread(place, 3571, 97)).toFixed(2)}s`,
    '--cycle': `${cycle.toFixed(2)}s`,
    '--flow-start': `${(-cycle * (1 - place / count)).toFixed(2)}s`,
  }
}

/** A wire with bulbs, as wide as what it stands in. `across` is that width in units. */
export function createLights(
  { count, sag, colors }: DrawnLights,
  motion: DrawnPiece['motion'],
  style: string,
  across: number,
): HTMLElement {
  const droop = sag / 100
  const height = 14 + 30 * droop
  const size = Math.min(BULB.most, Math.max(BULB.least, (across / count) * BULB.share))
  const wire = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  wire.setAttribute('viewBox', `0 0 100 ${height}`)
  wire.setAttribute('preserveAspectRatio', 'none')
  const line = style === 'cartoon' ? 'stroke="#1c2a1f" stroke-width="2"' : 'stroke="#0f1510" stroke-width="1.4"'
  wire.innerHTML = `<path d="M0 3Q50 ${3 + 50 * droop} 100 3" fill="none" ${line} vector-effect="non-scaling-stroke"/>`

  const glow = 0.35 + (0.65 * motion.brightness) / 100
  const bulbs = Array.from({ length: count }, (_, place) => {
    const along = (place + 0.5) / count
    const { dark, lit } = picturesOf(style, colors[place % colors.length]!)
    const light = element('i', { class: 'kitLit' })
    const bulb = element('i', { class: 'kitBulb' }, light)
    bulb.style.left = `${along * 100}%`
    bulb.style.top = `${((3 + 100 * droop * along * (1 - along)) / height) * 100}%`
    bulb.style.backgroundImage = dark
    light.style.backgroundImage = lit
    const own = style === 'cartoon' ? 1 : 0.8 + 0.2 * spread(place, 7919, 23)
    for (const [name, value] of Object.entries({ ...timing(place, count, motion), '--glow': (glow * own).toFixed(2) }))
      light.style.setProperty(name, value)
    return bulb
  })
  const root = element('div', { class: 'kitLights', 'data-mode': motion.mode }, wire, ...bulbs)
  root.style.aspectRatio = `100 / ${height}`
  root.style.setProperty('--bulb', `${(size / 10).toFixed(2)}em`)
  return root
}
