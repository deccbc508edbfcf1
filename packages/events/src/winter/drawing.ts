import { colour } from '../colour.ts'

/** A colour at an offset from 0 to 1, and how much it covers. */
export type Stop = readonly [offset: number, colour: string, opacity?: number]
type Geometry = Readonly<Record<string, number | string>>

/** One drawing as it is made: SVG text, with gradients that belong to it alone. */
export interface Drawing {
  /** What to fill with. The same name always stands for the same stops. */
  radial(name: string, stops: readonly Stop[], geometry?: Geometry): string
  linear(name: string, stops: readonly Stop[], geometry?: Geometry): string
  /** A mask of these shapes. */
  mask(name: string, shapes: string, geometry: Geometry): string
  /** From 0 to 1; after the same seed always the same, so that a drawing never changes. */
  random(): number
  seed(start: number): void
  svg(width: number, height: number, shapes: string): string
}

let drawings = 0

/** Short enough for a thousand needles. */
export const at = (value: number) => String(Math.round(value * 100) / 100)

const attributes = (values: Geometry) =>
  Object.entries(values)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('')

export function createDrawing(): Drawing {
  drawings += 1
  // Pages hold several drawings, and one of them may be hidden: its gradients paint nothing elsewhere.
  const prefix = `wk${drawings}-`
  const definitions = new Map<string, string>()
  let state = 1

  function define(name: string, tag: string, geometry: Geometry, content: string): string {
    const id = prefix + name.replace(/[^a-z0-9]/gi, '_')
    definitions.set(id, `<${tag} id="${id}"${attributes(geometry)}>${content}</${tag}>`)
    return `url(#${id})`
  }
  const stopsOf = (stops: readonly Stop[]) =>
    stops
      .map(
        ([offset, colour, opacity = 1]) =>
          `<stop offset="${offset}" stop-color="${colour}" stop-opacity="${opacity}"/>`,
      )
      .join('')

  return {
    radial: (name, stops, geometry = {}) => define(name, 'radialGradient', geometry, stopsOf(stops)),
    linear: (name, stops, geometry = {}) => define(name, 'linearGradient', geometry, stopsOf(stops)),
    mask: (name, shapes, geometry) => define(name, 'mask', { maskUnits: 'userSpaceOnUse', ...geometry }, shapes),
    random() {
      state = (state * 16_807) % 2_147_483_647
      return (state - 1) / 2_147_483_646
    },
    seed(start) {
      state = start * 7919 + 1
    },
    svg: (width, height, shapes) =>
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${at(width)} ${at(height)}" aria-hidden="true"><defs>${[...definitions.values()].join('')}</defs>${shapes}</svg>`,
  }
}

export const down = { x1: 0, y1: 0, x2: 0, y2: 1 }

export function place(x: number, y: number, scale: number, turn: number, shapes: string): string {
  return `<g transform="translate(${at(x)} ${at(y)}) rotate(${at(turn)}) scale(${at(scale)})">${shapes}</g>`
}

/** A bulb's own twinkle, out of step with those beside it. */
export function twinkleVars(x: number, y: number): string {
  const spot = Math.abs(Math.round(x * 7 + y * 13))
  return `--wk-time:${at(3.2 + (spot % 89) / 24)}s;--wk-start:-${at((spot % 97) / 14)}s`
}

/** The four bands of a frame, each as long as its side, from the back to the front. */
export function bands(width: number, height: number, thick: number, strip: (long: number, number: number) => string) {
  return [
    strip(width, 0),
    `<g transform="translate(${at(thick)} 0) rotate(90)">${strip(height, 1)}</g>`,
    `<g transform="translate(${at(width)} 0) rotate(90)">${strip(height, 2)}</g>`,
    `<g transform="translate(0 ${at(height - thick)})">${strip(width, 3)}</g>`,
  ].join('')
}

export interface FrameOptions {
  width?: number
  height?: number
  thickness?: number
  lightColors?: readonly string[]
  bowColor?: string
}

export function lightColours({ lightColors = [] }: FrameOptions, usual: readonly string[]): readonly string[] {
  const own = lightColors.filter((each) => colour(each, ''))
  return own.length ? own : usual
}
