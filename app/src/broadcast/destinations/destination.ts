import { isRecord } from '../../base/core/normalize.ts'
import type { BroadcastDestination } from '../shared/ingest.ts'
import { broadcastConnectionServer, withoutTrailingSlash } from './platforms.ts'

export { TWITCH_LEGACY_RTMP_SERVER, TWITCH_RTMPS_SERVER } from './platforms.ts'

export const destinationIncomplete = 'Enter a stream server and stream key.'
export const destinationUnreadable = 'Enter a valid RTMP or RTMPS stream server.'
export const destinationWithExtras =
  'Use an RTMP or RTMPS server without credentials or query parameters. Enter its key separately.'

export const keyIssue = 'Enter the stream server and stream key separately.'

const LONGEST = 2048
const SPACE_OR_CONTROL = /[\s\u0000-\u001f\u007f]/

const isPlain = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= LONGEST && !SPACE_OR_CONTROL.test(value)

/** One form for every way to write a server; nothing for what is none, or could hide a secret. */
export function broadcastServerIdentity(server: string): string | undefined {
  const address = URL.parse(server.trim())
  if (!address || !['rtmp:', 'rtmps:'].includes(address.protocol) || !address.hostname) return undefined
  if (address.username || address.password || /[?#]/.test(server)) return undefined
  return withoutTrailingSlash(address.href)
}

/** Earlier releases also saved servers that end in "?" or "#", which say nothing. */
export function savedBroadcastDestination(value: unknown): BroadcastDestination {
  const { server, ...rest } = isRecord(value) ? value : {}
  return validateBroadcastDestination({
    ...rest,
    server: typeof server === 'string' ? server.replace(/[?#]+$/, '') : server,
  })
}

/** A new record with the server in one form, and the key exactly as it was given. No sentence repeats either. */
export function validateBroadcastDestination(value: unknown): BroadcastDestination {
  if (!isRecord(value) || !isPlain(value.server) || !isPlain(value.key) || !value.key) {
    throw new Error(destinationIncomplete)
  }
  if (!URL.canParse(value.server)) throw new Error(destinationUnreadable)
  const server = broadcastServerIdentity(value.server)
  if (!server) throw new Error(destinationWithExtras)
  if (server.length > LONGEST) throw new Error(destinationIncomplete)
  return { server, key: value.key }
}

/** On a server of one's own, a stream may be called like the application that takes it: "live". No key is so plain. */
const PLAIN_NAME = /^[a-z]{1,8}\d?$/i

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The key was pasted into the server as well, which is shown in the clear. */
export function serverHoldsKey({ server, key }: BroadcastDestination): boolean {
  const path = decoded(withoutTrailingSlash(server).replace(/^\w+:\/\/[^/]+/, ''))
  const names = [key, ...key.split('?', 1), ...key.split('#', 1)].filter(Boolean).map(decoded)
  return names.some((name) => path.endsWith(`/${name}`) && !(path === `/${name}` && PLAIN_NAME.test(name)))
}

const joined = ({ server, key }: BroadcastDestination) => `${server}/${key}`

/** Only to be compared, never to be shown. */
export function broadcastIngestUrl(destination: BroadcastDestination): string {
  return joined(validateBroadcastDestination(destination))
}

export function broadcastConnectionDestination(destination: BroadcastDestination): BroadcastDestination {
  const { server, key } = validateBroadcastDestination(destination)
  return { server: broadcastConnectionServer(server), key }
}

/** Two outputs are the same when these are. It holds the key. */
export function broadcastConnectionUrl(destination: BroadcastDestination): string {
  return joined(broadcastConnectionDestination(destination))
}

/** Whether the key asks the platform to test the connection, and to show the stream to nobody. */
export function broadcastBandwidthTest(destination: BroadcastDestination): boolean {
  return URL.parse(broadcastIngestUrl(destination))?.searchParams.get('bandwidthtest') === 'true'
}
