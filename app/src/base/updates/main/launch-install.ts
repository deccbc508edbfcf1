/*
 * Runs the startup update flow behind a small window on a packaged Windows app, then tells the
 * caller whether to go on opening. `runStartupUpdate` steers the flow; the callbacks given to it
 * here look up a release, judge whether this moment allows an install, and stage and launch the
 * installer. Meanwhile status changes are drawn in the window, and `core.quit.quitting` tells
 * whether the app is closing.
 */
import { isPlatform } from '../../core/platforms.ts'
import type { DesktopUpdate } from '../desktop-update.ts'
import { mayInstallAtLaunch, trustedUpdateArtifact } from '../staged-update.ts'
import { runStartupUpdate } from '../startup-update.ts'
import { StartupWindow } from './startup-window.ts'
import type { UpdateAsker } from './update-install.ts'

const LIMIT = 5000

/** Installs a newer release while the app starts, before anything of it has opened. */
export class LaunchInstall {
  readonly #parts: UpdateAsker

  constructor(parts: UpdateAsker) {
    this.#parts = parts
  }

  /** Answers whether the app must not open: the update has taken over, or the creator has closed it. */
  async installStagedUpdateAtLaunch(): Promise<boolean> {
    const { core, recovery, state } = this.#parts
    const { packaged, system } = core.host
    // An attempt still on record lets the app open normally, so the same install isn't started
    // again at launch.
    if (!packaged || system !== 'win32' || (await recovery.readUpdateAttempt())) return false
    const window = new StartupWindow(core)
    const stopDrawing = core.status.changed.add((status) => window.draw(status))
    try {
      await window.load()
      return (await this.#run()) === 'installed' || core.quit.quitting
    } catch {
      state.say('Could not check for updates. Opening the installed version.')
      return core.quit.quitting
    } finally {
      stopDrawing()
      window.close()
    }
  }

  #run() {
    const { core, recovery, releases, staged, install, state } = this.#parts
    return runStartupUpdate<DesktopUpdate>({
      enabled: true,
      priorAttempt: async () => (await recovery.readUpdateAttempt()) !== undefined,
      latest: () => releases.refreshUnasked(),
      newer: (update) => state.mayInstallUnasked(update),
      trusted: (update) => update.availableOnThisPlatform && trustedUpdateArtifact(update, core.apiBase),
      safe: () => this.#safe(),
      cached: (update) => staged.verifiedStagedInstaller(update),
      stage: (update) => install.downloadAndInstall(update, 'stage'),
      async install(update) {
        // The app may have begun to close while the installer was being staged; it must not launch
        // after that.
        if (core.quit.quitting) throw new Error('Tavrin is closing.')
        await install.launchVerifiedInstaller(update)
      },
      status: (sentence) => state.say(sentence),
    })
  }

  async #safe(): Promise<boolean> {
    const { core, account, live, blocks } = this.#parts
    if (core.quit.quitting || (await blocks.work())) return false
    // Without a paired account no live platforms are asked for, so only a report left open can
    // block.
    if (!account.paired) return (await blocks.settleSession({ live: 0, launch: true })) === ''
    const answer = await core.api('/api/bridge/heartbeat', {}, { limit: LIMIT }).catch(() => undefined)
    // A failed or malformed answer counts as unsafe: not knowing whether a stream runs must never
    // pass for being offline.
    if (!Array.isArray(answer?.livePlatforms)) return false
    const { blocking } = await live.refreshUpdateLiveCheck(answer.livePlatforms.filter(isPlatform))
    const left = await blocks.settleSession({ live: blocking.length, launch: true })
    // `priorAttempt` and `serviceConfirmed` are constants because the launch check and the
    // heartbeat answer above have already settled them.
    return mayInstallAtLaunch({
      packaged: core.host.packaged,
      windows: core.host.system === 'win32',
      priorAttempt: false,
      serviceConfirmed: true,
      livePlatforms: blocking,
      activeSession: left !== '',
    })
  }
}
