import { shared } from './area.ts'
import { areaOf } from './free-place.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
  standsAsUsual,
} from './widget-placement.ts'

export type Place = Pick<OverlayStudioWidgetPlacement, 'xPercent' | 'yPercent' | 'widthPercent' | 'heightPercent'>

export const place = (xPercent: number, yPercent: number, widthPercent: number): Place => ({
  xPercent,
  yPercent,
  widthPercent,
})

/**
 * A tall picture has room for a whole evening only in two columns, above and below the camera. Each widget begins in a
 * place that leaves the others theirs. A queue and a sponsor share one: who comes second looks for another.
 */
const portraitPlaces: Partial<Record<OverlayStudioWidgetId, Place>> = {
  creator: place(50, 5.5, 82),
  poll: place(24.5, 19, 45),
  queue: place(20.5, 39.2, 37),
  sponsor: place(20.5, 39.2, 37),
  subathon: place(75.5, 15.9, 45),
  goal: place(75.5, 26.7, 45),
  // Wide enough for its address to stay in one line.
  charity: place(69.5, 40.8, 57),
  // Along the upper edge of the camera.
  tavrins: place(50, 44, 90),
  // As high as two messages of two lines each.
  chat: { ...place(24.5, 85, 45), heightPercent: 14.8 },
  // So narrow, each name and what they did take two lines: as high as all of them, it would lie over a ticker.
  events: { ...place(75.5, 85, 45), heightPercent: 14.8 },
}

/** From here, the month's best find room above the game rather than on the names of supporters. */
const landscapePlaces: Partial<Record<OverlayStudioWidgetId, Place>> = {
  monthly: place(82, 20, 20),
}

/** Where a widget would like to stand first. */
export function eveningPlacement(
  id: OverlayStudioWidgetId,
  format: OverlayStudioCanvasFormat,
): OverlayStudioWidgetPlacement {
  return {
    ...defaultOverlayWidgetPlacement(id, format),
    ...(format === 'portrait' ? portraitPlaces : landscapePlaces)[id],
  }
}

const placedFirst: Readonly<Record<OverlayStudioCanvasFormat, readonly OverlayStudioWidgetId[]>> = {
  // In this order, whichever of them there are hide the least of each other.
  landscape: ['goal', 'monthly', 'queue', 'charity', 'subathon', 'poll'],
  // Those that have a place of their own.
  portrait: [...(Object.keys(portraitPlaces) as OverlayStudioWidgetId[]), 'ticker'],
}

/** All widgets, in the order in which they find room together. */
export function placingOrder(format: OverlayStudioCanvasFormat): readonly OverlayStudioWidgetId[] {
  return [...new Set([...placedFirst[format], ...overlayWidgetIds])]
}

/** On the lower rim of the wheel, as on a wide picture. */
const INVITATION_Y = 72.5

/** On a tall picture, the invitation to a giveaway makes room for newcomers, unless the creator has moved it. */
export function makeRoom(
  standing: readonly OverlayStudioWidgetPlacement[],
  newcomers: readonly OverlayStudioWidgetPlacement[],
  format: OverlayStudioCanvasFormat,
): readonly OverlayStudioWidgetPlacement[] {
  const area = areaOf(defaultOverlayWidgetPlacement('entry', format), format)
  if (format !== 'portrait' || newcomers.every((box) => shared(areaOf(box, format), area) === 0)) return standing
  const moves = (widget: OverlayStudioWidgetPlacement) => widget.id === 'entry' && standsAsUsual(widget, format)
  return standing.map((widget) => (moves(widget) ? { ...widget, yPercent: INVITATION_Y } : widget))
}
