/*
 * Passes three separate objects, the first two equal in content, so `make` runs only for the first
 * and third.
 */
import { expect, test, vi } from 'vitest'
import { remembered } from './remembered.ts'

test('settings that come again are no reason to start over', () => {
  const make = vi.fn(({ words }: { words: string[] }) => words.length)
  const count = remembered(make)
  expect([{ words: ['a'] }, { words: ['a'] }, { words: ['a', 'b'] }].map(count)).toEqual([1, 1, 2])
  expect(make).toHaveBeenCalledTimes(2)
})
