import { type ProjectLayout, widgetSwitch } from './layout-record.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** Whether viewers see a widget that has a switch; nothing for one that has none. */
export function widgetVisibility(scene: ProjectLayout, id: OverlayStudioWidgetId): boolean | undefined {
  const name = widgetSwitch(id)
  return name && scene[name] === true && !scene.hiddenWidgetIds.includes(id)
}

/** Writes it to the given layout. */
export function setWidgetVisibility(scene: ProjectLayout, id: OverlayStudioWidgetId, value: boolean): void {
  const name = widgetSwitch(id)
  if (!name) throw new Error('This item does not support visibility changes.')
  scene[name] = value
  if (value) scene.hiddenWidgetIds = scene.hiddenWidgetIds.filter((hidden) => hidden !== id)
}
