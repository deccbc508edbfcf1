import type { BroadcastAudioCause } from './sound.ts'

/** Where the sound of an output stands, in words and bounded numbers. Times are milliseconds since its writer began. */
export interface SoundObservationV1 {
  readonly version: 1
  readonly source: 1 | null
  readonly generation: number | null
  readonly state: 'not-started' | 'running' | 'ended' | 'closed'
  readonly audioCause: BroadcastAudioCause | null
  readonly freeze: 'none' | 'audio-end' | 'normal-end' | 'abort' | 'renderer-gone' | 'intentional-close'
  readonly main: SoundMainObservation
  readonly renderer: SoundRendererObservation | null
  readonly worklet: SoundWorkletObservation | null
  readonly rendererBasis: 'none' | 'read-response' | 'end-response'
  readonly workletBasis: 'none' | 'pcm-message' | 'failed-message'
  /** A number reached its bound and is no longer exact. */
  readonly clipped: boolean
}

type CallState = 'idle' | 'pending' | 'resolved' | 'rejected'

export interface SoundMainObservation {
  readonly atMs: number | null
  readonly startState: CallState
  readonly readState: CallState
  readonly startIssuedMs: number | null
  readonly startSettledMs: number | null
  readonly readIssuedMs: number | null
  readonly readSettledMs: number | null
  readonly readsIssued: number
  readonly readsSettled: number
  readonly readLastSeq: number | null
}

export interface SoundRendererObservation {
  readonly atMs: number | null
  readonly received: number
  readonly receivedSeq: number | null
  readonly pulled: number
  readonly pulledSeq: number | null
  readonly creditPosted: number
  readonly creditPostedSeq: number | null
  readonly queueDepth: number | null
  readonly queuePeak: number | null
  readonly startState: 'idle' | 'audio-start' | 'media-activate' | 'armed' | 'ended'
  readonly lastReceiveMs: number | null
  readonly lastPullMs: number | null
  readonly lastPostMs: number | null
}

export interface SoundWorkletObservation {
  readonly atFrame: number | null
  readonly sampleRate: 48000 | null
  readonly produced: number
  readonly producedSeq: number | null
  readonly creditDelivered: number
  readonly creditDeliveredSeq: number | null
  readonly credits: number | null
  readonly failedFrame: number | null
}

/** What an output's page tells of its sound when it is asked for each packet. */
export type PageSoundObservation = Pick<SoundObservationV1, 'renderer' | 'worklet' | 'workletBasis' | 'clipped'>

/** This output, counted from 1, is fed by that sound in its present attempt. */
export interface SoundAssociation {
  readonly output: number
  readonly source: 1
  readonly generation: number
  readonly attempt: number
}
