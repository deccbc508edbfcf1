/*
 * Checks in each canvas format and four projects that `frameDesign` gives the camera no frame at
 * its usual place, and gives it one once it's moved. The design is the same for all boxes, so only
 * the place decides.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectLayout } from '../overlay-projects/project-layout.ts'
import { canvasFormats, defaultOverlayWidgetPlacement } from '../overlay-projects/widget-placement.ts'
import { withAllPlaced } from '../overlay-projects/widget-places.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { frameDesign } from './capture-frame.ts'

const design = streamDesignForCollection('aurora')

test.each(canvasFormats)('a theme frames the camera only where somebody has placed it: %s', (canvasFormat) => {
  for (const project of ['live', 'starting', 'brb', 'ending']) {
    const untouched = withAllPlaced(projectLayout(normalizeOverlayStudioConfig({}), project, canvasFormat))
    const camera = untouched.widgets.find(({ id }) => id === 'camera')!
    // The camera as the project lays it out, the default placement, and one moved sideways to 40
    // percent; only the last counts as placed.
    const boxes = [camera, defaultOverlayWidgetPlacement('camera', canvasFormat), { ...camera, xPercent: 40 }]
    const framed = boxes.map((box) => frameDesign(box, { design, canvasFormat }) !== undefined)
    expect(framed).toEqual([false, false, true])
  }
})
