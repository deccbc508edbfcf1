import type { ChatReaderHealth } from '../../base/core/status.ts'

/** A reader that finds no stream isn't broken: it reads as soon as the creator is live. */
export function waitsForStream(health: ChatReaderHealth | undefined): boolean {
  return health?.reason === 'stream_unavailable'
}

/** Whoever streams with two computers reads each chat on one of them. The other one stands by, and nothing is wrong. */
export function isReadElsewhere(health: ChatReaderHealth | undefined): boolean {
  return health?.reason === 'another_reader'
}
