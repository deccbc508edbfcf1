/*
 * Holds each creator's goals and ticker, adds support from the feed and direct TikTok gifts to
 * them, and carries out what the window asks. The sets lie in a CounterRecord and are changed
 * through its `change`; `counter` holds the callbacks with which the feed reads, counts and
 * reports. Whether a new stream goes on with the last one stays open until the service has told
 * its time, and #before tries again. A goal that has begun anew needs a position in the feed, and
 * no page is counted until it has one. `tell` compares the status with what was last shown, so
 * listeners hear only of news.
 */
import { ExplainedError, explanationOf } from '../../../base/core/explained-error.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { AccountScope, Core } from '../../../base/core/main/index.ts'
import { record, type UnknownRecord } from '../../../base/core/normalize.ts'
import { Starts } from '../../../base/core/starts.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { RECAP_RECONNECT_GAP_MS } from '../../../evening/stream-reports/recap-session.ts'
import type { StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import { type CounterStanding, counterStanding } from '../../support-feed/counter-standing.ts'
import { CounterRecord, type PollNews, type SupportCounter, type SupportFeed } from '../../support-feed/main/index.ts'
import type { SubValues } from '../../support-feed/support-value.ts'
import type { GoalSetStatus } from '../bridge.ts'
import {
  addToGoal,
  applyGoalBatch,
  applyPendingDirectGifts,
  awaitsPosition,
  countGoalsFrom,
  countsMoney,
  earnsGiveaways,
  goalPeriod,
  placeBoundaries,
  queueDirectGoalGift,
  resetGoal,
  rollGoals,
  stopGoals,
  withoutFutureMonths,
} from '../goal-counting.ts'
import { goalFromInput, tickerFromInput } from '../goal-form.ts'
import {
  type GoalSet,
  type GoalTimes,
  MOST_GOALS,
  MOST_TICKER_LINES,
  savedGoalSet,
  type TrackedGoal,
} from '../goal-set.ts'
import { type GoalStart, goalModule } from './goal-module.ts'

const accountChanged = 'Your account changed. Reopen your goals.'
const unreadable = 'Could not read saved goals. Existing files were left unchanged.'
const noFeed = 'Automatic goal counting needs the latest QIV service update. Your goals were kept.'

const health = {
  switched:
    'Counting stopped when Community goal was switched off. Select Start counting to go on; your goals are kept.',
  counting: 'Counting new support for your goals.',
  idle: 'Start counting to add new support to your goals. Totals only clear when a goal starts again or you reset it.',
  off: 'Community goal is disabled. Counting is paused; your goals are kept.',
  tooLong:
    'Goal counting was offline for more than a day, longer than supporter history is kept, so some support could not be counted. Your goals were kept; select Start counting to continue with new support.',
  values:
    'Your saved sub values could not be read, so new support was not counted yet. It will be counted once they can be read; your goals are kept.',
  delayed: 'Goal counting could not reach the QIV service. Your goals were kept; counting retries automatically.',
  waiting: 'Direct TikTok gifts are waiting to be counted. They are kept and retried automatically.',
  gift: 'Direct TikTok goal counting could not save a gift. Your goals are kept.',
} as const

/**
 * While a stream runs, sessionSeenAt is renewed only once it is at least this old, so readings in
 * quick succession leave it alone.
 */
const SEEN_MS = 60_000

export interface GoalSetServiceOptions {
  modules: Pick<WidgetModules, 'list'>
  feed: Pick<SupportFeed, 'position'>
  /** What support is worth to the creator. Throws while that can't be read. */
  values(creatorId: string): Promise<SubValues>
}

/** Each creator's further goals and the ticker: what they count, and what may change them. */
export class GoalSetService {
  readonly record: CounterRecord<GoalSet>
  readonly counter: SupportCounter<GoalSet>
  /** Hears of what changed without the window having asked. */
  readonly told = new Listeners<GoalSetStatus>()
  readonly #core: Core
  readonly #options: GoalSetServiceOptions
  readonly #starts = new Starts()
  /** What keeps new support from each creator's goals for now. */
  readonly #late = new Map<string, string>()
  /** Whose stream runs. */
  #streams = ''
  /** The id of its report. */
  #report = ''
  /** It isn't decided yet whether that is another stream. */
  #begins = false
  /**
   * The last status as `words` writes it. The creator's id is part of that text, so one field does
   * for all creators.
   */
  #shown = ''

  constructor(core: Core, options: GoalSetServiceOptions) {
    this.#core = core
    this.#options = options
    this.record = new CounterRecord(core, {
      file: 'goal-set.json',
      read: savedGoalSet,
      unreadable,
      creatorChanged: accountChanged,
    })
    this.counter = {
      consumer: 'goal-set',
      module: 'goal',
      mostPages: 3,
      record: this.record,
      // Without a position, as when the creator has stopped counting, there is nothing to read
      // from.
      position: ({ collecting, cursor, lastFeedAt, moduleRevision }) =>
        collecting ? { cursor, lastFeedAt, revision: moduleRevision } : undefined,
      count: async (set, page) =>
        // A goal has begun anew since the page was asked for: the next reading first asks from where it counts.
        awaitsPosition(set) ? set : applyGoalBatch(set, page, this.#time, await this.#values(set)),
      takeGift: (set, receipt, now) => {
        const rolled = this.#rolled(set)
        // If the queue leaves the set as it was, the set that came in is returned, even where a
        // month has just ended; #before begins that month anew.
        const queued = queueDirectGoalGift(rolled, receipt, now, this.#times(rolled))
        return queued === rolled ? set : this.#withGifts(queued)
      },
      continueFrom: (set, cursor, _now, revision) => countGoalsFrom(set, cursor, this.#time, revision),
      stop: (set, _now, reason) => stopGoals(set, reason),
      before: (scope) => this.#before(scope),
      polled: (news) => this.#polled(news),
      // The reason noted here lasts until the next reading, where #polled replaces or clears it.
      giftTaken: (news) => {
        if ('error' in news) this.#late.set(news.creatorId, health.gift)
        return this.tell(news.creatorId)
      },
    }
  }

  /** Whether support is missing in the goals of the creator in force, as far as is known. */
  isLate({ collecting }: GoalSet): boolean {
    return collecting && this.#late.has(this.#core.account.creatorId)
  }

  async status(creatorId: unknown): Promise<GoalSetStatus> {
    const scope = this.#core.account.scopeOf(creatorId, accountChanged)
    const state = await this.record.snapshot(scope.creatorId)
    // The account may have changed while the set was read; its goals must not be shown to another.
    scope.check()
    return this.#status(scope.creatorId, state)
  }

  async control(creatorId: unknown, input: unknown): Promise<GoalSetStatus> {
    const asked = record(input)
    const scope = this.#core.account.scopeOf(creatorId, accountChanged)
    // Takes effect at once, not when its turn comes: a start that still waits for the feed is
    // given up in #feedNow.
    if (asked.action === 'stop') this.#starts.stop()
    // Asked before its turn: a service that hangs holds up no other press.
    const start = asked.action === 'start' ? await this.#feedNow(scope) : undefined
    // Rolled first, so that an amount added on the first of a month goes to the new month's count,
    // not to the old one that is about to be cleared.
    const change = (set: GoalSet) => this.#changed(this.#rolled(set), asked, start)
    const state = await this.record.change(change, scope, scope.check)
    if (asked.action === 'start' || asked.action === 'stop') this.#late.delete(scope.creatorId)
    // Not awaited, as the change is already saved. If the feed can't be reached, #before asks
    // again.
    void this.#placeBoundaries(scope.creatorId).catch(() => {})
    const status = this.#status(scope.creatorId, state)
    // The window gets this status as its answer, so `tell` needn't send it once more.
    this.#shown = words(status)
    return status
  }

  /** A stream has its report, however it was started. One that broke off and soon starts again goes on in both. */
  async streamStarted({ id, creatorId }: Pick<StreamRecap, 'id' | 'creatorId'>): Promise<void> {
    // The window was only loaded anew.
    if (!creatorId || (this.#streams === creatorId && this.#report === id)) return
    this.#streams = creatorId
    this.#report = id
    this.#begins = true
    await this.#beginStream(creatorId)
    void this.#placeBoundaries(creatorId).catch(() => {})
    await this.tell(creatorId)
  }

  /** Waits until the service has told its time: by a clock that is hours off, every crash would be another stream. */
  async #beginStream(creatorId: string): Promise<void> {
    // Leaves #begins set while the time is unknown, so the next call from #before can decide.
    if (!this.#begins || this.#streams !== creatorId || !this.#core.serviceClock.told) return
    await this.record.change(
      (set) => {
        const now = this.#time
        // A set that has no sessionSeenAt counts from 0, which is far beyond the gap, and so
        // begins another stream. The difference is taken either way, so a moment that lies far
        // ahead doesn't join the streams either.
        const goesOn = set.session !== '' && Math.abs(now - (set.sessionSeenAt ?? 0)) <= RECAP_RECONNECT_GAP_MS
        const session = goesOn ? set.session : crypto.randomUUID()
        return { ...rollGoals(set, { ...this.#times(set), session }), sessionSeenAt: now }
      },
      { creatorId },
    )
    // Only after the change was saved: if that fails, the stream stays undecided and is tried
    // again.
    this.#begins = false
  }

  async streamEnded(creatorId: string): Promise<void> {
    // A stream that was still undecided leaves sessionSeenAt alone. Otherwise the older session
    // would look recent, and the next stream would go on with it.
    const ran = this.#streams === creatorId && !this.#begins
    this.#streams = ''
    if (ran) await this.record.change((set) => ({ ...set, sessionSeenAt: this.#time }), { creatorId })
  }

  /** Shows the window what holds now, where that is anything new. */
  async tell(creatorId: string): Promise<void> {
    const state = await this.record.snapshot(creatorId).catch(() => undefined)
    if (!state) return
    const status = this.#status(creatorId, state)
    const next = words(status)
    if (next !== this.#shown) void this.told.tell(status)
    this.#shown = next
  }

  /** The service's, for whatever another run of the app compares. */
  get #time(): number {
    return this.#core.serviceClock.now()
  }

  #times({ session }: GoalSet): GoalTimes {
    return { session, period: goalPeriod(this.#time) }
  }

  /** Begins anew what belongs to a month that is over, once the service has told its time. */
  #rolled(set: GoalSet): GoalSet {
    // Until then only the computer's clock could name the month, and a wrong one would clear
    // monthly goals.
    if (!this.#core.serviceClock.told) return set
    return rollGoals(withoutFutureMonths(set, this.#time), this.#times(set))
  }

  async #before({ creatorId }: AccountScope): Promise<void> {
    await this.#beginStream(creatorId)
    await this.record.change(
      (set) => {
        const now = this.#time
        const rolled = this.#rolled(set)
        // Only a stream that was decided on may renew the moment, for the same reason as in
        // streamEnded.
        const runs = this.#streams === creatorId && !this.#begins
        const noted = runs && Math.abs(now - (rolled.sessionSeenAt ?? 0)) >= SEEN_MS
        return this.#withGifts(noted ? { ...rolled, sessionSeenAt: now } : rolled)
      },
      { creatorId },
    )
    await this.#placeBoundaries(creatorId)
  }

  /** Asks where the feed stands, and lets the goals that had begun anew by then count what comes from there on. */
  async #placeBoundaries(creatorId: string): Promise<void> {
    const asked = this.record.held(creatorId)
    if (!asked || !awaitsPosition(asked)) return
    const position = await this.#options.feed.position('goal-set', noFeed)
    // The set may have changed while the feed answered, so `asked` goes along: a goal that began
    // anew after the question must not get a position from before it.
    await this.record.change((set) => placeBoundaries(set, position, asked), { creatorId })
  }

  /** What support is worth. Only goals for money need to know it. */
  async #values(set: GoalSet): Promise<SubValues | undefined> {
    try {
      return await this.#options.values(this.#core.account.creatorId)
    } catch {
      // Without the values, money would be counted wrongly, so the page isn't counted and #polled
      // shows this explanation. Other goals go on without them.
      if (countsMoney(set)) throw new ExplainedError(health.values)
      return undefined
    }
  }

  /** Counts the gifts that wait, as soon as it is known what they are worth. */
  async #withGifts(set: GoalSet): Promise<GoalSet> {
    // While the switch is off, the gifts stay in directPending.
    if (set.directPending.length === 0 || !goalModule(this.#options.modules)?.enabled) return set
    try {
      return applyPendingDirectGifts(set, steadyNow(), await this.#values(set))
    } catch {
      // The gifts are kept as they were and tried again at a later call; meanwhile #polled reports
      // that they wait.
      return set
    }
  }

  #changed(set: GoalSet, asked: UnknownRecord, start: GoalStart | undefined): GoalSet {
    const goal = set.goals.find(({ id }) => id === asked.id)
    const withGoal = (edit: (goal: TrackedGoal) => TrackedGoal) => {
      if (!goal) throw new Error('That goal was removed. Your other goals were kept.')
      return { ...set, goals: set.goals.map((each) => (each === goal ? edit(each) : each)) }
    }
    switch (asked.action) {
      case 'save-goal':
        return this.#withSaved(set, record(asked.goal))
      case 'delete-goal': {
        // The goal's lines go with it, since a ticker line without its goal would make the saved
        // set invalid. Deleting a goal that is already gone changes nothing and is no error.
        const lines = set.ticker.lines.filter((line) => line.kind === 'text' || line.goalId !== asked.id)
        const goals = set.goals.filter((each) => each !== goal)
        return { ...set, goals, ticker: { ...set.ticker, lines } }
      }
      case 'add':
        return withGoal((each) => addToGoal(each, Number(asked.amount)))
      case 'reset-goal':
        return resetGoal(set, String(asked.id), steadyNow())
      case 'giveaway-given':
        return withGoal((each) => {
          if (!earnsGiveaways(each)) throw new Error(`${each.label} no longer earns giveaways. Its count was kept.`)
          // Never more than were earned, which savedGoalSet insists on: with 2 completions and 1
          // given, one press makes it 2, and another leaves it at 2.
          return { ...each, given: Math.min(each.completions, (each.given ?? 0) + 1) }
        })
      case 'ticker':
        return { ...set, ticker: tickerFromInput(asked.ticker, set) }
      case 'stop':
        return stopGoals(set)
      case 'start':
        // control has fetched the position for every "start", so it is there.
        return this.#begun(set, start!)
      default:
        throw new Error('That change was not saved.')
    }
  }

  #withSaved(set: GoalSet, input: UnknownRecord): GoalSet {
    const { period } = this.#times(set)
    const edited = set.goals.find(({ id }) => id === input.id)
    const goal = goalFromInput(input, edited, period)
    if (edited) return { ...set, goals: set.goals.map((each) => (each === edited ? goal : each)) }
    // An id that no longer fits any goal means it was deleted in the meantime; saving must not
    // bring it back.
    if (input.id) throw new Error('That goal was removed. Your other goals were kept.')
    if (set.goals.length >= MOST_GOALS) throw new Error(`You can show up to ${MOST_GOALS} goals.`)
    // Counts from where the set has read to, so support that was already read adds nothing to the
    // new goal.
    return { ...set, goals: [...set.goals, { ...goal, since: set.cursor }] }
  }

  async #feedNow(scope: AccountScope): Promise<GoalStart> {
    const { modules, feed } = this.#options
    const { enabled, revision } = goalModule(modules) ?? {}
    if (!enabled || revision === undefined) throw new Error('Enable Community goal in Feature Library before counting.')
    // Taken before the wait, so that a stop during it is noticed afterwards.
    const { signal } = this.#starts
    const position = await feed.position('goal-set', noFeed)
    scope.check()
    signal.throwIfAborted()
    return { position, revision }
  }

  #begun(set: GoalSet, { position, revision }: GoalStart): GoalSet {
    const after = goalModule(this.#options.modules)
    // The switch may have been turned while the start waited for the feed or for its turn. The
    // position belongs to the revision it was asked under, so an enabled switch alone isn't
    // enough.
    if (!after?.enabled || after.revision !== revision) {
      throw new Error('Community goal was turned off or on while starting.')
    }
    return { ...countGoalsFrom(set, position, this.#time, revision), directStartedAt: steadyNow() }
  }

  #status(creatorId: string, state: GoalSet): GoalSetStatus {
    const moduleEnabled = goalModule(this.#options.modules)?.enabled === true
    const late = this.#late.get(creatorId)
    const standing = counterStanding(state, moduleEnabled, late !== undefined)
    const sentences: Record<CounterStanding, string> = {
      counting: health.counting,
      delayed: late ?? '',
      paused: health.idle,
      stopped: state.stoppedFor === 'history' ? health.tooLong : health.switched,
      off: health.off,
    }
    return {
      creatorId,
      state,
      moduleEnabled,
      maxGoals: MOST_GOALS,
      maxTickerLines: MOST_TICKER_LINES,
      standing,
      health: sentences[standing],
    }
  }

  #polled(news: PollNews<GoalSet>): Promise<void> {
    const { creatorId } = news
    if (news.kind === 'failed') {
      // Uses the error's own explanation, such as that of unreadable values, and else the general
      // one.
      this.#late.set(creatorId, explanationOf(news.error, health.delayed))
    } else if (this.record.held(creatorId)?.directPending.length) this.#late.set(creatorId, health.waiting)
    else this.#late.delete(creatorId)
    return this.tell(creatorId)
  }
}

/** What the creator reads of a status: every answer of the feed moves its position, and says nothing new. */
function words(status: GoalSetStatus): string {
  // The fields left out, such as waiting gifts, reach the creator through `health` and `standing`,
  // which stay in the text.
  const { goals, ticker, collecting } = status.state
  return JSON.stringify({ ...status, state: { goals, ticker, collecting } })
}
