import { isRecord, list, listed, record, text } from '../../base/core/normalize.ts'
import { isPlatform } from '../../base/core/platforms.ts'
import { steadyNow } from '../../base/core/steady-time.ts'
import type { KeyedGiftReceipt } from '../../chat/tiktok/gift-receipts.ts'
import {
  type CountedGift,
  countGift,
  giftsOfEarlierRun,
  isGiftKey,
  isRecentGift,
} from '../support-feed/counted-gifts.ts'
import { countable } from '../support-feed/support-kinds.ts'
import {
  isPosition,
  newSupport,
  type Support,
  type SupportBatch,
  type SupportEvent,
} from '../support-feed/support-page.ts'
import { centsMilliseconds, platformSubCents, supportCents } from '../support-feed/support-value.ts'
import {
  LONGEST_TIMER,
  minutesInMs,
  type TimerOutput,
  type TimerSettings,
  timerOutput,
  timerSettings,
} from './timer-settings.ts'

export interface TimerAddition {
  /** The event's; below 0 for what came beside the feed. */
  id: number
  platform: string
  kind: string
  /** What really fitted under the maximum. */
  addedMs: number
}

/**
 * The subathon's timer. All of its times are those of `steadyNow`. Every function here makes a new state, or answers the
 * same one when nothing changes, and throws a sentence for the creator where it refuses.
 */
export interface SubathonState {
  version: 1
  /** Rises with every start and every reset. */
  session: number
  lastFeedAt: number
  /** The same by the service's time, for the next run. */
  heardAt?: number
  mode: 'stopped' | 'running' | 'paused'
  /** What was left at the last change. */
  remainingMs: number
  /** When a running timer is over; 0 for any other. */
  endAt: number
  /** The position in the feed up to which support was counted. */
  cursor: number
  /** The app paused it, and support since then isn't counted. It goes on from a new position. */
  recoveryRequired: boolean
  settings: TimerSettings
  output: TimerOutput
  /** The newest additions, oldest first. */
  history: TimerAddition[]
  /** Since when gifts from TikTok count. */
  directStartedAt?: number
  directReceipts?: CountedGift[]
}

export const timerActions = ['start', 'pause', 'resume', 'reset', 'adjust', 'settings', 'output', 'quick-add'] as const
export type TimerAction = (typeof timerActions)[number]

export interface TimerInput {
  cursor?: unknown
  minutes?: unknown
  subs?: unknown
  platform?: unknown
  settings?: unknown
  output?: unknown
}

export const NOT_STARTED = 'Start the subathon before adding subs.'

const LONGEST_HISTORY = 20
const MOST_SUBS = 1_000
const MOST_GIFTS = 10_000_000

export function newTimer(): SubathonState {
  const settings = timerSettings()
  return {
    version: 1,
    session: 0,
    lastFeedAt: 0,
    mode: 'stopped',
    remainingMs: minutesInMs(settings.initialMinutes),
    endAt: 0,
    cursor: 0,
    recoveryRequired: false,
    settings,
    output: { source: 'shared', visible: true },
    history: [],
  }
}

const noTimer = 'That would leave a timer that can’t be read again, so nothing was changed.'

function additionOf(value: unknown): TimerAddition | undefined {
  const { id, platform, kind, addedMs } = record(value)
  if (!Number.isSafeInteger(id) || !isPosition(addedMs)) return undefined
  return { id: id as number, platform: text(platform, 40), kind: text(kind, 40), addedMs }
}

function countedGiftOf(value: unknown): CountedGift | undefined {
  const { key, at } = record(value)
  return isGiftKey(key) && isPosition(at) ? { key, at } : undefined
}

/**
 * The timer as the last run of the app left it. One that ran has the time that was left at its last save: nothing is used
 * up while the app isn't there. The moments of that run are none of this one, whose clock may be another. Throws when this
 * is no timer.
 */
export function savedTimer(stored: unknown, now = steadyNow()): SubathonState {
  if (stored === undefined) return newTimer()
  if (!isRecord(stored) || stored.version !== 1 || !isPosition(stored.cursor) || !isPosition(stored.session)) {
    throw new Error(noTimer)
  }
  const { remainingMs } = stored
  if (typeof remainingMs !== 'number' || !(remainingMs >= 0)) throw new Error(noTimer)
  const mode = listed(stored.mode, ['stopped', 'running', 'paused'], 'stopped')
  const settings = timerSettings(stored.settings)
  const heardAt = [stored.heardAt, stored.lastFeedAt].find(isPosition)
  return {
    version: 1,
    session: stored.session,
    lastFeedAt: 0,
    ...(heardAt !== undefined && { heardAt }),
    mode: mode === 'running' ? 'paused' : mode,
    remainingMs: Math.min(Math.round(remainingMs), minutesInMs(settings.maximumMinutes)),
    endAt: 0,
    cursor: stored.cursor,
    recoveryRequired: stored.recoveryRequired === true || mode === 'running',
    settings,
    // Before there was a choice, the timer had a browser source of its own.
    output: timerOutput(stored.output ?? { source: 'separate' }),
    history: list(stored.history, LONGEST_HISTORY, additionOf),
    ...(isPosition(stored.directStartedAt) && { directStartedAt: Math.min(stored.directStartedAt, now) }),
    ...(Array.isArray(stored.directReceipts) && {
      directReceipts: giftsOfEarlierRun(list(stored.directReceipts, Number.POSITIVE_INFINITY, countedGiftOf), now),
    }),
  }
}

