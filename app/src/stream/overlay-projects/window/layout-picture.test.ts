/*
 * Builds small layout pictures from bare boxes and checks which parts are drawn and where a part's
 * name finds room.
 */
import { expect, test } from 'vitest'
import type { OverlayStudioWidgetId } from '../widget-placement.ts'
import { createLayoutPicture, type PictureBox } from './layout-picture.ts'

const box = (id: OverlayStudioWidgetId, xPercent: number, yPercent: number, widthPercent: number): PictureBox => ({
  ...{ id, xPercent, yPercent, widthPercent },
})

// "Game" needs (4 × 5.4 + 6) / 149.3, about 18.5% of the landscape width. Places are tried as
// center, end, start, so the camera over the middle sends it to the end. With no place left, both
// text and style are empty.
test.each([
  ['in the middle', [], 'center'],
  ['beside what lies over the middle', [box('camera', 45, 50, 30)], 'end'],
  ['nowhere when all of it is covered', [box('camera', 50, 50, 100)], ''],
])('the name of a part is whole: %s', (_where, over, place) => {
  const picture = createLayoutPicture('landscape', [box('gameplay', 50, 50, 90), ...over])
  const game = picture.querySelector<HTMLElement>('[data-part="gameplay"]')!
  expect([game.textContent, game.style.justifyItems]).toEqual([place && 'Game', place])
})

test('a project of community widgets has them in its picture', () => {
  const ids = ['monthly', 'queue', 'poll', 'charity', 'ticker'] as const
  const picture = createLayoutPicture(
    'portrait',
    ids.map((id) => box(id, 50, 50, 50)),
  )
  expect(picture.children).toHaveLength(ids.length)
})
