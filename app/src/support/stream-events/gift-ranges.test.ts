/*
 * Covers gift sizes from end to end: reading an amount from an event, choosing the range that
 * plays, deciding which alert rules have ranges, checking saved ranges and writing their labels.
 * The cases are tables of input and expected result, with small helpers that build the events.
 */
import { describe, expect, test } from 'vitest'
import type { AlertEvent } from './alert-event.ts'
import { chooseGiftRange, giftAmount, giftRangeLabel, giftRangePlatform, normalizeGiftRanges } from './gift-ranges.ts'

/**
 * The quantity is left out when not given, so a case can tell a missing count from a present one.
 */
const gift = (platform: string, giftName: string, giftQuantity?: number, more: AlertEvent = {}): AlertEvent => ({
  platform,
  eventType: 'Gift',
  giftName,
  ...(giftQuantity !== undefined && { giftQuantity }),
  ...more,
})
const paid = (kind: 'super-chat' | 'rant' | 'gift', valueCents: number, currency = 'USD') => ({
  support: { kind, valueCents, currency },
})

// Money comes in cents and counts in whole dollars, rounded down: 999 cents give 9. TikTok needs
// the coins of one gift, 30 × 1 = 30, and without them has no amount.
test.each<[AlertEvent, number | undefined]>([
  [gift('Twitch', 'Bits', 500), 500],
  [gift('Twitch', 'Gifted Subscription', 5), undefined],
  [gift('Kick', 'Rocket', 1000), 1000],
  [gift('TikTok', 'Rose', 30, { giftCoins: 1 }), 30],
  [gift('TikTok', 'Rose', 30), undefined],
  [gift('YouTube', 'Super Chat', 1, paid('super-chat', 999)), 9],
  [gift('YouTube', 'Super Chat', 1, paid('super-chat', 999, 'EUR')), undefined],
  [gift('YouTube', 'Rose', 1, paid('gift', 999)), undefined],
  [gift('Rumble', 'Rant', 1, paid('rant', 2550)), 25],
  [gift('Rumble', 'Rant', 1), undefined],
])('%j gives %s', (event, amount) => {
  expect(giftAmount(event)).toBe(amount)
})

test.each([
  [250, 100, 499],
  [600, 100, undefined],
  [5000, 1000, undefined],
  [50, undefined, undefined],
  [undefined, undefined, undefined],
])('%s plays the narrowest size around it', (amount, minimum, maximum) => {
  // 250 fits both ranges from 100, and the one up to 499 is narrower. 5000 fits the two open
  // ranges, whose widths are equally infinite, so the higher minimum wins.
  const ranges = [{ minimum: 100 }, { minimum: 100, maximum: 499 }, { minimum: 1000 }]
  const chosen = chooseGiftRange(ranges, amount)
  expect([chosen?.minimum, chosen?.maximum]).toEqual([minimum, maximum])
})

test.each([
  [{ platform: 'twitch', eventType: 'gift', detail: '' }, 'twitch'],
  [{ platform: 'tiktok', eventType: 'gift', detail: 'Rose' }, undefined],
  [{ platform: 'twitch', eventType: 'follow' }, undefined],
  [{ platform: 'all', eventType: 'gift' }, undefined],
])('%j has sizes of %s', (rule, platform) => {
  expect(giftRangePlatform(rule)).toBe(platform)
})

describe('sizes that are saved', () => {
  const range = (more: object) => [{ minimum: 10, soundAssetId: 's1', ...more }]
  test('keep their bounds and media alone', () => {
    // One character over the 100 an asset id may have, so it is dropped without an error; the
    // sound alone is enough to keep the range.
    const visualAssetId = 'v'.repeat(101)
    expect(normalizeGiftRanges(range({ maximum: '', visualAssetId, extra: 1 }))).toEqual(range({}))
    expect(normalizeGiftRanges(undefined)).toEqual([])
  })
  test.each([
    [range({ minimum: 0 }), 'at least 1'],
    [range({ minimum: 1.5 }), 'at least 1'],
    [range({ minimum: null }), 'at least 1'],
    [range({ maximum: 5 }), 'no smaller'],
    [range({ soundAssetId: 'a sound' }), 'Choose a sound or a picture'],
    [Array.from({ length: 11 }, () => range({})[0]), 'at most 10'],
  ])('are refused: %j', (ranges, sentence) => {
    expect(() => normalizeGiftRanges(ranges)).toThrow(sentence)
  })
})

// A money range ends in .99 because cents are rounded down: 9 as the last amount still takes in
// US$9.99.
test.each([
  ['twitch', 1000, undefined, '1,000 Bits or more'],
  ['kick', 100, 499, '100–499 KICKs'],
  ['tiktok', 1, 1, '1 coin'],
  ['youtube', 5, 9, 'US$5–US$9.99'],
  ['rumble', 20, undefined, '$20 or more'],
  ['rumble', 5, 5, '$5 to $5.99'],
] as const)('%s %s to %s reads "%s"', (platform, minimum, maximum, label) => {
  expect(giftRangeLabel({ minimum, ...(maximum && { maximum }) }, platform)).toBe(label)
})
