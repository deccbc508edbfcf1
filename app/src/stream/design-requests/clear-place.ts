import { type Area as Part, shared } from '../overlay-projects/area.ts'
import { areaOf, freePlace, withRoom } from '../overlay-projects/free-place.ts'
import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import { type CanvasFormat, defaultOverlayWidgetPlacement } from '../overlay-projects/widget-placement.ts'
import { fitBox } from './fit-box.ts'
import { type Area, type AreaCentre, areas } from './item-changes.ts'

/** What shows only for a moment, and lies over the others then. */
const momentary: readonly string[] = ['alert', 'wheel', 'entry']

export function isLasting({ id, enabled }: OverlayDesignPlacement): boolean {
  return enabled !== false && !momentary.includes(id)
}

export function isAtUsualPlace({ id, xPercent, yPercent }: OverlayDesignPlacement, format: CanvasFormat): boolean {
  const usual = defaultOverlayWidgetPlacement(id, format)
  return usual.xPercent === xPercent && usual.yPercent === yPercent
}

/** From where to where an item may go that was put at this place. */
function around(percent: number | undefined): readonly [from: number, to: number] {
  if (percent === undefined) return [0, 100]
  if (percent === 50) return [40, 60]
  return percent < 50 ? [0, 50] : [50, 100]
}

/** The corner or side of the picture that a creator means by these words. */
export function partOf(named: readonly Area[]): Part {
  const { xPercent, yPercent }: AreaCentre = Object.assign({}, ...named.map((area) => areas[area]))
  const [[left, right], [top, bottom]] = [around(xPercent), around(yPercent)]
  return { left, right, top, bottom }
}

/** In both directions from where an item was put. */
const steps = Array.from({ length: 51 }, (_, step) => 2 * (step - 25))

function distance(one: OverlayDesignPlacement, other: OverlayDesignPlacement): number {
  return Math.hypot(one.xPercent - other.xPercent, one.yPercent - other.yPercent)
}

/**
 * The nearest free place in the part of the picture that its creator chose, which may lie over the game. Nothing where all
 * of it is full.
 */
function within(
  part: Part,
  item: OverlayDesignPlacement,
  others: readonly OverlayDesignPlacement[],
  format: CanvasFormat,
): OverlayDesignPlacement | undefined {
  const taken = others.map((other) => areaOf(other, format))
  const roomy = taken.map((area) => withRoom(area, { canvasFormat: format }))
  const { top, bottom } = areaOf(item, format)
  const [highest, lowest] = [(bottom - top) / 2, 100 - (bottom - top) / 2]
  const xs = steps.map((step) => item.xPercent + step).filter((x) => x >= part.left && x <= part.right)
  const ys = steps.map((step) => item.yPercent + step).filter((y) => y >= part.top && y <= part.bottom)
  const places = xs.flatMap((xPercent) =>
    ys.filter((y) => y > highest && y < lowest).map((yPercent) => fitBox({ ...item, xPercent, yPercent }, format)),
  )
  const nearest = [item, ...places.toSorted((one, other) => distance(one, item) - distance(other, item))]
  const freeOf = (areas: readonly Part[]) =>
    nearest.find((place) => areas.every((area) => shared(areaOf(place, format), area) === 0))
  return freeOf(roomy) ?? freeOf(taken)
}

/** An item becomes this much smaller where that brings it this much closer to its corner, in percent of the canvas. */
const SMALLER = { share: 0.8, closer: 10 }

/** A corner with little room left takes a slightly smaller item, rather than send it to the middle of the picture. */
function inPart(
  part: Part,
  item: OverlayDesignPlacement,
  others: readonly OverlayDesignPlacement[],
  format: CanvasFormat,
): OverlayDesignPlacement | undefined {
  const whole = within(part, item, others, format)
  const smaller = within(part, { ...item, widthPercent: item.widthPercent * SMALLER.share }, others, format)
  const isWorthIt = whole && smaller && distance(smaller, item) + SMALLER.closer < distance(whole, item)
  return isWorthIt ? smaller : whole
}

/**
 * The item where it hides none of the others: in a part of the picture, or wherever there is room. What its creator had
 * before stays where it was put when that part is full.
 */
export function clearOf(
  others: readonly OverlayDesignPlacement[],
  item: OverlayDesignPlacement,
  format: CanvasFormat,
  { part, isNew = true }: { part?: Part | undefined; isNew?: boolean } = {},
): OverlayDesignPlacement {
  const taken = others.filter((other) => other.id !== item.id && other.id !== 'gameplay' && isLasting(other))
  const free = part && inPart(part, item, taken, format)
  if (free || !isNew) return free ?? item
  const own = { xPercent: item.xPercent, yPercent: item.yPercent, widthPercent: item.widthPercent }
  const newcomer = { ...defaultOverlayWidgetPlacement(item.id, format), ...own }
  const avoided = others.filter(({ id }) => id === 'gameplay')
  const { placement } = freePlace({ canvasFormat: format }, newcomer, { taken, avoided })
  const { xPercent, yPercent, widthPercent } = placement
  return placement === newcomer ? item : fitBox({ ...item, xPercent, yPercent, widthPercent }, format)
}
