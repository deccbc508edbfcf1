import { hides, homeOf, seenOf } from '../widget-places/boxes.ts'
import { findPlace } from '../widget-places/find-place.ts'
import type { Home } from '../widget-places/sheets.ts'
import type { ProjectLayout } from './layout-record.ts'
import { isBetweenGames } from './overlay-project.ts'
import { boxIn, guides, isSwitchedOn, type LayoutWithMedia, standingIn } from './present-widgets.ts'
import {
  defaultOverlayWidgetPlacement,
  normalizeWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

function boxAt(id: OverlayStudioWidgetId, format: OverlayStudioCanvasFormat, home: Home): OverlayStudioWidgetPlacement {
  const [xPercent, yPercent, widthPercent, , heightPercent] = home
  const usual = defaultOverlayWidgetPlacement(id, format)
  const shape = heightPercent !== undefined && { heightPercent, aspectRatioLocked: false }
  // In the order in which a box is saved: what is read again is the same then.
  return normalizeWidgetPlacement({ ...usual, xPercent, yPercent, widthPercent, ...shape })!
}

/** A widget's box where nothing else stands yet. */
export function homePlacement(id: OverlayStudioWidgetId, format: OverlayStudioCanvasFormat) {
  return boxAt(id, format, homeOf(id, { format }))
}

/** Whether a box is where nobody has moved it: at home, or where a blank canvas has it. */
export function isAtUsualPlace(widget: OverlayStudioWidgetPlacement, format: OverlayStudioCanvasFormat): boolean {
  const boxOf = ({ xPercent, yPercent, widthPercent }: OverlayStudioWidgetPlacement) =>
    String([xPercent, yPercent, widthPercent])
  const usual = [homePlacement(widget.id, format), defaultOverlayWidgetPlacement(widget.id, format)]
  return usual.some((box) => boxOf(box) === boxOf(widget))
}

/** Whether a widget may still find a better place: nobody has moved it, or locked it where it is. */
export function standsAsUsual(widget: OverlayStudioWidgetPlacement, format: OverlayStudioCanvasFormat): boolean {
  return !widget.locked && isAtUsualPlace(widget, format)
}

function findIn(layout: LayoutWithMedia, id: OverlayStudioWidgetId) {
  const picture = { format: layout.canvasFormat, between: isBetweenGames(String(layout.id), layout) }
  const others = standingIn(layout).filter((other) => other.id !== id)
  // Every project keeps a place for sponsors. Unless somebody has moved it, the first of them finds a better one.
  const { canvasFormat } = layout
  const hasSponsors = id === 'sponsor' || others.some((other) => other.id === 'sponsor')
  const expected = (hasSponsors ? [] : boxIn(layout, 'sponsor'))
    .map((box) => (standsAsUsual(box, canvasFormat) ? firstPlacement(layout, 'sponsor') : box))
    .flatMap((box) => seenOf(box, canvasFormat))
  return findPlace(id, picture, others, expected)
}

/** A newcomer's box in a layout. */
export function firstPlacement(layout: LayoutWithMedia, id: OverlayStudioWidgetId): OverlayStudioWidgetPlacement {
  return boxAt(id, layout.canvasFormat, findIn(layout, id).home)
}

/** What a newcomer to a full picture will stand on, or a widget that comes `back` to where it was. */
export function sharersOfPlace(
  layout: LayoutWithMedia,
  id: OverlayStudioWidgetId,
  back?: OverlayStudioWidgetPlacement,
): readonly OverlayStudioWidgetId[] {
  if (!back) return findIn(layout, id).on
  const [own] = seenOf(back, layout.canvasFormat)
  const hidden = standingIn(layout).filter((other) => own && other.id !== id && hides(own.area, other.area))
  return hidden.map((other) => other.id)
}

/** Every project has the guides from the start. */
function unplaced(layout: ProjectLayout): OverlayStudioWidgetId[] {
  const shown = [...guides, ...overlayWidgetIds.filter((id) => isSwitchedOn(layout, id))]
  return shown.filter((id) => layout.widgets.every((widget) => widget.id !== id))
}

/** The layout with a box for all that it shows without one. These are saved, and stay: everything else stands as it did. */
export function withAllPlaced<Layout extends LayoutWithMedia>(layout: Layout): Layout {
  let placed = layout
  for (const id of unplaced(layout)) placed = { ...placed, widgets: [...placed.widgets, firstPlacement(placed, id)] }
  return placed
}
