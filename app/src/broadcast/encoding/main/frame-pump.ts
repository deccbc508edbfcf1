import type { Writable } from 'node:stream'
import type { BroadcastFrameSample } from '../../shared/canvas-source.ts'
import { type FramePace, LivePace, SlotClock, StrictPace } from './frame-pace.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'
import { endWithin, pause, watchPipe, writeWithin } from './pipe-writes.ts'

export const RECORDING_WRITE_MS = 2000
const LONGEST_RECORDING = 300
/** How often a source that has painted nothing new is looked at again. */
const AGAIN_MS = 4
const LARGEST_FRAME = { width: 3840, height: 2160 }

export interface FramePumpOptions {
  width: number
  height: number
  fps: 30 | 60
  /** Null: until it is stopped. */
  frames: number | null
  sample(): BroadcastFrameSample
  sink: Writable
  signal?: AbortSignal
  writeTimeoutMs?: number
  onProgress?(frames: number): void
  /** Makes the pump's own copy of a new picture. */
  copyFrame?(pixels: Uint8Array): Uint8Array
  catchUpFrames?: number
  /** With `frames` null, lateness is made good or skipped; nothing ends because of it. */
  liveRecoveryMs?: number
  /** Every second while a run has no end, and at the end of any. */
  onTiming?(report: BroadcastFrameReport): void
  /** Asked before every picture. True ends the run as if it were complete. */
  shouldStop?(): boolean
  timeline?: BroadcastLiveTimeline
  /** Whether the encoder's queue has room. */
  hasCapacity?(): boolean
}

export interface BroadcastFrameReport {
  frames: number
  /** Of these, so many showed the picture before them again. */
  repeated: number
  maxWriteMs: number
  maxLatenessMs: number
  skipped: number
}

const isBetween = (value: unknown, least: number, most: number) =>
  Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most

export function isFrameSize({ width, height }: { width: number; height: number }): boolean {
  return isBetween(width, 2, LARGEST_FRAME.width) && isBetween(height, 2, LARGEST_FRAME.height)
}

export function isFrameRate(fps: number): fps is 30 | 60 {
  return fps === 30 || fps === 60
}

function validate(options: FramePumpOptions): void {
  const { fps, frames, signal, writeTimeoutMs = RECORDING_WRITE_MS, liveRecoveryMs, catchUpFrames = 0 } = options
  const ends = frames === null ? signal !== undefined : isBetween(frames, 1, fps * LONGEST_RECORDING)
  if (!isFrameSize(options) || !isFrameRate(fps) || !ends) throw new Error('Invalid recording frame limits.')
  if (!(writeTimeoutMs >= 1 && writeTimeoutMs <= 5000)) throw new Error('Invalid frame write timeout.')
  if (![undefined, 250, 1000].includes(liveRecoveryMs)) throw new Error('Invalid live recovery limit.')
  if (!isBetween(catchUpFrames, 0, 3)) throw new Error('Invalid frame recovery limit.')
}

/**
 * Writes the source's latest picture into an encoder's pipe at a fixed rate: one for every moment, one at a time. A source
 * that paints more slowly is shown again.
 */
export class BroadcastFramePump {
  readonly #options: FramePumpOptions
  readonly #stop = new AbortController()
  readonly #signal: AbortSignal
  readonly #report: BroadcastFrameReport = { frames: 0, repeated: 0, maxWriteMs: 0, maxLatenessMs: 0, skipped: 0 }
  #fault: Error | undefined
  #last: BroadcastFrameSample | undefined
  #task: Promise<BroadcastFrameReport> | undefined

  constructor(options: FramePumpOptions) {
    validate(options)
    this.#options = options
    const { signal } = options
    this.#signal = signal ? AbortSignal.any([signal, this.#stop.signal]) : this.#stop.signal
  }

  start(): Promise<BroadcastFrameReport> {
    this.#task ??= this.#run()
    return this.#task
  }

  /** A run that was stopped fails; there is no report of half of it. */
  stop(): Promise<BroadcastFrameReport> | undefined {
    this.#stop.abort()
    return this.#task
  }

