/*
 * Checks the slot that holds one message's speech, prepared ahead. An offer fills it, and a take
 * empties it whether or not message, key and generation match; the tests follow that path through
 * success, mismatch, replacement and failure.
 */
import { expect, test, vi } from 'vitest'
import { NextSpeechPrefetch } from './speech-prefetch.ts'
import type { SpeechQueueItem } from './speech-queue.ts'

const key = { voice: 'natural:af_heart', rate: 1, text: 'Hello.' }
const message = (): SpeechQueueItem => ({ text: 'Hello.', profile: {} })
const wanted = () => true

test('one message is prepared ahead, once', async () => {
  const prefetch = new NextSpeechPrefetch<string>()
  const [first, second] = [message(), message()]
  const prepare = vi.fn(async () => 'sound')
  expect(prefetch.offer(first, key, 1, prepare, wanted)).toBe(true)
  expect(prefetch.offer(second, key, 1, prepare, wanted)).toBe(false)
  // A copy of the key is passed, so keys have to be compared by their values and not by identity.
  expect(await prefetch.take(first, { ...key }, 1)).toBe('sound')
  expect(prefetch.take(first, key, 1)).toBeUndefined()
  expect(prepare).toHaveBeenCalledOnce()
})

test.each([
  ['another message', message(), key, 1],
  ['other words', undefined, { ...key, text: 'Hi.' }, 1],
  ['another voice', undefined, { ...key, voice: 'natural:bm_george' }, 1],
  ['another rate', undefined, { ...key, rate: 1.2 }, 1],
  ['speech after a stop', undefined, key, 2],
])('%s doesn’t get it, and nobody after', (_, other, asked, generation) => {
  const prefetch = new NextSpeechPrefetch<string>()
  const item = message()
  prefetch.offer(item, key, 1, async () => 'sound', wanted)
  // Rows with undefined ask for the offered message itself, so that just the key or the generation
  // differs.
  expect(prefetch.take(other ?? item, asked, generation)).toBeUndefined()
  expect(prefetch.take(item, key, 1)).toBeUndefined()
})

test('what no longer waits makes room, and what failed unheard troubles nobody', async () => {
  const prefetch = new NextSpeechPrefetch<string>()
  const item = message()
  const fail = () => Promise.reject(new Error('no voice'))
  prefetch.offer(item, key, 1, fail, wanted)
  expect(prefetch.offer(item, key, 2, fail, wanted)).toBe(true)
  // The generation equals that of the held message, so here the answer false from wanted makes the
  // room.
  expect(prefetch.offer(message(), key, 2, fail, () => false)).toBe(true)
  prefetch.clear()
  // Waits a turn of the event loop, so that a rejection nobody handled would surface while the
  // test still runs.
  await new Promise(setImmediate)
})
