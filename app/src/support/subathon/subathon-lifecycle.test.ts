/*
 * Checks when a stream counts as over, and at which moment the app's own pause takes hold. Times
 * are small made-up numbers handed in as `now`, so no clock is involved. The lifecycle object
 * remembers earlier readings, so the order of the calls within a test matters.
 */
import { expect, test } from 'vitest'
import { SubathonStreamLifecycle, suspendSubathon } from './subathon-lifecycle.ts'
import { newTimer, timerAction } from './subathon-timer.ts'

const row = (platform: string, status: string, at: number, more = {}) => ({
  platform,
  status,
  checkedAt: new Date(at).toISOString(),
  ...more,
})

test('a stream is over once every platform has been offline for a while', () => {
  const lifecycle = new SubathonStreamLifecycle()
  const expected = new Set(['twitch', 'tiktok'] as const)
  const observe = (now: number, ...rows: object[]) => lifecycle.observe('ada:1', rows, now, expected)
  expect(observe(1000, row('twitch', 'live', 1000), row('tiktok', 'live', 1000))).toBe(false)
  expect(observe(2000, row('tiktok', 'offline', 2000))).toBe(false)
  expect(observe(3000, row('twitch', 'unavailable', 3000))).toBe(false)
  expect(observe(4000, row('twitch', 'offline', 4000))).toBe(false)
  // Neither what was said before, nor what is repeated or of the future, is another reading.
  expect(observe(33_000, row('twitch', 'offline', 4000), row('twitch', 'offline', 50_000))).toBe(false)
  expect(observe(33_500, row('twitch', 'offline', 33_500, { lastKnown: true }))).toBe(false)
  // Twitch has been offline from 4000 to 34,000, which is 30 seconds, and TikTok for longer.
  // Another scope, as in the next line, forgets all that.
  expect(observe(34_000, row('twitch', 'offline', 34_000), row('tiktok', 'offline', 34_000))).toBe(true)
  expect(lifecycle.observe('ada:2', [row('twitch', 'offline', 70_000)], 70_000)).toBe(false)
})

test('readings that lie too far apart begin anew', () => {
  const lifecycle = new SubathonStreamLifecycle()
  const observe = (at: number, status: string) => lifecycle.observe('ada:1', [row('kick', status, at)], at)
  observe(1000, 'live')
  observe(2000, 'offline')
  // The readings lie 121 seconds apart, so the count starts again at 123,000 and is full 30
  // seconds later.
  expect(observe(123_000, 'offline')).toBe(false)
  expect(observe(153_000, 'offline')).toBe(true)
})

test('the app pauses a timer at the moment when its feature was switched off, as far as that can be', () => {
  const timer = { ...timerAction(newTimer(), 'start', 1000, { cursor: 1 }), lastFeedAt: 5000 }
  const used = (now: number, at?: number) => timer.remainingMs - suspendSubathon(timer, now, at).remainingMs
  // The timer runs from 1000 and last heard the feed at 5000. A switch at 6000 uses 5000 ms, and
  // one at 0 is moved up to 5000 and uses 4000. One in the future or without a valid date falls
  // back to `now`: 10,000 − 1000 = 9000.
  expect([used(11_000, 6000), used(10_000, 0), used(10_000, 999_999), used(10_000, Number.NaN)]).toEqual([
    5000, 4000, 9000, 9000,
  ])
  const paused = suspendSubathon(timer, 11_000)
  expect(paused).toMatchObject({ mode: 'paused', recoveryRequired: true, cursor: 1 })
  // The very same object, which tells a caller that nothing changed.
  expect(suspendSubathon(paused, 12_000)).toBe(paused)
  expect(suspendSubathon(newTimer(), 0)).toEqual(newTimer())
})
