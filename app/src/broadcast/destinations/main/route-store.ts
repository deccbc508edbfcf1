import type { BroadcastDestination } from '../../shared/ingest.ts'
import { savedBroadcastPlatform } from '../platforms.ts'
import {
  type BroadcastLiveRoute,
  type BroadcastRouteSummary,
  type BroadcastRouteUpdate,
  broadcastRouteSummaries,
  updatedBroadcastRoutes,
  validateBroadcastRoutes,
} from '../routes.ts'
import { ProtectedFile, type ProtectedFileOptions } from './protected-file.ts'

/** Six outputs with the longest names and keys fit in three times over. */
const LARGEST = 256 * 1024
const unreadable = 'Saved outputs could not be read. They were kept as they are.'

export interface BroadcastRouteStoreOptions extends Omit<ProtectedFileOptions, 'largest'> {
  /** The one destination of an older release, until the first output is saved here. */
  legacy(): Promise<BroadcastDestination | null>
}

/** A creator's outputs. Only `resolve` tells their keys. */
export class BroadcastRouteStore {
  readonly #legacy: BroadcastRouteStoreOptions['legacy']
  readonly #file: ProtectedFile<BroadcastLiveRoute[]>

  constructor({ legacy, ...file }: BroadcastRouteStoreOptions) {
    this.#legacy = legacy
    this.#file = new ProtectedFile({ ...file, largest: LARGEST }, validateBroadcastRoutes)
  }

  async list(): Promise<BroadcastRouteSummary[]> {
    return broadcastRouteSummaries(await this.#read())
  }

  /** Those that go live. */
  async resolve(): Promise<BroadcastLiveRoute[]> {
    return (await this.#read()).filter(({ enabled }) => enabled)
  }

  async update(change: BroadcastRouteUpdate): Promise<BroadcastRouteSummary[]> {
    const routes = updatedBroadcastRoutes(await this.#read(), change)
    await this.#file.write(routes)
    return broadcastRouteSummaries(routes)
  }

  renew(): Promise<void> {
    return this.#file.renew()
  }

  async #read(): Promise<BroadcastLiveRoute[]> {
    const saved = await this.#file.read(unreadable)
    if (saved) return saved
    const destination = await this.#legacy()
    if (!destination) return []
    const platform = savedBroadcastPlatform(undefined, destination.server)
    return [{ id: 'primary', name: 'Stream', canvas: 'landscape', enabled: true, platform, destination }]
  }
}
