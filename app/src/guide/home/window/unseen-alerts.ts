import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { AlertSourcesSeen } from '../../../support/alerts/bridge.ts'
import { sourceConnected } from '../../../support/alerts/browser-source.ts'
import type { CounterTroubles } from '../../../support/support-feed/window/index.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'

const LOOK_MS = 5000
/** Streaming software may be opened a little after the stream is started here. */
const PATIENCE = 30_000

export interface UnseenAlertsOptions {
  setup: Pick<SetupRecord, 'done' | 'setDone'>
  troubles: CounterTroubles
}

/**
 * Streaming software that was opened before the app shows nothing of it until its browser sources are refreshed. A creator
 * who has added them learns of it while they stream. Once a stream was seen to show alerts, nothing is asked any more: some
 * scenes are meant to be without them.
 */
export function mountUnseenAlerts(
  { status, navigation }: Pick<Shell, 'status' | 'navigation'>,
  bridge: { alertSources(): Promise<AlertSourcesSeen> },
  { setup, troubles }: UnseenAlertsOptions,
): void {
  let looking: ReturnType<typeof setInterval> | undefined
  let looks = 0

  const tell = troubles.provide(() => {
    const { overlayConfigured = false, widgetModules = [] } = status.current ?? {}
    const wanted = widgetModules.some(({ id, enabled }) => id === 'alerts' && enabled)
    // The control center's own alert page never asks this computer.
    if (looks * LOOK_MS < PATIENCE || !wanted || overlayConfigured) return undefined
    return {
      sentence: 'Viewers don’t see your alerts: refresh the browser sources in your streaming software.',
      action: 'Open Alerts',
      mend: async () => navigation.openSidebarRoute('alert-studio'),
    }
  })

  function rest(): void {
    clearInterval(looking)
    looks = 0
    tell()
  }

  async function look(): Promise<void> {
    const wanted = looking
    const seen = await bridge.alertSources().catch(() => undefined)
    if (looking !== wanted || !seen) return
    looks = setup.done('alertSourceAdded') ? looks + 1 : 0
    const { broadcast, ...sources } = seen
    const isAdded = Object.values(sources).some((at) => sourceConnected(at, Date.now()))
    // The app's own broadcast needs no source, and nobody should be sent to refresh one.
    if (isAdded) setup.setDone('alertSourceAdded', true)
    if (isAdded || sourceConnected(broadcast, Date.now())) rest()
    else tell()
  }

  status.draw(() => {
    if (status.assistantRunning) {
      looking ??= setInterval(look, LOOK_MS)
    } else if (looking) {
      rest()
      looking = undefined
    }
  })
}
