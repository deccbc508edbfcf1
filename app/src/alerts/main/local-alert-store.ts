import { inTurn } from '../../core/in-turn.ts'
import type { AccountScope, Core, StoredJson } from '../../core/main/index.ts'
import { type LocalAlertConfig, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { type AlertFolders, alertFolders } from './alert-folders.ts'

export const reopenAlerts = 'Creator changed. Reopen alerts before saving.'
const lockedAlerts =
  'Your saved alerts could not be read just now, so nothing was changed. Close other programs that may use them, then try again.'

export interface StoredAlerts {
  /** Empty while the file can't be read: alerts go on with their standard look. */
  config: LocalAlertConfig
  /** "locked": the rules are there, but another program keeps us from reading them. */
  state: 'intact' | 'damaged' | 'locked'
}

function storedAlerts({ state, value, damaged }: StoredJson): StoredAlerts {
  if (state !== 'unreadable') return { config: normalizeLocalAlertConfig(value), state: 'intact' }
  return { config: normalizeLocalAlertConfig({}), state: damaged ? 'damaged' : 'locked' }
}

/** Each creator's alert rules, and the list of their media. */
export class LocalAlertStore {
  readonly #core: Core
  readonly #inTurn = inTurn()

  constructor(core: Core) {
    this.#core = core
  }

  folders(creatorId = this.#core.account.creatorId): AlertFolders {
    return alertFolders(this.#core.profile.userData, creatorId)
  }

  /** Never fails, and waits for no change. */
  async loadLocalAlertConfig(): Promise<LocalAlertConfig> {
    return (await this.#core.files.readRecord(this.folders().config, storedAlerts)).config
  }

  /** What a change builds on. */
  async read(creatorId: string): Promise<StoredAlerts> {
    return storedAlerts(await this.#core.files.read(this.folders(creatorId).config))
  }

  /**
   * Runs one task after another, so that each finds the alerts as the one before left them. A task belongs to the
   * creator for whom it was asked, and never begins for another.
   */
  serializeLocalAlertRuleChange<Result>(task: (scope: AccountScope) => Promise<Result>): Promise<Result> {
    const scope = this.#core.account.scope()
    return this.#inTurn(async () => {
      this.#check(scope)
      return task(scope)
    })
  }

  /** Changes the alerts in their turn. Rules that can't be read now are never replaced; a damaged file is set aside. */
  change(edit: (config: LocalAlertConfig) => LocalAlertConfig | Promise<LocalAlertConfig>): Promise<LocalAlertConfig> {
    return this.serializeLocalAlertRuleChange(async (scope) => {
      const { config, state } = await this.read(scope.creatorId)
      if (state === 'locked') throw new Error(lockedAlerts)
      return this.saveLocalAlertConfig(scope, await edit(config))
    })
  }

  async saveLocalAlertConfig(scope: AccountScope, config: LocalAlertConfig): Promise<LocalAlertConfig> {
    await this.#core.files.write(this.folders(scope.creatorId).config, config, () => this.#check(scope))
    return config
  }

  #check({ creatorId }: AccountScope): void {
    if (this.#core.account.creatorId !== creatorId) throw new Error(reopenAlerts)
  }
}
