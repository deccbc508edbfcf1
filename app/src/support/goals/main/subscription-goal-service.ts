/*
 * Keeps one subscription goal per creator and changes it from three sides: the feed's polls and
 * gifts through the counter, the creator's presses through control(), and the subathon's timer
 * through addWithTimer(). Changes from control() and addWithTimer() run through record.change,
 * while the rules of the goal itself are plain functions that take a goal and return the next.
 * Beside the saved goal, two maps in memory hold the last press's sentence and the reason for a
 * delay; #status merges them with the goal into what the window shows. A start asks the feed for
 * its position first and is checked again when its turn comes.
 */
import { explanationOf } from '../../../base/core/explained-error.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { AccountScope, Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { Starts } from '../../../base/core/starts.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { type CounterStanding, counterStanding } from '../../support-feed/counter-standing.ts'
import { subsWords } from '../../support-feed/goal-repair.ts'
import { CounterRecord, type PollNews, type SupportCounter, type SupportFeed } from '../../support-feed/main/index.ts'
import type { SubscriptionGoalStatus } from '../bridge.ts'
import {
  applyDirectSubscriptionGift,
  applySubscriptionBatch,
  baselineSubscriptionGoal,
  configureGoalSubValues,
  configureSubscriptionEquivalents,
  configureSubscriptionGoal,
  correctSubscriptionTotal,
  goalProgress,
  invalidGoal,
  quickAddSubscriptionGoal,
  type SubscriptionGoal,
  savedSubscriptionGoal,
  stopSubscriptionGoal,
} from '../subscription-goal.ts'
import { completeSubscriptionMilestone, configureSubscriptionMilestones } from '../subscription-milestones.ts'
import { type GoalStart, goalModule } from './goal-module.ts'

const accountChanged = 'Your account changed. Reopen the subscription giveaway controls.'
const noFeed = 'The supporter-event service needs the subscription-goal update. Your total was kept.'

const health = {
  idle: 'Start counting to collect new subscriptions and enabled support equivalents. Saved totals only clear with Reset total.',
  collecting:
    'Collecting subscriptions and enabled support equivalents. Your saved total only clears with Reset total.',
  started:
    'Collecting new subscription events from connected platforms. Your saved total only clears with Reset total.',
  stopped: 'Counting is paused. Your total and target are kept.',
  switched: 'Counting stopped when Community goal was switched off. Start counting to go on; your total is kept.',
  off: 'Community goal is disabled. Counting is paused; your total is kept.',
  tooLong:
    'Counting was offline for more than a day, longer than supporter history is kept, so some support could not be counted. Your total was kept; start counting to continue with new support.',
  delayed: 'New support is delayed. Your total is kept; collection retries automatically.',
} as const

/**
 * Both states are handed over, so a listener can work out how much was added and what was reached
 * by it.
 */
export interface CountedSupport {
  creatorId: string
  before: SubscriptionGoal
  after: SubscriptionGoal
}

export interface SubscriptionGoalServiceOptions {
  modules: Pick<WidgetModules, 'list'>
  feed: Pick<SupportFeed, 'position'>
}

/** Each creator's subscription goal: what it counts, and what may change it. */
export class SubscriptionGoalService {
  readonly record: CounterRecord<SubscriptionGoal>
  readonly counter: SupportCounter<SubscriptionGoal>
  /** Hears of what changed without the window having asked. */
  readonly told = new Listeners<SubscriptionGoalStatus>()
  /** Hears of support that it counted by itself; what the creator enters is none. */
  readonly counted = new Listeners<CountedSupport>()
  readonly #core: Core
  readonly #options: SubscriptionGoalServiceOptions
  /**
   * One for the whole service, not one per creator: a stop ends whichever start is still waiting
   * for the feed.
   */
  readonly #starts = new Starts()
  /** What came of the creator's last press, until the goal grows by itself. */
  readonly #said = new Map<string, string>()
  /** New support doesn't reach these creators' goals for now. */
  readonly #late = new Map<string, string>()

