/*
 * Stands between the audio thread's messages and a reader that asks for one packet at a time.
 * Messages go through a PacketQueue, which decides whether they are valid; a packet taken out
 * sends a credit back, which lets the sender go on. Along the way counters, sequences and times
 * are kept in one record, joined with what the queue knows of the worklet whenever somebody
 * observes. After closing, the observation no longer changes.
 */
import type { BroadcastAudioCause, BroadcastPcmPacket } from '../../shared/sound.ts'
import type { PageSoundObservation, SoundRendererObservation } from '../../shared/sound-observation.ts'
import { isClippedCount, isClippedTime, soundCounter, soundElapsed, soundSequence } from '../../shared/sound-records.ts'
import type { AudioPortCredit, AudioPortMessage } from '../audio-port.ts'
import { PacketQueue } from '../packet-queue.ts'

/** The mix on its way through the page, for a main process that asks for each packet. Counts how far it got. */
export class PulledPackets {
  /**
   * The zero point for the times in the record: the moment this object was made.
   */
  readonly #epoch = performance.now()
  readonly #queue = new PacketQueue()
  readonly #post: (credit: AudioPortCredit) => void
  #frozen: PageSoundObservation | undefined
  #counted: SoundRendererObservation = {
    atMs: 0,
    received: 0,
    receivedSeq: null,
    pulled: 0,
    pulledSeq: null,
    creditPosted: 0,
    creditPostedSeq: null,
    queueDepth: 0,
    queuePeak: 0,
    startState: 'idle',
    lastReceiveMs: null,
    lastPullMs: null,
    lastPostMs: null,
  }

  constructor(post: (credit: AudioPortCredit) => void) {
    this.#post = post
  }

  get observation(): PageSoundObservation {
    return this.#frozen ?? this.#observe()
  }

  /** How far the output has come on its way on air. */
  reach(startState: SoundRendererObservation['startState']): void {
    this.#count({ startState })
  }

  /** Answers why the sound ends with this message, if it does. */
  add(message: AudioPortMessage): BroadcastAudioCause | undefined {
    const cause = this.#queue.add(message)
    // Only accepted packets are counted. A refused or failed message leaves the counters as they
    // were.
    if (cause || message.type !== 'pcm') return cause
    // The packet is already in the queue here, so the peak includes it: a first packet that nobody
    // has taken gives 1.
    const { received, queuePeak } = this.#counted
    this.#count({
      received: soundCounter(received),
      receivedSeq: soundSequence(message.sequence),
      queuePeak: Math.max(queuePeak ?? 0, this.#queue.length),
      lastReceiveMs: this.#now,
    })
    return undefined
  }

  /**
   * Null means that nothing waits; then neither a counter changes nor a credit is sent.
   */
  take(): BroadcastPcmPacket | null {
    const packet = this.#queue.take()
    if (!packet) return null
    const { pulled, creditPosted } = this.#counted
    const sequence = soundSequence(packet.sequence)
    this.#count({ pulled: soundCounter(pulled), pulledSeq: sequence, lastPullMs: this.#now })
    // The credit goes out only once the packet has left the queue, so the sender never gets room
    // that isn't there. It is counted after posting: if posting throws, the pulled count is one
    // ahead of the credits.
    this.#post({ type: 'credit', dequeuedSequence: packet.sequence })
    this.#count({ creditPosted: soundCounter(creditPosted), creditPostedSeq: sequence, lastPostMs: this.#now })
    return packet
  }

  /** What it has counted stays as it is now. */
  close(): void {
    // The order matters: clearing first would freeze a depth of 0 and lose how many packets were
    // still waiting. A second close keeps the first observation.
    this.#frozen ??= this.#observe()
    this.#queue.clear()
  }

  get #now(): number {
    return soundElapsed(this.#epoch)
  }

  /**
   * Makes a new record instead of changing the old one, so values read from it before stay valid.
   */
  #count(fields: Partial<SoundRendererObservation>): void {
    this.#counted = { ...this.#counted, ...fields }
  }

  #observe(): PageSoundObservation {
    // Depth and time are read at this moment; the values stored in the record for them are only
    // placeholders.
    const renderer = { ...this.#counted, atMs: this.#now, queueDepth: this.#queue.length }
    const { worklet, workletBasis } = this.#queue.observation
    const { received, pulled, creditPosted } = renderer
    // A worklet that has told nothing yet counts as 0 here. One clipped count, or a clipped time,
    // marks the whole observation.
    const counts = [received, pulled, creditPosted, worklet?.produced ?? 0, worklet?.creditDelivered ?? 0]
    return { renderer, worklet, workletBasis, clipped: counts.some(isClippedCount) || isClippedTime(renderer.atMs) }
  }
}
