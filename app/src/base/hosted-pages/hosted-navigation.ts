import { parseAddress } from '@qiv/events/parse-address'
import { HOSTED_PAGES } from '../core/service-contract.ts'
import { isDesktopSignInPath } from './control-center-paths.ts'
import { type GuidedSetupAction, guidedSetupNavigation } from './guided-setup-navigation.ts'

export type HostedPageAction = GuidedSetupAction | { kind: 'connect-account' }

export interface HostedNavigation {
  /** The address of the page now shown. */
  source: string
  destination: string
  /** The control center's origin. */
  origin: string
  creatorId: string
  paired: boolean
}

/** A sign-in that connects this computer, or begins on the sign-in page, runs as an approval in the browser. */
function startsApproval({ source, destination, origin, paired }: HostedNavigation): boolean {
  const page = parseAddress(destination)
  if (page?.origin !== origin || !isDesktopSignInPath(page.pathname)) return false
  return !paired || parseAddress(source)?.pathname === HOSTED_PAGES.signIn
}

/** What the window does in place of a navigation of the hosted page; nothing when the page may go on. */
export function hostedPageAction(navigation: HostedNavigation): HostedPageAction | undefined {
  const { source, destination, creatorId, origin } = navigation
  const action = guidedSetupNavigation(source, destination, creatorId, origin)
  if (action) return action
  return startsApproval(navigation) ? { kind: 'connect-account' } : undefined
}
