/*
 * Checks that the shared chance can be repeated from its seed, differs between parts and turns of
 * the show, and is even. The seed is fixed, so each run draws the same numbers.
 */
import { expect, test } from 'vitest'
import { sharedPick, shuffled } from './shared-chance.ts'

const seed = '0f3c2a1b-9d4e-4c7a-8b21-5e6f7a8b9c0d'
const numbers = Array.from({ length: 200 }, (_, place) => place)

test('pages with one seed pick alike, and each part of the show by itself', () => {
  const order = shuffled(numbers, sharedPick(seed, 4))
  expect(shuffled(numbers, sharedPick(seed, 4))).toEqual(order)
  expect(shuffled(numbers, sharedPick(seed, 5))).not.toEqual(order)
  expect(shuffled(numbers, sharedPick(seed, 4, 1))).not.toEqual(order)
  expect([...order].sort((a, b) => a - b)).toEqual(numbers)
})

test('every number comes up about as often', () => {
  const pick = sharedPick(seed, 0)
  const counts = Array(7).fill(0)
  for (let draw = 0; draw < 7000; draw += 1) counts[pick(7)] += 1
  // 7000 draws among 7 numbers make 1000 each on average; the bound of 150 is about five standard
  // deviations.
  for (const count of counts) expect(Math.abs(count - 1000)).toBeLessThan(150)
})
