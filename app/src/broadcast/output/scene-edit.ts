import { type BroadcastCaptureLayer, normalizeBroadcastLayers } from '../../stream/overlay-projects/capture-layer.ts'
import { placeOfLayer } from '../../stream/overlay-projects/capture-sources.ts'
import { type BroadcastMediaLayer, normalizeBroadcastMedia } from '../../stream/overlay-projects/media-layer.ts'
import { otherFormat, selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../../stream/overlay-projects/project-layout.ts'
import { layerOfPlace, studioCaptureLayers } from '../devices/capture-layers.ts'
import { type BroadcastCanvas, broadcastCanvases, isBroadcastCanvas } from '../shared/canvas.ts'

/** A change of what a broadcast draws into one format of one project. */
export interface BroadcastSceneEdit {
  creatorId: string
  projectId: string
  format: BroadcastCanvas
  /** The format as the editor last saw it, as JSON. Anything that changed since refuses the edit. */
  expectedScene: string
  /** Only its capture and media layers are taken. */
  scene: OverlayStudioScene
  /** Puts the device of this layer on the other format as well. */
  shareDevice?: { layerId: string; deviceId: string | null }
  /** What Undo puts back there. */
  restoreOtherCaptureLayers?: BroadcastCaptureLayer[]
}

type Changes = Partial<Record<BroadcastCanvas, { captureLayers?: unknown; mediaLayers?: unknown }>>

const fileOf = ({ library, assetId }: BroadcastMediaLayer) => `${library}:${assetId}`

/** A file plays once for both formats, so its playback is the same in both. */
function withSharedPlayback(layers: BroadcastMediaLayer[], edited: BroadcastMediaLayer[]): BroadcastMediaLayer[] {
  const settings = new Map(edited.map((layer) => [fileOf(layer), layer]))
  return layers.map((layer) => {
    const { loop, restartOnScene, muted, volume } = settings.get(fileOf(layer)) ?? layer
    return { ...layer, loop, restartOnScene, muted, volume }
  })
}

/** The layer as it first stands in the other format: in the place that its overlays keep free, where it came from one. */
function layerFor(there: OverlayStudioScene, layer: BroadcastCaptureLayer): BroadcastCaptureLayer {
  const place = placeOfLayer(layer.id)
  const { deviceId } = layer
  const choice = { version: 1, cameraId: deviceId, displayId: deviceId }
  const placed = place && layerOfPlace({ ...there, captureSources: choice }, place)
  return placed ? { ...layer, ...placed, name: layer.name } : { ...layer }
}

function withShared(
  there: OverlayStudioScene,
  here: readonly BroadcastCaptureLayer[],
  { layerId, deviceId }: NonNullable<BroadcastSceneEdit['shareDevice']>,
): BroadcastCaptureLayer[] {
  const layer = here.find(({ id }) => id === layerId)
  if (!layer || layer.deviceId !== deviceId) throw new Error('Select a saved layer device before sharing it.')
  const layers = studioCaptureLayers(there)
  const same = layers.find(({ id }) => id === layerId)
  if (same && same.kind !== layer.kind) throw new Error('Capture layer kinds do not match.')
  if (same) return normalizeBroadcastLayers(layers.map((other) => (other === same ? { ...other, deviceId } : other)))
  const added = layerFor(there, layer)
  // A screen that lies beneath everything here would cover the camera there.
  const beneath = layer.kind === 'display' && here.at(-1) === layer
  return normalizeBroadcastLayers(beneath ? [...layers, added] : [added, ...layers])
}

function otherCaptureLayers(
  edit: BroadcastSceneEdit,
  there: OverlayStudioScene,
  here: readonly BroadcastCaptureLayer[],
): BroadcastCaptureLayer[] | undefined {
  const { shareDevice, restoreOtherCaptureLayers } = edit
  if (shareDevice && restoreOtherCaptureLayers) throw new Error('Choose one cross-canvas change.')
  if (restoreOtherCaptureLayers) return normalizeBroadcastLayers(restoreOtherCaptureLayers)
  return shareDevice && withShared(there, here, shareDevice)
}

/** Finds the project that the editor saw, unless it is another one by now. */
function expectedProject(config: OverlayStudioConfig, edit: BroadcastSceneEdit): OverlayStudioScene {
  const { projectId, format, expectedScene, scene } = edit ?? {}
  if (!isBroadcastCanvas(format) || typeof expectedScene !== 'string')
    throw new Error('Reload the saved scene before editing.')
  const saved = config.scenes.find(({ id }) => id === projectId)
  if (!saved) throw new Error('Scene no longer exists. Reload your project.')
  if (JSON.stringify(selectOverlayFormat(saved, format)) !== expectedScene)
    throw new Error('This scene changed. Reload the saved project before editing again.')
  if (scene?.id !== saved.id || scene.canvasFormat !== format) throw new Error('Scene selection changed.')
  return saved
}

/** The projects with this edit. Everything else in them stays, and a refused edit changes nothing. */
export function applyBroadcastSceneEdit(config: OverlayStudioConfig, edit: BroadcastSceneEdit): OverlayStudioConfig {
  const saved = expectedProject(config, edit)
  const { format, projectId, scene } = edit
  const other = otherFormat(format)
  const here = selectOverlayFormat(saved, format)
  const there = selectOverlayFormat(saved, other)
  const changes: Changes = {}
  if (scene.captureLayers !== undefined)
    changes[format] = { captureLayers: normalizeBroadcastLayers(scene.captureLayers) }
  if (scene.mediaLayers !== undefined) {
    const edited = normalizeBroadcastMedia(scene.mediaLayers)
    changes[format] = { ...changes[format], mediaLayers: withSharedPlayback(edited, edited) }
    if (there.mediaLayers !== undefined)
      changes[other] = { mediaLayers: withSharedPlayback(normalizeBroadcastMedia(there.mediaLayers), edited) }
  }
  const layers = studioCaptureLayers({ ...here, ...changes[format] })
  const shared = otherCaptureLayers(edit, there, layers)
  if (shared) changes[other] = { ...changes[other], captureLayers: shared }
  let edited = config
  for (const canvas of broadcastCanvases)
    edited = { ...edited, ...withLayoutFields(edited, projectId, canvas, changes[canvas] ?? {}) }
  return edited
}
