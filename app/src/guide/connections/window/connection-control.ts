import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import { HOSTED_PAGES } from '../../../base/core/service-contract.ts'
import { executeRemoteControlScript, type HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { connectionControls } from '../../../chat/chat-readers/chat-reader-reconnect.ts'
import connectionControl from './hosted/connection-control.ts?script'

/**
 * Leads to the control that connects a platform, on the hosted part of the Connection Center. Where that page can't be
 * shown, the window says why in its place, with the button that mends it, and that comes into view instead.
 */
export async function openConnectionControl(
  { navigation }: Pick<Shell, 'navigation'>,
  hosted: HostedPages,
  platform: PlatformId,
): Promise<void> {
  const { page } = hosted
  navigation.openSidebarRoute('connections')
  await hosted.openRemotePath(HOSTED_PAGES.dashboard)
  if (navigation.route !== 'connections') return
  if (!page.remotePageReady || page.remotePath !== HOSTED_PAGES.dashboard) {
    hosted.focusProblem()
    return
  }
  await hosted.applyRemoteArea('platforms')
  page.view.focus()
  const loader = `load${platformNames[platform]}Connection`
  await executeRemoteControlScript(
    page.view,
    connectionControl,
    'focusConnectionControl',
    connectionControls[platform],
    loader,
  )
}
