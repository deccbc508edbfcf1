/*
 * Draws festive decorations as strings of SVG: glass baubles, light bulbs, a satin bow, holly and
 * snowy pine. Small functions draw one thing around its own origin and mostly leave it to place to
 * move, scale and turn it. They ask the Drawing that is handed through for their gradients and put
 * its answers into fill. That Drawing also holds the random sequence, so the pine, the snow and
 * the lights seed it before they draw from it. In polishedBorder and polishedCameraFrame the
 * pieces are joined into one picture, where what comes later in the list lies on top.
 */
import { colour } from '../colour.ts'
import { shade } from '../colour-mix.ts'
import { at, bands, type Drawing, down, type FrameOptions, lightColours, place, twinkleVars } from './drawing.ts'

/** Glass, satin, pine and snow, as light falls on them. Sizes are those of scale 1. */

const GLASS = {
  gold: ['#fff0bf', '#d8a640', '#82591a', '#331f05'],
  ice: ['#f0f9ff', '#83b4d6', '#2f5c80', '#0d1f30'],
  red: ['#f7aba6', '#b32637', '#5f0f1e', '#250409'],
  emerald: ['#aee6c4', '#1f7d57', '#0b4230', '#031a10'],
  silver: ['#ffffff', '#b9c3cd', '#5f6b78', '#1f262e'],
} as const
/**
 * A new entry in GLASS becomes a tone by itself. It needs four colours, from the highlight to the
 * edge, in the order in which glassBauble unpacks them.
 */
export type GlassTone = keyof typeof GLASS

const WARM = ['#ffb347', '#ffd27a', '#ff8f4a', '#ffe3a8', '#ff6f4f']
const BOW = '#8f1d2b'
/**
 * From dark to light. pineRun counts upwards in this list for needles that catch more light, and
 * paints in this order.
 */
const NEEDLES = ['#0a2618', '#103722', '#1a4d31', '#2a6642', '#4d875c']

/**
 * A soft shadow. The fill fades to nothing at the rim, so the ellipse shows no hard edge, and
 * strength thins the whole of it.
 */
export function contact(art: Drawing, cx: number, cy: number, rx: number, ry: number, strength = 0.55): string {
  const fill = art.radial('contact', [
    [0, '#04070c', 0.9],
    [0.55, '#04070c', 0.45],
    [1, '#04070c', 0],
  ])
  return `<ellipse cx="${at(cx)}" cy="${at(cy)}" rx="${rx}" ry="${ry}" fill="${fill}" opacity="${strength}"/>`
}

