import { randomUUID } from 'node:crypto'
import { explanationOf } from '../../../base/core/explained-error.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { AccountScope, Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { Starts } from '../../../base/core/starts.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { ModulesChange, WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { nativeGiftCaptureMessage } from '../../../chat/tiktok/gift-receipts.ts'
import type { GiftReceiptCapture } from '../../../chat/tiktok/observations.ts'
import { CounterRecord, type GiftNews, type PollNews, type SupportCounter } from '../../support-feed/main/index.ts'
import type { SupportBatch } from '../../support-feed/support-page.ts'
import { validateSubValuesInput } from '../../support-feed/support-value.ts'
import type { GoalNews, SubathonControl, SubathonSnapshot } from '../bridge.ts'
import { requireSubathonEnabled, suspendSubathon } from '../subathon-lifecycle.ts'
import {
  applyDirectTimerReceipt,
  applySupportBatch,
  atThisMoment,
  directTimerReceiptStatus,
  type SubathonState,
  savedTimer,
  timerAction,
  timerActions,
} from '../subathon-timer.ts'
import { SUBATHON_PAGE, type TimerDisplay, timerDisplay } from '../timer-display.ts'
import { MissedSupport } from './missed-support.ts'
import { type GiftOutcome, giftHealth, health } from './subathon-health.ts'

/** What the subscription goal does with subs and values that the timer took. */
export type GoalHandOver = (control: SubathonControl, operationId: string) => Promise<GoalNews>

export interface SubathonServiceOptions {
  modules: Pick<WidgetModules, 'list' | 'moduleEnabledLocal'>
  /** Where the feed stands now. */
  position(): Promise<number>
  /** What the feed has after a position. */
  page(after: number): Promise<SupportBatch>
}

const accountChanged = 'Your account changed. Open subathon controls again.'
const unreadable =
  'Your saved subathon timer could not be read, and was left unchanged. Restart QIV Tavrin; if that doesn’t help, ask for support.'
const noBaseline =
  'Could not prepare supporter-event collection. Check service availability before starting or recovering the timer.'
const MOST_OUTCOMES = 20
/** How exactly a quiet feed's last answer is remembered. */
const SEEN_MS = 60_000
/** A process that stood still for longer was asleep, with the computer. */
const ASLEEP_MS = 120_000

/** Each creator's subathon timer: what it counts, and what may change it. */
export class SubathonService {
  readonly record: CounterRecord<SubathonState>
  readonly counter: SupportCounter<SubathonState>
  /** Set by the subscription goal. */
  goal: GoalHandOver | undefined
  /** Hears whatever the window shows of the timer. */
  readonly told = new Listeners<{ creatorId: string; state: SubathonState }>()
  readonly #core: Core
  readonly #options: SubathonServiceOptions
  readonly #health = new Map<string, string>()
  readonly #missed: MissedSupport
  readonly #starts = new Starts()
  #outcomes: GiftOutcome[] = []
  #awakeAt = steadyNow()
  /** When the computer fell asleep, until the timer is paused for it. */
  #asleepSince: number | undefined

  constructor(core: Core, options: SubathonServiceOptions) {
    this.#core = core
    this.#options = options
    this.#missed = new MissedSupport(options.page, () => this.#tell())
    this.record = new CounterRecord(core, {
      file: 'subathon.json',
      read: savedTimer,
      unreadable,
      creatorChanged: accountChanged,
    })
    this.counter = {
      module: 'subathon',
      mostPages: 4,
      record: this.record,
      position: ({ mode, recoveryRequired, cursor, heardAt = 0 }) =>
        mode === 'stopped' || recoveryRequired ? undefined : { cursor, lastFeedAt: heardAt },
      count: (state, page, now) => {
        // A timer can stay paused for days, and each answer that says nothing would be saved.
        const quiet = state.mode === 'paused' && page.cursor === state.cursor && now - state.lastFeedAt < SEEN_MS
        // An answer can arrive that was asked for before the computer slept.
        return quiet ? state : this.#heard(applySupportBatch(this.#awake(state, now), page, now))
      },
      continueFrom: (state, cursor, now) => this.#heard({ ...atThisMoment(state, now), cursor, lastFeedAt: now }),
      stop: (state, now, reason) => suspendSubathon(state, now, reason === 'off' ? this.#switchedAt() : now),
      takeGift: (state, receipt, now) => applyDirectTimerReceipt(this.#awake(state, now), receipt, now),
      before: async ({ creatorId }) => {
        await this.noticeSleep()
        const state = this.record.held(creatorId)
        // Nothing depends on it, and nobody waits for it.
        if (state && this.enabled) void this.#missed.look(creatorId, state).catch(() => {})
      },
      polled: (news) => this.#polled(news),
      giftTaken: (news) => this.#giftTaken(news),
    }
  }

  #heard(state: SubathonState): SubathonState {
    return { ...state, heardAt: this.#core.serviceClock.now() }
  }

  get enabled(): boolean {
    return this.#options.modules.moduleEnabledLocal('subathon')
  }

  get #module(): WidgetModulePreference | undefined {
    return this.#options.modules.list.find(({ id }) => id === 'subathon')
  }

  /** What the stream's pages show, from the first moment after a start: they would take the timer down without it. */
  async display(): Promise<TimerDisplay | undefined> {
    const state = await this.record.shown()
    return state && timerDisplay(this.#awake(state, steadyNow()), this.enabled)
  }

  async status(creatorId: unknown): Promise<SubathonSnapshot> {
    const scope = this.#core.account.scopeOf(creatorId, accountChanged)
    await this.noticeSleep()
    const state = await this.record.snapshot(scope.creatorId)
    scope.check()
    return this.snapshot(scope.creatorId, state)
  }

  snapshot(creatorId: string, state: SubathonState): SubathonSnapshot {
    const usual = { stopped: health.idle, running: health.connected, paused: health.connected }[state.mode]
    const standing = this.#health.get(creatorId) ?? (state.recoveryRequired ? health.recovery : usual)
    // Whoever isn't on TikTok wonders what that is about.
    const onTikTok = Boolean(this.#core.settings.saved?.tiktokDirectHandle)
    const gifts = onTikTok ? `Direct TikTok: ${giftHealth(state, this.#outcomes, steadyNow())} ` : ''
    return {
      creatorId,
      state,
      display: timerDisplay(state, this.enabled),
      missedMs: this.#missed.milliseconds(creatorId, state),
      tiktokSource: 'direct',
      moduleEnabled: this.enabled,
      widgetUrl: this.#core.overlayOrigin + SUBATHON_PAGE,
      sharedUrl: `${this.#core.overlayOrigin}/browser/alerts-giveaways`,
      health: gifts + standing,
    }
  }

  async control(input: unknown): Promise<SubathonSnapshot> {
    if (this.#core.quit.quitting) throw new Error('Tavrin is closing. The saved timer is being kept paused.')
    const { creatorId, settings: asked, ...fields } = record(input)
    const scope = this.#core.account.scopeOf(creatorId, accountChanged)
    const action = timerActions.find((known) => known === fields.action)
    if (!action) throw new Error('Choose a valid timer action.')
    const { values, ...others } = record(asked)
    const checked = action === 'settings' && values !== undefined ? validateSubValuesInput(values) : undefined
    const settings = { ...others, values: checked }
    const revision = this.#module?.revision
    requireSubathonEnabled(this.enabled, action)
    if (action === 'pause' || action === 'reset') this.#starts.stop()
    await this.noticeSleep()
    const { signal } = this.#starts
    const before = await this.record.get(scope.creatorId)
    scope.check()
    const fresh = action === 'start' || (action === 'resume' && before.recoveryRequired)
    const [position, missedMs] = fresh
      ? await Promise.all([this.#baseline(scope), this.#missed.total(scope.creatorId, before)])
      : []
    const after = await this.record.change(
      (state) => {
        if (fresh) signal.throwIfAborted()
        requireSubathonEnabled(this.enabled, action)
        const adds = action === 'start' || action === 'resume' || action === 'adjust' || action === 'quick-add'
        if (adds && this.#module?.revision !== revision) {
          throw new Error('Subathon availability changed. Refresh before continuing.')
        }
        const input = { ...fields, settings, cursor: position }
        const changed = timerAction(this.#awake(state, steadyNow()), action, steadyNow(), input)
        return fresh ? this.#heard(changed) : changed
      },
      scope,
      scope.check,
    )
    if (fresh) this.#health.delete(scope.creatorId)
    const control = { ...fields, creatorId: scope.creatorId, action, settings } as SubathonControl
    const forGoal = action === 'quick-add' || checked !== undefined
    const news = forGoal ? await this.goal?.(control, randomUUID()) : undefined
    return { ...this.snapshot(scope.creatorId, after), ...(action === 'resume' && missedMs && { missedMs }), ...news }
  }

  /** The stream is over. The timer keeps its time, and a failure to save that is the caller's to tell. */
  async pauseForStreamEnd(creatorId: string, session?: number): Promise<void> {
    const now = steadyNow()
    await this.#suspend(creatorId, (state) =>
      session === undefined || session === state.session ? suspendSubathon(state, now) : state,
    )
    if (this.record.held(creatorId)?.recoveryRequired) this.#say(creatorId, health.streamEnded)
  }

  /** The creator signs out, or makes room for another. Nobody would see their time run out. */
  async pauseForLeaving(creatorId: string): Promise<void> {
    if (!creatorId) return
    const now = steadyNow()
    await this.#suspend(creatorId, (state) => suspendSubathon(state, now))
    this.#health.delete(creatorId)
  }

  /** The feature is about to be switched off, or was off for a moment. */
  async pauseForModule({ creatorId, from, to }: ModulesChange): Promise<void> {
    const before = from.find(({ id }) => id === 'subathon')
    const after = to.find(({ id }) => id === 'subathon')
    if (!after || (after.enabled && (!before || before.revision === after.revision))) return
    const now = steadyNow()
    await this.#suspend(creatorId, (state) => suspendSubathon(state, now, this.#steady(after.changedAt)))
    if (this.record.held(creatorId)?.recoveryRequired) this.#say(creatorId, health.recovery)
  }

  /** Runs every few seconds: only a computer that sleeps keeps it from that. */
  async noticeSleep(): Promise<void> {
    this.#look(steadyNow())
    if (this.#asleepSince === undefined) return
    if (this.record.held()?.mode === 'running') {
      const { creatorId } = this.#core.account
      await this.#suspend(creatorId, (state) => state)
      this.#say(creatorId, health.asleep)
    }
    this.#asleepSince = undefined
  }

  #look(now: number): void {
    if (now - this.#awakeAt >= ASLEEP_MS) this.#asleepSince ??= this.#awakeAt
    this.#awakeAt = now
  }

  /** Whoever slept has no stream: the timer keeps the time that it had when the computer fell asleep. */
  #awake(state: SubathonState, now: number): SubathonState {
    this.#look(now)
    const since = this.#asleepSince
    return since === undefined || state.mode !== 'running' ? state : suspendSubathon(state, now, since)
  }

  /** The page of the creator's TikTok LIVE showed a gift. */
  noteCapture({ state, reason }: GiftReceiptCapture): void {
    const message = nativeGiftCaptureMessage(state, reason)
    if (message) this.#note({ kind: 'capture', message, urgent: state !== 'captured' })
  }

  /** The page that showed them is gone, or was opened anew. */
  forgetCaptures(): void {
    this.#outcomes = this.#outcomes.filter(({ kind }) => kind !== 'capture')
    this.#tell()
  }

  /** A pause holds even where it can't be saved, and is written with the next change. */
  async #suspend(creatorId: string, pause: (state: SubathonState) => SubathonState): Promise<void> {
    let paused: SubathonState | undefined
    this.#starts.stop()
    try {
      await this.record.change((state) => (paused = pause(this.#awake(state, steadyNow()))), { creatorId })
    } catch (error) {
      if (paused && creatorId === this.#core.account.creatorId) this.record.hold(creatorId, paused)
      throw error
    }
  }

  async #baseline(scope: AccountScope): Promise<number> {
    const position = await this.#options.position().catch(() => undefined)
    scope.check()
    if (position === undefined) throw new Error(noBaseline)
    return position
  }

  /** When the feature was switched, as the service said. */
  #switchedAt(): number {
    return this.#steady(this.#module?.changedAt)
  }

  #steady(moment: string | null | undefined): number {
    return this.#core.serviceClock.here(Date.parse(moment ?? '')) + steadyNow() - Date.now()
  }

  async #polled(news: PollNews<SubathonState>): Promise<void> {
    const { creatorId, kind } = news
    if (kind === 'counted') this.#say(creatorId, health.connected)
    if (kind === 'restarted') this.#say(creatorId, health.restarted)
    if (kind === 'stopped') this.#say(creatorId, news.reason === 'off' ? health.recovery : health.tooLong)
    if (news.kind !== 'failed') return
    this.#say(creatorId, explanationOf(news.error, health.delayed))
    // Without the feed nothing else saves how much time is left.
    await this.record.change((state) => atThisMoment(state, steadyNow()), { creatorId }).catch(() => {})
  }

  #giftTaken(news: GiftNews<SubathonState> | { creatorId: string; error: unknown }): void {
    if ('error' in news) {
      const message = 'Could not save the native gift receipt. Review missed gifts; saved timer time was not reset.'
      this.#note({ kind: 'count', message })
      return
    }
    const { before, receipt, after, at, creatorId } = news
    if (after === before) this.#missed.takeGift(creatorId, before, receipt, at)
    this.#note({ kind: 'count', message: directTimerReceiptStatus(before, receipt, after, at) })
  }

  #note(outcome: Omit<GiftOutcome, 'at' | 'session'>): void {
    const session = this.record.held()?.session ?? 0
    this.#outcomes = [...this.#outcomes, { ...outcome, session, at: steadyNow() }].slice(-MOST_OUTCOMES)
    this.#tell()
  }

  #say(creatorId: string, sentence: string): void {
    if (this.#health.get(creatorId) === sentence) return
    this.#health.set(creatorId, sentence)
    this.#tell()
  }

  #tell(): void {
    const state = this.record.held()
    if (state) void this.told.tell({ creatorId: this.#core.account.creatorId, state })
  }
}
