import { isDeepStrictEqual } from 'node:util'
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { MOST_GIVEN, type OverlayAlert, type RevisedAlert } from '../overlay-alert.ts'

/** No card waits longer. */
export const CARD_WAITS_MS = 90_000

interface Given<Event, Played> {
  event: Event
  /** As the browser sources have it. After a restart of the app nobody knows. */
  alert?: Played
  /** They have heard of another version, which may not be the last. */
  told?: boolean
  until: number
}

/** What an event comes to now; nothing when it isn't shown any more. */
export type PlayNow<Event, Played> = (event: Event) => Promise<Played | undefined>

/**
 * What browser sources were given and may still play. A ban, a blocked word or another volume reaches it there: once the
 * `grounds` on which alerts are judged hold something else, all are judged anew.
 */
export class GivenAlerts<Event = AlertEvent, Played extends { alertAuditId: string } = OverlayAlert> {
  readonly #given = new Map<string, Given<Event, Played>>()
  #grounds: readonly unknown[] = []
  #revised: readonly RevisedAlert<Played>[] = []

  /** However many sources ask for them, they are kept once. */
  add(given: readonly { event: Event; alert: Played }[]): void {
    for (const { event, alert } of given) this.#keep(alert.alertAuditId, { event, alert })
  }

  /** What sources were given before the app was started anew. They are told of all of it. */
  recall(events: ReadonlyMap<string, Event>): void {
    for (const [id, event] of events) this.#keep(id, { event })
    this.#grounds = []
  }

  async revised(grounds: readonly unknown[], now: PlayNow<Event, Played>): Promise<readonly RevisedAlert<Played>[]> {
    for (const [id, { until }] of this.#given) if (until <= performance.now()) this.#given.delete(id)
    if (!isDeepStrictEqual(grounds, this.#grounds)) {
      this.#revised = (await Promise.all(Array.from(this.#given, ([id, given]) => revise(id, given, now)))).flat()
      // Not before: what fails, or is overtaken by another change, is judged once more.
      this.#grounds = grounds
    }
    this.#revised = this.#revised.filter(({ alertAuditId }) => this.#given.has(alertAuditId))
    return this.#revised
  }

  clear(): void {
    this.#given.clear()
    this.#revised = []
  }

  #keep(id: string, given: Pick<Given<Event, Played>, 'event' | 'alert'>): void {
    if (!this.#given.has(id))
      keepNewest(this.#given, id, { ...given, until: performance.now() + CARD_WAITS_MS }, MOST_GIVEN)
  }
}

async function revise<Event, Played extends { alertAuditId: string }>(
  alertAuditId: string,
  given: Given<Event, Played>,
  now: PlayNow<Event, Played>,
): Promise<RevisedAlert<Played>[]> {
  const played = await now(given.event)
  const revised: RevisedAlert<Played> = played ? { ...played, alertAuditId } : { alertAuditId, gone: true }
  given.told ||= !given.alert || JSON.stringify(revised) !== JSON.stringify(given.alert)
  return given.told ? [revised] : []
}
