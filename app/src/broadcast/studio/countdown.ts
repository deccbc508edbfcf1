export interface BroadcastCountdownClock {
  /** Milliseconds that never jump. */
  now(): number
  /** The time of day, by which a computer that slept is noticed. */
  wallNow?(): number
  schedule(run: () => void, ms: number): unknown
  cancel(timer: never): void
}

export interface BroadcastCountdownOptions {
  /** Whether what was pressed still stands. Asked all the time. */
  valid(): boolean
  tick(seconds: number): void
  complete(): void
  /** `heldUp`: nobody called it off; the computer stood still, or its clock jumped. */
  cancel(heldUp: boolean): void
  clock?: BroadcastCountdownClock
}

const SECONDS = 10
const TICK_MS = 200
/** A computer that was held up for longer, or slept, must not catch up into a real start. */
const LONGEST_STEP_MS = 750

const systemClock: BroadcastCountdownClock = {
  now: () => performance.now(),
  wallNow: () => Date.now(),
  schedule: (run, ms) => setTimeout(run, ms),
  cancel: (timer) => clearTimeout(timer),
}

const follows = (next: number, last: number) => next >= last && next - last <= LONGEST_STEP_MS

interface Run {
  started: number
  last: number
  lastWall: number
  remaining: number
  timer?: unknown
}

/** Ten seconds between the press and anything that could be seen. It starts nothing by itself. */
export class BroadcastStreamCountdown {
  readonly #options: BroadcastCountdownOptions
  readonly #clock: BroadcastCountdownClock
  #run: Run | undefined

  constructor(options: BroadcastCountdownOptions) {
    this.#options = options
    this.#clock = options.clock ?? systemClock
  }

  get active(): boolean {
    return this.#run !== undefined
  }

  start(): boolean {
    if (this.#run || !this.#options.valid()) return false
    const { now, wall } = this.#read()
    if (!Number.isFinite(now) || !Number.isFinite(wall)) return false
    const run: Run = { started: now, last: now, lastWall: wall, remaining: SECONDS }
    this.#run = run
    this.#options.tick(SECONDS)
    this.#wait(run)
    return true
  }

  cancel(): boolean {
    return this.#end(false)
  }

  #end(heldUp: boolean): boolean {
    const run = this.#run
    if (!run) return false
    this.#run = undefined
    this.#clock.cancel(run.timer as never)
    this.#options.cancel(heldUp)
    return true
  }

  #read(): { now: number; wall: number } {
    const { now, wallNow = now } = this.#clock
    return { now: now(), wall: wallNow() }
  }

  #wait(run: Run): void {
    // Whoever heard the last tick may have called it off.
    if (this.#run !== run) return
    run.timer = this.#clock.schedule(() => this.#tick(run), TICK_MS)
  }

  #tick(run: Run): void {
    if (this.#run !== run) return
    const { now, wall } = this.#read()
    const heldUp = !follows(now, run.last) || !follows(wall, run.lastWall)
    if (heldUp || !this.#options.valid()) {
      this.#end(heldUp)
      return
    }
    run.last = now
    run.lastWall = wall
    const remaining = Math.max(0, Math.ceil(SECONDS - (now - run.started) / 1000))
    if (remaining !== run.remaining) {
      run.remaining = remaining
      this.#options.tick(remaining)
    }
    if (remaining > 0) this.#wait(run)
    else if (this.#run === run) {
      this.#run = undefined
      this.#options.complete()
    }
  }
}
