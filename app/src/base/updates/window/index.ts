import './required-update-banner.css'
import type { BridgeOf } from '../../core/bridge-table.ts'
import { pageStorage } from '../../page-tools/window/index.ts'
import { focusWorkspaceHeading, type Shell } from '../../window-shell/window/index.ts'
import type { updatesBridge } from '../bridge.ts'
import { createRequiredUpdateBanner } from './required-update-banner.ts'

/** Tells on Home, above everything else, when the service asks for a newer version. Answers what tells it. */
export function mountUpdates({ frame, session, status }: Shell, bridge: BridgeOf<typeof updatesBridge>): HTMLElement {
  const banner = createRequiredUpdateBanner({
    storage: pageStorage(() => sessionStorage),
    openDownload: bridge.openDownloadPage,
    focusAfterDismiss: () => focusWorkspaceHeading(frame.panel('localPanel')),
  })
  frame.place(banner.root, { panel: 'localPanel', routes: ['command'], order: -1 })

  function sync(): void {
    if (status.current) banner.sync(status.current, status.sessionActive)
  }
  status.draw(sync)
  session.changed.add(sync)
  return banner.root
}
