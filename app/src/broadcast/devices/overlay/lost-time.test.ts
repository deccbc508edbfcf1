/*
 * Simulates five minutes of looks, ten a second, at an audio clock that moves in steps and
 * sometimes falls behind.
 */
import { expect, test } from 'vitest'
import { LostTime } from './lost-time.ts'

test('what a busy computer leaves out of the mix is made up for, and nothing else', () => {
  const time = new LostTime()
  const portion = 0.05
  let added = 0
  let lost = 0
  for (let look = 0; look < 3000; look += 1) {
    const passed = look / 10
    // Every ten seconds, a twentieth of a second is left out.
    if (look > 500 && look % 100 === 0) lost += 0.05
    added += time.look(passed, Math.floor((passed - lost) / portion) * portion)
  }
  expect(added / 48_000).toBeCloseTo(lost, 1)
  // A difference already there at the first look isn't counted as lost.
  expect(new LostTime().look(5, 0)).toBe(0)
})
