import { record } from '../../base/core/normalize.ts'
import { shared, sizeOf } from './area.ts'
import { areaOf, designRoom } from './free-place.ts'
import { type ProjectLayout, widgetSwitches } from './layout-record.ts'
import type { OverlayStudioSceneLayer } from './overlay-studio-asset.ts'
import { type OverlayStudioWidgetId, type OverlayStudioWidgetPlacement, overlayWidgetIds } from './widget-placement.ts'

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

/** What shows only for a moment or over the whole picture, and what stands behind or beside everything. */
export const apart: readonly OverlayStudioWidgetId[] = [...guides, ...momentary, 'credits', 'tavrins']

/** What a layout shows all the time, in boxes of their own. */
export function lastingWidgets(layout: ProjectLayout): OverlayStudioWidgetPlacement[] {
  return layout.widgets.filter(({ id }) => !apart.includes(id) && showsWidget(layout, id))
}

/** What viewers see for some minutes of an evening. */
export const passing: readonly OverlayStudioWidgetId[] = ['countdown', 'poll', 'queue']

export type LayoutWithMedia = ProjectLayout & {
  layers?: readonly Pick<OverlayStudioSceneLayer, 'sponsor' | 'visible'>[]
}

/** How high a sponsor's banner with its goal comes out, in percent of the canvas. */
export const sponsorHeights = { landscape: 20, portrait: 22 } as const

/** Until its first sponsor comes, a layout keeps their place behind everything else. */
export function sponsorsIn(layout: LayoutWithMedia): OverlayStudioWidgetPlacement[] {
  if (!layout.layers?.some(({ sponsor, visible }) => sponsor && visible)) return []
  const heightPercent = sponsorHeights[layout.canvasFormat]
  return boxIn(layout, 'sponsor').map((widget) => ({ ...widget, heightPercent }))
}

/** Of the sponsors' place. How high others come out is only known about, as they may grow. */
const HIDDEN_SHARE = 0.2

/** What hides a part of sponsors in this place. They stand behind all that lasts, except for the ticker. */
export function widgetsBefore(
  layout: ProjectLayout,
  { heightPercent: _, ...place }: OverlayStudioWidgetPlacement,
): OverlayStudioWidgetId[] {
  const area = areaOf(place, layout.canvasFormat)
  const hides = (box: OverlayStudioWidgetPlacement) =>
    shared(areaOf(box, layout.canvasFormat), area) > HIDDEN_SHARE * sizeOf(area)
  return lastingWidgets(layout).flatMap((box) => (box.id !== 'ticker' && hides(box) ? [box.id] : []))
}

/**
 * How much of the picture's height others take above and below a widget, in percent. One that its creator has put on
 * another may cover that, but not hide more of a sponsor. A ticker has its strip along the edge to itself.
 */
export function takenAround(
  layout: LayoutWithMedia,
  id: OverlayStudioWidgetId,
): readonly [above: number, below: number] {
  const placed = layout.widgets.find((widget) => widget.id === id)
  if (!placed) return [0, 0]
  const { canvasFormat } = layout
  const own = areaOf(placed, canvasFormat)
  const beside = (boxes: readonly OverlayStudioWidgetPlacement[]) =>
    boxes.map((box) => areaOf(box, canvasFormat)).filter(({ left, right }) => left < own.right && right > own.left)
  // What lasts doesn't shrink for what only comes for a while. Two of those leave each other their room.
  const makesWay = passing.includes(id) ? [] : passing
  const others = beside(
    lastingWidgets(layout).filter((other) => other.id !== id && other.id !== 'ticker' && !makesWay.includes(other.id)),
  )
  const { y: reach } = designRoom(layout)
  const above = others.filter(({ bottom }) => bottom <= own.top).map(({ bottom }) => bottom + reach)
  const below = others.filter(({ top }) => top >= own.bottom).map(({ top }) => 100 - top + reach)
  for (const { top, bottom } of beside(sponsorsIn(layout))) {
    if (top + bottom < own.top + own.bottom) above.push(Math.min(bottom + reach, own.top))
    else below.push(Math.min(100 - top + reach, 100 - own.bottom))
  }
  return [Math.max(0, ...above), Math.max(0, ...below)]
}

/** The box of a widget that the layout shows. */
export function boxIn(layout: ProjectLayout, name: OverlayStudioWidgetId): OverlayStudioWidgetPlacement[] {
  return showsWidget(layout, name) ? layout.widgets.filter(({ id }) => id === name) : []
}
