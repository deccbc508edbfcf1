import type { LocalWheelEvent } from '../wheel-event.ts'

/** What a reveal is played from: a draw of the stream, or a sample. */
export type RevealEvent = Pick<LocalWheelEvent, 'entrants' | 'winner'> &
  Partial<LocalWheelEvent> & {
    /** What is left of the show; a page that loads in its middle joins there. */
    remainingDurationMilliseconds?: number
    /** The creator's picture in the middle of the wheel. */
    centerImageUrl?: string
  }

/** A reveal that is running, or that shows its winner. */
export interface Reveal {
  /** Stops every timer and motion; what is seen stays as it is. */
  cancel(): void
}

export interface RevealTimes {
  /** The whole show, in milliseconds. */
  length: number
  /** How much of it is over. */
  elapsed: number
}

export function revealTimes({ spinDurationSeconds, remainingDurationMilliseconds }: RevealEvent): RevealTimes {
  const remaining = Math.max(0, remainingDurationMilliseconds ?? (spinDurationSeconds ?? 0) * 1000)
  const length = Math.max(remaining, (spinDurationSeconds ?? 0) * 1000)
  return { length, elapsed: length - remaining }
}
