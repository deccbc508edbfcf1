/*
 * Pins how `alertHeadline` cuts the title of a normalized alert into the parts that a card styles
 * by themselves, and that these parts still add up to the whole title.
 */
import { expect, test } from 'vitest'
import { alertHeadline } from './alert-headline.ts'
import { normalizePageAlert } from './page-alert.ts'

test('a notice of a TikTok LIVE shows who or what it was', () => {
  const notice = { source: 'direct-tiktok', eventType: 'Follow', title: 'TikTok follow notice observed' }
  const alert = normalizePageAlert({ ...notice, message: 'Alice followed the host' })!
  expect(alertHeadline(alert)).toMatchObject({ name: 'Alice', after: ' followed the host' })
  // This notice has no message, so the title is built from `giftName`, which then also counts as
  // the known name.
  const gift = { ...notice, eventType: 'Gift', giftName: 'Hat and Mustache', title: 'Hat and Mustache gift observed' }
  expect(alertHeadline(normalizePageAlert(gift)!)).toMatchObject({ name: 'Hat and Mustache', after: ' just arrived' })
})

test('a gift of several words is shown as one', () => {
  const gift = { eventType: 'Gift', giftName: 'Finger Heart', senderName: 'Max', title: 'Max sent 5 Finger Heart' }
  // The gift's name is masked with as many x's before the search, so number and name match as one
  // and the same positions cut the real words. Unmasked, the match would stop at "5 Finger".
  expect(alertHeadline(normalizePageAlert(gift)!).amount).toBe('5 Finger Heart')
})

// In "Go and see an." the first "an" is in "and", so a shout-out takes the last one. The 2 of
// "2fast" is no amount, because only what follows the name is searched.
test.each([
  ['Follow', 'River', 'River followed', ['', 'River', '']],
  ['Follow', undefined, 'Night Owl followed the channel', ['', 'Night Owl', '']],
  ['follow', undefined, 'New follower!', ['', 'New follower!', '']],
  ['Creator Shoutout', 'nova', 'Go and see nova.', ['Go and see ', 'nova', '']],
  ['Creator Shoutout', 'an', 'Go and see an.', ['Go and see ', 'an', '']],
  ['Gift', 'Lumen', 'Lumen cheered 5,000 Bits!', ['', 'Lumen', '5,000 Bits!']],
  ['Gift', '2fast', '2fast gifted 20 subscriptions', ['', '2fast', '20 subscriptions']],
  ['Super Chat', 'Jo', 'Jo sent a CA$50.00 Super Chat', ['', 'Jo', 'CA$50.00']],
  ['Gift', undefined, 'River — thank you for Rose!', ['', 'River', '']],
  ['Raid', 'Max', 'Max is raiding with 1 viewer', ['', 'Max', '1 viewer']],
  ['Channel Points', 'Pia', 'Pia redeemed 10 push-ups', ['', 'Pia', '']],
])('%s: the hero of "%s / %s"', (eventType, senderName, title, [before, name, amount]) => {
  const headline = alertHeadline(normalizePageAlert({ eventType, senderName, title })!)
  expect(headline).toMatchObject({ before, name, amount })
  expect(headline.before + headline.name + headline.after).toBe(title)
})
