/*
 * Takes PCM packets from a message port, queues them and hands them out one by one through `pull`,
 * which sends a credit for each. The state goes from unbound to bound with the ready message, and
 * from either to closed, which is final. Faults go through `#fail`, which closes and then reports
 * a cause; a plain `close` reports none.
 */
import { isRecord } from '../../../base/core/normalize.ts'
import type { BroadcastAudioCause, BroadcastPcmPacket } from '../../shared/sound.ts'
import type { SoundObservationV1 } from '../../shared/sound-observation.ts'
import type { AudioPortCredit } from '../audio-port.ts'
import { PacketQueue } from '../packet-queue.ts'

/** The end of a port in the main process. */
export interface BroadcastAudioPort {
  on(event: 'message', listener: (message: { data: unknown }) => void): unknown
  on(event: 'close', listener: () => void): unknown
  start(): void
  postMessage(message: AudioPortCredit): void
  close(): void
}

/** Takes the mix of one output from its page's audio thread. Whatever breaks the agreement ends it. */
export class BroadcastAudioReceiver {
  /** Settles when the audio thread has its end of the port. */
  readonly ready: Promise<void>
  readonly #port: BroadcastAudioPort
  readonly #failure: (cause: BroadcastAudioCause) => void
  readonly #bound = Promise.withResolvers<void>()
  readonly #queue = new PacketQueue()
  #state: 'unbound' | 'bound' | 'closed' = 'unbound'

  constructor(port: BroadcastAudioPort, failure: (cause: BroadcastAudioCause) => void) {
    this.#port = port
    this.#failure = failure
    this.ready = this.#bound.promise
    // Keeps a rejection that nobody awaits from counting as unhandled; whoever awaits `ready`
    // still gets it.
    this.ready.catch(() => {})
    port.on('message', ({ data }) => this.#hear(data))
    port.on('close', () => this.#fail('unknown'))
    // Comes after both listeners, as messages that waited in the port may flow from here on.
    port.start()
  }

  get observation(): Pick<SoundObservationV1, 'worklet' | 'workletBasis'> {
    return this.#queue.observation
  }

  pull(): BroadcastPcmPacket | null {
    if (this.#state !== 'bound') throw new Error('Output audio transport is not running.')
    const packet = this.#queue.take()
    if (!packet) return null
    try {
      this.#port.postMessage({ type: 'credit', dequeuedSequence: packet.sequence })
    } catch {
      // The packet has already left the queue and is lost; the receiver is closed, so later pulls
      // throw too.
      this.#fail('unknown')
      throw new Error('Output audio credit could not be delivered.')
    }
    return packet
  }

  close(): void {
    if (this.#state === 'closed') return
    // Set before the port is closed: a `close` event that follows finds the state closed and
    // reports no failure.
    this.#state = 'closed'
    this.#queue.clear()
    // Does nothing if `ready` has already resolved.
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
    if (this.#state === 'unbound' && isRecord(message) && message.type === 'audio-port-ready') {
      this.#state = 'bound'
      this.#bound.resolve()
      return
    }
    const cause = this.#state === 'bound' ? this.#queue.add(message) : 'packet-contract'
    if (cause) this.#fail(cause)
  }
}
