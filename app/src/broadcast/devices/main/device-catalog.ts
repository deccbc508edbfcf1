import { createHash } from 'node:crypto'
import type { BroadcastAuthority } from '../../shared/main/index.ts'
import { type BroadcastDeviceKind, broadcastCaptureRole, broadcastDeviceKinds } from '../capture-kinds.ts'
import { type BroadcastDevice, type BroadcastDeviceInventory, MOST_DEVICES } from '../device-inventory.ts'

/** A device as the system names it. It never leaves the main process. */
export interface DiscoveredBroadcastDevice {
  key: string
  kind: BroadcastDeviceKind
  label?: string
  /** The sound that belongs to this picture. */
  audioKey?: string
  /** The run of the program that a window belongs to: windows get the number of one that was closed. */
  identity?: string
}

export interface ResolvedBroadcastDevice {
  readonly key: string
  readonly kind: BroadcastDeviceKind
  readonly label: string
}

interface DeviceCatalogOptions {
  /** Throws while nobody may broadcast. */
  authority(): BroadcastAuthority
  discover(): Promise<DiscoveredBroadcastDevice[]>
}

const LONGEST_KEY = 2048
const LONGEST_LABEL = 256
const CONTROL = /[\u0000-\u001f\u007f]/g
const usualLabels = { camera: 'Camera', display: 'Display', 'audio-input': 'Audio input' } as const
const nothing: BroadcastDeviceInventory = { revision: 'empty', devices: [] }

const digest = (...parts: string[]) => createHash('sha256').update(parts.join('\0')).digest('hex')

function checkDevice(device: DiscoveredBroadcastDevice | undefined): DiscoveredBroadcastDevice {
  const key = device?.key
  const named = typeof key === 'string' && key !== '' && key.length <= LONGEST_KEY && key.search(CONTROL) < 0
  if (!named || !broadcastDeviceKinds.includes(device!.kind))
    throw new Error('Capture device identifiers could not be read.')
  return device!
}

/** Turns the system's own names of devices into ones that mean nothing elsewhere, and back when an output is prepared. */
export class BroadcastDeviceCatalog {
  readonly #options: DeviceCatalogOptions
  #scope = ''
  /** Of the latest listing that was begun; every earlier one is outdated. */
  #generation = 0
  #known = new Map<string, ResolvedBroadcastDevice>()
  #inventory = nothing

  constructor(options: DeviceCatalogOptions) {
    this.#options = options
  }

  /** What is there now. Nothing is opened for it. Only the listing that was begun last counts. */
  async refresh(): Promise<BroadcastDeviceInventory> {
    const { creatorId, scope } = this.#owner()
    this.#generation += 1
    const generation = this.#generation
    if (scope !== this.#scope) {
      this.#forget()
      this.#scope = scope
    }
    const found = await this.#options.discover()
    if (generation !== this.#generation || scope !== this.#owner().scope)
      throw new Error('Account or device request changed. Refresh devices again.')
    if (!Array.isArray(found) || found.length > MOST_DEVICES) throw new Error('Capture devices could not be listed.')
    this.#keep(creatorId, found)
    return structuredClone(this.#inventory)
  }

  /** The system's name of a listed device. No other ever takes the place of one that is gone. */
  resolve(id: string, kind: BroadcastDeviceKind): ResolvedBroadcastDevice {
    if (this.#owner().scope !== this.#scope) throw new Error('Refresh devices for this account first.')
    const device = this.#known.get(id)
    if (device?.kind !== kind) throw new Error('The selected capture device is unavailable. Refresh devices.')
    return { ...device }
  }

  clear(): void {
    this.#generation += 1
    this.#scope = ''
    this.#forget()
  }

  #owner(): { creatorId: string; scope: string } {
    const { creatorId, sessionId } = this.#options.authority()
    return { creatorId, scope: `${sessionId}\0${creatorId}` }
  }

  #forget(): void {
    this.#known = new Map()
    this.#inventory = nothing
  }

  #keep(creatorId: string, found: readonly DiscoveredBroadcastDevice[]): void {
    const known = new Map<string, ResolvedBroadcastDevice>()
    const devices: BroadcastDevice[] = []
    for (const entry of found) {
      const { key, kind, label, audioKey, identity } = checkDevice(entry)
      const id = digest(creatorId, kind, key, ...(identity ? [identity] : []))
      if (known.has(id)) continue
      const place = devices.filter((device) => device.kind === kind).length + 1
      const words = typeof label === 'string' ? label.replace(CONTROL, '').trim().slice(0, LONGEST_LABEL) : ''
      const named = { key, kind, label: words || `${usualLabels[kind]} ${place}` }
      const role = broadcastCaptureRole(kind, key)
      known.set(id, named)
      devices.push({
        id,
        kind,
        label: named.label,
        ...(role && { role }),
        ...(audioKey && { audioId: digest(creatorId, 'audio-input', audioKey) }),
      })
    }
    const order = ({ kind, id }: BroadcastDevice) => `${kind} ${id}`
    devices.sort((one, other) => (order(one) < order(other) ? -1 : 1))
    this.#known = known
    this.#inventory = { revision: digest(JSON.stringify(devices)), devices }
  }
}
