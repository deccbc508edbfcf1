import { join } from 'node:path'
import type { AccountSession } from '../../account/main/index.ts'
import { inTurn } from '../../core/in-turn.ts'
import { Listeners } from '../../core/listeners.ts'
import { type AccountScope, answered, type Core } from '../../core/main/index.ts'
import { record } from '../../core/normalize.ts'
import { MODULE_IDS, type ModuleId, type WidgetModulePreference } from '../../core/service-contract.ts'
import { featureSwitchesBridge } from '../bridge.ts'
import { acceptedWidgetModules, happenedSinceSwitch, mergeProjectModuleSnapshot } from '../widget-modules.ts'

export interface ModulesChange {
  creatorId: string
  /** The list in force; empty before this creator's first one. */
  from: readonly WidgetModulePreference[]
  to: readonly WidgetModulePreference[]
}

/** Which features the creator has switched on. The service holds the switches; this computer keeps the last list. */
export class WidgetModules {
  /**
   * Another list is about to be put in force, once everybody who listens has finished: what a feature counts must be
   * paused before it is off. One that fails holds up no switch.
   */
  readonly changing = new Listeners<ModulesChange>()
  readonly #inTurn = inTurn()
  #creatorId = ''
  #modules: readonly WidgetModulePreference[] = []
  /** The service has told the list in this run; before that, it is the copy of an earlier one. */
  #told = false
  readonly #core: Core

  constructor(core: Core) {
    this.#core = core
  }

  /** The creator's switches; empty until the first list of this creator arrived. */
  get list(): readonly WidgetModulePreference[] {
    return this.#creatorId === this.#core.account.creatorId ? this.#modules : []
  }

  moduleEnabledLocal(id: ModuleId): boolean {
    return this.#find(id)?.enabled ?? false
  }

  /** The creator has switched it off; a feature that nobody has asked the service about yet is not off. */
  isSwitchedOff(id: ModuleId): boolean {
    return this.#find(id)?.enabled === false
  }

  /** Whether an event of the feature may reach the stream. `createdAt` is ISO text or epoch milliseconds. */
  moduleOutputAllowed(id: ModuleId, event: { createdAt?: unknown }): boolean {
    const module = this.#find(id)
    return module?.enabled === true && happenedSinceSwitch(module, event.createdAt)
  }

  /** Takes the list of any answer that carries one. A list that isn't complete, or isn't this creator's, changes nothing. */
  async applyWidgetModules(creatorId: string, value: unknown): Promise<void> {
    const modules = acceptedWidgetModules(value)
    if (modules) await this.#inTurn(() => this.#apply(creatorId, modules))
  }

  async #apply(creatorId: string, said: readonly WidgetModulePreference[]): Promise<void> {
    const { account, files, status } = this.#core
    if (!creatorId || creatorId !== account.creatorId) return
    // The answer may be from before a switch that was pressed while it was on its way.
    const modules = mergeProjectModuleSnapshot(this.#told ? this.list : [], said)
    this.#told = true
    if (JSON.stringify(modules) === JSON.stringify(this.list)) return
    await this.changing.tell({ creatorId, from: this.list, to: modules })
    if (creatorId !== account.creatorId) return
    this.#hold(creatorId, modules)
    status.emit()
    const scope = account.scope()
    // The list in memory holds; the file only serves the next start.
    await files.write(this.#file(creatorId), modules, () => scope.check()).catch(() => {})
  }

  /** Goes on with the last list, so that features work while the service can't be reached. */
  async restore(): Promise<void> {
    const { account, files } = this.#core
    const { creatorId } = account
    if (!creatorId || this.#creatorId === creatorId) return
    const { value } = await files.read(this.#file(creatorId))
    const modules = acceptedWidgetModules(value)
    if (!modules || creatorId !== account.creatorId || this.#creatorId === creatorId) return
    this.#hold(creatorId, modules)
    this.#told = false
  }

  #hold(creatorId: string, modules: readonly WidgetModulePreference[]): void {
    this.#creatorId = creatorId
    this.#modules = modules
  }

  #find(id: ModuleId): WidgetModulePreference | undefined {
    return this.list.find((module) => module.id === id)
  }

  #file(creatorId: string): string {
    return join(this.#core.profile.userData, `widget-modules-${encodeURIComponent(creatorId)}.json`)
  }
}

const reconnect = 'Reconnect your creator account.'
const SERVICE_LIMIT = 10_000

/** Answers the window's questions about the switches, and changes one. The service's refusals reach it as they are. */
function answerWindow(core: Core, modules: WidgetModules): void {
  function scopeOf(creatorId: unknown): AccountScope {
    const scope = core.account.scope()
    if (!creatorId || creatorId !== scope.creatorId) throw new Error(reconnect)
    return scope
  }

  async function take(scope: AccountScope, answer: Promise<{ modules?: unknown }>): Promise<WidgetModulePreference[]> {
    const { modules: said } = answered(await answer, 'modules')
    if (!scope.current()) throw new Error(reconnect)
    await modules.applyWidgetModules(scope.creatorId, said)
    return [...modules.list]
  }

  core.bridge.handle(featureSwitchesBridge.widgetModules, (creatorId) => {
    const scope = scopeOf(creatorId)
    const wanted = () => scope.current()
    return take(scope, core.apiRead('widget-modules', {}, { limit: SERVICE_LIMIT, wanted }))
  })
  core.bridge.handle(featureSwitchesBridge.setWidgetModule, (change) => {
    const { creatorId, id, enabled, revision } = record(change)
    const scope = scopeOf(creatorId)
    const module = MODULE_IDS.find((known) => known === id)
    if (!module || typeof enabled !== 'boolean') throw new Error(reconnect)
    const asked = { id: module, enabled, revision: String(revision ?? '') }
    return take(scope, core.api('widget-modules', asked, { limit: SERVICE_LIMIT }))
  })
}

/** The switches keep in step with the account by themselves; `restore` goes on where the last run ended. */
export function startWidgetModules(core: Core, account: Pick<AccountSession, 'checkedIn' | 'changed'>): WidgetModules {
  const modules = new WidgetModules(core)
  account.checkedIn.add(({ scope, answer }) => modules.applyWidgetModules(scope.creatorId, answer.modules))
  account.changed.add(() => modules.restore())
  core.status.provide({ widgetModules: () => [...modules.list] })
  answerWindow(core, modules)
  return modules
}
