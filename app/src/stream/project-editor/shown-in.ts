import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'

/** The projects that show a widget to viewers, by name, in the format that is open. What isn't saved yet counts. */
export function projectsShowing({ scenes, canvasFormat }: OverlayStudioConfig, id: OverlayStudioWidgetId): string[] {
  return scenes.filter((scene) => showsWidget(scene.formatLayouts[canvasFormat], id)).map(({ name }) => name)
}

export function shownInNote(config: OverlayStudioConfig, id: OverlayStudioWidgetId): string {
  const names = projectsShowing(config, id)
  return names.length > 0 ? `Shown in: ${names.join(', ')}` : 'Not shown in any project'
}