export function timerRemaining({ mode, endAt, remainingMs }: TimeLeft, now: number): number {
  return Math.max(0, mode === 'running' ? endAt - now : remainingMs)
}

export type TimeLeft = Pick<SubathonState, 'mode' | 'endAt' | 'remainingMs'>

/** "01:02:03"; a second that has begun counts as whole. */
export function timerText(milliseconds: number): string {
  const seconds = Math.ceil(milliseconds / 1000)
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  return parts.map((part) => String(part).padStart(2, '0')).join(':')
}

/** The state with so much left from now on. A running timer without any is over. */
function withRemaining(state: SubathonState, remaining: number, now: number): SubathonState {
  const remainingMs = Math.min(Math.max(remaining, 0), minutesInMs(state.settings.maximumMinutes))
  const mode = state.mode === 'running' && remainingMs === 0 ? 'stopped' : state.mode
  return { ...state, mode, remainingMs, endAt: mode === 'running' ? now + remainingMs : 0 }
}

/** The running timer as it stands now, for a save that loses no time. */
export function atThisMoment(state: SubathonState, now: number): SubathonState {
  return state.mode === 'running' ? withRemaining(state, timerRemaining(state, now), now) : state
}

export function timerAction(
  state: SubathonState,
  action: TimerAction,
  now: number,
  input: TimerInput = {},
): SubathonState {
  const { mode, settings, recoveryRequired } = state
  const remaining = timerRemaining(state, now)
  const begun = { lastFeedAt: now, directStartedAt: now, recoveryRequired: false }
  switch (action) {
    case 'output': {
      const { source, visible } = record(input.output)
      if ((source !== 'shared' && source !== 'separate') || typeof visible !== 'boolean') {
        throw new Error('Choose a valid timer output.')
      }
      return { ...state, output: { source, visible } }
    }
    case 'start': {
      const { cursor } = input
      if (mode !== 'stopped') throw new Error('Pause or reset the existing timer first.')
      if (!isPosition(cursor)) throw new Error('Could not establish a fresh supporter-event cursor.')
      const started: SubathonState = { ...state, ...begun, cursor, session: state.session + 1, mode: 'running' }
      return withRemaining({ ...started, history: [] }, minutesInMs(settings.initialMinutes), now)
    }
    case 'pause':
      if (mode !== 'running') throw new Error('The timer is not running.')
      return withRemaining({ ...state, mode: 'paused' }, remaining, now)
    case 'resume': {
      const { cursor } = input
      if (mode !== 'paused') throw new Error('Pause the timer before resuming.')
      if (!recoveryRequired) return withRemaining({ ...state, mode: 'running' }, remaining, now)
      if (!isPosition(cursor)) throw new Error('Reconnect before resuming the recovered timer.')
      return withRemaining({ ...state, ...begun, cursor, mode: 'running' }, remaining, now)
    }
    case 'reset': {
      const fresh: SubathonState = { ...state, session: state.session + 1, mode: 'stopped', recoveryRequired: false }
      return withRemaining({ ...fresh, history: [] }, minutesInMs(settings.initialMinutes), now)
    }
    case 'settings': {
      const saved = record(input.settings)
      const next = timerSettings({ ...saved, values: saved.values ?? settings.values })
      return withRemaining({ ...state, settings: next }, remaining, now)
    }
    case 'quick-add': {
      const { subs, platform } = input
      if (!Number.isSafeInteger(subs) || Number(subs) < 1 || Number(subs) > MOST_SUBS) {
        throw new Error('Add 1 to 1,000 subs at a time.')
      }
      if (mode === 'stopped') throw new Error(NOT_STARTED)
      const price = platformSubCents(settings.values, platform)
      if (price === null) throw new Error('Choose which platform the subs came from.')
      const tally = new Tally(state, remaining)
      const added = centsMilliseconds(settings.values, Number(subs) * price)
      tally.add({ id: -now, platform: String(platform), kind: 'subscription' }, added)
      return tally.settle(now)
    }
    case 'adjust': {
      const { minutes } = input
      if (typeof minutes !== 'number' || !(Math.abs(minutes) <= LONGEST_TIMER)) {
        throw new Error('Choose a time adjustment within seven days.')
      }
      return withRemaining(state, remaining + minutesInMs(minutes), now)
    }
  }
}

/** Adds support up to the maximum, and writes down what it added. */
class Tally {
  readonly #state: SubathonState
  readonly #most: number
  readonly #history: TimerAddition[]
  #remaining: number

  constructor(state: SubathonState, remaining: number) {
    this.#state = state
    this.#most = minutesInMs(state.settings.maximumMinutes)
    this.#history = [...state.history]
    this.#remaining = remaining
  }

