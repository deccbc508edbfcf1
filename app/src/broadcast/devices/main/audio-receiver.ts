import { isRecord } from '../../../base/core/normalize.ts'
import {
  BROADCAST_AUDIO_RATE,
  type BroadcastAudioCause,
  type BroadcastPcmPacket,
  PACKET_FRAMES,
} from '../../shared/sound.ts'
import type { SoundObservationV1 } from '../../shared/sound-observation.ts'
import { soundWorkletObservation } from '../../shared/sound-records.ts'
import { type AudioPortCredit, MOST_CREDITS } from '../audio-port.ts'

/** The end of a port in the main process. */
export interface BroadcastAudioPort {
  on(event: 'message', listener: (message: { data: unknown }) => void): unknown
  on(event: 'close', listener: () => void): unknown
  start(): void
  postMessage(message: AudioPortCredit): void
  close(): void
}

const PACKET_BYTES = PACKET_FRAMES * 2 * Float32Array.BYTES_PER_ELEMENT
/** An hour. */
const LARGEST_GAP = (BROADCAST_AUDIO_RATE * 3600) / PACKET_FRAMES

/** Takes the mix of one output from its page's audio thread. Whatever breaks the agreement ends it. */
export class BroadcastAudioReceiver {
  /** Settles when the audio thread has its end of the port. */
  readonly ready: Promise<void>
  readonly #port: BroadcastAudioPort
  readonly #failure: (cause: BroadcastAudioCause) => void
  readonly #bound = Promise.withResolvers<void>()
  readonly #queue: BroadcastPcmPacket[] = []
  #state: 'unbound' | 'bound' | 'closed' = 'unbound'
  #expected = 0
  #observation: Pick<SoundObservationV1, 'worklet' | 'workletBasis'> = { worklet: null, workletBasis: 'none' }

  constructor(port: BroadcastAudioPort, failure: (cause: BroadcastAudioCause) => void) {
    this.#port = port
    this.#failure = failure
    this.ready = this.#bound.promise
    this.ready.catch(() => {})
    port.on('message', ({ data }) => this.#hear(data))
    port.on('close', () => this.#fail('unknown'))
    port.start()
  }

  get observation(): Pick<SoundObservationV1, 'worklet' | 'workletBasis'> {
    return this.#observation
  }

  pull(): BroadcastPcmPacket | null {
    if (this.#state !== 'bound') throw new Error('Output audio transport is not running.')
    const packet = this.#queue.shift()
    if (!packet) return null
    try {
      this.#port.postMessage({ type: 'credit', dequeuedSequence: packet.sequence })
    } catch {
      this.#fail('unknown')
      throw new Error('Output audio credit could not be delivered.')
    }
    return packet
  }

  close(): void {
    if (this.#state === 'closed') return
    this.#state = 'closed'
    this.#queue.length = 0
    this.#bound.reject(new Error('Output audio transport closed.'))
    this.#port.close()
  }

  #fail(cause: BroadcastAudioCause): void {
    if (this.#state === 'closed') return
    this.close()
    this.#failure(cause)
  }

  #hear(message: unknown): void {
    if (this.#state === 'closed') return
    const { type, observation } = isRecord(message) ? message : {}
    const bound = this.#state === 'bound'
    const packet = bound && type === 'pcm' ? this.#packetOf(message as PcmFields) : undefined
    if (packet) {
      this.#queue.push(packet)
      this.#expected += 1
      this.#observe(observation, 'pcm-message')
    } else if (!bound && type === 'audio-port-ready') {
      this.#state = 'bound'
      this.#bound.resolve()
    } else if (bound && type === 'failed') {
      this.#observe(observation, 'failed-message')
      this.#fail('worklet-failure')
    } else this.#fail('packet-contract')
  }

  #packetOf({ sequence, samples, gapPackets }: PcmFields): BroadcastPcmPacket | undefined {
    const whole = samples instanceof ArrayBuffer && samples.byteLength === PACKET_BYTES
    if (sequence !== this.#expected || !whole || this.#queue.length >= MOST_CREDITS) return undefined
    const packet = { sequence: this.#expected, samples: new Float32Array(samples) }
    if (gapPackets === undefined) return packet
    const lost = gapPackets as number
    if (!Number.isInteger(lost) || lost < 1 || lost > LARGEST_GAP) return undefined
    return { ...packet, gap: { sourceLoss: lost * PACKET_FRAMES, backlog: 0 } }
  }

  #observe(value: unknown, workletBasis: SoundObservationV1['workletBasis']): void {
    const worklet = soundWorkletObservation(value)
    if (worklet) this.#observation = { worklet, workletBasis }
  }
}

type PcmFields = Record<'sequence' | 'samples' | 'gapPackets', unknown>
