/*
 * Holds a page's requests through the protocol's Fetch domain until the main process has settled
 * them. The constructor subscribes to the pauses before watch asks for them. A pause is then
 * sorted in a fixed order: a question from the page gets its answer as the response, a navigation
 * that was stopped is aborted, a request not yet sent goes to the app's rules, and a document's
 * response waits for the browser to be prepared. A paused request stands still until a continue,
 * fail or fulfil command names its id.
 */
import type { Protocol } from 'devtools-protocol'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import type { Navigations } from './navigations.ts'
import { QUESTION } from './page-link.ts'
import type { WebRequest } from './web-request.ts'

type Paused = Protocol.Fetch.RequestPausedEvent

interface GateOptions {
  contentsId: number
  navigations: Navigations
  rules: WebRequest
  /** What the app sends along with this page, each as "name: value". */
  extraHeaders(address: string): string[]
  /** Answers a question for which the page stands still. */
  answer(channel: string, input: unknown): unknown
  /** Prepares the browser for a page that is about to be shown. */
  admit(address: string): Promise<void>
}

/** Everything that a page wants from the network and somebody here has a say in. */
export class RequestGate {
  readonly #session: DevtoolsSession
  readonly #options: GateOptions

  constructor(session: DevtoolsSession, options: GateOptions) {
    this.#session = session
    this.#options = options
    session.on('Fetch.requestPaused', (paused) => this.#paused(paused))
    this.watch()
  }

  /** Names the requests that concern us; the rest never wait. */
  watch(): void {
    // Documents pause twice, before they are sent and when their response is there. A pattern
    // without a stage pauses only before sending.
    const patterns: Protocol.Fetch.RequestPattern[] = [
      { resourceType: 'Document', requestStage: 'Request' },
      { resourceType: 'Document', requestStage: 'Response' },
      { urlPattern: `*/${QUESTION}/*` },
    ]
    if (this.#options.rules.active) patterns.push({ urlPattern: '*' })
    this.#session.tell('Fetch.enable', { patterns })
  }

  async #paused(paused: Paused): Promise<void> {
    const { requestId, request, resourceType } = paused
    if (request.url.includes(QUESTION)) {
      this.#reply(paused)
      return
    }
    // Asked at both pauses of a document and ahead of the rules, so a stopped navigation reaches
    // neither rules.judge nor admit.
    if (resourceType === 'Document' && this.#options.navigations.stops(paused)) {
      this.#session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
      return
    }
    // Neither a status nor an error means that the request has not gone out yet.
    if (!paused.responseStatusCode && !paused.responseErrorReason) {
      await this.#judge(paused)
      return
    }
    if (resourceType === 'Document' && /^(?:https?|file):/.test(request.url)) await this.#options.admit(request.url)
    this.#session.tell('Fetch.continueRequest', { requestId })
  }

  #reply({ requestId, request }: Paused): void {
    const channel = request.url.slice(request.url.lastIndexOf('/') + 1)
    const value = this.#options.answer(channel, JSON.parse(request.postData ?? 'null'))
    this.#session.tell('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: [{ name: 'access-control-allow-origin', value: '*' }],
      body: Buffer.from(JSON.stringify(value)).toString('base64'),
    })
  }

  async #judge({ requestId, request, resourceType }: Paused): Promise<void> {
    const { rules, contentsId } = this.#options
    const lines = resourceType === 'Document' ? this.#options.extraHeaders(request.url) : []
    // Without this shortcut, documents would go through the rules even when the app has set none
    // and adds no headers.
    if (!rules.active && lines.length === 0) {
      this.#session.tell('Fetch.continueRequest', { requestId })
      return
    }
    const { url, method } = request
    const requestHeaders = { ...request.headers, ...Object.fromEntries(lines.map((line) => line.split(/:\s*/, 2))) }
    const allowed = await rules.judge({ url, method, requestHeaders, webContentsId: contentsId })
    if (!allowed) {
      this.#session.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
      return
    }
    // The list replaces the request's headers as a whole, so the rules must return those they want
    // kept, not just their additions.
    const headers = Object.entries(allowed).map(([name, value]) => ({ name, value: String(value) }))
    this.#session.tell('Fetch.continueRequest', { requestId, headers })
  }
}
