import { friendlyBridgeError, isUnanswered } from '../../core/bridge-error.ts'
import type { Core } from '../../core/main/index.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { type Approval, type ApprovalRequest, normalizeApprovalRequest } from '../pairing-answers.ts'
import type { AccountChanges } from './account-changes.ts'
import type { AccountStatus } from './account-status.ts'
import { approvalTimedOut, awaitApproval } from './await-approval.ts'
import { type CheckIns, FIRST_CHECK_LIMIT } from './check-in.ts'
import { connectionLines } from './connection-lines.ts'
import type { ConnectionState } from './connection-state.ts'

const START_LIMIT = 15_000
const RETIRE_LIMIT = 10_000

const notFinished = 'This computer could not finish connecting.'
const noBrowser = 'Your browser could not open. Choose a default browser, then try connecting this computer again.'
const replaced = 'This sign-in was stopped, because the connection of this computer was changed in the meantime.'

/** What the creator hears who ended the waiting themselves. */
export const cancelled = 'Connecting was cancelled. Nothing was changed.'

function sentenceFor(error: unknown): string {
  return isUnanswered(error) ? approvalTimedOut : friendlyBridgeError(error, notFinished)
}

export interface BrowserApprovalOptions {
  core: Core
  state: ConnectionState
  changes: AccountChanges
  checkIns: CheckIns
  accountStatus: AccountStatus
}

/** A double click opens one page. */
const LEAST_PAUSE = 2000

interface Attempt {
  readonly stop: AbortController
  readonly result: Promise<BridgeStatus>
}

/** Connects this computer through a page in the creator's own browser. All who ask meanwhile share the one attempt. */
export class BrowserApproval {
  readonly #parts: BrowserApprovalOptions
  #attempt: Attempt | undefined
  /** The page on which the creator approves this computer, and when it was opened. */
  #page: { address: string; openedAt: number } | undefined

  constructor(parts: BrowserApprovalOptions) {
    this.#parts = parts
  }

  connect(): Promise<BridgeStatus> {
    if (this.#attempt) {
      this.#openAgain()
      return this.#attempt.result
    }
    this.#page = undefined
    const stop = new AbortController()
    const attempt = { stop, result: this.#run(stop.signal) }
    this.#attempt = attempt
    const release = () => {
      if (this.#attempt === attempt) this.#attempt = undefined
    }
    attempt.result.then(release, release)
    return attempt.result
  }

  /**
   * The computer was connected or signed out by another road, or the creator thought better of it: an approval that still
   * comes must not undo that.
   */
  cancel(sentence = replaced): void {
    this.#attempt?.stop.abort(sentence)
    this.#attempt = undefined
  }

  #openAgain(): void {
    if (!this.#page || performance.now() - this.#page.openedAt < LEAST_PAUSE) return
    this.#page.openedAt = performance.now()
    this.#parts.core.openInBrowser(this.#page.address).catch(() => {})
  }

  async #run(stopped: AbortSignal): Promise<BridgeStatus> {
    const { core } = this.#parts
    try {
      const approval = await awaitApproval(core, await this.#start(), stopped)
      stopped.throwIfAborted()
      await this.#store(approval)
      await this.#firstCheck(approval.accountDisplayName)
      return core.status.status()
    } catch (error) {
      if (stopped.aborted) throw new Error(stopped.reason, { cause: error })
      const sentence = sentenceFor(error)
      core.status.say(sentence)
      throw new Error(sentence, { cause: error })
    }
  }

  async #start(): Promise<ApprovalRequest> {
    const { core } = this.#parts
    const answer = await core.api('/api/desktop-auth/start', {}, { limit: START_LIMIT, key: '' })
    const request = normalizeApprovalRequest(answer, core.apiBase)
    const opened = await core.openInBrowser(request.verificationUrl).catch(() => false)
    if (!opened) throw new Error(noBrowser)
    this.#page = { address: request.verificationUrl, openedAt: performance.now() }
    return request
  }

  async #store({ grant, ...account }: Approval): Promise<void> {
    const { core, changes } = this.#parts
    const previousKey = core.settings.token()
    await changes.saveToken(grant, account)
    if (previousKey && previousKey !== grant.deviceToken) this.#retirePreviousDeviceConnection(previousKey)
  }

  /** Nothing depends on it: a leftover computer can be removed under Computers & Team. */
  #retirePreviousDeviceConnection(key: string): void {
    this.#parts.core.api('logout', {}, { key, limit: RETIRE_LIMIT }).catch(() => {})
  }

  /** The connection stands whatever comes of this, unless the service refuses the key that it has just given. */
  async #firstCheck(accountDisplayName: string): Promise<void> {
    const { core, state, checkIns, accountStatus } = this.#parts
    core.status.say(connectionLines.loading)
    const scope = core.account.scope()
    const [checkedIn, refreshed] = await Promise.all([
      checkIns.heartbeat(FIRST_CHECK_LIMIT),
      accountStatus.refresh(FIRST_CHECK_LIMIT).then(
        () => true,
        () => false,
      ),
    ])
    if (!scope.current()) return
    if (state.keyRejected) throw new Error(connectionLines.rejected)
    const connected = `This computer is connected${accountDisplayName && ` as ${accountDisplayName}`}.`
    if (!checkedIn) core.status.say(connectionLines.noProfile)
    else core.status.say(refreshed ? connected : connectionLines.noDetails)
  }
}
