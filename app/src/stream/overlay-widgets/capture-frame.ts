import type { OverlayStudioCanvasFormat, OverlayStudioWidgetPlacement } from '../overlay-projects/widget-placement.ts'
import { isAtUsualPlace } from '../overlay-projects/widget-places.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'

/** A frame around the whole picture would only lie over the game. */
const WHOLE = 99

/** The design whose frame viewers see around the game or the camera; nothing where it has none. */
export function frameDesign(
  placement: OverlayStudioWidgetPlacement,
  { design, canvasFormat }: { design?: unknown; canvasFormat: OverlayStudioCanvasFormat },
): StreamDesignSettings | undefined {
  const worn = normalizeStreamDesign(design)
  // Until somebody has put the box there, nobody knows where the game and the camera really are.
  const isPlaced = placement.heightPercent !== undefined || !isAtUsualPlace(placement, canvasFormat)
  const fits = placement.widthPercent < WHOLE && isPlaced
  return fits && worn?.parts !== 'widgets' ? worn : undefined
}
