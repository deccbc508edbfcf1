import type { Stage } from '../../overlay-server/overlay/stage.ts'
import { createStartupDeliveryHold } from '../../overlay-server/startup-delivery-hold.ts'
import { sharedOutputPlaced } from '../../overlay-studio/project-layout.ts'
import type { StudioState } from '../../overlay-studio/studio-state.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-studio/widget-placement.ts'
import { createAlertCard } from './alert-card.ts'
import { createAlertPlayback } from './alert-playback.ts'
import { COLLECTING, createAlertQueue } from './alert-queue.ts'
import { type ReportAlert, reportSkipped } from './alert-reports.ts'
import type { PageAlert } from './page-alert.ts'

export interface AlertWidget {
  /** Takes the project as it is placed now. */
  update(state: StudioState): void
  show(alerts: readonly PageAlert[]): void
  dispose(): void
}

const NOT_PLACED = 'This project does not show the alert box in this format.'
const STALE = 'The alert was older than a minute.'
export const SOURCE_HIDDEN = 'The browser source was not on screen.'

const CONTROL = 'QIV Control'

export function createAlertWidget(stage: Stage, report: ReportAlert): AlertWidget {
  const card = createAlertCard(stage)
  const queue = createAlertQueue({
    // Whoever tries an alert out wants to see it now.
    collectFor: stage.preview ? 0 : COLLECTING,
    ready: () => playback.play(),
    stale: (alert) => reportSkipped(report, [alert], STALE),
  })
  const playback = createAlertPlayback(card, queue, report)
  const early = createStartupDeliveryHold<PageAlert>()
  let state: StudioState | undefined

  function clear(why: string): void {
    reportSkipped(report, queue.clear(), why)
    playback.stop()
  }

  function placed({ platform }: { platform?: string }): boolean {
    return sharedOutputPlaced(state, platform === CONTROL ? 'rewards' : 'alerts', stage.preview)
  }

  /** The control center silences the page with rows of their own, which have no card. */
  function isSwitch({ platform, eventType = '' }: PageAlert): boolean {
    if (platform !== CONTROL || !['Mute', 'Unmute'].includes(eventType)) return false
    playback.mute(eventType === 'Mute')
    return true
  }

  function show(alerts: readonly PageAlert[]): void {
    const cards = alerts.filter((alert) => !isSwitch(alert))
    if (cards.length === 0 || early.hold(cards)) return
    if (document.hidden) {
      reportSkipped(report, cards, SOURCE_HIDDEN)
      return
    }
    const { shown = [], elsewhere = [] } = Object.groupBy(cards, (alert) => (placed(alert) ? 'shown' : 'elsewhere'))
    reportSkipped(report, elsewhere, NOT_PLACED)
    for (const alert of shown) {
      report(alert, { action: 'browser_source', status: 'pending', detail: 'Waiting for its turn.' })
    }
    queue.stageAlerts(shown)
    playback.play()
  }

  function leaveScreen(): void {
    if (document.hidden) clear(SOURCE_HIDDEN)
  }
  document.addEventListener('visibilitychange', leaveScreen)

  return {
    update(next) {
      state = next
      const placement = next.widgets.find(({ id }) => id === 'alert')
      card.place(placement ?? defaultOverlayWidgetPlacement('alert', stage.format), next.accentColor)
      if (!placed({})) clear(NOT_PLACED)
      show(early.release())
    },
    show,
    dispose() {
      document.removeEventListener('visibilitychange', leaveScreen)
      clear(SOURCE_HIDDEN)
      card.remove()
    },
  }
}
