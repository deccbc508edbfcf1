/*
 * Checks which widgets a layout lists and places, and how much room its neighbours take from one
 * that grows. Layouts go through `normalizeProjectLayout` first, so the expected lists also
 * contain what its defaults switch on, such as the creator's banner.
 */
import { expect, test } from 'vitest'
import { normalizeProjectLayout } from './layout-record.ts'
import { enabledOverlayWidgetIds, takenAround } from './present-widgets.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'
import { withAllPlaced } from './widget-places.ts'

test('a layout lists what it places or switches on, and never places what nobody placed', () => {
  const widgets = ['poll', 'entry', 'chat', 'alert', 'monthly'].map((id) => ({ id }))
  const layout = normalizeProjectLayout({ widgets, hiddenWidgetIds: ['entry'], eventFeedEnabled: false })
  // Momentary widgets come first, then the guides, the other placed ones, and last those with a
  // switch. Chat is therefore at the end although it was placed, and the hidden entry is missing.
  expect(enabledOverlayWidgetIds(layout)).toEqual([
    ...['alert', 'gameplay', 'camera', 'sponsor'],
    ...['poll', 'monthly', 'creator', 'chat'],
  ])
  // Placed widgets keep their order, the hidden one included, and only the missing ones are added
  // after them.
  expect(withAllPlaced(layout).widgets.map(({ id }) => id)).toEqual([
    ...widgets.map(({ id }) => id),
    ...['gameplay', 'camera', 'sponsor', 'creator'],
  ])
})

test('what grows leaves their room to those above and below, but not to what it was put on or what only comes for a while', () => {
  const box = (id: OverlayStudioWidgetId, yPercent: number, xPercent = 75) => ({
    id,
    xPercent,
    yPercent,
    widthPercent: 40,
  })
  const taken = (...others: object[]) => {
    // Charity has a switch of its own: without `charityEnabled` its box would not count as shown,
    // and would take no room.
    const layout = normalizeProjectLayout({ charityEnabled: true, widgets: [box('goal', 50), ...others] })
    return takenAround(layout, 'goal').map(Math.round)
  }
  const [above, below] = taken(box('charity', 20), box('chat', 80))
  expect([above! > 30 && above! < 40, below! > 35 && below! < 45]).toEqual([true, true])
  // Charity at 40 already overlaps the goal, chat spans 5 to 45 beside the goal's 55 to 95, and
  // the poll passes. None of them takes room.
  expect(taken(box('charity', 40), box('chat', 80, 25), box('poll', 80))).toEqual([0, 0])
  // Nor does a vote hide who plays.
  const narrow = [box('poll', 20), box('queue', 80)].map((each) => ({ ...each, widthPercent: 24 }))
  const both = normalizeProjectLayout({ widgets: narrow })
  expect(takenAround(both, 'poll')[1]).toBeGreaterThan(30)
  const sponsors = (yPercent: number) => {
    const layout = normalizeProjectLayout({ widgets: [box('goal', 50), box('sponsor', yPercent), box('chat', 80)] })
    // Sponsors count only with a visible sponsor layer. At 15 they take 26, so at 38 they would
    // take 49, but the goal's own top edge caps that at 39.
    return takenAround({ ...layout, layers: [{ sponsor: true, visible: true }] }, 'goal').map(Math.round)
  }
  // As far as it already stands over them, and no farther.
  expect([sponsors(38), sponsors(15)]).toEqual([
    [39, 38],
    [26, 38],
  ])
})
