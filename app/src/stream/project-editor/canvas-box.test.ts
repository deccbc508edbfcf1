/*
 * Checks the pure geometry of moving, resizing and nudging boxes, whose positions are centres in
 * percent of the canvas. The three rule sets stand for a box with a loose shape, one with a steady
 * shape and one that must stay whole.
 */
import { expect, test } from 'vitest'
import { type BoxRules, type CanvasBox, movedTo, nudged, resized } from './canvas-box.ts'

const text: BoxRules = { shape: 4, steady: false, mostHeight: 60 }
const picture: BoxRules = { shape: 16 / 9, steady: true, mostHeight: 100 }
const layer: BoxRules = { shape: 1, steady: true, mostHeight: 100, whole: true }
const box = (xPercent: number, yPercent: number, widthPercent: number, heightPercent?: number): CanvasBox => ({
  xPercent,
  yPercent,
  widthPercent,
  ...(heightPercent !== undefined && { heightPercent }),
})

test.each([
  ['a widget may hang over the edge by half', text, box(50, 50, 30), { x: 130, y: -4 }, [100, 0]],
  ['scene media stay on the canvas', layer, box(15, 50, 20, 20), { x: 2, y: 97 }, [10, 90]],
])('%s', (_, rules, before, to, after) => {
  // The whole layer is 20 wide and high, so its centre is held between 10 and 90: 2 becomes 10 and
  // 97 becomes 90.
  const { xPercent, yPercent } = movedTo(before, to, rules)
  expect([xPercent, yPercent]).toEqual(after)
})

test.each([
  ['the corner follows the pointer', picture, box(40, 40, 20), { x: 10, y: 0 }, box(45, 45, 30)],
  ['text keeps its middle line', text, box(40, 40, 20), { x: 10, y: 30 }, box(45, 40, 30)],
  ['a fixed panel has a highest height', text, box(50, 50, 30, 20), { x: 0, y: 60 }, box(50, 70, 30, 60)],
  ['an unlocked one may be as high as the canvas', picture, box(50, 50, 30, 20), { x: 0, y: 60 }, box(50, 80, 30, 80)],
  ['nothing gets too small to be caught', text, box(50, 50, 30), { x: -90, y: 0 }, box(39, 50, 8)],
  ['what is smaller already stays so', picture, box(50, 50, 4), { x: 0, y: 0 }, box(50, 50, 4)],
  ['scene media grow up to the edge, in their shape', layer, box(15, 50, 20, 20), { x: 50, y: 0 }, box(15, 50, 30, 30)],
])('while it is resized, %s', (_, rules, before, travel, after) => {
  // The upper left corner stays put, so the centre moves by half the growth: the panel's height 20
  // + 60 is cut to 60, and its centre goes from 50 to 70. A whole layer grows around its centre
  // instead: at x 15 the near edge allows a width of 30, however far the pointer goes.
  expect(resized(before, travel, rules, 'landscape')).toEqual(after)
})

test('arrow keys move by one percent, or by five', () => {
  // A far step would lead to 102, which is held at 100.
  expect(nudged(box(97, 0, 30), 'ArrowRight', true, text)).toEqual({ xPercent: 100, yPercent: 0 })
  expect(nudged(box(97, 0, 30), 'ArrowUp', false, text)).toEqual({ xPercent: 97, yPercent: 0 })
  expect(nudged(box(97, 0, 30), 'a', false, text)).toBeUndefined()
})
