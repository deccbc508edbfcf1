import type { BroadcastCaptureLayer } from '../../stream/overlay-projects/capture-layer.ts'
import type { ProjectLayout } from '../../stream/overlay-projects/project-layout.ts'
import { studioCaptureLayers } from '../devices/capture-layers.ts'

type ShownCapture = BroadcastCaptureLayer & { deviceId: string }

const isShown = (layer: BroadcastCaptureLayer): layer is ShownCapture =>
  layer.visible && layer.opacity > 0 && layer.deviceId !== null

/** The cameras and screens of one format that viewers see. None when its layers can't be read. */
export function shownCaptures(layout: ProjectLayout): ShownCapture[] {
  try {
    return studioCaptureLayers(layout).filter(isShown)
  } catch {
    return []
  }
}
