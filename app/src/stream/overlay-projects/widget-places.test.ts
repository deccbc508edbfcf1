import { expect, test } from 'vitest'
import { streamDesignCollections } from '../stream-design/design-collections.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { shared } from './area.ts'
import { areaOf } from './free-place.ts'
import { withWidgetShown } from './layout-items.ts'
import { normalizeProjectLayout } from './layout-record.ts'
import { createBlankOverlayProject, createOverlayStarterProject, overlayStarters } from './overlay-starters.ts'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { readProjects } from './placed-projects.ts'
import { lastingWidgets, widgetsBefore } from './present-widgets.ts'
import { projectOf } from './project-layout.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioWidgetId } from './widget-placement.ts'
import { firstPlacement, withAllPlaced } from './widget-places.ts'

test.each([
  ['landscape', 'live'],
  ['portrait', 'live'],
  ['landscape', 'brb'],
  ['portrait', 'brb'],
] as const)('nothing of an untouched %s layout hides anything else: %s', (canvasFormat, id) => {
  const layout = normalizeProjectLayout({ canvasFormat, id })
  const boxes = withAllPlaced(layout).widgets.filter(({ id }) => ['camera', 'creator', 'chat', 'events'].includes(id))
  const areas = boxes.map((box) => areaOf(box, canvasFormat))
  expect(areas).toHaveLength(4)
  const hidden = areas.flatMap((one, at) => areas.slice(at + 1).filter((other) => shared(one, other) > 0))
  expect(hidden).toEqual([])
})

test.each([
  ['landscape', 'live'],
  ['portrait', 'live'],
  ['landscape', 'starting'],
  ['portrait', 'starting'],
  ['landscape', 'brb'],
] as const)(
  'a theme moves chat and supporters of an untouched %s layout no farther than its edges need: %s',
  (canvasFormat, project) => {
    const untouched = projectOf(normalizeOverlayStudioConfig({}), project).formatLayouts[canvasFormat]
    const places = (design?: object) => {
      const { widgets } = withAllPlaced({ ...untouched, ...(design && { design }) })
      return ['chat', 'events'].map((id) => widgets.find((box) => box.id === id)!)
    }
    const before = places()
    const movedFar = streamDesignCollections.flatMap(({ id }) =>
      places(streamDesignForCollection(id)).filter(
        ({ xPercent, yPercent }, at) =>
          Math.hypot(xPercent - before[at]!.xPercent, yPercent - before[at]!.yPercent) > 10,
      ),
    )
    expect(movedFar).toEqual([])
  },
)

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

test('on a tall picture supporters, whose names take two lines there, end above the ticker', () => {
  const { widgets } = shownInTurn('portrait', ['ticker'])
  const [supporters, ticker] = ['events', 'ticker'].map((wanted) => widgets.find(({ id }) => id === wanted)!)
  // Without a height of its own the list is as high as its names.
  expect(supporters!.heightPercent).toBeGreaterThan(0)
  expect(areaOf(supporters!, 'portrait').bottom).toBeLessThan(areaOf(ticker!, 'portrait').top)
})

test('on a wide picture the invitation to a giveaway hides nothing that stands there at first', () => {
  const { landscape } = projectOf(normalizeOverlayStudioConfig({}), 'live').formatLayouts
  const { widgets } = withAllPlaced(landscape)
  const invitation = areaOf(widgets.find(({ id }) => id === 'entry')!, 'landscape')
  expect(lastingWidgets({ ...landscape, widgets }).map((box) => shared(areaOf(box, 'landscape'), invitation))).toEqual([
    0, 0, 0,
  ])
})

test('on a tall picture with a large camera, chat keeps the width that names need', () => {
  const starter = overlayStarters.find(({ id }) => id === 'vertical-gaming')!
  const { portrait } = createOverlayStarterProject(starter, 'custom-1').formatLayouts
  expect(firstPlacement(portrait, 'chat').widthPercent).toBe(45)
})

test.each(
  overlayStarters.filter(({ format }) => format === 'landscape').map((starter) => [starter.name, starter] as const),
)('a poll that joins a new wide project keeps the width of its answers: %s', (_, starter) => {
  const { landscape } = createOverlayStarterProject(starter, 'custom-1').formatLayouts
  expect(firstPlacement(landscape, 'poll').widthPercent).toBeGreaterThanOrEqual(26)
})

test.each([
  [['poll', 'queue']],
  [['goal', 'poll']],
  [['goal', 'poll', 'queue']],
  [['charity', 'goal']],
  [['monthly', 'events']],
] as const)('beside a large camera, %j rather stand before its edge than hide the chat', (ids) => {
  const starter = overlayStarters.find(({ id }) => id === 'camera-focus')!
  const layout = shownInTurn('landscape', ids, createOverlayStarterProject(starter, 'custom-1').formatLayouts.landscape)
  const [chat, ...joined] = ['chat', ...ids].map((id) =>
    areaOf(layout.widgets.find((box) => box.id === id)!, 'landscape'),
  )
  expect(joined.map((area) => shared(area, chat!))).toEqual(ids.map(() => 0))
})

