/*
 * Checks the rules on bindings, which are pairs of kind and key, as a prepared output would hold
 * them. Forbidden combinations must throw with the words of their conflict, and permitted ones
 * must pass. Further tests cover where desktop sound is taken from and which process keys are
 * accepted.
 */
import { expect, test } from 'vitest'
import {
  type BroadcastDeviceKind,
  broadcastDesktopAudioKey,
  broadcastFullscreenAudioKey,
  broadcastFullscreenKey,
  parseProcessAudioKey,
} from './capture-kinds.ts'
import {
  assertBroadcastSoundBindings,
  type BroadcastCaptureBinding,
  broadcastLoopbackOnlySource,
  desktopAudioCaptureSource,
} from './sound-rules.ts'

/**
 * The id is made from the key only to be distinct; the rules go by kind and key.
 */
const binding = (kind: BroadcastDeviceKind, key: string): BroadcastCaptureBinding => ({ id: `id of ${key}`, kind, key })
const desktop = binding('audio-input', broadcastDesktopAudioKey)
const game = binding('audio-input', 'qiv:process-audio:42:1')
const fullscreenSound = binding('audio-input', broadcastFullscreenAudioKey)
const fullscreen = binding('display', broadcastFullscreenKey)
const screen = binding('display', 'screen:1:0')
const microphone = binding('audio-input', 'exact-mic')

// Only the first conflict is thrown. The second case breaks two rules, the duplicate and desktop
// sound beside a fullscreen layer, and the duplicate wins because it is found first.
test.each([
  ['desktop and a game', [desktop, game, screen], 'avoid capturing the same audio twice'],
  ['desktop and whatever is fullscreen', [desktop, fullscreenSound, fullscreen], 'the same audio twice'],
  ['the sound of no picture', [fullscreenSound, screen], 'Add an automatic fullscreen capture layer'],
  ['desktop beside a followed game', [desktop, fullscreen], 'Use the fullscreen application audio track instead'],
])('%s are never heard together', (_, bindings, words) => {
  expect(() => assertBroadcastSoundBindings(bindings)).toThrow(words)
})

test('everything else is', () => {
  // A game and the fullscreen sound may go together, since a duplicate needs desktop sound on one
  // side. No bindings at all are fine too.
  for (const bindings of [[desktop, microphone], [desktop, screen], [game, fullscreenSound, fullscreen], []])
    expect(() => assertBroadcastSoundBindings(bindings)).not.toThrow()
})

test('desktop sound is taken once, from a screen that is captured anyway where there is one', () => {
  expect(desktopAudioCaptureSource([microphone, desktop, screen])).toBe(screen.key)
  expect(desktopAudioCaptureSource([desktop])).toBe(broadcastLoopbackOnlySource)
  expect(desktopAudioCaptureSource([microphone, screen])).toBeUndefined()
})

test('only a process that can exist is heard', () => {
  // The process number becomes a number, while the creation mark stays text.
  expect(parseProcessAudioKey('qiv:process-audio:12:999')).toEqual({ pid: 12, created: '999' })
  // Text after the digits, a process number of 2 to the power of 32, which no longer fits 32 bits,
  // and a key of another kind.
  for (const key of ['qiv:process-audio:123;cmd:1', 'qiv:process-audio:4294967296:1', broadcastFullscreenAudioKey])
    expect(() => parseProcessAudioKey(key)).toThrow('Select an available application audio track.')
})
