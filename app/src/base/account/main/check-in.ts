import { Listeners } from '../../core/listeners.ts'
import { type AccountScope, ApiRequestError, type Core, confirmed, type Said } from '../../core/main/index.ts'
import { createScopedRefresh } from '../../core/scoped-refresh.ts'
import { type CheckIn, SERVICE_SENTENCES, type ServiceRequest } from '../../core/service-contract.ts'
import { steadyNow } from '../../core/steady-time.ts'
import { normalizeObservations } from '../platform-observations.ts'
import { parseAppMessages } from '../service-messages.ts'
import type { AssistantProfile } from './assistant-profile.ts'
import { connected, connectionLines } from './connection-lines.ts'
import type { ConnectionState } from './connection-state.ts'

const LIMIT = 8000
/** Right after pairing, the creator waits for the first answer. */
export const FIRST_CHECK_LIMIT = 15_000
const REACHABILITY_LIMIT = 5000
/** After a hiccup, and when the service came back in the middle of a check-in. */
const AGAIN = 1000
/** Looks within this time tell of one hiccup, however many they are. */
const HICCUP = 5000

/** The live platforms that only this computer can confirm. */
export type LiveConfirmation = Required<ServiceRequest<'/api/bridge/heartbeat'>>

export interface AnsweredCheckIn {
  /** The session that checked in; it is still in force when the news is told. */
  scope: AccountScope
  answer: Said<CheckIn>
}

/** The regular exchange with the service that keeps the account's part of the status fresh. */
export class CheckIns {
  readonly answered = new Listeners<AnsweredCheckIn>()
  confirmedLive: () => LiveConfirmation = () => ({ confirmedLive: [], confirmedLiveHandles: {} })
  readonly #core: Core
  readonly #state: ConnectionState
  readonly #profile: AssistantProfile
  readonly #shared = createScopedRefresh()
  /** The service could not be reached when it was last looked for. */
  #away = false
  /** One look followed already, since the service last answered. */
  #lookedAgain = false
  /** Since when no check-in was answered. */
  #missedSince: number | undefined
  /** The check-in that runs is one of those that tell an outage from a hiccup. */
  #counts = false
  readonly #stateTrouble: ReturnType<Core['status']['trouble']>

  constructor(core: Core, state: ConnectionState, profile: AssistantProfile) {
    this.#core = core
    this.#state = state
    this.#profile = profile
    this.#stateTrouble = core.status.trouble('serviceTrouble')
  }

  /** Another session is in force, of which nobody knows any trouble yet. */
  startOver(): void {
    this.#missedSince = undefined
    this.#stateTrouble('')
  }

  /** Answers whether the service answered, and its answer was still wanted. */
  heartbeat(limit = LIMIT): Promise<boolean> {
    return this.#ask(limit, true)
  }

  /** Checks in out of turn. */
  look(): Promise<boolean> {
    return this.#ask(LIMIT, false)
  }

  async #ask(limit: number, counts: boolean): Promise<boolean> {
    const scope = this.#core.account.scope()
    if (!scope.saved || !scope.key || this.#state.signedOut) return false
    this.#counts ||= counts
    return this.#shared(scope.saved, () => this.#checkIn(scope, limit))
  }

  async #checkIn(scope: AccountScope, limit: number): Promise<boolean> {
    let answer: Said<CheckIn>
    const profileIsNews = this.#profile.asking()
    try {
      answer = confirmed(await this.#core.api('/api/bridge/heartbeat', this.confirmedLive(), { limit, key: scope.key }))
    } catch (error) {
      await this.#unanswered(scope, error)
      return false
    } finally {
      this.#counts = false
    }
    return scope.current() && this.#apply(scope, answer, profileIsNews)
  }

  async #apply(scope: AccountScope, answer: Said<CheckIn>, profileIsNews: () => boolean): Promise<boolean> {
    const { status } = this.#core
    Object.assign(this.#state, normalizeObservations(answer, this.#state), {
      serverOnline: true,
      keyRejected: false,
      heartbeatFailureStreak: 0,
      lastHeartbeatAt: new Date().toISOString(),
    })
    this.#lookedAgain = false
    this.#missedSince = undefined
    this.#stateTrouble('', connected)
    status.follow([...Object.values(connectionLines), SERVICE_SENTENCES.unavailable], connected)

    await this.answered.tell({ scope, answer })
    if (!scope.current()) return false
    if (answer.serviceMessages !== undefined) {
      this.#state.appMessages = { scope, messages: parseAppMessages(answer.serviceMessages) }
    }
    await this.#profile.take(profileIsNews() ? answer.tavrinProfile : undefined, answer.tavrinName)
    status.emit()
    return true
  }

  async #unanswered(scope: AccountScope, error: unknown): Promise<void> {
    if (!scope.current()) return
    const state = this.#state
    const rejected = error instanceof ApiRequestError && error.status === 401
    if (rejected) {
      state.keyRejected = true
      this.#core.status.emit()
    }
    const reachable = await this.#reachable()
    if (!scope.current()) return

    if (rejected) {
      state.serverOnline = reachable
      this.#stateTrouble(connectionLines.expired)
    } else {
      this.#countFailure(reachable)
      if (!this.#lookedAgain || (reachable && this.#away)) setTimeout(() => void this.look(), AGAIN)
      this.#lookedAgain = true
    }
    this.#away = !reachable
    this.#core.status.emit()
  }

  /** One lost check-in is no outage yet, unless there never was a connection. */
  #countFailure(reachable: boolean): void {
    const state = this.#state
    if (this.#counts) state.heartbeatFailureStreak += 1
    this.#missedSince ??= steadyNow()
    const isHiccup = state.heartbeatFailureStreak < 2 && steadyNow() - this.#missedSince < HICCUP
    const stillTrusted = state.serverOnline && isHiccup
    state.serverOnline = stillTrusted
    if (stillTrusted) this.#core.status.say(connectionLines.checking)
    else this.#stateTrouble(reachable ? connectionLines.refused : connectionLines.unreachable)
  }

  /** Any answer will do, a refusal too: the question is only whether the service can be reached. */
  async #reachable(): Promise<boolean> {
    try {
      confirmed(await this.#core.api('GET /api/desktop/latest', {}, { limit: REACHABILITY_LIMIT, key: '' }))
      return true
    } catch (error) {
      return error instanceof ApiRequestError && error.status < 500
    }
  }
}
