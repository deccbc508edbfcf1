import { plainRecord } from './plain-record.ts'

/** Sound is counted in frames: one sample for each of the two channels. */
export const BROADCAST_AUDIO_RATE = 48_000
export const BROADCAST_AUDIO_CHANNELS = 2
export const PACKET_FRAMES = 2048
const HOUR = BROADCAST_AUDIO_RATE * 3600

/** Frames that are missing before a packet. */
export interface BroadcastPcmGap {
  /** Lost while it was captured: silence may take its place. */
  sourceLoss: number
  /** Discarded since an encoder was too slow: its picture skips the same span. */
  backlog: number
}

export interface BroadcastPcmPacket {
  /** 0, 1, 2 and on. */
  readonly sequence: number
  /** `PACKET_FRAMES` frames, left and right in turn. */
  readonly samples: Float32Array
  readonly gap?: BroadcastPcmGap
}

export function validBroadcastPcmGap(gap: unknown): gap is BroadcastPcmGap {
  const { sourceLoss, backlog } = (gap ?? {}) as Partial<BroadcastPcmGap>
  return [sourceLoss, backlog].every((frames) => Number.isSafeInteger(frames) && frames! >= 0 && frames! <= HOUR)
}

export const broadcastAudioCauses = [
  'context-state',
  'processor-error',
  'worklet-failure',
  'packet-contract',
  'selected-track-ended',
  'process-audio',
  'unknown',
] as const
export type BroadcastAudioCause = (typeof broadcastAudioCauses)[number]

/** Why the sound stopped, in the one form in which it is told everywhere: a word, never a message or a device's name. */
export interface BroadcastAudioFailure {
  readonly version: 1
  readonly kind: 'audio-failure'
  readonly cause: BroadcastAudioCause
}

export function broadcastAudioFailure(value: unknown): BroadcastAudioFailure | null {
  const failure = plainRecord(value, ['version', 'kind', 'cause'])
  const cause = broadcastAudioCauses.find((known) => known === failure?.cause)
  if (failure?.version !== 1 || failure.kind !== 'audio-failure' || !cause) return null
  return Object.freeze({ version: 1, kind: 'audio-failure', cause })
}

/** What `pullAudio` rejects with once the sound has stopped. */
export class BroadcastAudioDiagnosticError extends Error {
  readonly diagnostic: BroadcastAudioFailure

  constructor(value: unknown) {
    const diagnostic = broadcastAudioFailure(value)
    if (!diagnostic) throw new Error('Invalid Sound diagnostic.')
    super(`Shared Sound stopped: ${diagnostic.cause}`)
    this.diagnostic = diagnostic
    delete this.stack
  }
}

export function broadcastAudioError(error: unknown): BroadcastAudioFailure | null {
  return error instanceof BroadcastAudioDiagnosticError ? broadcastAudioFailure(error.diagnostic) : null
}

/** Keeps the first reason for which a sound stopped. What follows from it is no reason. */
export class AudioFailureMemory {
  #first: BroadcastAudioFailure | null = null

  get value(): BroadcastAudioFailure | null {
    return broadcastAudioFailure(this.#first)
  }

  capture(value: unknown): BroadcastAudioFailure | null {
    this.#first ??= broadcastAudioFailure(value)
    return this.value
  }
}

/** Marks the error of a computer that doesn't hand out the sound of its desktop, wherever it is caught. */
export const DESKTOP_SOUND_UNAVAILABLE = '[QIV_BROADCAST_SOURCE:desktop-display]'
export const desktopSoundUnavailableMessage = `${DESKTOP_SOUND_UNAVAILABLE} Windows desktop sound could not be captured on this computer.`

export function isDesktopSoundUnavailable(error: unknown): boolean {
  return error instanceof Error && error.message.includes(DESKTOP_SOUND_UNAVAILABLE)
}
