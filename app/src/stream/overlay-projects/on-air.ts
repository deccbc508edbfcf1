import type { Editing } from './editing.ts'
import { showsWidget } from './present-widgets.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** Of every change of a project while the assistant's own stream runs, and before it begins. */
export const FROM_THE_NEXT = 'Viewers see this from your next stream.'

/**
 * What a creator has to know who has put a widget on the open project, or taken it off, while the assistant's own stream
 * goes on as it began. Empty while viewers see what the project says.
 */
export function heldBack(
  { onAir, project, layout }: Pick<Editing, 'onAir' | 'project' | 'layout'>,
  id: OverlayStudioWidgetId,
): string {
  const begun = onAir?.scenes.find((scene) => scene.id === project.id)?.formatLayouts[layout.canvasFormat]
  return begun && showsWidget(begun, id) !== showsWidget(layout, id) ? FROM_THE_NEXT : ''
}
