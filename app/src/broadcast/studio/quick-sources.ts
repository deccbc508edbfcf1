import type { BroadcastCaptureLayer } from '../../stream/overlay-projects/capture-layer.ts'
import { selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import { type CapturePlace, layerOfPlace, studioCaptureLayers } from '../devices/capture-layers.ts'
import type { BroadcastSceneEdit } from '../output/scene-edit.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'

/** The one camera and the one screen that most scenes have, chosen without arranging anything. */

export type QuickSource = 'camera' | 'display'

const places: Readonly<Record<QuickSource, CapturePlace>> = { camera: 'camera', display: 'gameplay' }
const whole = { xPercent: 50, yPercent: 50, widthPercent: 100, heightPercent: 100, opacity: 1 }
const corner = { xPercent: 86, yPercent: 84, widthPercent: 24, heightPercent: 28, opacity: 1 }
const names: Readonly<Record<QuickSource, string>> = { camera: 'Camera', display: 'Game / window / display' }

/** Where the scene keeps a place free for it, or else where most creators want it. */
function newLayer(open: OverlayStudioScene, kind: QuickSource, deviceId: string): BroadcastCaptureLayer {
  const chosen = { version: 1, cameraId: deviceId, displayId: deviceId }
  const placed = layerOfPlace({ ...open, captureSources: chosen }, places[kind])
  if (placed) return { ...placed, visible: true, opacity: placed.opacity || 1 }
  const box = kind === 'display' ? whole : corner
  return {
    id: `capture-legacy-${places[kind]}`,
    name: names[kind],
    kind,
    deviceId,
    ...box,
    visible: true,
    locked: false,
  }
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
  const layers = studioCaptureLayers(open)
  const known = quickSourceOf(scene, canvas, kind)
  if (!known && deviceId === null) return undefined
  const layer = known ? { ...known, deviceId, visible: true } : newLayer(open, kind, deviceId!)
  const added = kind === 'camera' ? [layer, ...layers] : [...layers, layer]
  return {
    projectId: scene.id,
    format: canvas,
    expectedScene: JSON.stringify(open),
    scene: { ...open, captureLayers: known ? layers.map((each) => (each.id === known.id ? layer : each)) : added },
    shareDevice: { layerId: layer.id, deviceId },
  }
}
