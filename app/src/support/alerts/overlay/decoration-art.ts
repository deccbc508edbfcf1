/** The pieces that dress an alert, drawn as SVG. Colours come from `alert-decoration.css`; nothing here is anybody's text. */

/** An `em` of the card is this many units of a drawing. */
const UNITS = 20

interface Point {
  x: number
  y: number
}

/** A cord that hangs in bows from the upper edge, with bulbs on it. */
function stringLights(width: number): string {
  // The width has to be at least 100 units for one bow. At 640 units there are 3 bows, each about
  // 213 wide.
  const bows = Math.round(width / 200)
  const bow = width / bows
  const sag = 70
  const bulbs = Array.from({ length: bows * 3 }, (_, index): Point => {
    const along = ((index % 3) + 0.5) / 3
    // Follows the same curve as the cord below, so the bulbs sit on it. They hang at 1/6, 1/2 and
    // 5/6 of each bow; the middle one is at 10 + 2 × 0.5 × 0.5 × 70 = 45. Changing the cord's
    // control point means changing this too.
    return { x: bow * (Math.floor(index / 3) + along), y: 10 + 2 * along * (1 - along) * sag }
  })
  // Each `q` is relative to where the last bow ended, so the same piece can simply be repeated.
  const cord = `<path class="cord" d="M0 10${` q${bow / 2} ${sag} ${bow} 0`.repeat(bows)}"/>`
  return frame(width, 120, cord + bulbs.map(bulb).join(''))
}

/**
 * The origin is the point on the cord, and the bulb hangs below it. `data-turn` runs 0, 1, 2 and
 * sorts the lights into three groups.
 */
function bulb({ x, y }: Point, index: number): string {
  return `<g class="light" data-turn="${index % 3}" transform="translate(${x} ${y})"><circle class="halo" r="26" cy="15"/><path class="socket" d="M-5-2h10v8h-10z"/><path class="glass" d="M-6 6h12c4 8 5 14 0 20-2 3-4 5-6 7-2-2-4-4-6-7-5-6-4-12 0-20z"/></g>`
}

function lamps(width: number, apart: number, y: number): string {
  // `apart` is only a wish: the count is rounded and the lamps are spread evenly. At 640 units and
  // 77 apart there are 8 lamps, 80 units from each other, the first at 40.
  const count = Math.round(width / apart)
  const lamp = (_: unknown, index: number) =>
    `<g class="light" data-turn="${index % 3}" transform="translate(${((index + 0.5) * width) / count} ${y})"><circle class="halo" r="24"/><circle class="glass" r="8"/></g>`
  return Array.from({ length: count }, lamp).join('')
}

/** A light fades towards its edge. */
const shine =
  '<radialGradient id="alertShine"><stop class="shineColour" offset="0"/><stop class="shineColour" offset="1" stop-opacity="0"/></radialGradient>'

function frame(width: number, height: number, content: string): string {
  // The view begins 30 units above zero to leave room for halos, and `height` includes them: 90
  // shows from -30 to 60.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 -30 ${width} ${height}">${shine}${content}</svg>`
}

function ribbon(width: number): string {
  const band = `M10 15h${width - 20}`
  return frame(
    width,
    90,
    `<path class="ribbonEdge" d="${band}"/><path class="ribbon" d="${band}"/>${lamps(width, 77, 15)}`,
  )
}

function glow(width: number): string {
  const half = width / 2
  const aura = `<ellipse class="aura" cx="${half}" cy="12" rx="${half}" ry="34"/>`
  return frame(width, 90, `${aura}<path class="edge" d="M20 12h${width - 40}"/>${lamps(width, 111, 12)}`)
}

const lights: Readonly<Record<string, (width: number) => string>> = {
  'winter-lights': stringLights,
  'new-year': glow,
  'autumn-glow': glow,
}

/** What shines along the upper edge of something that is so many `em` wide. */
export function lightsArt(collection: string, width: number): string {
  // Only the map's own entries count, so a name such as 'toString' gets the ribbon like any other
  // unlisted collection.
  const draw = Object.hasOwn(lights, collection) ? lights[collection] : undefined
  return (draw ?? ribbon)(width * UNITS)
}

/**
 * `content` is drawn around its own origin, which lands at 88. The thread ends at 52, so a drawing
 * must reach at least 36 units above its origin to meet it.
 */
const hung = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-50 0 100 150"><path class="thread" d="M0 0v52"/><g transform="translate(0 88)">${content}</g></svg>`

const bauble = hung(
  '<path class="metal" d="M-9-42h18v12h-18z"/><circle class="body" r="34"/><path class="band" d="M-33-8q33 14 66 0v14q-33 14-66 0z"/><path class="shine" d="M-20-14q4-12 16-14"/>',
)
const watch = hung(
  '<path class="metal" d="M-7-46h14v12h-14z"/><circle class="body" r="35"/><circle class="face" r="26"/><path class="hands" d="M0-17v17l-7-9M0-22v3M0 19v3M-22 0h3M19 0h3"/>',
)
const leaf = hung(
  '<path class="body" d="M0-44l9 19 14-8-3 18 20-3-11 15 13 10-20 3 2 14-21-7v24h-6v-24l-21 7 2-14-20-3 13-10-11-15 20 3-3-18 14 8z"/><path class="vein" d="M0-30v44M0 6l-20-12M0 6l20-12"/>',
)
const pumpkin = hung(
  '<path class="metal" d="M-5-40q2-10 12-10l-2 14h-9z"/><path class="body" d="M0-32c26-10 42 8 42 32s-18 36-42 32c-24 4-42-8-42-32s16-42 42-32z"/><path class="vein" d="M-14-31c-12 18-12 44 0 63M14-31c12 18 12 44 0 63"/><path class="face" d="M-26-6l10-13 8 13zM8-6l8-13 10 13zM-26 8q26 10 52 0-6 18-26 18t-26-18z"/>',
)

/** What hangs below the corners. */
export const ornamentArt: Readonly<Record<string, string>> = {
  'winter-lights': bauble,
  'new-year': watch,
  'autumn-glow': leaf,
  'midnight-halloween': pumpkin,
}

/** Mounds of several sizes, side by side, so that they never look like a row of balls. */
export function snowArt(pieces: number, width: number): string {
  const step = (width * UNITS) / pieces
  // Sizes come from the index, not from chance, so the shade drawn 5 units lower matches the snow
  // above it.
  const mounds = (lower: number) =>
    Array.from({ length: pieces }, (_, index) => {
      // A radius of 0.62 to 0.94 steps is more than half a step, so neighbours overlap without
      // gaps. The factors run 0.62, 0.78, 0.94, 0.70, 0.86.
      const wide = step * (0.62 + ((index * 7) % 5) * 0.08)
      // Heights repeat after 7 mounds and widths after 5, so the same pair returns only after 35.
      const high = 14 + ((index * 5) % 7) * 2.6
      return `<ellipse cx="${(index + 0.5) * step}" cy="${24 + lower}" rx="${wide}" ry="${high}"/>`
    }).join('')
  return frame(width * UNITS, 90, `<g class="snowShade">${mounds(5)}</g><g class="snow">${mounds(0)}</g>`)
}
