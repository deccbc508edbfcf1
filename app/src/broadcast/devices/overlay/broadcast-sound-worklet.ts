/*
 * Runs on the audio thread and joins the page's audio graph to two helpers. The capture side feeds
 * the mix to a packet cutter once started, and credits come back through the same port that
 * carries the packets. The program side goes the other way: messages fill a player, which writes
 * the node's output until it refuses one.
 */
import { type AudioPortCredit, CAPTURE_PROCESSOR, PROGRAM_PROCESSOR } from '../audio-port.ts'
import { CapturePackets } from './capture-packets.ts'
import { ProgramPlayer } from './program-player.ts'

/** What the audio thread of a page offers; the page itself knows none of it. */
declare const currentFrame: number
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void

type Channels = Float32Array[][]

class CaptureProcessor extends AudioWorkletProcessor {
  #packets: CapturePackets | undefined
  #started = false

  constructor() {
    super()
    this.port.onmessage = ({ data }) => {
      if (data.type === 'start') this.#start()
      // Time that was left out goes in as silence of that many frames, so the packets keep their
      // length in time.
      if (data.type === 'lost') this.#packets?.take([new Float32Array(data.frames)], currentFrame)
      if (data.type === 'audio-port-bind' && !this.#packets) this.#sendBy(data.port, 'port')
    }
  }

  process([mix = []]: Channels): boolean {
    if (!this.#started) return true
    try {
      this.#packets?.take(mix, currentFrame)
    } catch {
      this.#packets?.fail(currentFrame)
    }
    return true
  }

  #start(): void {
    // A port has to be bound before the start: without one, the node's own port is used, and a
    // later bind is ignored.
    if (!this.#packets) this.#sendBy(this.port, 'page')
    this.#started = true
  }

  #sendBy(port: MessagePort, way: 'port' | 'page'): void {
    // Without a list of what is handed over: the port's other end may lie in another process, and gets a copy.
    const packets = new CapturePackets((message) => port.postMessage(message), way)
    port.addEventListener('message', ({ data }: MessageEvent<AudioPortCredit>) => {
      if (data.type === 'credit') packets.credit(data.dequeuedSequence)
    })
    // Listeners added with `addEventListener` get nothing until the port is started; only setting
    // `onmessage` does that by itself.
    port.start()
    this.#packets = packets
  }
}

class ProgramProcessor extends AudioWorkletProcessor {
  readonly #player = new ProgramPlayer()
  #failed = false

  constructor() {
    super()
    this.port.onmessage = ({ data }) => {
      if (this.#failed) return
      if (data === 'reset') this.#player.reset()
      else if (!this.#player.add(data)) {
        // Stays set, so the page is told once and the output remains silent.
        this.#failed = true
        this.port.postMessage('failed')
      }
    }
  }

  process(_inputs: Channels, [output = []]: Channels): boolean {
    if (!this.#failed) this.#player.play(output)
    return true
  }
}

registerProcessor(CAPTURE_PROCESSOR, CaptureProcessor)
registerProcessor(PROGRAM_PROCESSOR, ProgramProcessor)
