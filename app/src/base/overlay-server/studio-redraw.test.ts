/*
 * Feeds answers to `due` at chosen moments and notes which of them ask for a drawing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStudioRedraw } from './studio-redraw.ts'

beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => vi.useRealTimers())

test('draws on a change, every two seconds, and when a sponsor turn ends', () => {
  const redraw = createStudioRedraw()
  const drawn: number[] = []
  const answer = (at: number, body: string, turnEnd?: number) => {
    vi.advanceTimersByTime(1_000_000 + at - Date.now())
    if (redraw.due(body, turnEnd && 1_000_000 + turnEnd)) drawn.push(at)
  }
  for (const at of [0, 750, 1500, 2250, 3000]) answer(at, 'same')
  answer(3100, 'changed')
  answer(3200, 'changed', 3500)
  answer(3500, 'changed', 3500)
  // 2250 is the first answer at least 2000 after 0, 3100 brings a new body, and at 3500 the turn
  // is over.
  expect(drawn).toEqual([0, 2250, 3100, 3500])
  expect(performance.now() - redraw.studioStateAnsweredAt).toBe(0)

  // The two seconds are measured by `performance.now()`, so a clock set back doesn't delay the
  // redraw.
  vi.setSystemTime(0)
  vi.advanceTimersByTime(2000)
  expect(redraw.due('changed')).toBe(true)
})
