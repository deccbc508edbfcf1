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
