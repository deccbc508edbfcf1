import { wait } from '../../../base/core/wait.ts'
import { PROGRAM_PROCESSOR } from '../audio-port.ts'

const ROUTE = '/broadcast-output/source-audio'
const PAUSE = 10
/** What the main process gives at most. There may be more then. */
const FULL_ANSWER = 7680
const LARGEST_ANSWER = 16_384

interface ProgramSoundOptions {
  context: AudioContext
  /** Of the device that stands for the program. */
  id: string
  signal: AbortSignal
  failed(): void
}

/** The sound of another program, which the main process hears for this page. */
export class ProgramSound {
  readonly node: AudioWorkletNode
  readonly #options: ProgramSoundOptions
  /** Another one means another program. */
  #generation = ''

  constructor(options: ProgramSoundOptions) {
    const { context, signal, failed } = options
    this.#options = options
    this.node = new AudioWorkletNode(context, PROGRAM_PROCESSOR, { numberOfInputs: 0, outputChannelCount: [2] })
    this.node.port.onmessage = failed
    signal.addEventListener('abort', () => this.node.port.close(), { once: true })
  }

  async play(): Promise<void> {
    const { signal, failed } = this.#options
    try {
      while (!signal.aborted) {
        const more = (await this.#read()) >= FULL_ANSWER
        if (!more) await wait(PAUSE)
      }
    } catch {
      if (!signal.aborted) failed()
    }
  }

  /** Answers how many bytes have come. */
  async #read(): Promise<number> {
    const { id, signal } = this.#options
    const answer = await fetch(`${ROUTE}?id=${encodeURIComponent(id)}`, { cache: 'no-store', signal })
    if (!answer.ok) throw new Error('The program can not be heard.')
    const sound = await answer.arrayBuffer()
    signal.throwIfAborted()
    const { port } = this.node
    const generation = answer.headers.get('x-qiv-audio-generation') ?? ''
    if (generation !== this.#generation) port.postMessage('reset')
    this.#generation = generation
    const { byteLength } = sound
    if (byteLength % 8 || byteLength > LARGEST_ANSWER) throw new Error('This is no sound.')
    if (byteLength > 0) port.postMessage(sound, [sound])
    return byteLength
  }
}
