import { withWidgetShown } from './layout-items.ts'
import { widgetSwitch } from './layout-record.ts'
import type { OverlayStudioFormatLayout } from './overlay-project.ts'
import { showsWidget } from './present-widgets.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** Whether viewers see a widget that has a switch; nothing for one that has none. */
export function widgetVisibility(scene: OverlayStudioFormatLayout, id: OverlayStudioWidgetId): boolean | undefined {
  return widgetSwitch(id) && showsWidget(scene, id)
}

/** Writes it to the given layout. */
export function setWidgetVisibility(scene: OverlayStudioFormatLayout, id: OverlayStudioWidgetId, value: boolean): void {
  if (!widgetSwitch(id)) throw new Error('This item does not support visibility changes.')
  Object.assign(scene, withWidgetShown(scene, id, value))
}
