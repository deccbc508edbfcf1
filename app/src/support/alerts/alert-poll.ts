import type { UnknownRecord } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'

/**
 * What the main window hears when it asks for new events: the service's answer with channel point redemptions and gift
 * pictures added. Fields that aren't listed travel along as they came.
 */
export interface AlertPollResult extends UnknownRecord {
  /** Oldest first; redemptions come last and have ids below 0. */
  events: AlertEvent[]
  /** The `after` of the next poll. */
  cursor: number
  /** Spoken thanks are off when `tavrinShoutoutsEnabled` is exactly false. */
  settings: UnknownRecord
  /** The service's `PointDropEntry`, while viewers can enter one. */
  pointDropEntry?: unknown
}
