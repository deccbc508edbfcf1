import { localDay } from '../../base/core/local-day.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import { supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { type Check, holds, isFlag, listOf, oneOf, optional, whole, words } from '../../base/core/saved-fields.ts'
import { steadyNow } from '../../base/core/steady-time.ts'
import type { KeyedGiftReceipt } from '../../chat/tiktok/gift-receipts.ts'
import {
  type CountedGift,
  countGift,
  giftsOfEarlierRun,
  isGiftKey,
  isRecentGift,
} from '../support-feed/counted-gifts.ts'
import { type StopReason, stopReasons } from '../support-feed/counter-standing.ts'
import { countable, subscriptionUnits } from '../support-feed/support-kinds.ts'
import { newSupport, type Support, type SupportBatch } from '../support-feed/support-page.ts'
import { type SubValues, supportCents } from '../support-feed/support-value.ts'
import { feedSeen, isCountedGifts } from './subscription-goal.ts'

export const MOST_GOALS = 8
export const MOST_TICKER_LINES = 12
export const LONGEST_LINE = 140
export const LONGEST_NAME = 80
export const LONGEST_PRIZE = 120
export const LARGEST_TARGET = 1_000_000_000_000
const LARGEST_COUNT = 1_000_000_000_000_000
const MOST_COMPLETIONS = 1_000_000_000
const MOST_WAITING = 900

/** "support" counts money, in US cents; "manual" only what the creator adds. */
export const goalMetrics = ['subs', 'kicks', 'bits', 'coins', 'support', 'manual'] as const
export const goalResets = ['stream', 'monthly', 'never'] as const
export const tickerSpeeds = ['slow', 'normal', 'fast'] as const
export type GoalMetric = (typeof goalMetrics)[number]
export type GoalReset = (typeof goalResets)[number]
export type TickerSpeed = (typeof tickerSpeeds)[number]

export interface TrackedGoal {
  id: string
  label: string
  prize: string
  metric: GoalMetric
  /** Empty for all of them. */
  platforms: PlatformId[]
  target: number
  /** Of a goal that repeats, always below the target. */
  current: number
  reset: GoalReset
  /** "2026-11": what a monthly goal counts now. */
  period: string
  visible: boolean
  /** Begins anew at its target, and counts in `completions` how often it got there. */
  repeat: boolean
  completions: number
  /** Only support behind this position of the feed counts. */
  since: number
  /** When the creator last set it back. */
  resetAt: number
  /** Each completion earns a giveaway. */
  giveaway?: boolean
  /** Giveaways that were started. */
  given?: number
}

export type TickerLine = { kind: 'goal'; goalId: string } | { kind: 'text'; text: string }

export interface Ticker {
  enabled: boolean
  speed: TickerSpeed
  lines: TickerLine[]
}

/** The stream and the month in which something happens. */
export interface GoalTimes {
  /** Empty before the first stream. */
  session: string
  period: string
}

/** A TikTok gift that waits until the creator's values can be read. */
export interface WaitingGift extends GoalTimes {
  key: string
  quantity: number
  coins: number
  createdAt: number
  receivedAt: number
}

export interface GoalSet {
  version: 1
  cursor: number
  collecting: boolean
  /** Why the app stopped them; missing where the creator did. */
  stoppedFor?: StopReason
  /** The stream that was seen last. */
  session: string
  /** When it was last known to go on; 0 once the creator has ended it. */
  sessionSeenAt?: number
  goals: TrackedGoal[]
  ticker: Ticker
  moduleRevision: string
  directStartedAt: number
  directReceipts: CountedGift[]
  directPending: WaitingGift[]
  /** By the service's time, as `sessionSeenAt`: the next run can compare it. */
  lastFeedAt: number
}

/** A goal that began anew while counting, until it is known where the feed stood. */
const UNKNOWN_POSITION = Number.MAX_SAFE_INTEGER

const isPeriod: Check = (value) => typeof value === 'string' && /^(?:\d{4}-\d{2})?$/.test(value)
const isId: Check = (value) => typeof value === 'string' && /^[a-z0-9-]{1,64}$/.test(value)

