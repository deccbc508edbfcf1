import { randomUUID } from 'node:crypto'
import { inTurn } from '../../core/in-turn.ts'
import { Listeners } from '../../core/listeners.ts'
import type { Core } from '../../core/main/index.ts'
import type { SavedSettings } from '../../core/saved-settings.ts'
import { pairedSettings, signedOutSettings } from '../account-records.ts'
import type { Approval, DeviceGrant } from '../pairing-answers.ts'
import type { AssistantProfile } from './assistant-profile.ts'
import { type ConnectionState, unknownConnection } from './connection-state.ts'
import type { WebSession } from './web-session.ts'

const LOGOUT_LIMIT = 10_000
/** Between two tries to save a sign-out on a disk that is full. */
const DISK_PAUSE = 10_000

export interface CreatorChange {
  /** Creator ids, empty where there is none. */
  from: string
  to: string
}

/** What comes with a new key. Pairing by code knows the computer's name alone. */
export type ConnectedAccount = Pick<Approval, 'deviceName'> & Partial<Pick<Approval, 'accountDisplayName' | 'session'>>

const notConnected =
  'The connection could not be saved, so nothing was changed. Check that the disk has free space, then try again.'
const notSignedOut = 'This computer could not finish signing out. Check that the disk has free space.'
const signsOutLater =
  'This computer could not finish signing out. Free some space on its disk, and it finishes by itself.'
const signedOut = 'Signed out. Connect this computer when you are ready to use QIV Tavrin again.'

/** Puts another account session in force: the only place, with the settings file's loading, that replaces the record. */
export class AccountChanges {
  /** The creator is about to be signed out or replaced. Their key still works, so whatever reads with it stops now. */
  readonly leaving = new Listeners<CreatorChange>()
  /** Another creator could not be put in force after all: whatever stopped for those who were leaving goes on. */
  readonly stays = new Listeners<CreatorChange>()
  /** A computer without a creator is about to be paired with this one, who takes over what was made on it. */
  readonly arriving = new Listeners<CreatorChange>()
  /** The change is saved and in force. */
  readonly changed = new Listeners<CreatorChange>()
  /** The same creator connected this computer again: another key is in force. */
  readonly sessionChanged = new Listeners<void>()
  readonly #core: Core
  readonly #state: ConnectionState
  readonly #profile: AssistantProfile
  readonly #webSession: WebSession
  /** Two changes at once would each build on a record that the other replaces. */
  readonly #inTurn = inTurn()
  /** A sign-out that waits for the service, and how to end that wait. */
  #signingOut: { done: Promise<void>; hurry(): void } | undefined
  #later: NodeJS.Timeout | undefined

  constructor(core: Core, state: ConnectionState, profile: AssistantProfile, webSession: WebSession) {
    this.#core = core
    this.#state = state
    this.#profile = profile
    this.#webSession = webSession
    // Whoever signs out and closes the app must not be there when the next one opens it.
    core.quit.beforeQuitSave('sign-out', {
      needed: () => this.#signingOut !== undefined,
      save: async () => {
        this.#signingOut?.hurry()
        await this.#signingOut?.done
      },
    })
  }

  /** Stores a new connection. When that fails, the old one stays in force. */
  saveToken(
    { creatorId, deviceToken }: DeviceGrant,
    { deviceName, accountDisplayName, session }: ConnectedAccount,
  ): Promise<void> {
    return this.#inTurn(async () => {
      const { account, settings, storage } = this.#core
      const encryptedToken = storage.protect(deviceToken)
      const change = { from: account.creatorId, to: creatorId }
      const leaves = change.from !== '' && change.from !== creatorId
      if (leaves) await this.leaving.tell(change)
      if (!change.from) await this.arriving.tell(change)

      const computer = {
        deviceName: deviceName.trim() || 'Creator computer',
        creatorId,
        encryptedToken,
        ...(accountDisplayName !== undefined && { accountDisplayName }),
      }
      const next = pairedSettings(settings.saved, computer, randomUUID())
      await this.#replace(next, notConnected).catch(async (error) => {
        if (leaves) await this.stays.tell(change)
        throw error
      })
      if (change.from !== creatorId) this.#forget()
      Object.assign(this.#state, {
        serverOnline: true,
        keyRejected: false,
        signedOut: false,
        heartbeatFailureStreak: 0,
      })
      if (session) await this.#webSession.open(session)
      // A pairing code brings no sign-in of its own, and the pages must not go on showing who was here before.
      else if (change.from && change.from !== creatorId) await this.#webSession.close()
      if (change.from === creatorId) await this.sessionChanged.tell()
      else await this.changed.tell(change)
    })
  }

  /** Every step runs, whatever the service or the disk does; the first failure that matters is reported at the end. */
  signOut(): Promise<void> {
    const hurried = Promise.withResolvers<void>()
    const signingOut = { done: this.#signOut(hurried.promise), hurry: hurried.resolve }
    this.#signingOut = signingOut
    return signingOut.done.finally(() => {
      if (this.#signingOut === signingOut) this.#signingOut = undefined
    })
  }

  #signOut(hurried: Promise<void>): Promise<void> {
    return this.#inTurn(async () => {
      const { account, api, settings, status } = this.#core
      const change = { from: account.creatorId, to: '' }
      await this.leaving.tell(change)
      // A key that is already revoked, or a service that is down, must not keep anybody signed in.
      if (settings.token()) await Promise.race([api('logout', {}, { limit: LOGOUT_LIMIT }).catch(() => {}), hurried])

      // The window is loaded anew as soon as it hears of the change, and the service's pages with it.
      await this.#webSession.close()
      if (await this.#saveSignOut()) return this.#finishSignOut(change)
      this.#forget()
      // The service may have revoked the key already, and the creator is done with it.
      Object.assign(this.#state, { keyRejected: true, signedOut: true })
      this.#finishLater(change)
      status.say(signsOutLater)
      throw new Error(signsOutLater)
    })
  }

  /** Answers whether the computer has no creator any more. */
  #saveSignOut(): Promise<boolean> {
    const { settings } = this.#core
    return settings.replace(signedOutSettings(settings.saved)).then(
      () => true,
      () => false,
    )
  }

  async #finishSignOut(change: CreatorChange): Promise<void> {
    this.#forget()
    const [cause] = await this.changed.tell(change)
    this.#core.status.say(cause ? notSignedOut : signedOut)
    if (cause) throw new Error(notSignedOut, { cause })
  }

  /** The window belongs to nobody by now, and has no button to sign out. */
  #finishLater(change: CreatorChange): void {
    clearTimeout(this.#later)
    const finish = async () => {
      if (!this.#state.signedOut) return
      if (await this.#saveSignOut()) await this.#finishSignOut(change)
      else this.#finishLater(change)
    }
    this.#later = setTimeout(() => void this.#inTurn(finish).catch(() => {}), DISK_PAUSE).unref()
  }

  async #replace(next: SavedSettings, sentence: string): Promise<void> {
    await this.#core.settings.replace(next).catch((cause) => {
      throw new Error(sentence, { cause })
    })
  }

  #forget(): void {
    Object.assign(this.#state, unknownConnection())
    this.#profile.forget()
  }
}
