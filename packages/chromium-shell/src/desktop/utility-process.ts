/*
 * Forks a Node.js script and passes its events on in the form that Electron's callers expect. The
 * code of the parent port arrives as text and is preloaded through `--import`, so it runs before
 * the script does. Messages travel over the IPC channel in both directions.
 */
import { type ChildProcess, fork } from 'node:child_process'
import { EventEmitter } from 'node:events'
import type { Readable } from 'node:stream'
import type Electron from 'electron'
import parentPort from './parent-port.ts?script'

type Provided = 'pid' | 'stdout' | 'stderr' | 'postMessage' | 'kill'

/** A Node.js script in a process of its own, with the message port that it has in the real shell. */
class UtilityProcess extends EventEmitter implements Pick<Electron.UtilityProcess, Provided> {
  readonly #child: ChildProcess

  constructor(script: string, input: string[], options: Electron.ForkOptions) {
    super()
    const { env, cwd, execArgv = [], stdio = 'inherit' } = options
    // One word stands for all three streams; the first is skipped, since the child's input is
    // ignored anyway.
    const [, output = 'inherit', errors = 'inherit'] = Array.isArray(stdio) ? stdio : [stdio, stdio, stdio]
    this.#child = fork(script, input, {
      env: env as NodeJS.ProcessEnv | undefined,
      cwd,
      execArgv: ['--import', `data:text/javascript,${encodeURIComponent(parentPort)}`, ...execArgv],
      serialization: 'advanced',
      stdio: ['ignore', output as 'pipe', errors as 'pipe', 'ipc'],
    })
    // A child ended by a signal has no exit code, and listeners hear 1 then.
    this.#child
      .on('spawn', () => this.emit('spawn'))
      .on('message', (message) => this.emit('message', message))
      .on('error', (error) => this.emit('error', 'FatalError', '', error.message))
      .on('exit', (code) => this.emit('exit', code ?? 1))
  }

  get pid(): number | undefined {
    // `ChildProcess` keeps its pid after the end, so both ways of ending are asked first.
    return this.#child.exitCode === null && this.#child.signalCode === null ? this.#child.pid : undefined
  }

  get stdout(): Readable | null {
    return this.#child.stdout
  }

  get stderr(): Readable | null {
    return this.#child.stderr
  }

  postMessage(message: unknown): void {
    // Once the channel has closed, a message is dropped silently.
    if (this.#child.connected) this.#child.send(message as object)
  }

  kill(): boolean {
    return this.#child.kill()
  }
}

export const utilityProcess = {
  fork: (script: string, input: string[] = [], options: Electron.ForkOptions = {}) =>
    new UtilityProcess(script, input, options),
}
