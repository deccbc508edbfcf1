/*
 * Drives the feed by calling `read` directly, with `fetch` replaced and the clock faked, and
 * watches which of its takers are called. A failed read both rejects and, under some conditions,
 * reports the loss.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Stage } from './stage.ts'
import { createStudioStateFeed } from './studio-state-feed.ts'

const stage = { format: 'portrait', preview: false } as Stage
const answer = vi.fn(async (_address: string) => new Response('{"config":{"theme":"neon"},"chat":[1]}'))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', answer)
})
afterEach(() => {
  answer.mockReset()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('hands on what changed, and says when nobody answers any more', async () => {
  const changed = vi.fn()
  const heard = vi.fn()
  const lost = vi.fn()
  const feed = createStudioStateFeed('brb', stage, ['chat'], { changed, heard, lost })
  await feed.read()
  // The same body a second time is dropped before it is parsed, so neither `changed` nor `heard`
  // is called again.
  await feed.read()
  expect(answer.mock.lastCall?.[0]).toBe('/studio-state?project=brb&format=portrait&live=chat')
  expect(changed).toHaveBeenCalledOnce()
  expect(changed).toHaveBeenCalledWith(expect.objectContaining({ theme: 'neon' }))
  expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ chat: [1] }))

  answer.mockRejectedValue(new Error('The app has gone.'))
  // The silence counts from the last answer: 9000 ms is still within the 10,000 that `LOST_AFTER`
  // allows, while the 2000 that follow make it 11,000.
  vi.advanceTimersByTime(9000)
  await expect(feed.read()).rejects.toThrow()
  expect(lost).not.toHaveBeenCalled()
  vi.advanceTimersByTime(2000)
  await expect(feed.read()).rejects.toThrow()
  expect(lost).toHaveBeenCalledOnce()
})

// A 403 is among the refusals that count as lost at once. A 500 may pass, so it has to wait for
// the silence to last, and no time goes by here. Both still reject with the status in their
// message.
test.each([
  [403, 1],
  [500, 0],
])('a page that is refused with %i takes down what it can’t answer for %i times at once', async (status, times) => {
  const lost = vi.fn()
  const feed = createStudioStateFeed('brb', stage, [], { changed() {}, heard() {}, lost })
  answer.mockResolvedValue(new Response('', { status }))
  await expect(feed.read()).rejects.toThrow(String(status))
  expect(lost).toHaveBeenCalledTimes(times)
})
