/*
 * Carries the knowledge of an update across the restart in which the app is replaced. Before the
 * handover a note with the old and the new version is written, and the helper's log is watched for
 * its first line. At the next start the noted version is compared with the running one, which
 * decides between success and failure. The note is removed on both ways, so the outcome isn't told
 * at later starts. A failure is kept in the shared state and in a file of its own, where it
 * outlasts the note.
 */
import { copyFile, readFile, rm } from 'node:fs/promises'
import type { Core } from '../../core/main/index.ts'
import { wait } from '../../core/wait.ts'
import type { DesktopUpdate } from '../desktop-update.ts'
import {
  parseUpdateAttempt,
  parseUpdateFailure,
  type UpdateAttempt,
  type UpdateFailureRecord,
  updateFailureResolved,
} from '../update-failure.ts'
import type { UpdatePlaces } from './update-places.ts'
import type { UpdateState } from './update-state.ts'
import { startLine } from './updater-script.ts'

/**
 * With the limit below this makes 15,000 / 250 = 60 looks at the log.
 */
const LOOK_MS = 250
const HELPER_LIMIT = 15_000
/** The window needs a moment before a message over it makes sense. */
const AFTER_START = 1200

/** Notes every update before it is handed over, and tells the creator at the next start how it went. */
export class UpdateRecovery {
  readonly #core: Core
  readonly #places: UpdatePlaces
  readonly #state: UpdateState

  constructor(core: Core, places: UpdatePlaces, state: UpdateState) {
    this.#core = core
    this.#places = places
    this.#state = state
  }

  /**
   * A stored failure that the running version has already settled is dropped, in the state and on
   * the disk.
   */
  async loadUpdateFailure(): Promise<void> {
    const { value } = await this.#core.files.read(this.#places.failure)
    this.#state.failed = parseUpdateFailure(value)
    if (updateFailureResolved(this.#state.failed, this.#core.host.version)) await this.clearUpdateFailure()
  }

  /** What couldn't be saved still holds for this run. */
  async recordUpdateFailure(version: string, reason: UpdateFailureRecord['reason']): Promise<void> {
    this.#state.failed = { version, reason, failedAt: new Date().toISOString() }
    await this.#core.files.write(this.#places.failure, this.#state.failed).catch(() => {})
  }

  async clearUpdateFailure(): Promise<void> {
    this.#state.failed = undefined
    await this.#core.files.remove(this.#places.failure).catch(() => {})
  }

  async readUpdateAttempt(): Promise<UpdateAttempt | undefined> {
    return parseUpdateAttempt((await this.#core.files.read(this.#places.attempt)).value)
  }

  /** Throws when the attempt can't be noted: nobody could tell afterwards how it went. */
  async prepareUpdateRecovery({ version }: DesktopUpdate): Promise<void> {
    const core = this.#core
    const { settingsCopy, log, attempt } = this.#places
    // A copy that fails doesn't stop the update: the note then holds an empty path.
    const settingsSnapshot = await copyFile(core.settings.configPath(), settingsCopy).then(
      () => settingsCopy,
      () => '',
    )
    // Has to happen before the helper starts. The start line of an earlier try for the same
    // version would otherwise pass for a sign that the new helper runs.
    await rm(log, { force: true })
    const started: UpdateAttempt = {
      fromVersion: core.host.version,
      toVersion: version,
      startedAt: new Date().toISOString(),
      settingsSnapshot,
    }
    await core.files.write(attempt, started)
  }

  /** The attempt never began, or was called off. */
  async forgetAttempt(): Promise<void> {
    await this.#core.files.remove(this.#places.attempt).catch(() => {})
  }

  /** Whether the helper runs: it says so in its log before anything else. */
  async updaterHelperStarted(version: string, limit = HELPER_LIMIT): Promise<boolean> {
    // Counts the pauses alone, so the time that reading takes comes on top of the limit.
    for (let waited = 0; waited < limit; waited += LOOK_MS) {
      if ((await this.#log()).includes(startLine(version))) return true
      await wait(LOOK_MS)
    }
    return false
  }

  /** Tells how the update before this start went, once. */
  async finishUpdateRecovery(): Promise<void> {
    const attempt = await this.readUpdateAttempt()
    if (!attempt) return
    // The running version is the proof, not the helper's log: noted 1.1.0 and running 1.1.0 is a
    // success, and running 1.0.0 is a failure whatever the log says.
    if (attempt.toVersion === this.#core.host.version) await this.#succeeded(attempt)
    else await this.#failed(attempt)
  }

  async #succeeded({ toVersion }: UpdateAttempt): Promise<void> {
    const { log, installer, staged, helper, launcher } = this.#places
    await this.clearUpdateFailure()
    await this.forgetAttempt()
    // The copy of the settings isn't among these and stays. A file that can't be removed is passed
    // over, so the message still appears.
    const done = [log, installer, staged, helper, ...Object.values(launcher)]
    for (const file of done) await rm(file, { force: true }).catch(() => {})
    await wait(AFTER_START)
    await this.#core.showDialog({
      type: 'info',
      title: 'QIV Tavrin Updated Safely',
      message: `Version ${toVersion} is ready.`,
      detail: 'Your Tavrin profile, connections, memories, and desktop settings were preserved.',
      buttons: ['Continue'],
    })
  }

  /**
   * An empty or missing log means that the helper never wrote its first line, which picks the
   * reason and the report. The installer is left on the disk for another try.
   */
  async #failed({ toVersion }: UpdateAttempt): Promise<void> {
    const log = await this.#log()
    await this.recordUpdateFailure(toVersion, log ? 'did-not-finish' : 'helper-not-started')
    const report = log
      ? `Installer report: ${log}`
      : 'The update helper did not start. Antivirus or Windows settings may have blocked it.'
    await this.#core.showDialog({
      type: 'warning',
      title: 'Update Needs Attention',
      message: 'The previous QIV Tavrin update did not finish.',
      detail: [
        `You are still running ${this.#core.host.version}. Your settings were preserved.`,
        report,
        'Tavrin will not retry automatically. Use Install update in the version panel when you are ready.',
      ].join('\n\n'),
      buttons: ['Continue'],
    })
    // Comes after the dialog has been answered: if the app ends while it is open, the next start
    // tells of the failure again.
    await this.forgetAttempt()
    await rm(this.#places.log, { force: true }).catch(() => {})
  }

  /**
   * A log that can't be read counts as empty, which callers take as "not started".
   */
  async #log(): Promise<string> {
    return readFile(this.#places.log, 'utf8').catch(() => '')
  }
}