  async #run(): Promise<BroadcastFrameReport> {
    const { sink, onTiming } = this.#options
    watchPipe(sink, (error) => {
      this.#fault ??= error
      this.#stop.abort()
    })
    try {
      await this.#pump()
      await this.#finish()
      return { ...this.#report }
    } catch (error) {
      sink.destroy()
      throw error
    } finally {
      onTiming?.({ ...this.#report })
    }
  }

  async #pump(): Promise<void> {
    const { fps, frames, onProgress, shouldStop } = this.#options
    const clock = new SlotClock(fps)
    const pace = this.#pace(clock)
    for (let next = 0; this.#report.frames !== frames; next += 1) {
      await clock.until(next, this.#signal)
      this.#check()
      if (shouldStop?.()) return
      this.#noteLateness(clock.lateness(next))
      const { slot, fresh } = await pace.turn(next)
      next = slot
      this.#noteLateness(clock.lateness(slot))
      const again = fresh ? undefined : this.#last
      await this.#write(again ? this.#repeat(again) : this.#take(await this.#latest(slot, clock)))
      this.#report.frames += 1
      onProgress?.(this.#report.frames)
      if (frames === null && this.#report.frames % fps === 0) this.#options.onTiming?.({ ...this.#report })
    }
  }

  #pace(clock: SlotClock): FramePace {
    const { fps, frames, liveRecoveryMs: recoveryMs, catchUpFrames = 0, hasCapacity = () => true } = this.#options
    if (frames !== null || !recoveryMs) return new StrictPace(clock, { catchUpFrames, recoveryMs })
    const timeline = this.#options.timeline ?? new BroadcastLiveTimeline({ fps })
    const onSkip = (skipped: number) => {
      this.#report.skipped += skipped
    }
    return new LivePace(clock, { recoveryMs, timeline, hasCapacity, onSkip, signal: this.#signal })
  }

  #noteLateness(late: number): void {
    this.#report.maxLatenessMs = Math.max(this.#report.maxLatenessMs, Math.round(late))
  }

  #check(): void {
    if (this.#fault) throw new Error('Encoder frame pipe failed.', { cause: this.#fault })
    this.#signal.throwIfAborted()
  }

  /**
   * The source has a clock of its own. Where it paints at about the moment when a picture is due, one would be missed and
   * another one shown twice all the time, so a new one may come up to half a picture late.
   */
  async #latest(slot: number, clock: SlotClock): Promise<BroadcastFrameSample> {
    const { sample } = this.#options
    let latest = sample()
    while (latest.sequence === this.#last?.sequence && clock.lateness(slot) < clock.period / 2) {
      await pause(AGAIN_MS, this.#signal)
      latest = sample()
    }
    return latest
  }

  #take({ sequence, pixels }: BroadcastFrameSample): Uint8Array {
    const { width, height, copyFrame = (pixels) => Buffer.from(pixels) } = this.#options
    if (this.#last && sequence < this.#last.sequence) throw new Error('The source gave a stale picture.')
    if (sequence === this.#last?.sequence) return this.#repeat(this.#last)
    if (pixels.byteLength !== width * height * 4) throw new Error('The source gave a picture of the wrong size.')
    this.#last = { sequence, pixels: copyFrame(pixels) }
    return this.#last.pixels
  }

  #repeat({ pixels }: BroadcastFrameSample): Uint8Array {
    this.#report.repeated += 1
    return pixels
  }

  async #write(pixels: Uint8Array): Promise<void> {
    const { sink, writeTimeoutMs: limit = RECORDING_WRITE_MS } = this.#options
    const begun = performance.now()
    await writeWithin(sink, pixels, {
      limit,
      signal: this.#signal,
      late: () => new Error('Encoder frame write timed out.'),
      stopped: 'Recording stopped.',
      failed: 'Encoder frame write failed.',
    })
    this.#report.maxWriteMs = Math.max(this.#report.maxWriteMs, Math.round(performance.now() - begun))
  }

  async #finish(): Promise<void> {
    this.#check()
    const { sink, writeTimeoutMs: limit = RECORDING_WRITE_MS } = this.#options
    const stopped = 'Recording stopped during frame finalization.'
    const unfinished = 'Encoder frame pipe did not finalize.'
    const end = endWithin(sink, {
      limit,
      signal: this.#signal,
      late: () => new Error(unfinished),
      stopped,
      failed: unfinished,
    })
    await end.catch((error) => {
      throw this.#fault ?? error
    })
  }
}
