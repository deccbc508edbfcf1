import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { devicesBridge } from '../../devices/bridge.ts'
import type { outputBridge } from '../../output/bridge.ts'
import { broadcastStartMessage } from '../../readiness/start-failure.ts'
import type { StudioState } from './studio-state.ts'

export type ReadyBridge = Pick<BridgeOf<typeof devicesBridge>, 'listBroadcastDevices'> &
  Pick<BridgeOf<typeof outputBridge>, 'broadcastMedia'>

/** Looks which devices and files are there. That opens none of them. */
export class ReadyInputs {
  readonly #studio: StudioState
  readonly #bridge: ReadyBridge
  #asked = 0

  constructor(studio: StudioState, bridge: ReadyBridge) {
    this.#studio = studio
    this.#bridge = bridge
  }

  async refresh(listDevices: boolean): Promise<void> {
    const studio = this.#studio
    const isCurrent = studio.scope()
    const { creator } = studio
    // An output that is being opened relies on the devices as they were listed for it.
    const looks = listDevices && !studio.now.busy
    this.#asked += 1
    const asked = this.#asked
    if (!creator || !studio.now.data) return
    const [listed, files] = await Promise.all([
      looks ? this.#bridge.listBroadcastDevices().catch(() => undefined) : undefined,
      this.#bridge.broadcastMedia().catch(() => undefined),
    ])
    if (!isCurrent() || asked !== this.#asked) return
    const media = files?.creatorId === creator ? files.assets : undefined
    studio.set({ inventory: listed ?? (looks ? undefined : studio.now.inventory), media })
    // Only what was listed after the failure can speak for it.
    if (listed) this.#settleFailure(media !== undefined)
  }

  #settleFailure(withMedia: boolean): void {
    const { failure, notice } = this.#studio.now
    if (!failure || failure.reason === 'unknown' || failure.reason === 'sound-display') return
    if (failure.reason.startsWith('media-') && !withMedia) return
    const told = notice === broadcastStartMessage(failure)
    this.#studio.set({ failure: undefined, ...(told && { notice: '' }) })
  }
}
