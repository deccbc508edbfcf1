import { steadyNow } from '../../base/core/steady-time.ts'
import { RECAP_RECONNECT_GAP_MS } from './recap-session.ts'

/** What the end of a stream took from its viewers. After a brief stop it is still the same stream, as for its report. */
export class LeftOpen<What> {
  #what: What | undefined
  #at = 0

  leave(what: What): void {
    this.#what = what
    this.#at = steadyNow()
  }

  forget(): void {
    this.#what = undefined
  }

  /** What the stream that starts now has to bring back. */
  take(): What | undefined {
    const what = steadyNow() - this.#at <= RECAP_RECONNECT_GAP_MS ? this.#what : undefined
    this.forget()
    return what
  }
}
