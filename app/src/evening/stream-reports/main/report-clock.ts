import type { ServiceClock } from '../../../base/core/main/index.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'

/**
 * The time by which a report counts: the service's, so that reports stand in their order whatever becomes of this
 * computer's clock. From a report's start on it only goes forward, or an event could lie before that start.
 */
export class ReportClock {
  readonly #service: ServiceClock
  #ahead: number | undefined

  constructor(service: ServiceClock) {
    this.#service = service
  }

  /** A session starts. */
  set(): void {
    this.#ahead = this.#service.now() - steadyNow()
  }

  now(): number {
    return this.#ahead === undefined ? this.#service.now() : steadyNow() + this.#ahead
  }

  text(): string {
    return new Date(this.now()).toISOString()
  }

  /** A moment of this computer's clock; what is no moment stays as it is. */
  ofComputer(moment: string): string {
    return this.#shifted(moment, (at) => at)
  }

  /** A moment that the service names. */
  ofService(moment: string): string {
    return this.#shifted(moment, (at) => this.#service.here(at))
  }

  #shifted(moment: string, onThisComputer: (at: number) => number): string {
    const at = Date.parse(moment)
    if (Number.isNaN(at)) return moment
    return new Date(Math.round(onThisComputer(at) + this.now() - Date.now())).toISOString()
  }
}
