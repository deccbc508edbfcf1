/*
 * Checks the arithmetic of two placements: the centre that aligns a box to an edge or the middle
 * of the canvas, and the hole that the camera leaves in the frame around the game.
 */
import { expect, test } from 'vitest'
import { gameplayFrameMask } from '../overlay-widgets/gameplay-frame-mask.ts'
import { overlayAlignedCenter } from './overlay-alignment.ts'

// Two percent stay free at the edge: a box 22 wide on the right has its centre at 100 − 2 − 11 =
// 87. One too large for that is centred.
test.each([
  ['left', 60, 10, { xPercent: 32 }],
  ['right', 22, 10, { xPercent: 87 }],
  ['right', 100, 10, { xPercent: 50 }],
  ['top', 10, 140, { yPercent: 50 }],
  ['bottom', 10, 30, { yPercent: 83 }],
  ['middle', 10, Number.NaN, { yPercent: 50 }],
] as const)('a box aligned to the %s stands inside the canvas', (alignment, width, height, centre) => {
  expect(overlayAlignedCenter(alignment, width, height)).toEqual(centre)
})

const middle = { xPercent: 50, yPercent: 50 }

// Corners are in percent of the game's box, not of the canvas: a camera 20 wide on a game 80 wide
// takes 25%, from 37.5% to 62.5%.
test.each([
  ['by their usual shapes', 1080 / 1920, {}, {}, ['37.5% 33.33333333333333%', '62.5% 66.66666666666666%']],
  [
    'by their own heights',
    1080 / 1920,
    { widthPercent: 100, heightPercent: 100 },
    { heightPercent: 40 },
    ['40% 30%', '60% 70%'],
  ],
])('the camera is cut out of the frame around the game, %s', (_, aspect, gameplay, camera, corners) => {
  const boxes = [
    { id: 'gameplay' as const, ...middle, widthPercent: 80, ...gameplay },
    { id: 'camera' as const, ...middle, widthPercent: 20, ...camera },
  ]
  const mask = gameplayFrameMask(boxes, aspect)
  for (const corner of corners) expect(mask).toContain(corner)
  expect(gameplayFrameMask([boxes[0]!, { ...boxes[1]!, opacity: 0 }], aspect)).toBe('')
  expect(gameplayFrameMask(boxes.slice(0, 1), aspect)).toBe('')
})
