/*
 * Pins down how `momentFor` sorts events of several platforms into kinds and sizes, and which
 * pages `channelName` brings together. The table gives the whole expected moment for each event,
 * so a change to a list of event types or to a formula shows up as a row with another kind or
 * size.
 */
import { expect, test } from 'vitest'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import { channelName, momentFor } from './stream-moment.ts'

const support = (kind: string, units: number, more: object = {}) =>
  ({ support: { kind, units, ...more } }) as Partial<AlertEvent>

// Sizes follow from the formulas: 10 gifts give 1 + log2(10) × 0.32 = 2.06, while 100 would give
// 3.13 and are held at 3. The row with "500 gifted subs!" in its title stays at 1, as no field
// counts them. A TikTok gift with a quantity but no coins stays at 1 too, and a donation counts as
// a follow whatever its cents.
test.each<[string, number, AlertEvent | undefined]>([
  ['follow', 1, undefined],
  ['follow', 1, { platform: 'Kick', eventType: 'channel.followed' }],
  ['subscription', 1, { platform: 'Kick', eventType: 'Subscription', ...support('subscription', 1) }],
  ['subscription', 1, { platform: 'Kick', eventType: 'channel.subscription.renewal' }],
  ['subscription', 1, { platform: 'YouTube', eventType: 'Membership', ...support('membership', 1) }],
  ['raid', 1, { platform: 'YouTube', eventType: 'Raid' }],
  ['reward', 1, { platform: 'QIV Control', eventType: 'Mystery Card' }],
  ['reward', 1, { platform: 'Twitch', eventType: 'Channel Points' }],
  ['gift', 2.06, { platform: 'Twitch', eventType: 'Gift', ...support('gifted-subscription', 10) }],
  ['gift', 3, { platform: 'Twitch', eventType: 'Gift', ...support('gifted-subscription', 100) }],
  ['gift', 1.74, { platform: 'Kick', eventType: 'channel.subscription.gifts', ...support('gifted-subscription', 5) }],
  ['gift', 1, { platform: 'Twitch', eventType: 'Gift', title: '500 gifted subs!' }],
  ['bits', 2, { platform: 'Twitch', eventType: 'Gift', ...support('bits', 1000) }],
  ['bits', 3, { platform: 'Twitch', eventType: 'Gift', ...support('bits', 10_000_000) }],
  ['bits', 2, { platform: 'Kick', eventType: 'kicks.gifted', ...support('kicks', 1000) }],
  ['bits', 2, { platform: 'YouTube', eventType: 'Super Chat', ...support('super-chat', 1, { valueCents: 5000 }) }],
  ['bits', 2.5, { platform: 'TikTok', eventType: 'Gift', giftCoins: 10_000 }],
  ['bits', 2, { platform: 'tiktok', eventType: 'gift', giftCoins: 100, giftQuantity: 10 }],
  ['follow', 1, { platform: 'Extra Life', eventType: 'donation', support: { valueCents: 5000 } }],
  ['bits', 1, { platform: 'tiktok', eventType: 'gift', giftQuantity: 5 }],
])('a %s of size %d', (kind, size, event) => {
  expect(momentFor(event)).toEqual({ kind, size })
})

test('the pages of a project meet, and no others', () => {
  // The window is wide in these calls, so the '/studio-overlay' page gets 'portrait' from its
  // query alone, and still meets a page that is portrait by its shape.
  const wide = (path: string, query = '') => channelName(path, query, 1920, 1080)
  expect(wide('/browser/foreground/custom-1', '?format=landscape')).toBe('qiv-spooky-custom-1-landscape')
  expect(wide('/browser/foreground/live')).toBe(wide('/browser/alerts-giveaways', '?format=landscape'))
  expect(wide('/studio-overlay', '?project=a&format=portrait')).toBe(
    channelName('/browser/foreground/a', '', 1080, 1920),
  )
})
