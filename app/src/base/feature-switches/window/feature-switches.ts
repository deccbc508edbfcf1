import { Listeners } from '../../core/listeners.ts'
import type { ModuleId, WidgetModulePreference } from '../../core/service-contract.ts'
import type { BridgeStatus } from '../../core/status.ts'
import type { FeatureSwitchesBridge } from '../bridge.ts'
import { isSwitchedOff, mergeProjectModuleSnapshot } from '../widget-modules.ts'

interface Held {
  modules: WidgetModulePreference[]
  /** Rises with every switch that is changed here, so that a slower reading knows that it is old. */
  changes: number
  reading?: Promise<WidgetModulePreference[]> | undefined
}

type SwitchesStatus = Pick<BridgeStatus, 'widgetModules' | 'paired' | 'serverOnline'>

/** Which features each creator has switched on, as far as this window knows. */
export class FeatureSwitches {
  readonly #bridge: FeatureSwitchesBridge
  readonly #creator: () => string
  readonly #held = new Map<string, Held>()
  readonly #changed = new Listeners()
  /**
   * Whose features everybody knows of, and whether the service could be asked then. The next creator's may stand otherwise,
   * though none was switched; and what couldn't be read can be once the service is back.
   */
  #told = ''
  #connected = true

  constructor(bridge: FeatureSwitchesBridge, creator: () => string) {
    this.#bridge = bridge
    this.#creator = creator
  }

  get creator(): string {
    return this.#creator()
  }

  /** Whose switches can be read and changed now: nobody's while the service doesn't know this computer. */
  get connectedCreator(): string {
    return this.#connected ? this.creator : ''
  }

  /** Empty until the first list came: everything counts as on then. */
  get list(): readonly WidgetModulePreference[] {
    return this.#of(this.creator).modules
  }

  isOff(id: ModuleId): boolean {
    return isSwitchedOff(this.list, id)
  }

  onChange(listener: () => void): () => void {
    return this.#changed.add(listener)
  }

  takeSnapshot({ widgetModules, paired, serverOnline }: SwitchesStatus): void {
    const { creator } = this
    this.#connected = paired
    if (creator && widgetModules.length > 0) this.#hold(creator, mergeProjectModuleSnapshot(this.list, widgetModules))
    const now = JSON.stringify([creator, paired, serverOnline])
    if (now === this.#told) return
    this.#told = now
    this.#changed.tellNow()
  }

  /** Asks the service. Whoever asks meanwhile gets the same answer. */
  async read(): Promise<readonly WidgetModulePreference[]> {
    const { creator } = this
    if (!creator) return []
    const held = this.#of(creator)
    held.reading ??= this.#read(creator, held).finally(() => {
      held.reading = undefined
    })
    return held.reading
  }

  async change({ id, revision }: WidgetModulePreference, enabled: boolean): Promise<readonly WidgetModulePreference[]> {
    const { creator } = this
    this.#of(creator).changes += 1
    const modules = await this.#bridge.setWidgetModule({ creatorId: creator, id, enabled, revision })
    this.#hold(creator, modules)
    return modules
  }

  async #read(creator: string, held: Held): Promise<WidgetModulePreference[]> {
    const { changes } = held
    const modules = await this.#bridge.widgetModules(creator)
    if (held.changes === changes) this.#hold(creator, modules)
    return held.modules.length > 0 ? held.modules : modules
  }

  #of(creator: string): Held {
    const held = this.#held.get(creator) ?? { modules: [], changes: 0 }
    this.#held.set(creator, held)
    return held
  }

  #hold(creator: string, modules: WidgetModulePreference[]): void {
    const held = this.#of(creator)
    if (JSON.stringify(held.modules) === JSON.stringify(modules)) return
    held.modules = modules
    this.#changed.tellNow()
  }
}
