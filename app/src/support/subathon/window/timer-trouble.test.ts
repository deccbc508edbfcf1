/*
 * Checks which trouble the creator is told of for a given timer state, and what its button then
 * asks for. The helper lays a partial state over a new timer and hands `timerTrouble` a desk whose
 * `press` merely records the deed. Nothing is sent anywhere, so a test reads the outcome from the
 * returned trouble and that record.
 */
import { expect, test } from 'vitest'
import { newTimer, type SubathonState } from '../subathon-timer.ts'
import { TimerClock } from '../timer-display.ts'
import type { TimerDeed, TimerDesk } from './timer-desk.ts'
import { timerTrouble, withUsualTimes } from './timer-trouble.ts'

/**
 * The first row needs a new timer's settings to add nothing: with a rule or the values switched
 * on, it would get no offer of the usual times.
 */
const usual = newTimer()
const counting = { ...usual, settings: withUsualTimes(usual.settings) }
const byValue = { ...usual.settings, values: { ...usual.settings.values, enabled: true } }

function troubleOf(state: Partial<SubathonState>, { moduleEnabled = true, isThere = true, missedMs = 0 } = {}) {
  const asked: TimerDeed[] = []
  // The cast hides that `display` and `creatorId` are left out. Whatever else `timerTrouble` comes
  // to read must be added here.
  const snapshot = { moduleEnabled, missedMs, state: { ...usual, ...state } } as TimerDesk['snapshot']
  const press = async (deed: TimerDeed) => void asked.push(deed)
  const unseen = () => (isThere ? undefined : { sentence: 'Not yet.', action: 'Put it on stream', mend: () => '' })
  return { asked, trouble: timerTrouble({ snapshot, clock: new TimerClock(), press }, unseen) }
}

test.each([
  ['a timer that nothing makes longer', { mode: 'running' }, 'Use the usual times'],
  ['one that the app has paused', { ...counting, mode: 'paused', recoveryRequired: true }, 'Resume the timer'],
  ['one that support makes longer', { ...counting, mode: 'running' }, undefined],
  ['one that counts support by its value', { mode: 'running', settings: byValue }, undefined],
  ['one that the creator has paused', { ...counting, mode: 'paused' }, undefined],
  ['one that has not begun', {}, undefined],
] as const)('of %s, the creator is told what is to be told', (_, state, action) => {
  expect(troubleOf(state).trouble?.action).toBe(action)
  expect(troubleOf(state, { moduleEnabled: false }).trouble).toBeUndefined()
})

test('a creator whose app was gone hears how much support added no time', () => {
  const paused = { ...counting, mode: 'paused', recoveryRequired: true } as const
  // 90,000 ms are 1 minute and 30 seconds. Without missed time the second sentence is empty and
  // dropped.
  expect(troubleOf(paused, { missedMs: 90_000 }).trouble?.sentence).toContain('would have added 00:01:30.')
  expect(troubleOf(paused).trouble?.sentence).not.toContain('added 00')
})

// Support must add time in these rows, or that trouble would come first. A separate source or a
// hidden timer isn't for the projects, so `unseen` is not even asked.
test.each([
  ['in a project that has no place for it', usual.output, 'Put it on stream'],
  ['in a browser source of its own', { ...usual.output, source: 'separate' }, undefined],
  ['nowhere', { ...usual.output, visible: false }, undefined],
] as const)('of a timer that viewers are to see %s, the creator is told what is to be told', (_, output, action) => {
  const { trouble } = troubleOf({ ...counting, mode: 'running', output }, { isThere: false })
  expect(trouble?.action).toBe(action)
})

test('the usual times let every kind of support add time that can come', async () => {
  const { trouble, asked } = troubleOf({ mode: 'running' })
  await trouble!.mend()
  expect(asked).toEqual([{ action: 'settings', settings: counting.settings }])
  const twitch = counting.settings.rules.filter(({ platform }) => platform === 'twitch')
  expect(twitch.every(({ enabled }) => enabled)).toBe(true)
})
