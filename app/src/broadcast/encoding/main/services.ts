import type { ChildPrograms } from '../../../base/core/main/index.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastDeliveryObserver, BroadcastDestination, BroadcastIngestOpener } from '../../shared/ingest.ts'
import type { BroadcastRunState } from '../../shared/live-state.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import type { BroadcastVideoEncoder } from '../encoders.ts'
import type { BroadcastVideoSettings } from '../video-settings.ts'

/** An encoder that was tried on this very computer. */
export interface VerifiedBroadcastRuntime {
  readonly ffmpeg: string
  readonly ffprobe: string
  /** Where recordings go. */
  readonly outputRoot: string
  readonly encoder: BroadcastVideoEncoder
  readonly videoSettings?: BroadcastVideoSettings
}

/** Starts programs. Tests hand in their own. */
export type BroadcastLauncher = Pick<ChildPrograms, 'start'>

/** Takes an encoder's FLV stream in place of a platform. What it throws fails that encoder. */
export interface EncodedOutput {
  write(chunk: Buffer): void
  end(): void
}

export interface BroadcastLiveOutputOptions {
  readonly runtime: VerifiedBroadcastRuntime
  /** Throws once the stream belongs to another creator or session. */
  check(): void
  verify(signal: AbortSignal): Promise<unknown>
  openOutput(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
  onState(): void
  onLive(): void
  readonly programs: BroadcastLauncher
  readonly delivery?: BroadcastDeliveryObserver
  /** Without it, the encoder publishes by itself, through `openIngest`. */
  readonly encodedOutput?: EncodedOutput
  readonly openIngest?: BroadcastIngestOpener
}

/** One encoder for one canvas, from its start until its program has surely ended. */
export interface LiveEncoder {
  readonly state: BroadcastRunState
  /** It runs, or nobody knows whether it still does. */
  readonly needsClose: boolean
  readonly soundReference: { source: 1; generation: number; attempt: number } | null
  start(planId: string, destination: BroadcastDestination, consent: boolean): BroadcastRunState
  take(sceneId: string): Promise<void>
  stop(reason?: BroadcastStopReason): Promise<void>
  enforceAccess(): void
  close(): Promise<void>
}
