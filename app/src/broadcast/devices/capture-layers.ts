import { type BroadcastCaptureLayer, normalizeBroadcastLayers } from '../../stream/overlay-projects/capture-layer.ts'
import {
  type CapturePlace,
  capturedBox,
  layerIdOf,
  normalizeBroadcastCaptureSources,
} from '../../stream/overlay-projects/capture-sources.ts'
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'

/** Where an older choice of devices stands: in the places that the overlays keep free for the camera and the game. */
const places = {
  camera: { kind: 'camera', name: 'Camera', choice: 'cameraId' },
  gameplay: { kind: 'display', name: 'Game / window / display', choice: 'displayId' },
} as const

/** The capture of one place, were it a layer; nothing while no device is chosen for it or it stands nowhere. */
export function layerOfPlace(
  layout: OverlayStudioFormatLayout,
  place: CapturePlace,
): BroadcastCaptureLayer | undefined {
  const { kind, name, choice } = places[place]
  const deviceId = normalizeBroadcastCaptureSources(layout.captureSources)?.[choice]
  const widget = layout.widgets.find(({ id }) => id === place)
  if (!deviceId || !widget) return undefined
  const { opacity, locked } = widget
  return {
    id: layerIdOf(place),
    name,
    kind,
    deviceId,
    ...capturedBox(place, widget, layout.canvasFormat),
    opacity: opacity ?? 1,
    visible: opacity !== 0,
    locked: locked === true,
  }
}

/** The cameras and screens of one format, the topmost first. An older choice appears as the layers that it amounts to. */
export function studioCaptureLayers(layout: OverlayStudioFormatLayout): BroadcastCaptureLayer[] {
  if (layout.captureLayers !== undefined) return normalizeBroadcastLayers(layout.captureLayers)
  return [layerOfPlace(layout, 'camera'), layerOfPlace(layout, 'gameplay')].filter((layer) => layer !== undefined)
}
