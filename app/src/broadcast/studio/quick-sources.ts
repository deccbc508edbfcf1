import type { BroadcastCaptureLayer } from '../../stream/overlay-projects/capture-layer.ts'
import { type CapturePlace, layerIdOf } from '../../stream/overlay-projects/capture-sources.ts'
import { otherFormat, selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import { defaultOverlayWidgetPlacement } from '../../stream/overlay-projects/widget-placement.ts'
import { layerOfPlace, studioCaptureLayers } from '../devices/capture-layers.ts'
import type { BroadcastSceneEdit } from '../output/scene-edit.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'

/** The one camera and the one screen that most scenes have, chosen without arranging anything. */

export type QuickSource = 'camera' | 'display'

const places: Readonly<Record<QuickSource, CapturePlace>> = { camera: 'camera', display: 'gameplay' }
const whole = { xPercent: 50, yPercent: 50, widthPercent: 100, heightPercent: 100, opacity: 1 }
const corner = { xPercent: 86, yPercent: 84, widthPercent: 24, heightPercent: 28, opacity: 1 }
const names: Readonly<Record<QuickSource, string>> = { camera: 'Camera', display: 'Game / window / display' }

/**
 * Where the scene keeps a place free for it, or else where most creators want it: in a corner of the game, or beneath it
 * where the canvas is high.
 */
function newLayer(open: OverlayStudioScene, kind: QuickSource, deviceId: string): BroadcastCaptureLayer {
  const place = places[kind]
  const chosen = { ...open, captureSources: { version: 1, cameraId: deviceId, displayId: deviceId } }
  const placed = layerOfPlace(chosen, place)
  if (placed) return { ...placed, visible: true, opacity: placed.opacity || 1 }
  const high = open.canvasFormat === 'portrait' && [defaultOverlayWidgetPlacement(place, 'portrait')]
  const stacked = high && layerOfPlace({ ...chosen, widgets: high }, place)
  if (stacked) return stacked
  const box = kind === 'display' ? whole : corner
  return {
    id: layerIdOf(place),
    name: names[kind],
    kind,
    deviceId,
    ...box,
    visible: true,
    locked: false,
  }
}

/** The layers of one canvas with a new one, which the camera's is seen before. */
function withNewLayer(open: OverlayStudioScene, kind: QuickSource, deviceId: string): BroadcastCaptureLayer[] {
  const layers = studioCaptureLayers(open)
  const added = newLayer(open, kind, deviceId)
  if (layers.some(({ id }) => id === added.id))
    return layers.map((layer) => (layer.id === added.id ? { ...layer, deviceId } : layer))
  return kind === 'camera' ? [added, ...layers] : [...layers, added]
}

/** The topmost layer of that kind. */
export function quickSourceOf(
  scene: OverlayStudioScene,
  canvas: BroadcastCanvas,
  kind: QuickSource,
): BroadcastCaptureLayer | undefined {
  const layers = studioCaptureLayers(selectOverlayFormat(scene, canvas)).filter((layer) => layer.kind === kind)
  return layers.find(({ deviceId, visible }) => deviceId !== null && visible) ?? layers[0]
}

/** The edit that shows this device, on the other canvas as well; no device takes it away. */
export function chooseQuickSource(
  scene: OverlayStudioScene,
  canvas: BroadcastCanvas,
  kind: QuickSource,
  deviceId: string | null,
): Omit<BroadcastSceneEdit, 'creatorId'> | undefined {
  const open = selectOverlayFormat(scene, canvas)
  const edit = { projectId: scene.id, format: canvas, expectedScene: JSON.stringify(open) }
  const known = quickSourceOf(scene, canvas, kind)
  if (known) {
    const layers = studioCaptureLayers(open)
    const captureLayers = layers.map((layer) => (layer.id === known.id ? { ...layer, deviceId, visible: true } : layer))
    return { ...edit, scene: { ...open, captureLayers }, shareDevice: { layerId: known.id, deviceId } }
  }
  if (deviceId === null) return undefined
  return {
    ...edit,
    scene: { ...open, captureLayers: withNewLayer(open, kind, deviceId) },
    restoreOtherCaptureLayers: withNewLayer(selectOverlayFormat(scene, otherFormat(canvas)), kind, deviceId),
  }
}
