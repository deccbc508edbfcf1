/*
 * Turns a broadcast plan and the current device list into a complete description of the output, or
 * throws at the first thing that doesn't fit. The list and the sound ids are checked first, then
 * missing sources are looked for, and only then is each canvas composed: its capture sources are
 * chosen from layers or from the older choice, and their boxes become pixels. Each scene is then
 * checked for media whose settings differ between its canvases. The result is a deep copy, so it
 * shares no objects with the plan or the inventory.
 */
import { normalizeBroadcastLayers } from '../../stream/overlay-projects/capture-layer.ts'
import { normalizeBroadcastCaptureSources } from '../../stream/overlay-projects/capture-sources.ts'
import { isDeviceId } from '../../stream/overlay-projects/layer-rules.ts'
import {
  type BroadcastMediaAsset,
  type ResolvedMediaLayer,
  resolveBroadcastMedia,
} from '../../stream/overlay-projects/media-layer.ts'
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import type { BroadcastCanvas, CanvasSize } from '../shared/canvas.ts'
import type { BroadcastCanvasMode, BroadcastPlan, BroadcastPlanCanvas } from './broadcast-plan.ts'
import { type BroadcastDeviceKind, broadcastDeviceKinds } from './capture-kinds.ts'
import { type BroadcastDevice, type BroadcastDeviceInventory, findDevice, MOST_DEVICES } from './device-inventory.ts'
import { unavailableBroadcastSource, unavailableSourceError } from './missing-source.ts'
import { MOST_SOUNDS } from './mixer.ts'

/** A box in pixels of its canvas. */
export interface BroadcastCapturePlacement extends CanvasSize {
  /**
   * The top left corner, whereas the boxes of the projects are given by their centre.
   */
  x: number
  y: number
  opacity: number
}

export interface BroadcastCaptureInput {
  device: BroadcastDevice
  placement: BroadcastCapturePlacement
  fit: 'contain'
}

export interface BroadcastCompositionCanvas extends CanvasSize {
  format: BroadcastCanvas
  /** The backmost first. */
  inputs: BroadcastCaptureInput[]
  media: ResolvedMediaLayer[]
  /** What the overlay pages draw. */
  graphics: OverlayStudioScene
}

export interface BroadcastCompositionScene {
  id: string
  name: string
  canvases: BroadcastCompositionCanvas[]
}

/** Exactly what a prepared output shows and plays. Nothing that changes afterwards changes it. */
export interface BroadcastCompositionInput {
  version: 1
  planId: string
  creatorId: string
  /**
   * The revision of the device list that the sources were checked against.
   */
  inventoryRevision: string
  mode: BroadcastCanvasMode
  scenes: BroadcastCompositionScene[]
  /**
   * In the order in which the sounds were chosen.
   */
  audio: BroadcastDevice[]
  assets: BroadcastPlan['assets']
}

/** The centre and the size of a box, in percent of its canvas. */
interface PercentBox {
  /** A camera without a height is 4:3, everything else 16:9. */
  id: string
  xPercent: number
  yPercent: number
  widthPercent: number
  heightPercent?: number
  opacity?: number
}

/** Pixels that a box may lie outside: boxes at the very edge are rounded. */
const TOLERANCE = 0.001
const LONGEST_REVISION = 128
const LONGEST_LABEL = 256

/**
 * Gameplay at 50 %, 50 % and 20 % wide on 1920 by 1080 is 384 wide and, at 16:9, 216 high, so its
 * corner is at 960 - 192 = 768 and 540 - 108 = 432. A height that is derived follows from the
 * width in pixels, not from the height of the canvas, which keeps the shape the same on a portrait
 * canvas.
 */
