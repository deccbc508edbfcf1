import { designReach } from '../stream-design/apply-stream-design.ts'
import { normalizeStreamDesign } from '../stream-design/stream-design.ts'
import { type Area, shared, sizeOf } from './area.ts'
import type { ProjectLayout } from './layout-record.ts'
import {
  canvasSizes,
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
} from './widget-placement.ts'

type Layout = Pick<ProjectLayout, 'canvasFormat'> & { design?: unknown }
type Box = Pick<OverlayStudioWidgetPlacement, 'id' | 'xPercent' | 'yPercent' | 'widthPercent' | 'heightPercent'>

/**
 * How high widgets come out: in percent of the canvas, or by their width, both in pixels. Nobody knows before they are drawn.
 * What grows during a stream, as goals and standings do, has its room.
 */
const heights: Readonly<
  Record<OverlayStudioWidgetId, Record<OverlayStudioCanvasFormat, number> | { byWidth: number }>
> = {
  tavrins: { landscape: 10, portrait: 10 },
  creator: { landscape: 8, portrait: 7 },
  chat: { landscape: 36, portrait: 30 },
  events: { landscape: 19, portrait: 13 },
  monthly: { landscape: 32, portrait: 18 },
  queue: { landscape: 32, portrait: 20 },
  poll: { landscape: 35, portrait: 18 },
  subathon: { byWidth: 0.46 },
  credits: { landscape: 10, portrait: 10 },
  'donor-scroller': { landscape: 7, portrait: 5 },
  charity: { landscape: 24, portrait: 17 },
  goal: { landscape: 16, portrait: 7 },
  ticker: { landscape: 6, portrait: 4 },
  countdown: { landscape: 9, portrait: 7 },
  alert: { landscape: 10, portrait: 10 },
  wheel: { byWidth: 1 },
  entry: { landscape: 12, portrait: 9 },
  gameplay: { byWidth: 9 / 16 },
  camera: { byWidth: 3 / 4 },
  sponsor: { byWidth: 1 / 8 },
  watermark: { landscape: 7, portrait: 5 },
}

/** Between two widgets, beside what their design puts around them. */
const GAP = 1
/** How close to the edge of the picture a widget is put, in percent. */
const EDGE = { x: 2, y: 4 }
const STEP = 2

function heightOf({ id, widthPercent, heightPercent }: Box, format: OverlayStudioCanvasFormat): number {
  if (heightPercent !== undefined) return heightPercent
  const usual = heights[id]
  const { width, height } = canvasSizes[format]
  return 'byWidth' in usual ? (widthPercent * usual.byWidth * width) / height : usual[format]
}

/** In percent of the canvas. */
export function areaOf(box: Box, format: OverlayStudioCanvasFormat): Area {
  const { xPercent: x, yPercent: y, widthPercent: width } = box
  const height = heightOf(box, format)
  // Widgets stay on the picture, whatever their box says.
  const middle = Math.max(height / 2, Math.min(y, 100 - height / 2))
  return { left: x - width / 2, right: x + width / 2, top: middle - height / 2, bottom: middle + height / 2 }
}

/** How much two widgets stand out of their boxes towards each other, in percent: a design draws around them. */
export function designRoom({ canvasFormat, design }: Layout): { x: number; y: number } {
  const { width, height } = canvasSizes[canvasFormat]
  const [above, after, below, before] = designReach(normalizeStreamDesign(design))
  return { x: (100 * (before + after)) / width, y: (100 * (above + below)) / height }
}

function widened({ left, top, right, bottom }: Area, x: number, y: number): Area {
  return { left: left - x, right: right + x, top: top - y, bottom: bottom + y }
}

/** What must stay free around a widget as well. */
function withRoom(area: Area, layout: Layout): Area {
  const { x, y } = designRoom(layout)
  return widened(area, GAP + x, GAP + y)
}

/** On a wide picture the crowd walks beneath everything else, all along, and on top of a ticker that runs there. */
export const crowdGround = { yPercent: 94, widthPercent: 94 }

/** What finds its place along the lower edge free, whenever it comes: the ticker, and the crowd with its heads. */
export function lowerEdge(format: OverlayStudioCanvasFormat): OverlayStudioWidgetPlacement[] {
  const ticker = defaultOverlayWidgetPlacement('ticker', format)
  const crowd = { ...defaultOverlayWidgetPlacement('tavrins', format), ...crowdGround }
  return format === 'landscape' ? [ticker, crowd] : [ticker]
}

/** Above what runs there, and above these others. */
export function aboveLowerEdge(
  layout: Layout,
  box: OverlayStudioWidgetPlacement,
  others: readonly Box[] = [],
): OverlayStudioWidgetPlacement {
  const format = layout.canvasFormat
  const tops = [...lowerEdge(format), ...others].map((strip) => withRoom(areaOf(strip, format), layout).top)
  const lowest = Math.floor(Math.min(...tops) - heightOf(box, format) / 2)
  return { ...box, yPercent: Math.min(box.yPercent, lowest) }
}

/** How much of its width a newcomer may lose: on a tall picture, widgets are nearly as wide as that. */
const widthShares = { landscape: [1, 0.85, 0.7, 0.6], portrait: [1, 0.85, 0.7, 0.55] } as const
/** Letters don't shrink along: in less, in percent of the canvas, a timer leaves its panel and names are cut. */
const narrowest = { landscape: 0, portrait: 32 } as const
/** … and in less than this, hardly a word follows a viewer's name, and a poll's answers are cut. */
const narrowestLines = { landscape: 26, portrait: 45 } as const
const holdsLines: readonly OverlayStudioWidgetId[] = ['chat', 'events', 'poll']

