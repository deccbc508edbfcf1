import { type FSWatcher, mkdirSync, readFileSync, rmSync, statSync, utimes, watch, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** The holder gives a sign of life this often. A lock without one for a while is left from a crash. */
const PULSE = 2000
const SILENCE = 5 * PULSE

type Arrival = { argv: string[]; folder: string }
type ArrivalListener = (argv: string[], folder: string) => void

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
  #pulse: NodeJS.Timeout | undefined

  constructor(userData: string, arrived: ArrivalListener) {
    this.#folder = join(userData, 'single-instance')
    this.#holder = join(this.#folder, 'holder')
    this.#arrival = join(this.#folder, 'arrival.json')
    this.#arrived = arrived
  }

  get held(): boolean {
    return this.#watcher !== undefined
  }

  request(): boolean {
    if (this.held) return true
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 })
    if (!this.#take()) {
      const arrival: Arrival = { argv: process.argv, folder: process.cwd() }
      writeFileSync(this.#arrival, JSON.stringify(arrival), { mode: 0o600 })
      return false
    }
    rmSync(this.#arrival, { force: true })
    this.#watcher = watch(this.#folder, (_change, name) => {
      if (name === 'arrival.json') this.#receive()
    }).unref()
    // A disk that has become read-only takes no sign of life, and the app goes on.
    this.#pulse = setInterval(() => utimes(this.#holder, new Date(), new Date(), () => {}), PULSE).unref()
    return true
  }

  release(): void {
    if (!this.held) return
    this.#watcher?.close()
    this.#watcher = undefined
    clearInterval(this.#pulse)
    rmSync(this.#holder, { force: true })
  }

  #take(): boolean {
    try {
      writeFileSync(this.#holder, String(process.pid), { flag: 'wx', mode: 0o600 })
      return true
    } catch {
      if (this.#isHeld()) return false
      rmSync(this.#holder, { force: true })
      return this.#take()
    }
  }

  /** A process with the holder's number may be any other one by now, so its number alone proves nothing. */
  #isHeld(): boolean {
    const recent = Date.now() - statSync(this.#holder).mtimeMs < SILENCE
    return recent && runs(Number(readFileSync(this.#holder, 'utf8')))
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
    const { argv, folder } = JSON.parse(text) as Arrival
    this.#arrived(argv, folder)
  }
}
