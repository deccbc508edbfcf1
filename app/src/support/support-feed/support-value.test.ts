/*
 * Runs kinds of support through `supportCents` at the default prices, then one gift through
 * `subEquivalent`, and at last compares the lenient reading of a table by `subValues` with the
 * strict one by `validateSubValuesInput`. Null means that support has no known value, so it must
 * not turn into 0.
 */
import { expect, test } from 'vitest'
import { defaultSubValues, subEquivalent, subValues, supportCents, validateSubValuesInput } from './support-value.ts'

// Prices by tier are for Twitch alone, so a Kick renewal of tier 3 stays at 499. A TikTok gift’s
// coins already cover all its units: 3 units with 999 coins are worth 999, not 2997.
test.each([
  ['twitch', { kind: 'subscription', units: 1 }, 499],
  ['twitch', { kind: 'gifted-subscription', units: 5, tier: 3 }, 5 * 2499],
  ['twitch', { kind: 'bits', units: 100 }, 100],
  ['kick', { kind: 'renewal', units: 1, tier: 3 }, 499],
  ['kick', { kind: 'kicks', units: 250 }, 250],
  ['youtube', { kind: 'gifted-membership', units: 2 }, 998],
  ['youtube', { kind: 'super-chat', units: 1, valueCents: 500, currency: 'USD' }, 500],
  ['youtube', { kind: 'super-chat', units: 1, valueCents: 500, currency: 'EUR' }, null],
  ['youtube', { kind: 'super-sticker', units: 1, currency: 'USD' }, null],
  ['youtube', { kind: 'gift', units: 3 }, null],
  ['rumble', { kind: 'rant', units: 1, valueCents: 1000, currency: 'EUR' }, 1000],
  ['tiktok', { kind: 'subscription', units: 1 }, 999],
  ['tiktok', { kind: 'gifted-subscription', units: 1 }, null],
  ['tiktok', { kind: 'gift', units: 3, coins: 999 }, 999],
  ['tiktok', { kind: 'gift', units: 2 }, null],
  ['twitch', { kind: 'follow', units: 1 }, null],
  ['twitch', { kind: 'bits', units: 0 }, null],
  ['twitch', { kind: 'bits', units: 1.5 }, null],
  // More than anybody ever paid.
  ['twitch', { kind: 'gifted-subscription', units: 100_000, tier: 3 }, null],
])('%s %j is worth %s cents', (platform, support, cents) => {
  expect(supportCents(defaultSubValues, platform, support)).toBe(cents)
})

test('support is an exact fraction of a subscription', () => {
  expect(subEquivalent(defaultSubValues, 'tiktok', { kind: 'gift', units: 1, coins: 500 })).toEqual({
    units: 500,
    per: 999,
  })
})

test('a saved table never fails, and a table that the creator saves is never changed quietly', () => {
  const odd = { enabled: 'true', secondsPerCent: 61, twitchSubCents: -5, kickSubCents: 250 }
  // The text 'true' isn’t `true`, 61 is above 60 and -5 is below 1, so these three fall back to
  // the defaults.
  expect(subValues(odd)).toEqual({ ...defaultSubValues, kickSubCents: 250 })
  const refusal = (change: object) => () => validateSubValuesInput({ ...defaultSubValues, ...change })
  expect(refusal({ enabled: 'true', bitCents: 0 })).toThrow('Choose whether to count support automatically.')
  expect(refusal({ secondsPerCent: -1 })).toThrow('Enter 0 to 60 seconds per cent.')
  // Both prices are wrong, and the first in the order of `subValueFields` is named.
  expect(refusal({ bitCents: 0, coinCents: 0 })).toThrow(/1,000,000 for Cents per Twitch Bit\.$/)
  // A rate may be a fraction, unlike a price.
  expect(refusal({ secondsPerCent: 0.5 })()).toMatchObject({ secondsPerCent: 0.5 })
})
