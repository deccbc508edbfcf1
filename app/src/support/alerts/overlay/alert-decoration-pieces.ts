import './alert-decoration.css'
import { element } from '@qiv/events/element'
import { colour, record } from '../../../base/core/normalize.ts'
import { drawIcon } from '../../../base/overlay-server/overlay/draw-icon.ts'
import type { AlertDecorationPlan } from '../alert-decoration.ts'
import { spark } from '../alert-icons.ts'
import { lightsArt, ornamentArt, snowArt } from './decoration-art.ts'

function drawn(name: string, art: string): HTMLElement {
  const { documentElement } = new DOMParser().parseFromString(art, 'image/svg+xml')
  return element('div', { class: name }, document.importNode(documentElement, true))
}

/** In `em` of the card: as wide as the card itself, and as a usual picture. */
const WIDE = 50
const NARROW = 21

/** Evenly round the four edges, clockwise from the corner at the upper left. */
function sparkle(index: number, count: number): HTMLElement {
  const round = ((index + 0.5) / count) * 4
  const along = `${(round % 1) * 100}%`
  const back = `${(1 - (round % 1)) * 100}%`
  const edges = [
    { left: along, top: '0' },
    { left: '100%', top: along },
    { left: back, top: '100%' },
    { left: '0', top: back },
  ]
  const piece = element('span', { class: 'twinkle', 'data-turn': String(index % 4) }, drawIcon(spark))
  Object.assign(piece.style, edges[Math.floor(round)])
  return piece
}

/**
 * The parts of the project's design that dress one alert, to lie behind all that it shows. They react to the moment, such
 * as "raid", where the design has them do so.
 */
export function createDecoration(plan: AlertDecorationPlan, design: unknown, moment: string): HTMLElement {
  const { collection, palette, parts, snow, sparkles } = plan
  const { primary, secondary, motion, spookyReactions, spookyIntensity } = record(design)
  const width = plan.frame || !plan.mediaSafe ? WIDE : NARROW
  const shows = (part: (typeof parts)[number]) => parts.includes(part)
  const pieces = [
    shows('lights') && drawn('edgeLights', lightsArt(collection, width)),
    shows('snow') && drawn('settledSnow', snowArt(snow, width)),
    ...['left', 'right'].map((side) => shows('ornaments') && drawn(`ornament ${side}`, ornamentArt[collection] ?? '')),
    ...Array.from({ length: sparkles }, (_, index) => sparkle(index, sparkles)),
  ]
  const reacts = palette ? spookyReactions !== false : spookyReactions === true
  const root = element(
    'div',
    {
      class: 'alertDecoration',
      'data-collection': palette ? 'palette' : collection,
      'data-moment': reacts ? moment : undefined,
      'data-motion': motion === true ? 'on' : 'off',
      'data-intensity': typeof spookyIntensity === 'string' ? spookyIntensity : undefined,
    },
    ...pieces.filter((piece) => piece !== false),
  )
  const own = palette || collection === 'midnight-halloween' ? { '--one': primary, '--two': secondary } : {}
  for (const [name, value] of Object.entries(own)) {
    const chosen = colour(value, '')
    if (chosen) root.style.setProperty(name, chosen)
  }
  return root
}
