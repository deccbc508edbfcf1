/*
 * Remembers the latest requests in memory. A request is added before its answer is known, and
 * `add` returns the very entry that stands in the list, so that its status can be filled in
 * afterwards.
 */
import type { Iso, UnknownRecord } from './contract.ts'

const KEPT_REQUESTS = 500
const SECRETS = new Set(['code', 'secret', 'claimToken'])

interface LoggedRequest {
  at: Iso
  method: string
  path: string
  body: UnknownRecord
  /** 0 while unanswered. */
  status: number
}

/** The last requests, without anything that opens a door. */
export interface RequestLog {
  readonly requests: LoggedRequest[]
  add(method: string, path: string, body: UnknownRecord): LoggedRequest
}

export function createRequestLog(): RequestLog {
  const requests: LoggedRequest[] = []
  return {
    requests,
    add(method, path, body) {
      // Builds a new record for the log; the body that the request is answered from keeps its real
      // values.
      const shown = Object.fromEntries(
        Object.entries(body).map(([name, value]) => [name, SECRETS.has(name) ? '…' : value]),
      )
      const entry: LoggedRequest = { at: new Date().toISOString(), method, path, body: shown, status: 0 }
      requests.push(entry)
      // One comes in and at most one goes out, so the list stays at 500 and loses its oldest entry
      // first.
      if (requests.length > KEPT_REQUESTS) requests.shift()
      return entry
    },
  }
}
