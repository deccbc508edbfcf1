/*
 * Checks where the wheel comes to rest and how its names are laid out. Exact results come from
 * scripted picks; the other tests draw at random and check rules that must hold for any draw, such
 * as the winner being under the pointer and names not standing upside down.
 */
import { expect, test } from 'vitest'
import { fairPick } from './fair-pick.ts'
import {
  calculateWheelLabelLayouts,
  calculateWheelTargetRotation,
  wheelLandingRotation,
  wheelSliceUnderPointer,
} from './wheel-geometry.ts'

/**
 * Hands out the given numbers in turn, whatever range is asked for. The landing asks for the
 * winner's slice, then the full turns unless they were given, then the offset.
 */
const picks =
  (...numbers: number[]) =>
  () =>
    numbers.shift()!

test('the wheel rests where it was told to', () => {
  // Pick 1 takes the second W, slice 3; pick 2 makes 5 + 2 = 7 turns; pick 700 means 0.35 of a
  // slice. So 2520 - 270 + 31.5 = 2281.5.
  expect(wheelLandingRotation(['A', 'W', 'B', 'W'], 'W', picks(1, 2, 700))).toBe(2281.5)
  expect(wheelLandingRotation(['A', 'B'], 'A', picks(0, 350), 6.9)).toBe(2160)
  // Pick 9 is beyond the list and falls back to the winner's first slice, and 0 turns are raised
  // to 1: 360 - 180 = 180.
  expect(wheelLandingRotation(['A', 'W'], 'W', picks(9, 350), 0)).toBe(180)
  expect(() => wheelLandingRotation([], 'A', fairPick)).toThrow('The wheel needs at least one entrant.')
  expect(() => wheelLandingRotation(['a'], 'A', fairPick)).toThrow('The winner must be on the wheel.')
})

test.each([1, 2, 7, 8, 60, 500])('of %s slices, only the winner’s ever rest under the pointer', (count) => {
  const entrants = Array.from({ length: count }, (_, index) => (index % 3 === 0 ? 'Winner' : `Viewer ${index}`))
  const slice = 360 / count
  const resting = new Set<number>()
  for (let draw = 0; draw < 300; draw += 1) {
    const rotation = calculateWheelTargetRotation(entrants, 'Winner')
    const under = wheelSliceUnderPointer(count, rotation)
    resting.add(under)
    expect(entrants[under]).toBe('Winner')
    // The distance between the pointer and the middle of the slice under it, taken the short way
    // round. The small allowance covers rounding to four decimals.
    const offCentre = Math.abs(((((rotation + under * slice + 180) % 360) + 360) % 360) - 180)
    expect(offCentre).toBeLessThanOrEqual(0.35 * slice + 0.0001)
    expect(rotation).toBeGreaterThan(1440)
    expect(rotation).toBeLessThan(2880)
  }
  // Winners stand at each third place, so 300 draws should reach all three of their slices.
  if (count === 8) expect([...resting].sort()).toEqual([0, 3, 6])
})

test.each([
  [1, 'tangential', 38, 13, 22],
  [5, 'tangential', 31.9437, 13, 21.4663],
  [9, 'tangential', 17.7465, 13, 16],
  [10, 'radial', 32, 13, 24],
  [40, 'radial', 29.2, 3.506, 18.9325],
  [120, 'radial', 24, 2.5, 9],
])('%s names stand %s', (count, orientation, widthPercent, heightPercent, fontSizePixels) => {
  expect(calculateWheelLabelLayouts(count)).toHaveLength(count)
  expect(calculateWheelLabelLayouts(count)[0]).toMatchObject({
    orientation,
    widthPercent,
    heightPercent,
    fontSizePixels,
  })
})

test('names keep their place and turn so that they can be read where the wheel rests', () => {
  const turns = (count: number, rest?: number) =>
    calculateWheelLabelLayouts(count, rest).map(({ rotationDegrees }) => rotationDegrees)
  // Without a resting place, names in the lower half get half a turn, and the sum isn't reduced:
  // 225 becomes 405.
  expect(turns(8)).toEqual([0, 45, 90, 315, 360, 405, 270, 315])
  // 2025 is 225 past full turns. Slice 0 would stand at -135 on screen, is flipped to 45, and
  // needs 45 - 225 = -180 on the wheel.
  expect(turns(8, 2025)).toEqual([-180, -135, 90, 135, -180, -135, 90, 135])
  expect(turns(16, Number.NaN).slice(0, 10)).toEqual([-90, -67.5, -45, -22.5, 0, 22.5, 45, 67.5, 90, -67.5])

  for (const count of [1, 2, 3, 9, 10, 40, 500]) {
    const rest = calculateWheelTargetRotation(Array(count).fill('A'), 'A')
    const labels = calculateWheelLabelLayouts(count, rest)
    const unturned = calculateWheelLabelLayouts(count)
    for (const [index, { leftPercent, topPercent, rotationDegrees }] of labels.entries()) {
      expect([leftPercent, topPercent]).toEqual([unturned[index]!.leftPercent, unturned[index]!.topPercent])
      // The name's own turn plus that of the wheel; beyond 90 either way it would be upside down.
      const onScreen = ((((rotationDegrees + rest + 180) % 360) + 360) % 360) - 180
      expect(Math.abs(onScreen)).toBeLessThanOrEqual(90.001)
    }
  }
})
