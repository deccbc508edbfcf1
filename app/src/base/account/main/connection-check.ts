import { writeFile } from 'node:fs/promises'
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { Listeners } from '../../core/listeners.ts'
import { type Core, isForeignPage } from '../../core/main/index.ts'
import { wait } from '../../core/wait.ts'
import type { ConnectionCheck } from '../bridge.ts'
import { connectionReport } from '../connection-report.ts'
import { normalizeServiceCheck } from '../service-check.ts'
import type { AccountStatus } from './account-status.ts'
import type { CheckIns } from './check-in.ts'

const notTheService =
  'Something on your network answers in its place. If your network asks you to sign in, open a web page and do that first.'

const LONGEST_COPY = 1_000_000
/** The creator waits for the check, and a service that is silent for so long is a finding. */
const CHECK_LIMIT = 10_000

/** The connection check of the Connection Center, and the support report that leaves the computer only by hand. */
export class ConnectionChecks {
  /** The creator checks the connection: whoever has more to ask the service does it now. */
  readonly checking = new Listeners<void>()
  readonly #core: Core
  readonly #checkIns: CheckIns
  readonly #accountStatus: AccountStatus

  constructor(core: Core, checkIns: CheckIns, accountStatus: AccountStatus) {
    this.#core = core
    this.#checkIns = checkIns
    this.#accountStatus = accountStatus
  }

  async run(): Promise<ConnectionCheck> {
    const checks = Promise.allSettled([this.#checkIns.heartbeat(), this.#accountStatus.refresh(), this.checking.tell()])
    const [remote] = await Promise.all([this.#askService(), Promise.race([checks, wait(CHECK_LIMIT)])])
    return { checkedAt: new Date().toISOString(), status: this.#core.status.status(), remote }
  }

  async #askService(): Promise<ConnectionCheck['remote']> {
    if (!this.#core.settings.token()) return { error: 'This computer is not connected.' }
    try {
      const answer = await this.#core.api('diagnostics', {}, { limit: CHECK_LIMIT })
      return isForeignPage(answer) ? { error: notTheService } : normalizeServiceCheck(answer)
    } catch (error) {
      return { error: friendlyBridgeError(error, 'Diagnostics service unavailable.') }
    }
  }

  /** Writes the main process's own report to a file that the creator chooses. */
  async save(): Promise<boolean> {
    const report = connectionReport(this.#core.status.status())
    const name = `QIV-support-${new Date().toISOString().slice(0, 10)}.txt`
    const path = await this.#core.chooseNewFile('Save Support Report', name, {
      name: 'Text report',
      extensions: ['txt'],
    })
    if (!path) return false
    await writeFile(path, report)
    return true
  }

  async copy(report: unknown): Promise<true> {
    if (typeof report !== 'string' || !report.trim() || report.length > LONGEST_COPY) {
      throw new Error('There is no report to copy yet.')
    }
    await this.#core.desktop.clipboard.writeText(report).catch((cause: unknown) => {
      throw new Error('Nothing was copied. Try again, or save the report instead.', { cause })
    })
    return true
  }
}
