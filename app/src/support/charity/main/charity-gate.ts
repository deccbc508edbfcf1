import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { featureScope, type WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { CharityHealth } from '../bridge.ts'

const usualHealth: CharityHealth = {
  reminders: 'Enable reminders and go live to start the schedule.',
  donations: 'Enable donation alerts and open the alert/giveaway source to begin watching.',
}

export interface CharityGateOptions {
  core: Pick<Core, 'account'>
  account: Pick<AccountSession, 'paired' | 'changed'>
  modules: Pick<WidgetModules, 'list'>
}

/** Whether anything of charity may happen now, and how it goes. */
export class CharityGate {
  readonly #parts: CharityGateOptions
  #health = { ...usualHealth }

  constructor(parts: CharityGateOptions) {
    this.#parts = parts
    parts.account.changed.add(() => {
      this.#health = { ...usualHealth }
    })
  }

  get connected(): boolean {
    const { core, account } = this.#parts
    return core.account.creatorId !== '' && account.paired
  }

  /** Another text each time that the creator switches charity on; nothing while it is off. */
  get revision(): string | undefined {
    const module = this.#parts.modules.list.find(({ id }) => id === 'charity')
    return module?.enabled ? module.revision : undefined
  }

  /** Whether the same creator is still there, and charity was on all the time. */
  hold(): () => boolean {
    const { core, modules } = this.#parts
    const asked = featureScope(core, modules, 'charity')
    return () => asked.holds() && this.connected
  }

  say(health: Partial<CharityHealth>): void {
    Object.assign(this.#health, health)
  }

  health(): CharityHealth {
    if (!this.connected)
      return {
        reminders: 'Connect this computer to use reminders.',
        donations: 'Connect this computer to watch donations.',
      }
    if (this.revision === undefined)
      return {
        reminders: 'Charity is disabled or unavailable. Enable it in Feature Library to resume reminders.',
        donations: 'Donation alerts are off; campaign settings are kept.',
      }
    return { ...this.#health }
  }
}
