/*
 * Paints a look with a flowering branch as CSS and SVG strings. Tables at the top say where
 * strokes, flowers, buds and petals lie; brush turns strokes into outlines, and place and around
 * copy small drawings to their spots. The look first settles whether its paper is light, as ink
 * and petal colours depend on that. It then uses the same bough on the wall and on the ring. Any
 * drawing that fills with the gradient p must also contain the petals definition.
 */
import { emblem, isLight, lineThrough, mix, type Point, picture, readable, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

interface Stroke {
  from: Point
  bend: Point
  to: Point
  /** How wide it begins and ends. */
  wide: readonly [number, number]
}

const STEPS = 9

/** One pull of a brush, never quite even. */
function brush({ from, bend, to, wide: [thick, thin] }: Stroke, seed: number): string {
  // The seed is the stroke's index, handed over by branch.map(brush), so reordering the branch
  // changes how rough each stroke is.
  const random = seeded(seed + 3)
  const upper: Point[] = []
  const lower: Point[] = []
  for (let step = 0; step <= STEPS; step += 1) {
    const t = step / STEPS
    // A point on the quadratic curve from one end to the other, pulled towards bend.
    const at = (axis: 0 | 1) => (1 - t) ** 2 * from[axis] + 2 * (1 - t) * t * bend[axis] + t * t * to[axis]
    // Half the slope of that curve. Only its direction matters, as its length is divided out
    // below.
    const way = (axis: 0 | 1) => (1 - t) * (bend[axis] - from[axis]) + t * (to[axis] - bend[axis])
    // Half the width divided by the length of way. The first stroke starts with way (-24, -32),
    // length 40; with a draw of 0.5 that is 11 / 2 / 40 = 0.1375, and the two sides end up 11
    // apart. A bend equal to from or to would make the length 0 and the points NaN.
    const half = ((thick + (thin - thick) * t) * (0.8 + random() * 0.4)) / 2 / Math.hypot(way(0), way(1))
    upper.push([at(0) - way(1) * half, at(1) + way(0) * half])
    lower.push([at(0) + way(1) * half, at(1) - way(0) * half])
  }
  // Out along one side and back along the other, 10 points each.
  return `${lineThrough([...upper, ...lower.reverse()])}Z`
}

/**
 * The first three strokes are the limb. Each starts slightly inside the one before it and with the
 * width that one ends on, so no joint shows. The other four are twigs that start on the limb.
 */
const branch = [
  { from: [396, 82], bend: [372, 50], to: [322, 44], wide: [11, 7] },
  { from: [326, 44], bend: [276, 40], to: [238, 26], wide: [7, 4] },
  { from: [240, 27], bend: [206, 14], to: [166, 24], wide: [4, 1.2] },
  { from: [342, 46], bend: [334, 24], to: [350, 10], wide: [4, 1.2] },
  { from: [286, 38], bend: [268, 50], to: [232, 50], wide: [3.6, 1] },
  { from: [262, 33], bend: [254, 18], to: [262, 8], wide: [2.8, 1] },
  { from: [300, 41], bend: [300, 24], to: [288, 14], wide: [3, 1] },
] as const satisfies Stroke[]

type Placed = readonly [x: number, y: number, size: number, turn: number]
const flowers: readonly Placed[] = [
  [168, 24, 0.6, 10],
  [232, 50, 0.75, 40],
  [288, 16, 0.95, 0],
  [318, 42, 1.2, 20],
  [238, 26, 0.85, 50],
  [366, 56, 1.05, 30],
]
const buds: readonly Placed[] = [
  [350, 10, 0.7, 30],
  [262, 8, 0.6, 10],
  [204, 18, 0.6, -50],
]
/**
 * These lie in the lower left corner of the ring, so they must move if its drawing changes size.
 */
const fallen: readonly Placed[] = [
  [24, 226, 0.8, 70],
  [46, 231, 0.62, -40],
  [14, 206, 0.55, 10],
]
const drifting: readonly Placed[] = [
  [40, 30, 1, 20],
  [128, 96, 1, 130],
  [214, 44, 1, 250],
  [306, 112, 1, 70],
]

/**
 * Its foot is near 0, 0 and it points up, so turning it about the origin makes a flower.
 */
const PETAL = 'M0 1C-8 -4 -9 -14 -3 -16L0 -13.5 3 -16C9 -14 8 -4 0 1Z'
const place = (things: readonly Placed[], drawing: string) =>
  things
    .map(([x, y, size, turn]) => `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size})">${drawing}</g>`)
    .join('')
/**
 * Five copies, 72 degrees apart.
 */
const around = (path: string) =>
  [0, 72, 144, 216, 288].map((turn) => `<path d="${path}" transform="rotate(${turn})"/>`).join('')

/** A ring in one pull of the brush, which runs dry. */
function brushRing(): string {
  const random = seeded(12)
  // Hides the outer around within this function. It goes 5.7 of the 6.28 radians of a circle,
  // which leaves a gap.
  const around = (far: (part: number) => number) =>
    Array.from({ length: 41 }, (_, step): Point => {
      const turn = -1.9 + (step / 40) * 5.7
      return [60 + Math.cos(turn) * far(step / 40), 60 + Math.sin(turn) * far(step / 40)]
    })
  // Drawn anew for each point of both edges, so they aren't mirror images. Before the roughness it
  // shrinks from 6.5 to 0.9.
  const thick = (part: number) => (6.5 - part * 5.6) * (0.8 + random() * 0.4)
  return `${lineThrough([...around((part) => 50 + thick(part)), ...around((part) => 50 - thick(part)).reverse()])}Z`
}

/** Hills in the mist. */
const hills = (ink: string) =>
  `<defs><linearGradient id="m" x2="0" y2="1"><stop stop-color="${ink}" stop-opacity=".11"/><stop offset="1" stop-color="${ink}" stop-opacity="0"/></linearGradient></defs><path d="M18 160C60 138 92 128 122 104S166 74 190 92 236 138 284 160ZM6 160C34 150 52 134 78 128S120 146 150 150 196 160 196 160Z" fill="url(#m)"/>`

/** A branch painted on a sheet that it enters from the side: by day, or by night where the ink is light. */
export const blossom: DrawLook = ({ one, two, ground, scale }) => {
  // A given ground wins. Otherwise a light second color gets dark paper and a dark one gets pale
  // paper.
  const paper = ground ?? (isLight(two) ? '#2b1530' : '#fbf3ea')
  const day = isLight(paper)
  const ink = day ? mix(two, '#1a1014', 0.5) : mix(two, '#ffffff', 0.35)
  const deep = day ? mix(one, '#8a1030', 0.5) : mix(one, '#5a1060', 0.35)
  // The gradient is fitted to each shape by itself, so every petal has its own deep foot however
  // it is turned.
  const petals = `<radialGradient id="p" cy=".9" r=".9"><stop stop-color="${mix(one, deep, 0.3)}"/><stop offset=".45" stop-color="${mix(one, '#ffffff', 0.3)}"/><stop offset="1" stop-color="${mix(one, '#ffffff', 0.72)}"/></radialGradient>`
  const flower = `${around(PETAL)}<g stroke="${deep}">${around('M0 0L3 -7')}</g><circle r="1.8" fill="${deep}"/>`
  const bud = `<path d="M0 2C-6 -1 -5 -10 0 -13C5 -10 6 -1 0 2Z"/><path d="M-3 1Q0 5 3 1L0 -3Z" fill="${deep}"/>`
  // Flowers come after buds and branch, so they cover the joints and tips.
  const bough = `<path d="${branch.map(brush).join('')}" fill="${ink}"/><g fill="url(#p)" stroke="${mix(one, deep, 0.45)}" stroke-width=".7">${place(buds, bud)}${place(flowers, flower)}</g>`
  // The ring grows more slowly than scale: 1 gives 0.9 and 2 gives 1.1.
  return {
    letters: "'Zen Antique'",
    titles: "'Kaisei Decol'",
    ground: paper,
    text: ink,
    name: readable(day ? mix(one, '#8a1030', 0.45) : one, paper, 5),
    panel: `${picture(300, 160, hills(ink), true)} 0 0 / 100% 100%, ${paper}`,
    wall: `${picture(394, 110, `<defs>${petals}</defs>${bough}`)} 100% 0 / min(90%, 20em) no-repeat, ${picture(300, 160, hills(ink), true)} 0 0 / 100% 100%, ${paper}`,
    ...ring({
      width: 400,
      height: 240,
      slice: [84, 250, 40, 60],
      outside: [56, 18, 18, 18],
      scale: 0.7 + 0.2 * scale,
      drawing: `<defs>${petals}</defs><path fill-rule="evenodd" d="M0 14H400V240H0ZM30 66V212H370V66Z" fill="${paper}"/><path d="M1.5 15.5H398.5V238.5H1.5Z" fill="none" stroke="${mix(one, paper, 0.25)}" stroke-width="3"/>${bough}<g fill="url(#p)" stroke="${mix(one, deep, 0.45)}" stroke-width=".7">${place(fallen, `<path d="${PETAL}"/>`)}</g>`,
    }),
    // The icon and the two flowers use the gradient defined in the first part, so all parts have
    // to land in one drawing.
    emblem: (icon) =>
      emblem(
        `<defs>${petals}</defs><path d="${brushRing()}" fill="${ink}"/>`,
        2.7,
        `<path d="${icon}" fill="url(#p)" stroke="${deep}" stroke-width=".7" stroke-linejoin="round"/>`,
        `<g fill="url(#p)" stroke="${mix(one, deep, 0.45)}" stroke-width=".7">${place(
          [
            [42, 18, 1, 10],
            [23, 31, 0.7, 40],
          ],
          flower,
        )}</g>`,
      ),
    radius: '0',
    shadow: '0 0.5em 1.1em 0.2em rgba(40,10,25,.4)',
    filled: `linear-gradient(90deg, ${mix(one, '#ffffff', 0.25)}, ${one})`,
    light: `${picture(360, 150, `<g fill="${one}" opacity=".6">${place(drifting, `<path d="${PETAL}"/>`)}</g>`)} right top no-repeat`,
  }
}
