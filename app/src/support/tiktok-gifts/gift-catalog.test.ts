/*
 * Follows what is known of TikTok gifts through the catalog: TikTok’s own list, gifts seen on this
 * computer and values learned from receipts are each merged into a state, and
 * `directGiftCatalogChoices` joins them into one list to choose from. The merges answer a new
 * state or, where a receipt teaches nothing, the very same object, which the tests check by
 * identity. Times are fixed, since both freshness and the choice of a picture depend on them.
 */
import { expect, test } from 'vitest'
import { giftCatalogLabel, giftCatalogSummary, uniqueTikTokGift } from '../../chat/tiktok/gift-choices.ts'
import {
  directGiftCatalogChoices,
  mergeNativeGiftMetadata,
  mergeNativeReceiptValue,
  parseDirectGiftCatalog,
  parseNativeGifts,
} from './gift-catalog.ts'
import { rememberTikTokGift } from './gift-sightings.ts'

const monday = '2026-10-05T20:00:00.000Z'
const tuesday = '2026-10-06T20:00:00.000Z'
const now = Date.parse(tuesday)
const picture = (name: string) => `https://p16.tiktokcdn.com/${name}.png`
const rose = { giftId: '5655', name: 'Rose', catalogCoins: 1, imageUrl: picture('rose') }
const empty = parseDirectGiftCatalog(undefined)
/**
 * As it stands, 15 coins for 3 gifts teach a value of 5 for one.
 */
const receipt = (gift: object) => ({
  id: '1:2:5655:g3',
  giftName: 'Rose',
  quantity: 3,
  coins: 15,
  createdAt: now,
  observedAt: now,
  ...gift,
})

test('TikTok’s list is taken as a whole or not at all', () => {
  expect(parseNativeGifts([rose, { ...rose }])).toEqual([rose])
  // Spaces are trimmed and joined into one, while the emoji made of several stays whole.
  expect(parseNativeGifts([{ ...rose, name: ' Family  👨‍👩‍👧 ' }])[0]!.name).toBe('Family 👨‍👩‍👧')
  const faults = [0, -1, 1.5, Number.POSITIVE_INFINITY, 100_000_001, '1'].map((catalogCoins) => ({ catalogCoins }))
  // The line break is looked for in the name as it came, because joining the spaces would hide it.
  // An id can’t begin with 0.
  for (const fault of [...faults, { name: 'Ro\nse' }, { giftId: '05655' }]) {
    expect(() => parseNativeGifts([{ ...rose, ...fault }]), JSON.stringify(fault)).toThrow('catalog-format')
  }
  // One more than the 2000 that a list may hold. Such a list is taken as empty and fails like one.
  const many = Array.from({ length: 2001 }, (_, at) => ({ giftId: `${at + 1}`, name: 'Gift' }))
  for (const lists of [[], many, [rose, { ...rose, name: 'Lion' }], 'Rose']) {
    expect(() => parseNativeGifts(lists)).toThrow('catalog-format')
  }
})

test('a gift that TikTok no longer lists, or lists without a price, says so', () => {
  const label = (catalog: typeof empty) => giftCatalogLabel(directGiftCatalogChoices(catalog)[0]!)
  const first = mergeNativeGiftMetadata(empty, parseNativeGifts([{ ...rose, catalogCoins: 29_999 }]), monday)
  expect(label(first)).toBe('From TikTok’s LIVE gift catalog · cached · 29999 coins per gift · cached catalog price')
  const { catalogCoins: _price, imageUrl: _picture, ...bare } = rose
  // The former price goes when the newest list has none, since it may no longer hold. The picture
  // is carried over.
  const second = mergeNativeGiftMetadata(first, [bare], tuesday)
  expect(label(second)).toBe('From TikTok’s LIVE gift catalog · cached · Value unavailable')
  expect(second.provider[0]!.imageUrl).toBe(picture('rose'))
  // Rose is missing from this list, so it is kept but marked as no longer available.
  const third = mergeNativeGiftMetadata(second, [{ giftId: '7', name: 'Lion' }], tuesday)
  const former = directGiftCatalogChoices(third).find(({ name }) => name === 'Rose')!
  expect(giftCatalogLabel(former)).toBe('Previously listed by TikTok · cached · Value unavailable')
  expect(parseDirectGiftCatalog(JSON.parse(JSON.stringify(third)))).toEqual(third)
})

