import type { KeyedGiftReceipt } from '../../chat/tiktok/gift-receipts.ts'

/** A TikTok gift that was counted, and when. */
export interface CountedGift {
  key: string
  at: number
}

const SOONEST_MS = 5_000
const LATEST_MS = 120_000
const SEEN_MS = 10_000
/** Longer than a receipt is taken, so that none can come back after its key was forgotten. */
const KEPT_MS = 180_000
export const MOST_COUNTED_GIFTS = 900

const KEY = /^[0-9a-f]{64}$/

export function isGiftKey(value: unknown): value is string {
  return typeof value === 'string' && KEY.test(value)
}

/** Whether a gift was made and seen just now, and since the counter began. */
export function isRecentGift({ createdAt, observedAt }: KeyedGiftReceipt, startedAt: number, now: number): boolean {
  const madeInTime = createdAt <= now + SOONEST_MS && createdAt >= now - LATEST_MS
  const seenInTime = observedAt >= startedAt && Math.abs(now - observedAt) <= SEEN_MS
  return madeInTime && seenInTime && createdAt >= Math.floor(startedAt / 1000) * 1000
}

/** Gifts that an earlier run has counted. Its clock may have been another one, so they are kept as if they were new. */
export function giftsOfEarlierRun(gifts: readonly CountedGift[], now: number): CountedGift[] {
  return gifts.map(({ key }) => ({ key, at: now }))
}

/**
 * The counted gifts with this one; nothing when it was counted before. Throws the sentence when there are more than any
 * evening brings.
 */
export function countGift(
  counted: readonly CountedGift[] = [],
  key: string,
  now: number,
  tooMany: string,
): CountedGift[] | undefined {
  if (counted.some((gift) => gift.key === key)) return undefined
  // A clock that was set back leaves keys of the future.
  const kept = counted.filter(({ at }) => Math.abs(now - at) <= KEPT_MS)
  if (kept.length >= MOST_COUNTED_GIFTS) throw new Error(tooMany)
  return [...kept, { key, at: now }]
}
