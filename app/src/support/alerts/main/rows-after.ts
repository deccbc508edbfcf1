import type { Said, ServiceClock } from '../../../base/core/main/index.ts'
import { list } from '../../../base/core/normalize.ts'
import type { AlertFeed } from '../../../base/core/service-contract.ts'
import { type AlertEvent, normalizeAlertEvent } from '../../stream-events/alert-event.ts'
import { atOurTime } from './at-our-time.ts'

const MOST_ROWS = 500

/** A row of the service's feed, with its place there. */
export type NumberedAlert = AlertEvent & { id: number }

/** No service numbers its rows with such gaps: a cursor that followed one would pass over every later alert. */
const MOST_AHEAD = 1_000_000

/** A row's number, or a cursor. The largest number is neither: no event could come after it. */
const isPlace = (value: unknown): value is number => Number.isSafeInteger(value) && value !== Number.MAX_SAFE_INTEGER

/**
 * What an answer holds beyond the cursor that it was asked with, each row once, and the next question's cursor. An
 * answer that comes a second time, or whose cursor lags behind, must not play an alert again. Of a row without a number
 * nobody could tell whether it has played: it is left out.
 */
export function rowsAfter(
  after: number,
  answer: Pick<Said<AlertFeed>, 'events' | 'cursor'>,
  clock: ServiceClock,
): { events: NumberedAlert[]; cursor: number } {
  const stands = Math.max(after, isPlace(answer.cursor) ? answer.cursor : 0)
  const isNext = (id: number) => isPlace(id) && id > after && (stands === 0 || id <= stands + MOST_AHEAD)
  const rows = list(answer.events, MOST_ROWS, (row) => {
    const event = normalizeAlertEvent(row)
    const id = Number(event?.id)
    return isNext(id) ? { ...atOurTime(event!, clock), id } : undefined
  })
  const events = [...new Map(rows.map((row) => [row.id, row])).values()]
  return { events, cursor: Math.max(after, ...[answer.cursor, ...events.map(({ id }) => id)].filter(isPlace)) }
}
