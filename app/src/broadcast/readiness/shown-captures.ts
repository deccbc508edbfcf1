import type { BroadcastCaptureLayer } from '../../stream/overlay-projects/capture-layer.ts'
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'
import { studioCaptureLayers } from '../devices/capture-layers.ts'

type ShownCapture = BroadcastCaptureLayer & { deviceId: string }

const isShown = (layer: BroadcastCaptureLayer): layer is ShownCapture =>
  layer.visible && layer.opacity > 0 && layer.deviceId !== null

/** The cameras and screens of one format that viewers see. None when its layers can't be read. */
export function shownCaptures(layout: OverlayStudioFormatLayout): ShownCapture[] {
  try {
    return studioCaptureLayers(layout).filter(isShown)
  } catch {
    return []
  }
}
