import type { IncomingMessage } from 'node:http'
import { Agent, request } from 'node:https'
import { pipeline } from 'node:stream'
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib'
import { boundedText } from './bounded-body.ts'

export interface ServiceQuestion {
  method: string
  headers: Record<string, string>
  body?: string
  /** Milliseconds until nobody waits any longer, for the answer's last byte either. */
  limit: number
  /** In bytes. */
  largest: number
  tooLarge(): Error
}

export interface ServiceReply {
  status: number
  /** The service's time as its answer names it. */
  date: string | undefined
  text: string
}

/**
 * Chats are asked several times a second, and to connect costs more than to ask. A connection that was idle for longer is
 * given up: a router may have forgotten it, and whoever asked over it would wait in vain.
 */
const agent = new Agent({ keepAlive: true, timeout: 4000 })

/** As `fetch` would say it: whoever tells what became of a request knows these words. */
const notReached = (cause: unknown) => new TypeError('fetch failed', { cause })

const unpackers = new Map([
  ['gzip', createGunzip],
  ['deflate', createInflate],
  ['br', createBrotliDecompress],
])

/** Filters in front of a service pack its answers, also for those who ask them not to. */
function unpacked(answer: IncomingMessage): AsyncIterable<Uint8Array> {
  const unpack = unpackers.get(answer.headers['content-encoding'] ?? '')
  return unpack ? pipeline(answer, unpack(), () => {}) : answer
}

/** Asks over https, in less than half of the time that `fetch` takes from a game. A redirect is no answer. */
export async function askService(address: string, question: ServiceQuestion): Promise<ServiceReply> {
  const { method, headers, body, limit, largest, tooLarge } = question
  // `AbortSignal.timeout` would go off also long after the answer.
  const ending = new AbortController()
  const { signal } = ending
  const timer = setTimeout(() => ending.abort(new DOMException('The service took too long.', 'TimeoutError')), limit)
  try {
    const answer = await new Promise<IncomingMessage>((resolve, reject) => {
      const length = body === undefined ? undefined : { 'content-length': String(Buffer.byteLength(body)) }
      request(address, { method, agent, signal, headers: { ...headers, ...length } }, resolve)
        .on('error', reject)
        .end(body)
    })
    const { statusCode: status = 0, headers: told } = answer
    if (told.location !== undefined && status >= 300 && status < 400) {
      answer.destroy()
      throw notReached('It answered with a redirect.')
    }
    return { status, date: told.date, text: await boundedText({ body: unpacked(answer) }, largest, tooLarge) }
  } catch (error) {
    if (signal.aborted) throw signal.reason
    // What the network says of itself has a code, and is nothing for a creator to read.
    throw error instanceof Error && 'code' in error ? notReached(error) : error
  } finally {
    clearTimeout(timer)
  }
}