  constructor(core: Core, options: SubscriptionGoalServiceOptions) {
    this.#core = core
    this.#options = options
    this.record = new CounterRecord(core, {
      file: 'subscription-goal.json',
      read: savedSubscriptionGoal,
      unreadable: invalidGoal,
      creatorChanged: accountChanged,
      journal: 'subscription-goal-receipts',
    })
    this.counter = {
      consumer: 'subscription-goal',
      module: 'goal',
      mostPages: 3,
      record: this.record,
      // A goal that doesn't collect has no position, which keeps it out of the counting.
      position: ({ collecting, cursor, lastFeedAt, moduleRevision }) =>
        collecting ? { cursor, lastFeedAt, revision: moduleRevision } : undefined,
      count: (goal, page) => applySubscriptionBatch(goal, page, core.serviceClock.now()),
      takeGift: applyDirectSubscriptionGift,
      // With the same module revision the goal goes on as it is. With another one, say '5' after
      // '3', it was switched in between and gets a new baseline at this cursor. Cursor and
      // lastFeedAt come after the spread, so they hold in both cases.
      continueFrom: (goal, cursor, now, revision) => ({
        ...(revision === goal.moduleRevision ? goal : baselineSubscriptionGoal(goal, cursor, now, revision)),
        cursor,
        lastFeedAt: core.serviceClock.now(),
      }),
      stop: (goal, _now, reason) => stopSubscriptionGoal(goal, reason),
      polled: (news) => this.#polled(news),
      // A gift that could not be taken changes nothing here, and isn't held as a delay; only
      // failed polls do that.
      giftTaken: (news) => ('error' in news ? undefined : this.#grown(news.creatorId, news.before, news.after)),
    }
  }

  /** Whether support is missing in the total of the creator in force, as far as is known. */
  isLate({ collecting }: SubscriptionGoal): boolean {
    // The goal carries no creator, so the delay is looked up for the account in force. A paused
    // goal is never late, even if its last poll failed.
    return collecting && this.#late.has(this.#core.account.creatorId)
  }

  async status(creatorId: unknown): Promise<SubscriptionGoalStatus> {
    const scope = this.#core.account.scopeOf(creatorId, accountChanged)
    const state = await this.record.snapshot(scope.creatorId)
    // The account can change while the file is read; without this second check the old account's
    // goal would be returned to the new one.
    scope.check()
    return this.#status(scope.creatorId, state)
  }

  async control(input: unknown): Promise<SubscriptionGoalStatus> {
    const asked = record(input)
    const scope = this.#core.account.scopeOf(asked.creatorId, accountChanged)
    // Done at once, ahead of the record's change. A start that was pressed earlier and still waits
    // for the feed would otherwise finish after this stop and set the goal counting again.
    if (asked.action === 'stop') this.#starts.stop()
    // Asked before its turn: a service that hangs holds up no other press.
    const start = asked.action === 'start' || asked.action === 'reset' ? await this.#feedNow(scope) : undefined
    // The checks in #changed run against the goal as it is at this turn, not as the window last
    // saw it. If one of them throws, the sentence of the earlier press stays too.
    const state = await this.record.change((goal) => this.#changed(goal, asked, start), scope, scope.check)
    const words: Record<string, string> = {
      start: health.started,
      reset: health.started,
      stop: health.stopped,
      'quick-add': `Added ${subsWords(Number(asked.total))} to the goal only. Automatic counting continues.`,
    }
    // Settings, milestones, corrections and the like have no sentence and leave the last one
    // standing.
    const said = words[String(asked.action)]
    if (said) this.#said.set(scope.creatorId, said)
    return this.#status(scope.creatorId, state)
  }

  /** Takes what the creator added to the subathon's timer. Answers whether the goal counts at all. */
  async addWithTimer(creatorId: string, subs: number, operationId: string): Promise<boolean> {
    const counts = ({ collecting, initialized }: SubscriptionGoal) =>
      collecting && initialized && goalModule(this.#options.modules)?.enabled === true
    // A goal that doesn't count is returned untouched, so the operation id isn't used up and the
    // same addition can still be made later.
    const state = await this.record.change(
      (goal) => (counts(goal) ? quickAddSubscriptionGoal(goal, subs, operationId) : goal),
      { creatorId },
    )
    // Judged on the saved state, so a repeated operation also answers true while the goal counts,
    // though it adds nothing the second time.
    return counts(state)
  }

  async saveValues(creatorId: string, values: unknown): Promise<void> {
    await this.record.change((goal) => configureGoalSubValues(goal, values), { creatorId })
  }

  /** Shows the window what holds now. */
  async tell(creatorId: string): Promise<void> {
    void this.told.tell(this.#status(creatorId, await this.record.snapshot(creatorId)))
  }

  #changed(goal: SubscriptionGoal, asked: Record<string, unknown>, start: GoalStart | undefined): SubscriptionGoal {
    const { action, expectedRevision } = asked
    switch (action) {
      case 'settings':
        return configureSubscriptionGoal(goal, asked, expectedRevision)
      case 'milestones':
        return configureSubscriptionMilestones(goal, asked, expectedRevision)
      case 'complete':
        return completeSubscriptionMilestone(goal, asked.id, expectedRevision)
      case 'correct':
        return correctSubscriptionTotal(goal, asked.total, expectedRevision, Date.now())
      case 'equivalents':
        return configureSubscriptionEquivalents(goal, asked.equivalentRules, expectedRevision)
      case 'stop':
        return stopSubscriptionGoal(goal)
      case 'start':
      case 'reset':
        // The start is present here because control() fetches it for exactly these two actions.
        return this.#begun(goal, start!, action === 'reset')
      case 'quick-add':
        // A press fails with a reason where addWithTimer() merely answers false, since here the
        // creator asked for this goal itself.
        if (!goalModule(this.#options.modules)?.enabled) {
          throw new Error('Enable the community goal before adding subs to it.')
        }
        // The id makes a repeated press harmless: 3 subs sent twice under one id raise a total of
        // 5 to 8, not to 11.
        if (!asked.operationId) throw new Error('This repair is missing its identity. Close it and try again.')
        if (!goal.collecting) throw new Error('Start goal counting before adding subs.')
        return quickAddSubscriptionGoal(goal, asked.total, asked.operationId)
      default:
        throw new Error('Choose a valid giveaway banner action.')
    }
  }

  async #feedNow(scope: AccountScope): Promise<GoalStart> {
    const { modules, feed } = this.#options
    const { enabled, revision } = goalModule(modules) ?? {}
    if (!enabled || revision === undefined) {
      throw new Error(
        'Enable Community Goal in Feature Library before collecting subscriptions or resetting the live total.',
      )
    }
    // Taken before the wait, so that a stop pressed while the request is out is seen once the
    // answer is here.
    const { signal } = this.#starts
    const position = await feed.position('subscription-goal', noFeed)
    scope.check()
    signal.throwIfAborted()
    return { position, revision }
  }

  #begun(goal: SubscriptionGoal, { position, revision }: GoalStart, reset: boolean): SubscriptionGoal {
    // The module may have been switched while the feed was asked or the change waited for its
    // turn. Being enabled again isn't enough: another revision means that it was off in between,
    // and the position would take in support from that time.
    const now = goalModule(this.#options.modules)
    if (!now?.enabled || now.revision !== revision) {
      throw new Error('Community Goal availability changed. Refresh before continuing.')
    }
    // Start and reset share this baseline; the last argument alone tells them apart, and a start
    // keeps the saved total.
    const begun = baselineSubscriptionGoal(goal, position, steadyNow(), revision, reset)
    return { ...begun, lastFeedAt: this.#core.serviceClock.now(), tiktokReceivingSource: 'direct' }
  }

  #status(creatorId: string, state: SubscriptionGoal): SubscriptionGoalStatus {
    const moduleEnabled = goalModule(this.#options.modules)?.enabled === true
    const standing = counterStanding(state, moduleEnabled, this.#late.has(creatorId))
    const said = this.#said.get(creatorId)
    // The words of the last press show while the goal counts or is paused. A delay, a stop made by
    // the app or a disabled module matters more and hides them without deleting them.
    const sentences: Record<CounterStanding, string> = {
      counting: said ?? health.collecting,
      delayed: this.#late.get(creatorId) ?? '',
      paused: said ?? health.idle,
      stopped: state.stoppedFor === 'history' ? health.tooLong : health.switched,
      off: health.off,
    }
    return { creatorId, state, moduleEnabled, standing, health: sentences[standing] }
  }

  #polled(news: PollNews<SubscriptionGoal>): void {
    const { creatorId } = news
    const late = this.#late.get(creatorId)
    if (news.kind === 'failed') {
      const reason = explanationOf(news.error, health.delayed)
      this.#late.set(creatorId, reason)
      // Told once per reason: polls that keep failing for the same cause don't notify the window
      // again.
      if (reason !== late) void this.tell(creatorId).catch(() => {})
      return
    }
    // Cleared before #grown builds the status, which would otherwise still say that support is
    // delayed. The earlier reason goes along as a flag, so the window hears of the recovery even
    // if the total didn't move.
    this.#late.delete(creatorId)
    if (news.kind === 'stopped') this.#said.delete(creatorId)
    this.#grown(creatorId, news.before, news.after, late !== undefined)
  }

  #grown(creatorId: string, before: SubscriptionGoal, after: SubscriptionGoal, newStanding = false): void {
    const from = goalProgress(before)
    const grown = goalProgress(after) > from
    // A poll that brought nothing new stays silent. A changed revision is told even without
    // growth, since the window's copy is then out of date.
    if (!grown && !newStanding && before.revision === after.revision) return
    if (grown) {
      // Removed before the status is built below, so that it no longer says 'Added 3 subs' beside
      // progress that came by itself.
      this.#said.delete(creatorId)
      void this.counted.tell({ creatorId, before, after })
    }
    const status = this.#status(creatorId, after)
    // Growth from 5 to 6 is sent with from 5, so the receiver knows where the progress began;
    // other news comes without it.
    void this.told.tell(grown ? { ...status, automaticProgress: { from, at: Date.now() } } : status)
  }
}
