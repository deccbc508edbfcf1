import { forgetOldest } from '../../base/core/forget-oldest.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'

const FRESH = 120_000
const LARGE_BATCH = 5
const LARGE_GIFT = 1000
const MOST_MOMENTS = 500

/** By the event's type, the gift that it must name; empty where the type says it all. */
const giftedBatches: Readonly<Record<string, string>> = {
  'gifted subscriptions': '',
  'gifted memberships': '',
  gift: 'gifted subscription',
  membership: 'youtube membership',
}

/** What about an event of the service makes the crowd celebrate. */
export function alertPartyMoment(
  { createdAt, eventType = '', giftName = '', giftQuantity = 0 }: AlertEvent,
  now: number,
): 'raid' | 'gifted-subs' | undefined {
  const age = now - Date.parse(createdAt ?? '')
  if (!(age < FRESH)) return undefined
  const type = eventType.toLowerCase()
  if (/\b(raid|host)$/.test(type)) return 'raid'
  const gift = Object.hasOwn(giftedBatches, type) ? giftedBatches[type] : undefined
  const isBatch = gift === '' || (gift !== undefined && gift === giftName.toLowerCase())
  return isBatch && giftQuantity >= LARGE_BATCH ? 'gifted-subs' : undefined
}

/** The page of a LIVE tells old gifts once more after a restart. */
export function directGiftPartyMoment(
  { coins = 0, createdAt }: { coins?: number; createdAt: number },
  now: number,
): boolean {
  return coins >= LARGE_GIFT && now - createdAt < FRESH
}

interface CountedGoal {
  id: string
  target: number
  current: number
  repeat: boolean
  completions: number
  resetAt: number
}

/** By goal, how often it was reached since it last began anew. */
export type GoalCounts = ReadonlyMap<string, { resetAt: number; reached: number }>

export function goalReachedCounts(goals: readonly CountedGoal[]): GoalCounts {
  return new Map(
    goals.map(({ id, target, current, repeat, completions, resetAt }) => [
      id,
      { resetAt, reached: repeat ? completions : Number(current >= target) },
    ]),
  )
}

export function goalNewlyReached(before: GoalCounts | undefined, after: GoalCounts): boolean {
  return [...after].some(([id, { resetAt, reached }]) => {
    const known = before?.get(id)
    return known !== undefined && known.resetAt === resetAt && reached > known.reached
  })
}

interface GoalTotal {
  total: number
  target: number
}

export function communityGoalReached(before: GoalTotal, after: GoalTotal): boolean {
  return (
    after.target > 0 && before.target === after.target && before.total < after.target && after.total >= after.target
  )
}

/** Each moment is celebrated once, however often it is told. */
export class PartyMemory {
  readonly #known = new Set<string>()

  first(key: string): boolean {
    if (this.#known.has(key)) return false
    this.#known.add(key)
    forgetOldest(this.#known, MOST_MOMENTS)
    return true
  }
}
