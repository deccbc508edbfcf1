/*
 * Applies one preset to a small portrait layout and then to the same widgets in landscape. Whole
 * placements are compared, so a change to any other field fails as well.
 */
import { expect, test } from 'vitest'
import { applyPortraitPreset } from './portrait-presets.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioWidgetId } from './widget-placement.ts'

test('an arrangement moves what may be moved, and nothing in a landscape layout', () => {
  const box = (id: OverlayStudioWidgetId) => defaultOverlayWidgetPlacement(id, 'portrait')
  const locked = { ...box('camera'), locked: true }
  // The ticker has no slot in this preset and must come back as it was. The goal has one, but gets
  // no height.
  const layout = { canvasFormat: 'portrait' as const, widgets: [locked, box('chat'), box('goal'), box('ticker')] }
  expect(applyPortraitPreset(layout, 'camera-first').widgets).toEqual([
    locked,
    { ...box('chat'), xPercent: 27, yPercent: 78, widthPercent: 44, heightPercent: 17 },
    { ...box('goal'), xPercent: 50, yPercent: 91, widthPercent: 86 },
    box('ticker'),
  ])
  const landscape = { ...layout, canvasFormat: 'landscape' as const }
  expect(applyPortraitPreset(landscape, 'camera-first')).toEqual(landscape)
})
