import { expect, test } from 'vitest'
import { GiftStreaks } from './gift-streaks.ts'

const START = Date.parse('2026-10-01T20:00:00Z')

test.each([
  ['the page is reloaded in the middle of it', 2, 30, true],
  ['the page was reloaded more than a minute ago', 2, 61, false],
  ['the page wasn’t reloaded', 1, 30, false],
])('a viewer’s second Rose joins the first: %s', (_, loading, seconds, joins) => {
  const streaks = new GiftStreaks()
  const rose = (at: number) => ({
    giftName: 'Rose',
    senderDisplayName: 'Ada',
    displayedQuantity: 1,
    imageUrl: '',
    observedAt: new Date(at).toISOString(),
  })
  const [first] = streaks.join([rose(START)], 1, START)
  const later = START + seconds * 1000
  const [second] = streaks.join([rose(later)], loading, later)
  expect(second!.observedAt === first!.observedAt).toBe(joins)
})
