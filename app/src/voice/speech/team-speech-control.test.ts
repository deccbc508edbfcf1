/*
 * Checks how skips and pauses from moderators are applied when answers repeat, come late or belong
 * to another creator. Time stands still except where a test advances it, so moments can be
 * compared exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTeamSpeechControl } from './team-speech-control.ts'

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

function control() {
  const skip = vi.fn()
  const changed = vi.fn()
  // The service's clock and the local one are treated as equal, so the moments in the tests need
  // no conversion.
  return { ...createTeamSpeechControl({ skip, changed, here: (moment) => moment }), skip, changed }
}

test('each rise of the counter skips once, in whatever order the answers arrive', () => {
  const { apply, skip, reset } = control()
  // 7 is only the starting point. The first 8 skips, 3 is older and ignored, the next 8 is already
  // known, and 9 skips again: two in all.
  for (const speechSkip of [7, 7, 8, 8, 3, 8, 9]) apply({ speechSkip }, 'ada')
  expect(skip).toHaveBeenCalledTimes(2)
  apply({ speechSkip: 20 }, 'ben')
  reset()
  // After the reset, 21 is once more a first count. Without it, the rise from 20 would skip.
  apply({ speechSkip: 21 }, 'ben')
  expect(skip).toHaveBeenCalledTimes(2)
})

test('a first skip counts, and what is no counter doesn’t', () => {
  const { apply, skip } = control()
  apply({ speechSkip: 0 }, 'ada')
  for (const value of [null, 'x', { speechSkip: -1 }, { speechSkip: 1.5 }, { speechSkip: '9' }]) apply(value, 'ada')
  apply({ speechSkip: 9 }, '')
  expect(skip).not.toHaveBeenCalled()
  // However far the counter jumps, here from 0, it is one skip.
  apply({ speechSkip: 1_790_000_000_000 }, 'ada')
  expect(skip).toHaveBeenCalledOnce()
})

test('an older answer never undoes a newer pause or resume', () => {
  const { apply, pausedUntil } = control()
  const until = Date.now() + 60_000
  const after = (speechPausedUntil: number, version: number) => {
    apply({ speechPausedUntil, version }, 'ada')
    return pausedUntil('ada')
  }
  // Version 30 pauses, 20 is too old to end it, 40 ends it, and the late 30 can't bring it back.
  expect([after(until, 30), after(0, 20), after(0, 40), after(until, 30)]).toEqual([until, until, 0, 0])
})

test('a pause belongs to one creator, is bounded and ends by itself', () => {
  const { apply, pausedUntil, changed, reset } = control()
  apply({ speechPausedUntil: Date.now() + 864_000_000 }, 'ada')
  expect(pausedUntil('ada')).toBe(Date.now() + 360_000)
  expect([pausedUntil('ben'), pausedUntil('')]).toEqual([0, 0])
  expect(changed).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(360_000)
  expect(pausedUntil('ada')).toBe(0)
  reset()
  // The pause ran out without a call to `changed`. Its end is still stored, so the reset reports
  // it, as the second call.
  expect(changed).toHaveBeenCalledTimes(2)
})
