import { EventEmitter } from 'node:events'
import { constants, setPriority } from 'node:os'
import type { UtilityProcess } from 'electron'
import type { NaturalTtsWorkerReply, WorkerRequest } from '../worker-messages.ts'

const LONGEST_GOODBYE = 5000
const NEVER_EXITED = -1

interface Events {
  message: [reply: NaturalTtsWorkerReply]
  error: [error: Error]
  exit: [code: number]
}

function belowNormal(pid: number): void {
  setPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL)
}

/** The voice's own process. What native code does there can end that process, never the app. */
export class NaturalVoiceProcess extends EventEmitter<Events> {
  readonly #child: UtilityProcess
  #exitCode: number | undefined
  #termination: Promise<number> | undefined

  constructor(child: UtilityProcess, prioritize: (pid: number) => void = belowNormal) {
    super()
    this.#child = child
    child.once('spawn', () => {
      if (!child.pid || this.#exitCode !== undefined || this.#termination) return
      try {
        prioritize(child.pid)
      } catch {
        // The system may refuse; the voice only competes harder with games then.
      }
    })
    // The output isn't used, but the process would hang if nobody read it.
    child.stdout?.resume()
    child.stderr?.resume()
    // The original error can hold private data, so it is replaced by this sentence.
    child.on('error', () => {
      this.emit('error', new Error('The natural voice engine stopped. It restarts for the next message.'))
    })
    child.on('message', (reply) => this.emit('message', reply))
    child.on('exit', (code) => {
      this.#exitCode = code
      this.emit('exit', code)
    })
  }

  postMessage(message: WorkerRequest): void {
    if (this.#exitCode !== undefined || this.#termination) throw new Error('Natural voice process is not running.')
    this.#child.postMessage(message)
  }

  /** Answers the exit code, or -1 when the process doesn't end in time. */
  async terminate(): Promise<number> {
    if (this.#exitCode !== undefined) return this.#exitCode
    this.#termination ??= this.#terminate()
    return this.#termination
  }

  #terminate(): Promise<number> {
    return new Promise((resolve) => {
      const late = setTimeout(resolve, LONGEST_GOODBYE, NEVER_EXITED)
      this.once('exit', (code) => {
        clearTimeout(late)
        resolve(code)
      })
      this.#child.kill()
    })
  }
}
