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

/** About how many of a currency make a dollar. This is for the order of alerts alone: nothing is ever counted with it. */
const perDollar: readonly [number, string][] = [
  [1, 'USD EUR GBP CHF CAD AUD NZD SGD'],
  [4, 'AED BRL ILS MYR PEN PLN QAR RON SAR'],
  [8, 'BOB CNY DKK GTQ HKD NOK SEK'],
  [20, 'CZK HNL MXN TWD ZAR'],
  [40, 'DOP EGP NIO PHP THB TRY UAH UYU'],
  [100, 'INR ISK JPY KES RSD RUB'],
  [400, 'CRC HUF'],
  [1000, 'ARS CLP KRW NGN'],
  [5000, 'COP PYG UGX'],
  [20_000, 'IDR VND'],
]

/** Roughly US cents; nothing for money of which nobody knows what it is worth. */
function paidCents({ valueCents, currency = 'USD' }: NonNullable<AlertEvent['support']>): number | undefined {
  const rate = perDollar.find(([, currencies]) => currencies.split(' ').includes(currency.toUpperCase()))?.[0]
  return valueCents === undefined || rate === undefined ? undefined : valueCents / rate
}

/** How much an alert matters when not all can be shown: roughly cents, as Bits, KICKs and coins are, too. */
export function alertWorth(alert: AlertEvent): number {
  const { eventType, giftQuantity = 1, listedCoins, support = {} } = alert
  const listed = listedCoins && listedCoins * giftQuantity
  const paid = givesSubs(alert) ? giftQuantity * SUBSCRIPTION : (paidCents(support) ?? giftAmount(alert) ?? listed)
  return Math.max(0, paid ?? usual[localEventFamily(eventType)] ?? 0)
}
