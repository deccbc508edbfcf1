/*
 * Takes alerts from the moment they reach the page until playback has them. Arrivals are
 * normalized, sifted for what went unseen while the source was hidden, held back during startup,
 * checked for placement and then queued. Playback draws on that queue, and the latest `state`, set
 * by `update`, decides whether an alert has a place. Revisions and switch-offs have to reach three
 * spots: the startup hold, the queue and the card on screen. Alerts removed from the queue or from
 * playback here are reported with one of the reasons below, while those discarded from the startup
 * hold are not.
 */
import './alert-card.css'
import './reward-looks.css'
import { list } from '../../../base/core/normalize.ts'
import { createStartupDeliveryHold } from '../../../base/overlay-server/startup-delivery-hold.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { Widget, WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { sharedOutputPlaced } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { createMomentSender } from '../../../stream/stream-design/overlay/stream-moments.ts'
import { momentFor } from '../../../stream/stream-design/stream-moment.ts'
import { alertFeature, isMuteSwitch } from '../alert-feature.ts'
import { happenedBefore } from '../alert-freshness.ts'
import { onAlertsToPlay } from './alert-arrivals.ts'
import { type AlertCard, createAlertCard } from './alert-card.ts'
import { onAlertInterrupted } from './alert-interruptions.ts'
import { createAlertPlayback } from './alert-playback.ts'
import { COLLECTING, createAlertQueue, NOT_SHOWN_YET } from './alert-queue.ts'
import { type ReportAlert, reportAlert, reportSkipped } from './alert-reports.ts'
import { normalizePageAlert, type PageAlert } from './page-alert.ts'
import { onPrivateTest } from './private-test.ts'
import { normalizeRevisions, type Revisions, reviseAlert } from './revise-alert.ts'

const MOST_ALERTS = 500
const NOT_PLACED = 'This project does not show the alert box in this format.'
const TOO_LATE = 'It could not be shown within a minute.'
const REPLACED = 'Another test took its place.'
const TAKEN_BACK = 'A platform removed this viewer, or it was switched off.'
const SWITCHED_OFF = 'It was switched off, or another creator signed in.'
const GAVE_WAY = 'It begins again once the giveaway has its winner.'
const SOURCE_HIDDEN = 'The browser source was not on screen.'

const muteTaken = { action: 'browser_source', status: 'delivered', detail: 'The page took it in.' } as const

export interface AlertWidget extends Widget {
  /** In place of whatever is on screen or waits. */
  playNow(alert: PageAlert): void
}

