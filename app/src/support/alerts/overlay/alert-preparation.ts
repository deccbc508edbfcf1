import type { AlertCard } from './alert-card.ts'
import { type AlertVisual, createAlertVisual } from './alert-visual.ts'
import type { PageAlert } from './page-alert.ts'

/** What a card needs that has to be loaded. */
export interface PreparedAlert {
  alert: PageAlert
  /** Where its picture came from: the alert can lose it while it waits. */
  address: string
  visual: AlertVisual
  letters: Promise<unknown>
}

export interface AlertPreparation {
  /** Loads ahead for one alert, and lets go of what was loaded for another. */
  prepare(alert: PageAlert | undefined): void
  /** Hands over what was loaded for an alert. From then on its card has to release it. */
  take(alert: PageAlert): PreparedAlert
}

/** Loads what the next card needs while its alert waits. One at a time, so that a full queue fills no memory. */
export function createAlertPreparation({ loadLetters }: Pick<AlertCard, 'loadLetters'>): AlertPreparation {
  let prepared: PreparedAlert | undefined

  const isFor = (alert?: PageAlert) => prepared?.alert === alert && prepared?.address === alert?.visualUrl

  function begin(alert: PageAlert): PreparedAlert {
    return { alert, address: alert.visualUrl, visual: createAlertVisual(alert), letters: loadLetters(alert) }
  }
  return {
    prepare(alert) {
      if (isFor(alert)) return
      prepared?.visual.release()
      prepared = alert && begin(alert)
    },
    take(alert) {
      const taken = isFor(alert) ? prepared : undefined
      if (taken) prepared = undefined
      return taken ?? begin(alert)
    },
  }
}
