import { list, listed, record } from '../core/normalize.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import {
  type CanvasFormat,
  canvasFormats,
  defaultOverlayWidgetPlacement,
  normalizeWidgetPlacement,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

/** What a project shows in one of its two formats. */
export interface ProjectLayout {
  widgets: OverlayStudioWidgetPlacement[]
  hiddenWidgetIds: OverlayStudioWidgetId[]
}

const MOST_PLACEMENTS = 100

export function normalizeProjectLayout(value: unknown): ProjectLayout {
  const { widgets, hiddenWidgetIds } = record(value)
  return {
    widgets: list(widgets, MOST_PLACEMENTS, normalizeWidgetPlacement),
    hiddenWidgetIds: overlayWidgetIds.filter((id) => Array.isArray(hiddenWidgetIds) && hiddenWidgetIds.includes(id)),
  }
}

/** What the Live project shows of its own accord, until the creator has placed things. */
const liveDefaultWidgetIds = ['alert', 'wheel', 'entry'] as const

/** The layout of a project, or of the one that is open when there is none of that id. */
export function projectLayout(config: OverlayStudioConfig, project: string, format: CanvasFormat): ProjectLayout {
  const scene =
    config.scenes.find(({ id }) => id === project) ?? config.scenes.find(({ id }) => id === config.activeScene)
  const drawnIn = listed(scene?.canvasFormat, canvasFormats, 'landscape')
  const layout = normalizeProjectLayout(
    record(scene?.formatLayouts)[format] ?? (drawnIn === format ? scene : undefined),
  )
  if (scene?.id !== 'live' || config.livePlacementDefaults === 1) return layout
  const missing = liveDefaultWidgetIds.filter((id) => layout.widgets.every((widget) => widget.id !== id))
  return { ...layout, widgets: [...layout.widgets, ...missing.map((id) => defaultOverlayWidgetPlacement(id, format))] }
}

export function projectWidgetShown({ widgets, hiddenWidgetIds }: ProjectLayout, id: OverlayStudioWidgetId): boolean {
  const placed = widgets.find((widget) => widget.id === id)
  return placed !== undefined && placed.opacity > 0 && !hiddenWidgetIds.includes(id)
}

/** What the "Alerts & Giveaways" page shows for a while, and the widget in whose place it appears. */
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
  layout: ProjectLayout | undefined,
  output: keyof typeof outputHosts,
  preview: boolean,
): boolean {
  return preview || (layout !== undefined && projectWidgetShown(layout, outputHosts[output]))
}
