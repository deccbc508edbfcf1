import { localDay } from '../../base/core/local-day.ts'
import { whole } from '../../base/core/saved-fields.ts'
import type { KeyedGiftReceipt } from '../../chat/tiktok/gift-receipts.ts'
import { countGift, isRecentGift } from '../support-feed/counted-gifts.ts'
import type { StopReason } from '../support-feed/counter-standing.ts'
import { countable, subscriptionUnits } from '../support-feed/support-kinds.ts'
import { newSupport, type Support, type SupportBatch } from '../support-feed/support-page.ts'
import { type SubValues, supportCents } from '../support-feed/support-value.ts'
import {
  type GoalSet,
  type GoalTimes,
  isWaiting,
  LARGEST_COUNT,
  MOST_COMPLETIONS,
  MOST_WAITING,
  type TrackedGoal,
  type WaitingGift,
} from './goal-set.ts'
import { feedSeen } from './subscription-goal.ts'

/** A goal that began anew while counting, until it is known where the feed stood. */
const UNKNOWN_POSITION = Number.MAX_SAFE_INTEGER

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
