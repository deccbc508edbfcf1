import type { OverlayStudioFormatLayout } from '../../../stream/overlay-projects/overlay-project.ts'

/** What a project's goal needs to be the one that subscriptions move. */
export const countsSubscriptions = {
  has: ({ goalMetric }: OverlayStudioFormatLayout) => goalMetric === 'subscriptions',
  fields: { goalMetric: 'subscriptions' },
} as const

const widths = { landscape: 42, portrait: 82 } as const
/** Between a panel and the side of the picture, in percent. */
const EDGE = 3

/**
 * Lets a layout's goal count subscriptions, whose title and milestones want a panel of this width. It stays where it is, as
 * wide as there is room on both sides of it.
 */
export function showSubscriptions({
  canvasFormat,
  widgets,
}: OverlayStudioFormatLayout): Partial<OverlayStudioFormatLayout> {
  const roomAt = (xPercent: number) => 2 * (Math.min(xPercent, 100 - xPercent) - EDGE)
  const widened = widgets.map((widget) =>
    widget.id === 'goal'
      ? {
          ...widget,
          widthPercent: Math.min(widths[canvasFormat], Math.max(widget.widthPercent, roomAt(widget.xPercent))),
        }
      : widget,
  )
  return { goalMetric: 'subscriptions', widgets: widened }
}
