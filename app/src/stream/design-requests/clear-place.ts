/*
 * Judges whether a placement lasts or still has its default place, and finds a newcomer a place
 * worked out against what the others show. The item given is spread into a new one, not altered.
 */
import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { isOfKind, seenOf } from '../widget-places/boxes.ts'
import { findPlace } from '../widget-places/find-place.ts'
import { fitBox } from './fit-box.ts'

export function isLasting({ id, enabled }: OverlayDesignPlacement): boolean {
  // An absent enabled counts as on; only false means off.
  return enabled !== false && !isOfKind(id, 'covers')
}

export function isAtUsualPlace(
  { id, xPercent, yPercent }: OverlayDesignPlacement,
  format: OverlayStudioCanvasFormat,
): boolean {
  const usual = defaultOverlayWidgetPlacement(id, format)
  return usual.xPercent === xPercent && usual.yPercent === yPercent
}

/** A newcomer where it hides none of the others. */
export function clearOf(
  others: readonly OverlayDesignPlacement[],
  item: OverlayDesignPlacement,
  format: OverlayStudioCanvasFormat,
): OverlayDesignPlacement {
  // The item's own entry is left out, or its old box would stand in its own way.
  const shown = others.filter((other) => other.id !== item.id && other.enabled !== false)
  const standing = shown.flatMap((other) => seenOf(other, format))
  const [xPercent, yPercent, wide] = findPlace(item.id, { format }, standing).home
  // The width never grows before fitBox: with 30 found, 48 becomes 30 and 20 stays 20.
  return fitBox({ ...item, xPercent, yPercent, widthPercent: Math.min(wide, item.widthPercent) }, format)
}
