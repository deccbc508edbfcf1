import type { AlertEvent } from '../stream-events/alert-event.ts'

const FRESH = 60_000

/** Nobody wants to be thanked for what they did a minute ago. */
export function alertIsFresh(alert: Pick<AlertEvent, 'createdAt'> & { _queuedAt?: number }, now = Date.now()): boolean {
  const created = Date.parse(alert.createdAt ?? '')
  return now - (Number.isNaN(created) ? (alert._queuedAt ?? now) : created) < FRESH
}

export function happenedBefore({ createdAt = '' }: Pick<AlertEvent, 'createdAt'>, time: number): boolean {
  return Date.parse(createdAt) < time
}
