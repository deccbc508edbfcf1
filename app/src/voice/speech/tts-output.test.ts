/*
 * Covers reading the stored output choice and routing an audio element to it. The fakes record
 * `setSinkId` and `pause`, which shows whether a refusal came before the element was touched or
 * after an attempt to move it.
 */
import { expect, test, vi } from 'vitest'
import { parseTtsOutput, prepareTtsOutput, type RoutableAudio, TtsOutputError } from './tts-output.ts'

const headphones = [{ kind: 'audiooutput', deviceId: 'headphones' }]
/**
 * `as const` keeps the mode a literal type; as a plain string it wouldn't fit `TtsOutput`.
 */
const separate = (deviceId: string) => ({ mode: 'separate', deviceId }) as const

/** An element that a route moves, or doesn't. */
function element(moves = true) {
  const audio = {
    sinkId: '',
    pause: vi.fn(),
    setSinkId: vi.fn(async (deviceId: string) => {
      // With `moves` false the promise still resolves but `sinkId` stays empty, so only comparing
      // the two ids can reveal it.
      if (moves) audio.sinkId = deviceId
    }),
  }
  return audio
}

test('a stored choice that can’t be read is the usual output', () => {
  expect(parseTtsOutput(undefined)).toEqual({ mode: 'default', deviceId: '' })
  expect(parseTtsOutput({ mode: 'SEPARATE', deviceId: 'd'.repeat(1500) })).toEqual({
    mode: 'default',
    deviceId: 'd'.repeat(1000),
  })
})

test('the usual output is left alone', async () => {
  const audio = element()
  // The empty device list does no harm, since the default mode returns before devices are looked
  // at.
  await prepareTtsOutput(audio, parseTtsOutput({}), [], () => true)
  expect(audio.setSinkId).not.toHaveBeenCalled()
})

test('the chosen output is used', async () => {
  const audio = element()
  await prepareTtsOutput(audio, separate('headphones'), headphones, () => true)
  expect(audio).toMatchObject({ sinkId: 'headphones' })
  expect(audio.pause).not.toHaveBeenCalled()
})

test.each(['', 'default', 'communications', 'unplugged'])('the output "%s" is never tried', async (deviceId) => {
  const audio = element()
  // Each id is also listed as a microphone, so "unplugged" is refused for its kind. "default" is
  // even listed as a real output, and is refused by its name.
  const devices = [...headphones, { kind: 'audiooutput', deviceId: 'default' }, { kind: 'audioinput', deviceId }]
  await expect(prepareTtsOutput(audio, separate(deviceId), devices, () => true)).rejects.toThrow('is unavailable')
  expect(audio.setSinkId).not.toHaveBeenCalled()
})

// The cases follow the order of the checks: the move fails, the speech is no longer current, the
// id doesn't match. In the second the move itself succeeds, and the element must be paused all the
// same.
test.each<[string, () => RoutableAudio, boolean]>([
  ['could not use', () => ({ pause: vi.fn(), setSinkId: () => Promise.reject(new Error('gone')) }), true],
  ['was cancelled', () => element(), false],
  ['could not be verified', () => element(false), true],
])('speech that "%s" stays silent', async (sentence, create, current) => {
  const audio = create()
  const routed = prepareTtsOutput(audio, separate('headphones'), headphones, () => current)
  await expect(routed).rejects.toThrow(sentence)
  await expect(routed).rejects.toBeInstanceOf(TtsOutputError)
  expect(audio.pause).toHaveBeenCalledOnce()
})
