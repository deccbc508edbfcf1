import type { DesktopUpdate } from '../desktop-update.ts'
import { trustedUpdateArtifact } from '../staged-update.ts'
import { liveGateExplanation } from '../update-live-gate.ts'
import { discardUpdatePartial, downloadPercent, downloadUpdateFile, updateDownloadStatus } from './update-download.ts'
import type { UpdateParts } from './update-parts.ts'
import { callOffUpdaterHelper, startUpdaterHelper } from './updater-helper.ts'

/** What leads to the one road. */
export interface UpdateAsker extends UpdateParts {
  install: UpdateInstall
}

/** "stage": only brings the installer onto the disk. "return": the creator goes back to an older, stable release. */
export type UpdatePurpose = 'install' | 'return' | 'stage'

const BUSY = 'The update is still downloading or being verified. Wait for Ready for next launch, then try again.'
const HELPER_MISSING =
  'Windows did not start the update helper, so Tavrin stayed open. Antivirus or Windows settings may have blocked it. Your settings are safe. Check that your antivirus allows QIV Tavrin, then use Install update again.'
const CLOSING = 'Tavrin is closing.'

/** The one road from a newer release to an installed one, whoever asks for it. */
export class UpdateInstall {
  /** The helper runs, and waits for the app to close. */
  #handedOver = false
  readonly #parts: UpdateParts

  constructor(parts: UpdateParts) {
    this.#parts = parts
  }

  async downloadAndInstall(update: DesktopUpdate, purpose: UpdatePurpose = 'install'): Promise<void> {
    const { state, blocks } = this.#parts
    this.#refuse(update)
    this.checkFree()
    state.begin()
    try {
      // Nobody should wait for a download, or share the stream's connection with it, only to be refused afterwards.
      if (purpose !== 'stage') this.#stopFor(await blocks.work())
      await this.#obtain(update, purpose)
      if (purpose !== 'stage' && (await this.#confirmed(update))) await this.#install(update, purpose)
    } finally {
      // Once the helper has taken over, nothing else may begin.
      if (!this.#handedOver) state.end()
    }
  }

  /** Throws while an update is under way. */
  checkFree(): void {
    if (this.#parts.state.inProgress) throw new Error(BUSY)
  }

  #refuse(update: DesktopUpdate): void {
    const { core } = this.#parts
    if (core.profile.test) throw new Error('Updates are disabled in the isolated Broadcast development profile.')
    if (core.host.system !== 'win32' || !update.availableOnThisPlatform) {
      throw new Error('Updates install themselves on Windows only. The newest version is on the download page.')
    }
    if (!core.host.packaged) throw new Error('A development build is not updated. Install QIV Tavrin to try this.')
    if (!trustedUpdateArtifact(update, core.apiBase)) {
      throw new Error('This update could not be trusted, so nothing was installed. Please try again later.')
    }
  }

  async #obtain(update: DesktopUpdate, purpose: UpdatePurpose): Promise<void> {
    const { places, staged } = this.#parts
    if ((await staged.verifiedStagedInstaller(update)) || (await staged.adopt(update))) return
    // The app can have ended after the last byte, or a virus scanner have held the file.
    if (!(await staged.stage(places.partial, update))) {
      await this.#download(update, purpose)
      if (!(await staged.stage(places.partial, update))) {
        await discardUpdatePartial(places.partial)
        throw new Error('The downloaded update is damaged, so nothing was installed. Try again in a moment.')
      }
    }
    await discardUpdatePartial(places.partial)
  }

  async #download(update: DesktopUpdate, purpose: UpdatePurpose): Promise<void> {
    const { places, state } = this.#parts
    const { downloadUrl: url, sha256 } = update
    const size = update.size ?? 0
    await downloadUpdateFile({
      url,
      size,
      sha256,
      partial: places.partial,
      progress(received) {
        state.percent = downloadPercent(received, size)
        state.say(updateDownloadStatus(received, size))
      },
      stop: () => this.#stops(purpose),
    })
  }

  /** A download that nobody has asked for takes no bandwidth from what the creator begins meanwhile. */
  async #stops(purpose: UpdatePurpose): Promise<string | undefined> {
    const { core, blocks, live } = this.#parts
    if (core.quit.quitting) return CLOSING
    if (purpose !== 'stage') return undefined
    if (live.updateLiveCheck().blocking.length > 0) return 'A stream has begun.'
    return (await blocks.work()) || undefined
  }

  async #confirmed({ version }: DesktopUpdate): Promise<boolean> {
    const { core, live } = this.#parts
    const { warning } = liveGateExplanation(await live.refreshUpdateLiveCheck())
    const pressed = await core.showDialog({
      type: warning ? 'warning' : 'info',
      title: 'QIV Tavrin Updates',
      message: `Version ${version} is ready to install.`,
      detail: warning || 'Tavrin closes, installs it and opens again by itself. Your settings are kept.',
      buttons: ['Update and Restart', 'Later'],
    })
    return pressed === 0
  }

  async #install(update: DesktopUpdate, purpose: UpdatePurpose): Promise<void> {
    const { blocks } = this.#parts
    this.#stopFor(await blocks.updateRestartBlockReason())
    await this.#holdStable(purpose === 'return' && update.version)
    await this.launchVerifiedInstaller(update).catch(async (error: unknown) => {
      // Whoever is still on a beta gets the next one.
      if (purpose === 'return') await this.#holdStable(false)
      throw error
    })
  }

  #stopFor(reason: string): void {
    if (!reason) return
    this.#parts.state.failure = reason
    throw new Error(reason)
  }

  /** Who has returned to the stable release stays there until they update by themselves. */
  async #holdStable(version: string | false): Promise<void> {
    const { core, places, state } = this.#parts
    state.keepsToStable = version !== false
    if (version) await core.files.write(places.stableHold, { since: new Date().toISOString(), version })
    else await core.files.remove(places.stableHold)
  }

  /** Hands the staged installer to the helper and closes the app. */
  async launchVerifiedInstaller(update: DesktopUpdate): Promise<void> {
    const { core, places, recovery, staged, blocks, startDetached } = this.#parts
    await recovery.prepareUpdateRecovery(update)
    const { version } = update
    const started = await startUpdaterHelper(
      places,
      {
        executable: core.desktop.app.getPath('exe'),
        installer: places.installer,
        log: places.log,
        version,
        processId: process.pid,
      },
      startDetached,
    ).then(
      () => recovery.updaterHelperStarted(version),
      () => false,
    )
    if (!started) {
      await this.#callOff()
      await recovery.recordUpdateFailure(version, 'helper-not-started')
      throw new Error(HELPER_MISSING)
    }
    // The helper needed a moment, in which a stream can have begun.
    const reason = blocks.now()
    if (reason) await this.#callOff()
    this.#stopFor(reason)
    await staged.forget().catch(() => {})
    this.#handedOver = true
    core.quit.announce()
    core.desktop.app.quit()
  }

  async #callOff(): Promise<void> {
    const { places, recovery } = this.#parts
    await callOffUpdaterHelper(places).catch(() => {})
    await recovery.forgetAttempt()
  }

  /** The app was about to close, but something keeps it open: the update waits for another time. */
  async stays(): Promise<void> {
    if (!this.#handedOver) return
    this.#handedOver = false
    await this.#callOff()
    this.#parts.state.end()
  }
}
