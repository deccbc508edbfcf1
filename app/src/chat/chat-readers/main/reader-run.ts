import type { PlatformId } from '../../../base/core/platforms.ts'

/** One reader from its start to its stop, with every try that the start took. A new start makes another one. */
export interface ReaderRun {
  readonly platform: PlatformId
  readonly creatorId: string
  /**
   * The first try switched the creator's chat access on. Later tries don't, since the creator may have switched it off
   * again meanwhile.
   */
  enabled: boolean
  /** Failed starts or polls in a row. */
  failures: number
  /** The latest of them that look like lost access. */
  authorizationFailures: number
  /** The last failure was an outage of the service or of the internet connection. */
  outage: boolean
  /** Another computer reads this chat, and answers it. */
  standby: boolean
  /** When this one last found out that it had lost the chat to that one, by `steadyNow`. */
  lostAt: number
  /** Up to when that one had read it for sure, and when this one took over; both in the service's epoch milliseconds. */
  readElsewhereTo: number
  takenOverAt: number
  /** Since when nobody else answers, by the same time: that one had ended before. */
  answeredSince: number
  /** Up to which moment its chat was read, by `steadyNow`. Nothing is missing of one that can't be read at all. */
  readTo: number
  /** When this run last saved how far it came. */
  savedAt: number
  timer?: NodeJS.Timeout
  /** The poll that is under way, or the last one. */
  poll?: Promise<void>
}

export function newReaderRun(platform: PlatformId, creatorId: string, enabled = false): ReaderRun {
  return {
    platform,
    creatorId,
    enabled,
    failures: 0,
    authorizationFailures: 0,
    outage: false,
    standby: false,
    lostAt: Number.NEGATIVE_INFINITY,
    readElsewhereTo: 0,
    takenOverAt: 0,
    answeredSince: 0,
    readTo: Number.NEGATIVE_INFINITY,
    savedAt: 0,
  }
}
