import { freePlace } from '../overlay-projects/free-place.ts'
import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { fitBox } from './fit-box.ts'

/** What shows only for a moment, and lies over the others then. */
const momentary: readonly string[] = ['alert', 'wheel', 'entry']

export function isLasting({ id, enabled }: OverlayDesignPlacement): boolean {
  return enabled !== false && !momentary.includes(id)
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
  const taken = others.filter((other) => other.id !== item.id && other.id !== 'gameplay' && isLasting(other))
  const own = { xPercent: item.xPercent, yPercent: item.yPercent, widthPercent: item.widthPercent }
  const newcomer = { ...defaultOverlayWidgetPlacement(item.id, format), ...own }
  const avoided = others.filter(({ id }) => id === 'gameplay')
  const { placement } = freePlace({ canvasFormat: format }, newcomer, { taken, avoided })
  const { xPercent, yPercent, widthPercent } = placement
  return placement === newcomer ? item : fitBox({ ...item, xPercent, yPercent, widthPercent }, format)
}
