/*
 * Plays an evening of growing totals against the spoken goal progress, on fake timers so that
 * waiting costs no time. Each test builds its own evening, feeds it statuses, moves the clock and
 * looks at what was announced. It also asks `canSpeak` of the announced lines, since a sentence
 * may be handed over and still go stale before it is heard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createGoalProgressSpeech } from './goal-progress-speech.ts'
import { newSubscriptionGoal, type SubscriptionGoal } from './subscription-goal.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function createEvening() {
  // Tests change this object in place, and `eligible` reads it at each call, so a change also
  // reaches lines that are already waiting.
  const state = { allowed: true, revision: 3 }
  const heard: { text: string; canSpeak: () => boolean }[] = []
  const speech = createGoalProgressSpeech({
    eligible: (creatorId, revision) => state.allowed && creatorId === 'ada' && revision === state.revision,
    announce: (text, canSpeak) => void heard.push({ text, canSpeak }),
  })
  const goal = { ...newSubscriptionGoal(), collecting: true, revision: 3, target: 10, label: 'Creator packs' }
  // `from` is the total before the growth, and `age` sets how many milliseconds ago it happened.
  function grow(from: number, fields: Partial<SubscriptionGoal>, age = 0): void {
    const automaticProgress = { from, at: Date.now() - age }
    const status = {
      creatorId: 'ada',
      moduleEnabled: true,
      standing: 'counting' as const,
      health: '',
      automaticProgress,
    }
    speech.receive({ ...status, state: { ...goal, ...fields } })
  }
  const numbers = () => heard.map(({ text }) => text.match(/at (.+) sub equivalents/)![1])
  return { state, heard, speech, grow, numbers }
}

test('a burst of support is one sentence, cut to hundredths and never repeated', () => {
  const { grow, heard, numbers } = createEvening()
  // The second 8 has the same revision, progress and target as the first, so it is dropped; the
  // first 8 replaces the waiting 7.
  for (const total of [7, 8, 8]) grow(total - 1, { total })
  vi.advanceTimersByTime(5000)
  expect(heard[0]!.text).toBe(
    'Thank you for the support! We are now at 8 out of 10 sub equivalents toward Creator packs.',
  )
  grow(7, { total: 8 })
  // 8.9999 is cut to 8.99, not rounded to 9. It waits the full 10 seconds since the last sentence,
  // hence nothing new after 9.
  grow(8, { total: 8, equivalentFraction: { numerator: '9999', denominator: '10000' } })
  vi.advanceTimersByTime(9000)
  expect(numbers()).toEqual(['8 out of 10'])
  vi.advanceTimersByTime(1000)
  expect(numbers()).toEqual(['8 out of 10', '8.99 out of 10'])
  // The newer progress took the first line out of force, though it had been announced.
  expect(heard.map(({ canSpeak }) => canSpeak())).toEqual([false, true])
})

test.each<[string, (evening: ReturnType<typeof createEvening>) => void]>([
  ['speech was paused', ({ state }) => Object.assign(state, { allowed: false })],
  ['the goal has other settings now', ({ state }) => Object.assign(state, { revision: 4 })],
  ['it was taken back', ({ speech }) => speech.cancel()],
])('nothing is said once %s', (_, happen) => {
  // Here it happens while the line still waits, so it is never announced; below it happens after
  // the announcement, and only `canSpeak` can hold the line back.
  const before = createEvening()
  before.grow(6, { total: 7 })
  happen(before)
  vi.advanceTimersByTime(20_000)
  expect(before.heard).toEqual([])

  const after = createEvening()
  after.grow(6, { total: 7 })
  vi.advanceTimersByTime(5000)
  happen(after)
  expect(after.heard[0]!.canSpeak()).toBe(false)
})

test('old news and no news stay unsaid', () => {
  const { grow, heard } = createEvening()
  // 16 seconds is past the 15 for which news lives. The next status is fresh, but its total is no
  // higher than where it began.
  grow(6, { total: 7 }, 16_000)
  grow(7, { total: 7 })
  vi.advanceTimersByTime(20_000)
  expect(heard).toEqual([])
})
