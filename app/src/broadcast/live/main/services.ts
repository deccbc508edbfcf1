import type { BroadcastLauncher, VerifiedBroadcastRuntime } from '../../encoding/main/index.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastIngestOpener } from '../../shared/ingest.ts'
import type { BroadcastReconnectPolicy } from '../reconnect.ts'

export interface BroadcastLiveSessionOptions {
  readonly runtime: VerifiedBroadcastRuntime
  readonly programs: BroadcastLauncher
  /** Throws once the stream belongs to another creator or session. */
  check(): void
  /** Tries the encoder once more, for as many canvases as will be encoded. */
  verifyRoutes(signal: AbortSignal, canvases: readonly BroadcastCanvas[]): Promise<unknown>
  openOutput(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
  onState(): void
  /** Each time that an output is live for the first time. */
  onLive(): void
  readonly openIngest: BroadcastIngestOpener
  readonly reconnect?: BroadcastReconnectPolicy | false
}
