import type { BroadcastOverloadSnapshot } from '../../shared/live-state.ts'
import type { BroadcastOverloadState } from '../../shared/live-words.ts'
import { BROADCAST_AUDIO_RATE, type BroadcastPcmGap, validBroadcastPcmGap } from '../../shared/sound.ts'
import { BroadcastTransportError } from '../../shared/transport-error.ts'

/** An overload is over when nothing was skipped for so long. */
export const BROADCAST_OVERLOAD_QUIET_MS = 10_000
/** So long the creator reads that it has recovered. */
export const BROADCAST_RECOVERED_NOTE_MS = 30_000
/** An overload that lasts so long, and skips more than half of its last minute, ends the output. */
export const BROADCAST_OVERLOAD_HARD_MS = 60_000
/** FFmpeg keeps twice as many pictures for which there is no sound yet. Then it takes no more. */
const PICTURES_BEFORE_SOUND = 4
/** More silence than this in one piece means that the sound has stopped. */
export const BROADCAST_MAX_SILENCE_FRAMES = 10 * BROADCAST_AUDIO_RATE

const framesToMs = (frames: number) => (frames * 1000) / BROADCAST_AUDIO_RATE

export interface LiveTimelineOptions {
  fps: 30 | 60
  now?(): number
  onState?(snapshot: BroadcastOverloadSnapshot): void
}

interface Episode {
  startedAt: number
  lastSkipAt: number
}

/**
 * Keeps picture and sound of one live encoder together while the computer falls behind: what one of them skips, the
 * other one owes. The pumps tell it what they did; it has no clock of its own.
 */
export class BroadcastLiveTimeline {
  readonly fps: 30 | 60
  /** Frames of sound for one picture. */
  readonly audioPerFrame: number
  readonly #now: () => number
  readonly #onState: LiveTimelineOptions['onState']
  /** In frames of sound. Above zero the sound must drop so many; below zero the picture must skip them. */
  #debt = 0
  #taken = 0
  #skipped = 0
  #syncDropped = 0
  #silence = 0
  #state: BroadcastOverloadState = 'normal'
  #episode: Episode | undefined
  #recoveringSince = 0
  #events = 0
  #recoveries = 0
  #maxDebtMs = 0
  #longestMs = 0
  #halfRateMs = 0
  readonly #lastMinute = new SkippedBySecond()

  constructor({ fps, now = () => performance.now(), onState }: LiveTimelineOptions) {
    if (fps !== 30 && fps !== 60) throw new Error('Invalid live timeline frame rate.')
    this.fps = fps
    this.audioPerFrame = BROADCAST_AUDIO_RATE / fps
    this.#now = now
    this.#onState = onState
  }

  get state(): BroadcastOverloadState {
    return this.#state
  }

