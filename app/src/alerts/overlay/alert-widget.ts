/*
 * Decides whether an alert that reaches the page is shown, held or reported as skipped. show()
 * takes out the mute switches, holds cards that come too early and stages the rest while the page
 * is on screen. Staging sorts out what the project doesn't place and fills the queue, from which
 * the playback takes one card at a time. Placement is judged against the state that update()
 * brought last. When the page is hidden or the alert box is no longer placed, what waits is
 * dropped.
 */
import type { Stage } from '../../overlay-server/overlay/stage.ts'
import { createStartupDeliveryHold } from '../../overlay-server/startup-delivery-hold.ts'
import type { StudioState } from '../../overlay-studio/studio-state.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-studio/widget-placement.ts'
import { sharedOutputPlaced } from '../../overlay-studio/widget-visibility.ts'
import { createAlertCard } from './alert-card.ts'
import { createAlertPlayback } from './alert-playback.ts'
import { COLLECTING, createAlertQueue } from './alert-queue.ts'
import { type ReportAlert, reportSkipped } from './alert-reports.ts'
import type { PageAlert } from './page-alert.ts'

export interface AlertWidget {
  /** Takes the project as it is placed now. */
  update(state: StudioState): void
  show(alerts: readonly PageAlert[]): void
  /** Takes what happened while the source was off the screen: it is never made up for. */
  miss(alerts: readonly PageAlert[]): void
  dispose(): void
}

const NOT_PLACED = 'This project does not show the alert box in this format.'
const STALE = 'The alert was older than a minute.'
const SOURCE_HIDDEN = 'The browser source was not on screen.'

const CONTROL = 'QIV Control'
const switchTaken = { action: 'browser_source', status: 'delivered', detail: 'The page took it in.' } as const

export function createAlertWidget(page: Stage, report: ReportAlert): AlertWidget {
  const card = createAlertCard(page)
  const queue = createAlertQueue({
    // Whoever tries an alert out wants to see it now.
    collectFor: page.preview ? 0 : COLLECTING,
    // The playback is created below, which works because the queue calls this from a timer, even
    // when collectFor is 0.
    ready: () => playback.play(),
    stale: (alert) => reportSkipped(report, [alert], STALE),
  })
  const playback = createAlertPlayback(card, queue, report)
  const early = createStartupDeliveryHold<PageAlert>()
  let state: StudioState | undefined

  function clear(why: string): void {
    // The queue is emptied before the playback stops, because stop() prepares whatever is upcoming
    // and would start loading an alert that is being dropped. Timers of dropped alerts still fire,
    // but find them no longer pending.
    const waiting = queue.clear()
    reportSkipped(report, [...playback.stop(), ...waiting], why)
  }

  function placed({ platform }: { platform?: string }): boolean {
    return sharedOutputPlaced(state, platform === CONTROL ? 'rewards' : 'alerts', page.preview)
  }

  /** The control center silences the page with rows of their own, which have no card. */
  function takeSwitches(alerts: readonly PageAlert[]): PageAlert[] {
    const isSwitch = ({ platform, eventType = '' }: PageAlert) =>
      platform === CONTROL && ['Mute', 'Unmute'].includes(eventType)
    for (const alert of alerts.filter(isSwitch)) {
      playback.mute(alert.eventType === 'Mute')
      report(alert, switchTaken)
    }
    return alerts.filter((alert) => !isSwitch(alert))
  }

  function miss(alerts: readonly PageAlert[]): void {
    reportSkipped(report, takeSwitches(alerts), SOURCE_HIDDEN)
  }

  function stage(alerts: readonly PageAlert[]): void {
    const elsewhere = alerts.filter((alert) => !placed(alert))
    reportSkipped(report, elsewhere, NOT_PLACED)
    const shown = alerts.filter(placed)
    for (const alert of shown) {
      // Goes out before staging, since stageAlerts may report a stale alert at once and that has
      // to be the later word.
      report(alert, { action: 'browser_source', status: 'pending', detail: 'Waiting for its turn.' })
    }
    queue.stageAlerts(shown)
    // New alerts are still collecting here, so with an empty queue this only loads the picture of
    // the upcoming one.
    playback.play()
  }

  function show(alerts: readonly PageAlert[]): void {
    // Switches come out before the hold, so a mute counts even while cards are held back.
    const cards = takeSwitches(alerts)
    if (cards.length === 0 || early.hold(cards)) return
    if (document.hidden) miss(cards)
    else stage(cards)
  }

  function leaveScreen(): void {
    if (document.hidden) clear(SOURCE_HIDDEN)
  }
  document.addEventListener('visibilitychange', leaveScreen)

  return {
    update(next) {
      state = next
      const placement = next.widgets.find(({ id }) => id === 'alert')
      card.place(placement ?? defaultOverlayWidgetPlacement('alert', page.format), next.accentColor)
      if (!placed({})) clear(NOT_PLACED)
      // Comes after the state is set, because placed() reads it for the released alerts.
      show(early.release())
    },
    show,
    miss,
    dispose() {
      document.removeEventListener('visibilitychange', leaveScreen)
      clear(SOURCE_HIDDEN)
      card.remove()
    },
  }
}
