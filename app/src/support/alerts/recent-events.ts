import { steadyNow } from '../../base/core/steady-time.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'

const LIFE_MS = 30_000
const MOST_EVENTS = 50

interface PublishedEvent {
  sequence: number
  createdAt: number
  event: AlertEvent
}

/**
 * Events that begin on this computer, for a short while. Reading consumes nothing: every browser source comes with its
 * own cursor and gets each event once.
 */
export class RecentEvents {
  #sequence = 0
  #events: PublishedEvent[] = []

  publish(event: AlertEvent, now = steadyNow()): void {
    this.#sequence += 1
    this.#events = [...this.#fresh(now), { sequence: this.#sequence, createdAt: now, event }].slice(-MOST_EVENTS)
  }

  read(after: number, now = steadyNow()): { events: AlertEvent[]; cursor: number } {
    this.#events = this.#fresh(now)
    // The numbers begin anew with each start of the app, and a source that was open before still sends its old one.
    const read = after > this.#sequence ? 0 : after
    const events = this.#events.filter(({ sequence }) => sequence > read).map(({ event }) => event)
    return { events, cursor: this.#sequence }
  }

  /** The next creator gets none of them. */
  clear(): void {
    this.#events = []
  }

  #fresh(now: number): PublishedEvent[] {
    return this.#events.filter(({ createdAt }) => now - createdAt < LIFE_MS)
  }
}
