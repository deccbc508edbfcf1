/*
 * Turns requests into lines for a shell child that speaks with Windows voices, and its answer
 * lines back into settled promises. A request is queued and written at once, starting the child if
 * there is none; each answer is matched to the head of the queue, so the order of writing and of
 * queueing must agree. A stop, a timeout or the child's end fails the whole queue and drops the
 * child, and the next request starts a new one.
 */
import { createInterface } from 'node:readline'
import { type ChildProgram, type ChildPrograms, windowsShell } from '../../../base/core/main/index.ts'
import { synthesisScript } from './synthesis-script.ts'

/**
 * Counts the request being spoken too.
 */
const MOST_WAITING = 4
/** How long one request may take, without the time that it waits for earlier ones. */
const LONGEST_SPEECH = 180_000

const CANCELLED = 'Windows speech was stopped.'

export interface SystemSpeechRequest {
  voice: string
  /** -10 to 10. */
  rate: number
  text: string
  captureAudio: boolean
}

export interface SpeechResult {
  /** From the request until the voice began to speak. */
  preparationMs: number
  audio?: Uint8Array
}

export class SystemSpeechError extends Error {
  /** Something of the text may have been heard. */
  readonly started: boolean

  constructor(message: string, started: boolean) {
    super(message)
    this.started = started
  }
}

export const speakerPipes = ['reads', 'writes', 'closed'] as const
export type SpeakerProcess = ChildProgram<typeof speakerPipes>

export function startSystemShell(programs: ChildPrograms): SpeakerProcess {
  // The shell's -EncodedCommand takes Base64 of UTF-16LE text.
  const script = Buffer.from(synthesisScript, 'utf16le').toString('base64')
  const words = ['-NoLogo', '-NoProfile', '-NonInteractive', '-EncodedCommand', script]
  return programs.start(windowsShell(), words, { pipes: speakerPipes })
}

interface Waiting {
  askedAt: number
  startedAt?: number
  audio?: Uint8Array
  succeed(result: SpeechResult): void
  fail(message: string): void
}

function decode(payload: string): Buffer {
  return Buffer.from(payload, 'base64')
}

/** Speaks with the voices of Windows through one child process, which answers strictly in the order it was asked. */
export class SystemSpeaker {
  readonly #start: () => SpeakerProcess
  readonly #waiting: Waiting[] = []
  #child: SpeakerProcess | undefined
  #limit: ReturnType<typeof setTimeout> | undefined

  constructor(start: () => SpeakerProcess) {
    this.#start = start
  }

  speak(text: string, voice: string, rate: number, captureAudio = false): Promise<SpeechResult> {
    return new Promise((succeed, reject) => {
      const waiting: Waiting = {
        askedAt: performance.now(),
        succeed,
        // Looks at startedAt only when the failure comes, so an error before STARTED reports that
        // nothing was heard.
        fail: (message) => reject(new SystemSpeechError(message, waiting.startedAt !== undefined)),
      }
      if (this.#waiting.length >= MOST_WAITING) {
        waiting.fail('Windows speech is busy.')
        return
      }
      const request: SystemSpeechRequest = { voice, rate, text, captureAudio }
      this.#waiting.push(waiting)
      // A later request gets its time limit when it reaches the head of the queue.
      if (this.#waiting.length === 1) this.#watch()
      // Base64 keeps line breaks in the text from splitting the request.
      this.#running().pipes[0].write(`${Buffer.from(JSON.stringify(request)).toString('base64')}\n`)
    })
  }

  stop(): void {
    this.#end(CANCELLED)
  }

  #running(): SpeakerProcess {
    if (this.#child) return this.#child
    const child = this.#start()
    child.closed.then(() => {
      // A child that was already dropped must not fail the requests of its successor.
      if (this.#child === child) this.#end('Windows speech ended unexpectedly.')
    })
    createInterface({ input: child.pipes[1] }).on('line', (line) => {
      if (this.#child === child) this.#hear(line)
    })
    this.#child = child
    return child
  }

  #hear(line: string): void {
    const current = this.#waiting[0]
    if (!current) return
    // Base64 has no colon, so the payload stays whole.
    const [word, payload = ''] = line.split(':', 2)
    if (word === 'STARTED') current.startedAt = performance.now()
    if (word === 'AUDIO') current.audio = new Uint8Array(decode(payload))
    if (word !== 'DONE' && word !== 'ERROR') return
    this.#waiting.shift()
    this.#watch()
    // Without STARTED the preparation counts as 0 ms.
    const { askedAt, startedAt = askedAt, audio } = current
    if (word === 'DONE') current.succeed({ preparationMs: Math.round(startedAt - askedAt), ...(audio && { audio }) })
    else current.fail(decode(payload).toString())
  }

  /** Bounds the request whose turn it is. */
  #watch(): void {
    clearTimeout(this.#limit)
    if (this.#waiting.length === 0) return
    this.#limit = setTimeout(() => this.#end('Windows speech stopped responding.'), LONGEST_SPEECH)
  }

  /**
   * The child is forgotten before it is killed, so its late lines and its closing are ignored. The
   * queue is emptied before the first failure is reported, which keeps new requests apart from the
   * failed ones.
   */
  #end(message: string): void {
    const child = this.#child
    this.#child = undefined
    clearTimeout(this.#limit)
    for (const waiting of this.#waiting.splice(0)) waiting.fail(message)
    child?.kill()
  }
}
