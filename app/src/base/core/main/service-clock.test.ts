/*
 * Checks `ServiceClock` with faked time, so that the bounds it draws from a header can be worked
 * out to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ServiceClock } from './service-clock.ts'

const NOW = Date.parse('2026-03-01T20:00:00.400Z')
beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

// A header names whole seconds, so 19:57:00 means between 180,400 and 179,400 ms behind. The clock
// moves no further than it must, to -179,400; at 20:00:00 its own time already fits.
test.each([
  ['Sun, 01 Mar 2026 20:00:00 GMT', 0],
  ['Sun, 01 Mar 2026 19:57:00 GMT', -179_400],
  ['Sun, 01 Mar 2026 20:00:03 GMT', 2600],
  ['Sun, 01 Mar 2026 19:59:57 GMT', -2400],
  ['Sun, 01 Mar 2026 21:00:00 GMT', 3_599_600],
  ['soon', 0],
  [undefined, 0],
])('a service that says %j is %i ms ahead', (date, ahead) => {
  const clock = new ServiceClock()
  clock.hear(date)
  expect([clock.now(), clock.here(NOW)]).toEqual([NOW + ahead, NOW - ahead])
})

test('a computer whose clock is set in the middle changes nothing, once the service has told its time', () => {
  const clock = new ServiceClock()
  expect(clock.told).toBe(false)
  clock.hear('Sun, 01 Mar 2026 20:00:00 GMT')
  vi.setSystemTime(NOW + 31 * 86_400_000)
  expect([clock.told, clock.now()]).toEqual([true, NOW])
  expect(clock.here(NOW)).toBe(NOW + 31 * 86_400_000)
})

test('an answer that was long on its way, or kept by something there, moves the time by nothing', () => {
  const clock = new ServiceClock()
  clock.hear('Sun, 01 Mar 2026 20:00:00 GMT')
  const askedAt = Date.now()
  vi.advanceTimersByTime(30_000)
  clock.hear('Sun, 01 Mar 2026 20:00:01 GMT', askedAt)
  // Leaves at most -2400 ms, below the known least of -400 but by less than 5000, so it is taken
  // for a kept copy and ignored.
  clock.hear('Sun, 01 Mar 2026 20:00:27 GMT')
  expect(clock.now()).toBe(NOW + 30_000)
})
