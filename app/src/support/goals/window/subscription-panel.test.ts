/*
 * Checks for each canvas format that turning a goal to subscriptions changes nothing about the
 * widgets but the goal's width. The goal is placed by the same function that adds widgets to
 * overlays, then turned once where it was put and once in the middle.
 */
import { expect, test } from 'vitest'
import { addWidgetToOverlayFormats } from '../../../stream/overlay-projects/overlay-formats.ts'
import { readProjects } from '../../../stream/overlay-projects/placed-projects.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { showSubscriptions } from './subscription-panel.ts'

const { formatLayouts } = addWidgetToOverlayFormats(projectOf(readProjects({}), 'live'), 'goal', canvasFormats)

test.each(canvasFormats)('a goal that turns to subscriptions stays where it is on the %s picture', (format) => {
  const layout = formatLayouts[format]
  const widthAt = (xPercent?: number) => {
    const widgets = layout.widgets.map((box) =>
      box.id === 'goal' ? { ...box, xPercent: xPercent ?? box.xPercent } : box,
    )
    const turned = showSubscriptions({ ...layout, widgets }).widgets!
    // Sets the widths to 0 on both sides, so that the comparison covers position, order and all
    // else.
    const unsized = (boxes: typeof widgets) => boxes.map((box) => ({ ...box, widthPercent: 0 }))
    expect(unsized(turned)).toEqual(unsized(widgets))
    return turned.find(({ id }) => id === 'goal')!.widthPercent
  }
  // At home it has neighbours, or the side of the picture.
  expect(widthAt()).toBe(layout.widgets.find(({ id }) => id === 'goal')!.widthPercent)
  // In the middle there is room for 2 × (50 − 3) = 94 percent, more than either format wants, so
  // the full panel width applies.
  expect(widthAt(50)).toBe(format === 'portrait' ? 82 : 42)
})
