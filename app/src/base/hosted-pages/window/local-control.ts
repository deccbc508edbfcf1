import { HOSTED_PAGES } from '../../core/service-contract.ts'
import pageFunctions from './hosted/page-functions.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { executeRemoteControlScript } from './web-view/run-in-page.ts'

/**
 * Lets the dashboard's own giveaway spin reach the overlays on this computer. The token opens the local server's control
 * routes, so only the control center's dashboard gets it, and only while it is really the page shown.
 */
export async function handOverLocalControl(
  page: HostedPage,
  origin: string,
  localControlToken: () => Promise<string>,
): Promise<void> {
  const allowed = () => page.remotePageReady && page.remotePath === HOSTED_PAGES.dashboard
  if (!allowed()) return
  const { revision } = page.state
  const token = await localControlToken()
  if (!token || !allowed() || revision !== page.state.revision) return
  await executeRemoteControlScript(page.view, pageFunctions, 'tellPage', 'setLocalControl', { origin, token })
}
