import type { AlertCard } from './alert-card.ts'
import { type AlertVisual, createAlertVisual } from './alert-visual.ts'
import type { PageAlert } from './page-alert.ts'

/** What a card needs that has to be loaded. */
export interface PreparedAlert {
  alert: PageAlert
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

  function begin(alert: PageAlert): PreparedAlert {
    return { alert, visual: createAlertVisual(alert), letters: loadLetters(alert) }
  }
  return {
    prepare(alert) {
      if (prepared?.alert === alert) return
      prepared?.visual.release()
      prepared = alert && begin(alert)
    },
    take(alert) {
      const taken = prepared?.alert === alert ? prepared : begin(alert)
      if (taken === prepared) prepared = undefined
      return taken
    },
  }
}
