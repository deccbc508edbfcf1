/*
 * Runs event types through `creditEntry` and compares the category; each event also carries the
 * gift name Bits, which must not sway the result toward donations.
 */
import { expect, test } from 'vitest'
import { creditEntry } from './credit-entry.ts'

test.each([
  ['Follow', 'followers'],
  ['Gift', 'gifts'],
  ['Gifted Subscription', 'subscriptions'],
  ['Membership', 'subscriptions'],
  ['KICKs', 'donations'],
  ['Super Chat', 'donations'],
  ['Rant', 'donations'],
  ['Incoming Raid', 'raids'],
  ['Creator Shoutout', undefined],
])('the credits thank for "%s" under %s', (eventType, category) => {
  expect(creditEntry({ eventType, giftName: 'Bits', title: 'Avery' })?.category).toBe(category)
})