test.each([[['poll', 'queue', 'tavrins', 'chat']], [['charity', 'chat', 'events']]] as const)(
  'on a new project’s tall picture, the others of %j don’t hide who comes last',
  (ids) => {
    const starter = overlayStarters.find(({ id }) => id === 'gameplay-focus')!
    const layout = shownInTurn('portrait', ids, createOverlayStarterProject(starter, 'custom-1').formatLayouts.portrait)
    const [last, ...others] = ids.toReversed().map((id) => layout.widgets.find((box) => box.id === id)!)
    const area = areaOf(last!, 'portrait')
    expect(others.filter((box) => shared(areaOf(box, 'portrait'), area) > 0)).toEqual([])
  },
)

test('on a wide picture nothing stands in front of the crowd’s heads, whoever comes first', () => {
  const layout = withAllPlaced(normalizeProjectLayout({ canvasFormat: 'landscape', id: 'live' }))
  const crowd = areaOf(firstPlacement(layout, 'tavrins'), 'landscape')
  const others = [
    ...lastingWidgets(layout),
    ...(['poll', 'monthly', 'goal'] as const).map((id) => firstPlacement(layout, id)),
  ]
  expect(others.map((box) => shared(areaOf(box, 'landscape'), crowd))).toEqual(others.map(() => 0))
})

test.each(['gameplay-focus', 'gameplay-sidebar'])(
  'the crowd of %s walks beside the creator’s banner, not behind it',
  (id) => {
    const starter = overlayStarters.find((each) => each.id === id)!
    const { landscape } = createOverlayStarterProject(starter, 'custom-1').formatLayouts
    const banner = landscape.widgets.find((box) => box.id === 'creator')!
    const crowd = firstPlacement(landscape, 'tavrins')
    expect(shared(areaOf(crowd, 'landscape'), areaOf(banner, 'landscape'))).toBe(0)
    expect(crowd.widthPercent).toBeGreaterThan(35)
  },
)

const shownInTurn = (
  canvasFormat: 'landscape' | 'portrait',
  ids: readonly OverlayStudioWidgetId[],
  fields: object = {},
) => {
  let layout = { ...projectOf(readProjects({}), 'live').formatLayouts[canvasFormat], ...fields }
  for (const id of ids) layout = { ...layout, ...withWidgetShown(layout, id, true) }
  return layout
}

test.each([[['poll']], [['queue']], [['poll', 'queue']], [['queue', 'poll']]] as const)(
  'on a wide picture with %j, the month’s best viewers hide nobody, and keep the width of their names',
  (ids) => {
    const { widgets, ...layout } = shownInTurn('landscape', [...ids, 'monthly'])
    const standings = widgets.find(({ id }) => id === 'monthly')!
    const others = lastingWidgets({ ...layout, widgets }).filter(({ id }) => id !== 'monthly')
    const hidden = others.filter((box) => shared(areaOf(box, 'landscape'), areaOf(standings, 'landscape')) > 0)
    expect(hidden.map(({ id }) => id)).toEqual([])
    expect(standings.widthPercent).toBe(20)
  },
)

test.each([
  [['tavrins', 'poll', 'subathon', 'goal']],
  [['poll', 'subathon', 'goal', 'tavrins']],
  [['tavrins', 'charity']],
  [['poll', 'queue', 'tavrins']],
] as const)('on a tall picture nothing hides the crowd, which comes with %j and walks along the camera', (ids) => {
  const layout = shownInTurn('portrait', ids)
  const crowd = areaOf(layout.widgets.find(({ id }) => id === 'tavrins')!, 'portrait')
  expect((crowd.top + crowd.bottom) / 2).toBeGreaterThan(40)
  expect(lastingWidgets(layout).filter((box) => shared(areaOf(box, 'portrait'), crowd) > 0)).toEqual([])
})

test.each([
  [['goal', 'subathon', 'charity', 'tavrins', 'poll', 'queue']],
  [['charity', 'tavrins', 'poll', 'queue']],
] as const)('on a tall picture with %j, what viewers answer and join stands whole, and before the crowd', (ids) => {
  const layout = shownInTurn('portrait', ids)
  const [poll, queue] = (['poll', 'queue'] as const).map((id) => layout.widgets.find((box) => box.id === id)!)
  expect(poll!.widthPercent).toBe(45)
  const lasting = lastingWidgets(layout).filter(({ id }) => id !== 'tavrins')
  const hidden = [poll!, queue!].flatMap((box) =>
    lasting.filter(
      ({ id, ...other }) => id !== box.id && shared(areaOf({ id, ...other }, 'portrait'), areaOf(box, 'portrait')) > 0,
    ),
  )
  expect(hidden).toEqual([])
})

test('on a tall picture that is full, a vote is rather small than hides the fundraiser', () => {
  const layers = [{ id: 'sponsor-picture', sponsor: true, visible: true }]
  const { widgets } = shownInTurn('portrait', ['goal', 'subathon', 'charity', 'poll'], { layers })
  const [vote, fundraiser] = ['poll', 'charity'].map((id) => areaOf(widgets.find((box) => box.id === id)!, 'portrait'))
  expect(shared(vote!, fundraiser!)).toBe(0)
})

