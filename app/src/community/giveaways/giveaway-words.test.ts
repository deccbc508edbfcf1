/*
 * Checks the words about the length of an elimination and about typed slice colours, along with
 * the colours that are kept.
 */
import { expect, test } from 'vitest'
import { soleSurvivorLength, soleSurvivorSummary } from './sole-survivor-words.ts'
import { readWheelColours } from './wheel-colour-list.ts'

test.each([
  [42, '42 s'],
  [120, '2 min'],
  [272, '4 min 32 s'],
  [14_400, '240 min'],
])('%i seconds are %s', (seconds, words) => {
  expect(soleSurvivorLength(seconds)).toBe(words)
})

// 40 entries take 39 spins: 38 at 10 seconds, a last one of 30, and 4 for intro and outro make 414
// seconds, or 6 min 54 s. With 0 or 1 entries the estimate is for 50 instead.
test.each([
  ['standing', 40, 10, 'spin time (10 seconds)', 'With 40 entries now, the reveal takes about 6 min 54 s.'],
  ['standing', 1, 6, 'spin time (6 seconds)', 'For example, 50 entries take about 5 min 22 s.'],
  ['standing', 50, 20, 'spin time (20 seconds)', 'about 16 min 34 s.'],
  ['standingQuick', 0, 20, 'Each spin takes 1.5 seconds.', 'about 1 min 46 s.'],
] as const)('%s with %i entries at %i seconds', (style, entries, seconds, speed, estimate) => {
  const summary = soleSurvivorSummary(style, entries, seconds)
  expect(summary.speed).toContain(speed)
  expect(summary.estimate).toContain(estimate)
})

const thirteen = Array.from({ length: 13 }, (_, place) => `#0000${10 + place}`)

// In the first case `red` and `#123` count as left out, while the repeated `#FF006E` merges with
// its lower-case twin and isn't counted. A thirteenth colour is dropped without a word.
test.each([
  [
    '#00B4D8, red; #123 #ff006e,#FF006E',
    ['#00b4d8', '#ff006e'],
    'Saved 2 colours. 2 entries were not a colour like #00b4d8 and were left out.',
  ],
  ['#00b4d8 x', ['#00b4d8'], 'Saved 1 colour. 1 entry was not a colour like #00b4d8 and was left out.'],
  ['#00b4d8', ['#00b4d8'], 'Saved 1 slice colour.'],
  [thirteen.join(' '), thirteen.slice(0, 12), 'Saved 12 slice colours.'],
  ['red and blue', [], 'No colours like #00b4d8 were found, so the wheel uses your accent colours.'],
  [' ', [], 'The wheel uses your accent colours.'],
])('of "%s" the wheel keeps its colours', (typed, colours, words) => {
  expect(readWheelColours(typed)).toEqual({ colours, words })
})
