import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import { type BroadcastCanvas, isBroadcastCanvas } from '../shared/canvas.ts'
import { plainFields } from '../shared/plain-record.ts'
import type { BroadcastDeviceKind } from './capture-kinds.ts'
import { studioCaptureLayers } from './capture-layers.ts'
import { type BroadcastDeviceInventory, findDevice } from './device-inventory.ts'

/** Where a device is missing. It says neither which one nor its name, so it may stand in errors and reports. */
export interface MissingBroadcastSource {
  kind: BroadcastDeviceKind
  /** Among the chosen scenes; -1 for a sound, which belongs to none. */
  sceneIndex: number
  canvas: BroadcastCanvas | null
  /** Among the scene's capture layers, or among the chosen sounds. */
  index: number
}

export interface ScenesToSearch {
  readonly canvases: readonly { readonly format: BroadcastCanvas; readonly scene: OverlayStudioScene }[]
}

const LAST_LAYER = 15
const LAST_SOUND = 3
const MARKER = /\[QIV_MISSING_SOURCE:(camera|display|audio-input):(-?\d{1,2}):(landscape|portrait|none):(\d{1,2})\]/g

function missingOnCanvas(
  scene: OverlayStudioScene,
  inventory: BroadcastDeviceInventory,
): Pick<MissingBroadcastSource, 'kind' | 'index'> | undefined {
  const layers = studioCaptureLayers(scene)
  const index = layers.findIndex(
    ({ visible, opacity, deviceId, kind }) =>
      visible && opacity > 0 && deviceId !== null && !findDevice(inventory, kind, deviceId),
  )
  return index < 0 ? undefined : { kind: layers[index]!.kind, index }
}

/** The first device that a broadcast needs and the computer no longer has. */
export function unavailableBroadcastSource(
  scenes: readonly ScenesToSearch[],
  inventory: BroadcastDeviceInventory,
  audioIds: readonly string[],
): MissingBroadcastSource | undefined {
  for (const [sceneIndex, { canvases }] of scenes.entries()) {
    for (const { format, scene } of canvases) {
      const missing = missingOnCanvas(scene, inventory)
      if (missing) return { kind: missing.kind, sceneIndex, canvas: format, index: missing.index }
    }
  }
  const index = audioIds.findIndex((id) => !findDevice(inventory, 'audio-input', id))
  return index < 0 ? undefined : { kind: 'audio-input', sceneIndex: -1, canvas: null, index }
}

export function unavailableSourceError({ kind, sceneIndex, canvas, index }: MissingBroadcastSource): Error {
  const place = `[QIV_MISSING_SOURCE:${kind}:${sceneIndex}:${canvas ?? 'none'}:${index}]`
  return new Error(`A selected capture device is unavailable. ${place}`)
}

/** Any value as such a place, without whatever else it carries; nothing when it is none. */
export function missingBroadcastSource(value: unknown): MissingBroadcastSource | undefined {
  const { kind, sceneIndex, canvas, index } = plainFields(value, ['kind', 'sceneIndex', 'canvas', 'index'])
  if (!Number.isInteger(index) || (index as number) < 0) return undefined
  const place = index as number
  if (kind === 'audio-input') {
    return sceneIndex === -1 && canvas === null && place <= LAST_SOUND
      ? { kind, sceneIndex, canvas, index: place }
      : undefined
  }
  if ((kind !== 'camera' && kind !== 'display') || (sceneIndex !== 0 && sceneIndex !== 1)) return undefined
  return isBroadcastCanvas(canvas) && place <= LAST_LAYER ? { kind, sceneIndex, canvas, index: place } : undefined
}

/** Reads the place back from an error that came from the main process, with whatever was put in front of its words. */
export function unavailableSourceFromError(error: unknown): MissingBroadcastSource | undefined {
  const [found, another] = error instanceof Error ? [...error.message.matchAll(MARKER)] : []
  if (!found || another) return undefined
  const [, kind, sceneIndex, canvas, index] = found
  return missingBroadcastSource({
    kind,
    sceneIndex: Number(sceneIndex),
    canvas: canvas === 'none' ? null : canvas,
    index: Number(index),
  })
}
