import type { ProjectLayout } from '../overlay-projects/layout-record.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../overlay-projects/present-widgets.ts'
import type { OverlayStudioCanvasFormat, OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'

type Boxes = Pick<ProjectLayout, 'widgets' | 'hiddenWidgetIds'>

function places({ widgets }: Boxes, id: OverlayStudioWidgetId): boolean {
  return widgets.some((widget) => widget.id === id)
}

/** A widget that is hidden or transparent keeps its box, but isn't shown. */
export function projectWidgetShown(layout: Boxes, id: OverlayStudioWidgetId): boolean {
  const placed = layout.widgets.find((widget) => widget.id === id)
  return placed !== undefined && placed.opacity > 0 && !layout.hiddenWidgetIds.includes(id)
}

/** The names of the projects that show a widget to viewers of one format, usually the open one. */
export function projectsShowingWidget(
  { scenes, canvasFormat }: OverlayStudioConfig,
  id: OverlayStudioWidgetId,
  format = canvasFormat,
): string[] {
  return scenes.filter((scene) => showsWidget(scene.formatLayouts[format], id)).map(({ name }) => name)
}

export interface SubathonDisplay {
  /** The page is the editor's private preview, which shows the timer's place also while no timer runs. */
  preview: boolean
  timerVisible: boolean
  /** The project's event panel shows the timer already. */
  grouped: boolean
}

/** Nothing in the app calls it yet. */
export function sharedSubathonDisplayed(layout: Boxes, { preview, timerVisible, grouped }: SubathonDisplay): boolean {
  if (preview) return places(layout, 'subathon') && !layout.hiddenWidgetIds.includes('subathon')
  return !grouped && timerVisible && projectWidgetShown(layout, 'subathon')
}

/**
 * The widget in whose box a project shows point games: the monthly standings or, when no project has placed those in
 * this format, the alerts.
 */
export function pointGameHost(
  { scenes }: Pick<OverlayStudioConfig, 'scenes'>,
  layout: Boxes,
  format: OverlayStudioCanvasFormat,
): 'monthly' | 'alert' | 'none' {
  if (projectWidgetShown(layout, 'monthly')) return 'monthly'
  const owned = places(layout, 'monthly') || scenes.some((scene) => places(scene.formatLayouts[format], 'monthly'))
  return !owned && projectWidgetShown(layout, 'alert') ? 'alert' : 'none'
}

/** For each thing that the "Alerts & Giveaways" page shows for a moment: the widget in whose box it appears. */
const outputHosts = {
  alerts: 'alert',
  rewards: 'alert',
  charity: 'alert',
  giveaways: 'wheel',
  entry: 'entry',
  poll: 'poll',
} as const satisfies Record<string, OverlayStudioWidgetId>

/** Whether a project shows an output at all. The editor's private preview shows every one. */
export function sharedOutputPlaced(
  layout: Boxes | undefined,
  output: keyof typeof outputHosts,
  preview: boolean,
): boolean {
  return preview || (layout !== undefined && projectWidgetShown(layout, outputHosts[output]))
}
