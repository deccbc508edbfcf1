import type { PlatformId } from '../../base/core/platforms.ts'
import type { ChatReaderHealth } from '../../base/core/status.ts'
import { readerSentences } from './reader-sentences.ts'

/** Whoever streams with two computers reads each chat on one of them. The other one stands by, and nothing is wrong. */
export function isReadElsewhere(platform: PlatformId, health: ChatReaderHealth | undefined): boolean {
  return health?.detail === readerSentences.standby(platform)
}
