import { type ConsoleAction, consoleAction } from '../../hosted-console.ts'
import type { HostedPage } from './hosted-page.ts'
import { listen, replacedByNewer } from './web-view.ts'

/** A failed load that a newer one follows within this time is no failure for the creator. */
const FAILURE_PAUSE = 500

const problems = {
  unfinished: 'The desktop page did not finish loading. Reload it and try the control again.',
  unsuccessful: 'The page did not load successfully. Try again reloads it; your saved connections are preserved.',
  stopped: 'The page stopped unexpectedly. Try again reloads it; your saved settings are preserved.',
  broken: 'A page control did not initialize correctly. Reload the page before trying it again.',
}

export interface PageEventOptions {
  page: HostedPage
  /** True while the guest is replaced: the old one's end is no failure. */
  resetting(): boolean
  failed(message: string): void
  /** A provider's page, where the creator was sent to sign in. It is shown as it is. */
  authorizing(): void
  loaded(): void
  asked(action: Exclude<ConsoleAction, 'broken-page'>): void
}

export function watchHostedPage(options: PageEventOptions): void {
  const { page, failed } = options
  const { view, state } = page

  listen(view, 'did-fail-load', ({ errorCode, isMainFrame, validatedURL }) => {
    if (!isMainFrame || errorCode === replacedByNewer || options.resetting()) return
    setTimeout(() => {
      if (page.address === validatedURL && !page.loading && !page.remotePageReady) failed(problems.unfinished)
    }, FAILURE_PAUSE)
  })

  listen(view, 'did-finish-load', () => {
    // Another navigation has begun meanwhile, and will say how it went.
    if (page.address !== state.url || state.pending) return
    if (state.authorizationReady(page.address)) return options.authorizing()
    if (page.remotePageReady) options.loaded()
    else failed(problems.unsuccessful)
  })

  listen(view, 'render-process-gone', () => {
    if (!options.resetting()) failed(problems.stopped)
  })

  listen(view, 'console-message', (line) => {
    const action = consoleAction(line, page.address, page.origin)
    if (action === 'broken-page') failed(problems.broken)
    else if (action) options.asked(action)
  })
}
