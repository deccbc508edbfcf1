import type { ObservedPlatform } from '../../core/service-contract.ts'

/** One start of one reader. A stop takes it out of force, a new start puts another one in its place. */
export interface ReaderRun {
  readonly platform: ObservedPlatform
  readonly creatorId: string
  /** Failed polls in a row. */
  failures: number
  /** Those of them, up to the last one, that look like lost access. */
  authorizationFailures: number
  /** Another computer reads this chat. */
  standby: boolean
  /** When this run last saved how far it came. */
  savedAt: number
  timer?: NodeJS.Timeout
}

export function newReaderRun(platform: ObservedPlatform, creatorId: string): ReaderRun {
  return { platform, creatorId, failures: 0, authorizationFailures: 0, standby: false, savedAt: 0 }
}
