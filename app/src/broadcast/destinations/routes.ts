import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastDestination } from '../shared/ingest.ts'
import type { BroadcastPlatformId } from './platforms.ts'

/** One saved output, with its key: only in the main process. */
export interface BroadcastLiveRoute {
  id: string
  name: string
  canvas: BroadcastCanvas
  enabled: boolean
  platform: BroadcastPlatformId
  destination: BroadcastDestination
}

/** What the window sees of it. */
export interface BroadcastRouteSummary {
  id: string
  name: string
  canvas: BroadcastCanvas
  enabled: boolean
  platform: BroadcastPlatformId
  server: string
  /** Its key asks the platform to test the connection, and to show the stream to nobody. */
  bandwidthTest: boolean
}

/** One change. What it leaves out stays; a new server comes with its key. */
export interface BroadcastRouteUpdate {
  id: string
  name?: string
  platform?: BroadcastPlatformId
  canvas?: BroadcastCanvas
  enabled?: boolean
  server?: string
  key?: string
  remove?: boolean
}

/** The one output of older releases, which becomes the first of the list. */
export interface BroadcastDestinationSummary {
  configured: boolean
  server: string
  issue?: 'storage' | 'saved'
}
