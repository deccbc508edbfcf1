/*
 * Puts the names of the projects that show a widget into one line of text, with a sentence of its
 * own when there are none.
 */
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'
import { projectsShowingWidget } from '../overlay-widgets/widget-visibility.ts'

export function shownInNote(config: OverlayStudioConfig, id: OverlayStudioWidgetId): string {
  const names = projectsShowingWidget(config, id)
  return names.length > 0 ? `Shown in: ${names.join(', ')}` : 'Not shown in any project'
}
