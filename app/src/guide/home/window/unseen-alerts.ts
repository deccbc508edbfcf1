import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import { ALERTS_OFF } from '../../../support/alerts/alert-trouble.ts'
import { createAlertTroubleNotice } from '../../../support/alerts/window/index.ts'
import type { CounterTroubles } from '../../../support/support-feed/window/index.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'

/** Streaming software may be opened a little after the stream is started here. */
const PATIENCE = 30_000
/** This stream began with alerts, or got them. The window may be loaded anew meanwhile. */
const HAD_ALERTS = 'qiv-stream-had-alerts'

export interface UnseenAlertsOptions {
  setup: Pick<SetupRecord, 'done' | 'setDone'>
  troubles: CounterTroubles
  onStream: Pick<OnStream, 'onAir' | 'onChange'>
}

/**
 * Streaming software that was opened before the app shows nothing of it until its browser sources are refreshed. A creator
 * who has added them learns of it while they stream. Once a stream was seen to show alerts, nothing is asked any more: some
 * scenes are meant to be without them. Alerts that go off in the middle of a stream are told all the same.
 */
export function mountUnseenAlerts(
  { frame, status, navigation }: Pick<Shell, 'frame' | 'status' | 'navigation'>,
  { setup, troubles, onStream }: UnseenAlertsOptions,
): void {
  const areOn = () => status.current?.widgetModules.some(({ id, enabled }) => id === 'alerts' && enabled) ?? false
  let waiting: ReturnType<typeof setTimeout> | undefined
  let missed = false
  let settled = false
  const tell = troubles.provide(() => {
    const mend = { action: 'Open Alerts', mend: async () => navigation.openSidebarRoute('alert-studio') }
    if (!areOn()) return sessionStorage.getItem(HAD_ALERTS) ? { sentence: ALERTS_OFF, ...mend } : undefined
    // The control center's own alert page never asks this computer.
    if (!missed || status.current?.overlayConfigured) return undefined
    const sentence = 'Viewers don’t see your alerts: refresh the browser sources in your streaming software.'
    return { sentence, ...mend }
  })

  function rest(): void {
    clearTimeout(waiting)
    waiting = undefined
    if (missed) {
      missed = false
      tell()
    }
  }

  function followSwitch(): void {
    if (!status.assistantRunning) sessionStorage.removeItem(HAD_ALERTS)
    else if (areOn()) sessionStorage.setItem(HAD_ALERTS, 'yes')
    tell()
  }

  function follow(): void {
    const isThere = status.current?.openOutputs.some(({ kind }) => kind === 'alerts-giveaways') ?? false
    if (isThere) setup.setDone('alertSourceAdded', true)
    if (!status.assistantRunning) settled = false
    // The app's own broadcast needs no source, and nobody should be sent to refresh one.
    else if (isThere || onStream.onAir) settled = true
    if (!status.assistantRunning || settled || !setup.done('alertSourceAdded')) rest()
    else
      waiting ??= setTimeout(() => {
        missed = true
        tell()
      }, PATIENCE)
  }

  status.draw(followSwitch)
  status.draw(follow)
  // While a stream that had alerts runs, the card of what rests tells that they went off.
  const isSaid = (sentence: string) =>
    sentence === ALERTS_OFF && status.sessionActive && sessionStorage.getItem(HAD_ALERTS) !== null
  const notice = createAlertTroubleNotice({ navigation, status }, isSaid)
  frame.place(notice, { panel: 'localPanel', routes: ['command'], order: 1 })
  onStream.onChange(follow)
}
