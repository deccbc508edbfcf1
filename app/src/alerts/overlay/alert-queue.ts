import { alertIsFresh } from '../alert-freshness.ts'
import { combineAlerts } from './combine-alerts.ts'
import type { PageAlert } from './page-alert.ts'

/**
 * How long an alert waits for others that belong on its card: the same shout-out from a second platform arrives with the
 * next read, a good second later.
 */
export const COLLECTING = 1400
/** A card lasts seconds and an alert is stale after a minute, so more than this would never be seen. */
const MOST_WAITING = 100

export interface AlertQueue {
  stageAlerts(alerts: readonly PageAlert[]): void
  /** The alert whose turn will come next. */
  upcoming(): PageAlert | undefined
  /** Takes the next alert that is still worth showing. */
  next(): PageAlert | undefined
  /** Drops everything that waits, and answers it. */
  clear(): PageAlert[]
}

interface QueueOptions {
  /** How long an alert stays open for others that belong on its card. */
  collectFor: number
  /** An alert may be shown now. */
  ready(): void
  stale(alert: PageAlert): void
}

export function createAlertQueue({ collectFor, ready, stale }: QueueOptions): AlertQueue {
  let pendingAlerts: PageAlert[] = []
  let queue: PageAlert[] = []

  function move(alert: PageAlert): void {
    if (!pendingAlerts.includes(alert)) return
    pendingAlerts = pendingAlerts.filter((other) => other !== alert)
    queue = [...queue, alert].slice(-MOST_WAITING)
    ready()
  }

  return {
    stageAlerts(alerts) {
      for (const alert of alerts) {
        if (!alertIsFresh(alert)) stale(alert)
        else if (!combineAlerts(pendingAlerts, alert)) {
          pendingAlerts.push(alert)
          setTimeout(move, collectFor, alert)
        }
      }
      pendingAlerts = pendingAlerts.slice(-MOST_WAITING)
    },
    upcoming: () => queue[0] ?? pendingAlerts[0],
    next() {
      for (;;) {
        const alert = queue.shift()
        if (!alert || alertIsFresh(alert)) return alert
        stale(alert)
      }
    },
    clear() {
      const dropped = [...queue, ...pendingAlerts]
      queue = []
      pendingAlerts = []
      return dropped
    },
  }
}
