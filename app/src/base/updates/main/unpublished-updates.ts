import type { UpdateActions } from '../../app-window/main/index.ts'
import type { Core } from '../../core/main/index.ts'

/** What the update commands answer while there is no installer to offer. */
export function unpublishedUpdates(core: Core): UpdateActions {
  return {
    async checkForUpdates() {
      await core.showDialog({
        type: 'info',
        title: 'Platform Update Not Published Yet',
        message: 'Automatic updates are not published for this operating system yet.',
      })
    },
    async returnToStable() {
      throw new Error('Stable installers are currently available for Windows only.')
    },
  }
}
