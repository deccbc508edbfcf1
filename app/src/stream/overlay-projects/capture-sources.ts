import { isRecord } from '../../base/core/normalize.ts'
import { isDeviceId } from './layer-rules.ts'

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
