import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { Listeners } from '../../core/listeners.ts'
import type { BridgeStatus } from '../../core/status.ts'
import type { Shell } from '../../window-shell/window/index.ts'

export interface DesktopLogout {
  readonly desktopLogoutInProgress: boolean
  /** The computer was signed out: what ran for its creator ends. */
  readonly signedOut: Listeners<BridgeStatus>
  /** Signs this computer out and leaves nothing of its creator on screen. What it throws is a sentence for them. */
  completeDesktopLogout(): Promise<void>
}

export function createDesktopLogout(shell: Shell, signOutDesktop: () => Promise<BridgeStatus>): DesktopLogout {
  const signedOut = new Listeners<BridgeStatus>()
  let inProgress = false

  async function signOut(): Promise<void> {
    const status = await signOutDesktop()
    shell.session.requestStreamAssistant(false)
    await signedOut.tell(status)
    shell.status.applyStatusSnapshot(status)
    shell.creatorMark.showPicture('')
    shell.navigation.openSidebarRoute('command')
  }

  return {
    signedOut,
    get desktopLogoutInProgress() {
      return inProgress
    },
    async completeDesktopLogout() {
      if (inProgress) return
      inProgress = true
      try {
        await signOut()
      } catch (cause) {
        throw new Error(friendlyBridgeError(cause, 'This computer could not finish signing out.'), { cause })
      } finally {
        inProgress = false
      }
    },
  }
}
