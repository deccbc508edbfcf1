import { record } from '../../base/core/normalize.ts'
import { type ProjectLayout, widgetSwitches } from './layout-record.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

/** What the editor always offers a place for: where the game, the camera and the sponsors go. */
const guides: readonly OverlayStudioWidgetId[] = ['gameplay', 'camera', 'sponsor']

/** What appears for a moment, in the place that it has. */
const momentary: readonly OverlayStudioWidgetId[] = ['alert', 'wheel', 'entry']

function isSwitched(id: OverlayStudioWidgetId): boolean {
  return id === 'donor-scroller' || id in widgetSwitches
}

function isSwitchedOn(layout: ProjectLayout, id: OverlayStudioWidgetId): boolean {
  if (id === 'donor-scroller') return record(record(record(layout.charityGoal).display).donorScroller).enabled === true
  return id in widgetSwitches && layout[widgetSwitches[id as keyof typeof widgetSwitches]]
}

/** The widgets that the editor lists for a layout: those that are placed or switched on, and the guides. */
export function enabledOverlayWidgetIds(layout: ProjectLayout): OverlayStudioWidgetId[] {
  const placed = layout.widgets.map(({ id }) => id).filter((id) => !isSwitched(id))
  const switched = overlayWidgetIds.filter((id) => isSwitchedOn(layout, id))
  const listed = [...momentary.filter((id) => placed.includes(id)), ...guides, ...placed, ...switched]
  return [...new Set(listed)].filter((id) => !layout.hiddenWidgetIds.includes(id))
}

/** A first box for each guide and each widget that is switched on without having one. */
export function missingPlacements(layout: ProjectLayout): OverlayStudioWidgetPlacement[] {
  const shown = [...guides, ...overlayWidgetIds.filter((id) => isSwitchedOn(layout, id))]
  const missing = shown.filter((id) => layout.widgets.every((widget) => widget.id !== id))
  return missing.map((id) => defaultOverlayWidgetPlacement(id, layout.canvasFormat))
}
