/*
 * Checks what the stream may show of an open giveaway, with plain functions in place of the
 * service. The first tests go through `GiveawayDisplayState`, which keeps the answer for one
 * creator; the last ones call `openWheelDisplay` directly to try the limits of a wheel.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GiveawayDisplayState, openWheelDisplay } from './giveaway-display-state.ts'

// Freshness is measured with `performance.now()`, so the faked clock decides when an answer goes
// stale.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const giveaway = { status: 'collecting', keyword: '!mug', prizeName: 'a mug' }
const banner = { keyword: '!mug', prizeName: 'a mug' }

test.each<[shown: string, state: unknown, display: object]>([
  ['the banner', { giveaway }, banner],
  ['nothing once it is closed', { giveaway: { ...giveaway, status: 'closed' } }, {}],
  ['nothing until it is recovered', { giveaway: { ...giveaway, recoveryRequired: true } }, {}],
  ['nothing of names that the creator adds', { giveaway: { ...giveaway, entryMode: 'manual' } }, {}],
  ['nothing without a keyword', { giveaway: { ...giveaway, keyword: '' } }, {}],
  ['the banner without a damaged wheel', { giveaway, openWheel: { slices: ['Ada', 7] } }, banner],
])('an open giveaway shows %s', async (_, state, display) => {
  expect(await new GiveawayDisplayState(async () => state).read('ann')).toEqual(display)
})

test('nothing is shown while the service doesn’t answer', async () => {
  const state = new GiveawayDisplayState(() => Promise.reject(new Error('offline')))
  expect(await state.read('ann')).toEqual({})
})

test('however often pages ask, the service is asked once in five seconds', async () => {
  const load = vi.fn(async () => ({ giveaway }))
  const state = new GiveawayDisplayState(load)
  expect(await Promise.all([state.read('ann'), state.read('ann')])).toEqual([banner, banner])
  // At 4,999 ms the answer is still served from memory; one more millisecond reaches the limit,
  // and the next read loads again.
  vi.advanceTimersByTime(4999)
  await state.read('ann')
  expect(load).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1)
  await state.read('ann')
  expect(load).toHaveBeenCalledTimes(2)
})

test('what was asked for one creator never shows for another', async () => {
  const answer = Promise.withResolvers<unknown>()
  const state = new GiveawayDisplayState(() => answer.promise)
  const old = state.read('ann')
  // Reading for another creator forgets the pending load. When its answer comes, it no longer
  // matches the current load and is dropped.
  expect(await state.read('')).toEqual({})
  answer.resolve({ giveaway })
  expect(await old).toEqual({})
  expect(state.known('')).toEqual({})
})

// 500 slices and names of 100 characters are the most that still pass. A `hiddenNames` of '12' is
// read as a number, and one below zero becomes 0.
test.each([
  [['Ada', 'Ada', 'Bo'], '12', 12],
  [Array(500).fill('x'.repeat(100)), -3, 0],
])('names that come several times keep all their slices', (slices, hiddenNames, hidden) => {
  const wheel = openWheelDisplay({ slices, hiddenNames })
  expect(wheel).toMatchObject({ slices, hiddenNames: hidden })
  expect(wheel?.labelLayouts).toHaveLength(slices.length)
})

test.each([[null], [[]], [Array(501).fill('Ada')], [['Ada', '']], [['x'.repeat(101)]]])('%o are no wheel', (slices) => {
  expect(openWheelDisplay({ slices })).toBeUndefined()
})
