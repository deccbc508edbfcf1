/*
 * Checks how long eliminations and their spins take, and which names of reveal styles are
 * accepted.
 */
import { expect, test } from 'vitest'
import { standingRevealSeconds, standingSpinSeconds, validReveal } from './giveaway-reveal.ts'

// 50 slices need 49 spins: 48 at 6 seconds and a last one of 30 make 318, and 4 for intro and
// outro give 322.
test.each([
  [50, 6, 322],
  [50, 1.5, 106],
  [2, 20, 34],
  [1, 10, 6],
  [50.9, 6, 322],
  ['many', 10, 6],
  [500, 20, 9994],
  [5000, 20, 14_400],
])('an elimination of %s slices at %s seconds a spin takes %s seconds', (slices, spin, seconds) => {
  expect(standingRevealSeconds(slices, spin)).toBe(seconds)
})

test('a spin time that the service does not offer is taken as the shortest', () => {
  expect(['10', 7, undefined, 1.5].map(standingSpinSeconds)).toEqual([10, 6, 6, 1.5])
})

test('only the exact name of a reveal is accepted', () => {
  expect(validReveal('standingQuick')).toBe('standingQuick')
  expect(() => validReveal('Wheel')).toThrow('Choose wheel, name shuffle')
})
