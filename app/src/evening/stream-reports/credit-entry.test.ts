import { expect, test } from 'vitest'
import { creditEntry } from './credit-entry.ts'

test.each([
  ['Follow', '', 'followers'],
  ['Gift', 'Rose', 'gifts'],
  ['Gift', 'Bits', 'donations'],
  ['Gift', 'Gifted Subscription', 'subscriptions'],
  ['Membership', 'YouTube Membership', 'subscriptions'],
  ['KICKs', '', 'donations'],
  ['Super Chat', '', 'donations'],
  ['Rant', '', 'donations'],
  ['Incoming Raid', '', 'raids'],
  ['Creator Shoutout', '', undefined],
])('the credits thank for "%s" %s under %s', (eventType, giftName, category) => {
  expect(creditEntry({ eventType, giftName, title: 'Avery' })?.category).toBe(category)
})
