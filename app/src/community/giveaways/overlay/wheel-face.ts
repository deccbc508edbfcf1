import { relativeLuminance } from '@qiv/events/colour-contrast'
import type { WheelLabelLayout } from '../wheel-event.ts'

const SVG = 'http://www.w3.org/2000/svg'
/** The wheel's drawing reaches so far from its middle. */
const RADIUS = 100
/** Labels are laid out in pixels of a small wheel, and grow with it. */
const LAYOUT_PIXELS = 480
/** A name that would be squeezed more than this loses its end instead. */
const NARROWEST = 0.68
const MOST_PEGS = 40

/** Smaller letters are but noise, and cost as much. Whoever has so many names shows them under the lens. */
const SMALLEST_LETTERS = 1.2

/** A name on the wheel, in units of the drawing. */
export interface WheelLabel {
  text: string
  /** Puts it in its place. */
  transform: string
  size: number
  room: number
  anchor?: 'start' | 'middle' | 'end'
  x?: number
  class?: string
}

export interface WheelSlice {
  colour: string
  label?: WheelLabel
  /** Stands out from the others. */
  marked?: boolean
}

export function svgElement<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  attributes: Readonly<Record<string, string | number | undefined>> = {},
  ...children: Node[]
): SVGElementTagNameMap[Tag] {
  const made = document.createElementNS(SVG, tag)
  for (const [name, value] of Object.entries(attributes)) {
    if (value !== undefined) made.setAttribute(name, typeof value === 'number' ? value.toFixed(3) : value)
  }
  made.append(...children)
  return made
}

/** Letters that can be read on the colour. */
export function inkOn(colour: string): '#ffffff' | '#111111' {
  const luminance = relativeLuminance(colour) ?? 0
  const dark = relativeLuminance('#111111')!
  return 1.05 / (luminance + 0.05) >= (luminance + 0.05) / (dark + 0.05) ? '#ffffff' : '#111111'
}

export function point(degrees: number, radius: number): string {
  const radians = (degrees * Math.PI) / 180
  return `${(Math.sin(radians) * radius).toFixed(3)} ${(-Math.cos(radians) * radius).toFixed(3)}`
}

function drawSlice({ colour, marked }: WheelSlice, place: number, count: number): SVGElement {
  const look = { class: marked ? 'slice marked' : 'slice', fill: colour }
  if (count === 1) return svgElement('circle', { ...look, r: RADIUS })
  const slice = 360 / count
  const from = (place - 0.5) * slice
  const arc = `A ${RADIUS} ${RADIUS} 0 0 1 ${point(from + slice, RADIUS)}`
  return svgElement('path', { ...look, d: `M 0 0 L ${point(from, RADIUS)} ${arc} Z` })
}

function drawLabel(
  { text, transform, size, anchor = 'middle', x = 0, ...own }: WheelLabel,
  colour: string,
): SVGElement {
  const ink = inkOn(colour)
  const label = svgElement('text', {
    class: own.class ? `sliceName ${own.class}` : 'sliceName',
    transform,
    x,
    'font-size': size,
    'text-anchor': anchor,
    fill: ink,
    stroke: ink === '#ffffff' ? '#111111' : '#ffffff',
    'stroke-width': size * 0.09,
  })
  label.textContent = text
  return label
}

const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' })

/** The beginning of a name, with whole letters and emoji. */
export function shortened(name: string, share: number): string {
  const all = [...letters.segment(name)].map(({ segment }) => segment)
  return `${all
    .slice(0, Math.max(1, Math.floor(all.length * share) - 1))
    .join('')
    .trimEnd()}…`
}

const mayBeTooLong = ({ text, size, room }: WheelLabel) => text.length * size > room

/** Long names are squeezed into their slice. All are measured before any is changed: the page is laid out twice at most. */
function fitLabels(texts: readonly SVGTextElement[], labels: readonly WheelLabel[]): void {
  for (const [place, text] of texts.entries()) {
    text.removeAttribute('textLength')
    text.textContent = labels[place]!.text
  }
  const share = texts.map((text, place) => labels[place]!.room / Math.max(0.001, text.getComputedTextLength()))
  for (const [place, text] of texts.entries()) {
    if (share[place]! < NARROWEST) text.textContent = shortened(labels[place]!.text, share[place]! / NARROWEST)
  }
  const lengths = texts.map((text, place) => (share[place]! < 1 ? text.getComputedTextLength() : 0))
  for (const [place, text] of texts.entries()) {
    if (lengths[place]! <= labels[place]!.room) continue
    text.setAttribute('textLength', labels[place]!.room.toFixed(3))
    text.setAttribute('lengthAdjust', 'spacingAndGlyphs')
  }
}

