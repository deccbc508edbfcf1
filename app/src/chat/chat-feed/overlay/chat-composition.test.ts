/*
 * Checks that `composeChat` moves a box inwards until all of it is on the picture.
 */
import { expect, test } from 'vitest'
import { canvasSizes, defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { composeChat } from './chat-composition.ts'

// Half of a box 30 wide keeps its middle within 15 and 85. Vertically the edge of 5 is added to
// half of 36, which gives 23 and 77.
test.each([
  [{ xPercent: 95, yPercent: 100 }, 85, 77],
  [{ xPercent: 0, yPercent: 0 }, 15, 23],
  [{ xPercent: 40, yPercent: 50 }, 40, 50],
  [{ xPercent: 40, widthPercent: 100 }, 50, 77],
])('a box placed at %o is whole on the picture', (placed, left, top) => {
  const placement = { ...defaultOverlayWidgetPlacement('chat', 'landscape'), ...placed }
  expect(composeChat({ format: 'landscape', ...canvasSizes.landscape }, placement)).toMatchObject({ left, top })
})
