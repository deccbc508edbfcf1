import type { AccountScope, Core } from '../../../base/core/main/index.ts'
import { creatorRecaps, pruneStreamRecaps } from '../recap-session.ts'
import type { StoredRecaps, StreamRecap } from '../stream-recap.ts'
import type { RecapStore } from './recap-store.ts'
import type { RunningReport } from './running-report.ts'

function recapOf({ active, history }: StoredRecaps, recapId: unknown): StreamRecap | undefined {
  return active?.id === recapId ? active : history.find(({ id }) => id === recapId)
}

function withRecap(state: StoredRecaps, changed: StreamRecap): StoredRecaps {
  if (changed.id === state.active?.id) return { ...state, active: changed }
  return { ...state, history: state.history.map((known) => (known.id === changed.id ? changed : known)) }
}

/** All reports of the last weeks, the running one too, for whoever reads, changes or deletes one. */
export class ReportShelf {
  readonly #core: Core
  readonly #report: RunningReport
  readonly #store: RecapStore

  constructor(core: Core, report: RunningReport) {
    this.#core = core
    this.#report = report
    this.#store = report.store
  }

  /** Those of the creator in force, the newest first. */
  async streams(): Promise<StreamRecap[]> {
    const { active, history } = await this.#store.load()
    const { creatorId } = this.#core.account
    return [...(active ? [active] : []), ...history].filter((recap) => recap.creatorId === creatorId)
  }

  async list(): Promise<StoredRecaps> {
    const scope = this.#core.account.scope()
    const state = await this.#store.load()
    if (!scope.creatorId || !scope.current()) return { history: [] }
    const { serviceClock } = this.#core
    const kept = serviceClock.told ? pruneStreamRecaps(state.history, serviceClock.now()) : state.history
    if (kept.some((recap, index) => recap !== state.history[index]) || kept.length < state.history.length) {
      state.history = kept
    }
    return this.#report.view(state)
  }

  async delete(recapId: unknown): Promise<StoredRecaps> {
    if (this.#report.finishing) throw new Error('The stream report is finishing. Try again after saving.')
    const state = await this.#store.load()
    const { creatorId } = this.#core.account
    const stays = (recap: StreamRecap) => recap.id !== recapId || creatorId === '' || recap.creatorId !== creatorId
    await this.#store.change(
      ({ history, ...others }) => ({ ...others, history: history.filter(stays) }),
      (candidate) => this.#store.saveFile(candidate),
    )
    return this.#report.view(state)
  }

  /** Changes one report and answers once that is saved. `refused`: the sentence for a creator who isn't in force. */
  async edit(
    recapId: unknown,
    refused: string,
    change: (recap: StreamRecap | undefined, creatorId: string) => StreamRecap,
  ): Promise<true> {
    const scope = this.#core.account.scope()
    await this.#store.load()
    if (this.#report.finishing || !scope.creatorId || !scope.current()) throw new Error(refused)
    await this.#store.change((state) => withRecap(state, change(recapOf(state, recapId), scope.creatorId)))
    return true
  }

  /** The same for the open one. */
  async editOpen(refused: string, change: (recap: StreamRecap, creatorId: string) => StreamRecap): Promise<true> {
    const { active } = await this.#store.load()
    return this.edit(active?.id, refused, (recap, creatorId) => {
      if (!recap) throw new Error(refused)
      return change(recap, creatorId)
    })
  }

  /** Adds to one report of the creator in force what came late, unless the report or the creator changed meanwhile. */
  async add(recap: StreamRecap, scope: AccountScope, change: (recap: StreamRecap) => StreamRecap): Promise<void> {
    const state = await this.#store.load()
    const known = recapOf(state, recap.id)
    if (this.#report.finishing || !scope.current() || !known || known.endedAt !== recap.endedAt) return
    await this.keep(recap.id, change)
    this.#report.tell({ phase: 'updated', creatorId: scope.creatorId, recapId: recap.id })
  }

  /** Changes a report that is there, whoever's it is, and answers once that is saved. */
  keep(recapId: string, change: (recap: StreamRecap) => StreamRecap): Promise<void> {
    return this.#store.change((state) => {
      const known = recapOf(state, recapId)
      return known ? withRecap(state, change(known)) : state
    })
  }

  /** Any report of the creator in force; nothing for another's. */
  async find(recapId: unknown): Promise<StreamRecap | undefined> {
    const scope = this.#core.account.scope()
    const state = await this.#store.load()
    if (!scope.creatorId || !scope.current()) return undefined
    return recapOf(creatorRecaps(state, scope.creatorId), recapId)
  }
}
