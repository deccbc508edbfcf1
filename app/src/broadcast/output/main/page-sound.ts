/*
 * Turns the page's untyped answers into packets of sound, and keeps the latest valid observation
 * that came with them. Each `pull` asks the page once, checks the answer, stores its observation
 * and only then reports a failure. `ended` stores a last observation in the same way, marked with
 * another basis.
 */
import { plainRecord } from '../../shared/plain-record.ts'
import {
  type BroadcastAudioCause,
  type BroadcastPcmPacket,
  broadcastAudioFailure,
  PACKET_FRAMES,
} from '../../shared/sound.ts'
import type { PageSoundObservation, SoundObservationV1 } from '../../shared/sound-observation.ts'
import { pageSoundObservation } from '../../shared/sound-records.ts'
import type { SoundReceiver } from './surface-sound.ts'

type Observation = PageSoundObservation & Pick<SoundObservationV1, 'rendererBasis'>

/**
 * Gives `undefined` for whatever isn't a well-formed packet; `pull` tells that apart from `null`,
 * the page's valid answer for having no packet.
 */
function packetOf(value: unknown): BroadcastPcmPacket | undefined {
  const { sequence, samples } = plainRecord(value, ['sequence', 'samples']) ?? {}
  if (!Number.isSafeInteger(sequence) || (sequence as number) < 0 || typeof samples !== 'string') return undefined
  // Copied because a small Buffer can be a view into a larger shared pool. The copy owns its
  // memory from offset 0, so `bytes.buffer` below holds these bytes and nothing else.
  const bytes = Uint8Array.from(Buffer.from(samples, 'base64'))
  if (bytes.length !== PACKET_FRAMES * 2 * Float32Array.BYTES_PER_ELEMENT) return undefined
  return { sequence: sequence as number, samples: new Float32Array(bytes.buffer) }
}

/** Takes the sound of an output that has no port for it: the page is asked for each packet. */
export class PageSound implements SoundReceiver {
  readonly #ask: () => Promise<unknown>
  readonly #failure: (cause: BroadcastAudioCause) => void
  #observation: Observation = {
    renderer: null,
    worklet: null,
    rendererBasis: 'none',
    workletBasis: 'none',
    clipped: false,
  }

  constructor(ask: () => Promise<unknown>, failure: (cause: BroadcastAudioCause) => void) {
    this.#ask = ask
    this.#failure = failure
  }

  get observation(): Observation {
    return this.#observation
  }

  async pull(): Promise<BroadcastPcmPacket | null> {
    const answer = plainRecord(await this.#ask(), ['value', 'observation'])
    const failure = broadcastAudioFailure(answer?.value)
    const packet = answer?.value === null ? null : packetOf(answer?.value)
    // A failure isn't a packet either, so it has to be ruled out before `undefined` counts as
    // invalid.
    if (!failure && packet === undefined) throw new Error('Shared Sound response could not be validated.')
    this.#observe(answer?.observation, 'read-response')
    // Comes after the observation is stored: the output's callback closes it, and the page's last
    // counts would be missing by then.
    if (failure) this.#failure(failure.cause)
    return packet ?? null
  }

  ended(observation: unknown): void {
    this.#observe(observation, 'end-response')
  }

  /** The page is closed with its window. */
  close(): void {}

  #observe(value: unknown, rendererBasis: SoundObservationV1['rendererBasis']): void {
    const observation = pageSoundObservation(value)
    // An invalid observation leaves the previous one standing, along with its basis.
    if (observation) this.#observation = { ...observation, rendererBasis }
  }
}