export function glassBauble(art: Drawing, x: number, y: number, r: number, tone: GlassTone): string {
  // A tone that isn't in the table, which the types rule out but a running program could still
  // pass, comes out red.
  const [highlight, base, deep, edge] = GLASS[tone] ?? GLASS.red
  const glass = art.radial(
    `glass${tone}`,
    [
      [0, highlight],
      [0.26, base],
      [0.7, deep],
      [1, edge, 0.94],
    ],
    { cx: 0.38, cy: 0.34, r: 0.74, fx: 0.32, fy: 0.27 },
  )
  const rim = art.radial('rim', [
    [0.68, '#fff', 0],
    [0.9, '#fff', 0.06],
    [1, '#fff', 0.28],
  ])
  const spec = art.radial('spec', [
    [0, '#fff', 0.9],
    [0.4, '#fff', 0.3],
    [1, '#fff', 0],
  ])
  const cap = art.linear('cap', [
    [0, '#5b5446'],
    [0.28, '#eee3c4'],
    [0.52, '#9c916f'],
    [0.76, '#f3ebd3'],
    [1, '#4a4437'],
  ])
  // With a radius of 20 the cap is 8 wide and 5.4 high and begins at y -19, just inside the top of
  // the glass at -20. The wire loop rises from there to -24.6, which is where a thread can meet
  // it.
  const [wide, high, top] = [0.4 * r, 0.27 * r, -0.95 * r]
  const grooves = [-0.25, 0, 0.25].map((share) => `M${at(share * wide)} ${at(top)}v${at(high)}`).join('')
  return place(
    x,
    y,
    1,
    0,
    `<circle r="${r}" fill="${glass}"/><circle r="${r}" fill="${rim}"/>
    <ellipse rx="${at(0.3 * r)}" ry="${at(0.18 * r)}" transform="translate(${at(-0.36 * r)} ${at(-0.4 * r)}) rotate(-34)" fill="${spec}" opacity=".75"/>
    <ellipse rx="${at(0.09 * r)}" ry="${at(0.05 * r)}" transform="translate(${at(-0.43 * r)} ${at(-0.45 * r)}) rotate(-34)" fill="#fff" opacity=".9"/>
    <path d="M${at(0.46 * r)} ${at(0.66 * r)}Q${at(0.84 * r)} ${at(0.4 * r)} ${at(0.85 * r)} ${at(-0.04 * r)}" fill="none" stroke="#fff" stroke-opacity=".16" stroke-width="${at(0.07 * r)}" stroke-linecap="round"/>
    <ellipse cy="${at(top + high)}" rx="${at(0.6 * wide)}" ry="${at(0.07 * r)}" opacity=".3"/>
    <rect x="${at(-wide / 2)}" y="${at(top)}" width="${at(wide)}" height="${at(high)}" rx="${at(0.05 * r)}" fill="${cap}"/>
    <path d="${grooves}" stroke="#000" stroke-opacity=".2" stroke-width="${at(Math.max(0.6, 0.025 * r))}"/>
    <path d="M0 ${at(top)}c${at(-0.14 * r)} ${at(-0.08 * r)} ${at(-0.12 * r)} ${at(-0.28 * r)} 0 ${at(-0.28 * r)}" fill="none" stroke="#c9bd99" stroke-width="${at(Math.max(0.8, 0.04 * r))}"/>`,
  )
}

/**
 * The glass begins at y 6.5, a little under the lower end of the socket at 7, so no gap shows
 * between them.
 */
const PEAR = 'M-2.6 6.5C-6.8 11-7 18-4.5 21.8-2.9 24.3-1.2 25.5 0 25.5S2.9 24.3 4.5 21.8C7 18 6.8 11 2.6 6.5z'

/**
 * A level of 1 gives full opacity to both the bloom and the glass. Lower levels dim them only a
 * little: 0.55 still leaves about 0.87 of each.
 */
function litGlass(art: Drawing, colour: string, level: number): string {
  const bloom = art.radial(`bloom${colour}`, [
    [0, colour, 0.95],
    [0.25, colour, 0.5],
    [0.6, colour, 0.14],
    [1, colour, 0],
  ])
  const glass = art.radial(
    `bulb${colour}`,
    [
      [0, shade(colour, 0.55)],
      [0.3, shade(colour, 0.25)],
      [0.65, colour],
      [1, shade(colour, -0.3)],
    ],
    { cx: 0.45, cy: 0.66, r: 0.72 },
  )
  return `<circle cy="15" r="30" fill="${bloom}" opacity="${at(0.7 + 0.3 * level)}"/><path d="${PEAR}" fill="${glass}" opacity="${at(0.72 + 0.28 * level)}"/>`
}

const darkGlass = (colour: string) => `<path d="${PEAR}" fill="${shade(colour, -0.55)}"/>`

function socketAndGlint(art: Drawing): string {
  const socket = art.linear('socket', [
    [0, '#0c110d'],
    [0.45, '#3d473e'],
    [1, '#0e130f'],
  ])
  return `<rect x="-3.4" y="-1" width="6.8" height="8" rx="1.3" fill="${socket}"/><ellipse cx="-2.2" cy="12" rx="1.1" ry="2.8" fill="#fff" opacity=".45"/>`
}

/** Hangs straight down at 0 degrees. What shines lies over the dark glass, so that it can go out. */
function glassBulb(art: Drawing, x: number, y: number, turn: number, colour: string, level: number, scale: number) {
  const lit = `<g class="wkLit">${litGlass(art, colour, level)}</g>`
  // The socket and the glint come last and outside the lit group, so they cover the top of the
  // glass and stay when the light goes out.
  const shapes = darkGlass(colour) + lit + socketAndGlint(art)
  return place(x, y, scale, turn, `<g class="wkBulb" style="${twinkleVars(x, y)}">${shapes}</g>`)
}

