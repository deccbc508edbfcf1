import { type AccountScope, answered, type Core } from '../../../base/core/main/index.ts'
import type { ModuleId, SupportConsumer } from '../../../base/core/service-contract.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { KeyedGiftReceipt } from '../../../chat/tiktok/gift-receipts.ts'
import type { StopReason } from '../counter-standing.ts'
import { isPosition, OLDEST_COPY_MS, type SupportBatch, withoutTikTok } from '../support-page.ts'
import type { CounterRecord } from './counter-record.ts'

/** Up to where a counter has counted. */
export interface FeedPosition {
  cursor: number
  /** The last time that the feed answered it, as the service has it. */
  lastFeedAt: number
  /** That of its feature's switch when it began to count. Another one now means that the feature was off in between. */
  revision?: string | null
}

export type PollNews<State> = { creatorId: string } & (
  | { kind: 'counted' | 'restarted'; before: State; after: State }
  | { kind: 'stopped'; before: State; after: State; reason: StopReason }
  | { kind: 'failed'; error: unknown }
)

export interface GiftNews<State> {
  creatorId: string
  receipt: KeyedGiftReceipt
  /** When it came, which is the moment at which it counts. */
  at: number
  before: State
  after: State
}

/**
 * Something that counts support. What it does with a state are plain functions, which make a new one. `now` and the times of
 * a gift are those of `steadyNow`, which holds for one run of the app: what the next one compares is the service's time.
 */
export interface SupportCounter<State extends object> {
  /** How the service knows it; the subathon's timer has no name. */
  readonly consumer?: SupportConsumer
  readonly module: ModuleId
  /** How many pages it reads at once. The rest waits for the next time. */
  readonly mostPages: number
  readonly record: CounterRecord<State>
  /** Nothing while it doesn't count: then nobody asks the service. */
  position(state: State): FeedPosition | undefined
  /** Counts what is new on a page (`newSupport`) and moves its position to the page's. Throws to refuse the page. */
  count(state: State, page: SupportBatch, now: number): State | Promise<State>
  /**
   * Counts a TikTok gift, which comes beside the feed and moves no position. The same state when it doesn't count:
   * `isRecentGift` and `countGift` tell.
   */
  takeGift?(state: State, receipt: KeyedGiftReceipt, now: number): State | Promise<State>
  /** Hears what became of each gift. One that can't be saved is tried again, and told as an error. */
  giftTaken?(news: GiftNews<State> | { creatorId: string; error: unknown }): unknown
  /** Goes on from another position; what lies between is not counted. */
  continueFrom(state: State, cursor: number, now: number, revision: string): State
  /** Stops, and keeps what was counted. */
  stop(state: State, now: number, reason: StopReason): State
  /** Work before each reading, also while it doesn't count. */
  before?(scope: AccountScope): unknown
  /** Hears how each reading went, to say it and to show what has grown. */
  polled?(news: PollNews<State>): unknown
}

/** For so long the service keeps what happened. */
export const HISTORY_MS = 86_400_000
const LIMIT_MS = 8_000
/** A feed that brings nothing for so long is asked where it stands. */
const QUIET_MS = 60_000
/** For so long a feed must have lost its history, before that is no passing fault. */
const CERTAIN_MS = 30_000

/** For so long a gift that could not be saved is tried again. */
const RETRIED_MS = 600_000
const MOST_UNSAVED = 900

interface ArrivedGift {
  scope: AccountScope
  receipt: KeyedGiftReceipt
  /** That of the feature's switch when it came. */
  revision: string
  at: number
}

/** Where the service says that its feed stands now. */
export async function feedPosition(
  core: Pick<Core, 'api'>,
  consumer?: SupportConsumer,
  noFeed = 'The service has no such feed.',
): Promise<number> {
  const asked = { initialize: true, asyncRefresh: true, ...(consumer && { consumer }) } as const
  const answer = await core.api('support-events', asked, { limit: LIMIT_MS })
  if (consumer !== answer.consumer || !isPosition(answer.cursor)) throw new Error(noFeed)
  return answer.cursor
}