function widthsOf({ id, widthPercent }: Box, format: OverlayStudioCanvasFormat, cut: boolean) {
  const keepsLines = holdsLines.includes(id) && !cut
  const least = Math.min(1, (keepsLines ? narrowestLines : narrowest)[format] / widthPercent)
  const shares = widthShares[format].map((share) => Math.max(share, least))
  return shares.map((share) => ({ widthPercent: Math.round(widthPercent * share), lost: 1 - share }))
}

function range(size: number, edge: number): number[] {
  const [first, last] = [Math.ceil(2 * edge + size) / 2, Math.floor(200 - 2 * edge - size) / 2]
  if (first >= last) return [50]
  const steps = Math.floor((last - first) / STEP)
  return [...Array.from({ length: steps + 1 }, (_, step) => first + step * STEP), last]
}

/** Where a box of this width keeps clear of the picture's sides, as near as can be to where it stands. */
export function insidePicture(xPercent: number, widthPercent: number): number {
  const across = range(widthPercent, EDGE.x)
  return Math.max(across[0]!, Math.min(xPercent, across.at(-1)!))
}

/** The crowd wears no design, and a ticker belongs at the edge even where its own design then touches others. */
const standClose = (newcomer: Box, other: Box) =>
  newcomer.id === 'ticker' || newcomer.id === 'tavrins' || other.id === 'tavrins'

export interface FreePlace {
  placement: OverlayStudioWidgetPlacement
  /** It found no place that is free. */
  hides: boolean
}

/** What it costs, in percent of the canvas that it is away from its usual place, to … */
const costs = {
  touch: 120,
  shrink: 70,
  /** … lie over another one, until one of the two is hidden whole. */
  hide: 400,
  /** … stand with all of itself where their designs draw around both. */
  press: 60,
  /** … run as a ticker across the picture, and not along an edge. */
  cross: 140,
}

/** Where viewers look. */
const middle = { area: { left: 30, right: 70, top: 30, bottom: 70 }, price: 80 }

/** What it costs to stand there with all of itself: over the game, or behind what comes there for a while. */
const prices: Partial<Record<OverlayStudioWidgetId, number>> = {
  gameplay: 150,
  camera: 200,
  wheel: 80,
  alert: 100,
  countdown: 150,
  poll: 150,
  queue: 150,
  tavrins: 110,
}

/** Whether a box stands clear of all these, and of what their design draws around them. */
export function isFree(layout: Layout, newcomer: Box, taken: readonly Box[]): boolean {
  const format = layout.canvasFormat
  const area = areaOf(newcomer, format)
  return taken.every((other) => {
    const its = areaOf(other, format)
    return shared(standClose(newcomer, other) ? widened(its, GAP, GAP) : withRoom(its, layout), area) === 0
  })
}

export interface Neighbours {
  /** What the newcomer must keep clear of. */
  taken: readonly Box[]
  /** What it had better not meet, of those that have a price. */
  avoided?: readonly Box[]
  /** It stays at its height. */
  level?: boolean
  /** Its lines may be cut. */
  cut?: boolean
}

/**
 * Where a newcomer hides nothing that viewers already see: its own place if that is free, else the nearest one that is,
 * beside the game rather than over it. Where all is full, it hides as little as can be.
 */
export function freePlace(
  layout: Layout,
  newcomer: OverlayStudioWidgetPlacement,
  { taken, avoided = [], level = false, cut = false }: Neighbours,
): FreePlace {
  if (isFree(layout, newcomer, taken)) return { placement: newcomer, hides: false }
  const format = layout.canvasFormat
  const standing = taken.map((box) => areaOf(box, format))
  const obstacles = standing.map((area) => widened(area, GAP, GAP))
  const dressed = standing.map((area, at) =>
    standClose(newcomer, taken[at]!) ? obstacles[at]! : withRoom(area, layout),
  )
  const among = (areas: readonly Area[], area: Area) => areas.reduce((sum, other) => sum + shared(area, other), 0)
  // A small widget that disappears whole is a greater loss than the same piece of a large one.
  const hidden = (area: Area) =>
    obstacles.reduce((sum, other) => sum + shared(area, other) / Math.min(sizeOf(area), sizeOf(other)), 0)
  const dear = [middle, ...avoided.map((box) => ({ area: areaOf(box, format), price: prices[box.id] ?? 0 }))]
  let best: FreePlace & { cost: number } = { placement: newcomer, hides: true, cost: Infinity }
  for (const { lost, widthPercent } of widthsOf(newcomer, format, cut)) {
    const sized = { ...newcomer, widthPercent }
    const height = heightOf(sized, format)
    const whole = widthPercent * height
    const across = range(widthPercent, EDGE.x)
    const down = level ? [newcomer.yPercent] : range(height, EDGE.y)
    const crosses = (y: number) => newcomer.id === 'ticker' && y !== down[0] && y !== down.at(-1)
    for (const xPercent of across) {
      for (const yPercent of down) {
        const away = Math.hypot(xPercent - newcomer.xPercent, yPercent - newcomer.yPercent)
        const far = away + costs.shrink * lost + (crosses(yPercent) ? costs.cross : 0)
        if (far >= best.cost) continue
        const area = areaOf({ ...sized, xPercent, yPercent }, format)
        const hides = among(obstacles, area)
        const pressed = among(dressed, area) - hides
        const covered = dear.reduce((sum, place) => sum + place.price * shared(area, place.area), 0)
        const hurt = (covered + costs.press * pressed) / whole
        const cost = far + hurt + (hides && costs.touch + costs.hide * hidden(area))
        if (cost < best.cost) best = { placement: { ...sized, xPercent, yPercent }, cost, hides: hides > 0 }
      }
    }
  }
  return best
}
