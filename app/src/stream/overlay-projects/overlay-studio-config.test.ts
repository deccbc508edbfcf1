/*
 * Feeds damaged, outdated and random values to the normalizer and checks the configuration that
 * comes back. A rule that recurs is that a second pass changes nothing, even after a trip through
 * JSON, because saved values go through the same pass again when they are read. Other tests settle
 * which value wins when the top level, a project and its formats disagree, and how the fields of
 * older files are carried over.
 */
import { expect, test } from 'vitest'
import { activateOverlayStudioScene, normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { canvasFormats } from './widget-placement.ts'

/**
 * The id and the file name fit the patterns for assets, 16 to 64 hex digits or hyphens; otherwise
 * the asset would be dropped.
 */
const picture = {
  id: '6f0c1c8e-0000-4000-8000-000000000001',
  fileName: '6f0c1c8e-0000-4000-8000-000000000001.png',
  mimeType: 'image/png',
}

test('nothing gives the default design with its four projects', () => {
  const config = normalizeOverlayStudioConfig(undefined)
  expect(config).toMatchObject({ accentColor: '#a855f7', autoAccentColor: true, theme: 'qiv-purple', assets: [] })
  expect(config.scenes.map(({ id, name, creatorLabel }) => [id, name, creatorLabel])).toEqual([
    ['live', 'Live', ''],
    ['starting', 'Starting Soon', 'Starting soon'],
    ['brb', 'Be Right Back', 'Be right back'],
    ['ending', 'Ending', 'Thanks for watching'],
  ])
})

test('damaged and hostile values are replaced, everything else stays', () => {
  const config = normalizeOverlayStudioConfig({
    accentColor: 'red;display:none',
    theme: 'glass',
    futureField: { kept: true },
    creatorImageAssetId: picture.id,
    wheelCenterImageAssetId: 'missing',
    scenes: [{ id: 'custom-1', theme: 'nope', chatEnabled: true }, 7],
    assets: [
      {
        ...picture,
        xPercent: 120,
        yPercent: -5,
        widthPercent: 0,
        opacity: 3,
        zIndex: 500,
        visible: false,
        name: ' \u0000 ',
      },
      { ...picture, fileName: '../../unsafe.svg', mimeType: 'image/svg+xml' },
    ],
  })
  // An image id stays if an accepted asset has it. The id 'missing' matches none and becomes
  // empty.
  expect(config).toMatchObject({
    accentColor: '#a855f7',
    theme: 'glass',
    futureField: { kept: true },
    creatorImageAssetId: picture.id,
    wheelCenterImageAssetId: '',
  })
  // The custom project and the four built-in ones; the 7 in the list yields no project.
  expect(config.scenes).toHaveLength(5)
  // A bad theme falls back to that of the open layout, here glass, and not to the default design.
  expect(config.scenes[0]).toMatchObject({ name: 'Custom Scene', theme: 'glass', chatEnabled: true })
  expect(config.assets).toHaveLength(1)
  // Numbers outside the range move to the nearest bound and not to the usual value: 120 becomes
  // 100, not 50.
  expect(config.assets[0]).toMatchObject({
    name: 'Overlay image',
    xPercent: 100,
    yPercent: 0,
    widthPercent: 2,
    opacity: 1,
    zIndex: 100,
    visible: false,
  })
  expect(normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(config)))).toEqual(config)
})

/** Any value at all in any field, as a damaged file or a hostile one would have it. */
function anything(random: () => number, names: readonly string[], depth = 3): unknown {
  const pick = <Value>(values: readonly Value[]) => values[Math.floor(random() * values.length)]!
  const some = (count: number) => Array.from({ length: Math.floor(random() * count) })
  // Depth runs out after three levels, which ends the recursion whatever random gives.
  if (depth === 0 || random() < 0.4)
    return pick([null, true, false, '', 'live', 'portrait', 'chat', '#00FFaa', picture.id, -5, 0.5, 1e12, '2030-01-01'])
  if (random() < 0.3) return some(4).map(() => anything(random, names, depth - 1))
  return Object.fromEntries(some(12).map(() => [pick(names), anything(random, names, depth - 1)]))
}

