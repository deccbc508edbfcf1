/*
 * Pins down which picture addresses are accepted and when a gift's picture is found, with tables
 * of cases run against a small list in which two gifts share a name.
 */
import { expect, test } from 'vitest'
import { resolveTikTokGiftImage, type TikTokGiftCatalogEntry, tikTokGiftImageUrl } from './gift-pictures.ts'

// Parsing lowercases the host, so the first case passes; `nottiktokcdn.com` fails because a
// subdomain must end in a dot plus the domain.
test.each([
  ['https://p16.TikTokCDN.com/rose.png', 'https://p16.tiktokcdn.com/rose.png'],
  ['http://p16.tiktokcdn.com/rose.png', ''],
  ['https://ada@p16.tiktokcdn.com/rose.png', ''],
  ['https://p16.tiktokcdn.com:8443/rose.png', ''],
  ['https://nottiktokcdn.com/rose.png', ''],
  [`https://p16.tiktokcdn.com/${'a'.repeat(2000)}`, ''],
  ['/asset/rose', ''],
])('%s is shown as "%s"', (address, shown) => {
  expect(tikTokGiftImageUrl(address)).toBe(shown)
})

const picture = (name: string) => `https://p16.tiktokcdn.com/${name}.png`
const entry = (giftId: string, name: string, file: string): TikTokGiftCatalogEntry => ({
  giftId,
  name,
  imageUrl: picture(file),
  coinValue: 0,
  firstSeenAt: '',
  lastSeenAt: '',
  eventCount: 0,
  catalogSource: 'tiktok',
})
/**
 * Two ids under the name Lion make a lookup by that name ambiguous, so it gives nothing.
 */
const gifts = [entry('5655', 'Rose', 'rose'), entry('7', 'Lion', 'lion'), entry('8', 'Lion', 'other-lion')]

test.each([
  ['by its id, whatever its name', { giftId: '5655', giftName: 'Роза' }, picture('rose')],
  ['not by its name when the id is unknown', { giftId: '1', giftName: 'Rose' }, ''],
  ['by its name alone', { giftName: ' rose ' }, picture('rose')],
  ['not by a name that two gifts have', { giftName: 'Lion' }, ''],
  ['not on another platform', { platform: 'YouTube', giftId: '5655' }, ''],
])('a gift’s picture is found %s', (_, event, found) => {
  // `event` is spread last, so that a case can replace the platform.
  expect(resolveTikTokGiftImage({ platform: 'TikTok', eventType: 'Gift', ...event }, gifts)).toBe(found)
})
