import { type FSWatcher, mkdirSync, readFileSync, rmSync, watch, writeFileSync } from 'node:fs'
import { join } from 'node:path'

type Arrival = { argv: string[]; folder: string; data: unknown }
type ArrivalListener = (argv: string[], folder: string, data: unknown) => void

function runs(pid: number): boolean {
  try {
    process.kill(pid, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/**
 * One running app per data folder. Asking for the lock must answer at once, so the lock and the message to its holder
 * are files.
 */
export class InstanceLock {
  readonly #folder: string
  readonly #holder: string
  readonly #arrival: string
  readonly #arrived: ArrivalListener
  #watcher: FSWatcher | undefined

  constructor(userData: string, arrived: ArrivalListener) {
    this.#folder = join(userData, 'single-instance')
    this.#holder = join(this.#folder, 'holder')
    this.#arrival = join(this.#folder, 'arrival.json')
    this.#arrived = arrived
  }

  get held(): boolean {
    return this.#watcher !== undefined
  }

  request(data: unknown): boolean {
    if (this.held) return true
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 })
    if (!this.#take()) {
      const arrival: Arrival = { argv: process.argv, folder: process.cwd(), data }
      writeFileSync(this.#arrival, JSON.stringify(arrival), { mode: 0o600 })
      return false
    }
    rmSync(this.#arrival, { force: true })
    this.#watcher = watch(this.#folder, (_change, name) => {
      if (name === 'arrival.json') this.#receive()
    }).unref()
    return true
  }

  release(): void {
    if (!this.held) return
    this.#watcher?.close()
    this.#watcher = undefined
    rmSync(this.#holder, { force: true })
  }

  #take(): boolean {
    try {
      writeFileSync(this.#holder, String(process.pid), { flag: 'wx', mode: 0o600 })
      return true
    } catch {
      if (runs(Number(readFileSync(this.#holder, 'utf8')))) return false
      rmSync(this.#holder, { force: true })
      return this.#take()
    }
  }

  #receive(): void {
    let text: string
    try {
      text = readFileSync(this.#arrival, 'utf8')
    } catch {
      return
    }
    // The file is seen when it is made and again when it is written.
    if (!text) return
    rmSync(this.#arrival, { force: true })
    const { argv, folder, data } = JSON.parse(text) as Arrival
    this.#arrived(argv, folder, data)
  }
}
