import type { BroadcastDestination } from '../shared/ingest.ts'
import { broadcastConnectionDestination, destinationUnreadable, keyIssue } from './destination.ts'

/** What the platform expects to hear of one stream. Only `playpath` holds the key. */
export interface BroadcastIngestPlan {
  readonly secure: boolean
  readonly host: string
  readonly port: number
  readonly app: string
  readonly tcUrl: string
  readonly playpath: string
}

/** Its sentence never repeats a server or a key. */
export class BroadcastIngestPlanError extends Error {}

export const serverFormIssue = 'This stream server format is not supported. Enter the server and stream key separately.'
export const serverPathIssue =
  'Add the application path to the stream server (for example /app), and enter the stream key separately.'

const ON_DEMAND = '/ondemand/'

/** Application and stream name, cut where FFmpeg's own client cuts an address. */
function splitPath(path: string): { app: string; name: string } {
  if (path.startsWith(ON_DEMAND)) return { app: 'ondemand', name: path.slice(ON_DEMAND.length) }
  const first = path.indexOf('/', 1)
  if (first < 0) return { app: path.slice(1), name: '' }
  const colon = path.indexOf(':', first + 1)
  const second = path.indexOf('/', first + 1)
  const end = second < 0 || (colon >= 0 && colon < second) ? first : second
  return { app: path.slice(1, end), name: path.slice(end + 1) }
}

function playpathOf(name: string): string {
  if (!name.includes(':') && /\.(?:f4v|mp4)$/.test(name)) return `mp4:${name}`
  return name.endsWith('.flv') ? name.slice(0, -4) : name
}

/**
 * Where to connect, and under which name to publish. The application comes from the server alone: it stands on the
 * program's command line, where no part of a key may be.
 */
export function broadcastIngestPlan(destination: BroadcastDestination): BroadcastIngestPlan {
  const { server, key } = broadcastConnectionDestination(destination)
  const address = new URL(server)
  const secure = address.protocol === 'rtmps:'
  const host = address.hostname.replace(/^\[|\]$/g, '')
  const port = Number(address.port || (secure ? 443 : 1935))
  if (!host || port < 1 || port > 65_535) throw new BroadcastIngestPlanError(destinationUnreadable)

  const path = `${address.pathname.replace(/\/$/, '')}/${key}`
  if (/\?.*slist=/s.test(path)) throw new BroadcastIngestPlanError(serverFormIssue)
  const { app, name } = splitPath(path)
  if (!name?.endsWith(key)) throw new BroadcastIngestPlanError(serverPathIssue)
  const playpath = playpathOf(name)
  if (!playpath) throw new BroadcastIngestPlanError(keyIssue)
  const tcUrl = `${secure ? 'rtmps' : 'rtmp'}://${host.includes(':') ? `[${host}]` : host}:${port}/${app}`
  return { secure, host, port, app, tcUrl, playpath }
}