  get pendingAudioDrop(): number {
    return Math.max(0, this.#debt)
  }

  get pendingVideoSkip(): number {
    return this.#debt < 0 ? Math.ceil(-this.#debt / this.audioPerFrame) : 0
  }

  /** The source is looked at half as often, to relieve what composes it. The stream keeps its frame rate. */
  get halfRate(): boolean {
    return this.#state === 'overloaded'
  }

  get skippedVideoFrames(): number {
    return this.#skipped
  }

  get syncDroppedAudioFrames(): number {
    return this.#syncDropped
  }

  get silenceFilledFrames(): number {
    return this.#silence
  }

  get snapshot(): BroadcastOverloadSnapshot {
    const ongoing = this.#episode ? this.#now() - this.#episode.startedAt : 0
    return {
      state: this.#state,
      events: this.#events,
      skippedVideoFrames: this.#skipped,
      syncDroppedAudioMs: Math.round(framesToMs(this.#syncDropped)),
      silenceFilledAudioMs: Math.round(framesToMs(this.#silence)),
      maxDebtMs: this.#maxDebtMs,
      longestOverloadMs: Math.max(this.#longestMs, Math.round(ongoing)),
      recoveries: this.#recoveries,
      halfRateMs: Math.round(this.#halfRateMs + ongoing),
    }
  }

  /** The encoder has taken so many pictures in all. */
  videoTaken(pictures: number): void {
    this.#taken = pictures
  }

  /** After so many frames of sound, the encoder waits for more, and takes no picture before. */
  awaitsSound(written: number): boolean {
    return (this.#taken - PICTURES_BEFORE_SOUND) * this.audioPerFrame > written
  }

  /** Silence was played in place of sound that is late. So much less is heard of what comes. */
  silenceAdded(frames: number): void {
    this.#silence += frames
    this.#debt += frames
  }

  /** Pictures are late, but none was skipped yet. */
  strained(): void {
    if (this.#state === 'normal') this.#state = 'strained'
  }

  settled(): void {
    if (this.#state === 'strained') this.#state = 'normal'
  }

  videoSkipped(frames: number, at = this.#now()): void {
    if (!Number.isSafeInteger(frames) || frames < 1) return
    this.#skipped += frames
    this.#debt += frames * this.audioPerFrame
    this.#lastMinute.add(frames, at)
    this.#overloaded((frames * 1000) / this.fps, at)
  }

  /** So many pictures must be skipped to match lost sound. They count as skipped from now on. */
  takeVideoSkip(at?: number): number {
    const frames = this.pendingVideoSkip
    this.videoSkipped(frames, at)
    return frames
  }

  audioDropped(frames: number): void {
    if (!Number.isSafeInteger(frames) || frames < 1) return
    this.#repay(Math.min(frames, this.pendingAudioDrop))
  }

  /** Sound is missing before a packet. Answers how many frames of silence belong there. */
  audioGap(gap: BroadcastPcmGap, { at = this.#now(), canFill = true } = {}): number {
    if (!validBroadcastPcmGap(gap)) throw new Error('Selected audio delivered invalid or missing samples.')
    const total = gap.sourceLoss + gap.backlog
    if (total === 0) return 0
    // What the picture has skipped already needs neither silence nor another skip.
    const lost = gap.sourceLoss - this.#repay(Math.min(gap.sourceLoss, this.pendingAudioDrop))
    const behind = gap.backlog - this.#repay(Math.min(gap.backlog, this.pendingAudioDrop))
    this.#repay(canFill ? behind : behind + lost)
    const silence = canFill ? lost : 0
    if (silence > BROADCAST_MAX_SILENCE_FRAMES) {
      const sentence = 'Selected Sound stopped for more than 10 seconds. The output was stopped.'
      throw new BroadcastTransportError('source-stalled', sentence)
    }
    this.#silence += silence
    this.#overloaded(framesToMs(total), at)
    return silence
  }

  /** Once for every picture that is due. Throws when the overload has lasted too long. */
  tick(at = this.#now()): void {
    if (this.#episode) {
      if (at - this.#episode.lastSkipAt >= BROADCAST_OVERLOAD_QUIET_MS) this.#recover(this.#episode, at)
      else if (at - this.#episode.startedAt >= BROADCAST_OVERLOAD_HARD_MS) this.#checkLastMinute(at)
    } else if (this.#state === 'recovering' && at - this.#recoveringSince >= BROADCAST_RECOVERED_NOTE_MS) {
      this.#enter('normal')
    }
  }

  #repay(frames: number): number {
    this.#syncDropped += frames
    this.#debt -= frames
    return frames
  }

  #overloaded(spanMs: number, at: number): void {
    this.#maxDebtMs = Math.max(this.#maxDebtMs, Math.round(spanMs))
    if (this.#episode) {
      this.#episode.lastSkipAt = at
      return
    }
    this.#episode = { startedAt: at, lastSkipAt: at }
    this.#events += 1
    this.#enter('overloaded')
  }

  #recover({ startedAt }: Episode, at: number): void {
    this.#longestMs = Math.max(this.#longestMs, Math.round(at - startedAt))
    this.#halfRateMs += at - startedAt
    this.#episode = undefined
    this.#recoveries += 1
    this.#recoveringSince = at
    this.#enter('recovering')
  }

  #checkLastMinute(at: number): void {
    const due = (BROADCAST_OVERLOAD_HARD_MS / 1000) * this.fps
    if (this.#lastMinute.sum(at) <= due / 2) return
    const sentence =
      'The computer stayed overloaded for more than a minute and most of the video had to be skipped. The output was stopped.'
    throw new BroadcastTransportError('video-clock-late', sentence)
  }

  #enter(state: BroadcastOverloadState): void {
    this.#state = state
    try {
      this.#onState?.(this.snapshot)
    } catch {
      // Whoever watches can't stop the stream.
    }
  }
}

/** The pictures that were skipped in each of the last sixty seconds. */
class SkippedBySecond {
  readonly #seconds = new Map<number, number>()

  add(frames: number, at: number): void {
    const second = Math.floor(at / 1000)
    this.#seconds.set(second, (this.#seconds.get(second) ?? 0) + frames)
    this.#forgetBefore(second)
  }

  sum(at: number): number {
    this.#forgetBefore(Math.floor(at / 1000))
    return [...this.#seconds.values()].reduce((sum, frames) => sum + frames, 0)
  }

  #forgetBefore(second: number): void {
    for (const known of this.#seconds.keys()) if (known <= second - 60) this.#seconds.delete(known)
  }
}
