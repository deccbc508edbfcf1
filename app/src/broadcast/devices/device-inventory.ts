import type { BroadcastCaptureRole, BroadcastDeviceKind } from './capture-kinds.ts'

/** A camera, a screen, a window or a sound as the main window knows it. */
export interface BroadcastDevice {
  /** Says nothing about the device, and is another one for every creator. */
  readonly id: string
  readonly kind: BroadcastDeviceKind
  readonly label: string
  readonly role?: BroadcastCaptureRole
  /** The sound of this very window, among the same devices. */
  readonly audioId?: string
}

export interface BroadcastDeviceInventory {
  /** Another one whenever a device came, went or changed its name. */
  readonly revision: string
  readonly devices: readonly BroadcastDevice[]
}

export const MOST_DEVICES = 256

export function findDevice(
  { devices }: BroadcastDeviceInventory,
  kind: BroadcastDeviceKind,
  id: string,
): BroadcastDevice | undefined {
  return devices.find((device) => device.id === id && device.kind === kind)
}

/** Why a creator finds neither camera nor screen among what was just listed; nothing when there is one. */
export function whyNothingToCapture(inventory: BroadcastDeviceInventory | undefined): string | undefined {
  if (!inventory) return 'Capture devices could not be listed. Check device access, then refresh again.'
  if (inventory.devices.some(({ kind }) => kind !== 'audio-input')) return undefined
  return 'No camera or display was found. Check device connections and operating-system permissions.'
}

/** All of one kind in the order in which people look for one. What isn't listed yet has none. */
export function devicesOf(inventory: BroadcastDeviceInventory | undefined, kind: BroadcastDeviceKind | undefined) {
  const devices = inventory?.devices.filter((device) => device.kind === kind) ?? []
  return devices.sort((one, other) => one.label.localeCompare(other.label, undefined, { numeric: true }))
}