function drawPegs(count: number): SVGElement[] {
  const pegs = pegsOf(count)
  return Array.from({ length: pegs }, (_, peg) => {
    const [cx, cy] = point(((peg + 0.5) * 360) / pegs, RADIUS - 2.6).split(' ')
    return svgElement('circle', { class: 'peg', cx, cy, r: 1.15 })
  })
}

/** What the pointer clicks against: one between two slices, as long as there is room for them. */
export function pegsOf(slices: number): number {
  return slices <= MOST_PEGS ? Math.max(2, slices) : MOST_PEGS
}

/** Draws the slices and their names anew. Only the drawing's own turn moves them. */
export function drawSlices(rotor: SVGSVGElement, slices: readonly WheelSlice[]): void {
  const count = slices.length
  rotor.style.setProperty('--seam', (Math.min(0.7, 28 / count) || 0).toFixed(3))
  const labelled = slices.filter(({ label }) => label && label.size >= SMALLEST_LETTERS)
  const texts = labelled.map(({ label, colour }) => drawLabel(label!, colour) as SVGTextElement)
  // What stands out lies over its neighbours' edges.
  const shapes = slices.map((slice, place) => drawSlice(slice, place, count))
  const marked = shapes.filter((_, place) => slices[place]!.marked)
  rotor.replaceChildren(...shapes, ...marked, ...drawPegs(count), ...texts)
  // Hardly a letter is wider than high. Measuring hundreds of names takes longer than drawing them.
  const long = texts.filter((_, place) => mayBeTooLong(labelled[place]!.label!))
  const labels = labelled.map(({ label }) => label!).filter(mayBeTooLong)
  fitLabels(long, labels)
  if (document.fonts?.status !== 'loading') return
  // Letters that come late are wider or narrower.
  void document.fonts.ready.then(() => long[0]?.isConnected && fitLabels(long, labels))
}

/** The largest and the smallest letters of an only name, in units of the drawing. */
const ONLY_NAME = { most: 34, least: 13 }

/** The only name, level in the middle while the wheel stands at `angle`, or below the creator's picture. */
export function onlyLabel(text: string, angle: number, pictured: boolean): WheelLabel {
  const transform = `rotate(${(-angle).toFixed(2)}) translate(0 ${pictured ? 40 : 0})`
  const room = 1.7 * RADIUS
  const size = Math.max(ONLY_NAME.least, Math.min(ONLY_NAME.most, room / (0.62 * text.length)))
  return { text, transform, size: pictured ? Math.min(size, ONLY_NAME.most / 2) : size, room }
}

/**
 * The names of a draw's wheel, or of the one that shows while viewers enter. `pictured`: there is a picture in its middle;
 * `rest`: the angle at which it comes to rest.
 */
export function wheelSlices(
  names: readonly string[],
  layouts: readonly WheelLabelLayout[],
  colours: readonly string[],
  pictured: boolean,
  rest = 0,
): WheelSlice[] {
  if (names.length === 1) return [{ colour: colours[0]!, label: onlyLabel(names[0]!, rest, pictured) }]
  const unit = (2 * RADIUS) / 100
  /** So high may letters be without touching the next name. */
  const free = (2 * Math.PI * 31 * unit * 0.62) / names.length
  return names.map((text, place) => {
    const layout = layouts[place]
    const colour = colours[place]!
    if (!layout) return { colour }
    const { leftPercent, topPercent, rotationDegrees, widthPercent, fontSizePixels, orientation } = layout
    const size = (fontSizePixels * 2 * RADIUS) / LAYOUT_PIXELS
    const [x, y] = [leftPercent, topPercent].map((percent) => ((percent - 50) * unit).toFixed(3))
    return {
      colour,
      label: {
        text,
        transform: `translate(${x} ${y}) rotate(${rotationDegrees})`,
        size: orientation === 'radial' ? Math.min(size, free) : size,
        room: widthPercent * unit,
      },
    }
  })
}
