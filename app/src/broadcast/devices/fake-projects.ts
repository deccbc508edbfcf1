/*
 * Builds overlay configs and device inventories out of the few fields that a test cares about,
 * with defaults for the others. `projectsWith` normalizes both its default start and its result,
 * so a test gets its overrides in the shape the normalizer leaves them in.
 */
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'
import {
  normalizeOverlayStudioConfig,
  type OverlayStudioConfig,
} from '../../stream/overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../../stream/overlay-projects/project-layout.ts'
import { defaultOverlayWidgetPlacement } from '../../stream/overlay-projects/widget-placement.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastDevice, BroadcastDeviceInventory } from './device-inventory.ts'

type Changes = Partial<Record<BroadcastCanvas, Partial<OverlayStudioFormatLayout>>>

/** A creator's projects, with these fields in the Live project. */
export function projectsWith(
  changes: Changes = {},
  from = normalizeOverlayStudioConfig(undefined),
): OverlayStudioConfig {
  let config = from
  // Each round starts from the config that the round before it left, so changes to two canvases
  // add up.
  for (const [format, fields] of Object.entries(changes) as [BroadcastCanvas, object][])
    config = { ...config, ...withLayoutFields(config, 'live', format, fields) }
  // Cloned first, so the normalizer works on objects that neither `from` nor `changes` shares.
  return normalizeOverlayStudioConfig(structuredClone(config))
}

/** A layout whose camera stands at the right edge, 20 % wide. */
export const withCamera = {
  captureSources: { version: 1, cameraId: 'cam', displayId: null },
  widgets: [{ ...defaultOverlayWidgetPlacement('camera', 'landscape'), xPercent: 70, yPercent: 50, widthPercent: 20 }],
}

export function inventoryOf(...devices: Partial<BroadcastDevice>[]): BroadcastDeviceInventory {
  // The revision is the same for whatever devices are given; a test of a changed list has to set
  // another one itself.
  return { revision: 'first', devices: devices.map((device) => ({ id: '', kind: 'camera', label: '', ...device })) }
}
