import type { AlertEvent } from '../stream-events/alert-event.ts'
import { giftAmount } from '../stream-events/gift-ranges.ts'
import { type AlertFamily, givesSubs, localEventFamily } from './alert-family.ts'

const SUBSCRIPTION = 500

/** For events that don't say what was paid. Those that aren't listed are free and frequent. */
const usual: Partial<Record<AlertFamily, number>> = {
  raid: 5000,
  shoutout: 5000,
  purchase: 1000,
  subscription: SUBSCRIPTION,
  membership: SUBSCRIPTION,
  gift: 100,
}

/** How much an alert matters when not all can be shown: roughly cents, as Bits, KICKs and coins are, too. */
export function alertWorth(alert: AlertEvent): number {
  const { eventType, giftQuantity = 1, listedCoins, support } = alert
  const listed = listedCoins && listedCoins * giftQuantity
  const paid = givesSubs(alert) ? giftQuantity * SUBSCRIPTION : (support?.valueCents ?? giftAmount(alert) ?? listed)
  return Math.max(0, paid ?? usual[localEventFamily(eventType)] ?? 0)
}
