/*
 * Drives the countdown with clocks that move only when a test calls `pass`, so no real time goes
 * by. What the countdown reports lands in `said`, in order, and `due` holds the one step that is
 * scheduled.
 */
import { expect, test } from 'vitest'
import { BroadcastStreamCountdown } from './countdown.ts'

/** A countdown whose clocks the test turns. */
function countdown({ wall = true } = {}) {
  const time = { now: 5000, wall: 1_000_000, valid: true }
  const said: (number | string)[] = []
  let due: (() => void) | undefined
  const made = new BroadcastStreamCountdown({
    valid: () => time.valid,
    tick: (seconds) => said.push(seconds),
    complete: () => said.push('complete'),
    cancel: (heldUp) => said.push(heldUp ? 'held up' : 'cancel'),
    clock: {
      now: () => time.now,
      ...(wall && { wallNow: () => time.wall }),
      schedule: (run) => {
        due = run
        return 1
      },
      cancel: () => {
        due = undefined
      },
    },
  })
  function pass(ms: number, wallMs = ms): void {
    time.now += ms
    time.wall += wallMs
    const run = due
    // Cleared before the run, because the run itself may schedule the next step into `due`.
    due = undefined
    run?.()
  }
  return { made, said, time, pass }
}

test('ten seconds are counted one by one before anything starts', () => {
  const { made, said, pass } = countdown()
  expect(made.start()).toBe(true)
  expect(made.start()).toBe(false)
  // 49 steps of 200 ms are 9.8 seconds; the 0.2 left round up to 1, so 0 comes only with the
  // fiftieth.
  for (let tick = 0; tick < 49; tick += 1) pass(200)
  expect(said).toEqual([10, 9, 8, 7, 6, 5, 4, 3, 2, 1])
  pass(200)
  expect(said.slice(-2)).toEqual([0, 'complete'])
  expect(made.active).toBe(false)
  expect(made.cancel()).toBe(false)
})

test.each([
  ['a held-up page', 751, 751],
  ['a computer that slept', 200, 60_000],
  ['a clock that was put back', 200, -1],
  ['a clock that runs backwards', -1, 200],
])('%s cancels instead of catching up', (_, ms, wallMs) => {
  const { made, said, pass } = countdown()
  made.start()
  // Exactly the longest step allowed, so the countdown goes on; 9.25 seconds left still round up
  // to 10, and no new tick is told.
  pass(750)
  expect(made.active).toBe(true)
  pass(ms, wallMs)
  pass(20_000)
  expect(said).toEqual([10, 'held up'])
})

test('what no longer stands is cancelled within a tick, and can be started anew', () => {
  const { made, said, time, pass } = countdown({ wall: false })
  made.start()
  time.valid = false
  pass(200)
  expect(said).toEqual([10, 'cancel'])
  expect(made.start()).toBe(false)
  time.valid = true
  time.now = Number.NaN
  expect(made.start()).toBe(false)
  // Earlier than the first run's times, which is fine: a new run measures from its own start.
  time.now = 0
  expect(made.start()).toBe(true)
  expect(made.cancel()).toBe(true)
  pass(200)
  expect(said).toEqual([10, 'cancel', 10, 'cancel'])
})
