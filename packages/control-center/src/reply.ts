/*
 * Describes answers as plain values and writes them out in one place. Handlers build a `Reply`
 * with `json`, `text` or `redirect`, or throw, in which case `refusalReply` makes the answer.
 * Nothing reaches the connection before `send`, so an error up to that point can still become a
 * proper answer.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { record, type UnknownRecord } from './contract.ts'
import { Refusal } from './refusal.ts'

/**
 * One mebibyte, 1,048,576 bytes. A body of exactly this size is still taken.
 */
const LARGEST_REQUEST = 1024 * 1024

export interface Reply {
  status: number
  headers: Record<string, string>
  body: string | Uint8Array
  /** The file of which the body is the rest. */
  whole?: Uint8Array
}

export function json(answer: unknown, status = 200): Reply {
  return {
    status,
    headers: { 'content-type': 'application/json', 'cache-control': 'no-store' },
    body: JSON.stringify(answer),
  }
}

export function text(body: string, type: string, status = 200): Reply {
  return { status, headers: { 'content-type': `${type}; charset=utf-8`, 'cache-control': 'no-store' }, body }
}

/**
 * Status 303 makes the browser fetch the new address with GET, even after a POST.
 */
export function redirect(location: string, headers: Record<string, string> = {}): Reply {
  return { status: 303, headers: { location, ...headers }, body: '' }
}

/**
 * Only the sentence of a `Refusal` is shown to the caller. The details of other errors go to the
 * console, and the caller gets a general 500.
 */
export function refusalReply(error: unknown): Reply {
  if (error instanceof Refusal) return json({ error: error.message, ...error.more }, error.status)
  console.error(error)
  return json({ error: 'The control center for this computer stumbled. Its own window shows what happened.' }, 500)
}

export function send(response: ServerResponse, reply: Reply): void {
  // The length counts bytes, not characters: an é takes two in UTF-8. The reply's own headers come
  // last and win over it.
  response.writeHead(reply.status, { 'content-length': Buffer.byteLength(reply.body), ...reply.headers })
  response.end(reply.body)
}

/** The request's JSON record; anything else counts as an empty one. */
export async function readJson(request: IncomingMessage): Promise<UnknownRecord> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request as AsyncIterable<Buffer>) {
    // Counted while the parts arrive, so a body that is too large is refused before it has been
    // collected in full.
    size += part.length
    if (size > LARGEST_REQUEST) throw new Refusal(413, 'That is more than the service takes at once.')
    parts.push(part)
  }
  // The size check stands outside this block. Inside, its refusal would be caught and turned into
  // an empty record.
  try {
    return record(JSON.parse(Buffer.concat(parts).toString('utf8')))
  } catch {
    return {}
  }
}
