import type { ServiceClock } from '../../../base/core/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'

/** The event as this computer's clock has it, by which pages and speech judge whether it is still news. */
export function atOurTime(event: AlertEvent, clock: ServiceClock): AlertEvent {
  const created = new Date(clock.here(Date.parse(event.createdAt ?? '')))
  return Number.isNaN(created.getTime()) ? event : { ...event, createdAt: created.toISOString() }
}
