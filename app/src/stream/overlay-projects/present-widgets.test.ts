import { expect, test } from 'vitest'
import { areaOf, shared } from './free-place.ts'
import { normalizeProjectLayout } from './layout-record.ts'
import {
  enabledOverlayWidgetIds,
  firstPlacement,
  lastingWidgets,
  missingPlacements,
  withAllPlaced,
} from './present-widgets.ts'

test('a layout lists what it places or switches on, and never places what nobody placed', () => {
  const widgets = ['poll', 'entry', 'chat', 'alert', 'monthly'].map((id) => ({ id }))
  const layout = normalizeProjectLayout({ widgets, hiddenWidgetIds: ['entry'], eventFeedEnabled: false })
  expect(enabledOverlayWidgetIds(layout)).toEqual([
    ...['alert', 'gameplay', 'camera', 'sponsor'],
    ...['poll', 'monthly', 'creator', 'chat'],
  ])
  expect(missingPlacements(layout).map(({ id }) => id)).toEqual(['gameplay', 'camera', 'sponsor', 'creator'])
})

test.each([
  ['landscape', 'live'],
  ['portrait', 'live'],
  ['landscape', 'brb'],
  ['portrait', 'brb'],
] as const)('nothing of an untouched %s layout hides anything else: %s', (canvasFormat, id) => {
  const layout = normalizeProjectLayout({ canvasFormat, id })
  const boxes = missingPlacements(layout).filter(({ id }) => ['camera', 'creator', 'chat', 'events'].includes(id))
  const areas = boxes.map((box) => areaOf(box, canvasFormat))
  expect(areas).toHaveLength(4)
  const hidden = areas.flatMap((one, at) => areas.slice(at + 1).filter((other) => shared(one, other) > 0))
  expect(hidden).toEqual([])
})

test('on a tall picture the invitation to a giveaway hides neither chat nor supporters, and stays where it was put', () => {
  const invited = (box: object) => {
    const layout = normalizeProjectLayout({ canvasFormat: 'portrait', widgets: [{ id: 'entry', ...box }] })
    return withAllPlaced(layout)
  }
  const usual = { xPercent: 50, yPercent: 89, widthPercent: 88 }
  const [entry, ...others] = [invited(usual).widgets[0]!, ...lastingWidgets(invited(usual))]
  expect(others.map((box) => shared(areaOf(box, 'portrait'), areaOf(entry, 'portrait')))).toEqual([0, 0, 0])
  const moved = { ...usual, yPercent: 87 }
  expect(invited(moved).widgets[0]).toMatchObject(moved)
  expect(invited({ ...usual, locked: true }).widgets[0]).toMatchObject(usual)
})

test('on a wide picture nothing stands in front of the crowd’s heads, whoever comes first', () => {
  const layout = withAllPlaced(normalizeProjectLayout({ canvasFormat: 'landscape', id: 'live' }))
  const crowd = areaOf(firstPlacement(layout, 'tavrins'), 'landscape')
  const others = [
    ...lastingWidgets(layout),
    ...(['poll', 'monthly', 'goal'] as const).map((id) => firstPlacement(layout, id)),
  ]
  expect(others.map((box) => shared(areaOf(box, 'landscape'), crowd))).toEqual(others.map(() => 0))
})
