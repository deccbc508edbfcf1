/*
 * Checks which waiting draw `DrawQueue` gives out next and when the draw on screen must make way.
 * Ages are in seconds before a fixed `NOW`; with a spin of 6 seconds, a draw older than that has a
 * known winner.
 */
import { expect, test } from 'vitest'
import type { LocalWheelEvent } from '../wheel-event.ts'
import { DrawQueue } from './draw-queue.ts'

const NOW = Date.parse('2026-11-01T20:00:00Z')
const draw = (id: number, secondsAgo: number, more: Partial<LocalWheelEvent> = {}) =>
  ({
    id,
    winner: `Winner ${id}`,
    createdAt: NOW - secondsAgo * 1000,
    spinDurationSeconds: 6,
    ...more,
  }) as LocalWheelEvent
const free = (id: number, secondsAgo: number) => draw(id, secondsAgo, { publicFreeEntry: true })

function queueOf(...draws: LocalWheelEvent[]): DrawQueue {
  const queue = new DrawQueue()
  queue.add(draws)
  return queue
}

// At 40 seconds, the free entry's winner is known, so its `createdAt` becomes `NOW` and the reveal
// plays from the start. At 301 seconds it is past the 300 it may wait, and is dropped.
test('a free entry waits until the winner on screen has claimed, and is then shown whole', () => {
  const queue = queueOf(free(2, 40))
  expect(queue.isWaitingFor(draw(1, 50), 'claim')).toBe(false)
  expect(queue.isWaitingFor(draw(1, 50), 'ended')).toBe(true)
  expect(queue.next(NOW)).toMatchObject({ id: 2, createdAt: NOW })
  expect(queueOf(free(2, 301)).next(NOW)).toBeUndefined()
})

test('who has to claim waits for nobody who has won already, nor for an elimination', () => {
  const queue = queueOf(free(2, 1), draw(3, 1))
  expect(queue.isWaitingFor(draw(1, 2), 'revealing')).toBe(false)
  expect(queue.isWaitingFor(draw(1, 9), 'claim')).toBe(true)
  expect(queue.isWaitingFor(draw(1, 9, { revealStyle: 'standing' }), 'revealing')).toBe(true)
  // Draw 3 has to be claimed and so goes before free entry 2, though its id is higher; taking it
  // leaves free entries in the queue.
  expect([queue.next(NOW)?.id, queue.next(NOW)?.id, queue.next(NOW)]).toEqual([3, 2, undefined])
})

test('a page that loads late shows the last of several winners, and then those who are still to be found', () => {
  const queue = queueOf(draw(1, 100), draw(2, 50), draw(3, 1))
  // Draw 3 is still spinning after 1 second, so it is taken first, and 1 and 2 go with it for
  // their lower ids.
  expect([queue.next(NOW)?.id, queue.next(NOW)]).toEqual([3, undefined])
  expect(queueOf(draw(1, 100), draw(2, 50)).next(NOW)?.id).toBe(2)
})
