import { listText } from '../../../base/core/counted.ts'
import { wasTakenOff } from '../../overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../../overlay-projects/overlay-project.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { sharersOfPlace } from '../../overlay-projects/widget-places.ts'
import type { StudioTools } from './studio-card.ts'

/** Says of a widget that is about to join a full picture, or to come back to it, what it will stand on; mostly nothing. */
export function sharedPlaceNote(
  { widgets, switches }: Pick<StudioTools, 'widgets' | 'switches'>,
  layout: OverlayStudioFormatLayout,
  id: OverlayStudioWidgetId,
): string {
  if (showsWidget(layout, id)) return ''
  const back = wasTakenOff(layout, id) ? layout.widgets.find((widget) => widget.id === id) : undefined
  const names = sharersOfPlace(layout, id, back).map((other) => widgets.nameOf(other, switches.list))
  return names.length > 0 ? ` It shares its place with ${listText(names)}: move one of them.` : ''
}
