/*
 * Checks the choice of black or white, with the switch between #757575 and #767676, and white for
 * anything but six hex digits.
 */
import { expect, test } from 'vitest'
import { contrastTextColor } from './colour-contrast.ts'

test.each([
  ['#ffffff', '#000000'],
  ['#000000', '#ffffff'],
  ['#767676', '#000000'],
  ['#757575', '#ffffff'],
  ['#8b3dff', '#ffffff'],
  ['#fff', '#ffffff'],
  ['#gg0000', '#ffffff'],
])('text on %s is %s', (colour, text) => {
  expect(contrastTextColor(colour)).toBe(text)
})
