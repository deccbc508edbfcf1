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
  #latest: Promise<void> | undefined

  constructor(studio: StudioState, bridge: ReadyBridge) {
    this.#studio = studio
    this.#bridge = bridge
  }

  /** Whoever asks while others do waits for the newest answer, as they do. */
  refresh(): Promise<void> {
    this.#latest = this.#look()
    return this.#latest
  }

  async #look(): Promise<void> {
    const studio = this.#studio
    const { creator } = studio
    if (!creator || !studio.now.data) return undefined
    const isCurrent = studio.scope()
    // An output that is being opened relies on the devices as they were listed for it.
    const looks = !studio.now.busy
    this.#asked += 1
    const asked = this.#asked
    studio.set({ checking: looks })
    const [listed, files] = await Promise.all([
      looks ? this.#bridge.listBroadcastDevices().catch(() => undefined) : undefined,
      this.#bridge.broadcastMedia().catch(() => undefined),
    ])
    if (!isCurrent()) return undefined
    if (asked !== this.#asked) return this.#latest
    const media = files?.creatorId === creator ? files.assets : undefined
    // An output that was begun meanwhile has listed them for itself, which ended this listing.
    const known = looks && !studio.now.busy ? undefined : studio.now.inventory
    studio.set({ inventory: listed ?? known, media, checking: false })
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
