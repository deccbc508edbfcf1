import { isRecord } from '../../base/core/normalize.ts'
import { type PlatformId, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { type Check, holds, isFlag, listOf, oneOf, optional, whole, words } from '../../base/core/saved-fields.ts'
import { steadyNow } from '../../base/core/steady-time.ts'
import { type CountedGift, giftsOfEarlierRun, isGiftKey } from '../support-feed/counted-gifts.ts'
import { type StopReason, stopReasons } from '../support-feed/counter-standing.ts'
import { countable } from '../support-feed/support-kinds.ts'
import { isCountedGifts } from './subscription-goal.ts'

export const MOST_GOALS = 8
export const MOST_TICKER_LINES = 12
export const LONGEST_LINE = 140
export const LONGEST_NAME = 80
export const LONGEST_PRIZE = 120
export const LARGEST_TARGET = 1_000_000_000_000
export const LARGEST_COUNT = 1_000_000_000_000_000
export const MOST_COMPLETIONS = 1_000_000_000
export const MOST_WAITING = 900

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

export const isWaiting = (value: unknown) =>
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
  })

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

/** An earlier release let a lower target make more of a large count than a goal can hold. */
function withinReach(goal: unknown): unknown {
  const isBeyond = isRecord(goal) && Number(goal.completions) > MOST_COMPLETIONS
  return isBeyond ? { ...goal, completions: MOST_COMPLETIONS } : goal
}

/** The goals as they were saved. Throws when they are none; what a newer release has added is kept. */
export function savedGoalSet(saved: unknown, now = steadyNow()): GoalSet {
  if (saved === undefined) return newGoalSet()
  const stored =
    isRecord(saved) && Array.isArray(saved.goals) ? { ...saved, goals: saved.goals.map(withinReach) } : saved
  if (!isSet(stored)) throw new Error('Saved goals are invalid. Existing data was kept.')
  if (!isTicker(stored.ticker, stored.goals)) throw new Error('Saved ticker is invalid. Existing data was kept.')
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
