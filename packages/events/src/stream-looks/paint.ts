import { colourChannels, contrastTextColor, luminanceOf } from '../colour-contrast.ts'
import { mixColours as mix } from '../colour-mix.ts'
import type { Reach, StreamLook } from './stream-look.ts'

export { mix }

const channelsOf = (colour: string) => colourChannels(colour) ?? [0, 0, 0]

export function fade(colour: string, opacity: number): string {
  return `rgba(${channelsOf(colour).join(',')},${Math.round(opacity * 100) / 100})`
}

export function isLight(colour: string): boolean {
  return luminanceOf(channelsOf(colour)) > 0.3
}

function contrast(colour: string, other: string): number {
  const [dark = 0, light = 0] = [colour, other].map((each) => luminanceOf(channelsOf(each))).sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

/**
 * The colour itself where it can be read on the ground; else as much nearer to black or white as it takes. A dark colour
 * first gets brighter, then paler: navy becomes blue, not grey.
 */
export function readable(colour: string, ground: string, least = 4.8): string {
  const end = contrastTextColor(ground)
  const most = Math.max(...channelsOf(colour))
  const bright = end === '#ffffff' && most ? mix('#000000', colour, 255 / most) : colour
  const ways =
    bright === colour
      ? [[colour, end]]
      : [
          [colour, bright],
          [bright, end],
        ]
  for (const [from = '', to = ''] of ways) {
    for (let share = 0; share < 1; share += 0.08) {
      const tried = mix(from, to, share)
      if (contrast(tried, ground) >= least) return tried
    }
  }
  return end
}

/** The same numbers for the same look each time, from 0 to 1. */
export function seeded(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 16_807) % 2_147_483_647
    return state / 2_147_483_647
  }
}

/** A drawing, as a style sheet takes it. */
export function picture(width: number, height: number, drawing: string, stretched = false): string {
  const fit = stretched ? ' preserveAspectRatio="none"' : ''
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"${fit}>${drawing}</svg>`
  // A page reads all other signs as they are.
  return `url("data:image/svg+xml,${svg.replaceAll('"', "'").replace(/[%#]/g, encodeURIComponent)}")`
}

const EMBLEM = 120

/** An emblem, on a square of 120. The icon comes from a square of 24, and stands in its middle, so many times as large. */
export function emblem(around: string, size: number, icon: string, above = ''): string {
  const corner = EMBLEM / 2 - 12 * size
  const inMiddle = `<g transform="translate(${corner} ${corner}) scale(${size})">${icon}</g>`
  return picture(EMBLEM, EMBLEM, around + inMiddle + above)
}

/** So many parts of a drawing are as wide as one letter is high. */
const EM = 40
/** In pixels of the canvas: a countdown's letters are huge, and an edge that grew with them would leave the picture. */
const LARGEST = 40

/** The length of so many parts of a drawing. */
function lengthOf(parts: number): string {
  const letters = Math.round((parts / EM) * 1000) / 1000
  return letters === 0 ? '0' : `min(${letters}em, ${Math.round(letters * LARGEST * 10) / 10}px)`
}

/** Top, right, bottom and left, or the same for all. */
type Sides = number | Reach
const each = (sides: Sides): Reach => (typeof sides === 'number' ? [sides, sides, sides, sides] : sides)

export interface RingOptions {
  width: number
  height: number
  drawing: string
  /** What belongs to each edge; the rest of the drawing isn't seen. */
  slice: Sides
  /** How much of that lies outside of the panel. */
  outside?: Sides
  repeat?: 'stretch' | 'round' | 'round stretch'
  /** How much wider or thinner than it is drawn. */
  scale: number
}

/** A drawn edge around a panel of any size. Corners keep their shape. */
export function ring({
  width,
  height,
  drawing,
  slice,
  outside = 0,
  repeat = 'stretch',
  scale,
}: RingOptions): Pick<StreamLook, 'ring' | 'reach'> {
  const sizes = (sides: Sides) => each(sides).map((parts) => lengthOf(parts * scale))
  const [top, right, bottom, left] = each(outside)
  return {
    ring: `${picture(width, height, drawing)} ${each(slice).join(' ')} / ${sizes(slice).join(' ')} / ${sizes(outside).join(' ')} ${repeat}`,
    reach: [top * scale, right * scale, bottom * scale, left * scale],
  }
}

/** A `box-shadow` of the panel's own colour under its edge: else the game shines through where a drawing is cut. */
export function underRing(colour: string, outside: number, scale: number): string {
  return `0 0 0 ${lengthOf(outside * scale)} ${colour}`
}

export type Point = readonly [x: number, y: number]

/** A line through points, with a bend at each. */
export function lineThrough(points: readonly Point[]): string {
  return `M${points.map(([x, y]) => `${Math.round(x * 10) / 10} ${Math.round(y * 10) / 10}`).join('L')}`
}