test('whatever comes in, what was brought into form once stays as it is', () => {
  const usual = normalizeOverlayStudioConfig({ assets: [picture] })
  // Names that a real configuration has, so that the random values land in fields the normalizer
  // reads and don't just pass through as unknown ones.
  const names = Object.keys({ ...usual, ...usual.scenes[0], ...usual.scenes[0]!.widgets[0], ...usual.assets[0] })
  for (let seed = 1; seed <= 400; seed += 1) {
    let state = seed
    const random = () => {
      // A repeatable sequence, so that a seed that fails will fail again. The state never becomes
      // 0, as the modulus is prime and the seed is smaller, and the product stays near 1e14, well
      // within exact integers.
      state = (state * 48_271) % 2_147_483_647
      return state / 2_147_483_647
    }
    // Seed 1 draws about 0.00002 and then 0.085, which picks true, and spreading that adds no
    // field. A list adds keys such as 0, and an object may replace the assets.
    const once = normalizeOverlayStudioConfig({ assets: [picture], ...(anything(random, names) as object) })
    expect(normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(once)))).toEqual(once)
    const open = activateOverlayStudioScene(once, 'live', 'portrait')
    expect(normalizeOverlayStudioConfig(open)).toEqual(open)
    expect(open.scenes).toEqual(once.scenes)
  }
})

test('projects keep their own values, and both formats theirs', () => {
  const kit = { pieces: [1] }
  const config = normalizeOverlayStudioConfig({
    creatorBannerEnabled: false,
    creatorLabel: ' My live\u0000 show ',
    scenes: [
      {
        id: 'starting',
        creatorBannerEnabled: true,
        sceneKit: 'damaged',
        countdownStartedAt: '2030-01-01T00:00:00Z',
        countdownEndsAt: '2030-01-01T00:05:00Z',
        formatLayouts: {
          portrait: {
            countdownEnabled: false,
            sceneKit: kit,
            countdownStartedAt: '2030-01-02T00:00:00Z',
            countdownEndsAt: '2030-01-02T00:05:00Z',
            countdownStartOnMeldScene: true,
          },
        },
      },
    ],
  })
  // Stored projects come before the built-in ones that were missing. Live isn't in the file, so it
  // is made from the top-level values.
  const [starting, live] = config.scenes
  expect(live).toMatchObject({ id: 'live', creatorBannerEnabled: false, creatorLabel: 'My live show' })
  expect(starting).toMatchObject({ creatorBannerEnabled: true, countdownEnabled: true })
  // One countdown and one scene kit a project: the run that started last goes on.
  const shared = { countdownEndsAt: '2030-01-02T00:05:00Z', countdownStartOnScene: true, sceneKit: kit }
  // The portrait run began a day later, so its times and its start flag go to both formats, and
  // its kit replaces the damaged one. Whether the countdown is on stays each format's own.
  expect(starting!.formatLayouts).toMatchObject({ landscape: shared, portrait: { ...shared, countdownEnabled: false } })
})

test('a 21st project never displaces a saved one', () => {
  const scenes = Array.from({ length: 21 }, (_, place) => ({ id: `custom-${place}` }))
  const ids = normalizeOverlayStudioConfig({ scenes }).scenes.map(({ id }) => id)
  expect(ids).toHaveLength(20)
  // Four built-in projects are missing, which leaves 16 of the 20 places for stored ones: custom-0
  // to custom-15.
  expect(ids).toEqual([...scenes.slice(0, 16).map(({ id }) => id), 'live', 'starting', 'brb', 'ending'])
})

