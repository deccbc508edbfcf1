import { sponsorsIn } from '../../../stream/overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { shared } from '../../../stream/widget-places/area.ts'
import { areaOf } from '../../../stream/widget-places/boxes.ts'

/** Between the wheel and whoever stands above or below it, in percent of the picture. */
const AIR = 2
/** Above the wheel stands its hand. */
const HAND = 2
/** On a tall picture, telephones lay their own things over the rest. */
const LOWEST = { landscape: 100, portrait: 80 } as const

/**
 * For minutes, a giveaway takes entries. Where its wheel would hide the sponsors meanwhile, it stands above or below them, as
 * large as it can, and the call to enter stays on its rim.
 */
export function besideSponsors(state: StudioState): StudioState {
  const { canvasFormat, widgets } = state
  const wheel = widgets.find(({ id }) => id === 'wheel')
  const [place] = sponsorsIn({ ...state, layers: state.assets })
  if (!wheel || !place) return state
  const [own, sponsors] = [areaOf(wheel, canvasFormat), areaOf(place, canvasFormat)]
  if (shared(own, sponsors) === 0) return state
  const [above, below] = [sponsors.top - 2 * AIR - HAND, LOWEST[canvasFormat] - sponsors.bottom - 2 * AIR - HAND]
  const share = Math.min(1, Math.max(above, below) / (own.bottom - own.top))
  const half = (share * (own.bottom - own.top)) / 2
  const yPercent = above >= below ? sponsors.top - AIR - half : sponsors.bottom + AIR + HAND + half
  const moved = (box: OverlayStudioWidgetPlacement): OverlayStudioWidgetPlacement => {
    if (box === wheel) return { ...box, yPercent, widthPercent: share * box.widthPercent }
    return box.id === 'entry' ? { ...box, yPercent: yPercent + share * (box.yPercent - wheel.yPercent) } : box
  }
  return { ...state, widgets: widgets.map(moved) }
}
