import type { ChatReaderHealth } from '../../base/core/status.ts'
import { saysNotLive } from './retry-policy.ts'

/** A reader that finds no stream isn't broken: it reads as soon as the creator is live. */
export function waitsForStream(health: ChatReaderHealth | undefined): boolean {
  return health?.state === 'unavailable' && saysNotLive(health.detail)
}
