/*
 * Ties a request to a creator through the session cookie. The cookie holds the session id while
 * the saved state holds its hash, so each lookup hashes what came and compares.
 */
import type { IncomingMessage } from 'node:http'
import { SESSION_COOKIE } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { hashOf, type Service } from '../service.ts'

/**
 * Gives an empty string when there is no cookie header or no cookie of this name.
 */
function sessionOf(request: IncomingMessage): string {
  const cookies = (request.headers.cookie ?? '').split(/;\s*/)
  return cookies.find((cookie) => cookie.startsWith(`${SESSION_COOKIE}=`))?.slice(SESSION_COOKIE.length + 1) ?? ''
}

/** The creator whose session cookie came with the request. */
export function visitorOf(service: Service, request: IncomingMessage): Creator | undefined {
  const hash = hashOf(sessionOf(request))
  // Expired sessions may still be in the list, so the time is checked at each request.
  const session = service.saved.sessions.find(({ keyHash, expiresAt }) => keyHash === hash && expiresAt > Date.now())
  // Without a session the wanted id is undefined, which matches no creator.
  return service.saved.creators.find(({ id }) => id === session?.creatorId)
}

export function endSession(service: Service, request: IncomingMessage): void {
  const hash = hashOf(sessionOf(request))
  service.saved.sessions = service.saved.sessions.filter(({ keyHash }) => keyHash !== hash)
  service.keep()
}

/**
 * `expiresAt` is in milliseconds. With SameSite=Lax the cookie comes along when a link is followed
 * from another site, but not with a form posted from there.
 */
export function sessionCookie(sessionId: string, expiresAt: number): string {
  const rules = 'Path=/; Secure; HttpOnly; SameSite=Lax'
  return `${SESSION_COOKIE}=${sessionId}; ${rules}; Expires=${new Date(expiresAt).toUTCString()}`
}
