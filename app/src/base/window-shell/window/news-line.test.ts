/*
 * Runs the news line on a faked clock to check when a sentence disappears and which of two
 * sentences wins. Date.now and the timers advance together, so the limits can be tested exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NewsLine } from './news-line.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('news stand for half a minute after they were said, also in a window that was loaded anew', () => {
  const line = new NewsLine()
  const shown = () => line.root.textContent
  line.take('Connect this computer.', 0)
  // A whole hour passes, yet a sentence with time 0 stays, as it gets no timer.
  vi.advanceTimersByTime(3_600_000)
  expect(shown()).toBe('Connect this computer.')
  const saidAt = Date.now()
  line.take('Support is counted again.', saidAt)
  vi.advanceTimersByTime(20_000)
  const anew = new NewsLine()
  anew.take('Support is counted again.', saidAt)
  expect([shown(), anew.root.textContent]).toEqual(Array(2).fill('Support is counted again.'))
  // The second line took the news 20 seconds late and had 10 left, so both go blank together.
  vi.advanceTimersByTime(10_000)
  expect([shown(), anew.root.textContent]).toEqual(['', ''])
  anew.take('Support is counted again.', saidAt)
  // This sentence is new to the line, but its half minute is already over.
  anew.take('Signed in.', saidAt)
  expect(anew.root.textContent).toBe('')
})

test('what the window says itself stays while snapshots repeat older news', () => {
  const line = new NewsLine()
  line.take('Older.', Date.now())
  line.say('Newer.')
  line.take('Older.', Date.now())
  expect(line.root.textContent).toBe('Newer.')
  vi.advanceTimersByTime(30_000)
  expect(line.root.textContent).toBe('')
})
