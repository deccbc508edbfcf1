import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'

/** In which projects viewers see a widget, in the format that is open. What isn't saved yet counts. */
export function shownInNote({ scenes, canvasFormat }: OverlayStudioConfig, id: OverlayStudioWidgetId): string {
  const names = scenes.filter((scene) => showsWidget(scene.formatLayouts[canvasFormat], id)).map(({ name }) => name)
  return names.length > 0 ? `Shown in: ${names.join(', ')}` : 'Not shown in any project'
}
