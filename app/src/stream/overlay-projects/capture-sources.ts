import { isRecord } from '../../base/core/normalize.ts'
import { isDeviceId } from './layer-rules.ts'
import type { OverlayStudioFormatLayout } from './project-fields.ts'
import type { OverlayStudioWidgetPlacement } from './widget-placement.ts'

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
