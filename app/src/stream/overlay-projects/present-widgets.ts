import { record } from '../../base/core/normalize.ts'
import { designReach } from '../stream-design/apply-stream-design.ts'
import { normalizeStreamDesign } from '../stream-design/stream-design.ts'
import { shared, sizeOf } from '../widget-places/area.ts'
import { areaOf, HAIR, isOfKind, type Standing, seenOf } from '../widget-places/boxes.ts'
import { type ProjectLayout, widgetSwitches } from './layout-record.ts'
import { isBetweenGames } from './overlay-project.ts'
import type { OverlayStudioSceneLayer } from './overlay-studio-asset.ts'
import {
  canvasSizes,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

/** What the editor always offers a place for: where the game, the camera and the sponsors go. */
export const guides: readonly OverlayStudioWidgetId[] = ['gameplay', 'camera', 'sponsor']

/** What appears for a moment, in the place that it has. */
const momentary: readonly OverlayStudioWidgetId[] = ['alert', 'wheel', 'entry']

function isSwitched(id: OverlayStudioWidgetId): boolean {
  return id === 'donor-scroller' || id in widgetSwitches
}

export function isSwitchedOn(layout: ProjectLayout, id: OverlayStudioWidgetId): boolean {
  if (id === 'donor-scroller') return record(record(record(layout.charityGoal).display).donorScroller).enabled === true
  return id in widgetSwitches && layout[widgetSwitches[id as keyof typeof widgetSwitches]]
}

/** The widgets that the editor lists for a layout: those that are placed or switched on, and the guides. */
export function enabledOverlayWidgetIds(layout: ProjectLayout): OverlayStudioWidgetId[] {
  const placed = layout.widgets.map(({ id }) => id).filter((id) => !isSwitched(id))
  const switched = overlayWidgetIds.filter((id) => isSwitchedOn(layout, id))
  const listed = [...momentary.filter((id) => placed.includes(id)), ...guides, ...placed, ...switched]
  return [...new Set(listed)].filter((id) => !layout.hiddenWidgetIds.includes(id))
}

/** Whether the layout shows a widget, as far as the creator's switches of features let it. */
export function showsWidget(layout: ProjectLayout, id: OverlayStudioWidgetId): boolean {
  const placed = layout.widgets.find((widget) => widget.id === id)
  if (layout.hiddenWidgetIds.includes(id) || placed?.opacity === 0) return false
  if (id === 'credits' && record(layout.credits).enabled !== true) return false
  return isSwitched(id) ? isSwitchedOn(layout, id) : placed !== undefined
}

/** What a layout shows for longer than a moment, beside the sponsors. */
export function lastingWidgets(layout: ProjectLayout): OverlayStudioWidgetPlacement[] {
  const lasts = (id: OverlayStudioWidgetId) => isOfKind(id, 'lasts') || isOfKind(id, 'passes')
  return layout.widgets.filter(({ id }) => id !== 'sponsor' && lasts(id) && showsWidget(layout, id))
}

export type LayoutWithMedia = ProjectLayout & {
  id?: string
  /** In place of an id, at the top of a configuration. */
  activeScene?: string
  betweenGames?: unknown
  layers?: readonly Pick<OverlayStudioSceneLayer, 'sponsor' | 'visible'>[]
}

/** Until its first sponsor comes, a layout keeps their place behind everything else. */
export function sponsorsIn(layout: LayoutWithMedia): OverlayStudioWidgetPlacement[] {
  return layout.layers?.some(({ sponsor, visible }) => sponsor && visible) ? boxIn(layout, 'sponsor') : []
}

/** All that nobody may hide: widgets, sponsors, the creator's face, and where they aim. */
export function standingIn(layout: LayoutWithMedia): Standing[] {
  // Between games nobody sits before the camera, or plays.
  const isBetween = isBetweenGames(String(layout.id ?? layout.activeScene), layout)
  const player = isBetween ? [] : [...boxIn(layout, 'camera'), ...boxIn(layout, 'gameplay')]
  const boxes = [...lastingWidgets(layout), ...sponsorsIn(layout), ...player]
  return boxes.flatMap((box) => seenOf(box, layout.canvasFormat))
}

/** How much two widgets stand out of their boxes towards each other, in percent: a design draws around them. */
export function designRoom({ canvasFormat, design }: Pick<ProjectLayout, 'canvasFormat'> & { design?: unknown }) {
  const { width, height } = canvasSizes[canvasFormat]
  const [above, after, below, before] = designReach(normalizeStreamDesign(design))
  return { x: (100 * (before + after)) / width, y: (100 * (above + below)) / height }
}

/** Of the sponsors' place. How high others come out is only known about, as they may grow. */
const HIDDEN_SHARE = 0.2

/** What lasts and is drawn over sponsors: the pages of a project say so. */
const beforeSponsors: readonly OverlayStudioWidgetId[] = ['countdown', 'chat', 'subathon', 'monthly', 'queue', 'poll']

/** What hides a part of sponsors in this place. */
export function widgetsBefore(layout: ProjectLayout, place: OverlayStudioWidgetPlacement): OverlayStudioWidgetId[] {
  const area = areaOf(place, layout.canvasFormat)
  const hides = (box: OverlayStudioWidgetPlacement) =>
    shared(areaOf(box, layout.canvasFormat), area) > HIDDEN_SHARE * sizeOf(area)
  return lastingWidgets(layout).flatMap((box) => (beforeSponsors.includes(box.id) && hides(box) ? [box.id] : []))
}

/**
 * How much of the picture's height others take above and below a widget, in percent. One that its creator has put on
 * another may cover that, but not hide more of a sponsor or a face. A ticker has its strip along the edge to itself.
 */
export function takenAround(
  layout: LayoutWithMedia,
  id: OverlayStudioWidgetId,
): readonly [above: number, below: number] {
  const placed = layout.widgets.find((widget) => widget.id === id)
  if (!placed) return [0, 0]
  const own = areaOf(placed, layout.canvasFormat)
  const { y: reach } = designRoom(layout)
  // What lasts doesn't shrink for what only comes for a while. Two of those leave each other their room.
  const makesWay = (other: OverlayStudioWidgetId) => isOfKind(other, 'passes') && !isOfKind(id, 'passes')
  let [above, below] = [0, 0]
  for (const { id: other, area } of standingIn(layout)) {
    // In one column with it.
    const isBeside = area.left < own.right - HAIR && area.right > own.left + HAIR
    if (other === id || other === 'ticker' || other === 'gameplay' || !isBeside || makesWay(other)) continue
    const isKept = other === 'sponsor' || other === 'camera'
    const isAbove = area.top + area.bottom < own.top + own.bottom
    const [taken, free] = isAbove ? [area.bottom, own.top] : [100 - area.top, 100 - own.bottom]
    // Without a goal, sponsors are lower than their place, and can make way for an edge.
    const most = id === 'sponsor' ? (own.bottom - own.top) / 2 : HAIR
    if (!isKept && taken > free + most) continue
    // What a design draws around others takes nothing of a widget's own place.
    const kept = Math.min(taken + reach, isKept ? free : Math.max(taken, free))
    if (isAbove) above = Math.max(above, kept)
    else below = Math.max(below, kept)
  }
  return [above, below]
}

/** The box of a widget that the layout shows. */
export function boxIn(layout: ProjectLayout, name: OverlayStudioWidgetId): OverlayStudioWidgetPlacement[] {
  return showsWidget(layout, name) ? layout.widgets.filter(({ id }) => id === name) : []
}
