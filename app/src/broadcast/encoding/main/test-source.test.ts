/*
 * Tries the test source with a clock that the tests move by hand, so that pictures and sound can
 * be compared at exact moments without waiting.
 */
import { expect, test } from 'vitest'
import { testPictureCounter } from './test-picture.ts'
import { createTestSource, FLASH_MS } from './test-source.ts'

/**
 * Wide enough for the counter: its 20 squares get 320 / 20 = 16 points each.
 */
const size = { width: 320, height: 180 }

/** The green of every pixel tells how bright it is. */
const brightness = (pixels: Uint8Array) => pixels.filter((_, index) => index % 4 === 1)

// At 30 fps a picture lasts 33.3 ms, so 33 ms still gives number 0 and the very same object. After
// 40,000 ms it is 40 × 30 = 1200, however few were looked at.
test('counts its pictures, and gives the same one until the next is due', () => {
  let now = 0
  const source = createTestSource({ size, now: () => now })
  const first = source.sample()
  now = 33
  expect(source.sample()).toBe(first)
  now = 40_000
  const late = source.sample()
  expect(late.sequence).toBe(1200)
  expect(testPictureCounter(size, brightness(late.pixels))).toBe(1200)
  expect(first.pixels).toHaveLength(size.width * size.height * 4)
})

// Samples 1900 to 2000 are frames 950 to 1000 of both channels, about 20 ms into the packet, so
// the picture is looked at for that moment and the clock then put back.
test('flashes and beeps at the same moments, also when the sound began later', async () => {
  let now = 0
  const source = createTestSource({ size, now: () => now })
  const brightBelow = () => source.sample().pixels.at(-3)! > 127
  now = 1234
  await source.startAudio()
  const started = now
  let checked = 0
  for (let frame = 0; now < 4000; now += 1) {
    const packet = await source.pullAudio()
    if (!packet) continue
    const from = started + (frame * 1000) / 48_000
    frame += packet.samples.length / 2
    const middle = from + 20
    const loud = packet.samples.slice(1900, 2000).some((sample) => Math.abs(sample) > 0.1)
    const heard = now
    now = middle
    // At the very edge of a flash, the picture is up to a frame behind.
    const edge = Math.min(middle % 1000, Math.abs((middle % 1000) - FLASH_MS))
    if (edge > 35) {
      expect(loud, `at ${middle} ms`).toBe(brightBelow())
      checked += 1
    }
    now = heard
  }
  // Without this, a source that gave no packets would pass.
  expect(checked).toBeGreaterThan(50)
})