/** What the feed has after this position. */
export async function feedPage(
  core: Pick<Core, 'api' | 'settings'>,
  after: number,
  consumer?: SupportConsumer,
): Promise<SupportBatch> {
  const asked = { after, asyncRefresh: true, ...(consumer && { consumer }) } as const
  const page = answered(await core.api('support-events', asked, { limit: LIMIT_MS }), 'cursor')
  if (consumer !== page.consumer) throw new Error('The service answered another counter.')
  return core.settings.saved?.tiktokSource === 'direct' ? withoutTikTok(page) : page
}

/** Reads the feed for one counter. */
export class CounterReader<State extends object> {
  readonly #core: Core
  readonly #modules: Pick<WidgetModules, 'list'>
  readonly #counter: SupportCounter<State>
  #busy = false
  /** Since when new support doesn't reach the counter. */
  #lateSince: number | undefined
  /** When it was last certain that the feed hasn't begun anew. */
  #soundAt = Number.NEGATIVE_INFINITY
  /** Gifts that could not be saved when they came. */
  #unsaved: ArrivedGift[] = []
  /** The positions that it has reached of late, and when. */
  #reached: { cursor: number; at: number }[] = []
  #behind: { counted: number; cursor: number; since: number } | undefined

  constructor(core: Core, modules: Pick<WidgetModules, 'list'>, counter: SupportCounter<State>) {
    this.#core = core
    this.#modules = modules
    this.#counter = counter
  }

  /** For how long new support hasn't reached the counter, in milliseconds. */
  get lateFor(): number {
    return this.#lateSince === undefined ? 0 : steadyNow() - this.#lateSince
  }

  async poll(): Promise<void> {
    const { account, quit, settings } = this.#core
    const scope = account.scope()
    // A list that has not arrived yet doesn't say that the feature is off.
    const unknown = !this.#module
    if (this.#busy || quit.quitting || !scope.creatorId || !settings.token() || unknown) return
    this.#busy = true
    try {
      for (const gift of this.#unsaved.splice(0)) await this.#count(gift)
      await this.#counter.before?.(scope)
      scope.check()
      const news = await this.#read(scope)
      this.#lateSince = undefined
      if (news) await this.#tell({ creatorId: scope.creatorId, ...news })
    } catch (error) {
      const isLate = account.creatorId === scope.creatorId && !this.#rests(scope.creatorId)
      this.#lateSince = isLate ? (this.#lateSince ?? steadyNow()) : undefined
      if (isLate) {
        await this.#tell({ creatorId: scope.creatorId, kind: 'failed', error })
      }
    } finally {
      this.#busy = false
    }
  }

  /** The creator paused it, perhaps while the service was being asked: nothing fails, and nothing is tried again. */
  #rests(creatorId: string): boolean {
    const { record, position } = this.#counter
    const state = record.held(creatorId)
    return state !== undefined && position(state) === undefined
  }

  async #tell(news: PollNews<State>): Promise<void> {
    try {
      await this.#counter.polled?.(news)
    } catch (error) {
      console.error('What support changed could not be told.', error)
    }
  }

  /** Counts a gift from TikTok, judged by the moment in which it came. */
  async takeGift(creatorId: string, receipt: KeyedGiftReceipt): Promise<void> {
    const scope = this.#core.account.scope()
    const module = this.#module
    if (!module?.enabled || creatorId !== scope.creatorId || this.#core.quit.quitting) return
    const at = steadyNow()
    const ahead = at - Date.now()
    const { createdAt, observedAt } = receipt
    const steady = { ...receipt, createdAt: createdAt + ahead, observedAt: observedAt + ahead }
    await this.#count({ scope, receipt: steady, revision: module.revision, at })
  }

  async #count(gift: ArrivedGift): Promise<void> {
    const { record, takeGift, giftTaken } = this.#counter
    const { scope, receipt, revision, at } = gift
    const { creatorId } = scope
    if (!takeGift || !scope.current() || steadyNow() - at > RETRIED_MS) return
    let before: State | undefined
    try {
      const after = await record.change((state) => {
        before = state
        return this.#module?.revision === revision ? takeGift(state, receipt, at) : state
      }, scope)
      if (before) await giftTaken?.({ creatorId, receipt, at, before, after })
    } catch (error) {
      if (!scope.current()) return
      this.#unsaved = [...this.#unsaved, gift].slice(-MOST_UNSAVED)
      await giftTaken?.({ creatorId, error })
    }
  }