// The second value lists what differs from the usual box. A height is kept for a queue with an
// unlocked ratio, dropped for a locked one and for the wheel, and held to 60 for chat.
test.each([
  [
    { id: 'queue', heightPercent: 200, aspectRatioLocked: false },
    { heightPercent: 100, aspectRatioLocked: false },
  ],
  [{ id: 'queue', heightPercent: 22, aspectRatioLocked: true }, {}],
  [{ id: 'wheel', heightPercent: 22, aspectRatioLocked: false }, {}],
  [{ id: 'chat', heightPercent: 90 }, { heightPercent: 60 }],
  [
    {
      id: 'chat',
      xPercent: 130,
      yPercent: -10,
      widthPercent: 4,
      locked: true,
      fontPreset: 'url(bad)',
      textColor: '#ABCDEF',
    },
    { xPercent: 100, yPercent: 0, widthPercent: 8, locked: true, textColor: '#abcdef' },
  ],
  [
    { id: 'goal', borderStyle: 'pulse', borderColor: 'red;display:none', borderWidth: 900 },
    { borderStyle: 'pulse', borderWidth: 16 },
  ],
])('a box %j is kept as %j', (stored, kept) => {
  // The mark says that Live already has its first widgets. Without it the list could hold more
  // than this one box.
  const { widgets } = normalizeOverlayStudioConfig({ widgets: [stored], livePlacementDefaults: 1 })
  const usual = {
    ...{ id: stored.id, xPercent: 50, yPercent: 50, widthPercent: 30, opacity: 1, locked: false },
    ...{ borderStyle: 'off', borderUseAccent: true, borderColor: '#a855f7', borderWidth: 4 },
  }
  // The whole box is compared, so a refused font or height has to be gone and not just replaced.
  expect(widgets).toEqual([{ ...usual, ...kept }])
})

test('wheel colours are distinct, valid and in order', () => {
  const wheelColors = ['#00B4D8', ' #ff006e ', 'red', '#ff006e', '#123', 7, '#ffd166']
  // The padded and the plain #ff006e are one colour after trimming, and the first keeps its place.
  // The short #123 is not accepted.
  expect(normalizeOverlayStudioConfig({ wheelColors }).wheelColors).toEqual(['#00b4d8', '#ff006e', '#ffd166'])
})

test('a fundraiser of older releases moves from the goal’s place into its own, once', () => {
  const old = {
    goalEnabled: true,
    goalLabel: 'For the kids',
    charityGoal: { kind: 'team', reference: '7' },
    widgets: [{ id: 'goal', xPercent: 11, yPercent: 12, widthPercent: 30, locked: true }],
  }
  const moved = normalizeOverlayStudioConfig(old)
  expect(moved).toMatchObject({ charityEnabled: true, charityLabel: 'For the kids', goalEnabled: false })
  expect(moved.widgets.find(({ id }) => id === 'charity')).toMatchObject({ xPercent: 11, yPercent: 12, locked: true })
  expect(moved.widgets.map(({ id }) => id)).not.toContain('goal')
  // The hidden state moves along with the box, or a fundraiser that was hidden would appear.
  expect(normalizeOverlayStudioConfig({ ...old, hiddenWidgetIds: ['goal'] }).hiddenWidgetIds).toEqual(['charity'])
  // After the move a new goal has to stay a goal. Were it moved again, Subs would replace the
  // fundraiser's label.
  const both = normalizeOverlayStudioConfig({ ...moved, goalEnabled: true, goalLabel: 'Subs' })
  expect(both).toMatchObject({ charityEnabled: true, charityLabel: 'For the kids', goalEnabled: true })
})

test.each(canvasFormats)('a fundraiser that an older file has in %s alone is the same in both formats', (format) => {
  const fundraiser = { charityGoal: { kind: 'team', reference: '7' }, charityLabel: 'For the kids', charityTarget: 900 }
  const formatLayouts = { landscape: {}, portrait: {}, [format]: { ...fundraiser, goalMetric: 'subscriptions' } }
  // With landscape open, the top level of the project repeats the landscape fields. For portrait,
  // spreading false adds nothing, so the fundraiser stands in that format alone.
  const live = { id: 'live', canvasFormat: 'landscape', ...(format === 'landscape' && formatLayouts.landscape) }
  const [scene] = normalizeOverlayStudioConfig({ scenes: [{ ...live, formatLayouts }] }).scenes
  const { landscape, portrait } = scene!.formatLayouts
  expect([landscape, portrait]).toEqual([expect.objectContaining(fundraiser), expect.objectContaining(fundraiser)])
  expect(portrait.goalMetric).toBe(landscape.goalMetric)
})
