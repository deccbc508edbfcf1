import type { Protocol } from 'devtools-protocol'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import { type ShellEvent, shellEvent } from '../shell-event.ts'
import { WebFrameMain } from './web-frame-main.ts'

/** Chromium's error numbers for what the debugging protocol only names. */
const NETWORK_ERRORS: Record<Protocol.Network.ErrorReason, [code: number, name: string]> = {
  Failed: [-2, 'ERR_FAILED'],
  Aborted: [-3, 'ERR_ABORTED'],
  TimedOut: [-7, 'ERR_TIMED_OUT'],
  AccessDenied: [-10, 'ERR_ACCESS_DENIED'],
  BlockedByClient: [-20, 'ERR_BLOCKED_BY_CLIENT'],
  BlockedByResponse: [-27, 'ERR_BLOCKED_BY_RESPONSE'],
  ConnectionClosed: [-100, 'ERR_CONNECTION_CLOSED'],
  ConnectionReset: [-101, 'ERR_CONNECTION_RESET'],
  ConnectionRefused: [-102, 'ERR_CONNECTION_REFUSED'],
  ConnectionAborted: [-103, 'ERR_CONNECTION_ABORTED'],
  ConnectionFailed: [-104, 'ERR_CONNECTION_FAILED'],
  NameNotResolved: [-105, 'ERR_NAME_NOT_RESOLVED'],
  InternetDisconnected: [-106, 'ERR_INTERNET_DISCONNECTED'],
  AddressUnreachable: [-109, 'ERR_ADDRESS_UNREACHABLE'],
}

/** What the main process asked to load, until it is shown or has failed. */
interface Order {
  url: string
  loaded: Promise<void>
  done(loaded?: Promise<void>): void
  fail(error: LoadError): void
}

interface Navigation {
  url: string
  order: Order | undefined
  /** Whoever wants a page to go elsewhere is asked; the main process itself and a reload aren't. */
  asked: boolean
  refused: boolean
  status: number
  statusText: string
  error: [code: number, name: string]
}

class LoadError extends Error {
  readonly errno: number
  readonly code: string
  readonly url: string

  constructor([errno, code]: [errno: number, code: string], url: string) {
    super(`${code} (${errno}) loading '${url}'`)
    this.errno = errno
    this.code = code
    this.url = url
  }
}

type Emit = (event: string, ...input: unknown[]) => void

/** Turns what the debugging protocol says about a page's frames into the shell's navigation events. */
export class Navigations {
  readonly mainFrame = new WebFrameMain(null, 1)
  readonly #emit: Emit
  readonly #frames = new Map<string, WebFrameMain>()
  readonly #loading = new Set<string>()
  #orders: Order[] = []
  #current: Navigation | undefined
  /** The order whose page is shown but not complete. */
  #arriving: Order | undefined
  #mainId = ''
  #lastRoutingId = 1

  constructor(emit: Emit) {
    this.#emit = emit
  }

  get loading(): boolean {
    return this.#orders.length > 0 || this.#loading.size > 0
  }

  get loadingMainFrame(): boolean {
    return this.#orders.length > 0 || this.#loading.has(this.#mainId)
  }

  /** What an address bar would show: the page that the main process just asked for, else the one that is there. */
  get address(): string {
    return this.#orders.at(-1)?.url ?? this.#current?.order?.url ?? this.mainFrame.url
  }

  /** The main process loads an address through `go`. Settles when the page is complete or has failed. */
  order(url: string, go: () => Promise<Protocol.Page.NavigateResponse>): Promise<void> {
    const { promise: loaded, resolve: done, reject: fail } = Promise.withResolvers<void>()
    const order = { url, loaded, done, fail }
    this.#orders.push(order)
    go().then(
      ({ errorText }) => {
        if (errorText === 'net::ERR_ABORTED') this.#aborted(order)
      },
      () => {
        this.#withdraw(order)
        fail(new LoadError(NETWORK_ERRORS.Failed, url))
        this.#stopped(this.#mainId)
      },
    )
    return loaded
  }

