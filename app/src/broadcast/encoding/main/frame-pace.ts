import { BroadcastTransportError } from '../../shared/transport-error.ts'
import type { BroadcastLiveTimeline } from './live-timeline.ts'
import { pause } from './pipe-writes.ts'

/** How often a full queue is looked at again. */
const ROOM_MS = 4

/** When each picture is due. Its start never moves, so that a stream of so many pictures has exactly its length. */
export class SlotClock {
  readonly fps: 30 | 60
  readonly period: number
  readonly #start = performance.now()

  constructor(fps: 30 | 60) {
    this.fps = fps
    this.period = 1000 / fps
  }

  lateness(slot: number): number {
    return performance.now() - this.#start - slot * this.period
  }

  /** The one that is due now. */
  get current(): number {
    return Math.floor((performance.now() - this.#start) / this.period)
  }

  async until(slot: number, signal: AbortSignal): Promise<void> {
    const early = -this.lateness(slot)
    if (early > 0) await pause(Math.ceil(early), signal)
  }
}

export interface Turn {
  slot: number
  /** Otherwise the last picture is written again. */
  fresh: boolean
}

export interface FramePace {
  /** What is written next, given the first slot that wasn't yet. */
  turn(slot: number): Promise<Turn>
}

interface StrictPaceOptions {
  /** So many pictures in a row may be written again to make up for lost time. */
  catchUpFrames: number
  recoveryMs: number | undefined
}

/** An encoder that keeps up, but never makes up for lost time, would otherwise show one picture until the end. */
const LONGEST_STILL_MS = 250

/** One late moment of this length beyond the recovery window is still made good. */
const LENIENCE = 1.5

/** For recordings: every picture has its place, or the recording ends. */
export class StrictPace implements FramePace {
  readonly #clock: SlotClock
  readonly #options: StrictPaceOptions
  #missed = 0
  #freshAt = 0

  constructor(clock: SlotClock, options: StrictPaceOptions) {
    this.#clock = clock
    this.#options = options
  }

  async turn(slot: number): Promise<Turn> {
    const late = this.#clock.lateness(slot)
    const inTime = late < this.#clock.period
    this.#missed = inTime ? 0 : this.#missed + 1
    const { catchUpFrames, recoveryMs = 0 } = this.#options
    if (this.#missed > catchUpFrames && late > recoveryMs * LENIENCE) {
      throw new BroadcastTransportError('video-clock-late', 'This computer cannot keep up with the video.')
    }
    const now = performance.now()
    const fresh = inTime || now - this.#freshAt >= LONGEST_STILL_MS
    if (fresh) this.#freshAt = now
    return { slot, fresh }
  }
}

interface LivePaceOptions {
  recoveryMs: number
  timeline: BroadcastLiveTimeline
  hasCapacity(): boolean
  onSkip(frames: number): void
  signal: AbortSignal
}

/** Half a second of pictures must make up for so much, or viewers would look at a still for too long. */
const LEAST_GAIN_MS = 200

/**
 * For live output: what is late is caught up by showing the last picture again. Where that leads nowhere, since the pause
 * was too long or the encoder is too slow, the late pictures are skipped, and their sound with them.
 */
export class LivePace implements FramePace {
  readonly #clock: SlotClock
  readonly #options: LivePaceOptions
  #wasFresh = false
  /** Where the present lateness was last looked at. */
  #behind: { slot: number; late: number } | undefined

  constructor(clock: SlotClock, options: LivePaceOptions) {
    this.#clock = clock
    this.#options = options
  }

  async turn(first: number): Promise<Turn> {
    const { timeline, hasCapacity, onSkip, signal } = this.#options
    for (let slot = first; ; ) {
      timeline.tick()
      const owed = timeline.takeVideoSkip()
      if (owed > 0) {
        onSkip(owed)
        slot += owed
        await this.#clock.until(slot, signal)
        continue
      }
      const room = hasCapacity()
      const late = this.#clock.lateness(slot)
      this.#tell(late)
      if (this.#isLost(slot, late, room)) slot = this.#skipTo(this.#clock.current, slot)
      else if (room) return { slot, fresh: this.#isFresh(late) }
      else await pause(ROOM_MS, signal)
    }
  }

  #tell(late: number): void {
    if (late > this.#options.recoveryMs) this.#options.timeline.strained()
    else this.#options.timeline.settled()
  }

  #isLost(slot: number, late: number, room: boolean): boolean {
    if (late < this.#clock.period) {
      this.#behind = undefined
      return false
    }
    // An encoder that is known to be too slow gets every picture that it can take, and waits for none of the others.
    const tooSlow = !room && this.#options.timeline.halfRate
    return tooSlow || late > this.#options.recoveryMs * LENIENCE || !this.#catchesUp(slot, late)
  }

  #catchesUp(slot: number, late: number): boolean {
    if (!this.#behind || slot === this.#behind.slot) this.#behind = { slot, late }
    if (slot - this.#behind.slot < this.#clock.fps / 2) return true
    const closer = this.#behind.late - late >= LEAST_GAIN_MS
    this.#behind = { slot, late }
    return closer
  }

  #skipTo(slot: number, from: number): number {
    this.#options.timeline.videoSkipped(slot - from)
    this.#options.onSkip(slot - from)
    this.#behind = undefined
    return slot
  }

  #isFresh(late: number): boolean {
    const rests = this.#options.timeline.halfRate && this.#wasFresh
    this.#wasFresh = late < this.#clock.period && !rests
    return this.#wasFresh
  }
}
