/*
 * Moves a newly shown widget out of the way of the others, unless the request already placed it.
 */
import type { OverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import { clearOf, isAtUsualPlace } from './clear-place.ts'
import type { Composition } from './composition.ts'

/** What was added to a layout, and put nowhere, hides nothing that stands there. */
export function makeRoom(
  composition: Composition,
  { widgets, canvasFormat }: OverlayDesignRequest,
  put: ReadonlySet<string>,
): void {
  for (const { id, enabled, xPercent, yPercent } of widgets) {
    const now = composition.items.find((item) => item.id === id)!
    const stays = now.xPercent === xPercent && now.yPercent === yPercent
    // Added means hidden in the request and visible now. An item that was moved, or is listed in
    // put, keeps its place.
    const isAdded = enabled === false && now.enabled === true && stays && !put.has(id)
    if (isAdded && isAtUsualPlace(now, canvasFormat))
      composition.change(id, (item, format) => clearOf(composition.items, item, format))
  }
}
