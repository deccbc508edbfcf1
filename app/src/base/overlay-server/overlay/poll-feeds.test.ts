/*
 * Runs `pollFeeds` on fake timers to check its rhythm, its slowing down after failures and its
 * recovery.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pollFeeds } from './poll-feeds.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // Makes the random spread 0.9 + 0.5 * 0.2 = 1, so that pauses are exact and reads can be
  // counted.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('reads each feed in its own time, also while the computer sets its clock back', async () => {
  const often = vi.fn(async () => {})
  const seldom = vi.fn(async () => {})
  const stop = pollFeeds([
    { everyMs: 1000, read: often },
    { everyMs: 2000, read: seldom },
  ])
  await vi.advanceTimersByTimeAsync(5500)
  vi.setSystemTime(Date.now() - 3_600_000)
  await vi.advanceTimersByTimeAsync(5000)
  stop()
  await vi.advanceTimersByTimeAsync(10_000)
  // Within 10.5 seconds one feed is read at 0, 1, … 10 and the other at 0, 2, … 10.
  expect([often.mock.calls.length, seldom.mock.calls.length]).toEqual([11, 6])
})

test('asks a server that has gone less often, for as long as it takes, and is back soon after it', async () => {
  let away = true
  const read = vi.fn(async () => {
    if (away) throw new Error('nobody there')
  })
  const stop = pollFeeds([{ everyMs: 1000, read }])
  await vi.advanceTimersByTimeAsync(3_600_000)
  // The pauses grow from 2 to 4 seconds and then stay at 5, which makes about 721 reads in the
  // hour.
  expect(read.mock.calls.length).toBeLessThan(730)
  away = false
  read.mockClear()
  await vi.advanceTimersByTimeAsync(5000)
  expect(read).toHaveBeenCalled()
  read.mockClear()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(read.mock.calls.length).toBeGreaterThanOrEqual(9)
  stop()
})
