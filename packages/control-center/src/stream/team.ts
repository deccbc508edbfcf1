import type { Scene } from './audience.ts'

const MINUTE = 60_000

// What moderators do to speech. The newest version of the record holds, wherever it arrives.

export function skipSpeech({ service, creator }: Scene): void {
  const version = service.numbers.next()
  creator.teamControl = { ...creator.teamControl, speechSkip: version, version }
}

/** No minutes let speech go on. */
export function pauseSpeech({ service, creator }: Scene, minutes: number): void {
  const speechPausedUntil = minutes ? Date.now() + minutes * MINUTE : 0
  creator.teamControl = { ...creator.teamControl, speechPausedUntil, version: service.numbers.next() }
}
