import { boxIn, lastingWidgets, sponsorsIn } from '../../../stream/overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { type Area, shared } from '../../../stream/widget-places/area.ts'
import { areaOf } from '../../../stream/widget-places/boxes.ts'

/** Between the wheel and whoever stands above or below it, in percent of the picture. */
const AIR = 2
/** Above the wheel stands its hand. */
const HAND = 2
/** On a tall picture, telephones lay their own things over the rest. */
const LOWEST = { landscape: 100, portrait: 80 } as const
/** Of its own size: the names on a smaller wheel can't be read. */
const SMALLEST = 0.45

/** The nearest height in which a box hides none of them. */
function clearOf(others: readonly Area[], { left, right, top, bottom }: Area, lowest: number): number | undefined {
  const taken = others.filter((area) => area.left < right && area.right > left)
  const half = (bottom - top) / 2
  const own = top + half
  const isFree = (at: number) =>
    at - half >= 0 && at + half <= lowest && taken.every((area) => at + half <= area.top || at - half >= area.bottom)
  const places = [own, ...taken.flatMap((area) => [area.top - half, area.bottom + half])]
  return places.filter(isFree).sort((one, other) => Math.abs(one - own) - Math.abs(other - own))[0]
}

/**
 * For most of an evening, a giveaway takes entries. Sponsors and the fundraiser stay in sight meanwhile: the wheel stands in
 * the largest room above, between or below them, with the call to enter on its rim. Without room for both, the call alone is
 * left.
 */
export function besidePayers(state: StudioState): StudioState {
  const { canvasFormat, widgets } = state
  const wheel = widgets.find(({ id }) => id === 'wheel')
  const entry = widgets.find(({ id }) => id === 'entry')
  const payers = [...sponsorsIn({ ...state, layers: state.assets }), ...boxIn(state, 'charity')]
  const taken = payers.map((box) => areaOf(box, canvasFormat)).sort((one, other) => one.top - other.top)
  if (!wheel || taken.every((area) => shared(areaOf(wheel, canvasFormat), area) === 0)) return state
  const own = areaOf(wheel, canvasFormat)
  const lowest = LOWEST[canvasFormat]
  const inColumn = taken.filter(({ left, right }) => left < own.right && right > own.left)
  const rooms = [0, ...inColumn.map(({ bottom }) => bottom)].map((from, at) => {
    const [top, bottom] = [from === 0 ? HAND : from + AIR + HAND, (inColumn[at]?.top ?? lowest) - AIR]
    return { top, bottom, high: bottom - top }
  })
  const room = rooms.reduce((best, each) => (each.high > best.high ? each : best))
  const share = Math.min(1, room.high / (own.bottom - own.top))
  const half = (share * (own.bottom - own.top)) / 2
  const yPercent = Math.max(room.top + half, Math.min(wheel.yPercent, room.bottom - half))
  const hasWheel = share >= SMALLEST
  // Alone, the call may stand where viewers' characters walk.
  const words = lastingWidgets(state).flatMap((box) => (box.id === 'tavrins' ? [] : [areaOf(box, canvasFormat)]))
  const moved = (box: OverlayStudioWidgetPlacement): OverlayStudioWidgetPlacement[] => {
    if (box === wheel) return hasWheel ? [{ ...box, yPercent, widthPercent: share * box.widthPercent }] : []
    if (box !== entry) return [box]
    const onRim = hasWheel ? { ...box, yPercent: yPercent + share * (box.yPercent - wheel.yPercent) } : box
    const area = areaOf(onRim, canvasFormat)
    const free = (hasWheel ? undefined : clearOf([...taken, ...words], area, lowest)) ?? clearOf(taken, area, lowest)
    return [{ ...onRim, yPercent: free ?? onRim.yPercent }]
  }
  return { ...state, widgets: widgets.flatMap(moved) }
}
