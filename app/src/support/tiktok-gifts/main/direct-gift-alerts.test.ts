/*
 * Checks which notices `DirectGiftAlertBuffer` turns into alerts, and who may read them. Each test
 * has a buffer of its own and passes the time in, so the limits for age and repetition are tested
 * without waiting. Times are seconds after `start`.
 */
import { expect, test } from 'vitest'
import { DirectGiftAlertBuffer } from './direct-gift-alerts.ts'

const start = Date.parse('2026-10-01T20:00:00.000Z')
const at = (seconds: number) => new Date(start + seconds * 1000).toISOString()
const on = { creatorId: 'ada', allowed: true, revision: '7' }
const gift = (giftName: string, seconds: number) => ({ giftName, displayedQuantity: 5, observedAt: at(seconds) })

function titles(buffer: DirectGiftAlertBuffer, { creatorId = 'ada', after = 0 } = {}) {
  return buffer.read(creatorId, after).events.map(({ title }) => title)
}

test('a gift becomes an alert that claims neither a value nor a sender', () => {
  const buffer = new DirectGiftAlertBuffer()
  const imageUrl = 'https://p16.tiktokcdn.com/rose.png'
  buffer.observe([{ ...gift('Rose', 0), senderDisplayName: 'Bo', imageUrl }], on, start)
  expect(buffer.read('ada', 0).events).toEqual([
    {
      id: expect.stringMatching(/^direct-page-[\da-f-]{36}-1$/),
      platform: 'tiktok',
      eventType: 'Gift',
      source: 'direct-tiktok',
      title: 'Rose gift observed',
      message: 'Gift noticed on the TikTok page.',
      giftName: 'Rose',
      giftImageUrl: imageUrl,
      createdAt: at(0),
      alertModuleRevision: '7',
    },
  ])
  // A source that has just opened gets no events but does get the cursor 1, from which it can go
  // on.
  expect(buffer.read('ada', -1)).toEqual({ events: [], cursor: 1 })
  expect(titles(buffer, { creatorId: 'bo' })).toEqual([])
})

test('what happened while alerts were off, or too long ago, never plays', () => {
  const buffer = new DirectGiftAlertBuffer()
  // Rose is marked as seen although alerts are off, so the next call skips it. Lion is 6 seconds
  // old, over the limit of 5.
  buffer.observe([gift('Rose', 0)], { ...on, allowed: false }, start)
  buffer.observe([gift('Rose', 0), gift('Lion', -6)], on, start)
  expect(titles(buffer)).toEqual([])
})

test('the same gift plays every five seconds at most, also after the clock was set back', () => {
  const buffer = new DirectGiftAlertBuffer()
  // The gift at 2 is too close to the one at 0, and the one at 6 plays. At -3600 the distance is
  // 3606 seconds in absolute terms, so it plays too: three alerts.
  for (const seconds of [0, 2, 6, -3600]) buffer.observe([gift('Rose', seconds)], on, start + seconds * 1000)
  expect(buffer.read('ada', 0).cursor).toBe(3)
})

test('follows and subscriptions play in the page’s own words, once in half a minute', () => {
  const buffer = new DirectGiftAlertBuffer()
  // The double space is collapsed, so the third text equals the first and comes only 2 seconds
  // later. The second has other words and plays.
  const texts = ['Alice  followed', 'Alice followed the host', 'Alice followed']
  for (const [seconds, text] of texts.entries()) {
    buffer.observeFollows([{ text, observedAt: at(seconds) }], on, start + seconds * 1000)
  }
  const subscription = { text: 'Bo subscribed', observedAt: at(3), roles: ['moderator'], amount: 5 }
  for (let times = 0; times < 2; times++) buffer.observeSubscriptions([subscription], on, start + 3000)
  // At second 3, Late is 6 seconds old. Early lies 3 seconds ahead, which the age check in `#take`
  // would let through, so it has to be dropped before that.
  buffer.observeSubscriptions(
    [
      { text: 'Late', observedAt: at(-3) },
      { text: 'Early', observedAt: at(6) },
    ],
    on,
    start + 3000,
  )
  const { events } = buffer.read('ada', 0)
  expect(events.map(({ title, message }) => [title, message])).toEqual([
    ['TikTok follow notice observed', 'Alice followed'],
    ['TikTok follow notice observed', 'Alice followed the host'],
    ['TikTok subscription notice observed', 'Bo subscribed'],
  ])
  buffer.clear()
  expect(titles(buffer)).toEqual([])
})
