import { type ProjectLayout, widgetSwitch } from './layout-record.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** Whether the layout switches a widget on; nothing for one that has no switch. */
export function widgetVisibility(scene: ProjectLayout, id: OverlayStudioWidgetId): boolean | undefined {
  const name = widgetSwitch(id)
  return name && scene[name] === true
}

/** Writes it to the given layout. */
export function setWidgetVisibility(scene: ProjectLayout, id: OverlayStudioWidgetId, value: boolean): void {
  const name = widgetSwitch(id)
  if (!name) throw new Error('This item does not support visibility changes.')
  scene[name] = value
}