test.each(['landscape', 'portrait'] as const)(
  'on a blank %s canvas, sponsors who come last aren’t hidden',
  (format) => {
    const { formatLayouts } = createBlankOverlayProject('custom-1', 'Mine', format)
    const standing = (ids: readonly OverlayStudioWidgetId[]) => {
      const layout = shownInTurn(format, [...ids, 'sponsor'], formatLayouts[format])
      const place = layout.widgets.find(({ id }) => id === 'sponsor')!
      expect(widgetsBefore(layout, place)).toEqual([])
      return place
    }
    expect(standing([])).toMatchObject(defaultOverlayWidgetPlacement('sponsor', format))
    standing(['chat', 'queue', 'subathon'])
  },
)

test('on a wide picture donors are named beside the sponsor', () => {
  const layout = {
    ...shownInTurn('landscape', ['goal', 'charity']),
    layers: [{ id: 'sponsor-picture', sponsor: true, visible: true }],
  }
  const sponsor = layout.widgets.find(({ id }) => id === 'sponsor')!
  const names = areaOf(firstPlacement(layout, 'donor-scroller'), 'landscape')
  expect(shared(names, areaOf({ ...sponsor, heightPercent: 20 }, 'landscape'))).toBe(0)
})

test('on a wide picture no newcomer stands where the invitation to a giveaway rises above a sponsor', () => {
  const layers = [{ id: 'sponsor-picture', sponsor: true, visible: true }]
  const { widgets } = shownInTurn('landscape', ['goal', 'subathon', 'ticker', 'poll'], { layers })
  const [entry, poll] = ['entry', 'poll'].map((wanted) => widgets.find(({ id }) => id === wanted)!)
  expect(shared(areaOf(poll!, 'landscape'), areaOf({ ...entry!, yPercent: 73 }, 'landscape'))).toBe(0)
})

test('on a wide picture a fundraiser stands where neither an alert nor an invitation hides it, also beside a poll and a timer', () => {
  const { widgets } = shownInTurn('landscape', ['poll', 'subathon', 'charity'])
  const area = (id: string, more = {}) => areaOf({ ...widgets.find((box) => box.id === id)!, ...more }, 'landscape')
  expect(shared(area('charity'), area('alert', { heightPercent: 40 }))).toBe(0)
  // Above the crowd, where it is drawn.
  expect(shared(area('charity'), area('entry', { yPercent: 82 }))).toBe(0)
})

test.each([
  ['new-year', ['subathon', 'poll', 'charity', 'queue', 'goal', 'ticker', 'tavrins']],
  ['neon-pulse', ['goal', 'charity', 'subathon', 'monthly', 'poll']],
] as const)('on a picture that is full, in the theme %s, no newcomer of %j hides the timer whole', (theme, ids) => {
  const layers = [{ id: 'sponsor-picture', sponsor: true, visible: true }]
  const layout = shownInTurn('portrait', ids, { layers, design: streamDesignForCollection(theme) })
  const timer = areaOf(layout.widgets.find(({ id }) => id === 'subathon')!, 'portrait')
  const others = lastingWidgets(layout).filter(({ id }) => id !== 'subathon')
  const covered = others.map((box) => shared(areaOf(box, 'portrait'), timer) / shared(timer, timer))
  expect(Math.max(...covered)).toBeLessThan(0.6)
})

test('on a tall picture no theme drives the ticker from the lower edge, or a poll beside the crowd into a corner', () => {
  const places = (fields?: object) => {
    const { widgets } = shownInTurn('portrait', ['tavrins', 'poll', 'ticker'], fields)
    return ['tavrins', 'poll', 'ticker'].map((id) => widgets.find((box) => box.id === id))
  }
  const usual = places()
  for (const { id } of streamDesignCollections) {
    expect(places({ design: streamDesignForCollection(id) }), id).toEqual(usual)
  }
})

test('on a tall picture every theme leaves a timer the width of its figures, also beside a goal', () => {
  const widths = streamDesignCollections.map(({ id }) => {
    const { widgets } = shownInTurn('portrait', ['goal', 'subathon'], { design: streamDesignForCollection(id) })
    return widgets.find((box) => box.id === 'subathon')!.widthPercent
  })
  expect(Math.min(...widths)).toBeGreaterThanOrEqual(32)
})

test.each(['landscape', 'portrait'] as const)(
  'before a %s stream, the time until it begins stands beneath the greeting in every theme',
  (format) => {
    const waiting = projectOf(normalizeOverlayStudioConfig({}), 'starting').formatLayouts[format]
    for (const { id } of streamDesignCollections) {
      const { widgets } = withAllPlaced({ ...waiting, design: streamDesignForCollection(id) })
      const [greeting, time] = ['creator', 'countdown'].map((name) => widgets.find((box) => box.id === name)!)
      expect(time!.xPercent, id).toBe(greeting!.xPercent)
      expect(time!.yPercent - greeting!.yPercent, id).toBeLessThan(20)
      expect(shared(areaOf(time!, format), areaOf(greeting!, format)), id).toBe(0)
    }
  },
)
