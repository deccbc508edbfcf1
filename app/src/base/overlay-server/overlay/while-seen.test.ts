/*
 * Joins `whileSeen` to the real polling loop and switches the two conditions of being seen, the
 * document's visibility and the element's place in view, one after the other.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pollFeeds } from './poll-feeds.ts'
import { whileSeen } from './while-seen.ts'

let scroll = (_isIntersecting: boolean) => {}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(heard: (entries: { isIntersecting: boolean }[]) => void) {
        // Keeps the observer's callback, so that the test itself can say when the element enters
        // or leaves the view.
        scroll = (isIntersecting) => heard([{ isIntersecting }])
      }
      observe() {}
    },
  )
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('a preview reads once to be ready, and then only while somebody can see it', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const read = vi.fn(async () => {})
  const stop = pollFeeds(whileSeen([{ everyMs: 1000, read }], document.body))
  const reads = async (milliseconds: number) => {
    read.mockClear()
    await vi.advanceTimersByTimeAsync(milliseconds)
    return read.mock.calls.length
  }
  expect(read).toHaveBeenCalledTimes(1)
  // The second read hangs until the page is seen, and the loop waits for it, so no further ones
  // pile up.
  expect(await reads(60_000)).toBe(0)
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(await reads(1)).toBe(1)
  // Left loose, because the pauses here vary at random between 0.9 and 1.1 seconds.
  expect(await reads(5500)).toBeGreaterThan(3)
  scroll(false)
  await reads(2000)
  expect(await reads(60_000)).toBe(0)
  scroll(true)
  expect(await reads(1)).toBe(1)
  stop()
})
