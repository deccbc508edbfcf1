import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { PAGE_HIDDEN, STUDIO_STATE } from '../../../stream/overlay-widgets/studio-state.ts'
import type { FramePlace } from './compositor.ts'

/** What all overlay pages of a scene ask for, over and over. One answer serves them all. */
const SHARED_FEEDS = ['/events', '/shop-events', '/wheel-events', '/claim-state', '/giveaway-display-state']
const SHARED_FOR = 1000
const MOST_SHARED = 64
/** Answered also while nobody sees the page, which is drawn from it. */
const ALWAYS = [STUDIO_STATE, '/runtime']
const NOTHING_HAPPENED = { events: [], providerRead: false }

interface SharedRead {
  at: number
  answer: Promise<{ status: number; body: string; type: string }>
}

export interface OnAir {
  /** The page shows its scene now. */
  isActive(place: FramePlace): boolean
  /** Only the creator sees the output. */
  isPrivate(): boolean
  /** The canvas that may change something, so that one output never acts twice. */
  isPrimary(place: FramePlace): boolean
}

function answerOf(value: unknown): Response {
  return new Response(JSON.stringify(value), { headers: { 'content-type': 'application/json' } })
}

/** Answers the overlay pages' requests for data. */
export class GraphicsRequests {
  readonly #onAir: OnAir
  readonly #shared = new Map<string, SharedRead>()

  constructor(onAir: OnAir) {
    this.#onAir = onAir
  }

  /** Another scene's pages begin with what happens from now on. */
  forget(): void {
    this.#shared.clear()
  }

  async answer(place: FramePlace | undefined, address: string, options: RequestInit = {}): Promise<Response> {
    const url = URL.parse(address)
    if (!place || url?.origin !== location.origin) throw new Error('Unknown prepared graphics request.')
    const reads = (options.method ?? 'GET').toUpperCase() === 'GET'
    if (url.pathname === STUDIO_STATE && this.#onAir.isPrivate()) url.searchParams.set(PAGE_HIDDEN, '1')
    if (ALWAYS.includes(url.pathname)) return fetch(url, options)
    if (!this.#onAir.isActive(place)) return answerOf(NOTHING_HAPPENED)
    if (!reads && !this.#onAir.isPrimary(place)) return answerOf({})
    return reads && SHARED_FEEDS.includes(url.pathname) ? this.#read(url, options) : fetch(address, options)
  }

  async #read(url: URL, { headers }: RequestInit): Promise<Response> {
    const asked = [...url.searchParams].filter(([name]) => name !== 'project' && name !== 'format')
    const key = `${url.pathname}?${asked
      .map((pair) => pair.join('='))
      .sort()
      .join('&')}`
    const now = performance.now()
    let read = this.#shared.get(key)
    if (!read || now - read.at >= SHARED_FOR) {
      read = { at: now, answer: readAll(url, headers) }
      keepNewest(this.#shared, key, read, MOST_SHARED)
    }
    const { status, body, type } = await read.answer
    return new Response(body, { status, headers: { 'content-type': type } })
  }
}

/** Without the reader's own signal: somebody else may wait for the same answer. */
async function readAll(url: URL, headers: HeadersInit = {}): Promise<Awaited<SharedRead['answer']>> {
  const answer = await fetch(url, { headers, cache: 'no-store' })
  const type = answer.headers.get('content-type') ?? 'application/json'
  return { status: answer.status, body: await answer.text(), type }
}
