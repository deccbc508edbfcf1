import { parseAddress } from '@qiv/events/parse-address'
import { HostedPageState } from '../../hosted-page-state.ts'
import { attached, type ControlWebview, listen, replacedByNewer, shownAddress } from './web-view.ts'

/** Keeps the state of the view's page from its events; nothing is asked or polled. */
export function trackHostedPage(view: ControlWebview, origin: string): HostedPageState {
  const state = new HostedPageState(origin)
  listen(view, 'did-start-navigation', ({ url, isMainFrame, isInPlace }) => {
    if (isMainFrame && !isInPlace) state.start(url)
  })
  listen(view, 'did-redirect-navigation', ({ url, isMainFrame }) => {
    if (isMainFrame) state.start(url)
  })
  listen(view, 'did-frame-navigate', ({ url, isMainFrame, httpResponseCode }) => {
    if (isMainFrame) state.commit(url, httpResponseCode)
  })
  listen(view, 'did-navigate-in-page', ({ url, isMainFrame }) => {
    if (isMainFrame) state.move(url)
  })
  listen(view, 'did-fail-load', ({ validatedURL, isMainFrame, errorCode }) => {
    if (isMainFrame && errorCode !== replacedByNewer) state.fail(validatedURL)
  })
  listen(view, 'did-finish-load', () => state.finish(shownAddress(view)))
  listen(view, 'did-stop-loading', () => {
    if (attached(view)) state.stop(view.getURL())
    else state.fail('')
  })
  listen(view, 'render-process-gone', () => state.fail(''))
  return state
}

/** The one web view with what is known of its page. */
export interface HostedPage {
  readonly view: ControlWebview
  readonly origin: string
  readonly state: HostedPageState
  readonly address: string
  readonly loading: boolean
  /** The path of the page now shown; empty when there is none. */
  readonly remotePath: string
  /** Whether that page loaded well and is the control center's, so that scripts may run in it. */
  readonly remotePageReady: boolean
}

export function createHostedPage(view: ControlWebview, origin: string): HostedPage {
  const state = trackHostedPage(view, origin)
  return {
    view,
    origin,
    state,
    get address() {
      return shownAddress(view)
    },
    get loading() {
      return attached(view) && view.isLoading()
    },
    get remotePath() {
      return parseAddress(shownAddress(view))?.pathname ?? ''
    },
    get remotePageReady() {
      return state.ready(shownAddress(view))
    },
  }
}