  #aborted(order: Order): void {
    if (this.#current?.order === order) {
      this.#abandon()
      this.#stopped(this.#mainId)
    }
    if (!this.#withdraw(order)) return
    // Chromium ignores an order for the page that it is loading already.
    const twin = [this.#current?.order, this.#arriving].find((other) => other?.url === order.url)
    if (twin) order.done(twin.loaded)
    else order.fail(new LoadError(NETWORK_ERRORS.Aborted, order.url))
  }

  watch(session: DevtoolsSession, mainId: string): void {
    this.#mainId = mainId
    this.#frames.set(mainId, this.mainFrame)
    session.on('Page.frameAttached', ({ frameId, parentFrameId }) => {
      this.#frames.set(frameId, new WebFrameMain(this.#frames.get(parentFrameId) ?? null, ++this.#lastRoutingId))
    })
    session.on('Page.frameDetached', ({ frameId }) => {
      this.#frames.delete(frameId)
      this.#stopped(frameId)
    })
    session.on('Page.frameStartedNavigating', (event) => this.#started(event))
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      const idle = this.#loading.size === 0
      this.#loading.add(frameId)
      if (idle) this.#emit('did-start-loading')
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => this.#stopped(frameId))
    session.on('Page.frameNavigated', ({ frame }) => this.#committed(frame))
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      const frame = this.#frames.get(frameId)
      if (frame) frame.url = url
      this.#emit('did-navigate-in-page', shellEvent({}), url, frameId === mainId, 1, frame?.routingId)
    })
    session.on('Page.domContentEventFired', () => this.#emit('dom-ready', shellEvent({})))
    session.on('Page.loadEventFired', () => {
      this.#emit('did-finish-load', shellEvent({}))
      this.#arriving?.done()
      this.#arriving = undefined
    })
  }

  /** The page is gone, and with it everything that it was loading. */
  crashed(): void {
    const loading = this.loading
    this.#current?.order?.fail(new LoadError(NETWORK_ERRORS.Failed, this.#current.url))
    this.#arriving?.fail(new LoadError(NETWORK_ERRORS.Failed, this.#arriving.url))
    this.#current = undefined
    this.#arriving = undefined
    this.#loading.clear()
    if (loading) this.#emit('did-stop-loading')
  }

  #started({ frameId, url, navigationType }: Protocol.Page.FrameStartedNavigatingEvent): void {
    const inPlace = /sameDocument/i.test(navigationType)
    const isMain = frameId === this.#mainId
    const order = isMain ? this.#takeOrder(url) : undefined
    if (isMain && !inPlace) {
      this.#abandon()
      const asked = !order && !navigationType.startsWith('reload')
      const error = NETWORK_ERRORS.Failed
      this.#current = { url, order, asked, refused: false, status: -1, statusText: '', error }
    }
    this.#announce('did-start-navigation', url, frameId, inPlace)
    if (inPlace) order?.done()
  }

  #takeOrder(url: string): Order | undefined {
    const order = this.#orders.find((other) => other.url === url)
    if (order) this.#withdraw(order)
    return order
  }

  /** Answers whether the order was still waiting for its navigation to begin; a newer one may have come before it. */
  #withdraw(order: Order): boolean {
    const waiting = this.#orders.includes(order)
    this.#orders = this.#orders.filter((other) => other !== order)
    return waiting
  }

  /** What was still loading is replaced or stopped. */
  #abandon(): void {
    const aborted = NETWORK_ERRORS.Aborted
    this.#arriving?.fail(new LoadError(aborted, this.#arriving.url))
    this.#arriving = undefined
    const { refused, url, order } = this.#current ?? { refused: true }
    this.#current = undefined
    order?.fail(new LoadError(aborted, order.url))
    if (!refused) this.#emit('did-fail-load', shellEvent({}), ...aborted, url, true, 1, this.mainFrame.routingId)
  }

  /** Notes what the server answered; a request that has yet to go out is offered to those who may refuse it. */
  stops(paused: Protocol.Fetch.RequestPausedEvent): boolean {
    const navigation = this.#current
    if (!navigation || paused.frameId !== this.#mainId) return false
    const { request, responseStatusCode, responseStatusText = '', responseErrorReason, redirectedRequestId } = paused
    if (responseErrorReason) navigation.error = NETWORK_ERRORS[responseErrorReason]
    if (responseStatusCode) Object.assign(navigation, { status: responseStatusCode, statusText: responseStatusText })
    if (responseErrorReason || responseStatusCode) return false
    if (!redirectedRequestId) return navigation.asked && this.#refuses('will-navigate', navigation)
    navigation.url = request.url
    if (this.#refuses('will-redirect', navigation)) return true
    this.#announce('did-redirect-navigation', navigation.url, this.#mainId, false)
    return false
  }

  #refuses(question: string, navigation: Navigation): boolean {
    navigation.refused = this.#announce(question, navigation.url, this.#mainId, false).defaultPrevented
    return navigation.refused
  }

  #announce(name: string, url: string, frameId: string, inPlace: boolean): ShellEvent {
    const isMainFrame = frameId === this.#mainId
    const frame = this.#frames.get(frameId) ?? null
    const event = shellEvent({ url, isSameDocument: inPlace, isMainFrame, frame, initiator: null })
    this.#emit(name, event, url, inPlace, isMainFrame, 1, frame?.routingId)
    return event
  }

  #committed({ id, url, urlFragment = '', unreachableUrl, name = '' }: Protocol.Page.Frame): void {
    const frame = this.#frames.get(id)
    const isMain = id === this.#mainId
    if (frame) Object.assign(frame, { url: unreachableUrl ?? url + urlFragment, name })
    if (!isMain) {
      this.#emit('did-frame-navigate', shellEvent({}), url, 200, 'OK', false, 1, frame?.routingId)
      return
    }
    const navigation = this.#current
    this.#current = undefined
    // The blank page that every window begins with.
    if (!navigation) return
    const { status, statusText, error, order } = navigation
    if (unreachableUrl) {
      order?.fail(new LoadError(error, unreachableUrl))
      this.#emit('did-fail-load', shellEvent({}), ...error, unreachableUrl, true, 1, this.mainFrame.routingId)
      return
    }
    this.#arriving = order
    this.#emit('did-frame-navigate', shellEvent({}), this.mainFrame.url, status, statusText, true, 1, 1)
    this.#emit('did-navigate', shellEvent({}), this.mainFrame.url, status, statusText)
  }

  #stopped(frameId: string): void {
    const isMain = frameId === this.#mainId
    // The page that is being replaced stops too. What becomes of an ordered page is told by the order's answer.
    if (isMain && (this.#current?.order || this.#orders.length > 0)) return
    if (!this.#loading.delete(frameId)) return
    if (isMain) this.#abandon()
    if (this.#loading.size === 0) this.#emit('did-stop-loading')
  }
}
