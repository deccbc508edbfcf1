import type { AlertEvent } from '../../stream-events/alert-event.ts'
import type { OverlayAlert, RevisedAlert } from '../overlay-alert.ts'

/** No card waits longer. */
const KEPT = 90_000
const MOST = 500

interface Given<Event, Played> {
  event: Event
  /** As the browser sources have it. */
  alert: Played
  until: number
}

/** What an event comes to now; nothing when it isn't shown any more. */
export type PlayNow<Event, Played> = (event: Event) => Promise<Played | undefined>

/**
 * What browser sources were given and may still play. A ban, a blocked word or another volume reaches it there: once one of
 * the `grounds` on which alerts are judged is another, all are judged anew.
 */
export class GivenAlerts<Event = AlertEvent, Played extends { alertAuditId: string } = OverlayAlert> {
  #given: readonly Given<Event, Played>[] = []
  #grounds: readonly unknown[] = []
  #revised: readonly RevisedAlert<Played>[] = []

  add(given: readonly Omit<Given<Event, Played>, 'until'>[]): void {
    const until = performance.now() + KEPT
    this.#given = [...this.#given, ...given.map((each) => ({ ...each, until }))].slice(-MOST)
  }

  async revised(grounds: readonly unknown[], now: PlayNow<Event, Played>): Promise<readonly RevisedAlert<Played>[]> {
    this.#given = this.#given.filter(({ until }) => until > performance.now())
    if (this.#given.length === 0) this.#revised = []
    const isSame = grounds.every((ground, at) => ground === this.#grounds[at])
    if (!isSame) {
      this.#grounds = grounds
      this.#revised = (await Promise.all(this.#given.map((given) => revise(given, now)))).flat()
    }
    return this.#revised
  }

  clear(): void {
    this.#given = []
    this.#revised = []
  }
}

async function revise<Event, Played extends { alertAuditId: string }>(
  { event, alert }: Given<Event, Played>,
  now: PlayNow<Event, Played>,
): Promise<RevisedAlert<Played>[]> {
  const { alertAuditId } = alert
  const played = await now(event)
  if (!played) return [{ alertAuditId, gone: true }]
  const revised = { ...played, alertAuditId }
  return JSON.stringify(revised) === JSON.stringify(alert) ? [] : [revised]
}
