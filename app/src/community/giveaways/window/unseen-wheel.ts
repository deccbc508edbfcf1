import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { CounterTroubles } from '../../../support/support-feed/window/index.ts'
import type { giveawaysBridge } from '../bridge.ts'

type WheelBridge = Pick<BridgeOf<typeof giveawaysBridge>, 'giveawayQuickState' | 'showGiveaway'>

/** Tells the creator that an earlier stream left a giveaway open: viewers enter, and this one doesn't show it. */
export class UnseenWheel {
  readonly #bridge: WheelBridge
  readonly #tell: () => void
  #unseen = false
  /** Rises with whatever makes an earlier answer worthless. */
  #turn = 0

  constructor(bridge: WheelBridge, troubles: CounterTroubles) {
    this.#bridge = bridge
    this.#tell = troubles.provide(() =>
      this.#unseen
        ? {
            sentence: 'Your giveaway is still open, but your stream doesn’t show it.',
            action: 'Show wheel',
            mend: () => this.show(),
          }
        : undefined,
    )
  }

  /** A stream begins. */
  async look(): Promise<void> {
    this.forget()
    const turn = this.#turn
    const state = await this.#bridge.giveawayQuickState().catch(() => undefined)
    if (turn !== this.#turn) return
    this.#unseen = state?.hidden === true
    this.#tell()
  }

  async show(): Promise<void> {
    await this.#bridge.showGiveaway()
    this.forget()
  }

  /** The stream shows another giveaway, or its creator is another one. */
  forget(): void {
    this.#turn += 1
    this.#unseen = false
    this.#tell()
  }
}