  get #module() {
    return this.#modules.list.find(({ id }) => id === this.#counter.module)
  }

  async #read(scope: AccountScope) {
    const { consumer, mostPages, record, position, count, continueFrom, stop } = this.#counter
    const before = await record.get(scope.creatorId)
    scope.check()
    const start = position(before)
    const module = this.#module
    if (!start || !module) return undefined
    const { serviceClock } = this.#core

    /** Changes a state that still counts from there, while its feature is still switched on. */
    const change = (counted: number, edit: (state: State, now: number) => State | Promise<State>) => {
      const same = (state: State) => position(state)?.cursor === counted && this.#module?.revision === module.revision
      return record.change((state) => (same(state) ? edit(state, steadyNow()) : state), scope, scope.check)
    }
    const stopped = async (reason: StopReason) => {
      const after = await change(start.cursor, (state, now) => stop(state, now, reason))
      return { kind: 'stopped', reason, before, after } as const
    }
    const restarted = async (cursor: number) => {
      const after = await change(start.cursor, (state, now) => continueFrom(state, cursor, now, module.revision))
      return { kind: 'restarted', before, after } as const
    }

    if (!module.enabled) return stopped('off')
    // Any answer tells the service's time. What an earlier run saved isn't judged by a clock that may be wrong.
    if (!serviceClock.told) await feedPosition(this.#core, consumer)
    if (serviceClock.now() - start.lastFeedAt >= HISTORY_MS) return stopped('history')
    if (start.revision !== undefined && start.revision !== module.revision) {
      const stands = await feedPosition(this.#core, consumer)
      const mayBeCopy = serviceClock.now() - start.lastFeedAt < OLDEST_COPY_MS
      return restarted(mayBeCopy ? Math.max(start.cursor, stands) : stands)
    }

    let after = before
    let counted = start.cursor
    for (let pages = 0; pages < mostPages; pages += 1) {
      const page = await feedPage(this.#core, counted, consumer)
      scope.check()
      const anew = pages === 0 ? await this.#beganAnew(start, page.cursor) : undefined
      if (anew !== undefined) return restarted(anew)
      after = await change(counted, (state, now) => count(state, page, now))
      const reached = position(after)?.cursor
      if (reached === undefined || reached === counted || reached !== page.cursor || page.hasMore !== true) break
      counted = reached
    }
    return { kind: 'counted', before, after } as const
  }

  /**
   * A service that lost its history counts from zero again, and would bring nothing until its numbers have caught up.
   * Answers from where to go on once that is certain: the position at which it was first seen.
   */
  async #beganAnew({ cursor: counted, lastFeedAt }: FeedPosition, cursor: unknown): Promise<number | undefined> {
    const now = steadyNow()
    const everyCopyKnows = this.#noteReached(counted, now, now - (this.#core.serviceClock.now() - lastFeedAt))
    const isAhead = isPosition(cursor) && cursor > counted
    const isBehind = isPosition(cursor) && cursor < counted
    if (!isAhead && !isBehind && now - this.#soundAt < QUIET_MS) return undefined
    const position = isAhead ? cursor : await feedPosition(this.#core, this.#counter.consumer)
    if (position >= counted) {
      this.#soundAt = now
      this.#behind = undefined
      return undefined
    }
    const known = this.#behind
    if (known?.counted !== counted || position < known.cursor) this.#behind = { counted, cursor: position, since: now }
    const { cursor: first, since } = this.#behind!
    return now - since >= CERTAIN_MS && first < everyCopyKnows ? first : undefined
  }

  /** Answers the position that was reached so long ago that every copy of the service knows it; 0 without one. */
  #noteReached(cursor: number, now: number, at: number): number {
    const last = this.#reached.at(-1)
    if (last && cursor < last.cursor) this.#reached = []
    if (cursor !== last?.cursor) this.#reached.push({ cursor, at })
    const old = this.#reached.findLastIndex(({ at }) => now - at >= OLDEST_COPY_MS)
    if (old > 0) this.#reached.splice(0, old)
    return old < 0 ? 0 : this.#reached[0]!.cursor
  }
}
