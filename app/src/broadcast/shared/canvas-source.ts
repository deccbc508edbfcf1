import type { BroadcastCanvas, CanvasSize } from './canvas.ts'
import type { BroadcastAudioFailure, BroadcastPcmPacket } from './sound.ts'
import type { SoundObservationV1 } from './sound-observation.ts'

export interface BroadcastFrameSample {
  /** Rises with every new paint, and never falls. The same number means the same picture. */
  readonly sequence: number
  /** Blue, green, red and alpha of every pixel, from the top row down: exactly width × height × 4 bytes. */
  readonly pixels: Uint8Array
  /** Whoever reads a picture where it lies, in place of a copy, may say so, and let go of it for a newer one. */
  hold?(): void
  letGo?(): void
}

/**
 * Whatever gives picture and sound to a stream: the window that composes a scene, one share of it, or the test picture.
 * It keeps only its latest picture. Who reads slowly misses some, who reads quickly gets one twice, and both must cope.
 */
export interface BroadcastCanvasSource {
  /** What `sample` gives: one canvas, or both on a surface of 3000 × 1920, landscape at the top left. */
  readonly dimensions: CanvasSize
  readonly hasAudio: boolean
  /** The pixels of a sample never change once it was handed out, so that several encoders can share it. */
  readonly immutableVideoFrames?: boolean
  readonly soundObservation?: SoundObservationV1 | null
  readonly audioFailure?: BroadcastAudioFailure | null

  sample(): BroadcastFrameSample
  /** One canvas of a surface that holds both, in the size that its encoder takes. */
  sampleCanvas?(canvas: BroadcastCanvas): BroadcastFrameSample
  canvasDimensions?(canvas: BroadcastCanvas): CanvasSize

  /** Shows another prepared scene, on one canvas or on all. Resolves once it is seen. */
  take(sceneId: string, canvas?: BroadcastCanvas): Promise<void>
  startAudio(): Promise<void>
  /** Null while no packet is waiting. Rejects with a `BroadcastAudioDiagnosticError` once the sound has stopped. */
  pullAudio(): Promise<BroadcastPcmPacket | null>
  /** Lets the creator hear the mix on their own computer. */
  monitorAudio?(): Promise<void>
  isClosed?(): boolean
  /** May be called again. */
  close(): void
}
