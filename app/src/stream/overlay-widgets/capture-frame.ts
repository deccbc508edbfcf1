import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'

/** A frame around the whole picture would only lie over the game. */
const WHOLE = 99

/** Whether somebody has put the box there: else nobody knows where the game and the camera really are. */
function isPlaced(
  { id, xPercent, yPercent, widthPercent, heightPercent }: OverlayStudioWidgetPlacement,
  format: OverlayStudioCanvasFormat,
) {
  const usual = defaultOverlayWidgetPlacement(id, format)
  const moved = xPercent !== usual.xPercent || yPercent !== usual.yPercent || widthPercent !== usual.widthPercent
  return moved || heightPercent !== undefined
}

/** The design whose frame viewers see around the game or the camera; nothing where it has none. */
export function frameDesign(
  placement: OverlayStudioWidgetPlacement,
  { design, canvasFormat }: { design?: unknown; canvasFormat: OverlayStudioCanvasFormat },
): StreamDesignSettings | undefined {
  const worn = normalizeStreamDesign(design)
  const fits = placement.widthPercent < WHOLE && isPlaced(placement, canvasFormat)
  return fits && worn?.parts !== 'widgets' ? worn : undefined
}
