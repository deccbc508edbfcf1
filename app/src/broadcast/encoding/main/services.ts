import type { ChildPrograms } from '../../../base/core/main/index.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastDeliveryObserver, BroadcastDestination, BroadcastIngestOpener } from '../../shared/ingest.ts'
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

/** How an encoder publishes by itself. */
export interface DirectIngest {
  readonly open: BroadcastIngestOpener
  /** Throws the creator's sentence for a destination that can't be dialled. */
  check(destination: BroadcastDestination): unknown
  asksForTest(destination: BroadcastDestination): boolean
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
  /** Another encoder is on air already, and comes first until this one is, too. */
  readonly joins?: boolean
  readonly delivery?: BroadcastDeliveryObserver
  /** Where the encoded stream goes; without it, the encoder publishes by itself. */
  readonly encodedOutput?: EncodedOutput
  readonly ingest?: DirectIngest
}
