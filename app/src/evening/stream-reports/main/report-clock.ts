import type { ServiceClock } from '../../../base/core/main/index.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'

/**
 * The time by which a report counts. Computers set their clock in the middle of a stream, and then every event would lie
 * before the report's start: from a report's start on, its clock only goes forward.
 */
export class ReportClock {
  readonly #service: ServiceClock
  #ahead = Date.now() - steadyNow()

  constructor(service: ServiceClock) {
    this.#service = service
  }

  /** A session starts: by the computer's clock as it is now. */
  set(): void {
    this.#ahead = Date.now() - steadyNow()
  }

  now(): number {
    return steadyNow() + this.#ahead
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
