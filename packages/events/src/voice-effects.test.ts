/*
 * Runs a synthetic voice through each preset as WAV bytes and compares the decoded samples with
 * the input, then tries ids and bytes that have no effect to offer.
 */
import { expect, test } from 'vitest'
import { applyVoiceEffect, funVoice, funVoicePresets } from './voice-effects.ts'
import { encodeWav, parseWav, samplesAt } from './wav.ts'

const RATE = 24_000

/** A vowel between two silences. */
const voice = Float32Array.from({ length: RATE }, (_, index) => {
  // At 24,000 samples a second this leaves half a second of sound between two quarters of silence.
  if (index < 6000 || index >= 18_000) return 0
  const angle = (2 * Math.PI * 180 * index) / RATE
  return 0.2 * Math.sin(angle) + 0.15 * Math.sin(angle * 5) + 0.1 * Math.sin(angle * 11)
})

function soundOf(bytes: Uint8Array): number[] {
  const wav = parseWav(bytes)!
  const samples = samplesAt(bytes, wav.dataStart, wav.format)
  // The index counts frames, which equals samples only because these files have one channel.
  return Array.from({ length: wav.dataSize / wav.align }, (_, index) => samples.read(index))
}

const loudness = (sound: number[]) => Math.sqrt(sound.reduce((sum, sample) => sum + sample * sample, 0) / sound.length)

test('each fun voice sounds its own way, as long and as loud as before, and is silent where the voice is', () => {
  const original = encodeWav(voice, RATE)
  const changed = funVoicePresets.map(({ id }) => soundOf(applyVoiceEffect(original, funVoice(id)!.effect)))
  for (const sound of changed) {
    expect(sound).toHaveLength(voice.length)
    // One decimal place allows a difference of less than 0.05.
    expect(loudness(sound) / loudness([...voice])).toBeCloseTo(1, 1)
    expect(Math.max(...sound.map(Math.abs))).toBeLessThan(1)
    expect(Math.max(...sound.slice(0, 5000).map(Math.abs))).toBeLessThan(0.002)
  }
  expect(new Set(changed.map((sound) => sound[12_000])).size).toBe(3)
})

test('leaves other voices alone, and says when it has nothing to work on', () => {
  expect(funVoice('af_heart')).toBeUndefined()
  // Every plain object inherits this name, so a bare lookup would find something.
  expect(funVoice('constructor')).toBeUndefined()
  expect(() => applyVoiceEffect(new Uint8Array(100), 'robot')).toThrow('could not be applied')
})
