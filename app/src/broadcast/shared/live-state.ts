import type { BroadcastCanvas, BroadcastVideoProfile } from './canvas.ts'
import type { BroadcastTimelineSnapshot } from './diagnostic-timeline.ts'
import type {
  BroadcastEncoderCause,
  BroadcastEncoderError,
  BroadcastEncoderStage,
  BroadcastLiveFailure,
  BroadcastLivePhase,
  BroadcastLiveStage,
  BroadcastOverloadState,
} from './live-words.ts'
import type { BroadcastAudioFailure } from './sound.ts'
import type { SoundAssociation, SoundObservationV1 } from './sound-observation.ts'
import type { BroadcastStopReason } from './stop-reason.ts'
import type { BroadcastTransportCause } from './transport-error.ts'
import type { BroadcastTransportObservationV1 } from './transport-observation.ts'

/** Everything that is told about a stream. None of it holds a server's address, a key or a program's own words. */
export interface BroadcastLiveState {
  phase: BroadcastLivePhase
  live: boolean
  /** The moment on the wall clock when its first output was live, whatever became of that since. */
  liveSince: number | null
  maximumSeconds: null
  /** Rises with every start. */
  attempt: number
  outputs: BroadcastLiveOutputState[]
  /** Only when a start failed, or was stopped, before any output ran. */
  diagnostic?: BroadcastPreparation
  soundObservation: SoundObservationV1 | null
  soundAssociations: readonly SoundAssociation[]
}

/** Before the first start. */
export const neverLive: BroadcastLiveState = {
  phase: 'idle',
  live: false,
  liveSince: null,
  maximumSeconds: null,
  attempt: 0,
  outputs: [],
  soundObservation: null,
  soundAssociations: [],
}

export interface BroadcastPreparation {
  stage: 'readiness' | 'sources'
  failure: 'preparation' | 'access-check-failed' | null
  stopReason?: BroadcastStopReason
  /** Windows wouldn't hand out the sound of the desktop, or a file of the scene is broken. */
  startReason?: 'sound-display' | 'media-broken'
  elapsedMs?: number
  progressEvents: 0
  videoFrames: 0
  muxBytes: null
}

/** What one encoder or sender says of itself. */
export interface BroadcastRunState {
  phase: BroadcastLivePhase
  live: boolean
  /** The moment on the wall clock, while it is live. */
  liveStartedAt: number | null
  maximumSeconds: null
  attempt: number
  diagnostic: BroadcastLiveDiagnostic
}

export interface BroadcastLiveOutputState extends BroadcastRunState {
  id: string
  name: string
  platform?: string
  canvas: BroadcastCanvas
  videoProfile: BroadcastVideoProfile
  /** Its connection was lost and is being made again, while the other outputs go on. */
  reconnect: BroadcastReconnectSnapshot | null
}

export interface BroadcastLiveDiagnostic extends Partial<BroadcastTimelineSnapshot> {
  stage: BroadcastLiveStage
  failure: BroadcastLiveFailure | null
  stopReason?: BroadcastStopReason
  bandwidthTest?: boolean
  elapsedMs: number
  progressEvents: number
  videoFrames: number
  muxBytes: number | null
  exitCode?: number
  encoderCause?: BroadcastEncoderCause
  encoderStage?: BroadcastEncoderStage
  encoderError?: BroadcastEncoderError
  transportCause?: BroadcastTransportCause
  audioFailure?: BroadcastAudioFailure
  performance?: BroadcastEncoderPerformance
  producerFrames?: number
  repeatedFrames?: number
  maxLatenessMs?: number
  overload?: BroadcastOverloadSnapshot
  reconnectAttempts?: number
  reconnects?: number
  reconnectExhausted?: true
  delivery?: BroadcastDeliveryObservationV1
}

/** How fast an encoder works, as of one of its reports. What it didn't tell is null, never a healthy zero. */
export interface BroadcastEncoderPerformance {
  sampleAtMs: number
  fps: number | null
  /** 1 is real time. */
  speed: number | null
  droppedFrames: number | null
  duplicatedFrames: number | null
  encodedMbps: number | null
}

/** What an encoder skipped, in picture and sound together, since the computer couldn't keep up. */
export interface BroadcastOverloadSnapshot {
  state: BroadcastOverloadState
  events: number
  skippedVideoFrames: number
  syncDroppedAudioMs: number
  silenceFilledAudioMs: number
  maxDebtMs: number
  longestOverloadMs: number
  recoveries: number
  halfRateMs: number
}

export interface BroadcastReconnectSnapshot {
  state: 'waiting' | 'connecting'
  attempt: number
  maxAttempts: number
  /** Null while it connects. */
  retryInMs: number | null
}

/** How far a stream got on its way to one platform. Whether the platform showed it can't be known from here. */
export interface BroadcastDeliveryObservationV1 {
  readonly version: 1
  readonly targetAgreement: 'matched' | 'mismatched' | 'unknown'
  readonly scheme: 'rtmp' | 'rtmps' | null
  readonly portClass: 'default' | 'explicit' | null
  readonly processSpawned: boolean | null
  readonly muxProgress: 'observed' | 'absent' | 'unknown'
  readonly publicationEvidence: 'unknown'
  readonly transport: BroadcastTransportObservationV1 | null
}
