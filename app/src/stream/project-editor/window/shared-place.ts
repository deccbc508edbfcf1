import { listText } from '../../../base/core/counted.ts'
import { wasTakenOff } from '../../overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { sharersOfPlace } from '../../overlay-projects/widget-places.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'

/** Says of a widget that is about to join a full picture what it will stand on; mostly nothing. */
export function sharedPlaceNote(
  { widgets, switches }: Pick<StudioTools, 'widgets' | 'switches'>,
  layout: OverlayStudioFormatLayout,
  id: OverlayStudioWidgetId,
): string {
  const sharers = wasTakenOff(layout, id) ? [] : sharersOfPlace(layout, id)
  const names = sharers.map((other) => widgets.nameOf(other, switches.list))
  return names.length > 0 ? ` It shares its place with ${listText(names)}: move one of them.` : ''
}
