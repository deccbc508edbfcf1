import type { Said, ServiceClock } from '../../../base/core/main/index.ts'
import { list } from '../../../base/core/normalize.ts'
import type { AlertFeed } from '../../../base/core/service-contract.ts'
import { type AlertEvent, normalizeAlertEvent } from '../../stream-events/alert-event.ts'
import { atOurTime } from './at-our-time.ts'

const MOST_ROWS = 500

/** The later of two cursors. The largest number is no usable one: no event could come after it. */
function further(position: number, value: unknown): number {
  const usable = Number.isSafeInteger(value) && value !== Number.MAX_SAFE_INTEGER
  return usable ? Math.max(position, value as number) : position
}

/**
 * What an answer holds beyond the cursor that it was asked with, each row once, and the next question's cursor. An
 * answer that comes a second time, or whose cursor lags behind, must not play an alert again.
 */
export function rowsAfter(
  after: number,
  answer: Pick<Said<AlertFeed>, 'events' | 'cursor'>,
  clock: ServiceClock,
): { events: AlertEvent[]; cursor: number } {
  const rows = list(answer.events, MOST_ROWS, normalizeAlertEvent).filter(({ id }) => !(Number(id) <= after))
  const events = [...new Map(rows.map((row) => [row.id ?? row, row])).values()]
  return {
    events: events.map((event) => atOurTime(event, clock)),
    cursor: [answer.cursor, ...events.map(({ id }) => id)].reduce(further, after),
  }
}
