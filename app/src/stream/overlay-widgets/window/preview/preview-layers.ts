import type { OverlayStudioWidgetId } from '../../../overlay-projects/widget-placement.ts'
import { toldWidths } from '../../told-size.ts'

/** The pages of a private preview, from the back to the front, by the ids of their frames. */
export const previewLayers = ['background', 'foreground', 'alerts'] as const
export type PreviewLayer = (typeof previewLayers)[number]

/** Which drawn sizes of a widget count. Without a width of its own it may have any. */
interface DrawnSize {
  width?: number
}

const anySize: DrawnSize = {}
/** It only says whether it shows. */
const noSize = undefined

const widgetsOf: Readonly<Record<PreviewLayer, Partial<Record<OverlayStudioWidgetId, DrawnSize | undefined>>>> = {
  background: {},
  foreground: {
    creator: noSize,
    chat: anySize,
    events: anySize,
    goal: anySize,
    countdown: noSize,
    watermark: noSize,
    tavrins: { width: toldWidths.tavrins },
    'donor-scroller': { width: toldWidths['donor-scroller'] },
    ticker: { width: toldWidths.ticker },
  },
  alerts: {
    alert: noSize,
    wheel: noSize,
    entry: noSize,
    subathon: noSize,
    monthly: anySize,
    charity: anySize,
    queue: { width: toldWidths.queue },
    poll: { width: toldWidths.poll },
  },
}

/** The widgets of which a page says whether they show. */
export function widgetsOn(layer: PreviewLayer): OverlayStudioWidgetId[] {
  return Object.keys(widgetsOf[layer]) as OverlayStudioWidgetId[]
}

const MOST_WIDTH = 1920
const MOST_HEIGHT = 2400

const wholeUpTo = (value: unknown, most: number) =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= most

/** Whether a page may say that of one of its widgets. */
export function isDrawnSize(layer: PreviewLayer, id: unknown, width: unknown, height: unknown): boolean {
  const widgets: Partial<Record<string, DrawnSize>> = widgetsOf[layer]
  const size = typeof id === 'string' && Object.hasOwn(widgets, id) ? widgets[id] : undefined
  if (!size || !wholeUpTo(width, MOST_WIDTH) || !wholeUpTo(height, MOST_HEIGHT)) return false
  return (size.width ?? width) === width
}
