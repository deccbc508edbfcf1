import type { ChatReaderHealth } from '../../base/core/status.ts'

/** A reader that finds no stream isn't broken: it reads as soon as the creator is live. */
export function waitsForStream(health: ChatReaderHealth | undefined): boolean {
  return health?.reason === 'stream_unavailable'
}
