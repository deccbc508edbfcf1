import type { BroadcastFrameSample } from '../../shared/canvas-source.ts'
import { type BufferedWritesResult, bufferedWrites } from './buffered-writes.ts'
import {
  BroadcastFramePump,
  type BroadcastFrameReport,
  type FramePumpOptions,
  RECORDING_WRITE_MS,
} from './frame-pump.ts'
import { type BroadcastPcmReport, type PcmPumpOptions, pumpBroadcastPcm } from './pcm-pump.ts'

/** A recording ends when its encoder is stuck for two seconds. A stream may have a game's loading screen before it. */
export const LIVE_ENCODER_WRITE_TIMEOUT_MS = 5000
const MOST_FRAMES = 30
/** About a second of sound. */
const MOST_PACKETS = 24

export interface BufferedFramePumpOptions extends FramePumpOptions {
  /** How many whole pictures may wait for the encoder: 1 to 30. */
  bufferFrames?: number
  /** The source never changes a picture that it has given, so none needs a copy. */
  immutableSamples?: boolean
}

export interface BufferedFrameReport extends BroadcastFrameReport {
  maxBufferedFrames: number
  maxBufferedBytes: number
  allocatedFrameBuffers: number
}

type Peaks = Pick<BufferedWritesResult<unknown>, 'maxWriteMs' | 'maxBufferedPackets' | 'maxBufferedBytes'>
export type BufferedPcmReport = BroadcastPcmReport & Peaks

/** Copies of pictures, in memory that is used again as soon as the encoder has taken what it held. */
class FrameCopies {
  readonly #copies: Buffer[] = []
  #last: Buffer | undefined

  get allocated(): number {
    return this.#copies.length
  }

  copy(pixels: Uint8Array, isWaiting: (bytes: Uint8Array) => boolean): Buffer {
    // The last one may be written again.
    const free = this.#copies.find((copy) => copy !== this.#last && !isWaiting(copy))
    const copy = free ?? Buffer.allocUnsafeSlow(pixels.byteLength)
    if (!free) this.#copies.push(copy)
    copy.set(pixels)
    this.#last = copy
    return copy
  }
}

/** Pictures that the encoder reads where they lie. */
class HeldFrames {
  #held: BroadcastFrameSample[] = []

  /** Takes the source's latest, and lets go of every earlier one that the encoder has taken. */
  take(frame: BroadcastFrameSample, isWaiting: (bytes: Uint8Array) => boolean): BroadcastFrameSample {
    const last = this.#held.at(-1)
    if (frame.sequence === last?.sequence) return last
    const { waiting = [], taken = [] } = Object.groupBy(this.#held, ({ pixels }) =>
      isWaiting(pixels) ? 'waiting' : 'taken',
    )
    for (const earlier of taken) earlier.letGo?.()
    frame.hold?.()
    this.#held = [...waiting, frame]
    return frame
  }
}

/** The frame pump, with a queue between its clock and the encoder. */
export class BroadcastBufferedFramePump {
  readonly #options: BufferedFramePumpOptions
  readonly #stop = new AbortController()
  #task: Promise<BufferedFrameReport> | undefined

  constructor(options: BufferedFramePumpOptions) {
    const { bufferFrames = MOST_FRAMES } = options
    if (!Number.isInteger(bufferFrames) || bufferFrames < 1 || bufferFrames > MOST_FRAMES) {
      throw new Error('Invalid recording buffer limit.')
    }
    this.#options = options
  }

  start(): Promise<BufferedFrameReport> {
    this.#task ??= this.#run()
    return this.#task
  }

  stop(): Promise<BufferedFrameReport> | undefined {
    this.#stop.abort()
    return this.#task
  }

  async #run(): Promise<BufferedFrameReport> {
    const { bufferFrames = MOST_FRAMES, immutableSamples, onProgress, ...options } = this.#options
    const { sink, frames, liveRecoveryMs, writeTimeoutMs, timeline } = options
    const live = frames === null && liveRecoveryMs !== undefined
    const copies = new FrameCopies()
    const held = new HeldFrames()
    const signals = [this.#stop.signal, ...(options.signal ? [options.signal] : [])]
    const { report, maxWriteMs, maxBufferedPackets, maxBufferedBytes } = await bufferedWrites({
      sink,
      signal: AbortSignal.any(signals),
      limit: bufferFrames,
      stream: 'video',
      timeoutMs: writeTimeoutMs ?? (live ? LIVE_ENCODER_WRITE_TIMEOUT_MS : RECORDING_WRITE_MS),
      waitForCapacity: liveRecoveryMs !== undefined,
      onProgress: (written) => {
        timeline?.videoTaken(written)
        onProgress?.(written)
      },
      produce: async ({ sink: queue, signal, hasCapacity, holds }) => {
        const copyFrame = (pixels: Uint8Array) => (immutableSamples ? pixels : copies.copy(pixels, holds))
        const capacity = live ? { hasCapacity } : {}
        const pump = new BroadcastFramePump({
          ...options,
          ...capacity,
          sample: () => (immutableSamples ? held.take(options.sample(), holds) : options.sample()),
          sink: queue,
          signal,
          copyFrame,
          catchUpFrames: 3,
        })
        return pump.start()
      },
    })
    return {
      ...report,
      maxWriteMs,
      maxBufferedFrames: maxBufferedPackets,
      maxBufferedBytes,
      allocatedFrameBuffers: copies.allocated,
    }
  }
}

/** The sound pump, with a queue of about a second before the encoder. */
export async function pumpBufferedBroadcastPcm(options: PcmPumpOptions): Promise<BufferedPcmReport> {
  const live = options.frames === null
  const { report, ...peaks } = await bufferedWrites({
    sink: options.sink,
    signal: options.signal,
    limit: MOST_PACKETS,
    stream: 'audio',
    timeoutMs: live ? LIVE_ENCODER_WRITE_TIMEOUT_MS : (options.timeoutMs ?? RECORDING_WRITE_MS),
    produce: ({ sink, signal, hasCapacity }) =>
      pumpBroadcastPcm({ ...options, ...(live && { hasCapacity }), sink, signal }),
  })
  return { ...report, ...peaks }
}
