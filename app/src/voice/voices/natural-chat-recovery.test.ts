/*
 * Plays through the ways a second try can go, with fake timers in place of the real pause. Each
 * case scripts how often preparing fails and what the caller answers when asked whether speech is
 * still wanted.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { prepareNaturalChatWithRecovery } from './natural-chat-recovery.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  { case: 'the second try works', failures: 1, wanted: [true, true], tries: 2, outcome: 'sound' },
  { case: 'the second try fails too', failures: 2, wanted: [true, true], tries: 2, outcome: 'Failure 2' },
  { case: 'speech was stopped before', failures: 1, wanted: [false], tries: 1, outcome: 'Failure 1' },
  {
    case: 'speech is stopped in between',
    failures: 1,
    wanted: [true, false],
    tries: 1,
    outcome: 'Speech was cancelled.',
  },
])('when $case', async ({ failures, wanted, tries, outcome }) => {
  const prepare = vi.fn(async () => {
    // The running call is already counted, so the first try sees 1.
    const count = prepare.mock.calls.length
    if (count <= failures) throw new Error(`Failure ${count}`)
    return 'sound'
  })
  const onRetry = vi.fn()
  const answers = [...wanted]
  // Caught straight away, so that a rejection while the timers advance is handled and can be
  // compared as text.
  const result = prepareNaturalChatWithRecovery(prepare, () => answers.shift()!, onRetry).catch(
    ({ message }) => message,
  )
  await vi.advanceTimersByTimeAsync(300)
  expect(await result).toBe(outcome)
  expect(prepare).toHaveBeenCalledTimes(tries)
  // The retry is announced before the pause, so it counts even when speech is stopped during it.
  expect(onRetry).toHaveBeenCalledTimes(wanted[0] ? 1 : 0)
})