/** The two pictures of a single bulb: as it hangs there, and its light over it. */
export function glassBulbPictures(art: Drawing, colour: string): { dark: string; lit: string } {
  // Both pictures share one origin, so they fit when laid on each other. The bloom is far larger
  // than the glass: it reaches 30 to each side and from y -15 to 45, and the lit picture needs
  // that room.
  return { dark: darkGlass(colour) + socketAndGlint(art), lit: litGlass(art, colour, 1) }
}

export function satinBow(art: Drawing, x: number, y: number, scale: number, colour: string): string {
  const light = shade(colour, 0.4)
  const dark = shade(colour, -0.5)
  const satin = art.linear(
    `satin${colour}`,
    [
      [0, dark],
      [0.3, colour],
      [0.5, light],
      [0.68, colour],
      [1, dark],
    ],
    { x1: 0, y1: 0, x2: 1, y2: 1 },
  )
  const tail = art.linear(
    `tail${colour}`,
    [
      [0, colour],
      [0.6, shade(colour, -0.25)],
      [1, dark],
    ],
    down,
  )
  // Only the left loop and fold are written out; the right ones are the same paths mirrored. Both
  // loops pass the middle by 2 and overlap there, under the knot that is drawn last.
  const loop = 'M2 1C-12-24-40-31-52-21-62-12-59 8-46 13-31 18-12 10 2 1z'
  const fold = 'M-9 0C-20-10-38-13-43-6-45 2-28 8-9 0z'
  return place(
    x,
    y,
    scale,
    0,
    `${contact(art, 0, 8, 56, 10, 0.5)}
    <path d="M-7 3C-13 25-25 44-36 60l13-2 5 10C-8 48-1 27 5 5z" fill="${tail}"/><path d="M7 3c6 22 16 40 26 56l-12-1-5 10C7 48 1 27-5 5z" fill="${tail}"/>
    <path d="${loop}" fill="${satin}"/><path d="${loop}" transform="scale(-1 1)" fill="${satin}"/>
    <g fill="${dark}" opacity=".55"><path d="${fold}"/><path d="${fold}" transform="scale(-1 1)"/></g>
    <path d="M-14-13C-27-24-42-25-49-17" fill="none" stroke="#fff" stroke-opacity=".22" stroke-width="2.5" stroke-linecap="round"/>
    <rect x="-9" y="-9" width="18" height="18" rx="6" fill="${satin}"/><path d="M-5-4q5-4 10 0" fill="none" stroke="#fff" stroke-opacity=".3" stroke-width="2"/>`,
  )
}

const LEAF =
  'M0 0Q5-4 7.5-9.5 11-5.5 15.5-5.5 19-7.5 20.5-10.5 24-5.5 28-5 31-6 33-8 35-3 40 0 35 3 33 8 31 6 28 5 24 5.5 20.5 10.5 19 7.5 15.5 5.5 11 5.5 7.5 9.5 5 4 0 0z'

function berries(art: Drawing, spots: readonly (readonly [number, number])[], r: number): string {
  const fill = art.radial(
    'berry',
    [
      [0, '#f0a0a0'],
      [0.22, '#a81d2c'],
      [0.8, '#5c0a14'],
      [1, '#2c0309'],
    ],
    { cx: 0.36, cy: 0.3, r: 0.8 },
  )
  // The glint grows with the berry and sits up and to the left, as the light in the gradient does.
  // The berries of a sprig have r 5.2, which gives a glint of about 1.2.
  const dot = r * 0.23
  return spots
    .map(
      ([x, y]) =>
        `<circle cx="${at(x)}" cy="${at(y)}" r="${at(r)}" fill="${fill}"/><circle cx="${at(x - r * 0.33)}" cy="${at(y - r * 0.35)}" r="${at(dot)}" fill="#fff" opacity=".8"/>`,
    )
    .join('')
}

