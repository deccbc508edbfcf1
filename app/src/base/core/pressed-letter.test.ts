import { expect, test } from 'vitest'
import { pressedLetter } from './pressed-letter.ts'

test.each([
  ['K', 'KeyK', 'k'],
  ['л', 'KeyK', 'k'],
  ['ن', 'KeyK', 'k'],
  // French and Dvorak keyboards write Latin letters in other places.
  ['z', 'KeyW', 'z'],
  ['t', 'KeyK', 't'],
  ['1', 'Digit1', ''],
])('%s on %s means “%s”', (key, code, letter) => expect(pressedLetter({ key, code })).toBe(letter))
