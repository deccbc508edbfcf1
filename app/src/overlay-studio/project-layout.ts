import { flag, list, listed, record, type UnknownRecord } from '../core/normalize.ts'
import {
  type OverlayStudioConfig,
  type OverlayStudioScene,
  type OverlayStudioTheme,
  overlayStudioThemes,
} from './overlay-studio-config.ts'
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
  theme: OverlayStudioTheme
  chatEnabled: boolean
  widgets: OverlayStudioWidgetPlacement[]
  hiddenWidgetIds: OverlayStudioWidgetId[]
}

const MOST_PLACEMENTS = 100

export function normalizeProjectLayout(value: unknown): ProjectLayout {
  const { theme, chatEnabled, widgets, hiddenWidgetIds } = record(value)
  return {
    theme: listed(theme, overlayStudioThemes, 'qiv-purple'),
    chatEnabled: flag(chatEnabled, true),
    widgets: list(widgets, MOST_PLACEMENTS, normalizeWidgetPlacement),
    hiddenWidgetIds: overlayWidgetIds.filter((id) => Array.isArray(hiddenWidgetIds) && hiddenWidgetIds.includes(id)),
  }
}

/** What the Live project shows of its own accord, until the creator has placed things. */
const liveDefaultWidgetIds = ['alert', 'wheel', 'entry'] as const

/** The format whose layout stands in the record itself; the other one lies in its `formatLayouts`. */
function drawnFormat(of: UnknownRecord | undefined): CanvasFormat {
  return listed(of?.canvasFormat, canvasFormats, 'landscape')
}

/** The layout of a project, or of the one that is open when there is none of that id. */
export function projectLayout(config: OverlayStudioConfig, project: string, format: CanvasFormat): ProjectLayout {
  const scene =
    config.scenes.find(({ id }) => id === project) ?? config.scenes.find(({ id }) => id === config.activeScene)
  // A format that nobody has arranged yet looks like the other one, with everything in its usual place.
  const { theme, chatEnabled } = record(scene)
  const layout = normalizeProjectLayout(
    drawnFormat(scene) === format ? scene : { theme, chatEnabled, ...record(record(scene?.formatLayouts)[format]) },
  )
  if (scene?.id !== 'live' || config.livePlacementDefaults === 1) return layout
  const missing = liveDefaultWidgetIds.filter((id) => layout.widgets.every((widget) => widget.id !== id))
  return { ...layout, widgets: [...layout.widgets, ...missing.map((id) => defaultOverlayWidgetPlacement(id, format))] }
}

/** What to save so that one layout of a project has these fields, and the other one stays as it is. */
export function withLayoutFields(
  config: OverlayStudioConfig,
  project: string,
  format: CanvasFormat,
  fields: Partial<ProjectLayout>,
): Partial<OverlayStudioConfig> {
  const scenes = config.scenes.map((scene) => (scene.id === project ? withFields(scene, format, fields) : scene))
  const open = config.activeScene === project && drawnFormat(config) === format
  return { scenes, ...(open && fields) }
}

function withFields(
  scene: OverlayStudioScene,
  format: CanvasFormat,
  fields: Partial<ProjectLayout>,
): OverlayStudioScene {
  const drawn = drawnFormat(scene) === format
  const other = drawnFormat(scene) === 'landscape' ? 'portrait' : 'landscape'
  const layouts = record(scene.formatLayouts)
  // From now on the two no longer look alike by themselves.
  const inherited = { theme: scene.theme, chatEnabled: flag(scene.chatEnabled, true) }
  const otherLayout = { ...inherited, ...record(layouts[other]), ...(!drawn && fields) }
  return { ...scene, ...(drawn && fields), formatLayouts: { ...layouts, [other]: otherLayout } }
}

function projectWidgetShown({ widgets, hiddenWidgetIds }: ProjectLayout, id: OverlayStudioWidgetId): boolean {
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