export function hollySprig(art: Drawing, x: number, y: number, scale: number, turn = 0): string {
  const green = art.linear(
    'holly',
    [
      [0, '#2f6e47'],
      [0.5, '#174a2e'],
      [1, '#0a2919'],
    ],
    down,
  )
  const leaf = (angle: number, size: number) =>
    place(
      0,
      0,
      size,
      angle,
      `<path d="${LEAF}" fill="${green}"/><path d="M3 0h34" stroke="#8fb88f" stroke-opacity=".45"/><path d="M6-3Q18-7 32-3" fill="none" stroke="#fff" stroke-opacity=".14" stroke-width="1.5"/>`,
    )
  // The leaf in LEAF points to the right, 40 long. Before the sprig's own turn, these angles send
  // a smaller one almost straight up and one to each side, slightly raised. The berries then hide
  // the point where the three meet.
  const leaves = leaf(-95, 0.8) + leaf(-160, 1) + leaf(-20, 1)
  return place(
    x,
    y,
    scale,
    turn,
    leaves +
      berries(
        art,
        [
          [-5, 3],
          [5, 4],
          [0, -3],
        ],
        5.2,
      ),
  )
}

function pineCone(art: Drawing, x: number, y: number, scale: number, turn: number): string {
  const wood = art.radial(
    'cone',
    [
      [0, '#a8754a'],
      [0.55, '#6b4327'],
      [1, '#2e1b0f'],
    ],
    { cx: 0.4, cy: 0.35, r: 0.75 },
  )
  // Five rows of three arcs, with odd rows moved by 2.2 so that the scales overlap like tiles:
  // even rows start at x -8.6, -3.6 and 1.4, odd ones at -6.4, -1.4 and 3.6.
  const scales = [0, 1, 2, 3, 4].flatMap((row) =>
    [-1, 0, 1].map((step) => `M${at(step * 5 - 3.6 + (row % 2) * 2.2)} ${row * 5 - 11}q3.6 3.4 7.2 0`),
  )
  return place(
    x,
    y,
    scale,
    turn,
    `<ellipse rx="8.5" ry="14" fill="${wood}"/><path d="${scales.join('')}" fill="none" stroke="#2a170b" stroke-opacity=".55" stroke-width="1.2"/><path d="M-4-10q4-4 8 0" fill="none" stroke="#e8c9a0" stroke-opacity=".3" stroke-width="1.5"/>`,
  )
}

const { cos, sin, ceil, PI } = Math
/** Precise enough for a needle; there are thousands. */
const near = (value: number) => Math.round(value * 10) / 10

