/*
 * Drives the stage host with fake timers and a `draw` that records the scenes, to check the
 * countdown, the turns of the results and the end of the ticking. `Date.now` is faked too, so time
 * moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeRound } from '../arcade-round.ts'
import { type ArcadeScene, createArcadeStageHost } from './arcade-stage-host.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('the time to join counts every second, however long each answer was on its way', () => {
  const read = new Set<number>()
  const host = createArcadeStageHost({
    now: Date.now,
    blocked: () => false,
    draw: (scene) => void (scene?.kind === 'round' && read.add(scene.secondsLeft)),
  })
  const closesAt = Date.now() + 9400
  for (const late of [100, 1300, 700, 1900]) {
    host.update(normalizeRound({ status: 'open', closesAt, serverNow: Date.now() - late }), [])
    vi.advanceTimersByTime(2100)
  }
  // The first answer puts the clocks 100 ms apart and the slower ones don't change that, so 9,500
  // ms are left at first, read as 10. After four steps of 2,100 ms it is 1,100 ms, read as 2.
  expect([...read]).toEqual([10, 9, 8, 7, 6, 5, 4, 3, 2])
  host.stop()
})

test('results come before the round, give way to an alert, and an empty stage rests', () => {
  let scene: ArcadeScene
  let blocked = false
  const host = createArcadeStageHost({
    now: Date.now,
    blocked: () => blocked,
    draw: (next) => {
      scene = next
    },
  })
  const said = () => (scene?.kind === 'result' ? scene.result.id : scene?.secondsLeft)
  const results = ['one', 'two'].map((id) => ({ id, title: '', entrants: 2, placements: [] }))
  // This computer is an hour behind the service.
  const serverNow = Date.now() + 3_600_000
  const round = normalizeRound({ status: 'open', closesAt: serverNow + 45_000, serverNow })

  host.update(round, [])
  expect(said()).toBe(45)
  host.update(round, results)
  expect(said()).toBe('one')
  blocked = true
  vi.advanceTimersByTime(30_000)
  expect(said()).toBeUndefined()
  blocked = false
  vi.advanceTimersByTime(2000)
  // Time under the alert isn't counted: “one” still has 7 of its 9 seconds.
  expect(said()).toBe('one')
  vi.advanceTimersByTime(9000)
  expect(said()).toBe('two')
  vi.advanceTimersByTime(9000)
  // 50 seconds have passed of a round open for 45; it stays at 0 until 30 more are over.
  expect(said()).toBe(0)
  host.update(null, [])
  expect([said(), vi.getTimerCount()]).toEqual([undefined, 0])
})