// A receipt may lie up to 120 seconds from now by when it was sent and 10 seconds by when it was
// read; the last two rows are one second beyond. 10 coins for 3 gifts give no whole number.
test.each([
  ['three gifts for 15 coins', {}, 5],
  ['a value that doesn’t divide', { coins: 10 }, undefined],
  ['an unknown value', { coins: undefined }, undefined],
  ['a gift sent long ago', { createdAt: now - 121_000 }, undefined],
  ['a gift read long ago', { observedAt: now - 11_000 }, undefined],
])('%s teach what one is worth, or nothing', (_, gift, coins) => {
  const learned = mergeNativeReceiptValue(empty, receipt(gift), now)
  expect(learned.receiptValues[0]?.unitCoins).toBe(coins)
  expect(learned === empty).toBe(coins === undefined)
})

test('the newest value holds, and the same one again changes nothing', () => {
  const learned = mergeNativeReceiptValue(empty, receipt({}), now)
  expect(mergeNativeReceiptValue(learned, receipt({ createdAt: now + 1000 }), now)).toBe(learned)
  expect(mergeNativeReceiptValue(learned, receipt({ coins: 30, createdAt: now - 1000 }), now)).toBe(learned)
  // Sent in the same moment with another value: neither can be called the newer, so the known one
  // stays.
  expect(mergeNativeReceiptValue(learned, receipt({ coins: 30 }), now)).toBe(learned)
  // One second newer, so 30 / 3 = 10 takes the place of 5.
  const risen = mergeNativeReceiptValue(learned, receipt({ coins: 30, createdAt: now + 1000 }), now)
  expect(risen.receiptValues).toMatchObject([{ giftId: '5655', unitCoins: 10 }])
})

test('what is known of one gift becomes one choice', () => {
  const seen = { name: 'rose', imageUrl: picture('new-rose'), seenAt: tuesday }
  // This sighting has no id, so the receipt and the list below can find it only by its name,
  // without regard to case.
  const observations = rememberTikTokGift([], seen)
  const valued = mergeNativeReceiptValue({ ...empty, observations }, receipt({}), now)
  const byName = directGiftCatalogChoices(valued)
  expect(byName[0]).toMatchObject({ giftId: '5655', name: 'rose', receiptCoins: 5, imageUrl: picture('new-rose') })
  expect(byName).toHaveLength(36)

  const listed = directGiftCatalogChoices(mergeNativeGiftMetadata(valued, [rose], monday))
  // The name comes from the list, but the picture from the sighting, which is a day newer than the
  // list.
  expect(listed[0]).toMatchObject({ ...rose, imageUrl: picture('new-rose'), eventCount: 1, receiptCoins: 5 })
  expect(listed).toHaveLength(36)
  expect(giftCatalogSummary(listed)).toMatch(
    /^36 choices · 1 cached from TikTok · 1 observed on this computer\. 1 received gift values learned\. Last/,
  )

  // With two listed gifts called Rose, the name no longer tells which was seen. The sighting stays
  // a choice of its own, without an id.
  const twoRoses = mergeNativeGiftMetadata(valued, [rose, { giftId: '9', name: 'Rose' }], monday)
  const choices = directGiftCatalogChoices(twoRoses)
  expect(choices.filter(({ eventCount }) => eventCount > 0)).toMatchObject([{ giftId: '', name: 'rose' }])
  expect(uniqueTikTokGift(choices, ' rose')).toBeUndefined()
  expect(uniqueTikTokGift(listed, ' ROSE ')).toBe(listed[0])
  const unnamed = mergeNativeReceiptValue(empty, receipt({ giftName: undefined }), now)
  expect(directGiftCatalogChoices(unnamed)[0]).toMatchObject({ name: 'TikTok gift #5655' })
})

test('gifts that were seen are told apart by their ids, and the oldest of 500 goes first', () => {
  const once = rememberTikTokGift([], { giftId: '5655', name: 'Rose', imageUrl: picture('rose'), seenAt: monday })
  const twice = rememberTikTokGift(once, { giftId: '5655', name: 'Роза', seenAt: tuesday })
  // One id under two names is one gift: the new name holds, while the first picture and the first
  // time are kept.
  expect(twice).toMatchObject([{ name: 'Роза', eventCount: 2, imageUrl: picture('rose'), firstSeenAt: monday }])
  expect(rememberTikTokGift(twice, { giftId: '9', name: 'Роза', seenAt: tuesday })).toHaveLength(2)
  expect(rememberTikTokGift(twice, { name: ' ' })).toEqual(twice)
  const at = (second: number) => new Date(now + second * 1000).toISOString()
  const many = Array.from({ length: 501 }, (_, second) => second).reduce(
    (seen, second) => rememberTikTokGift(seen, { name: `Gift ${second}`, seenAt: at(second) }),
    once,
  )
  // Rose and 501 more make 502, so the two oldest, Rose and Gift 0, are gone. The newest stands
  // first.
  expect([many.length, many[0]!.name, many.at(-1)!.name]).toEqual([500, 'Gift 500', 'Gift 1'])
})
