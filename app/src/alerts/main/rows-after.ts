import type { Said, ServiceClock } from '../../core/main/index.ts'
import { list, wholeNumber } from '../../core/normalize.ts'
import type { AlertFeed } from '../../core/service-contract.ts'
import { type AlertEvent, normalizeAlertEvent } from '../alert-event.ts'
import { atOurTime } from './at-our-time.ts'

const MOST_ROWS = 500

/**
 * What an answer holds beyond the cursor that it was asked with, each row once, and the next question's cursor. An answer
 * that comes a second time, or whose cursor lags behind, must not play an alert again.
 */
export function rowsAfter(
  after: number,
  answer: Pick<Said<AlertFeed>, 'events' | 'cursor'>,
  clock: ServiceClock,
): { events: AlertEvent[]; cursor: number } {
  let cursor = wholeNumber(answer.cursor, after, Number.MAX_SAFE_INTEGER, after)
  const seen = new Set<AlertEvent['id']>()
  const events = list(answer.events, MOST_ROWS, (row) => {
    const event = normalizeAlertEvent(row)
    if (!event || Number(event.id) <= after || seen.has(event.id)) return undefined
    if (event.id !== undefined) seen.add(event.id)
    if (typeof event.id === 'number') cursor = Math.max(cursor, event.id)
    return atOurTime(event, clock)
  })
  return { events, cursor }
}