function isTracked(value: unknown): boolean {
  const sound = holds<TrackedGoal>(value, {
    id: isId,
    label: words(LONGEST_NAME, 1),
    prize: words(LONGEST_PRIZE),
    metric: oneOf(goalMetrics),
    platforms: listOf(supportedSourcePlatforms.length, oneOf(supportedSourcePlatforms), (platform) => platform),
    target: whole(1, LARGEST_TARGET),
    current: whole(0, LARGEST_COUNT),
    reset: oneOf(goalResets),
    period: isPeriod,
    visible: isFlag,
    repeat: isFlag,
    completions: whole(0, MOST_COMPLETIONS),
    since: whole(),
    resetAt: whole(),
    giveaway: optional(isFlag),
    given: optional(whole(0, MOST_COMPLETIONS)),
  })
  if (!sound) return false
  const { repeat, current, target, giveaway, given = 0, completions } = value
  return repeat ? current < target && given <= completions : !giveaway
}

const isWaiting = (value: unknown) =>
  holds<WaitingGift>(value, {
    key: isGiftKey,
    quantity: countable,
    coins: countable,
    createdAt: whole(),
    receivedAt: whole(),
    session: words(100),
    period: isPeriod,
  })

function isTicker(value: unknown, goals: readonly TrackedGoal[]): boolean {
  const isLine = (line: unknown) =>
    holds<{ kind: string; goalId: string }>(line, {
      kind: oneOf(['goal']),
      goalId: oneOf(goals.map(({ id }) => id)),
    }) || holds<{ kind: string; text: string }>(line, { kind: oneOf(['text']), text: words(LONGEST_LINE, 1) })
  return holds<Ticker>(value, {
    enabled: isFlag,
    speed: oneOf(tickerSpeeds),
    lines: listOf(MOST_TICKER_LINES, isLine),
  })
}

const isSet = (value: unknown): value is GoalSet =>
  holds<GoalSet>(value, {
    version: oneOf([1]),
    cursor: whole(),
    collecting: isFlag,
    stoppedFor: optional(oneOf(stopReasons)),
    session: words(100),
    sessionSeenAt: optional(whole()),
    goals: listOf(MOST_GOALS, isTracked, ({ id }: TrackedGoal) => id),
    ticker: () => true,
    moduleRevision: words(100),
    directStartedAt: whole(),
    directReceipts: isCountedGifts,
    directPending: listOf(MOST_WAITING, isWaiting),
    lastFeedAt: whole(),
  }) && isTicker(value.ticker, value.goals)

export function newGoalSet(): GoalSet {
  return {
    version: 1,
    cursor: 0,
    collecting: false,
    session: '',
    goals: [],
    ticker: { enabled: false, speed: 'normal', lines: [] },
    moduleRevision: '',
    directStartedAt: 0,
    directReceipts: [],
    directPending: [],
    lastFeedAt: 0,
  }
}

/** The goals as they were saved. Throws when they are none; what a newer release has added is kept. */
export function savedGoalSet(stored: unknown, now = steadyNow()): GoalSet {
  if (stored === undefined) return newGoalSet()
  if (!isSet(stored)) throw new Error('These are no goals.')
  const { goals, directStartedAt, directPending, directReceipts } = stored
  const moments = [
    directStartedAt,
    ...goals.map(({ resetAt }) => resetAt),
    ...directPending.map((gift) => gift.receivedAt),
  ]
  // By a clock that was set back since then, they would still be to come.
  const ahead = Math.max(0, ...moments.map((at) => at - now))
  const before = (at: number) => Math.max(0, at - ahead)
  return {
    ...stored,
    goals: goals.map((goal) => ({ ...goal, resetAt: before(goal.resetAt) })),
    directStartedAt: before(directStartedAt),
    directPending: directPending.map((gift) => ({ ...gift, receivedAt: before(gift.receivedAt) })),
    directReceipts: giftsOfEarlierRun(directReceipts, now),
  }
}

