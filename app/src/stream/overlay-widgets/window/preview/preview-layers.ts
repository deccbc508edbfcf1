import { type OverlayStudioWidgetId, overlayWidgetIds } from '../../../overlay-projects/widget-placement.ts'
import { toldWidths } from '../../told-size.ts'

/** The pages of a private preview, from the back to the front, by the ids of their frames. */
export const previewLayers = ['background', 'foreground', 'alerts'] as const
export type PreviewLayer = (typeof previewLayers)[number]

/** What a page of the preview tells of a widget that it draws. */
interface Told {
  layer: PreviewLayer
  /** Which drawn widths count. Without it, the page only says whether the widget shows. */
  width?: number | 'any'
}

/** Nothing of those whose pages say nothing of them. */
const told: Readonly<Record<OverlayStudioWidgetId, Told | undefined>> = {
  tavrins: { layer: 'foreground', width: toldWidths.tavrins },
  creator: { layer: 'foreground' },
  chat: { layer: 'foreground', width: 'any' },
  events: { layer: 'foreground', width: 'any' },
  monthly: { layer: 'alerts', width: 'any' },
  queue: { layer: 'alerts', width: toldWidths.queue },
  poll: { layer: 'alerts', width: toldWidths.poll },
  subathon: { layer: 'alerts' },
  credits: undefined,
  'donor-scroller': { layer: 'foreground', width: toldWidths['donor-scroller'] },
  charity: { layer: 'foreground', width: 'any' },
  goal: { layer: 'foreground', width: 'any' },
  ticker: { layer: 'foreground', width: toldWidths.ticker },
  countdown: { layer: 'foreground' },
  alert: { layer: 'alerts' },
  wheel: { layer: 'alerts' },
  entry: { layer: 'alerts' },
  gameplay: undefined,
  camera: undefined,
  sponsor: undefined,
  watermark: { layer: 'foreground' },
}

/** The widgets of which a page says whether they show. */
export function widgetsOn(layer: PreviewLayer): OverlayStudioWidgetId[] {
  return overlayWidgetIds.filter((id) => told[id]?.layer === layer)
}

const MOST_WIDTH = 1920
const MOST_HEIGHT = 2400

const wholeUpTo = (value: unknown, most: number) =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= most

/** Whether a page may say that of one of its widgets. */
export function isDrawnSize(layer: PreviewLayer, id: unknown, width: unknown, height: unknown): boolean {
  const widget = widgetsOn(layer).find((known) => known === id)
  const wanted = widget && told[widget]?.width
  if (!wanted || !wholeUpTo(width, MOST_WIDTH) || !wholeUpTo(height, MOST_HEIGHT)) return false
  return wanted === 'any' || wanted === width
}
