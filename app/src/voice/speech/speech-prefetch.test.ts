/*
 * Checks the one-slot store for sound prepared ahead, where an offer fills the slot and a take
 * empties it. The tests share one key and two playback signals, while `message` makes a new object
 * at each call, because items and signals are compared by identity and keys by their fields.
 */
import { expect, test, vi } from 'vitest'
import { NextSpeechPrefetch } from './speech-prefetch.ts'
import type { SpeechQueueItem } from './speech-queue.ts'

const key = { voice: 'natural:af_heart', rate: 1, text: 'Hello.' }
const message = (): SpeechQueueItem => ({ text: 'Hello.', profile: {} })
const wanted = () => true
const playback = new AbortController().signal
const afterStop = new AbortController().signal

test('one message is prepared ahead, once', async () => {
  const prefetch = new NextSpeechPrefetch<string>()
  const [first, second] = [message(), message()]
  const prepare = vi.fn(async () => 'sound')
  expect(prefetch.offer(first, key, playback, prepare, wanted)).toBe(true)
  expect(prefetch.offer(second, key, playback, prepare, wanted)).toBe(false)
  // The key is a copy on purpose: equal fields are enough. This take empties the slot, so the same
  // request right after it finds nothing.
  expect(await prefetch.take(first, { ...key }, playback)).toBe('sound')
  expect(prefetch.take(first, key, playback)).toBeUndefined()
  expect(prepare).toHaveBeenCalledOnce()
})

// Each row changes one thing about the request. Where the second column is undefined, the item
// that was offered is asked for.
test.each([
  ['another message', message(), key, playback],
  ['other words', undefined, { ...key, text: 'Hi.' }, playback],
  ['another voice', undefined, { ...key, voice: 'natural:bm_george' }, playback],
  ['another rate', undefined, { ...key, rate: 1.2 }, playback],
  ['speech after a stop', undefined, key, afterStop],
])('%s doesn’t get it, and nobody after', (_, other, asked, now) => {
  const prefetch = new NextSpeechPrefetch<string>()
  const item = message()
  prefetch.offer(item, key, playback, async () => 'sound', wanted)
  expect(prefetch.take(other ?? item, asked, now)).toBeUndefined()
  // A take clears the slot before it compares, so even a request that doesn't fit uses the sound
  // up.
  expect(prefetch.take(item, key, playback)).toBeUndefined()
})

test('what no longer waits makes room, and what failed unheard troubles nobody', async () => {
  const prefetch = new NextSpeechPrefetch<string>()
  const item = message()
  const fail = () => Promise.reject(new Error('no voice'))
  prefetch.offer(item, key, playback, fail, wanted)
  // The same item under another signal: the held sound belongs to an ended playback, so it is
  // replaced without `wanted` being asked.
  expect(prefetch.offer(item, key, afterStop, fail, wanted)).toBe(true)
  // Here the signal is the same, and only the last argument, which says that the held item isn't
  // wanted, makes room.
  expect(prefetch.offer(message(), key, afterStop, fail, () => false)).toBe(true)
  prefetch.clear()
  // Lets the rejections settle before the test ends. Without the empty catch in `offer` they would
  // be unhandled and fail the run.
  await new Promise(setImmediate)
})
