import { parseAddress } from '@qiv/events/parse-address'
import { HOSTED_PAGES } from '../../core/service-contract.ts'
import { asksForDesktopLogout } from '../control-center-paths.ts'
import type { HostedPage } from './web-view/hosted-page.ts'
import { listen } from './web-view/web-view.ts'

/** Holds "yes" from the creator's request until the sign-out begins. */
const REQUESTED = 'qiv-desktop-logout-requested'

/**
 * Hears when the creator asks, on the account page, to sign this computer out. The same address reached from any other
 * page is no request: a link must not be able to unpair the computer.
 */
export function onDesktopLogoutRequest(page: HostedPage, memory: Storage, signOut: () => void): void {
  listen(page.view, 'did-start-navigation', ({ url, isMainFrame, isInPlace }) => {
    if (!isMainFrame || isInPlace) return
    const began = parseAddress(page.state.originPage)?.pathname
    if (began === HOSTED_PAGES.account && asksForDesktopLogout(url, page.origin)) memory.setItem(REQUESTED, 'yes')
    else memory.removeItem(REQUESTED)
  })
  listen(page.view, 'did-navigate', ({ url }) => {
    if (!asksForDesktopLogout(url, page.origin) || memory.getItem(REQUESTED) !== 'yes') return
    memory.removeItem(REQUESTED)
    signOut()
  })
}
