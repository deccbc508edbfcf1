import type { OverlayStudioFormatLayout, OverlayStudioScene } from '../../../stream/overlay-projects/overlay-project.ts'
import { withFields } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'

const widths = { landscape: 42, portrait: 82 } as const

/** Lets a layout's goal count subscriptions, whose title and milestones want a panel of this width. It stays where it is. */
export function showSubscriptions(layout: OverlayStudioFormatLayout): Partial<OverlayStudioFormatLayout> {
  const widgets = layout.widgets.map((widget) =>
    widget.id === 'goal' ? { ...widget, widthPercent: widths[layout.canvasFormat] } : widget,
  )
  return { goalMetric: 'subscriptions', widgets }
}

/** The project with its goal counting subscriptions in both formats, where it stands. */
export function countingSubscriptions(project: OverlayStudioScene): OverlayStudioScene {
  return canvasFormats.reduce((scene, format) => withFields(scene, format, { goalMetric: 'subscriptions' }), project)
}
