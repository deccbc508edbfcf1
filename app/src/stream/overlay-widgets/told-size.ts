import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'

/** Widgets that a page always describes in this width: only their proportions matter to an editor. */
export const toldWidths = {
  queue: 680,
  poll: 500,
  tavrins: 1000,
  'donor-scroller': 700,
  ticker: 1600,
} as const satisfies Partial<Record<OverlayStudioWidgetId, number>>

/** How a page tells the preview around it what size a widget came out. */
export function toldSize(id: OverlayStudioWidgetId, width: number, height: number): { width: number; height: number } {
  const widths: Partial<Record<string, number>> = toldWidths
  const told = widths[id] ?? width
  return { width: told, height: Math.round((height * told) / width) }
}
