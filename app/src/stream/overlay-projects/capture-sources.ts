import { isRecord, type UnknownRecord } from '../../base/core/normalize.ts'
import { isDeviceId, isInsideCanvas } from './layer-rules.ts'
import type { OverlayStudioFormatLayout } from './project-fields.ts'
import { canvasSizes, type OverlayStudioCanvasFormat, type OverlayStudioWidgetPlacement } from './widget-placement.ts'

/** The devices that an older choice puts where a format has its places for the camera and the game. */
export interface BroadcastCaptureSources {
  version: 1
  cameraId: string | null
  displayId: string | null
}

function deviceId(value: unknown): string | null {
  if (value === undefined || value === null) return null
  if (!isDeviceId(value)) throw new Error('Invalid capture source selection.')
  return value
}

/**
 * A saved choice as a new record; nothing where none was made. One that isn't understood is refused, never replaced:
 * another device than the chosen one could show what viewers mustn't see.
 */
export function normalizeBroadcastCaptureSources(value: unknown): BroadcastCaptureSources | undefined {
  if (value === undefined || value === null) return undefined
  if (!isRecord(value)) throw new Error('Invalid capture source settings.')
  const { version, cameraId, displayId, ...others } = value
  if (version !== 1 || Object.keys(others).length > 0) throw new Error('Unsupported capture source settings.')
  return { version, cameraId: deviceId(cameraId), displayId: deviceId(displayId) }
}

/**
 * The boxes of another design, with those in which devices are captured: as long as nothing else says where they are seen,
 * a box that is gone or invisible would switch the camera off.
 */
export function withCapturedPlaces(
  widgets: OverlayStudioWidgetPlacement[],
  { captureLayers, captureSources, widgets: before }: OverlayStudioFormatLayout,
): OverlayStudioWidgetPlacement[] {
  const { cameraId, displayId } = normalizeBroadcastCaptureSources(captureSources) ?? {}
  if (captureLayers !== undefined || (!cameraId && !displayId)) return widgets
  const captured = before.filter(({ id }) => (id === 'camera' && cameraId) || (id === 'gameplay' && displayId))
  const lost = captured.filter((box) => widgets.every(({ id, opacity }) => id !== box.id || opacity === 0))
  return [...widgets.filter(({ id }) => lost.every((box) => box.id !== id)), ...lost]
}

/** The places that the overlays keep free for what is captured, and the shape of one that only says how wide it is. */
const shapes = { camera: 4 / 3, gameplay: 16 / 9 } as const
export type CapturePlace = keyof typeof shapes
const capturePlaces = Object.keys(shapes) as CapturePlace[]

/** Names the layer that stands in such a place. */
export function layerIdOf(place: CapturePlace): string {
  return `capture-legacy-${place}`
}

export function placeOfLayer(layerId: unknown): CapturePlace | undefined {
  return capturePlaces.find((place) => layerId === layerIdOf(place))
}

type Box = Pick<OverlayStudioWidgetPlacement, 'xPercent' | 'yPercent' | 'widthPercent'> & { heightPercent: number }

/** What such a place takes of the canvas, in percent. */
export function capturedBox(
  place: CapturePlace,
  { xPercent, yPercent, widthPercent, heightPercent }: OverlayStudioWidgetPlacement,
  format: OverlayStudioCanvasFormat,
): Box {
  const { width, height } = canvasSizes[format]
  const usual = (widthPercent * width) / height / shapes[place]
  return { xPercent, yPercent, widthPercent, heightPercent: heightPercent ?? usual }
}

function isAt(layer: UnknownRecord, box: Box): boolean {
  return Object.entries(box).every(([name, value]) => Math.abs(Number(layer[name]) - value) < 0.01)
}

/**
 * An edit of a layout that moves the place of a camera or a game, with the layer that stands in it: its frame would stay
 * empty. What the creator has put elsewhere, or locked, stays there.
 */
export function withCapturesMoved(
  { canvasFormat, captureLayers, widgets }: OverlayStudioFormatLayout,
  edit: Partial<OverlayStudioFormatLayout>,
): Partial<OverlayStudioFormatLayout> {
  const isArranged = 'captureLayers' in edit && JSON.stringify(edit.captureLayers) !== JSON.stringify(captureLayers)
  if (!edit.widgets || edit.widgets === widgets || !Array.isArray(captureLayers) || isArranged) return edit
  const boxOf = (boxes: readonly OverlayStudioWidgetPlacement[], place: CapturePlace) => {
    const placed = boxes.find(({ id }) => id === place)
    return placed && capturedBox(place, placed, canvasFormat)
  }
  const moved = captureLayers.map((layer: UnknownRecord) => {
    const place = placeOfLayer(layer.id)
    const [before, after] = [widgets, edit.widgets!].map((boxes) => place && boxOf(boxes, place))
    const follows =
      before && after && !layer.locked && isAt(layer, before) && !isAt(layer, after) && isInsideCanvas(after)
    return follows ? { ...layer, ...after } : layer
  })
  return moved.some((layer, at) => layer !== captureLayers[at]) ? { ...edit, captureLayers: moved } : edit
}
