import type { OverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import { clearOf, isAtUsualPlace, partOf } from './clear-place.ts'
import type { Composition } from './composition.ts'
import type { Area } from './item-changes.ts'

/**
 * Once everything has its place: what was added to a layout, or put into one of these areas, hides nothing that stands
 * there. Only the exact middle is taken at its word.
 */
export function makeRoom(
  composition: Composition,
  { widgets, canvasFormat }: OverlayDesignRequest,
  areasOf: ReadonlyMap<string, readonly Area[]>,
): void {
  for (const before of widgets) {
    const { id } = before
    const now = composition.items.find((item) => item.id === id)!
    const stays = now.xPercent === before.xPercent && now.yPercent === before.yPercent
    const isNew = before.enabled === false && now.enabled === true
    const named = areasOf.get(id)
    const isPut = id !== 'gameplay' && named?.some((area) => area !== 'center') && (isNew || !stays)
    const isAdded = isNew && !named && stays && isAtUsualPlace(now, canvasFormat)
    if (!isPut && !isAdded) continue
    const part = isPut ? partOf(named!) : undefined
    composition.change(id, (item, format) => clearOf(composition.items, item, format, { part, isNew }))
  }
}
