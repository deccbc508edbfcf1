/** An answer names its time in whole seconds and needs a while to arrive, so smaller differences say nothing. */
const LEAST_DIFFERENCE = 5000

/**
 * Tells the service's time, from its answers. Many computers are minutes off, and what happened a moment ago would look
 * old to them, or not yet true.
 */
export class ServiceClock {
  #ahead = 0

  /** Takes the time that an answer's header names. */
  hear(date: string | null): void {
    const ahead = Date.parse(date ?? '') - Date.now()
    if (Math.abs(ahead - this.#ahead) >= LEAST_DIFFERENCE) this.#ahead = ahead
  }

  now(): number {
    return Date.now() + this.#ahead
  }

  /** A moment that the service names, as this computer's clock has it. */
  here(moment: number): number {
    return moment - this.#ahead
  }
}
