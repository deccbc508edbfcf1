/*
 * Takes the reports through a minute of skipped chat, a sound that breaks off and the recovery,
 * and reads the status line after each step. The fake timers matter because the note goes away by
 * a timeout.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStatusLine } from '../../../base/page-tools/window/index.ts'
import { createSpeechOutput } from './dispatcher/speech-output.ts'
import { createSpeechReports } from './speech-reports.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('what a busy chat leaves out is said calmly, never in place of trouble, and not for ever', () => {
  const timing = createStatusLine()
  const reports = createSpeechReports({
    timing,
    output: createSpeechOutput(),
    trouble: { heard() {}, sentence: '' },
    testEngine: () => false,
    attention: { addLiveAttention() {}, resolveAttentionWhere() {} },
    sayInHeader() {},
    sayOfVoice() {},
    changed() {},
  })
  const item = { text: 'Hello.', profile: {} }
  const line = () => timing.root.textContent
  const leaveOut = () => {
    reports.skipped(3)
    reports.leftOut('Welcomes were skipped.')
  }
  leaveOut()
  const note = line()
  expect(note).toMatch(/skipped/)
  // Each round renews the note after 1 second, so its 15-second timeout is set back sixty times
  // and never fires. The spoken item doesn't clear the note, and the sentence about welcomes
  // doesn't replace it.
  for (let second = 0; second < 60; second += 1) {
    vi.advanceTimersByTime(1000)
    reports.ended(item, { how: 'spoken' })
    leaveOut()
    expect(line()).toBe(note)
  }
  reports.ended(item, { how: 'interrupted', error: new Error('The sound broke off.') })
  leaveOut()
  expect(line()).toBe('The sound broke off.')
  reports.ended(item, { how: 'spoken' })
  expect(line()).toBe('')
  leaveOut()
  vi.advanceTimersByTime(15_000)
  expect(line()).toBe('')
})
