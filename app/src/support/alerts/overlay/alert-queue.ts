import { alertIsFresh } from '../alert-freshness.ts'
import { alertWorth } from '../alert-worth.ts'
import { combineAlerts } from './combine-alerts.ts'
import type { PageAlert } from './page-alert.ts'

/**
 * How long an alert waits for others that belong on its card: the same shout-out from a second platform arrives with the
 * next read, a good second later.
 */
export const COLLECTING = 1400
/**
 * So long an alert may need from its platform to the screen. When the scene changes meanwhile, the next one shows it: seen
 * for a moment and then whole is better than never.
 */
export const NOT_SHOWN_YET = COLLECTING + 1000
/** A card lasts seconds and an alert is stale after a minute, so more than this would never be seen. */
const MOST_WAITING = 100
/** A wheel turns for seconds. Whoever comes back later has slept, and wakes up to another stream. */
const LONGEST_ASIDE = 60_000
/** From the end of a card to the next one. */
const BETWEEN_CARDS = 500

export interface AlertQueue {
  stageAlerts(alerts: readonly PageAlert[]): void
  /** The alert whose turn will come next. */
  upcoming(): PageAlert | undefined
  /** Takes the next alert that is still worth showing. */
  next(): PageAlert | undefined
  /** Keeps an alert whose card had to give way. The answer puts it first in line, also when it is late by then. */
  setAside(alert: PageAlert): () => void
  /** Drops what isn't wanted any more, and answers it. */
  drop(unwanted: (alert: PageAlert) => boolean): PageAlert[]
}

interface QueueOptions {
  /** How long an alert stays open for others that belong on its card. */
  collectFor: number
  /** An alert may be shown now. */
  ready(): void
  /** Nobody will see this one: its time has passed, or too much that matters more is waiting. */
  tooLate(alert: PageAlert): void
}

/** `at` is a time of the page's own clock. */
const isFresh = (alert: PageAlert, at = performance.now()) => alertIsFresh(alert, at + alert._clockAhead)

export function createAlertQueue({ collectFor, ready, tooLate }: QueueOptions): AlertQueue {
  let pendingAlerts: PageAlert[] = []
  let queue: PageAlert[] = []
  let aside: PageAlert[] = []
  /** Those that were aside, and come before all others. */
  let returning: PageAlert[] = []

  /** The oldest of the alerts that matter least. */
  function leastWorth(): PageAlert {
    return queue.reduce((least, alert) => (alertWorth(alert) < alertWorth(least) ? alert : least))
  }

  function move(alert: PageAlert): void {
    if (!pendingAlerts.includes(alert)) return
    pendingAlerts = pendingAlerts.filter((other) => other !== alert)
    queue.push(alert)
    if (queue.length > MOST_WAITING) giveUp(leastWorth())
    ready()
  }

  function giveUp(alert: PageAlert): void {
    queue = queue.filter((other) => other !== alert)
    tooLate(alert)
  }

  /**
   * The first in line, as long as all that waits can be shown in time. Otherwise the first that matters as much as the
   * greatest alert for which there would be no time.
   */
  function choose(): PageAlert | undefined {
    let turn = performance.now()
    let worth = 0
    for (const alert of queue) {
      if (!isFresh(alert, turn)) worth = Math.max(worth, alertWorth(alert))
      turn += alert.durationSeconds * 1000 + BETWEEN_CARDS
    }
    return queue.find((alert) => alertWorth(alert) >= worth)
  }

  return {
    stageAlerts(alerts) {
      for (const alert of alerts) {
        if (!isFresh(alert)) tooLate(alert)
        else if (!combineAlerts(pendingAlerts, alert)) {
          pendingAlerts.push(alert)
          setTimeout(move, collectFor, alert)
        }
      }
    },
    upcoming: () => returning[0] ?? choose() ?? pendingAlerts[0],
    next() {
      if (returning.length > 0) return returning.shift()
      for (const alert of queue) if (!isFresh(alert)) giveUp(alert)
      const next = choose()
      queue = queue.filter((alert) => alert !== next)
      return next
    },
    setAside(alert) {
      aside.push(alert)
      return () => {
        if (!aside.includes(alert)) return
        aside = aside.filter((other) => other !== alert)
        if (!isFresh(alert, performance.now() - LONGEST_ASIDE)) return tooLate(alert)
        returning.push(alert)
        ready()
      }
    },
    drop(unwanted) {
      const dropped = [...returning, ...aside, ...queue, ...pendingAlerts].filter(unwanted)
      const stays = (alert: PageAlert) => !dropped.includes(alert)
      returning = returning.filter(stays)
      aside = aside.filter(stays)
      queue = queue.filter(stays)
      pendingAlerts = pendingAlerts.filter(stays)
      return dropped
    },
  }
}