export function capturePlacement(box: PercentBox, width: number, height: number): BroadcastCapturePlacement {
  const boxWidth = (box.widthPercent * width) / 100
  const shape = box.id === 'camera' ? 4 / 3 : 16 / 9
  const boxHeight = box.heightPercent === undefined ? boxWidth / shape : (box.heightPercent * height) / 100
  const x = (box.xPercent * width) / 100 - boxWidth / 2
  const y = (box.yPercent * height) / 100 - boxHeight / 2
  const opacity = box.opacity ?? 1
  const known = [width, height, x, y, boxWidth, boxHeight, opacity].every(Number.isFinite)
  const visible = width > 0 && height > 0 && boxWidth > 0 && boxHeight > 0 && opacity >= 0 && opacity <= 1
  const inside =
    x >= -TOLERANCE && y >= -TOLERANCE && x + boxWidth <= width + TOLERANCE && y + boxHeight <= height + TOLERANCE
  if (!known || !visible || !inside)
    throw new Error('Keep selected camera and gameplay boxes inside the canvas before preparing output.')
  // Takes away what the tolerance let through on the left and top, so that x and y are never
  // negative.
  return { x: Math.max(0, x), y: Math.max(0, y), width: boxWidth, height: boxHeight, opacity }
}

/**
 * Takes unknown because the entries are tested at run time, whatever their type promises. Null
 * becomes an empty object and fails on its id.
 */
function isDevice(device: unknown): boolean {
  const { id, kind, label } = (device ?? {}) as Partial<BroadcastDevice>
  const labelled = typeof label === 'string' && label.length <= LONGEST_LABEL
  return isDeviceId(id) && broadcastDeviceKinds.some((known) => known === kind) && labelled
}

function checkInventory({ revision, devices }: BroadcastDeviceInventory): void {
  const revised = typeof revision === 'string' && revision !== '' && revision.length <= LONGEST_REVISION
  const listed = Array.isArray(devices) && devices.length <= MOST_DEVICES && devices.every(isDevice)
  // The order matters: the ids are read only once the list is known to be an array of proper
  // devices. Two devices with one id are refused, as a choice by id would be ambiguous.
  if (!revised || !listed || new Set(devices.map(({ id }) => id)).size < devices.length)
    throw new Error('Refresh the capture device list before preparing output.')
}

function deviceOf(inventory: BroadcastDeviceInventory, kind: BroadcastDeviceKind, id: string): BroadcastDevice {
  const device = findDevice(inventory, kind, id)
  if (!device) throw new Error('A selected capture device is unavailable. Select it again before preparing output.')
  return device
}

type Chosen = PercentBox & { device: BroadcastDevice }

/** The older choice: what stands in the places that the overlays keep free, the camera on top. */
function chosenForPlaces(scene: OverlayStudioScene, inventory: BroadcastDeviceInventory): Chosen[] {
  const { displayId, cameraId } = normalizeBroadcastCaptureSources(scene.captureSources) ?? {}
  // Inputs are drawn from the back to the front, so gameplay has to come before the camera.
  const places = [
    { id: 'gameplay', kind: 'display', deviceId: displayId },
    { id: 'camera', kind: 'camera', deviceId: cameraId },
  ] as const
  return places.flatMap(({ id, kind, deviceId }) => {
    if (!deviceId) return []
    const widget = scene.widgets.find((placed) => placed.id === id)
    if (!widget) throw new Error('Add a placement for the selected capture source in Project Editor.')
    // A place with opacity 0 is dropped before its device is looked up, but it must have a
    // placement all the same.
    return widget.opacity === 0 ? [] : [{ ...widget, device: deviceOf(inventory, kind, deviceId) }]
  })
}

function chosenInLayers(scene: OverlayStudioScene, inventory: BroadcastDeviceInventory): Chosen[] {
  // Refused even where layers have taken its place: a choice that isn't understood stays a fault.
  normalizeBroadcastCaptureSources(scene.captureSources)
  // Layers are saved topmost first, while inputs need the backmost first.
  return normalizeBroadcastLayers(scene.captureLayers)
    .reverse()
    .flatMap(({ kind, deviceId, visible, opacity, ...layer }) => {
      // Hidden, fully transparent and empty layers go before the lookup, so a device that is gone
      // doesn't matter for them.
      if (!visible || opacity === 0 || deviceId === null) return []
      // Replaces the layer's own id, because capturePlacement tells a camera's shape by the id
      // "camera".
      const id = kind === 'camera' ? 'camera' : 'gameplay'
      return [{ ...layer, opacity, id, device: deviceOf(inventory, kind, deviceId) }]
    })
}

