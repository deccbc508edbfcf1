/*
 * Pins down how a message is cut for the voice: at sentence ends first, then within sentences over
 * the limit, with short later pieces joined to what follows. Many cases compare only lengths, in
 * UTF-16 units, and others rejoin the pieces to show that no text is lost.
 */
import { expect, test } from 'vitest'
import { speechChunks } from './voice-mode.ts'

/** A sentence of exactly this length. */
const sentence = (length: number) => `${'word '.repeat(length).slice(0, length - 2)}x.`
const lengths = (text: string, maximum?: number) => speechChunks(text, maximum).map((piece) => piece.length)

// The first piece stays alone however short it is. For 4, 3, 30 and 11 the second piece grows from
// 3 to 34 and, being still under 40, to 46. In the last case 30 + 1 + 180 is 211, over the limit
// of 200, so nothing is joined.
test.each([
  ['one sentence', [106], [106]],
  ['the longest whole sentence', [200], [200]],
  ['three that fit together', [42, 37, 31], [42, 69]],
  ['a row of short ones', [4, 3, 30, 11], [4, 46]],
  ['short ones between long ones', [4, 86, 4, 86], [4, 86, 91]],
  ['four long ones', [40, 41, 42, 43], [40, 41, 42, 43]],
  ['a short one that takes a long one along', [150, 30, 100], [150, 131]],
  ['a short one before one that is too long', [150, 30, 180], [150, 30, 180]],
])('%s: %j gives pieces of %j', (_, sentences, pieces) => {
  expect(lengths(sentences.map(sentence).join(' '))).toEqual(pieces)
})

test.each([
  ['Hello!', ['Hello!']],
  ['   ', []],
  ['Ask Dr. Lee, e.g. today. It costs 3.50 now.', ['Ask Dr. Lee, e.g. today.', 'It costs 3.50 now.']],
  ['Well... She said “stop!” Then left.', ['Well...', 'She said “stop!” Then left.']],
])('%j is cut into %j', (text, pieces) => {
  // "Dr." and "e.g." end no sentence, and the point in 3.50 has no space after it. "She said
  // “stop!”" is cut off at first, but at 16 letters it takes the next sentence along.
  expect(speechChunks(text)).toEqual(pieces)
})

test('an overlong sentence is cut before a joining word, past the first eighty letters', () => {
  const clause = 'we walked along the river and talked about games'
  // Joining words start at 25, 48, 78 and 101. The first three lie below 80, so the first piece
  // has 101 letters.
  const text = Array.from({ length: 9 }, () => clause).join(' and ')
  const pieces = speechChunks(text)
  expect(pieces.join(' ')).toBe(text)
  expect(pieces.slice(1).every((piece) => piece.startsWith('and '))).toBe(true)
  expect(pieces.slice(0, -1).every(({ length }) => length >= 80 && length <= 200)).toBe(true)
})

test('without a joining word a pause decides, then a space', () => {
  const clauses = (mark: string) => Array.from({ length: 4 }, () => 'w'.repeat(66)).join(`${mark} `)
  // The marks stand at 66 and 134; the first is below 80, so the cut falls after the second.
  expect(speechChunks(clauses(';')).map((piece) => piece.at(-1))).toEqual([';', 'w'])
  expect(speechChunks(clauses(','))[0]?.endsWith(',')).toBe(true)
  const words = Array.from({ length: 100 }, (_, index) => `w${index}`).join(' ')
  expect(speechChunks(words).join(' ')).toBe(words)
})

test('no character is taken apart', () => {
  // Each emoji takes two units, so 100 of them fill a piece. The family below takes eight, and 25
  // fit.
  expect(lengths('🎉'.repeat(150))).toEqual([200, 100])
  expect(lengths('👨‍👩‍👧'.repeat(40))).toEqual([200, 120])
  expect(lengths('é'.repeat(450))).toEqual([200, 200, 50])
  // This is one character of 301 units, longer than a piece, so it has to be cut; only its
  // completeness is checked.
  expect(speechChunks(`a${'\u0301'.repeat(300)}`).join('')).toHaveLength(301)
})

test('a smaller limit holds too', () => {
  expect(lengths(Array.from({ length: 12 }, () => sentence(58)).join(' '), 60)).toEqual(Array(12).fill(58))
})
