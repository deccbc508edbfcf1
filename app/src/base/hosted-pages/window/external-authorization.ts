/*
 * Brings the window up to date after a sign-in that took place in the browser. The returned
 * function fetches fresh health from the bridge and checks that it still fits the account on
 * screen. If it does, the status is applied, the YouTube reader may be restarted, and the hosted
 * page is told to load its panes again. Alongside this, statuses drawn by the shell feed the
 * recovery, which later has a say in the restart.
 */
import { isCancelledStart } from '../../core/cancelled-start.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { BridgeStatus } from '../../core/status.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { createYouTubeAuthorizationRecovery } from '../youtube-authorization-recovery.ts'
import pageFunctions from './hosted/page-functions.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { executeRemoteControlScript } from './web-view/run-in-page.ts'

/** The window can gain focus several times for one return from the browser. */
const FOCUS_PAUSE = 1000
const CONNECTION_PANES = ['loadTwitchConnection', 'loadKickConnection', 'loadYouTubeConnection']

export interface ExternalAuthorizationBridge {
  refreshHealth(): Promise<BridgeStatus>
  startChat(platform: PlatformId): Promise<BridgeStatus>
}

function youTubeState(status: BridgeStatus | undefined): string | undefined {
  return status?.readerHealth.youtube?.state
}

/**
 * Answers `refreshAfterExternalAuthorization`, for when the creator may be back from a sign-in in the browser: takes in
 * what changed, and starts the YouTube reader again if its lost permission was the reason why it stopped.
 */
export function createExternalAuthorization(
  shell: Shell,
  bridge: ExternalAuthorizationBridge,
  page: HostedPage,
): () => Promise<void> {
  const recovery = createYouTubeAuthorizationRecovery()
  // Lets the first call through, however soon after the window's start it comes.
  let lastRefresh = Number.NEGATIVE_INFINITY
  let resuming = false

  const requested = () =>
    shell.session.streamAssistantRequested || Boolean(shell.status.current?.activePlatforms.length)

  shell.status.draw((status) => recovery.observe(status, requested()))

  async function resumeYouTube(before: BridgeStatus | undefined, status: BridgeStatus): Promise<void> {
    if (resuming || shell.session.change || shell.status.current?.creatorId !== status.creatorId) return
    if (youTubeState(shell.status.current) === 'off' || !recovery.shouldResume(before, status, requested())) return
    resuming = true
    try {
      const started = await bridge.startChat('youtube')
      // The start takes time. If the account changed or the readers were given up meanwhile, its
      // answer is dropped.
      if (shell.status.current?.creatorId === status.creatorId && requested()) shell.status.applyStatusSnapshot(started)
    } finally {
      resuming = false
    }
  }

  /** Answers false when the account or the reader changed meanwhile, which makes the answer worthless. */
  async function takeInChanges(): Promise<boolean> {
    const before = shell.status.current
    const status = await bridge.refreshHealth()
    const shown = shell.status.current
    // Without an earlier status, only an answer with an empty creator id fits.
    if (shown?.creatorId !== before?.creatorId || status.creatorId !== (before?.creatorId ?? '')) return false
    // The creator switched the reader off while the request was under way, so the older answer
    // must not replace that.
    if (youTubeState(shown) === 'off' && youTubeState(before) !== 'off') return false
    shell.status.applyStatusSnapshot(status)
    await resumeYouTube(before, status)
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
    // Set before the first await, so that a second focus during a slow refresh is dropped too.
    lastRefresh = now
    try {
      if (!(await takeInChanges())) return
    } catch (error) {
      // A failed refresh doesn't end the call: the panes are still read again below.
      if (!isCancelledStart(error)) shell.status.reportStatusRenderingFailure(error)
    }
    await refreshPanes()
  }
}
