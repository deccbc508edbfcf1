/*
 * Checks where the overlay's wheel stands, how its names are turned and how a spin runs, by
 * calling the layout functions directly and comparing numbers. Only the dial test builds elements,
 * so that one needs a DOM. Angles are read back out of the labels' transform text, which ties
 * these tests to its `rotate(…)` form and its two decimals.
 */
import { expect, test } from 'vitest'
import { calculateWheelLabelLayouts } from '../wheel-geometry.ts'
import { wheelSquare } from './giveaway-box.ts'
import { spun } from './spin-curve.ts'
import { sliceLabel } from './survivor-show.ts'
import { createWheelDial } from './wheel-dial.ts'
import { onlyLabel, wheelSlices } from './wheel-face.ts'

const landscape = { width: 1920, height: 1080 }

// At 90 percent the middle would be at 972, and the lower half of 384 would pass 1080, so 696 is
// expected.
test.each([
  [
    { xPercent: 35, yPercent: 60, widthPercent: 40 },
    { x: 672, y: 648, size: 768 },
  ],
  [
    { xPercent: 35, yPercent: 90, widthPercent: 40 },
    { x: 672, y: 696, size: 768 },
  ],
  [
    { xPercent: 50, yPercent: 50, widthPercent: 100 },
    { x: 960, y: 540, size: 1036.8 },
  ],
])('the wheel stays within the picture', (place, square) => {
  expect(wheelSquare(landscape, place)).toEqual(square)
})

/**
 * Takes the first rotation only, and throws when there is none.
 */
const turnOf = ({ transform }: { transform: string }) => Number(/rotate\((-?[\d.]+)\)/.exec(transform)![1])

test('every name can be read, wherever the wheel rests', () => {
  for (const count of [2, 6, 40, 500]) {
    for (let angle = 0; angle < 360; angle += 7.5) {
      for (let mid = 0; mid < 360; mid += 360 / count) {
        const label = sliceLabel('Ada', mid, angle, count)
        const onScreen = turnOf(label) + angle
        // A negative cosine means upside down. With `mid` 270 and `angle` 0, the flipped label has
        // 360 degrees, cosine 1. The small tolerance admits upright names and rounding.
        expect(Math.cos((onScreen * Math.PI) / 180)).toBeGreaterThan(-0.001)
        expect(Math.abs(label.x!)).toBe(93)
        expect(label.room).toBeLessThanOrEqual(63)
      }
    }
  }
  expect(turnOf(onlyLabel('Ada', 123.456, true))).toBe(-123.46)
})

test('the only name on a wheel is seen: nothing lies over it, or it stands below the picture in the middle', () => {
  const dial = createWheelDial()
  const slicesOf = (names: string[], pictured: boolean) =>
    wheelSlices(names, calculateWheelLabelLayouts(names.length), ['#8b3dff', '#ff4d2e'], pictured)
  dial.draw(slicesOf(['Ada'], false))
  expect(dial.root.classList.contains('onlyName')).toBe(true)
  expect(slicesOf(['Ada'], true)[0]!.label!.transform).toContain('translate(0 40)')
  // A draw leaves it level, however far the wheel has turned.
  const [drawn] = wheelSlices(['Ada'], calculateWheelLabelLayouts(1, 1877), ['#8b3dff'], false, 1877)
  expect((turnOf(drawn!.label!) + 1877) % 360).toBe(0)
  // Reuses the dial, so the class must also go away again.
  dial.draw(slicesOf(['Ada', 'Bo'], false))
  expect(dial.root.classList.contains('onlyName')).toBe(false)
})

test('a spin only ever goes forward, and ends at rest', () => {
  const way = Array.from({ length: 101 }, (_, step) => spun(step / 100))
  expect([way[0], way[100]]).toEqual([0, 1])
  const steps = way.slice(1).map((at, place) => at - way[place]!)
  expect(Math.min(...steps)).toBeGreaterThan(0)
  // Steps must shrink towards the end, not just stop.
  expect(steps.at(-1)!).toBeLessThan(Math.max(...steps) / 100)
})
