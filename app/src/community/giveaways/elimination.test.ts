/*
 * Checks the elimination wheel: the order of its slices, who leaves in which spin, its timeline
 * and its colours. A fixed seed makes every draw repeatable, so the tests compare whole wheels
 * between two independent instances.
 */
import { contrastTextColor, relativeLuminance } from '@qiv/events/colour-contrast'
import { expect, test } from 'vitest'
import { createElimination, eliminationTimeline, type Slice, settle } from './elimination.ts'
import { standingRevealSeconds } from './giveaway-reveal.ts'
import { accentPalette, sliceColours, survivorColours } from './wheel-colours.ts'

const seed = '0f3c2a1b-9d4e-4c7a-8b21-5e6f7a8b9c0d'
/**
 * Each letter is one slice's colour, and its position becomes i, by which the tests see that no
 * slice was lost or doubled.
 */
const slices = (colours: string): Slice[] => [...colours].map((colour, i) => ({ n: String(i), i, colour }))
/**
 * The remainder joins the last slice to the first. A lone slice is therefore its own neighbour,
 * which is why 'a' is allowed one clash.
 */
const clashing = (wheel: readonly Slice[]) =>
  wheel.filter(({ colour }, place) => colour === wheel[(place + 1) % wheel.length]!.colour).length

// In 'aaaabc' two other slices can part four of one colour in only two places around the circle,
// so two clashes are unavoidable.
test.each([
  ['aabb', 0],
  ['abca', 0],
  ['aaabbbccc', 0],
  ['aaaabc', 2],
  ['a', 1],
])('neighbours of %s differ in colour as far as they can', (colours, left) => {
  const settled = settle(slices(colours))
  expect(settled.map(({ i }) => i).sort()).toEqual(slices(colours).map(({ i }) => i))
  expect(clashing(settled)).toBeLessThanOrEqual(left)
})

test('every entry but one of the winner leaves, in the same order on every page', () => {
  const entrants = ['Ada', 'Bo', 'Ada', 'Cleo', 'Ada']
  // Five entries take four spins. Ada has three of them, and two must leave like any other entry.
  const show = createElimination(entrants, 'Ada', seed)
  const same = createElimination(entrants, 'Ada', seed)
  const out = Array.from({ length: show.spins }, (_, spin) => show.out(spin))
  expect(show.survivor.n).toBe('Ada')
  expect([...out, show.survivor].map(({ i }) => i).sort()).toEqual([0, 1, 2, 3, 4])
  for (let spin = 0; spin < show.spins; spin += 1) {
    const wheel = show.arrange(spin, 2)
    expect(wheel).toHaveLength(entrants.length - spin)
    // Compares by identity, so the wheel has to hold the same slice object that out returns.
    expect(wheel).toContain(show.out(spin))
    // A page that joined here has seen none of the earlier spins.
    expect(same.arrange(spin, 2)).toEqual(wheel)
  }
})

// The third case is squeezed: intro, four ordinary spins of 6 seconds and outro alone take 28
// seconds, but only 20 are given, so unit falls below 1000.
test.each([
  [6, 10, undefined],
  [2, 6, undefined],
  [6, 6, 20_000],
  [5000, 20, undefined],
])('all spins of %i entries fit between the intro and the outro', (entries, seconds, given) => {
  const length = given ?? standingRevealSeconds(entries, seconds) * 1000
  const { unit, startOf, lengthOf, spinAt } = eliminationTimeline(entries - 1, seconds, length)
  const last = entries - 2
  expect(startOf(0)).toBeCloseTo(2 * unit)
  // The small surplus allows for rounding in floating-point sums.
  expect(startOf(last) + lengthOf(last)).toBeLessThanOrEqual(length - 2 * unit + 0.001)
  // At 0 the intro still runs, which gives -1. At the full length the outro runs, and the last
  // spin is kept.
  expect([spinAt(0), spinAt(startOf(last) + unit / 2), spinAt(length)]).toEqual([-1, last, last])
})

test('labels can be read on every colour of an elimination', () => {
  expect(new Set(survivorColours).size).toBe(survivorColours.length)
  for (const colour of survivorColours) {
    const [light, dark] = [colour, contrastTextColor(colour) === '#ffffff' ? '#ffffff' : '#111111']
      .map((each) => relativeLuminance(each)! + 0.05)
      .sort((a, b) => b - a)
    // The ratio of the two luminances, each raised by 0.05, is the WCAG contrast, and 4.5 is its
    // minimum for normal text.
    expect(light! / dark!, colour).toBeGreaterThanOrEqual(4.5)
  }
})

// Seven slices in three colours would end on 'a' beside the first 'a', so the last becomes 'b'.
// With only two colours, five slices have no such way out and keep the clash.
test.each([
  [7, 'abc', 'abcabcb'],
  [4, 'abc', 'abcb'],
  [6, 'abc', 'abcabc'],
  [5, 'ab', 'ababa'],
  [1, 'abc', 'a'],
])('%i slices take the colours %s in turn', (names, own, expected) => {
  expect(sliceColours(names, [...own], '#8b3dff').join('')).toBe(expected)
})

test.each([
  ['#8b3dff', '#8b3dff'],
  ['#e5352b', '#ffd35c'],
])('without own colours, %s and %s give up to 24 tones that differ', (one, two) => {
  const colours = sliceColours(30, [], one, two)
  expect(new Set(accentPalette(one, two, 24)).size).toBe(24)
  // The 25th of 30 slices starts the 24 tones again.
  expect(colours[24]).toBe(colours[0])
})
