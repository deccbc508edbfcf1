/** Why the app stopped a counter: its feature was switched off, or the service no longer knows everything since. */
export const stopReasons = ['off', 'history'] as const
export type StopReason = (typeof stopReasons)[number]

/** What a counter's state tells of whether it counts. */
export interface Counting {
  collecting: boolean
  /** Missing where the creator paused it, or never began. */
  stoppedFor?: StopReason
}

/**
 * How a counter fares. "delayed": new support doesn't reach it now, and will. "stopped": the app stopped it, and only the
 * creator can let it go on. "off": its feature is switched off.
 */
export type CounterStanding = 'counting' | 'delayed' | 'paused' | 'stopped' | 'off'

export function counterStanding(
  { collecting, stoppedFor }: Counting,
  enabled: boolean,
  late: boolean,
): CounterStanding {
  if (!enabled) return 'off'
  if (collecting) return late ? 'delayed' : 'counting'
  return stoppedFor ? 'stopped' : 'paused'
}
