import type { BridgeStatus } from '../../core/status.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import pageFunctions from './hosted/page-functions.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { executeRemoteControlScript } from './web-view/run-in-page.ts'

/** The window can gain focus several times for one return from the browser. */
const FOCUS_PAUSE = 1000
const CONNECTION_PANES = ['loadTwitchConnection', 'loadKickConnection', 'loadYouTubeConnection']

export interface ExternalAuthorizationBridge {
  refreshHealth(): Promise<BridgeStatus>
}

/**
 * Answers `refreshAfterExternalAuthorization`, for when the creator may be back from a sign-in in the browser: takes in
 * what changed. A chat reader that lost its permission hears of a new one in the main process, and goes on.
 */
export function createExternalAuthorization(
  shell: Shell,
  bridge: ExternalAuthorizationBridge,
  page: HostedPage,
): () => Promise<void> {
  let lastRefresh = Number.NEGATIVE_INFINITY

  /** Answers false when the account changed meanwhile, which makes the answer worthless. */
  async function takeInChanges(): Promise<boolean> {
    const before = shell.status.current
    const status = await bridge.refreshHealth()
    if (shell.status.current?.creatorId !== before?.creatorId) return false
    if (status.creatorId !== (before?.creatorId ?? '')) return false
    shell.status.applyStatusSnapshot(status)
    return true
  }

  async function refreshPanes(): Promise<void> {
    const tell = (name: string) => executeRemoteControlScript(page.view, pageFunctions, 'tellPage', name)
    if (shell.navigation.route === 'connections' && page.remotePageReady) await Promise.all(CONNECTION_PANES.map(tell))
    if (page.remotePageReady) await tell('loadSocialAnnouncement')
  }

  return async () => {
    const now = performance.now()
    if (now - lastRefresh < FOCUS_PAUSE) return
    lastRefresh = now
    try {
      if (!(await takeInChanges())) return
    } catch (error) {
      shell.status.reportStatusRenderingFailure(error)
    }
    await refreshPanes()
  }
}
