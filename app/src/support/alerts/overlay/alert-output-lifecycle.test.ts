/*
 * Runs the lifecycle of a card on a fake clock, to pin when `finish` is called and whether the
 * time limit or the end of the media caused it. Timers must be faked before a card is created, as
 * creating it already starts two of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AlertOutputLifecycle, createAlertOutputLifecycle } from './alert-output-lifecycle.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const nothing = () => {}
const bothEnd = (card: AlertOutputLifecycle) => {
  card.videoEnded()
  card.audioEnded()
}

// Each row ends with what the media do, when they do it, and the expected `[atLimit, end]`. With
// sound the limit is the length plus 5 seconds, so 6000 becomes 11,000. A message of 50 letters
// holds its card for 2000 + 50 × 60 = 5000, but 500 letters are capped at the length, 6000.
test.each([
  ['a card of words lasts its length', { durationSeconds: 15 }, nothing, 0, [true, 15_000]],
  ['a card without a length lasts six seconds', {}, nothing, 0, [true, 6000]],
  ['a video alone is cut at the card’s length', { video: true }, nothing, 0, [true, 6000]],
  ['a sound that never ends may have started late', { durationSeconds: 60, audio: true }, nothing, 0, [true, 65_000]],
  [
    'a card goes with the last of its media',
    { durationSeconds: 60, video: true, audio: true },
    bothEnd,
    15_000,
    [false, 15_000],
  ],
  ['one of two media is not enough', { video: true, audio: true }, (card) => card.audioEnded(), 3000, [true, 11_000]],
  ['a broken sound doesn’t shorten its card', { audio: true }, (card) => card.audioFailed(), 750, [true, 6000]],
  [
    'a sound that fails late ends its card',
    { durationSeconds: 3, audio: true },
    (card) => card.audioFailed(),
    5000,
    [true, 5000],
  ],
  ['a very short sound doesn’t make the card flash', { audio: true }, (card) => card.audioEnded(), 300, [false, 2000]],
  [
    'a message stays until it can have been read',
    { audio: true, message: 'x'.repeat(50) },
    (card) => card.audioEnded(),
    300,
    [false, 5000],
  ],
  [
    'a long message stays for the card’s length',
    { audio: true, message: 'x'.repeat(500) },
    (card) => card.audioEnded(),
    300,
    [false, 6000],
  ],
] satisfies [string, object, (card: AlertOutputLifecycle) => void, number, [boolean, number]][])(
  '%s',
  (_, {
    video = false,
    audio = false,
    durationSeconds,
    message,
  }: { video?: boolean; audio?: boolean; durationSeconds?: number; message?: string }, media, at, [atLimit, end]) => {
    const finish = vi.fn()
    const card = createAlertOutputLifecycle({ durationSeconds, video, audio, message, finish })
    setTimeout(media, at, card)
    vi.advanceTimersByTime(end - 1)
    // One millisecond before the expected end the card must still be there.
    expect(finish).not.toHaveBeenCalled()
    vi.advanceTimersByTime(100_000)
    // Exactly one call, although the clock ran far past every limit.
    expect(finish.mock.calls).toEqual([[atLimit]])
    // Ending clears both timers, so none is left to fire into a later card.
    expect(vi.getTimerCount()).toBe(0)
  },
)

test('nothing follows once a card was stopped', () => {
  const finish = vi.fn()
  const card = createAlertOutputLifecycle({ video: true, audio: true, finish })
  card.stop()
  bothEnd(card)
  // Longer than the longest possible limit, 60 seconds and 5 more for a sound.
  vi.advanceTimersByTime(70_000)
  expect(finish).not.toHaveBeenCalled()
})
