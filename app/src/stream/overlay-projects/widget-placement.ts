import { boundedNumber, record, type UnknownRecord } from '../../base/core/normalize.ts'
import {
  normalizeOverlayBorder,
  normalizeOverlayTypography,
  type OverlayBorder,
  type OverlayTypography,
} from './overlay-item-style.ts'
import { widgetLimits } from './widget-limits.ts'

export const canvasFormats = ['landscape', 'portrait'] as const
export type OverlayStudioCanvasFormat = (typeof canvasFormats)[number]

export const canvasSizes = {
  landscape: { width: 1920, height: 1080 },
  portrait: { width: 1080, height: 1920 },
} as const satisfies Record<OverlayStudioCanvasFormat, { width: number; height: number }>

type Box = readonly [x: number, y: number, width: number]

/** Where a widget stands when nobody has placed it yet: centre and width, in percent of the canvas. */
const defaultBoxes = {
  tavrins: { landscape: [50, 84, 70], portrait: [50, 88, 90] },
  creator: { landscape: [20, 13, 30], portrait: [50, 10, 82] },
  chat: { landscape: [20, 77, 30], portrait: [50, 68, 82] },
  events: { landscape: [72, 20, 38], portrait: [50, 48, 82] },
  monthly: { landscape: [82, 76, 20], portrait: [75, 82, 42] },
  queue: { landscape: [80, 50, 24], portrait: [50, 55, 72] },
  poll: { landscape: [76, 65, 30], portrait: [50, 65, 82] },
  subathon: { landscape: [76, 65, 24], portrait: [50, 35, 70] },
  credits: { landscape: [50, 50, 80], portrait: [50, 50, 90] },
  'donor-scroller': { landscape: [50, 80, 70], portrait: [50, 84, 88] },
  charity: { landscape: [50, 75, 44], portrait: [50, 78, 82] },
  goal: { landscape: [50, 88, 44], portrait: [50, 84, 82] },
  ticker: { landscape: [50, 96, 100], portrait: [50, 96, 100] },
  countdown: { landscape: [76, 78, 24], portrait: [50, 92, 62] },
  alert: { landscape: [50, 25, 42], portrait: [50, 23, 88] },
  wheel: { landscape: [50, 50, 45], portrait: [50, 50, 88] },
  entry: { landscape: [50, 88, 42], portrait: [50, 89, 88] },
  gameplay: { landscape: [38, 46, 68], portrait: [50, 30, 92] },
  camera: { landscape: [85, 32, 25], portrait: [50, 64, 64] },
  sponsor: { landscape: [38, 92, 46], portrait: [46, 45, 72] },
  watermark: { landscape: [80, 94, 24], portrait: [50, 52, 64] },
} satisfies Record<string, Record<OverlayStudioCanvasFormat, Box>>

export type OverlayStudioWidgetId = keyof typeof defaultBoxes

/** All widgets. Lists of widgets keep this order. */
export const overlayWidgetIds = Object.keys(defaultBoxes) as OverlayStudioWidgetId[]

/** Widgets whose boxes may be given any proportions. The others' proportions follow from their content. */
export const aspectUnlockWidgetIds: readonly OverlayStudioWidgetId[] = [
  'queue',
  'poll',
  'donor-scroller',
  'creator',
  'goal',
  'countdown',
  'watermark',
  'monthly',
  'ticker',
  'charity',
  'subathon',
  'credits',
]

/** One widget's box in a layout: its centre and width, in percent of the canvas. */
export interface OverlayStudioWidgetPlacement extends OverlayBorder, OverlayTypography {
  id: OverlayStudioWidgetId
  xPercent: number
  yPercent: number
  widthPercent: number
  /** Only for chat, events and boxes whose proportions were changed. Other widgets are as high as their content. */
  heightPercent?: number
  /** `false` when the creator has changed the box's proportions. */
  aspectRatioLocked?: false
  /** 0 keeps the box but draws nothing. */
  opacity: number
  /** It can't be dragged in the editor. */
  locked: boolean
}

export function defaultOverlayWidgetPlacement(
  id: OverlayStudioWidgetId,
  format: OverlayStudioCanvasFormat,
): OverlayStudioWidgetPlacement {
  const [xPercent, yPercent, widthPercent] = defaultBoxes[id][format]
  return { id, xPercent, yPercent, widthPercent, opacity: 1, locked: false, ...normalizeOverlayBorder() }
}

function boxHeight(
  id: OverlayStudioWidgetId,
  { heightPercent, aspectRatioLocked }: UnknownRecord,
): Pick<OverlayStudioWidgetPlacement, 'heightPercent' | 'aspectRatioLocked'> {
  if (aspectRatioLocked === false && aspectUnlockWidgetIds.includes(id)) {
    return { aspectRatioLocked, heightPercent: boundedNumber(heightPercent, 4, 100, 30) }
  }
  const high = (id === 'chat' || id === 'events') && Number.isFinite(heightPercent)
  return high ? { heightPercent: boundedNumber(heightPercent, 4, 60, 12) } : {}
}

export function normalizeWidgetPlacement(value: unknown): OverlayStudioWidgetPlacement | undefined {
  const saved = record(value)
  const { width } = widgetLimits
  const id = overlayWidgetIds.find((known) => known === saved.id)
  if (!id) return undefined
  return {
    id,
    xPercent: boundedNumber(saved.xPercent, 0, 100, 50),
    yPercent: boundedNumber(saved.yPercent, 0, 100, 50),
    widthPercent: boundedNumber(saved.widthPercent, width.least, width.most, 30),
    ...boxHeight(id, saved),
    opacity: boundedNumber(saved.opacity, 0, 1, 1),
    locked: saved.locked === true,
    ...normalizeOverlayBorder(saved),
    ...normalizeOverlayTypography(saved),
  }
}
