import { canvasSizes, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

/** One thing on the canvas, in percent of it, placed by its centre. */
export interface CanvasBox {
  xPercent: number
  yPercent: number
  widthPercent: number
  /** Absent where the height follows from the content. */
  heightPercent?: number
}

export interface BoxRules {
  /** How wide it is for its height, where it has no height of its own. */
  shape: number
  /** It keeps that shape at every size. Text doesn't. */
  steady: boolean
  mostHeight: number
  /** All of it stays on the canvas, and it grows around its centre in its proportions. */
  whole?: boolean
  /** Its upper edge stays on the canvas: so high is it for its width, both in percent. */
  rise?: number
}

export interface Point {
  x: number
  y: number
}

const SMALLEST = { width: 8, height: 4 }

function bounded(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value))
}

/** How much higher a box of that shape gets with each percent of width, in percent of the canvas. */
export function riseOf(shape: number, format: OverlayStudioCanvasFormat): number {
  const { width, height } = canvasSizes[format]
  return width / height / shape
}

/** How high it comes out, in percent of the canvas. */
export function drawnHeight(
  { widthPercent, heightPercent }: CanvasBox,
  shape: number,
  format: OverlayStudioCanvasFormat,
): number {
  return heightPercent ?? widthPercent * riseOf(shape, format)
}

/** The centre stays on the canvas; what must be whole stays there altogether. */
export function movedTo(
  box: CanvasBox,
  { x, y }: Point,
  { whole, rise = 0 }: BoxRules,
): Pick<CanvasBox, 'xPercent' | 'yPercent'> {
  const besides = whole
    ? { x: box.widthPercent / 2, y: (box.heightPercent ?? 0) / 2 }
    : { x: 0, y: (box.widthPercent * rise) / 2 }
  return {
    xPercent: bounded(x, besides.x, 100 - besides.x),
    yPercent: bounded(y, besides.y, 100 - (whole ? besides.y : 0)),
  }
}

/** Its lower right corner was drawn that far. The opposite corner stays where it is. */
export function resized(box: CanvasBox, travel: Point, rules: BoxRules, format: OverlayStudioCanvasFormat): CanvasBox {
  const { xPercent, yPercent, widthPercent, heightPercent } = box
  if (rules.whole) return grown(box, travel)
  const width = bounded(widthPercent + travel.x, Math.min(SMALLEST.width, widthPercent), 100)
  const height =
    heightPercent === undefined ? undefined : bounded(heightPercent + travel.y, SMALLEST.height, rules.mostHeight)
  const next = { ...box, widthPercent: width, ...(height !== undefined && { heightPercent: height }) }
  const heightOf = (shown: CanvasBox) => drawnHeight(shown, rules.shape, format)
  const higher = height !== undefined || rules.steady ? heightOf(next) - heightOf(box) : 0
  const centre = { x: xPercent + (width - widthPercent) / 2, y: yPercent + higher / 2 }
  return { ...next, ...movedTo(next, centre, rules) }
}

function grown(box: CanvasBox, { x }: Point): CanvasBox {
  const { xPercent, yPercent, widthPercent, heightPercent = 1 } = box
  const scale = Math.max(
    0.01,
    Math.min(
      (widthPercent + 2 * x) / widthPercent,
      (2 * Math.min(xPercent, 100 - xPercent)) / widthPercent,
      (2 * Math.min(yPercent, 100 - yPercent)) / heightPercent,
    ),
  )
  return { ...box, widthPercent: widthPercent * scale, heightPercent: heightPercent * scale }
}

const arrows: Partial<Record<string, Point>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
}

/** Where an arrow key takes it; nothing for every other key. */
export function nudged(box: CanvasBox, key: string, far: boolean, rules: BoxRules) {
  const way = arrows[key]
  const step = far ? 5 : 1
  return way && movedTo(box, { x: box.xPercent + way.x * step, y: box.yPercent + way.y * step }, rules)
}
