/*
 * Checks when `GiftStreaks` gives a repeated notice the time of the first. Each case sends one
 * Rose, then another after some seconds, with or without a row key.
 */
import { expect, test } from 'vitest'
import { GiftStreaks } from './gift-streaks.ts'

const START = Date.parse('2026-10-01T20:00:00Z')

test.each([
  ['the page is reloaded in the middle of it', 2, 30, undefined, true],
  ['the page was reloaded more than a minute ago', 2, 61, undefined, false],
  ['the page wasn’t reloaded', 1, 30, undefined, false],
  ['TikTok’s record says that it is the same', 2, 90, 'a', true],
  ['TikTok’s record says that it is another one', 2, 30, 'b', false],
])('a viewer’s second Rose joins the first: %s', (_, loading, seconds, record, joins) => {
  const streaks = new GiftStreaks()
  const rose = (at: number, rowKey = '') => ({
    ...(rowKey && { rowKey }),
    giftName: 'Rose',
    senderDisplayName: 'Ada',
    displayedQuantity: 1,
    imageUrl: '',
    observedAt: new Date(at).toISOString(),
  })
  // Both notices have a row key or neither has. With one, the key alone decides, even after 90
  // seconds; without one, a new loading within 60 seconds does.
  const [first] = streaks.join([rose(START, record && 'a')], 1, START)
  const later = START + seconds * 1000
  const [second] = streaks.join([rose(later, record)], loading, later)
  expect(second!.observedAt === first!.observedAt).toBe(joins)
})
