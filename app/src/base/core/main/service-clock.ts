import { steadyNow } from '../steady-time.ts'

/** An answer names its time in whole seconds and needs a while to arrive, so smaller differences say nothing. */
const LEAST_DIFFERENCE = 5000

/**
 * The service's time, from its answers: the one that two runs of the app, or two computers, can compare. Many computers
 * are minutes off, and some are set in the middle of a stream.
 */
export class ServiceClock {
  /** How far it is before `steadyNow`. */
  #ahead: number | undefined

  /** Takes the time that an answer's header names. */
  hear(date: string | null): void {
    const said = Date.parse(date ?? '')
    if (Number.isNaN(said)) return
    const known = this.now()
    this.#ahead = (Math.abs(said - known) < LEAST_DIFFERENCE ? known : said) - steadyNow()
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
    return moment + Date.now() - this.now()
  }
}
