import { type BroadcastCaptureLayer, normalizeBroadcastLayers } from '../../stream/overlay-projects/capture-layer.ts'
import { normalizeBroadcastCaptureSources } from '../../stream/overlay-projects/capture-sources.ts'
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'
import { canvasSizes, type OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'

/** Where an older choice of devices stands: in the places that the overlays keep free for the camera and the game. */
const places = {
  camera: { kind: 'camera', name: 'Camera', choice: 'cameraId', shape: 4 / 3 },
  gameplay: { kind: 'display', name: 'Game / window / display', choice: 'displayId', shape: 16 / 9 },
} as const
export type CapturePlace = keyof typeof places

/** How high a box is that only says how wide it is, in percent of the canvas. */
function usualHeight(place: CapturePlace, widthPercent: number, format: OverlayStudioCanvasFormat): number {
  const { width, height } = canvasSizes[format]
  return (widthPercent * width) / height / places[place].shape
}

/** The capture of one place, were it a layer; nothing while no device is chosen for it or it stands nowhere. */
export function layerOfPlace(
  layout: OverlayStudioFormatLayout,
  place: CapturePlace,
): BroadcastCaptureLayer | undefined {
  const { kind, name, choice } = places[place]
  const deviceId = normalizeBroadcastCaptureSources(layout.captureSources)?.[choice]
  const widget = layout.widgets.find(({ id }) => id === place)
  if (!deviceId || !widget) return undefined
  const { xPercent, yPercent, widthPercent, heightPercent, opacity, locked } = widget
  return {
    id: `capture-legacy-${place}`,
    name,
    kind,
    deviceId,
    xPercent,
    yPercent,
    widthPercent,
    heightPercent: heightPercent ?? usualHeight(place, widthPercent, layout.canvasFormat),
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
