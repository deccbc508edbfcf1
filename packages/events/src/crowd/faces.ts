/*
 * Makes eyes, mouth and cheeks as pieces that lie flat on a head, so they must come after it in
 * the list. Callers give the middle of the face, and the parts are placed around it.
 */
import { flat, line, oval, type Piece } from './pieces.ts'
import type { Eyes } from './rig.ts'

export const INK = '#241a33'
/** What lamps and screens shine in. */
export const CYAN = '#7dfcff'

export interface EyesOptions {
  eyes: Eyes
  x: number
  y: number
  /** Between the middles of both. */
  apart: number
  size?: number
  colour?: string
  /** Without it, a white eye with a dark pupil. */
  lamp?: true
}

/** Happy eyes are arcs upwards, closed ones arcs downwards. */
export function eyePair({ eyes, x, y, apart, size = 1, colour = INK, lamp }: EyesOptions): Piece[] {
  // With `x` 50 and `apart` 24 the eyes are at 38 and 62. Happy and closed are decided before
  // `lamp`, so a lamp that blinks is a cyan line.
  return [x - apart / 2, x + apart / 2].flatMap((at) => {
    const half = 5.5 * size
    const ink = lamp ? CYAN : colour
    if (eyes === 'happy') return line(`M${at - half} ${y + 2}Q${at} ${y - 8 * size} ${at + half} ${y + 2}`, ink, 3.6)
    if (eyes === 'closed') return line(`M${at - half} ${y}Q${at} ${y + 6 * size} ${at + half} ${y}`, ink, 3.6)
    if (lamp) return [flat(oval(at, y, 9 * size, 13 * size), CYAN), flat(oval(at - 1.5, y - 3, 3.4), '#ffffff')]
    // Later pieces cover earlier ones: white, pupil, then the gleam. `colour` has no effect on
    // open eyes.
    return [
      flat(oval(at, y, 13 * size, 15 * size), '#ffffff'),
      flat(oval(at + 0.5, y + 0.8, 9 * size, 11.5 * size), INK),
      flat(oval(at - 1.2, y - 2.4, 3.8 * size), '#ffffff'),
    ]
  })
}

export const smile = (x: number, y: number, colour = INK, width = 8): Piece =>
  line(`M${x - width / 2} ${y}Q${x} ${y + width * 0.6} ${x + width / 2} ${y}`, colour, 3)

export const cheeks = (x: number, y: number, apart: number, colour = '#ff8fb1'): Piece[] => [
  flat(oval(x - apart / 2, y, 8, 5), colour),
  flat(oval(x + apart / 2, y, 8, 5), colour),
]
