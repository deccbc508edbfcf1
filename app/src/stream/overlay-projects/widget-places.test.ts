/*
 * Switches widgets on in fresh, restarted and copied layouts, then checks that they don't cover
 * one another, that the order of switching changes no place, and that boxes placed earlier stay
 * put. `shownInTurn` builds such a layout and `hidden` names the pairs in it that overlap, so an
 * empty list is a pass. The tests share `fresh`, whose first entry has to be the live scene.
 */
import { expect, test } from 'vitest'
import { shared } from '../widget-places/area.ts'
import { seenOf } from '../widget-places/boxes.ts'
import { withWidgetShown } from './layout-items.ts'
import { selectOverlayFormat } from './overlay-formats.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from './overlay-project.ts'
import { createOverlayStarterProject, overlayStarters } from './overlay-starters.ts'
import { readProjects } from './placed-projects.ts'
import { standingIn } from './present-widgets.ts'
import { withEachLayout } from './project-layout.ts'
import { copyOfProject, restartedFrom } from './project-list.ts'
import { canvasFormats, type OverlayStudioWidgetId } from './widget-placement.ts'
import { withAllPlaced } from './widget-places.ts'

const sponsors = [{ id: 'sponsor-picture', sponsor: true, visible: true }] as OverlayStudioFormatLayout['layers']

/** In the order in which somebody switches them on. */
function shownInTurn(layout: OverlayStudioFormatLayout, ids: readonly OverlayStudioWidgetId[]) {
  // The layout's own layers give way to one visible sponsor picture, so the sponsor's place counts
  // in these layouts too.
  let next = { ...layout, layers: sponsors }
  // Each widget is placed in the result of the step before, which is why the order of `ids` could
  // matter at all.
  for (const id of ids) next = { ...next, ...withWidgetShown(next, id, true) }
  return next
}

/** What hides more than an edge of another. Sponsors make room by themselves where their goal meets a banner. */
function hidden(layout: OverlayStudioFormatLayout): string[] {
  const standing = standingIn(layout)
  // Slicing from `at + 1` compares each pair once and no widget with itself.
  return standing.flatMap((one, at) =>
    standing.slice(at + 1).flatMap((other) => {
      const { left, right, top, bottom } = one.area
      // Shrinking one of the two areas by 1 on each side lets neighbors touch, or overlap by up to
      // 1, without being reported.
      const inner = { left: left + 1, right: right - 1, top: top + 1, bottom: bottom - 1 }
      const isHidden = shared(inner, other.area) > 0 && !(one.id === 'creator' && other.id === 'sponsor')
      return isHidden ? [`${one.id} and ${other.id}`] : []
    }),
  )
}

const evening = ['chat', 'events', 'goal', 'subathon', 'tavrins'] as const
/**
 * The live scene that empty saved data yields comes first, since later tests take `fresh[0]`; one
 * project for each starter that isn't blank follows.
 */
const fresh: readonly OverlayStudioScene[] = [
  ...readProjects({}).scenes.filter(({ id }) => id === 'live'),
  ...overlayStarters.filter(({ blank }) => !blank).map((starter) => createOverlayStarterProject(starter, 'custom-1')),
]
/**
 * One row per project and format. Name and format lead because they fill the two `%s` in the
 * test's title.
 */
const pictures = fresh.flatMap((project) => canvasFormats.map((format) => [project.name, format, project] as const))

test.each(pictures)('on a usual evening of %s, nothing hides anything on the %s picture', (_, format, project) => {
  expect(hidden(shownInTurn(project.formatLayouts[format], evening))).toEqual([])
  expect(hidden(shownInTurn(project.formatLayouts[format], evening.toReversed()))).toEqual([])
})

const live = fresh[0]!
/** Live as it looks when these were switched on in it. */
const liveWith = (ids: readonly OverlayStudioWidgetId[]) => withEachLayout(live, (layout) => shownInTurn(layout, ids))

test('a starter hides nothing of a fundraiser, a goal and a countdown that go on', () => {
  const running = liveWith(['charity', 'goal', 'countdown'])
  // The face fills a picture that is made for it.
  const starters = overlayStarters.filter(({ id, blank }) => !blank && id !== 'camera-focus')
  // Restarting from a starter yields a layout for each format, and both are checked.
  const layouts = starters.flatMap((starter) => Object.values(restartedFrom(starter, running).formatLayouts))
  // What goes on may be switched on without having a box yet, so all get one before the overlaps
  // are looked for.
  expect(layouts.map(withAllPlaced).flatMap(hidden)).toEqual([])
})

test.each(canvasFormats)('a copy of a %s project hides nothing in the other format', (format) => {
  const evening = selectOverlayFormat(liveWith(['charity', 'poll', 'subathon']), format)
  const copy = copyOfProject(evening, 'custom-1', 'Second')
  expect(Object.values(copy.formatLayouts).flatMap(hidden)).toEqual([])
})

test.each(canvasFormats)('everything has the same place on a %s picture, whatever is switched on first', (format) => {
  const all = ['goal', 'subathon', 'charity', 'monthly', 'ticker', 'tavrins'] as const
  const places = (ids: readonly OverlayStudioWidgetId[]) => {
    // Boxes are looked up in the order of `all`, not of `ids`, so the two lists can be compared
    // entry by entry.
    const { widgets } = shownInTurn(fresh[0]!.formatLayouts[format], ids)
    return all.map((id) => widgets.find((box) => box.id === id))
  }
  expect(places(all.toReversed())).toEqual(places(all))
})

test('a newcomer moves nothing, and finds room beside what its creator has put into its home', () => {
  const { landscape } = fresh[0]!.formatLayouts
  // Chat is put near the upper right corner by hand, before the goal is switched on.
  const moved = landscape.widgets.map((box) => (box.id === 'chat' ? { ...box, xPercent: 85, yPercent: 15 } : box))
  const before = { ...landscape, widgets: moved }
  const after = shownInTurn(before, ['goal'])
  // The goal adds a box of its own, so the check is that every earlier box is still there with the
  // same values.
  expect(after.widgets).toEqual(expect.arrayContaining(moved))
  const goal = after.widgets.find(({ id }) => id === 'goal')!
  const chat = moved.find(({ id }) => id === 'chat')!
  const [one, other] = [goal, chat].map((box) => seenOf(box, 'landscape')[0]!.area)
  expect(shared(one!, other!)).toBe(0)
})
