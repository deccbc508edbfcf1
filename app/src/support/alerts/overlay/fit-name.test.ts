/*
 * Gives `fitName` a mocked width for each of its three outcomes.
 */
import { expect, test, vi } from 'vitest'
import { fitName } from './fit-name.ts'

test.each([
  ['stands as it is', 700, ['', false]],
  ['becomes smaller', 1400, ['0.49', false]],
  ['gets a second line', 2000, ['0.5', true]],
] as const)('a name of a width that %s', (_, width, expected) => {
  const name = document.createElement('h1')
  vi.spyOn(name, 'scrollWidth', 'get').mockReturnValue(width)
  // With 0.4 as the least, 0.98 × 700 / 1400 = 0.49 stays whole; 686 / 2000 = 0.343 doesn't, and
  // gets 0.5 and a second line.
  fitName(name, 700, 0.4)
  expect([name.style.getPropertyValue('--scale'), name.classList.contains('long')]).toEqual(expected)
})
