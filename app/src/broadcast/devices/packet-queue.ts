/*
 * Checks what arrives from the audio thread and holds it, first in, first out, until it is taken.
 * A message either becomes a packet or yields the cause for which the sound ends. Sequence numbers
 * must run on from 0 without a hole, and the number waiting is bounded by MOST_CREDITS. What the
 * worklet reports of itself is kept beside the packets and outlives them.
 */
import { isRecord } from '../../base/core/normalize.ts'
import {
  BROADCAST_AUDIO_RATE,
  type BroadcastAudioCause,
  type BroadcastPcmPacket,
  PACKET_FRAMES,
} from '../shared/sound.ts'
import type { SoundObservationV1 } from '../shared/sound-observation.ts'
import { soundWorkletObservation } from '../shared/sound-records.ts'
import { MOST_CREDITS } from './audio-port.ts'

/**
 * Two sides of four bytes for each frame.
 */
const PACKET_BYTES = PACKET_FRAMES * 2 * Float32Array.BYTES_PER_ELEMENT
/** An hour. */
const LARGEST_GAP = (BROADCAST_AUDIO_RATE * 3600) / PACKET_FRAMES

type PcmFields = Record<'sequence' | 'samples' | 'gapPackets', unknown>

/** What has come from the audio thread and waits to be taken. */
export class PacketQueue {
  readonly #packets: BroadcastPcmPacket[] = []
  /**
   * Moves on only with an accepted packet. Clearing the queue doesn't set it back, so later
   * packets must still continue the count.
   */
  #expected = 0
  #observation: Pick<SoundObservationV1, 'worklet' | 'workletBasis'> = { worklet: null, workletBasis: 'none' }

  get length(): number {
    return this.#packets.length
  }

  /** What the audio thread told of itself last. */
  get observation(): Pick<SoundObservationV1, 'worklet' | 'workletBasis'> {
    return this.#observation
  }

  /** Answers why the sound ends with this message, if it does. */
  add(message: unknown): BroadcastAudioCause | undefined {
    // Anything that isn't a record has no type and ends as a broken packet contract.
    const { type, observation } = isRecord(message) ? message : {}
    if (type === 'failed') {
      this.#observe(observation, 'failed-message')
      return 'worklet-failure'
    }
    const packet = type === 'pcm' ? this.#packetOf(message as PcmFields) : undefined
    if (!packet) return 'packet-contract'
    this.#packets.push(packet)
    this.#expected += 1
    this.#observe(observation, 'pcm-message')
    return undefined
  }

  take(): BroadcastPcmPacket | undefined {
    return this.#packets.shift()
  }

  clear(): void {
    this.#packets.length = 0
  }

  #packetOf({ sequence, samples, gapPackets }: PcmFields): BroadcastPcmPacket | undefined {
    const whole = samples instanceof ArrayBuffer && samples.byteLength === PACKET_BYTES
    // A full queue is refused like a wrong sequence: a sender that keeps to its credits can't have
    // more packets under way.
    if (sequence !== this.#expected || !whole || this.#packets.length >= MOST_CREDITS) return undefined
    // A view on the received buffer, not a copy.
    const packet = { sequence: this.#expected, samples: new Float32Array(samples) }
    if (gapPackets === undefined) return packet
    const lost = gapPackets as number
    if (!Number.isInteger(lost) || lost < 1 || lost > LARGEST_GAP) return undefined
    // The gap arrives in packets and is passed on in frames: 3 lost packets become 3 *
    // PACKET_FRAMES.
    return { ...packet, gap: { sourceLoss: lost * PACKET_FRAMES, backlog: 0 } }
  }

  #observe(value: unknown, workletBasis: SoundObservationV1['workletBasis']): void {
    const worklet = soundWorkletObservation(value)
    // A report that yields no observation leaves the last good one, with its basis, in place.
    if (worklet) this.#observation = { worklet, workletBasis }
  }
}
