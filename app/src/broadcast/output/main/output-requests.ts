import type { Session } from 'electron'
import { RUN_HEADER } from '../../../base/overlay-server/main/index.ts'
import { localGraphicsAddress } from '../prepared-graphics.ts'

export interface OutputRequestsOptions {
  session: Session
  /** The overlay server's. */
  origin: string
  /** Throws once a run isn't held any more, or belongs to another owner. */
  check(runId: string): void
}

/**
 * Binds the pages of hidden output windows to their runs: they reach the overlay server alone, and every request says
 * which frozen copy answers it. Other pages of the session pass unchanged, without a run.
 */
export class BroadcastOutputRequests {
  readonly #options: OutputRequestsOptions
  readonly #origin: string
  readonly #runs = new Map<number, string>()

  constructor(options: OutputRequestsOptions) {
    const origin = localGraphicsAddress(options.origin)?.origin
    if (!origin) throw new Error('Use the local Tavrin graphics origin.')
    this.#options = options
    this.#origin = origin
    const { webRequest } = options.session
    const everywhere = { urls: ['http://*/*', 'https://*/*', 'ws://*/*', 'wss://*/*'] }
    webRequest.onBeforeRequest(everywhere, ({ webContentsId, url }, answer) => {
      const run = this.#runs.get(webContentsId ?? 0)
      answer({ cancel: run !== undefined && !(this.#isOurs(url) && this.#holds(run)) })
    })
    webRequest.onBeforeSendHeaders({ urls: [`${origin}/*`] }, ({ webContentsId, requestHeaders }, answer) => {
      const run = this.#runs.get(webContentsId ?? 0)
      if (run === undefined) return answer({ requestHeaders })
      // Whatever a page itself says of its run doesn't count.
      const others = Object.entries(requestHeaders).filter(([name]) => name.toLowerCase() !== RUN_HEADER)
      const headers = { ...Object.fromEntries(others), [RUN_HEADER]: run }
      answer(this.#holds(run) ? { requestHeaders: headers } : { cancel: true })
    })
  }

  /** Answers how to unbind the page again. */
  bind(contentsId: number, runId: string): () => void {
    if (!Number.isSafeInteger(contentsId) || contentsId < 1 || this.#runs.has(contentsId))
      throw new Error('Choose an unused output surface.')
    this.#options.check(runId)
    this.#runs.set(contentsId, runId)
    return () => void this.#runs.delete(contentsId)
  }

  close(): void {
    this.#runs.clear()
    const { webRequest } = this.#options.session
    webRequest.onBeforeRequest(null)
    webRequest.onBeforeSendHeaders(null)
  }

  #isOurs(address: string): boolean {
    return URL.parse(address)?.origin === this.#origin
  }

  #holds(run: string): boolean {
    try {
      this.#options.check(run)
      return true
    } catch {
      return false
    }
  }
}