export function createAlertWidget(page: Stage, report: ReportAlert): AlertWidget {
  const card = createAlertCard(page)
  const queue = createAlertQueue({
    // Whoever tries an alert out wants to see it now.
    collectFor: page.preview ? 0 : COLLECTING,
    // The arrow puts off reading `playback`, a constant declared further down; naming
    // `playback.play` directly would throw here.
    ready: () => playback.play(),
    tooLate: (alert) => reportSkipped(report, [alert], TOO_LATE),
  })
  const raise = createMomentSender(page.preview)
  // Playback gets this wrapped card, so each card it enters also raises a moment for the rest of
  // the stream design. An alert's own `_moment` wins over the one worked out from the alert. The
  // widget itself keeps using the plain `card` to place and remove it.
  const celebrated: AlertCard = {
    ...card,
    enter(alert, picture) {
      card.enter(alert, picture)
      raise(alert._moment ? { kind: alert._moment, size: 1 } : momentFor(alert))
    },
  }
  const playback = createAlertPlayback(celebrated, queue, report)
  const early = createStartupDeliveryHold<PageAlert>()
  let state: StudioState | undefined
  /** When the source came back on screen, until the first answer after it. */
  let backSince = 0

  // The queue is emptied before playback stops, so nothing is left waiting to follow. The report
  // still lists what was on screen first.
  function clear(why: string): void {
    const waiting = queue.drop(() => true)
    reportSkipped(report, [...playback.stop(), ...waiting], why)
  }

  function drop(isGone: (alert: PageAlert) => boolean): void {
    const waiting = queue.drop(isGone)
    reportSkipped(report, [...playback.drop(isGone), ...waiting], SWITCHED_OFF)
  }

  // Takes a partial alert because `update` asks with an empty one. Until the first update, `state`
  // is undefined.
  function placed(alert: Partial<PageAlert>): boolean {
    return sharedOutputPlaced(state, alertFeature(alert), page.preview)
  }

  function withoutMuteSwitches(alerts: readonly PageAlert[]): PageAlert[] {
    for (const alert of alerts.filter(isMuteSwitch)) report(alert, muteTaken)
    return alerts.filter((alert) => !isMuteSwitch(alert))
  }

  /** Nobody saw what happened while the source was off the screen, and it is never made up for. */
  function withoutMissed(alerts: readonly PageAlert[]): readonly PageAlert[] {
    // While the page is hidden, no alert counts as seen. Once it is back, alerts older than the
    // return are missed too, with `NOT_SHOWN_YET` as leeway. A `backSince` of 0 moves the limit
    // back to about the epoch, so age no longer matters for current alerts.
    const seen = (alert: PageAlert) => !document.hidden && !happenedBefore(alert, backSince - NOT_SHOWN_YET)
    reportSkipped(
      report,
      alerts.filter((alert) => !seen(alert)),
      SOURCE_HIDDEN,
    )
    return alerts.filter(seen)
  }

  /** What the creator or a platform has changed since the page was given these. */
  function revise(revisions: Revisions): void {
    if (revisions.size === 0) return
    // Only the answer 'gone' removes an alert; any other result leaves it where it is. Playback
    // below gets the whole answer instead of a yes or no.
    const isGone = (alert: PageAlert) => reviseAlert(alert, revisions) === 'gone'
    early.discard(isGone)
    const waiting = queue.drop(isGone)
    const shown = playback.revise((alert) => reviseAlert(alert, revisions))
    reportSkipped(report, [...shown, ...waiting], TAKEN_BACK)
  }

  function stage(alerts: readonly PageAlert[]): void {
    const elsewhere = alerts.filter((alert) => !placed(alert))
    reportSkipped(report, elsewhere, NOT_PLACED)
    const here = alerts.filter(placed)
    for (const alert of here) {
      // Reported before the alert is queued, so that "pending" can't arrive after a later status
      // from the queue or playback.
      report(alert, { action: 'browser_source', status: 'pending', detail: 'Waiting for its turn.' })
    }
    queue.stageAlerts(here)
    playback.play()
  }

  // Alerts in the startup hold are not touched here; `update` sifts them when it releases them.
  function turn(): void {
    if (document.hidden) clear(SOURCE_HIDDEN)
    else backSince = Date.now()
  }
  document.addEventListener('visibilitychange', turn)
  const interruptions = onAlertInterrupted(() => {
    // Only the first stopped alert is set aside, and the next may play meanwhile. The returned
    // function brings the first one back; with nothing on screen it does nothing.
    const [alert] = playback.stop()
    const goOn = alert && queue.setAside(alert)
    if (alert) report(alert, { action: 'browser_source', status: 'pending', detail: GAVE_WAY })
    playback.play()
    return () => goOn?.()
  })

  // A true answer from `hold` means that the alerts were kept for later, and `update` stages them
  // on release.
  function take(alerts: readonly PageAlert[]): void {
    if (alerts.length > 0 && !early.hold(alerts)) stage(alerts)
  }
  const arrivals = onAlertsToPlay((events, revised) => {
    // Revisions go first: they concern alerts that the page already has, not the ones that come
    // with them.
    revise(normalizeRevisions(revised))
    take(withoutMissed(list(events, MOST_ALERTS, normalizePageAlert)))
  })

  return {
    update(next) {
      // Has to be set before the calls below, since `placed` and `stage` decide by it.
      state = next
      const placement = next.widgets.find(({ id }) => id === 'alert')
      card.place(placement ?? defaultOverlayWidgetPlacement('alert', page.format), next)
      if (!placed({})) clear(NOT_PLACED)
      // The page may have been hidden while these were held, so they are sifted a second time.
      stage(withoutMissed(early.release()))
    },
    show({ events, revised, muted }) {
      playback.mute(muted === true)
      revise(normalizeRevisions(revised))
      // Mute switches are taken out first; otherwise a hidden page would report them as skipped
      // instead of delivered.
      const alerts = withoutMissed(withoutMuteSwitches(list(events, MOST_ALERTS, normalizePageAlert)))
      // Must follow the sifting above, which still needs the time of return.
      backSince = 0
      take(alerts)
    },
    drop(isOver) {
      const isGone = (alert: PageAlert) => isOver(alertFeature(alert))
      early.discard(isGone)
      // This calls the inner function `drop`, not this method.
      drop(isGone)
    },
    // Skips the check for missed alerts, but placement and the startup hold still apply.
    playNow(alert) {
      clear(REPLACED)
      take([alert])
    },
    lost() {},
    dispose() {
      // The sources of new alerts are cut off before the rest is cleared and the card removed.
      document.removeEventListener('visibilitychange', turn)
      interruptions.end()
      arrivals.end()
      clear(SOURCE_HIDDEN)
      card.remove()
    },
  }
}

/** On a preview the creator plays alerts for themselves, and nobody hears what became of them. */
export const alertWidget: WidgetEntry = {
  events: ['events', 'revised', 'muted'],
  create(page) {
    const widget = createAlertWidget(page, page.preview ? () => {} : reportAlert)
    // `playNow` can be handed over on its own because it doesn't use `this`.
    if (page.preview) onPrivateTest('alert', widget.playNow)
    return widget
  },
}
