import { parseAddress } from '@qiv/events/parse-address'
import { HOSTED_PAGES } from '../../../core/service-contract.ts'
import { wait } from '../../../core/wait.ts'
import type { HostedPage } from './hosted-page.ts'
import { loadRemoteWithTimeout, waitForRemoteLoad } from './remote-load.ts'
import { awaitWebviewGuest } from './web-view.ts'

/** The pause before each try of a page that the creator selected, in milliseconds. A recovery tries once. */
const RETRY_DELAYS = [0, 500, 1000]

export interface OpenOptions {
  /** Loads the page anew even when it is already shown. */
  force?: boolean
  /** Opens the selected page again after a failure; it is no new selection. */
  recovery?: boolean
}

export interface RemoteNavigation {
  /** The path that the creator selected last; empty when there is none. */
  readonly requestedRemotePath: string
  /** Rises with every selection, so that late results of an older one can be dropped. */
  readonly remoteNavigationId: number
  /** A navigation owns the web view at this moment. */
  readonly remoteNavigationInFlight: boolean
  /**
   * Opens a path of the control center. Settles, and never fails, when the navigation has settled: ask `remotePath` and
   * `remotePageReady` before touching the page.
   */
  openRemotePath(path: string, options?: OpenOptions): Promise<void>
  /** Makes whatever is under way obsolete, without selecting another page. */
  abandonSelection(): void
}

export interface NavigationOptions {
  page: HostedPage
  /** Puts a fresh guest in place of one that hangs. */
  resetRemoteWebview(destination: string): Promise<void>
  /** A navigation begins to own the view. */
  begun(recovery: boolean): void
  /** The selected page is shown, or the sign-in page in its place. */
  reached(): void
  unreached(): void
  /**
   * Whether the page that is shown may be replaced. It may hold something that the creator hasn't saved; nobody is asked
   * when it has to go anyhow.
   */
  mayLeave(anyhow: boolean): Promise<boolean>
  /** The shown page stays, so what leads to it is selected again. */
  stay(): void
  /** The shown page goes: from now on it isn't what the creator selected. */
  leaving(): void
}

export function createRemoteNavigation(options: NavigationOptions): RemoteNavigation {
  const { page } = options
  let requested = ''
  let selection = 0
  let owner: { destination: string; selection: number; completion: Promise<void> } | undefined

  /** A path that carries a query names one particular page; without one, any query will do. */
  function leadsTo(address: string, destination: URL): boolean {
    const found = parseAddress(address)
    if (found?.origin !== destination.origin || found.pathname !== destination.pathname) return false
    return !destination.search || found.search === destination.search
  }

  function shows(destination: URL): boolean {
    return page.remotePageReady && leadsTo(page.address, destination)
  }

  /** The control center asks for a sign-in in place of a page, and that counts as having arrived. */
  function reached(destination: URL): boolean {
    const arrived = page.remotePath === destination.pathname || page.remotePath === HOSTED_PAGES.signIn
    return arrived && page.remotePageReady
  }

  async function load(destination: URL, delays: readonly number[], current: () => boolean): Promise<void> {
    for (const delay of delays) {
      if (delay) await wait(delay)
      if (!current()) return
      // A failure shows in the page's state, which decides below.
      await loadRemoteWithTimeout(page.view, destination.href).catch(() => {})
      if (!current() || reached(destination)) return
      if (page.loading) return options.resetRemoteWebview(destination.href).catch(() => {})
    }
  }

  async function go(destination: URL, { force, recovery }: OpenOptions, current: () => boolean): Promise<void> {
    await awaitWebviewGuest(page.view)
    if (!current() || (!force && shows(destination))) return
    if (page.remotePageReady && !(await options.mayLeave(Boolean(force || recovery)))) {
      if (!current()) return
      selection += 1
      return options.stay()
    }
    if (!current()) return
    options.leaving()
    if (page.loading && leadsTo(page.state.url, destination)) {
      await waitForRemoteLoad(page.view).catch(() => {})
      // The page hears late of what the view was asked to load, so that may have been another one.
      if (!current() || reached(destination)) return
    }
    await load(destination, recovery ? [0] : RETRY_DELAYS, current)
  }

  function own(destination: URL, open: OpenOptions): Promise<void> {
    const id = selection
    const current = () => id === selection
    const completion = go(destination, open, current).finally(() => {
      if (owner?.completion === completion) owner = undefined
      if (!current()) return
      if (reached(destination)) options.reached()
      else options.unreached()
    })
    owner = { destination: destination.href, selection: id, completion }
    return completion
  }

  return {
    get requestedRemotePath() {
      return requested
    },
    get remoteNavigationId() {
      return selection
    },
    get remoteNavigationInFlight() {
      return owner !== undefined
    },
    openRemotePath(path, open = {}) {
      const destination = new URL(path, page.origin)
      if (owner?.selection === selection && owner.destination === destination.href) return owner.completion
      if (!open.recovery) {
        requested = path
        selection += 1
      }
      if (!open.force && shows(destination)) {
        options.reached()
        return Promise.resolve()
      }
      options.begun(open.recovery ?? false)
      return own(destination, open)
    },
    abandonSelection() {
      selection += 1
    },
  }
}
