/*
 * Checks which decorations an alert gets from the creator's choices, the project's design and
 * whether the alert has a picture or video. One seasonal design and one plain colour design serve
 * all the tests.
 */
import { expect, test } from 'vitest'
import { type AlertDecoration, alertDecorationOn, alertDecorationPlan } from './alert-decoration.ts'

const winter = { collection: 'winter-lights', seasonalScene: true }
const neon = { collection: 'neon-pulse' }
/**
 * `palette` is true because this collection has no seasonal offer.
 */
const plain = { collection: 'neon-pulse', palette: true, frame: true, snow: 0, sparkles: 0, mediaSafe: false }

// In the first case snow is 50 percent by default, so 12 of the 24 balanced pieces. In the second,
// sparkles are chosen but not offered, so their count is 0.
test.each<[string, AlertDecoration | undefined, object | undefined, boolean, object | undefined]>([
  [
    'a picture keeps clear of the pieces, and of a frame that nobody asked for',
    { on: true },
    winter,
    true,
    {
      collection: 'winter-lights',
      palette: false,
      frame: false,
      snow: 12,
      sparkles: 0,
      mediaSafe: true,
      parts: ['lights', 'ornaments', 'snow'],
    },
  ],
  ['only what the design has is drawn', { on: true, sparkles: true }, neon, false, { ...plain, parts: ['lights'] }],
  ['nothing is drawn where nothing was chosen', undefined, winter, false, undefined],
  ['off is off', { on: false, frame: true }, winter, false, undefined],
  ['a design for frames alone leaves alerts as they are', { on: true }, { ...neon, parts: 'frames' }, false, undefined],
  ['without a design an alert is plain', { on: true }, undefined, false, undefined],
])('%s', (_, decoration, design, hasMedia, plan) => {
  expect(alertDecorationPlan(decoration, design, hasMedia)).toEqual(plan)
})

// 5 percent of 8 is 0.4, which would round to none, so any amount above 0 gives at least one
// piece. An unknown level counts as balanced.
test.each([
  [0, 'light', 0],
  [5, 'light', 1],
  [25, 'balanced', 6],
  [50, 'anything', 12],
  [100, 'full', 36],
])('%i %% of the snow at the level "%s" is %i pieces', (snowAmount, seasonalLevel, pieces) => {
  const plan = alertDecorationPlan({ on: true, snowAmount }, { ...winter, seasonalLevel }, false)
  expect([plan?.snow, plan?.parts.includes('snow')]).toEqual([pieces, pieces > 0])
})

test('only a text alert in a seasonal scene counts as decorated by itself', () => {
  // Each inner pair is without media, then with it.
  const on = [winter, { ...winter, seasonalScene: false }, neon].map((design) =>
    [false, true].map((hasMedia) => alertDecorationOn(undefined, design, hasMedia)),
  )
  expect(on).toEqual([
    [true, false],
    [false, false],
    [false, false],
  ])
})
