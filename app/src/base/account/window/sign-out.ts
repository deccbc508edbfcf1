import { friendlyBridgeError } from '../../core/bridge-error.ts'

export interface DesktopLogout {
  readonly desktopLogoutInProgress: boolean
  /** Signs this computer out, and the page is loaded anew for nobody. What it throws is a sentence for the creator. */
  completeDesktopLogout(): Promise<void>
}

export function createDesktopLogout(signOutDesktop: () => Promise<unknown>): DesktopLogout {
  let inProgress = false
  return {
    get desktopLogoutInProgress() {
      return inProgress
    },
    async completeDesktopLogout() {
      if (inProgress) return
      inProgress = true
      try {
        await signOutDesktop()
      } catch (cause) {
        throw new Error(friendlyBridgeError(cause, 'This computer could not finish signing out.'), { cause })
      } finally {
        inProgress = false
      }
    },
  }
}