function compose(
  { format, width, height, scene }: BroadcastPlanCanvas,
  inventory: BroadcastDeviceInventory,
  files: readonly BroadcastMediaAsset[],
): BroadcastCompositionCanvas {
  // Only a missing list leads to the older choice. An empty one means that nothing is captured.
  const choose = scene.captureLayers === undefined ? chosenForPlaces : chosenInLayers
  const inputs = choose(scene, inventory).map(({ device, ...box }) => ({
    device,
    placement: capturePlacement(box, width, height),
    fit: 'contain' as const,
  }))
  return { format, width, height, inputs, media: resolveBroadcastMedia(scene.mediaLayers, files), graphics: scene }
}

/** A file plays once for all canvases, so it can't be loud on one and silent on another. */
function checkSharedMedia({ canvases }: BroadcastCompositionScene): void {
  // Lives for one scene, so two scenes may play the same file with different settings.
  const known = new Map<string, string>()
  for (const { library, assetId, loop, restartOnScene, muted, volume } of canvases.flatMap(({ media }) => media)) {
    const file = `${library}:${assetId}`
    const settings = JSON.stringify([loop, restartOnScene, muted, volume])
    // The first use of a file sets the rule: volume 1 on one canvas and 0.5 on the next gives two
    // different texts, and throws. A file not met before is compared with itself and passes.
    if ((known.get(file) ?? settings) !== settings)
      throw new Error('Use matching playback and Sound settings for the same media file across canvases.')
    known.set(file, settings)
  }
}

/** The creator's own videos, as scenes play them. */
export function studioVideos({ assets }: Pick<BroadcastPlan, 'assets'>): BroadcastMediaAsset[] {
  // Other assets are left out here, though the input still carries the full list of assets.
  const videos = assets.filter(({ mediaType }) => mediaType === 'video')
  return videos.map(({ id, name }) => ({ id, library: 'studio', name, kind: 'video' }))
}

/** What the plan comes to on this computer, or the first sentence that says why it can't. Nothing is opened for it. */
export function prepareBroadcastCompositionInput(
  plan: Omit<BroadcastPlan, 'snapshot'>,
  inventory: BroadcastDeviceInventory,
  audioIds: readonly string[] = [],
  sharedMedia: readonly BroadcastMediaAsset[] = [],
): BroadcastCompositionInput {
  checkInventory(inventory)
  // A set drops repeated ids, so a smaller size than the list means that a sound was chosen twice.
  if (!Array.isArray(audioIds) || audioIds.length > MOST_SOUNDS || new Set(audioIds).size < audioIds.length)
    throw new Error('Choose up to four distinct audio inputs.')
  // Asked before anything is composed, so that a missing source is reported with its place in the
  // plan and not by the plainer error of deviceOf.
  const missing = unavailableBroadcastSource(plan.scenes, inventory, audioIds)
  if (missing) throw unavailableSourceError(missing)
  const files = [...studioVideos(plan), ...sharedMedia]
  const scenes = plan.scenes.map(({ id, name, canvases }) => {
    const scene = { id, name, canvases: canvases.map((canvas) => compose(canvas, inventory, files)) }
    checkSharedMedia(scene)
    return scene
  })
  // Without the copy, graphics would still be the plan's own scene, and a later edit to the plan
  // would change a prepared output.
  return structuredClone({
    version: 1,
    planId: plan.id,
    creatorId: plan.creatorId,
    inventoryRevision: inventory.revision,
    mode: plan.mode,
    scenes,
    audio: audioIds.map((id) => deviceOf(inventory, 'audio-input', id)),
    assets: plan.assets,
  })
}
