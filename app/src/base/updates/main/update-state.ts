import type { Core } from '../../core/main/index.ts'
import type { UpdateRoad } from '../../core/status.ts'
import type { DesktopUpdate } from '../desktop-update.ts'
import { installedReleaseChannel, isNewer } from '../release-identity.ts'
import { sameUpdateArtifact, type UpdateArtifact } from '../staged-update.ts'
import { automaticInstallAllowed, type UpdateFailureRecord, updateFailureStatus } from '../update-failure.ts'

/** Older than every release, so that the first one that the service names is remembered. */
export const NO_STABLE_VERSION = '0.0.0'
const NOT_HERE = 'Updates for this operating system are not published yet'

/** How the updates stand, and what the window shows of it. */
export class UpdateState {
  latest: DesktopUpdate | undefined
  /** The newest stable version that the service has announced. */
  knownStable = NO_STABLE_VERSION
  /** The release whose verified installer lies ready. */
  staged: UpdateArtifact | undefined
  failed: UpdateFailureRecord | undefined
  /** The creator has returned to the stable release, and stays there until they update by themselves. */
  keepsToStable = false
  status = ''
  /** Why the creator's last request could not go on. */
  failure = ''
  blockedBySession = false
  percent = 0
  #inProgress = false
  readonly #core: Core

  constructor(core: Core) {
    this.#core = core
    const installed = core.host.version
    core.status.provide({
      // Nothing is called a beta before the service has told what is stable.
      installedReleaseChannel: () =>
        this.knownStable === NO_STABLE_VERSION ? 'stable' : installedReleaseChannel(installed, this.knownStable),
      latestReleaseChannel: () => installedReleaseChannel(this.latest?.version ?? '', this.knownStable),
      latestVersion: () => this.latest?.version ?? '',
      updateAvailable: () => this.isNew(this.latest),
      updateRoad: () => this.roadOf(this.latest),
      updateReleaseNotes: () => this.latest?.releaseNotes ?? '',
      updateChannel: () => this.latest?.channel ?? 'stable',
      updateStatus: () => this.status,
      updateFailureDetail: () => this.failure,
      updateBlockedBySession: () => this.blockedBySession,
      updateInProgress: () => this.#inProgress,
      updateProgressPercent: () => this.percent,
    })
  }

  /** An update is downloaded, verified or installed. */
  get inProgress(): boolean {
    return this.#inProgress
  }

  isNew(update: DesktopUpdate | undefined): boolean {
    return isNewer(update?.version, this.#core.host.version)
  }

  /** Releases install themselves on Windows alone. */
  roadOf(update: DesktopUpdate | undefined): UpdateRoad {
    if (update?.availableOnThisPlatform === false) return 'none'
    return this.#core.host.system === 'win32' ? 'install' : 'download'
  }

  /** Whether it may come to this computer without the creator asking for it. */
  mayInstallUnasked(update: DesktopUpdate): boolean {
    const wanted = !this.keepsToStable || !isNewer(update.version, this.knownStable)
    return wanted && this.isNew(update) && automaticInstallAllowed(this.failed, update.version)
  }

  isStaged(update: DesktopUpdate): boolean {
    return this.staged !== undefined && sameUpdateArtifact(this.staged, update)
  }

  begin(): void {
    this.#inProgress = true
    this.percent = 0
    this.clearFailure()
  }

  end(): void {
    this.#inProgress = false
    this.describe()
  }

  say(sentence: string): void {
    if (sentence === this.status) return
    this.status = sentence
    this.#core.status.emit()
  }

  clearFailure(): void {
    this.failure = ''
    this.blockedBySession = false
    this.#core.status.emit()
  }

  /** Says how the newest release stands, unless an update is under way, which says that itself. */
  describe(): void {
    const { latest } = this
    if (latest && !this.#inProgress) this.status = this.#words(latest)
    this.#core.status.emit()
  }

  #words(latest: DesktopUpdate): string {
    if (!this.isNew(latest)) return 'Up to date'
    if (!latest.availableOnThisPlatform) return NOT_HERE
    const failed = updateFailureStatus(this.failed, latest.version)
    return failed || (this.isStaged(latest) ? 'Ready for next launch' : 'Update available')
  }
}