/** A band of pine, gathered into one path for each green. */
function pineRun(art: Drawing, long: number, thick: number, start: number): string {
  // All chance in this run comes from the sequence that starts here. One draw more or less, or in
  // another place, changes everything that is drawn after it.
  art.seed(start)
  const bed = art.linear(
    'pinebed',
    [
      // No board lies under the needles.
      [0, '#0e2d1d', 0],
      [0.25, '#0e2d1d'],
      [0.5, '#082014'],
      [0.75, '#03110a'],
      [1, '#03110a', 0],
    ],
    down,
  )
  const paths = NEEDLES.map(() => '')
  let frost = ''
  const middle = thick / 2
  const apart = 0.19 * thick
  // A branch for each 0.19 of the thickness: 640 long and 58 thick gives 640 / 11.02, rounded up
  // to 59. Each starts at a random point within its own share of the length, so the band has no
  // large bare places.
  const count = ceil(long / apart)
  for (let branch = 0; branch < count; branch += 1) {
    const green = branch % 3
    const x = (branch + art.random()) * apart
    const y = middle + (art.random() - 0.5) * 0.32 * thick
    // Branches run left or right, up to 0.9 radians off the level.
    const facing = art.random() < 0.5 ? PI : 0
    const angle = facing + (art.random() - 0.5) * 1.8
    const length = thick * (0.3 + 0.22 * art.random())
    paths[green] += `M${near(x)} ${near(y)}l${near(cos(angle) * length)} ${near(sin(angle) * length)}`
    for (const share of [0.2, 0.4, 0.6, 0.8, 1]) {
      const from = { x: x + cos(angle) * length * share, y: y + sin(angle) * length * share }
      const spread = 0.7 + 0.3 * art.random()
      // Needles get shorter towards the tip of the branch: at a thickness of 58 from about 8.6 to
      // 6.1.
      const needle = thick * (0.16 - 0.055 * share)
      for (const side of [-1, 1]) {
        const way = angle + side * spread
        const tip = { x: from.x + cos(way) * needle, y: from.y + sin(way) * needle }
        // One step lighter for a tip well above the middle, and one more for the outer two of the
        // five places on a branch. As green is at most 2, the sum ends at 4, the last of NEEDLES.
        // A high needle at 0.8 of a branch with green 1 gets tone 3.
        const lit = (tip.y < middle - 0.12 * thick ? 1 : 0) + (share > 0.75 ? 1 : 0)
        paths[Math.min(green + lit, 4)] +=
          `M${near(from.x)} ${near(from.y)}l${near(tip.x - from.x)} ${near(tip.y - from.y)}`
        // The random number is drawn only when the first two conditions hold, so their order
        // matters to the sequence too. Frost covers the outer 0.4 of the needle, from its tip
        // back.
        if (side < 0 && tip.y < middle - 0.18 * thick && art.random() < 0.3) {
          const back = 0.4 * needle
          frost += `M${near(tip.x)} ${near(tip.y)}l${near(-cos(way) * back)} ${near(-sin(way) * back)}`
        }
      }
    }
  }
  // The dark greens are painted first and the lighter, thinner ones over them, which gives the
  // band its depth.
  const greens = paths.map(
    (path, tone) => `<path d="${path}" stroke="${NEEDLES[tone]}" stroke-width="${at(thick * (0.05 - 0.005 * tone))}"/>`,
  )
  let ornaments = ''
  // Berries and cones take turns, beginning with berries. The first stands 2.6 thicknesses in, the
  // next follow 3.4 to 5 further on, and none comes within one thickness of the end. A run of 3.6
  // thicknesses or less stays without any.
  for (let x = 2.6 * thick, number = 0; x < long - thick; x += thick * (3.4 + 1.6 * art.random()), number += 1) {
    ornaments +=
      number % 2 === 0
        ? berries(
            art,
            [
              [x - 0.08 * thick, middle - 0.04 * thick],
              [x + 0.07 * thick, middle - 0.06 * thick],
              [x, middle + 0.07 * thick],
            ],
            0.065 * thick,
          )
        : pineCone(art, x, middle + 0.04 * thick, (1.1 * thick) / 58, (art.random() - 0.5) * 70)
  }
  return `<rect y="${at(0.24 * thick)}" width="${at(long)}" height="${at(0.52 * thick)}" rx="${at(0.26 * thick)}" fill="${bed}"/><g fill="none" stroke-linecap="round">${greens.join('')}<path d="${frost}" stroke="#eaf3f8" stroke-opacity=".5" stroke-width="${at(0.03 * thick)}"/></g>${ornaments}`
}

export function snowFill(art: Drawing): string {
  return art.linear(
    'snow',
    [
      [0, '#ffffff'],
      [0.55, '#f1f6fa'],
      [1, '#c9d7e4'],
    ],
    down,
  )
}

export function pineStrip(art: Drawing): string {
  return pineRun(art, 640, 58, 11)
}

