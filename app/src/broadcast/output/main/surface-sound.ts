/*
 * Follows an output's sound in the main process: when the start and the pulls were issued and
 * settled, the last sequence, a failure and the end. Packets pass through from the connected
 * receiver while the notes gather in one record. Until the first freeze, the observation is built
 * anew from that record and the receiver's own at each look; from then on the frozen one is given.
 * Whatever the final observation should hold must therefore be noted before the freeze.
 */
import { AudioFailureMemory, type BroadcastAudioFailure, type BroadcastPcmPacket } from '../../shared/sound.ts'
import type { SoundMainObservation, SoundObservationV1 } from '../../shared/sound-observation.ts'
import {
  emptySoundMain,
  isClippedCount,
  isClippedTime,
  LARGEST_SEQUENCE,
  soundCounter,
  soundElapsed,
  soundObservation,
  soundSequence,
} from '../../shared/sound-records.ts'
import type { OutputEnd } from '../output-configuration.ts'

/** The way on which an output's sound arrives in the main process. */
export interface SoundReceiver {
  readonly observation: Pick<SoundObservationV1, 'worklet' | 'workletBasis'> &
    Partial<Pick<SoundObservationV1, 'renderer' | 'rendererBasis' | 'clipped'>>
  pull(): BroadcastPcmPacket | null | Promise<BroadcastPcmPacket | null>
  /** What the page told of its sound when it ended. */
  ended?(observation: unknown): void
  close(): void
}

/**
 * Fills in what a receiver leaves out, or everything while none is connected, because the
 * receiver's fields are spread over these.
 */
const nothingTold = {
  renderer: null,
  worklet: null,
  rendererBasis: 'none',
  workletBasis: 'none',
  clipped: false,
} as const

type Freeze = Exclude<SoundObservationV1['freeze'], 'none'>

/** Keeps how far an output's sound got, and why it stopped. The first end stays. */
export class SurfaceSound {
  readonly #epoch = performance.now()
  readonly #failures = new AudioFailureMemory()
  #receiver: SoundReceiver | undefined
  #main: SoundMainObservation = emptySoundMain()
  /**
   * Undefined means not frozen yet. Null is a frozen result too, so the tests are for undefined
   * and not for a missing value.
   */
  #frozen: SoundObservationV1 | null | undefined
  #clipped = false

  get failure(): BroadcastAudioFailure | null {
    return this.#failures.value
  }

  get observation(): SoundObservationV1 | null {
    return this.#frozen === undefined ? this.#observe('none') : this.#frozen
  }

  connect(receiver: SoundReceiver): void {
    this.#receiver = receiver
  }

  /** Notes the reason when the sound was it. */
  failed(value: unknown): void {
    // The failure is captured before the freeze, because the frozen observation takes its cause
    // from there.
    if (this.#failures.capture(value)) this.freeze('audio-end')
  }

  /** The page has ended by itself. */
  ended({ audioFailure, sound }: OutputEnd): void {
    // The order matters: the receiver hears the page's last word before its observation is frozen,
    // and a failure comes before the normal end, so that 'audio-end' stays when both apply.
    this.#receiver?.ended?.(sound)
    this.failed(audioFailure)
    this.freeze('normal-end')
  }

  freeze(why: Freeze): void {
    if (this.#frozen === undefined) this.#frozen = this.#observe(why)
  }

  async start(begin: () => Promise<void>): Promise<void> {
    this.#note({ startState: 'pending', startSettledMs: null, startIssuedMs: this.#now })
    const settle = (startState: 'resolved' | 'rejected') => this.#note({ startState, startSettledMs: this.#now })
    try {
      await begin()
      settle('resolved')
    } catch (error) {
      settle('rejected')
      throw error
    }
  }

  async pull(): Promise<BroadcastPcmPacket | null> {
    const readsIssued = soundCounter(this.#main.readsIssued)
    // Clears the settled time of the pull before, so a pending read never shows an older end. The
    // issued count is noted before the wait, so a pull that hangs is counted as well.
    this.#note({ readState: 'pending', readSettledMs: null, readIssuedMs: this.#now, readsIssued })
    const settle = (readState: 'resolved' | 'rejected') =>
      this.#note({ readState, readSettledMs: this.#now, readsSettled: soundCounter(this.#main.readsSettled) })
    try {
      // Without a receiver the pull resolves with null, just as when no packet is waiting.
      const packet = (await this.#receiver?.pull()) ?? null
      settle('resolved')
      if (packet) {
        this.#note({ readLastSeq: soundSequence(packet.sequence) })
        // Once set, this stays for the life of the output, even if later sequences are in range.
        this.#clipped ||= packet.sequence > LARGEST_SEQUENCE
      }
      return packet
    } catch (error) {
      settle('rejected')
      throw error
    }
  }

  close(): void {
    this.#receiver?.close()
  }

  get #now(): number {
    return soundElapsed(this.#epoch)
  }

  #note(fields: Partial<SoundMainObservation>): void {
    this.#main = { ...this.#main, ...fields }
  }

  #observe(freeze: SoundObservationV1['freeze']): SoundObservationV1 | null {
    const main = { ...this.#main, atMs: this.#now }
    const running = main.startState === 'idle' ? 'not-started' : 'running'
    // With 'normal-end' the state is 'ended', and with a reason other than the two ends it is
    // 'closed'. For 'none' this value goes unused, and the start state decides between
    // 'not-started' and 'running'.
    const over = freeze === 'audio-end' || freeze === 'normal-end' ? 'ended' : 'closed'
    const told = { ...nothingTold, ...this.#receiver?.observation }
    return soundObservation({
      version: 1,
      // Whoever opened the output says which one it is.
      source: null,
      generation: null,
      state: freeze === 'none' ? running : over,
      audioCause: this.failure?.cause ?? null,
      freeze,
      main,
      ...told,
      clipped: told.clipped || this.#clipped || isClippedCount(main.readsIssued) || isClippedTime(main.atMs),
    })
  }
}
