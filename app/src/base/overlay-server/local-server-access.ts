import { remembered } from '../core/remembered.ts'

const LOCAL_SERVER_ALLOWED_HEADERS = 'content-type, x-qiv-local-token'
const LOCAL_SERVER_ALLOWED_METHODS = 'GET, POST, OPTIONS'

/** What the policy reads of a request. */
export interface LocalServerRequest {
  /** The port on which the connection arrived. */
  localPort?: number
  host?: string
  method?: string
  /** A list when the header was sent more than once. */
  origin?: string | readonly string[]
}

export type LocalServerDecision =
  | { allowed: true; headers: Record<string, string>; preflight: boolean }
  | { allowed: false; status: 421 | 403; reason: string }

const FOREIGN_ORIGIN: LocalServerDecision = {
  allowed: false,
  status: 403,
  reason: 'Request origin is not allowed.',
}

/** The origins of the service's addresses: what a hosted page may call the overlay server from. */
export function localServerTrustedOrigins(...bases: (string | undefined)[]): string[] {
  const origins = new Set<string>()
  for (const base of bases) {
    if (!base || !URL.canParse(base)) continue
    const { protocol, username, password, host, origin } = new URL(base)
    if ((protocol === 'https:' || protocol === 'http:') && !username && !password && host) origins.add(origin)
  }
  return [...origins]
}

/** Pages ask several times a second, and always on the same port. */
const hostsOf = remembered((port: number) => [`127.0.0.1:${port}`, `localhost:${port}`])

/**
 * Every page that the creator visits can reach the loopback interface. The Host rule keeps out a site whose name
 * resolves to this computer; the Origin rule keeps out everybody but our own pages and the control center.
 */
export function localServerAccess(
  { localPort = 0, host = '', method = 'GET', origin }: LocalServerRequest,
  trustedOrigins: readonly string[],
): LocalServerDecision {
  if (!Number.isInteger(localPort) || localPort < 1 || localPort > 65535) {
    return { allowed: false, status: 421, reason: 'Unknown local server port.' }
  }
  const hosts = hostsOf(localPort)
  if (!hosts.includes(host) && !hosts.includes(host.trim().toLowerCase())) {
    return { allowed: false, status: 421, reason: 'This address is not QIV Tavrin.' }
  }
  const preflight = method.toUpperCase() === 'OPTIONS'
  const headers: Record<string, string> = { vary: 'Origin' }
  if (origin === undefined) return { allowed: true, headers, preflight }
  if (typeof origin !== 'string') return FOREIGN_ORIGIN

  const asked = origin.trim()
  const own = hosts.some((name) => asked.toLowerCase() === `http://${name}`)
  if (!own && !trustedOrigins.includes(asked)) return FOREIGN_ORIGIN
  headers['access-control-allow-origin'] = asked
  headers['access-control-allow-headers'] = LOCAL_SERVER_ALLOWED_HEADERS
  if (!own) headers['access-control-allow-private-network'] = 'true'
  if (preflight) headers['access-control-allow-methods'] = LOCAL_SERVER_ALLOWED_METHODS
  return { allowed: true, headers, preflight }
}
