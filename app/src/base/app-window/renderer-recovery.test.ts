/*
 * Drives `createRendererRecovery` on a fake clock, so that minutes pass in no time. `watched`
 * writes each reload, restart and give-up into one list in the order in which they come, and the
 * tests compare that list. Each test builds its own recovery, so no failure counts towards another
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRendererRecovery } from './renderer-recovery.ts'

const MINUTE = 60_000

// Must run before `watched`, which hands over `Date.now` and `setTimeout` as they are at that
// moment.
beforeEach(() => vi.useFakeTimers({ now: 0 }))
afterEach(() => vi.useRealTimers())

function watched() {
  const done: string[] = []
  const recovery = createRendererRecovery({
    now: Date.now,
    reload: (reason) => done.push(`reload: ${reason}`),
    restartUnresponsive: () => done.push('restart'),
    giveUp: () => done.push('give up'),
    setTimer: setTimeout,
    clearTimer: (timer) => clearTimeout(timer as NodeJS.Timeout),
  })
  return { done, recovery }
}

test('reloads a crashed page, but not one that ended by itself', () => {
  const { done, recovery } = watched()
  recovery.crashed('clean-exit')
  recovery.crashed('crashed')
  expect(done).toEqual(['reload: crashed'])
})

test('restarts a page once that hangs for half a minute', () => {
  const { done, recovery } = watched()
  recovery.unresponsive()
  // One millisecond short of the default 30,000, so `responsive` still finds the timer running and
  // clears it.
  vi.advanceTimersByTime(29_999)
  recovery.responsive()
  vi.advanceTimersByTime(MINUTE)
  expect(done).toEqual([])

  recovery.unresponsive()
  vi.advanceTimersByTime(20_000)
  recovery.unresponsive()
  // The second report at 20 seconds doesn't begin the wait anew, since a timer is already running:
  // 20 + 10 makes the 30 seconds since the first report.
  vi.advanceTimersByTime(10_000)
  expect(done).toEqual(['restart'])
  vi.advanceTimersByTime(MINUTE)
  expect(done).toEqual(['restart'])
})

test('gives up for good at the fourth failure in ten minutes', () => {
  const { done, recovery } = watched()
  for (let failure = 0; failure < 5; failure += 1) recovery.crashed('crashed')
  recovery.unresponsive()
  // By now the three reloads have left the ten-minute window, so only the lasting stop keeps the
  // next crash from reloading the page.
  vi.advanceTimersByTime(20 * MINUTE)
  recovery.crashed('crashed')
  expect(done).toEqual(['reload: crashed', 'reload: crashed', 'reload: crashed', 'give up'])
})

test('goes on when the failures are far apart', () => {
  const { done, recovery } = watched()
  // Crashes come at 0, 4, 8 and 12 minutes. At 12 the first is out of the window, which leaves
  // two, below the limit of three.
  for (let failure = 0; failure < 4; failure += 1) {
    recovery.crashed('crashed')
    vi.advanceTimersByTime(4 * MINUTE)
  }
  expect(done).toHaveLength(4)
  // The clock stands at 16 minutes, so only the crashes at 8 and 12 still count.
  expect(recovery.recoveryCount).toBe(2)
})

test('leaves a closed window alone', () => {
  const { done, recovery } = watched()
  recovery.unresponsive()
  recovery.dispose()
  recovery.crashed('killed')
  vi.advanceTimersByTime(MINUTE)
  expect(done).toEqual([])
})
