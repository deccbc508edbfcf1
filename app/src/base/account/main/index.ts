import { Listeners } from '../../core/listeners.ts'
import type { Core } from '../../core/main/index.ts'
import { text } from '../../core/normalize.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { ComputerRole } from '../../core/saved-settings.ts'
import { accountBridge } from '../bridge.ts'
import { normalizeGrant } from '../pairing-answers.ts'
import { AccountChanges, type CreatorChange } from './account-changes.ts'
import { AccountStatus } from './account-status.ts'
import { AssistantProfile } from './assistant-profile.ts'
import { BrowserApproval, cancelled } from './browser-approval.ts'
import { type AnsweredCheckIn, CheckIns, FIRST_CHECK_LIMIT, type LiveConfirmation } from './check-in.ts'
import { chooseRole } from './computer-role.ts'
import { ConnectionChecks } from './connection-check.ts'
import { unknownConnection } from './connection-state.ts'
import { loadSettings } from './load-settings.ts'
import { RegularChecks } from './regular-checks.ts'
import { profileSaver, type SaveProfile } from './save-profile.ts'
import { accountFields, isPaired } from './status-fields.ts'
import { WebSession } from './web-session.ts'

export type { AssistantProfile, CreatorChange, LiveConfirmation }

/** The creator's account on this computer, as later features see it. Listeners are called in the order they were added. */
export interface AccountSession {
  /**
   * Whether the service may be asked: this computer holds a key, and the service has not refused it. Whose data features
   * work on is another question (`core.account.creatorId`), which only a sign-out or another creator changes.
   */
  readonly paired: boolean
  /** The platforms that the service last reported live. */
  readonly livePlatforms: readonly PlatformId[]
  readonly profile: AssistantProfile

  /** The creator is about to be signed out or replaced. Their key still works, so whatever reads with it stops now. */
  readonly leaving: Listeners<CreatorChange>
  /** They stay after all, since the change could not be saved: whatever stopped goes on. */
  readonly stays: Listeners<CreatorChange>
  /** A computer that has no creator yet is about to be paired with this one. */
  readonly arriving: Listeners<CreatorChange>
  /** The creator who is in force changed; `to` is empty after a sign-out. */
  readonly changed: Listeners<CreatorChange>
  /** The same creator connected this computer again: another key is in force, and older work has no scope any more. */
  readonly sessionChanged: Listeners<void>
  readonly roleChanged: Listeners<ComputerRole>
  readonly checkedIn: Listeners<AnsweredCheckIn>
  /** The creator asked for a connection check. */
  readonly checking: Listeners<void>
  /** Sets who tells the service of live platforms that only this computer sees. */
  confirmLive(read: () => LiveConfirmation): void

  /** Reads the computer's record: before anything that needs the creator or the key. */
  loadSaved(): Promise<void>
  /** Saves a part of the assistant's profile at the service. */
  readonly saveProfile: SaveProfile
  /** Checks in now. Answers whether the service answered; never fails. */
  heartbeat(limit?: number): Promise<boolean>
  /** Checks in because something else got no answer. One that is missed is no further sign of an outage. */
  look(): Promise<boolean>
  /** Starts the regular checks; quitting stops them. */
  startChecks(): void
}

export function startAccount(core: Core): AccountSession {
  const state = unknownConnection()
  const profile = new AssistantProfile(core)
  const webSession = new WebSession(core)
  const checkIns = new CheckIns(core, state, profile)
  const accountStatus = new AccountStatus(core, state)
  const changes = new AccountChanges(core, state, profile, webSession)
  const approval = new BrowserApproval({ core, state, changes, checkIns, accountStatus })
  const checks = new ConnectionChecks(core, checkIns, accountStatus)
  const regularChecks = new RegularChecks(checkIns, accountStatus)
  const roleChanged = new Listeners<ComputerRole>()
  changes.changed.add(() => checkIns.startOver())
  changes.sessionChanged.add(() => checkIns.startOver())

  async function refresh(limit?: number): Promise<void> {
    await Promise.allSettled([checkIns.heartbeat(limit), accountStatus.refresh(limit)])
  }

  async function pair(code: unknown, deviceName: unknown): Promise<void> {
    const typed = { code: text(code, 100), deviceName: text(deviceName, 80) }
    const grant = normalizeGrant(await core.api('/api/bridge/pair', typed, { key: '' }))
    approval.cancel()
    await changes.saveToken(grant, typed)
    const next = core.status.provides('directTikTok') ? ' You can now connect TikTok.' : ''
    core.status.say(`Paired securely.${next}`)
    // The window has its answer now, however slow the service is with the profile.
    void refresh(FIRST_CHECK_LIMIT)
  }

  async function signOut(): Promise<void> {
    approval.cancel()
    await changes.signOut()
  }

  const { bridge, status } = core
  const thenStatus =
    <Input extends unknown[]>(work: (...input: Input) => Promise<unknown>) =>
    async (...input: Input) => {
      await work(...input)
      return status.status()
    }
  bridge.handle(accountBridge.pairComputer, thenStatus(pair))
  bridge.handle(accountBridge.syncBrowserAccount, () => approval.connect())
  bridge.handle(accountBridge.cancelBrowserAccount, () => approval.cancel(cancelled), undefined)
  bridge.handle(accountBridge.signOutDesktop, thenStatus(signOut))
  bridge.handle(
    accountBridge.setMode,
    thenStatus((mode) => chooseRole(core, roleChanged, mode)),
  )
  bridge.handle(
    accountBridge.refreshHealth,
    thenStatus(() => refresh()),
  )
  bridge.handle(accountBridge.runDiagnostics, () => checks.run())
  bridge.handle(accountBridge.saveDiagnostics, () => checks.save(), false)
  bridge.handle(accountBridge.copyDiagnostics, (report) => checks.copy(report))

  status.provide(accountFields(core, state, profile, accountStatus))
  core.quit.onQuit('check-ins', () => regularChecks.stop())

  return {
    get paired() {
      return isPaired(core, state)
    },
    get livePlatforms() {
      return state.livePlatforms
    },
    profile,
    leaving: changes.leaving,
    stays: changes.stays,
    arriving: changes.arriving,
    changed: changes.changed,
    sessionChanged: changes.sessionChanged,
    roleChanged,
    checkedIn: checkIns.answered,
    checking: checks.checking,
    confirmLive(read) {
      checkIns.confirmedLive = read
    },
    async loadSaved() {
      await loadSettings(core)
      profile.restore()
    },
    saveProfile: profileSaver({ core, profile, checkIn: () => checkIns.heartbeat() }),
    heartbeat: (limit) => checkIns.heartbeat(limit),
    look: () => checkIns.look(),
    startChecks: () => regularChecks.start(),
  }
}
