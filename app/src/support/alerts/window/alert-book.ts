import { inTurn } from '../../../base/core/in-turn.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { AlertRuleInput } from '../bridge.ts'
import type { FollowRepeatWindow } from '../follow-repeat.ts'
import type { LocalAlertAsset, LocalAlertConfig } from '../local-alert-config.ts'
import type { AlertsBridge } from './alerts-bridge.ts'

export const unpaired = 'Connect this computer to change alerts. Private previews remain available.'

/** The creator's alerts, for all that shows or changes them in the window. */
export class AlertBook {
  readonly changed = new Listeners<void>()
  readonly #bridge: AlertsBridge
  #creator = ''
  #connected = false
  #config: LocalAlertConfig | undefined
  #failed = false
  /** One request after the other. Made anew for another creator, so that a late answer knows that nobody waits for it. */
  #requests = inTurn()

  constructor(bridge: AlertsBridge) {
    this.#bridge = bridge
    bridge.onLocalAlertConfig(({ creatorId, config }) => {
      if (creatorId === this.#creator) void this.#take(async () => config)
    })
  }

  /** Whose alerts they are; empty when nobody is signed in. */
  get creator(): string {
    return this.#creator
  }

  /** Whether the service knows this computer. Without it the alerts stay in sight, and nothing can be changed. */
  get connected(): boolean {
    return this.#connected
  }

  /** Nothing until it was read. */
  get config(): LocalAlertConfig | undefined {
    return this.#config
  }

  /** The alerts could not be read. */
  get failed(): boolean {
    return this.#failed
  }

  follow({ creator, connected }: Pick<StatusView, 'creator' | 'connected'>): void {
    const same = creator === this.#creator
    if (same && connected === this.#connected) return
    this.#connected = connected
    if (same) return void this.changed.tell()
    this.#creator = creator
    this.#config = undefined
    this.#failed = false
    this.#requests = inTurn()
    void this.changed.tell()
  }

  /** Never fails: `failed` tells whether it worked. */
  async load(): Promise<void> {
    const mine = this.#requests
    try {
      await this.#take(() => this.#bridge.localAlertConfig())
    } catch {
      if (mine !== this.#requests) return
      this.#failed = this.#config === undefined
      void this.changed.tell()
    }
  }

  edit(start: AlertRuleInput, edits: AlertRuleInput): Promise<void> {
    return this.#change(() => this.#bridge.editAlertRule(start, edits))
  }

  remove(id: string): Promise<void> {
    return this.#change(() => this.#bridge.deleteAlertRule(id))
  }

  /** When an answer was lost, the change may have been made: what is saved now settles it. */
  async #change(ask: () => Promise<LocalAlertConfig>): Promise<void> {
    try {
      await this.#take(ask)
    } catch (error) {
      void this.load()
      throw error
    }
  }

  setFollowRepeat(window: FollowRepeatWindow): Promise<void> {
    return this.#take(() => this.#bridge.setFollowRepeatWindow(window))
  }

  /** Lets the creator add a file of their own; nothing when they choose none. */
  async addFile(kind: LocalAlertAsset['kind']): Promise<LocalAlertAsset | undefined> {
    const mine = this.#requests
    const asset = await this.#bridge.chooseAlertAsset(kind)
    if (!asset || mine !== this.#requests) return undefined
    if (this.#config) {
      const others = this.#config.assets.filter(({ id }) => id !== asset.id)
      this.#config = { ...this.#config, assets: [...others, asset] }
      void this.changed.tell()
    }
    return asset
  }

  async #take(ask: () => Promise<LocalAlertConfig>): Promise<void> {
    const mine = this.#requests
    const answer = await mine(() => {
      if (mine !== this.#requests) throw new Error('Creator changed. Reopen alerts before saving.')
      return ask()
    })
    if (mine !== this.#requests) return
    this.#config = answer
    this.#failed = false
    void this.changed.tell()
  }
}
