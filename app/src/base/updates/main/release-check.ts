import type { AccountSession } from '../../account/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { record } from '../../core/normalize.ts'
import { type DesktopUpdate, normalizeDesktopUpdate } from '../desktop-update.ts'
import { isNewer, isVersion, latestStableVersion } from '../release-identity.ts'
import type { UpdatePlaces } from './update-places.ts'
import type { UpdateState } from './update-state.ts'

const LIMIT = 5000

export interface ReleaseCheckOptions {
  core: Core
  account: Pick<AccountSession, 'paired'>
  places: UpdatePlaces
  state: UpdateState
}

/** Asks the service which release this computer should have. */
export class ReleaseCheck {
  /** The last look found no answer. */
  unanswered = false
  readonly #parts: ReleaseCheckOptions

  constructor(parts: ReleaseCheckOptions) {
    this.#parts = parts
  }

  /** Takes up what an earlier run has learned. */
  async load(): Promise<void> {
    const { core, places, state } = this.#parts
    const { stableVersion } = record((await core.files.read(places.identity)).value)
    if (isVersion(stableVersion)) state.knownStable = stableVersion
    const hold = await core.files.read(places.stableHold)
    const held = hold.state !== 'absent'
    // The way back may have failed after the app had closed for it. Then whoever is still on a beta gets the next one.
    const { version } = record(hold.value)
    const onBeta = isVersion(version) && isNewer(core.host.version, latestStableVersion(state.knownStable, version))
    if (held && onBeta) await core.files.remove(places.stableHold)
    state.keepsToStable = held && !onBeta
  }

  /** Answers the newest release; throws when none could be read. */
  async refreshLatestUpdate(): Promise<DesktopUpdate> {
    const { state } = this.#parts
    try {
      const latest = (await this.#forAccount()) ?? (await this.#forEverybody())
      await this.#rememberStable(latest.stableVersion)
      state.latest = latest
      this.unanswered = false
      state.describe()
      return latest
    } catch (error) {
      this.unanswered = true
      state.say('Could not check for updates')
      throw error
    }
  }

  /** The one that may come unasked: who has returned to the stable release gets the next stable one. */
  async refreshUnasked(): Promise<DesktopUpdate> {
    const { state } = this.#parts
    const latest = await this.refreshLatestUpdate()
    const beta = isNewer(latest.version, state.knownStable)
    return state.keepsToStable && beta ? this.#forEverybody() : latest
  }

  /** The release that the service has chosen for this account, which may test a beta. */
  async #forAccount(): Promise<DesktopUpdate | undefined> {
    const { core, account } = this.#parts
    if (!account.paired) return undefined
    const scope = core.account.scope()
    const answer = await core.api('update', { desktopVersion: core.host.version }, { limit: LIMIT }).catch(() => null)
    return scope.current() ? normalizeDesktopUpdate(answer, core.host.system) : undefined
  }

  async #forEverybody(): Promise<DesktopUpdate> {
    const { core } = this.#parts
    const answer = await core.api('GET /api/desktop/latest', {}, { limit: LIMIT, key: '' }).catch(() => undefined)
    const latest = normalizeDesktopUpdate(answer, core.host.system)
    if (!latest) throw new Error('Update service unavailable.')
    return latest
  }

  async #rememberStable(announced: string): Promise<void> {
    const { core, places, state } = this.#parts
    const stableVersion = latestStableVersion(state.knownStable, announced)
    if (stableVersion === state.knownStable) return
    state.knownStable = stableVersion
    await core.files.write(places.identity, { stableVersion }).catch(() => {})
  }
}
