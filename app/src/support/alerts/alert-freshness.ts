import type { AlertEvent } from '../stream-events/alert-event.ts'

const FRESH = 60_000
/** Two clocks never agree to the second. One alert too many is better than one too few. */
const CLOCK_LEEWAY = 1000

/** Nobody wants to be thanked for what they did a minute ago. */
export function alertIsFresh(alert: Pick<AlertEvent, 'createdAt'> & { _queuedAt?: number }, now = Date.now()): boolean {
  const created = Date.parse(alert.createdAt ?? '')
  return now - (Number.isNaN(created) ? (alert._queuedAt ?? now) : created) < FRESH
}

export function happenedBefore({ createdAt = '' }: Pick<AlertEvent, 'createdAt'>, time: number): boolean {
  return Date.parse(createdAt) < time - CLOCK_LEEWAY
}
