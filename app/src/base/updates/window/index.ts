import './required-update-banner.css'
import type { BridgeOf } from '../../core/bridge-table.ts'
import { pageStorage } from '../../page-tools/window/index.ts'
import { focusWorkspaceHeading, type Shell } from '../../window-shell/window/index.ts'
import type { updatesBridge } from '../bridge.ts'
import { createRequiredUpdateBanner } from './required-update-banner.ts'
import { createStableRecovery } from './return-to-stable.ts'

/**
 * The header's button that installs an update, and the way back from a beta. Tells on Home, above everything else, when
 * the service asks for a newer version. Answers what tells it.
 */
export function mountUpdates(shell: Shell, bridge: BridgeOf<typeof updatesBridge>): HTMLElement {
  const { frame, session, status } = shell
  shell.provideHeaderDeeds({
    installUpdate: () =>
      (status.current?.updateRoad === 'download' ? bridge.openDownloadPage() : bridge.installUpdate()).then(
        () => true,
        () => false,
      ),
  })
  const recovery = createStableRecovery(status, bridge.returnToStable)
  frame.place(recovery.root, { panel: 'controlPanel', routes: ['connections'], order: 30 })
  status.draw(recovery.draw)

  const banner = createRequiredUpdateBanner({
    storage: pageStorage(() => sessionStorage),
    install: bridge.installUpdate,
    openDownload: bridge.openDownloadPage,
    // It may stand in the window beside the game.
    focusAfterDismiss: () => focusWorkspaceHeading(document.body),
  })
  frame.place(banner.root, { panel: 'localPanel', routes: ['command'], order: -1 })

  function sync(): void {
    const { current } = status
    if (!current) return
    const updateAvailable = current.updateAvailable && current.updateRoad === 'install'
    banner.sync({ ...current, updateAvailable }, status.sessionActive)
  }
  status.draw(sync)
  session.changed.add(sync)
  return banner.root
}
