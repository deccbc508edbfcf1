import { steadyNow } from '../steady-time.ts'

/** An answer that is older than others by less is a copy that something on the way had kept. */
const OLDEST_COPY = 5000
/** An answer names its time in whole seconds. */
const SECOND = 1000
const LEAST_SHIFT = 500

/**
 * The service's time, from its answers: the one that two runs of the app, or two computers, can compare. Many computers
 * are minutes off, and some are set in the middle of a stream.
 */
export class ServiceClock {
  /** How far it is before `steadyNow`: as far as the answers leave that open, as this computer's clock was. */
  #ahead: number | undefined
  /** How far it is at least. */
  #least = Number.NEGATIVE_INFINITY
  /** How far this computer's clock is before it, as `here` last said. */
  #off = 0

  /** Takes the time that an answer's header names, which was written between `askedAt` and now. */
  hear(date: string | undefined, askedAt = steadyNow()): void {
    const said = Date.parse(date ?? '')
    if (Number.isNaN(said)) return
    const least = said - steadyNow()
    const most = said + SECOND - askedAt
    if (most < this.#least && most > this.#least - OLDEST_COPY) return
    this.#least = most < this.#least ? least : Math.max(this.#least, least)
    this.#ahead = Math.min(Math.max(this.now() - steadyNow(), this.#least), most)
  }

  /**
   * Whether the service has told its time since the app started. Until then `now` is this computer's guess: good enough to
   * show, but nothing that was saved may be ended, emptied or rolled over because of it.
   */
  get told(): boolean {
    return this.#ahead !== undefined
  }

  now(): number {
    return this.#ahead === undefined ? Date.now() : steadyNow() + this.#ahead
  }

  /** A moment that the service names, as this computer's clock has it. */
  here(moment: number): number {
    // Two clocks never agree to the millisecond, and a moment that moves by one would be news to everybody.
    const off = Date.now() - this.now()
    if (Math.abs(off - this.#off) > LEAST_SHIFT) this.#off = off
    return moment + this.#off
  }
}
