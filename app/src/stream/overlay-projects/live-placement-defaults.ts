import type { ProjectLayout } from './layout-record.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import {
  canvasFormats,
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
} from './widget-placement.ts'
import { homePlacement } from './widget-places.ts'

export const LIVE_PLACEMENT_DEFAULTS_VERSION = 1

/** Widgets that the Live project has from the start. */
export const liveDefaultBuiltInWidgetIds: readonly OverlayStudioWidgetId[] = ['alert', 'wheel', 'entry']

/** Older releases drew these in every project, also where nobody had placed them. */
export const liveDefaultLegacyWidgetIds: readonly OverlayStudioWidgetId[] = ['poll', 'subathon']

interface Placed extends ProjectLayout {
  activeScene: string
  scenes: OverlayStudioScene[]
  livePlacementDefaults?: number
}

/**
 * Adds the Live project's first widgets, once in a configuration's life: what the creator removes later isn't added
 * again. Changes the configuration that it is given.
 */
export function addMissingLivePlacements<Config extends Placed>(config: Config, fromOlderRelease: boolean): Config {
  if (config.livePlacementDefaults === LIVE_PLACEMENT_DEFAULTS_VERSION) return config
  const live = config.scenes.find(({ id }) => id === 'live')
  const wanted = [...liveDefaultBuiltInWidgetIds, ...(fromOlderRelease ? liveDefaultLegacyWidgetIds : [])]
  for (const format of canvasFormats) {
    const layouts = config.scenes.map((scene) => scene.formatLayouts[format])
    const missing = wanted.filter((id) => layouts.every(({ widgets }) => widgets.every((widget) => widget.id !== id)))
    const open = config.activeScene === 'live' ? [config] : []
    const targets = [live, ...open].filter((layout) => layout?.canvasFormat === format)
    for (const layout of new Set([live?.formatLayouts[format], ...targets]))
      if (layout) addWidgets(layout, missing, format)
  }
  config.livePlacementDefaults = LIVE_PLACEMENT_DEFAULTS_VERSION
  return config
}

/** What older releases drew stays where they drew it. */
function placeOf(id: OverlayStudioWidgetId, format: OverlayStudioCanvasFormat): OverlayStudioWidgetPlacement {
  const isOlder = liveDefaultLegacyWidgetIds.includes(id)
  return isOlder ? defaultOverlayWidgetPlacement(id, format) : homePlacement(id, format)
}

function addWidgets(
  layout: { widgets: OverlayStudioWidgetPlacement[] },
  ids: readonly OverlayStudioWidgetId[],
  format: OverlayStudioCanvasFormat,
): void {
  const added = ids.filter((id) => layout.widgets.every((widget) => widget.id !== id))
  layout.widgets = [...layout.widgets, ...added.map((id) => placeOf(id, format))]
}