/** Snow heaped along a frame's top. */
function snowRidge(art: Drawing, long: number, thick: number, start: number): string {
  art.seed(start)
  let top = `M0 ${at(0.5 * thick)}`
  // Needs a thickness above zero: each pass moves on by at least 0.9 of it, and with zero the loop
  // would never end. The last heap is cut to end exactly at the full length.
  for (let x = 0; x < long; ) {
    const width = thick * (0.9 + 1.6 * art.random())
    const end = Math.min(long, x + width)
    // Smaller is higher here. The peak lies at 0.22 to 0.33 of the thickness and the ends of a
    // heap at 0.34 to 0.4, so the snow rises between them.
    const peak = 0.36 * thick - thick * (0.03 + 0.11 * art.random())
    const bend = x + (end - x) * (0.35 + 0.3 * art.random())
    top += `Q${at(bend)} ${at(peak)} ${at(end)} ${at(thick * (0.34 + 0.06 * art.random()))}`
    x = end
  }
  let under = ''
  // Runs back from right to left, because the outline goes on from the right end of the top. It
  // has to arrive at exactly 0 for the closing line to stand upright.
  for (let x = long; x > 0; ) {
    const end = Math.max(0, x - thick * (0.8 + 1.2 * art.random()))
    const drip = thick * (0.48 + 0.16 * art.random())
    under += `Q${at((x + end) / 2)} ${at(drip + 0.08 * thick)} ${at(end)} ${at(drip)}`
    x = end
  }
  // The shadow and the snow share one outline, so they match; only the depth of the right end
  // differs a little. Neither may draw random numbers of its own.
  const heap = (foot: number) => `${top}L${at(long)} ${at(foot * thick)}${under}z`
  const sparkles = Array.from({ length: ceil(long / (1.6 * thick)) }, () => {
    const [x, y] = [art.random() * long, thick * (0.28 + 0.12 * art.random())]
    return `<circle cx="${at(x)}" cy="${at(y)}" r="${at(0.018 * thick)}"/>`
  })
  return `<path d="${heap(0.62)}" transform="translate(0 ${at(0.07 * thick)})" fill="#071420" opacity=".22"/><path d="${heap(0.6)}" fill="${snowFill(art)}"/><g fill="#fff">${sparkles.join('')}</g>`
}

interface Spot {
  x: number
  y: number
}

function wire(points: readonly Spot[], width: number): string {
  // In this callback place is the index and hides the imported function of that name. The first
  // point moves, the rest draw lines; without points the path is empty and shows nothing.
  const line = points.map(({ x, y }, place) => `${place ? 'L' : 'M'}${at(x)} ${at(y)}`).join('')
  return `<path d="${line}" fill="none" stroke="#0b1a12" stroke-width="${at(width)}" stroke-linejoin="round" opacity=".8"/>`
}

/**
 * Leaves out the end itself, and gives an empty list when the end isn't past the start, as in a
 * frame too small for lights. From 69.6 until 1873.6 in steps of 92.8 makes 20 places, the last at
 * 1832.8.
 */
const row = (from: number, until: number, step: number) =>
  Array.from({ length: Math.max(0, ceil((until - from) / step)) }, (_, place) => from + place * step)

/** Pine with snow and lights all round a rectangle. */
function naturalFrame(art: Drawing, width: number, height: number, thick: number, options: FrameOptions): string {
  // A seed for each side, so that the four bands don't repeat one another.
  const pine = bands(width, height, thick, (long, side) => pineRun(art, long, thick, [11, 23, 37, 53][side]!))
  // The lift brings the highest possible peak, at 0.22 of the thickness, to y 0, so the upper edge
  // doesn't cut the snow.
  const snow = `<g transform="translate(0 ${at(-0.22 * thick)})">${snowRidge(art, width, thick, 7)}</g>`
  // How many numbers the pine and the snow use up depends on the size of the frame. Starting anew
  // keeps the brightness of the lights apart from that.
  art.seed(97)
  const colours = lightColours(options, WARM)
  const across = row(1.2 * thick, width - 0.8 * thick, 1.6 * thick)
  const along = row(2 * thick, height - 1.4 * thick, 1.6 * thick)
  // A bulb hangs down at 0 degrees, so these turns make the bulbs of all four sides point into the
  // frame: about 0 at the top, 180 at the bottom, -90 on the left and 90 on the right. Neighbours
  // lean 7 degrees to opposite sides.
  const edges = [
    { spots: across.map((x) => ({ x, y: 0.6 * thick })), turns: [-7, 7] },
    { spots: across.map((x) => ({ x, y: height - 0.55 * thick })), turns: [173, 187] },
    { spots: along.map((y) => ({ x: 0.6 * thick, y })), turns: [-97, -83] },
    { spots: along.map((y) => ({ x: width - 0.6 * thick, y })), turns: [83, 97] },
  ]
  const scale = Math.min(1, thick / 50)
  let number = 0
  const lights = edges.map(({ spots, turns }) => {
    const bulbs = spots.map(({ x, y }, place) => {
      // The count runs on from edge to edge instead of starting over. With 8 lights along the top
      // and five colours, the bottom edge begins at index 3. The list must hold at least one
      // colour, or there is nothing to pick.
      const colour = colours[number % colours.length]!
      number += 1
      return glassBulb(art, x, y, turns[place % 2]!, colour, 0.55 + 0.45 * art.random(), scale)
    })
    return wire(spots, 0.1 * thick) + bulbs.join('')
  })
  return pine + snow + lights.join('')
}

