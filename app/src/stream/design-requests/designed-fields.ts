import { type ProjectLayout, widgetSwitches } from '../overlay-projects/layout-record.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'

const switches = Object.values(widgetSwitches)

/** What a design changes of a layout; all else is the project's own. */
export function designedFields(scene: OverlayStudioScene): Partial<ProjectLayout> {
  const { theme, design, widgets, hiddenWidgetIds } = scene
  const switched = Object.fromEntries(switches.map((name) => [name, scene[name]]))
  return { theme, design, widgets, hiddenWidgetIds, ...switched }
}
