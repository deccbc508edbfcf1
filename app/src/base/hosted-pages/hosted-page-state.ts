import { parseAddress } from '@qiv/events/parse-address'
import { onOrigin, signInProvider } from './control-center-paths.ts'

/**
 * Tells from a web view's main-frame events whether it shows a usable page of the control center. The address alone
 * proves nothing: after a failed navigation the view still answers with the address that was asked for.
 */
export class HostedPageState {
  readonly #origin: string
  #url = ''
  #committed = false
  /** Loaded to its end, and well. */
  #finished = false
  #failed = false
  #revision = 0
  #authorizationOrigin = ''
  #previousReady = ''
  #originPage = ''

  constructor(origin: string) {
    this.#origin = origin
  }

  /** Rises with every navigation, so that whoever awaited something can tell that the document is another one. */
  get revision(): number {
    return this.#revision
  }

  /** The address of the navigation that runs or ran last. */
  get url(): string {
    return this.#url
  }

  /** The page of ours from which the navigation under way began, complete or not; empty for any other page. */
  get originPage(): string {
    return this.#originPage
  }

  /** The page that was asked for has neither come nor failed. Whatever finishes meanwhile is the one before it. */
  get pending(): boolean {
    return !this.#committed && !this.#failed
  }

  start(url: string): void {
    this.#previousReady = this.ready(this.#url) ? this.#url : ''
    const ours = this.#committed && !this.#failed && onOrigin(this.#url, this.#origin)
    this.#originPage = ours ? this.#url : ''
    this.#revision += 1
    this.#url = url
    this.#committed = false
    this.#finished = false
    this.#failed = false
    this.#authorizationOrigin = this.#expectedProvider(url)
  }

  /** Without an address the failure counts whatever is shown: the page crashed. */
  fail(url: string): void {
    if (url && this.#url && url !== this.#url) return
    this.#failed = true
    this.#finished = false
  }

  commit(url: string, status: number): void {
    if (!this.#url) this.start(url)
    if (url !== this.#url) return
    this.#committed = true
    if (status >= 400) this.fail(url)
  }

  /** A navigation that was handed to the system browser starts and stops, but never replaces the page. */
  stop(url: string): void {
    const before = this.#previousReady
    this.#previousReady = ''
    if (!before || url !== before || url === this.#url || this.#committed || this.#failed) return
    this.#url = before
    this.#committed = true
    this.#finished = true
    this.#authorizationOrigin = ''
  }

  /** The view answers with an address as soon as it is asked to load it, so the address alone proves nothing here. */
  finish(url: string): void {
    if (url === this.#url && this.#committed) this.#finished = !this.#failed
  }

  /** The page changed its own address without loading anything; some do so before they have finished loading. */
  move(url: string): void {
    if (this.#committed) this.#url = url
  }

  ready(url: string): boolean {
    return this.#finished && url === this.#url && onOrigin(url, this.#origin)
  }

  /** Whether this is the provider's page that the creator was sent to. It may be shown, and nothing more. */
  authorizationReady(url: string): boolean {
    return this.#finished && url === this.#url && onOrigin(url, this.#authorizationOrigin)
  }

  #expectedProvider(url: string): string {
    const page = parseAddress(url)
    if (page?.origin === this.#origin) return signInProvider(page.pathname)
    return page?.origin === this.#authorizationOrigin ? this.#authorizationOrigin : ''
  }
}
