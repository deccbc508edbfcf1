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
  /** Another computer reads this chat. */
  standby: boolean
  /** Up to which moment its chat was read, by `steadyNow`. Nothing is missing of one that can't be read at all. */
  readTo: number
  /** When this run last saved how far it came. */
  savedAt: number
  timer?: NodeJS.Timeout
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
    readTo: Number.NEGATIVE_INFINITY,
    savedAt: 0,
  }
}
