import type { BridgeStatus } from '../../core/status.ts'
import { liveGateExplanation } from '../update-live-gate.ts'
import type { UpdateAsker } from './update-install.ts'

const EVERY_MS = 15 * 60_000
const LIMIT = 5000

/** Looks for a newer release while the app is open, and brings it onto the disk when nothing runs. It never asks anything. */
export class BackgroundCheck {
  readonly #parts: UpdateAsker
  /** The oldest version that the service still wants, while this one is older. */
  #required: string | undefined
  #online = false

  constructor(parts: UpdateAsker) {
    this.#parts = parts
  }

  start(): void {
    void this.notifyIfUpdateAvailable()
    setInterval(() => void this.notifyIfUpdateAvailable(), EVERY_MS).unref()
    this.#parts.core.status.changed.add((status) => this.#followService(status))
  }

  /**
   * Who is told that an update is required must not read that there is none until the next look, nor who is online
   * again that nobody could look.
   */
  #followService({ upgradeRequired, minimumSupportedVersion, serverOnline }: BridgeStatus): void {
    const required = upgradeRequired ? minimumSupportedVersion : undefined
    const newlyRequired = required !== undefined && required !== this.#required
    const missed = serverOnline && !this.#online && this.#parts.releases.unanswered
    this.#required = required
    this.#online = serverOnline
    if (newlyRequired || missed) void this.notifyIfUpdateAvailable()
  }

  async notifyIfUpdateAvailable(): Promise<void> {
    // The version's line in the window tells of every failure.
    await this.#look().catch(() => {})
  }

  async #look(): Promise<void> {
    const { core, account, state, releases, live, blocks, install } = this.#parts
    if (state.inProgress || core.quit.quitting || state.failure) return
    const update = await releases.refreshUnasked()
    const { packaged, system } = core.host
    if (!packaged || system !== 'win32' || !update.availableOnThisPlatform || !state.mayInstallUnasked(update)) return
    if (await blocks.work()) return
    // What was live at the last check-in may be over, and the app may have started in the middle of a stream.
    if (account.paired && !(await account.heartbeat(LIMIT))) return
    const gate = await live.refreshUpdateLiveCheck()
    if (gate.blocking.length > 0) {
      if (!state.inProgress && !state.failure) state.say(liveGateExplanation(gate).status)
      return
    }
    if (await blocks.settleSession({ live: 0 })) return
    if (!state.isStaged(update)) await install.downloadAndInstall(update, 'stage')
  }
}