function bowColour({ bowColor }: FrameOptions): string {
  const own = colour(bowColor, undefined)
  // A colour of the user's own is darkened by a quarter step first, while BOW is used as it
  // stands.
  return own ? shade(own, -0.25) : BOW
}

export function polishedBorder(art: Drawing, options: FrameOptions): string {
  // The size here is that of the whole picture, with the band inside it. A zero counts as not
  // given and takes the default, which also keeps the thickness from being zero for the snow.
  const width = options.width || 1920
  const height = options.height || 1080
  const thick = options.thickness || 58
  const half = thick / 2
  const hanging = (
    [
      [200, 46, 'red'],
      [520, 34, 'ice'],
      [1400, 40, 'emerald'],
      [1720, 52, 'gold'],
    ] as const
  ).map(([across, drop, tone]) => {
    // The places are meant for a width of 1920 and move with the real one: 200 becomes 133 at
    // 1280. The drop, from the inner edge of the band to the middle of the bauble, stays the same.
    const x = Math.round((across * width) / 1920)
    // Starts within the band and ends 21 above the middle of the bauble, inside its wire loop,
    // which spans 19 to 24.6 at this radius.
    const thread = `<path d="M${x} ${at(0.55 * thick)}V${at(thick + drop - 21)}" stroke="#c9bd99" stroke-opacity=".7" stroke-width="1.2"/>`
    return thread + glassBauble(art, x, thick + drop, 20, tone)
  })
  return art.svg(
    width,
    height,
    [
      naturalFrame(art, width, height, thick, options),
      ...hanging,
      hollySprig(art, half, half, 1.05, 45),
      hollySprig(art, width - half, half, 1.05, -45),
      hollySprig(art, half, height - half, 1.05, 135),
      hollySprig(art, width - half, height - half, 1.05, -135),
      satinBow(art, width / 2, 0.45 * thick, 1.05, bowColour(options)),
      glassBauble(art, width / 2 - 18, 0.45 * thick + 48, 13, 'gold'),
      glassBauble(art, width / 2 + 18, 0.45 * thick + 52, 12, 'silver'),
    ].join(''),
  )
}

export const CAMERA_BAND = 38

/**
 * Unlike in polishedBorder, width and height are those of the opening, and the band is added
 * around it. The thickness in the options isn't read; the band is CAMERA_BAND wide.
 */
export function polishedCameraFrame(art: Drawing, options: FrameOptions): string {
  const width = (options.width || 480) + 2 * CAMERA_BAND
  const tall = (options.height || 270) + 2 * CAMERA_BAND
  // The lower edge of the frame once it is moved down by 30. An opening of 480 by 270 gives a
  // frame of 556 by 346, a foot at 376 and a picture 416 high. The 40 below the foot hold the
  // tails of the bow, which end about 33 under it.
  const foot = tall + 30
  return art.svg(
    width,
    foot + 40,
    [
      `<g transform="translate(0 30)">${naturalFrame(art, width, tall, CAMERA_BAND, options)}</g>`,
      glassBauble(art, 70, foot - 4, 15, 'red'),
      glassBauble(art, width - 70, foot - 4, 15, 'ice'),
      hollySprig(art, 26, foot - 22, 0.75, 135),
      hollySprig(art, width - 26, foot - 22, 0.75, -135),
      satinBow(art, width / 2, foot - 20, 0.78, bowColour(options)),
    ].join(''),
  )
}
