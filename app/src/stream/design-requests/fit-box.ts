import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import { canvasSizes, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

/** Width by height. */
const guides: Readonly<Record<string, number>> = { camera: 4 / 3, gameplay: 16 / 9 }

/** In percent of the canvas. */
const EDGE = 2
const WIDEST = 92
const NARROWEST = 2
/** Half of what any other widget counts as. */
const HALF_HEIGHT = 5

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/** Brings a box onto the canvas, with a little room to its edges. */
export function fitBox(box: OverlayDesignPlacement, format: OverlayStudioCanvasFormat): OverlayDesignPlacement {
  const { width, height } = canvasSizes[format]
  const canvas = width / height
  const guide = guides[box.id]
  const widest = guide ? Math.min(WIDEST, ((100 - 2 * EDGE) * guide) / canvas) : WIDEST
  const widthPercent = within(box.widthPercent, NARROWEST, widest)
  const halfHeight = guide ? (widthPercent * canvas) / guide / 2 : HALF_HEIGHT
  const inside = (centre: number, half: number) => within(centre, half + EDGE, 100 - EDGE - half)
  return {
    ...box,
    xPercent: inside(box.xPercent, widthPercent / 2),
    yPercent: inside(box.yPercent, halfHeight),
    widthPercent,
  }
}
