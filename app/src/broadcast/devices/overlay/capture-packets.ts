import { BROADCAST_AUDIO_RATE, PACKET_FRAMES } from '../../shared/sound.ts'
import type { SoundWorkletObservation } from '../../shared/sound-observation.ts'
import { soundCounter, soundSequence } from '../../shared/sound-records.ts'
import { type AudioPortMessage, MOST_CREDITS } from '../audio-port.ts'

/** Two seconds: so long the main process may be busy before any sound is lost. */
const MOST_WAITING = 48

type Post = (message: AudioPortMessage) => void
/** A page that is asked for each packet keeps none back: sound that nobody takes ends. */
type Way = 'port' | 'page'

/** Cuts the mix into packets, and sends as many as the main process has room for. */
export class CapturePackets {
  readonly #post: Post
  readonly #way: Way
  readonly #waiting: ArrayBuffer[] = []
  #packet = new Float32Array(PACKET_FRAMES * 2)
  #filled = 0
  #credits = MOST_CREDITS
  /** Packets that were lost since the last one was sent. */
  #lost = 0
  #sent = 0
  #lastSent: number | null = null
  #credited = 0
  #lastCredited: number | null = null
  #failedFrame: number | null = null

  constructor(post: Post, way: Way = 'port') {
    this.#post = post
    this.#way = way
    if (way === 'port') post({ type: 'audio-port-ready' })
  }

  /** One stretch of the mix; sound with a single channel is heard on both sides. */
  take([left, right = left]: readonly Float32Array[], frame: number): void {
    if (this.#failedFrame !== null) return
    this.#send(frame)
    for (let place = 0; place < (left?.length ?? 0); place += 1) {
      this.#packet[this.#filled] = left![place]!
      this.#packet[this.#filled + 1] = right![place]!
      this.#filled += 2
      if (this.#filled === this.#packet.length) this.#finish(frame)
    }
  }

  credit(sequence: number): void {
    this.#credits = Math.min(MOST_CREDITS, this.#credits + 1)
    this.#credited = soundCounter(this.#credited)
    this.#lastCredited = soundSequence(sequence)
  }

  fail(frame: number): void {
    if (this.#failedFrame !== null) return
    this.#failedFrame = frame
    this.#post({ type: 'failed', observation: this.#observe(frame) })
  }

  #finish(frame: number): void {
    this.#waiting.push(this.#packet.buffer)
    this.#packet = new Float32Array(PACKET_FRAMES * 2)
    this.#filled = 0
    this.#send(frame)
    if (this.#way === 'page' && this.#waiting.length > 0) this.fail(frame)
    if (this.#waiting.length <= MOST_WAITING) return
    this.#waiting.shift()
    this.#lost += 1
  }

  #send(frame: number): void {
    while (this.#credits > 0 && this.#waiting.length > 0) {
      const samples = this.#waiting.shift()!
      const sequence = this.#sent
      this.#credits -= 1
      this.#sent += 1
      this.#lastSent = sequence
      const gap = this.#lost > 0 && { gapPackets: this.#lost }
      this.#lost = 0
      this.#post({ type: 'pcm', sequence, samples, ...gap, observation: this.#observe(frame) })
    }
  }

  #observe(atFrame: number): SoundWorkletObservation {
    return {
      atFrame,
      sampleRate: BROADCAST_AUDIO_RATE,
      produced: this.#sent,
      producedSeq: this.#lastSent,
      creditDelivered: this.#credited,
      creditDeliveredSeq: this.#lastCredited,
      credits: this.#credits,
      failedFrame: this.#failedFrame,
    }
  }
}