/** What support adds to a goal. Without values, no money is counted. */
export function goalUnits(
  { metric, platforms }: Pick<TrackedGoal, 'metric' | 'platforms'>,
  platform: string,
  support: Support,
  values?: SubValues,
): number {
  if (platforms.length > 0 && !platforms.some((counted) => counted === platform)) return 0
  const { kind, coins } = support
  const units = countable(support.units) ? support.units : 0
  switch (metric) {
    case 'subs':
      return subscriptionUnits(platform, kind, units)
    case 'kicks':
      return platform === 'kick' && kind === 'kicks' ? units : 0
    case 'bits':
      return platform === 'twitch' && kind === 'bits' ? units : 0
    case 'coins':
      if (platform !== 'tiktok') return 0
      if (kind === 'gift' && countable(coins)) return coins
      return kind === 'coins' ? units : 0
    case 'support':
      return (values && supportCents(values, platform, support)) ?? 0
    case 'manual':
      return 0
  }
}

/** A goal that repeats begins anew at its target, and keeps what went beyond it. */
export function addToGoal(goal: TrackedGoal, amount: number): TrackedGoal {
  const total = goal.current + amount
  if (!whole(1)(amount) || total > LARGEST_COUNT) return goal
  if (!goal.repeat) return { ...goal, current: total }
  const completions = Math.min(MOST_COMPLETIONS, goal.completions + Math.floor(total / goal.target))
  return { ...goal, current: total % goal.target, completions }
}

export function applyGoalBatch(set: GoalSet, page: SupportBatch, now: number, values?: SubValues): GoalSet {
  const events = newSupport(page, set.cursor, {
    changed: 'Supporter history changed. Goals kept their saved totals.',
    invalid: 'Invalid supporter-event batch.',
  })
  const goals = set.goals.map((goal) =>
    events
      .filter(({ id }) => id > goal.since)
      .reduce((counted, { platform, support }) => {
        const units = goalUnits(counted, platform, support, values)
        return units > 0 ? addToGoal(counted, units) : counted
      }, goal),
  )
  return { ...set, goals, ...feedSeen(set, Number(page.cursor), now) }
}

export function countsMoney({ goals }: GoalSet): boolean {
  return goals.some(({ metric }) => metric === 'support')
}

const tooMany = 'Direct TikTok goal receipt safety limit reached. Goals were kept.'

/** Keeps a completed gift from TikTok until it is counted, with the stream and the month to which it belongs. */
export function queueDirectGoalGift(set: GoalSet, receipt: KeyedGiftReceipt, now: number, times: GoalTimes): GoalSet {
  const { key, quantity, coins = 0, createdAt } = receipt
  const gift: WaitingGift = { key, quantity, coins, createdAt, receivedAt: now, ...times }
  const { collecting, directStartedAt, directReceipts, directPending } = set
  if (!collecting || !directStartedAt || !isWaiting(gift) || !isRecentGift(receipt, directStartedAt, now)) return set
  if ([...directReceipts, ...directPending].some((known) => known.key === key)) return set
  if (directPending.length >= MOST_WAITING) throw new Error(tooMany)
  return { ...set, directPending: [...directPending, gift] }
}

/** A gift never reaches a goal that began anew after it came. */
function belongsTo({ reset, period, resetAt }: TrackedGoal, gift: WaitingGift, session: string): boolean {
  if (gift.receivedAt <= resetAt) return false
  if (reset === 'stream') return gift.session === session
  return reset !== 'monthly' || gift.period === period
}

export function applyPendingDirectGifts(set: GoalSet, now: number, values?: SubValues): GoalSet {
  if (set.directPending.length === 0) return set
  let { goals, directReceipts } = set
  for (const gift of set.directPending) {
    const counted = countGift(directReceipts, gift.key, now, tooMany)
    if (!counted) continue
    directReceipts = counted
    const support = { kind: 'gift', units: gift.quantity, coins: gift.coins }
    goals = goals.map((goal) =>
      belongsTo(goal, gift, set.session) ? addToGoal(goal, goalUnits(goal, 'tiktok', support, values)) : goal,
    )
  }
  return { ...set, goals, directReceipts, directPending: [] }
}

/** "2026-11", by the calendar of this computer or of a time zone. */
export function goalPeriod(when: number, timeZone?: string): string {
  // Sources ask for it several times a second, and a format takes longer to make than the rest of their answer.
  if (!timeZone) return localDay(when).slice(0, 7)
  const format = new Intl.DateTimeFormat('en-US', { timeZone, year: 'numeric', month: '2-digit' })
  const parts = new Map(format.formatToParts(when).map(({ type, value }) => [type, value]))
  return `${parts.get('year')}-${parts.get('month')}`
}

