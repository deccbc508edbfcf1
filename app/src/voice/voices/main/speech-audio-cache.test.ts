/*
 * Checks the cache's eviction, expiry and copying, with a clock and a byte limit passed in where a
 * test needs them, so that nothing has to wait.
 */
import { expect, test } from 'vitest'
import { SpeechAudioCache } from './speech-audio-cache.ts'

const two = Uint8Array.of(1, 2)

test('what was used least makes room', () => {
  const cache = new SpeechAudioCache(() => 0, 4)
  cache.put('a', two)
  cache.put('b', two)
  // Reading a moves it behind b, so c pushes out b.
  cache.get('a')
  cache.put('c', two)
  expect([cache.get('a'), cache.get('b'), cache.get('c')]).toEqual([two, undefined, two])
  // Five bytes exceed the limit of four: the old a goes, nothing replaces it, and d then fits
  // beside c.
  cache.put('a', new Uint8Array(5))
  expect(cache.get('a')).toBeUndefined()
  cache.put('d', two)
  expect(cache.get('c')).toEqual(two)
})

test('it holds twenty-four pieces, each for a minute from when it was put in', () => {
  let now = 0
  const cache = new SpeechAudioCache(() => now)
  for (let index = 0; index < 25; index += 1) cache.put(`${index}`, Uint8Array.of(index))
  expect(cache.get('0')).toBeUndefined()
  now = 59_999
  expect(cache.get('24')).toEqual(Uint8Array.of(24))
  // The read at 59999 did not extend the minute.
  now = 60_000
  expect(cache.get('24')).toBeUndefined()
  cache.put('later', two)
  cache.clear()
  expect(cache.get('later')).toBeUndefined()
})

test('nobody else can change what it holds', () => {
  const cache = new SpeechAudioCache(() => 0)
  const given = Uint8Array.of(1)
  cache.put('a', given)
  given[0] = 9
  cache.get('a')![0] = 9
  expect(cache.get('a')).toEqual(Uint8Array.of(1))
})
