import type { AccountStatus } from './account-status.ts'
import type { CheckIns } from './check-in.ts'

const PERIOD = 20_000
/** The window is open already and waits for this one to say whether the service is there. */
const LAUNCH_LIMIT = 5000

/** Keeps the account's state fresh while the app runs. */
export class RegularChecks {
  #timer: NodeJS.Timeout | undefined
  readonly #checkIns: CheckIns
  readonly #accountStatus: AccountStatus

  constructor(checkIns: CheckIns, accountStatus: AccountStatus) {
    this.#checkIns = checkIns
    this.#accountStatus = accountStatus
  }

  start(): void {
    if (this.#timer) return
    this.#check(LAUNCH_LIMIT)
    this.#timer = setInterval(() => this.#check(), PERIOD)
  }

  stop(): void {
    clearInterval(this.#timer)
    this.#timer = undefined
  }

  #check(limit?: number): void {
    void this.#checkIns.heartbeat(limit)
    // The check-in tells the creator about trouble; a lost refresh is made up for by the next one.
    this.#accountStatus.refresh().catch(() => {})
  }
}
