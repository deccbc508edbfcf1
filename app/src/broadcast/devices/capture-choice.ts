import { type BroadcastCaptureLayer, normalizeBroadcastLayers } from '../../stream/overlay-projects/capture-layer.ts'
import {
  type BroadcastCaptureSources,
  type CapturePlace,
  layerIdOf,
  normalizeBroadcastCaptureSources,
} from '../../stream/overlay-projects/capture-sources.ts'
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'
import { defaultOverlayWidgetPlacement } from '../../stream/overlay-projects/widget-placement.ts'

/** Once a format has layers, they say what is captured. Of these, the ones that came from an older choice follow it on. */
function layerOf(layers: readonly BroadcastCaptureLayer[], place: CapturePlace): BroadcastCaptureLayer | undefined {
  return layers.find(({ id }) => id === layerIdOf(place))
}

const choiceOf = { camera: 'cameraId', gameplay: 'displayId' } as const

/** The device that is captured in a place of the overlays; null for none, and nothing where layers decide instead. */
export function chosenCapture(layout: OverlayStudioFormatLayout, place: CapturePlace): string | null | undefined {
  if (layout.captureLayers !== undefined)
    return layerOf(normalizeBroadcastLayers(layout.captureLayers), place)?.deviceId
  return normalizeBroadcastCaptureSources(layout.captureSources)?.[choiceOf[place]] ?? null
}

/** The fields of the layout that change when this device is captured there. */
export function withCapture(
  layout: OverlayStudioFormatLayout,
  place: CapturePlace,
  deviceId: string | null,
): Partial<OverlayStudioFormatLayout> {
  if (layout.captureLayers !== undefined) {
    const layers = normalizeBroadcastLayers(layout.captureLayers)
    const chosen = layerOf(layers, place)
    return { captureLayers: layers.map((layer) => (layer === chosen ? { ...layer, deviceId } : layer)) }
  }
  const before = normalizeBroadcastCaptureSources(layout.captureSources)
  const captureSources: BroadcastCaptureSources = {
    version: 1,
    cameraId: before?.cameraId ?? null,
    displayId: before?.displayId ?? null,
    [choiceOf[place]]: deviceId,
  }
  if (!deviceId) return { captureSources }
  // Every canvas shows these places, also while nobody has put them there. From now on something stands in this one.
  const placed = layout.widgets.some(({ id }) => id === place)
  const added = placed ? [] : [defaultOverlayWidgetPlacement(place, layout.canvasFormat)]
  return { captureSources, widgets: [...layout.widgets, ...added] }
}
