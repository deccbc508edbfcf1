/*
 * Checks what createChatSteps draws 100 ms after a second list arrived, and again once the step of
 * 1000 ms is over. In between, removed lines must already be gone while new ones still wait. Fake
 * timers move the clock, so the first list draws at once and the second falls into the pause that
 * it opened.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { createChatSteps } from './chat-steps.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const lines = (...ids: number[]) =>
  ids.map((id): ChatWidgetLine => ({ id: String(id), platform: 'twitch', authorName: 'Ada', message: 'Hi' }))
const joined = (id: string): ChatWidgetLine => ({
  id,
  platform: 'tiktok',
  authorName: 'Ben',
  message: '[QIV_VIEWER_JOIN]',
})
const from = (first: number) => lines(...Array.from({ length: 12 }, (_, place) => first + place))

/** Shows one list after another, 100 ms apart, and answers what stands on screen. */
function shownAfter(...lists: ChatWidgetLine[][]) {
  const draw = vi.fn((_: readonly ChatWidgetLine[]) => {})
  const show = createChatSteps(draw)
  for (const list of lists) {
    show(list)
    vi.advanceTimersByTime(100)
  }
  // Answers a function, not a list, so that a test can move the clock on and look again at the
  // same screen.
  return () => draw.mock.lastCall?.[0]
}

test.each<[string, ChatWidgetLine[], ChatWidgetLine[], ChatWidgetLine[]]>([
  ['new lines wait for the next step', lines(1, 2), lines(1, 2, 3), lines(1, 2)],
  ['a line that was taken away is gone at once', lines(1, 2, 3), lines(1, 3, 4), lines(1, 3)],
  ['so is the oldest one', lines(1, 2), lines(2), lines(2)],
  ['and all of them', lines(1, 2), [], []],
  ['lines that a busy chat left behind stay until then', from(1), from(5), from(1)],
  ['even when it left all of them', from(1), from(50), from(1)],
  [
    'so does who arrived before another',
    [...lines(1), joined('a')],
    [...lines(1), joined('b')],
    [...lines(1), joined('a')],
  ],
  [
    'but not what was taken out from among them',
    from(1),
    [...from(5).filter(({ id }) => id !== '8'), ...lines(17)],
    from(1).filter(({ id }) => id !== '8'),
  ],
])('%s', (_, first, next, expected) => {
  const shown = shownAfter(first, next)
  expect(shown()).toEqual(expected)
  // The step was due 1000 ms after the first list, and 200 ms of that have passed.
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(next)
})

test('new lines come also once the computer has set its clock back', () => {
  const shown = shownAfter(lines(1))
  vi.setSystemTime(Date.now() - 3_600_000)
  const next = shownAfter(lines(1), lines(1, 2))
  vi.advanceTimersByTime(1000)
  expect([shown(), next()]).toEqual([lines(1), lines(1, 2)])
})
