import { type ChildProcess, type ExecFileOptionsWithStringEncoding, execFile, spawn } from 'node:child_process'
import { constants, setPriority } from 'node:os'
import type { Readable, Writable } from 'node:stream'

/** What the program does with one of its pipes: it reads what the app writes, writes what the app reads, or neither. */
type PipeUse = 'reads' | 'writes' | 'closed'

type Pipes<Uses extends readonly PipeUse[]> = {
  readonly [Index in keyof Uses]: Uses[Index] extends 'reads'
    ? Writable
    : Uses[Index] extends 'writes'
      ? Readable
      : undefined
}

export interface ProgramOptions<Uses extends readonly PipeUse[]> {
  /** Its pipes from 0 on. Whatever it writes must be read, or it hangs when the pipe is full. */
  pipes: Uses
  folder?: string
  env?: NodeJS.ProcessEnv
  /** Gets its turn before a game that fills the processor. For little work that can't wait. */
  urgent?: boolean
}

export interface ProgramExit {
  /** Nothing when it was killed, or never began. */
  code: number | undefined
  /** Why it never began. */
  fault?: Error
}

export interface Goodbye {
  /** Written to pipe 0 before that is closed: what the program takes for a request to finish. */
  words?: string
  /** How long it may take to finish by itself. */
  patience?: number
  /** How long the system may take to end it once it is killed. After that nobody can say whether it has ended. */
  kill?: number
}

const LONGEST_KILL = 5000

function giveTurn(pid: number | undefined, turn: 'PRIORITY_ABOVE_NORMAL' | 'PRIORITY_BELOW_NORMAL'): void {
  if (pid === undefined) return
  try {
    setPriority(pid, constants.priority[turn])
  } catch {
    // Windows lets everybody hurry, other systems hardly anyone. It takes its turn with all others then.
  }
}

/** A program that runs beside the app until it ends by itself or is ended. */
export class ChildProgram<Uses extends readonly PipeUse[] = readonly PipeUse[]> {
  readonly pid: number | undefined
  readonly pipes: Pipes<Uses>
  /** The process is gone. Some of what it wrote may still be unread. */
  readonly exited: Promise<ProgramExit>
  /** It is gone and all that it wrote has been read. */
  readonly closed: Promise<ProgramExit>
  readonly #child: ChildProcess

  constructor(program: string, words: readonly string[], { pipes, folder, env, urgent }: ProgramOptions<Uses>) {
    const child = spawn(program, words, {
      stdio: pipes.map((use) => (use === 'closed' ? 'ignore' : 'pipe')),
      windowsHide: true,
      ...(folder && { cwd: folder }),
      ...(env && { env }),
    })
    this.#child = child
    this.pid = child.pid
    if (urgent) this.hurry()
    this.pipes = pipes.map((_, index) => child.stdio[index] ?? undefined) as Pipes<Uses>
    // Writing to a program that has ended fails. Whoever writes hears it from their write, or from `exited`.
    for (const pipe of child.stdio) pipe?.on('error', () => {})
    const fault = new Promise<ProgramExit>((resolve) => {
      child.on('error', (error) => {
        // The same event tells that a kill failed.
        if (child.pid === undefined) resolve({ code: undefined, fault: error })
      })
    })
    const gone = (event: 'exit' | 'close') =>
      new Promise<ProgramExit>((resolve) => child.once(event, (code) => resolve({ code: code ?? undefined })))
    this.exited = Promise.race([fault, gone('exit')])
    this.closed = Promise.race([fault, gone('close')])
  }

  /** From now on it is urgent. */
  hurry(): void {
    giveTurn(this.pid, 'PRIORITY_ABOVE_NORMAL')
  }

  /** At once, and without the program's consent: one that is stuck on a silent network hears nothing gentler. */
  kill(): void {
    this.#child.kill('SIGKILL')
  }

  /**
   * Asks the program to finish, and kills it when its time is over. Only "unconfirmed" leaves open whether it still runs;
   * `exited` then tells when it is gone after all.
   */
  async end({
    words = '',
    patience = 0,
    kill = LONGEST_KILL,
  }: Goodbye = {}): Promise<'finished' | 'killed' | 'unconfirmed'> {
    const input = this.#child.stdin
    if (patience > 0) {
      if (input?.writable) input.end(words)
      if (await this.#exitsWithin(patience)) return 'finished'
    }
    this.kill()
    return (await this.#exitsWithin(kill)) ? 'killed' : 'unconfirmed'
  }

  async #exitsWithin(time: number): Promise<boolean> {
    let timer: ReturnType<typeof setTimeout> | undefined
    const late = new Promise<false>((resolve) => {
      timer = setTimeout(resolve, time, false)
    })
    const exited = this.exited.then(() => true)
    return Promise.race([exited, late]).finally(() => clearTimeout(timer))
  }
}

export interface RunOptions {
  /** It is killed after this many milliseconds. */
  limit: number
  /** The most that it may write, in bytes. */
  most?: number
  signal?: AbortSignal
  /** Gets its turn after everything else that runs: for a trial that nobody waits for. */
  patient?: boolean
}

/** Every program that the app runs beside itself. None outlives it. */
export class ChildPrograms {
  readonly #running = new Set<() => void>()

  /** Starts a program that stays. */
  start<const Uses extends readonly PipeUse[]>(
    program: string,
    words: readonly string[],
    options: ProgramOptions<Uses>,
  ): ChildProgram<Uses> {
    const child = new ChildProgram(program, words, options)
    const kill = () => child.kill()
    this.#running.add(kill)
    child.exited.then(() => this.#running.delete(kill))
    return child
  }

  /** Runs a program to its end and answers what it wrote. Its failure is that of `execFile`. */
  run(
    program: string,
    words: readonly string[],
    { limit, most = 1024 * 1024, signal, patient }: RunOptions,
  ): Promise<string> {
    const options: ExecFileOptionsWithStringEncoding = {
      encoding: 'utf8',
      windowsHide: true,
      timeout: limit,
      maxBuffer: most,
      ...(signal && { signal }),
    }
    return new Promise((resolve, reject) => {
      const child = execFile(program, [...words], options, (error, output) => {
        this.#running.delete(kill)
        if (error) reject(error)
        else resolve(output)
      })
      if (patient) giveTurn(child.pid, 'PRIORITY_BELOW_NORMAL')
      const kill = () => child.kill('SIGKILL')
      this.#running.add(kill)
    })
  }

  killAll(): void {
    for (const kill of this.#running) kill()
  }
}
