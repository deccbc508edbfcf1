/*
 * Turns a gift receipt into a report event, provided that its quantity is usable and both of its
 * times are close to now.
 */
import type { KeyedGiftReceipt } from '../../chat/tiktok/gift-receipts.ts'
import { MOST_COINS, MOST_GIFTS, pageCount } from '../../chat/tiktok/page-values.ts'
import type { RecapEvent } from './stream-recap.ts'

const MINUTES_OLD = 120_000
const SECONDS_OLD = 10_000

/** A completed TikTok gift as the report counts it; nothing for one that isn't from this moment. */
export function directRecapReceipt(
  { key, quantity, coins, createdAt, observedAt }: KeyedGiftReceipt,
  creatorId: string,
  now = Date.now(),
): RecapEvent | undefined {
  const known = pageCount(quantity, MOST_GIFTS)
  // The negated comparisons also refuse NaN, and the absolute difference refuses times too far
  // ahead. Without usable coins the gift still counts, just without a value.
  if (!known || !(Math.abs(now - createdAt) <= MINUTES_OLD) || !(Math.abs(now - observedAt) <= SECONDS_OLD)) {
    return undefined
  }
  const value = pageCount(coins, MOST_COINS)
  return {
    type: 'connection',
    platform: 'tiktok',
    occurredAt: new Date(observedAt).toISOString(),
    referenceId: `direct-native:${key}`,
    directTikTok: { creatorId, kind: 'completed-gift', quantity: known, ...(value && { coins: value }) },
  }
}
