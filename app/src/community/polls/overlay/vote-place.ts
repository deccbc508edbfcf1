import { standingIn } from '../../../stream/overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { areaOf, hides } from '../../../stream/widget-places/boxes.ts'

const kept: readonly string[] = ['sponsor', 'charity', 'camera']

/**
 * Where a vote would hide whoever pays, or the creator's face, it comes on the other side of the picture, if it hides none of
 * them there. Others give way to it for these minutes.
 */
export function votesBesidePayers(state: StudioState): StudioState {
  const { canvasFormat, widgets } = state
  const others = standingIn({ ...state, layers: state.assets }).filter(({ id }) => kept.includes(id))
  const hidesOne = (box: OverlayStudioWidgetPlacement) =>
    others.some(({ area }) => hides(areaOf(box, canvasFormat), area))
  const placed = widgets.find(({ id }) => id === 'poll')
  if (!placed || !hidesOne(placed)) return state
  const opposite = { ...placed, xPercent: 100 - placed.xPercent }
  if (hidesOne(opposite)) return state
  return { ...state, widgets: widgets.map((box) => (box === placed ? opposite : box)) }
}