const TWO_DAYS = 172_800_000

/**
 * A month that is still to come was written by a clock that was wrong, and would keep the goal from ever beginning anew. It
 * counts this month, and keeps what it has. Somebody who travels is no more than a day ahead.
 */
export function withoutFutureMonths(set: GoalSet, now: number): GoalSet {
  const latest = goalPeriod(now + TWO_DAYS)
  if (set.goals.every(({ period }) => period <= latest)) return set
  const period = goalPeriod(now)
  return { ...set, goals: set.goals.map((goal) => (goal.period > latest ? { ...goal, period } : goal)) }
}

function restarted(goal: TrackedGoal, since: number): TrackedGoal {
  return { ...goal, current: 0, completions: 0, ...(goal.given !== undefined && { given: 0 }), since }
}

/** While counting, the feed may still hold support from before: where it stands is asked for before the next page counts. */
const boundary = ({ collecting, cursor }: GoalSet) => (collecting ? UNKNOWN_POSITION : cursor)

/** Begins the goals anew that belong to a stream or a month that is over. The first stream ever seen ends none. */
export function rollGoals(set: GoalSet, { session, period }: GoalTimes): GoalSet {
  const isNew = session !== '' && session !== set.session
  const isOver = ({ reset, period: counted }: TrackedGoal) =>
    // A clock that was set back brings no month back.
    (reset === 'stream' && isNew && set.session !== '') || (reset === 'monthly' && period > counted)
  if (!isNew && !set.goals.some(isOver)) return set
  const goals = set.goals.map((goal) =>
    isOver(goal)
      ? { ...restarted(goal, boundary(set)), period: goal.reset === 'monthly' ? period : goal.period }
      : goal,
  )
  return { ...set, goals, session: isNew ? session : set.session }
}

/** The creator sets a goal back. */
export function resetGoal(set: GoalSet, id: string, now: number): GoalSet {
  const goals = set.goals.map((goal) => (goal.id === id ? { ...restarted(goal, boundary(set)), resetAt: now } : goal))
  return { ...set, goals }
}

export function awaitsPosition({ collecting, goals }: GoalSet): boolean {
  return collecting && goals.some(({ since }) => since === UNKNOWN_POSITION)
}

/**
 * Goals that began anew count what comes behind this position. `asked`: the goals as they were when the feed was asked for
 * it; one that has begun anew once more since then goes on waiting.
 */
export function placeBoundaries(set: GoalSet, position: number, asked: GoalSet): GoalSet {
  const beginning = ({ session }: GoalSet, { id, resetAt, period }: TrackedGoal) =>
    JSON.stringify([session, id, resetAt, period])
  const known = new Set(asked.goals.map((goal) => beginning(asked, goal)))
  const since = Math.max(position, set.cursor)
  return {
    ...set,
    goals: set.goals.map((goal) =>
      goal.since === UNKNOWN_POSITION && known.has(beginning(set, goal)) ? { ...goal, since } : goal,
    ),
  }
}

/** Counts from this position on, also when the service has begun to count from zero again. */
export function countGoalsFrom(set: GoalSet, cursor: number, now: number, moduleRevision: string): GoalSet {
  const goals = set.goals.map((goal) => ({ ...goal, since: Math.min(goal.since, cursor) }))
  // What came while the goals were switched off never counts.
  const directPending = moduleRevision === set.moduleRevision ? set.directPending : []
  const { stoppedFor: _over, ...before } = set
  return { ...before, goals, cursor, collecting: true, moduleRevision, lastFeedAt: now, directPending }
}

export function stopGoals(set: GoalSet, stoppedFor?: StopReason): GoalSet {
  const { stoppedFor: _before, ...counted } = set
  return { ...counted, collecting: false, directPending: [], ...(stoppedFor && { stoppedFor }) }
}

export function earnsGiveaways({ repeat, giveaway }: TrackedGoal): boolean {
  return repeat && giveaway === true
}

export function giveawaysToGive(goal: TrackedGoal): number {
  return earnsGiveaways(goal) ? Math.max(0, goal.completions - (goal.given ?? 0)) : 0
}
