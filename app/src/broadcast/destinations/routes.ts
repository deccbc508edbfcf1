import { isRecord } from '../../base/core/normalize.ts'
import { type BroadcastCanvas, isBroadcastCanvas, MAX_BROADCAST_OUTPUTS } from '../shared/canvas.ts'
import type { BroadcastDestination } from '../shared/ingest.ts'
import {
  broadcastBandwidthTest,
  broadcastConnectionUrl,
  broadcastServerIdentity,
  keyIssue,
  savedBroadcastDestination,
  serverHoldsKey,
  validateBroadcastDestination,
} from './destination.ts'
import { type BroadcastPlatformId, savedBroadcastPlatform, validateBroadcastPlatformDestination } from './platforms.ts'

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
  /** The id of another output that is turned on and has the same server and key. A platform takes only one of them. */
  sameStreamAs?: string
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

const LONGEST_NAME = 60

const isOutputId = (id: unknown): id is string => typeof id === 'string' && /^[A-Za-z0-9-]{1,64}$/.test(id)

const isOutputName = (name: unknown): name is string =>
  typeof name === 'string' && name.length <= LONGEST_NAME && name.trim() !== '' && !/[\u0000-\u001f\u007f]/.test(name)

export function validateBroadcastRoute(value: unknown): BroadcastLiveRoute {
  const { id, name, canvas, enabled, platform, destination } = isRecord(value) ? value : {}
  if (!isOutputId(id) || !isOutputName(name) || !isBroadcastCanvas(canvas) || typeof enabled !== 'boolean') {
    throw new Error('Choose an output name and canvas.')
  }
  const checked = validateBroadcastDestination(destination)
  return {
    id,
    name: name.trim(),
    canvas,
    enabled,
    platform: savedBroadcastPlatform(platform, checked.server),
    destination: checked,
  }
}

/** A saved list. Anything wrong in it makes all of it unreadable: part of a list would be taken for the whole. */
export function validateBroadcastRoutes(value: unknown): BroadcastLiveRoute[] {
  const routes = Array.isArray(value)
    ? value.map((route) =>
        validateBroadcastRoute({ ...route, destination: savedBroadcastDestination(route?.destination) }),
      )
    : undefined
  if (!routes || routes.length > MAX_BROADCAST_OUTPUTS || new Set(routes.map(({ id }) => id)).size < routes.length) {
    throw new Error('This is no list of outputs.')
  }
  return routes
}

export function broadcastRouteSummary({ destination, ...route }: BroadcastLiveRoute): BroadcastRouteSummary {
  return { ...route, server: destination.server, bandwidthTest: broadcastBandwidthTest(destination) }
}

/** What the window sees of a list. */
export function broadcastRouteSummaries(routes: readonly BroadcastLiveRoute[]): BroadcastRouteSummary[] {
  const known = new Map<string, string>()
  return routes.map((route) => {
    const summary = broadcastRouteSummary(route)
    if (!route.enabled) return summary
    const address = broadcastConnectionUrl(route.destination)
    const sameStreamAs = known.get(address)
    if (sameStreamAs !== undefined) return { ...summary, sameStreamAs }
    known.set(address, route.id)
    return summary
  })
}

/** The destination after a change. A saved key never follows to another server. */
function changedDestination(
  saved: BroadcastDestination | undefined,
  { server, key }: BroadcastRouteUpdate,
): BroadcastDestination | undefined {
  if (server !== undefined && key !== undefined) return { server, key }
  if (server === undefined && key === undefined) return saved
  if (saved && server !== undefined && broadcastServerIdentity(server) === saved.server) return saved
  throw new Error('Enter the stream server and its key together.')
}

/** The list after one change; the given one stays as it is. Throws a sentence that holds neither server nor key. */
export function updatedBroadcastRoutes(
  routes: readonly BroadcastLiveRoute[],
  change: BroadcastRouteUpdate,
): BroadcastLiveRoute[] {
  if (change.remove === true) return routes.filter(({ id }) => id !== change.id)
  const saved = routes.find(({ id }) => id === change.id)
  if (!saved && routes.length >= MAX_BROADCAST_OUTPUTS) {
    throw new Error('All six outputs are in use. Remove one to add another.')
  }
  const { id, name, canvas, enabled, platform } = { canvas: 'landscape', enabled: true, ...saved, ...given(change) }
  const destination = changedDestination(saved?.destination, change)
  const next = validateBroadcastRoute({ id, name, canvas, enabled, platform, destination })
  const { server, key, platform: newPlatform } = change
  // Names, canvas and the switch of an output can be changed also while its server is incomplete.
  if (server !== undefined || key !== undefined || newPlatform !== undefined) {
    validateBroadcastPlatformDestination(next.platform, next.destination)
  }
  if (destination !== saved?.destination && serverHoldsKey(next.destination)) throw new Error(keyIssue)
  return saved ? routes.map((route) => (route === saved ? next : route)) : [...routes, next]
}

function given(change: BroadcastRouteUpdate): Partial<BroadcastRouteUpdate> {
  return Object.fromEntries(Object.entries(change).filter(([, value]) => value !== undefined))
}