  add(row: Omit<TimerAddition, 'addedMs'>, milliseconds: number): void {
    // A timer above a maximum that was lowered gains nothing, and loses nothing.
    const addedMs = Math.max(0, Math.min(milliseconds, this.#most - this.#remaining))
    this.#remaining += addedMs
    this.#history.push({ ...row, addedMs })
  }

  /** By its value, or else by the creator's rule for it: never by both. */
  addTimerSupport({ id, platform, support }: SupportEvent): void {
    const { settings } = this.#state
    const cents =
      settings.values.enabled && isPlatform(platform) ? supportCents(settings.values, platform, support) : null
    if (cents !== null) {
      this.add({ id, platform, kind: support.kind }, centsMilliseconds(settings.values, cents))
      return
    }
    const { kind, units } = counted(settings, platform, support)
    const rule = ruleFor(settings, platform, kind)
    if (rule && countable(units)) this.add({ id, platform, kind }, Math.round((units / rule.per) * rule.seconds * 1000))
  }

  settle(now: number): SubathonState {
    const history = this.#history.slice(-LONGEST_HISTORY)
    return withRemaining({ ...this.#state, history }, this.#remaining, now)
  }
}

function ruleFor({ rules }: TimerSettings, platform: string, kind: string) {
  return rules.find((rule) => rule.enabled && rule.platform === platform && rule.kind === kind)
}

/** A gift on TikTok counts by its coins where the creator wants that and they are known, else as a gift. */
function counted(settings: TimerSettings, platform: string, { kind, units, coins }: Support) {
  const byCoins = platform === 'tiktok' && kind === 'gift' && countable(coins) && ruleFor(settings, 'tiktok', 'coins')
  return byCoins ? { kind: 'coins', units: coins } : { kind, units }
}

/** Whether support adds time now. What is over never comes back to life. */
function isActive(state: SubathonState, now: number): boolean {
  return !state.recoveryRequired && state.mode !== 'stopped' && (state.mode === 'paused' || state.endAt > now)
}

export function applySupportBatch(state: SubathonState, page: SupportBatch, now: number): SubathonState {
  const changed = 'Supporter-event history changed. Pause the timer and review the connection.'
  const events = newSupport(page, state.cursor, { changed })
  const moved = { ...state, cursor: Number(page.cursor), lastFeedAt: now }
  const tally = new Tally(moved, timerRemaining(state, now))
  if (isActive(state, now)) for (const event of events) tally.addTimerSupport(event)
  return tally.settle(now)
}

export function directTimerAcceptsSupport(state: SubathonState, now: number): boolean {
  const { settings } = state
  const counts = settings.values.enabled || ruleFor(settings, 'tiktok', 'gift') || ruleFor(settings, 'tiktok', 'coins')
  return Boolean(counts) && isActive(state, now)
}

function supportOfGift({ quantity, coins }: KeyedGiftReceipt): Support {
  return { kind: 'gift', units: quantity, ...(countable(coins) && { coins }) }
}

/** Counts a completed gift from TikTok once. It has no place in the feed, and moves no position. */
export function applyDirectTimerReceipt(state: SubathonState, receipt: KeyedGiftReceipt, now: number): SubathonState {
  const { key, quantity } = receipt
  const sound = isGiftKey(key) && Number.isSafeInteger(quantity) && quantity >= 1 && quantity <= MOST_GIFTS
  if (!sound || !directTimerAcceptsSupport(state, now)) return state
  if (!isRecentGift(receipt, state.directStartedAt ?? 0, now)) return state
  const tooMany = 'Direct TikTok gift collection reached its safety limit. Review missed gifts before continuing.'
  const directReceipts = countGift(state.directReceipts, key, now, tooMany)
  if (!directReceipts) return state
  const tally = new Tally({ ...state, directReceipts }, timerRemaining(state, now))
  tally.addTimerSupport({ id: -now, platform: 'tiktok', support: supportOfGift(receipt) })
  return tally.settle(now)
}

/** What became of a gift, for the creator alone. */
export function directTimerReceiptStatus(
  before: SubathonState,
  receipt: KeyedGiftReceipt,
  after: SubathonState,
  now: number,
): string {
  if (after === before) return 'Native gift receipt was not applied: duplicate, stale or outside this timer session.'
  const remaining = timerRemaining(before, now)
  const added = after.remainingMs - remaining
  if (added > 0) return `Last native TikTok gift added ${added / 1000} seconds.`
  if (remaining >= minutesInMs(before.settings.maximumMinutes)) {
    return 'TikTok receipt arrived, but the maximum remaining time is reached. Raise that limit to allow more time.'
  }
  const rule = ruleFor(before.settings, 'tiktok', counted(before.settings, 'tiktok', supportOfGift(receipt)).kind)
  if (!rule) return 'Native gift has no coin value and per-gift timing is disabled. No coin amount was guessed.'
  if (rule.seconds === 0) {
    return 'The matching TikTok rule is set to zero seconds. Save a positive rate to add time.'
  }
  return 'Native gift receipt arrived but no time was added. Review the saved timer rules.'
}
