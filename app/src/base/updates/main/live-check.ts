import type { AccountSession } from '../../account/main/index.ts'
import type { AccountScope, Core } from '../../core/main/index.ts'
import type { PlatformId } from '../../core/platforms.ts'
import {
  type LiveGate,
  type LiveGateMemory,
  type LiveObservation,
  liveEvidenceNeeded,
  mergeLiveObservations,
  parseLiveGateMemory,
  updateLiveGate,
} from '../update-live-gate.ts'
import type { UpdatePlaces } from './update-places.ts'

const LIMIT = 10_000

/** Knows whether the creator is live somewhere. All of its times are the service's, so no clock that is set confuses it. */
export class LiveCheck {
  #creatorId = ''
  #remembers = false
  #observations: LiveObservation[] = []
  #memory: LiveGateMemory = {}
  readonly #core: Core
  readonly #account: Pick<AccountSession, 'livePlatforms' | 'paired'>
  readonly #places: UpdatePlaces

  constructor(core: Core, account: Pick<AccountSession, 'livePlatforms' | 'paired'>, places: UpdatePlaces) {
    this.#core = core
    this.#account = account
    this.#places = places
  }

  /** Takes what the platforms said of the stream of the creator in force, whoever has asked them. */
  recordUpdateLiveEvidence(observations: unknown): void {
    const { creatorId } = this.#core.account
    if (creatorId !== this.#creatorId) this.#startOver(creatorId)
    this.#observations = mergeLiveObservations(this.#observations, observations)
  }

  /** Judges by what is known. `reported`: the platforms that the service says are live. */
  updateLiveCheck(reported: readonly PlatformId[] = this.#account.livePlatforms): LiveGate {
    const now = this.#core.serviceClock.now()
    const observations = this.#creatorId === this.#core.account.creatorId ? this.#observations : []
    const gate = updateLiveGate({ reported, observations, memory: this.#memory, now })
    this.#memory = gate.memory
    return gate
  }

  /** The same, after asking for whatever is missing. */
  async refreshUpdateLiveCheck(reported?: readonly PlatformId[]): Promise<LiveGate> {
    const { files } = this.#core
    const scope = this.#core.account.scope()
    const { creatorId } = scope
    if (creatorId !== this.#creatorId) this.#startOver(creatorId)
    await this.#remember(scope)

    const live = reported ?? this.#account.livePlatforms
    if (this.#account.paired && liveEvidenceNeeded(live, this.#observations, this.#core.serviceClock.now())) {
      const answer = await this.#core.api('stream-observations', {}, { limit: LIMIT }).catch(() => undefined)
      if (scope.current()) this.recordUpdateLiveEvidence(answer?.observations)
    }
    const gate = this.updateLiveCheck(reported)
    if (creatorId && scope.current()) {
      await files.write(this.#places.liveGate, { creatorId, platforms: gate.memory }).catch(() => {})
    }
    return gate
  }

  /** Takes up once what an earlier run has noted: a report that never ends must not begin anew with every start. */
  async #remember({ creatorId, current }: AccountScope): Promise<void> {
    if (this.#remembers) return
    const { value } = await this.#core.files.read(this.#places.liveGate)
    if (!current()) return
    this.#remembers = true
    this.#memory = { ...this.#memory, ...parseLiveGateMemory(value, creatorId) }
  }

  #startOver(creatorId: string): void {
    this.#remembers = false
    this.#creatorId = creatorId
    this.#observations = []
    this.#memory = {}
  }
}
