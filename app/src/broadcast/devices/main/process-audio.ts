import { LARGEST_PROCESS_ID, type ProcessRun } from '../capture-kinds.ts'
import { CaptureHelper, type CaptureHelperPlace } from './capture-helper.ts'

interface ProcessAudioOptions {
  helper: CaptureHelperPlace
  target: ProcessRun
  /** Throws once whoever listens may no longer. */
  check(): void
}

const HEADER = Buffer.from('QIVA48000')
const HEADER_LIMIT = 12_000
const FRAME_BYTES = 8
/** 20 milliseconds. */
const MOST_READ = 960 * FRAME_BYTES
/** A quarter of a second. A page that was busy for longer has missed what came before. */
const MOST_WAITING = 12_000 * FRAME_BYTES
const unavailable = 'Application audio is unavailable. No desktop fallback was selected.'

/** The sound of one program, from its first reading until that program ends. Nothing else is heard in its place. */
export class BroadcastProcessAudio {
  readonly #options: ProcessAudioOptions
  #helper: CaptureHelper | undefined
  #headerTimer: NodeJS.Timeout | undefined
  #ready = false
  /** "ended": the program has. It is silent from then on. */
  #state: 'idle' | 'running' | 'ended' | 'over' = 'idle'
  /** Before `#ready`, the beginning of the header. */
  #waiting: Buffer = Buffer.alloc(0)

  constructor(options: ProcessAudioOptions) {
    this.#options = options
  }

  /** Whole frames, 32-bit floats for left and right in turn. Empty while there is no sound. */
  read(): Buffer {
    this.#options.check()
    if (this.#state === 'over') throw new Error(unavailable)
    if (this.#state === 'idle') this.#start()
    if (!this.#ready) return Buffer.alloc(0)
    const whole = this.#waiting.length - (this.#waiting.length % FRAME_BYTES)
    const length = Math.min(MOST_READ, whole)
    const sound = this.#waiting.subarray(0, length)
    this.#waiting = this.#waiting.subarray(length)
    return sound
  }

  close(): void {
    this.#state = 'over'
    clearTimeout(this.#headerTimer)
    this.#waiting = Buffer.alloc(0)
    this.#helper?.stop()
  }

  #start(): void {
    const { helper, target } = this.#options
    const { pid, created } = target
    if (!Number.isInteger(pid) || pid < 1 || pid > LARGEST_PROCESS_ID || !/^\d{1,20}$/.test(created))
      throw new Error('Select an available process.')
    if (pid === helper.ownPid) throw new Error('Tavrin audio cannot capture itself.')
    this.#state = 'running'
    this.#headerTimer = setTimeout(() => this.close(), HEADER_LIMIT)
    this.#headerTimer.unref()
    this.#helper = new CaptureHelper({
      ...helper,
      command: 'audio',
      words: [String(pid), created],
      heard: (chunk) => this.#hear(chunk),
      gone: (code) => {
        if (code === 0 && this.#ready) this.#state = 'ended'
        else this.close()
      },
    })
  }

  #hear(chunk: Buffer): void {
    this.#options.check()
    this.#waiting = Buffer.concat([this.#waiting, chunk])
    if (!this.#ready && this.#waiting.length >= HEADER.length) {
      if (!this.#waiting.subarray(0, HEADER.length).equals(HEADER)) throw new Error(unavailable)
      this.#waiting = this.#waiting.subarray(HEADER.length)
      this.#ready = true
      clearTimeout(this.#headerTimer)
    }
    const late = Math.ceil((this.#waiting.length - MOST_WAITING) / FRAME_BYTES) * FRAME_BYTES
    if (late > 0) this.#waiting = this.#waiting.subarray(late)
  }
}
