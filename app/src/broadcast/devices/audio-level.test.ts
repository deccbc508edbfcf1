/*
 * Checks the level meter against a sine of known loudness, clipped samples and broken ones.
 */
import { expect, test } from 'vitest'
import { broadcastAudioLevel } from './audio-level.ts'

test('a level is told in decibels, and silence has a floor', () => {
  // Sixteen whole waves: the peak is 0.5, or -6.02 dB, and the RMS 0.5/√2, or -9.03 dB.
  const wave = Float32Array.from({ length: 512 }, (_, place) => 0.5 * Math.sin((place * Math.PI) / 16))
  const { rmsDb, peakDb, clipping } = broadcastAudioLevel('mix', wave)
  expect([rmsDb, peakDb]).toEqual([expect.closeTo(-9.03, 1), expect.closeTo(-6.02, 1)])
  expect(clipping).toBe(false)
  expect(broadcastAudioLevel('mix', Float32Array.of(1.2, -1.2)).clipping).toBe(true)
  const broken = Float32Array.of(Number.NaN, Number.POSITIVE_INFINITY, 0)
  expect(broadcastAudioLevel('mix', broken)).toEqual({ id: 'mix', rmsDb: -60, peakDb: -60, clipping: false })
})
