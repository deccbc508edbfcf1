/*
 * Checks how the stage scales its canvas to the window and how letters are sized to their box.
 * Sizes are mocked, and fake timers must be in place before `createStage` starts its interval, so
 * that the tests can run it by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fitLetters } from './fit-letters.ts'
import { createStage } from './stage.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

// With a canvas of 1080 by 1920 in a window of 1920 by 1080, direct stretches each axis by itself:
// 1920 / 1080 and 1080 / 1920. Otherwise the smaller factor holds for both, and (1920 - 1080 *
// 0.5625) / 2 = 656.25 centres it. Landscape ignores the direct flag.
test.each([
  ['format=portrait&portraitSurface=direct', 'scale(1.7777777777777777, 0.5625)'],
  ['format=portrait', 'translate(656.25px, 0px) scale(0.5625)'],
  ['format=landscape&portraitSurface=direct', 'translate(0px, 0px) scale(1)'],
])('a page with "%s" fits into its window', (address, transform) => {
  const width = vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(1920)
  vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(1080)
  const { canvas } = createStage(new URLSearchParams(address))
  expect(canvas.style.transform).toBe(transform)
  // A source that is off the screen has no size, and comes back as it was.
  width.mockReturnValue(0)
  // Long enough for the slower of the two intervals to fit once more.
  vi.advanceTimersByTime(1000)
  expect(canvas.style.transform).toBe(transform)
})

test.each([
  ['as high as a line', 40, 40],
  ['half as high', 20, 20],
  ['far too low', 2, 8],
])('the letters in a box that is %s', (_, room, letters) => {
  const place = document.createElement('div')
  const panel = document.createElement('div')
  place.className = 'customArea'
  vi.spyOn(place, 'clientHeight', 'get').mockReturnValue(room)
  // The panel grows with its letters, so measuring it again after a new font size gives a new
  // height.
  vi.spyOn(panel, 'offsetHeight', 'get').mockImplementation(() => Number.parseFloat(place.style.fontSize))
  fitLetters(place, panel, 40, 1080)
  expect(place.style.fontSize).toBe(`${letters}px`)
})
