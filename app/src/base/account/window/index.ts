import type { BridgeStatus } from '../../core/status.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { type AccountArea, createAccountArea } from './account-area.ts'
import { type ComputerBridge, type ComputerCards, mountComputerCards } from './computer-cards.ts'
import { createDesktopLogout, type DesktopLogout } from './sign-out.ts'
import { syncUnpairedReasons } from './unpaired-reasons.ts'

export interface AccountBridge extends ComputerBridge {
  syncBrowserAccount(): Promise<BridgeStatus>
  cancelBrowserAccount(): Promise<void>
  signOutDesktop(): Promise<BridgeStatus>
}

/** Connecting this computer to a creator, by code or in the browser, and signing it out. */
export interface WindowAccount extends AccountArea, ComputerCards, DesktopLogout {}

export function mountAccount(shell: Shell, bridge: AccountBridge): WindowAccount {
  const cards = mountComputerCards(shell, bridge)
  const area = createAccountArea(shell, bridge)
  const logout = createDesktopLogout(bridge.signOutDesktop)
  const { navigation, provideTrouble } = shell
  /** The sentence names this button, which else stands on one page alone. That page tells how the approval goes. */
  const mend = {
    action: 'Sign In and Connect This Computer',
    mend() {
      navigation.openSidebarRoute('connections')
      void area.connectAccount()
    },
  }
  const tellHeader = provideTrouble(({ paired, serviceTrouble }) => {
    const isThere = navigation.route === 'connections'
    return paired ? undefined : { sentence: serviceTrouble, loses: 'support', ...(!isThere && { mend }) }
  })
  navigation.onRoute(tellHeader)
  let wasPaired = false
  shell.status.draw(({ paired }) => {
    // Looks at the whole page, so not with every snapshot of a busy evening.
    if (!paired || !wasPaired) syncUnpairedReasons(paired)
    wasPaired = paired
  })
  return Object.assign(logout, area, cards)
}
