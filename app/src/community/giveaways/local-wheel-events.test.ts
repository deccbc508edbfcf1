/*
 * Checks what `LocalWheelEventBuffer` gives to pages that read it with cursors of their own: the
 * same draw for each, a replay for one that loads late, and nothing that is hidden or over. The
 * tests before the last pass `now` themselves, so that limits are hit to the millisecond; the last
 * one runs on a faked clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { giveawayRevealStyles } from './giveaway-reveal.ts'
import { LocalWheelEventBuffer, type WheelPublication } from './local-wheel-events.ts'
import { wheelSliceUnderPointer } from './wheel-geometry.ts'

const draw = (more: Partial<WheelPublication> = {}): WheelPublication => ({
  entrants: ['Ada', 'Bo'],
  winner: 'Ada',
  now: 1000,
  ...more,
})
const ids = (buffer: LocalWheelEventBuffer, after: unknown, now: number) =>
  buffer.read(after, now).events.map(({ id }) => id)

test('every page gets the same draw, and once', () => {
  const buffer = new LocalWheelEventBuffer()
  const event = buffer.publish(draw())
  expect(buffer.read(0, 1100)).toEqual(buffer.read(0, 1100))
  expect(buffer.read(0, 1100)).toEqual({ events: [event], nextAfter: 1, hiddenThrough: 0 })
  expect(ids(buffer, 1, 1100)).toEqual([])
  // What isn't a positive safe integer counts as cursor 0, that of a page that has just loaded, so
  // the running draw comes again.
  for (const cursor of [-1, 0.5, 'x', undefined, 2 ** 60]) expect(ids(buffer, cursor, 1100)).toEqual([1])
  expect(event.entrants[wheelSliceUnderPointer(2, event.targetRotationDegrees)]).toBe('Ada')
})

const claim = {
  claimOpensAt: new Date(7000).toISOString(),
  claimDeadline: new Date(307_000).toISOString(),
  winner: 'Ada',
}
const crowd = Array.from({ length: 50 }, (_, index) => `Viewer ${index}`)
// `last` is the final millisecond at which a new page still gets the draw, made at 1000. The plain
// spin replays for 15,000 ms. The claim ends at 307,000 and shows for 6,000 more. The elimination
// takes 48 × 10 + 30 + 4 = 514 seconds, so with the same ending it is over at 521,000.
test.each<[string, Partial<WheelPublication>, last: number]>([
  ['a spin that has just begun', {}, 16_000],
  ['a claim that is still open', { revealStyle: 'vault', claim }, 312_999],
  [
    'an elimination that still runs',
    { revealStyle: 'standing', entrants: crowd, winner: crowd[7]!, spinSeconds: 10 },
    520_999,
  ],
])('a page that loads late gets %s', (_, more, last) => {
  const buffer = new LocalWheelEventBuffer()
  expect(buffer.publish(draw(more))).not.toHaveProperty('claim')
  expect(ids(buffer, 0, last)).toEqual([1])
  expect(ids(buffer, 0, last + 1)).toEqual([])
})

test('how a winner is shown changes neither who won nor who took part', () => {
  const buffer = new LocalWheelEventBuffer()
  const shown = giveawayRevealStyles.map((revealStyle) => buffer.publish(draw({ revealStyle, spinSeconds: 10 })))
  expect(shown.map(({ winner, entrants }) => [winner, ...entrants].join())).toEqual(Array(6).fill('Ada,Ada,Bo'))
  expect(shown.map(({ spinDurationSeconds }) => spinDurationSeconds)).toEqual([10, 10, 10, 10, 34, 34])
  expect(shown.map(({ standingSpinSeconds }) => standingSpinSeconds).slice(3)).toEqual([undefined, 10, 1.5])
  // A winner who isn't among the entrants fails before a number is given out, so the counter stays
  // at 6.
  expect(() => buffer.publish(draw({ winner: 'Cy' }))).toThrow('The winner must be on the wheel.')
  expect(buffer.read(0, 1000).nextAfter).toBe(6)
})

test('what was hidden stays off the stream, also when the next giveaway shows', () => {
  const buffer = new LocalWheelEventBuffer()
  buffer.publish(draw())
  buffer.publish(draw())
  expect(buffer.hide()).toEqual({ hiddenThrough: 2 })
  expect(buffer.isHidden()).toBe(true)
  // `show` only lifts the flag. `hiddenThrough` stays at 2, so draws from number 3 on come
  // through.
  buffer.show()
  expect(buffer.isHidden()).toBe(false)
  expect([ids(buffer, 0, 1000), ids(buffer, 1, 1000)]).toEqual([[], []])
  buffer.publish(draw())
  expect([ids(buffer, 0, 1000), ids(buffer, 2, 1000)]).toEqual([[3], [3]])
})

test('old draws are dropped', () => {
  const buffer = new LocalWheelEventBuffer()
  for (let index = 0; index < 51; index += 1) buffer.publish(draw())
  expect(ids(buffer, 1, 1000)).toHaveLength(50)
  // The draws are now 340,001 ms old, one more than they are kept. A cursor above 0 skips the
  // replay window, so it is the dropping alone that empties this list.
  expect(ids(buffer, 1, 341_001)).toEqual([])
})

test('a draw that is over stays over when the computer sets its clock back', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const buffer = new LocalWheelEventBuffer()
  const draw = buffer.publish({ entrants: ['Ada', 'Bo'], winner: 'Ada' })
  // By the clock set back ten minutes, the draw would still seem current a minute later. Its age
  // is taken from the steady clock instead, so it leaves after 6 seconds of spin and 6 of ending.
  vi.setSystemTime(Date.now() - 600_000)
  expect(buffer.shown()).toBe(draw)
  expect(buffer.leavesAt(draw)).toBe(Date.now() + 12_000)
  vi.advanceTimersByTime(60_000)
  expect(buffer.shown()).toBeUndefined()
  expect(buffer.read(0).events).toEqual([])
})
