import type { OverlayStudioWidgetId } from '../../../stream/overlay-projects/widget-placement.ts'
import { EDGE, neighboursOf, SMALLEST_LETTERS } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { areaOf } from '../../../stream/widget-places/boxes.ts'
import { bannerAspect, normalizeSponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails, showsGoal } from '../sponsor-details.ts'
import { sponsorPlacementShown } from '../sponsor-turn.ts'

/** How wide the sponsors' place is, in letters. */
export const SPONSOR_LETTERS = 30
/** How high a banner's words and a goal come out, in letters. */
const WORDS = 4.9
const GOAL = 4.7
/** The same with its words on the bar. */
const GOAL_BAR = 1.5
/** In pixels of the canvas. */
const AIR = 14

/** What others take above and below sponsors whose goal makes them higher, in pixels. */
export function besideGoal(state: StudioState, stage: Pick<Stage, 'height'>) {
  return neighboursOf('sponsor', { ...state, layers: [] }, stage)
}

/**
 * How much of the picture's lower part a widget leaves to the sponsors beneath it, in pixels; 0 where there are none. The
 * highest of them counts, so that nothing moves at each turn.
 */
export function sponsorEdge(
  id: OverlayStudioWidgetId,
  state: StudioState,
  { format, width, height }: Pick<Stage, 'format' | 'width' | 'height'>,
): number {
  const [own, place] = [id, 'sponsor'].map((wanted) => state.widgets.find((widget) => widget.id === wanted))
  if (!own || !place || own.yPercent >= place.yPercent || !sponsorPlacementShown(state)) return 0
  const [area, sponsors] = [areaOf(own, format), areaOf(place, format)]
  if (sponsors.left >= area.right || area.left >= sponsors.right) return 0
  const wide = (place.widthPercent * width) / 100
  const letters = Math.max(wide / SPONSOR_LETTERS, SMALLEST_LETTERS[format])
  const middle = height * (1 - place.yPercent / 100)
  const [above, below] = besideGoal(state, { height }).map((taken) => Math.max(EDGE, taken))
  const room = height - above! - below!
  const edges = state.assets
    .filter(({ sponsor }) => sponsor)
    .map(({ sponsorBanner, sponsorDetails }) => {
      const banner = normalizeSponsorBanner(sponsorBanner)
      const words = banner.composed ? WORDS * letters : 0
      const high = Math.max(words, wide / bannerAspect(banner, format === 'portrait'))
      const hasGoal = showsGoal(normalizeSponsorDetails(sponsorDetails).goal, format)
      const usual = high + GOAL * letters
      // Between neighbours, the goal gives way.
      const withGoal = Math.max(Math.min(usual, room), high + GOAL_BAR * letters)
      const [whole, beneath] = hasGoal ? [withGoal, below!] : [high, 0]
      return Math.max(middle + whole / 2, whole + beneath) + AIR
    })
  return Math.max(0, ...edges)
}
