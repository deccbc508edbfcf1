import { type AccountScope, ApiRequestError, type Core, confirmed, type Said } from '../../core/main/index.ts'
import { isRecord, text } from '../../core/normalize.ts'
import { createScopedRefresh } from '../../core/scoped-refresh.ts'
import type { AccountState } from '../../core/service-contract.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { requiredUpdateNotice } from '../required-update-notice.ts'
import type { ConnectionState } from './connection-state.ts'

const LIMIT = 8000

/** The account's rights, and whether the service still serves this version of the app. */
export class AccountStatus {
  /** Belongs to the installed version, so it outlives a change of creator. */
  readonly requiredUpdate: Pick<
    BridgeStatus,
    'minimumSupportedVersion' | 'upgradeRequired' | 'upgradeRequiredMessage'
  > = { minimumSupportedVersion: '', upgradeRequired: false, upgradeRequiredMessage: '' }
  readonly #core: Core
  readonly #state: ConnectionState
  readonly #shared = createScopedRefresh()

  constructor(core: Core, state: ConnectionState) {
    this.#core = core
    this.#state = state
  }

  /** Throws the service's failure, but not the one that asks for an update: that isn't the account's fault. */
  async refresh(limit = LIMIT): Promise<void> {
    const scope = this.#core.account.scope()
    if (!scope.saved || !scope.key || this.#core.quit.quitting) return
    await this.#shared(scope.saved, () => this.#refresh(scope, limit))
  }

  async #refresh(scope: AccountScope, limit: number): Promise<void> {
    let answer: Said<AccountState>
    try {
      const asked = { desktopVersion: this.#core.host.version }
      answer = confirmed(await this.#core.api('account', asked, { limit, key: scope.key }))
    } catch (error) {
      const notice = error instanceof ApiRequestError ? requiredUpdateNotice(error) : undefined
      if (!notice) throw error
      if (!scope.current()) return
      Object.assign(this.requiredUpdate, { upgradeRequired: true, upgradeRequiredMessage: notice })
      return this.#core.status.emit()
    }
    if (scope.current()) this.#apply(answer)
  }

  #apply({ desktop, serviceAdministrator, serviceAdministratorRole }: Said<AccountState>): void {
    // Without this record it was no answer about the account, and what is known stays.
    if (!isRecord(desktop)) return
    this.#state.accountEntitlement = {
      serviceAdministrator: serviceAdministrator === true,
      serviceAdministratorRole: text(serviceAdministratorRole, 40),
    }
    Object.assign(this.requiredUpdate, {
      minimumSupportedVersion: text(desktop.minimumSupportedVersion, 40),
      upgradeRequired: desktop.upgradeRequired === true,
      upgradeRequiredMessage: '',
    })
    this.#core.status.emit()
  }
}
