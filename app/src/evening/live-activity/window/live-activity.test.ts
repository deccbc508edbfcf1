/*
 * Checks the words on the cards first, then how LiveActivity filters, limits and passes on what it
 * receives. The LiveActivity tests begin with setStatus, because events and gifts are dropped
 * until a creator is known, and gifts also need a connected direct source. News callbacks are
 * spies, so a test can tell what was shown from what was passed on.
 */
import { expect, test, vi } from 'vitest'
import { quietStatus } from '../../../base/core/status.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { createLiveActivityItem } from './activity-card.ts'
import { type GiftNews, LiveActivity } from './live-activity.ts'

/**
 * Takes the text lines in document order, so the expectations also fix which line comes first.
 */
const words = (event: AlertEvent) =>
  [...createLiveActivityItem(event).querySelectorAll('b, p')].map(({ textContent }) => textContent)

/**
 * Has no giftQuantity, so a payment that can't be told as a sum reads ×1.
 */
const superChat = (paid: object): AlertEvent => ({
  platform: 'YouTube',
  eventType: 'Super Chat',
  giftName: 'Super Chat',
  senderName: 'Jo',
  support: { kind: 'super-chat', units: 1, ...paid },
})

// Covers the fallbacks as well: no title shows the type, an unreadable time is left out, a blank
// message gets no line, 2.7 gifts count as 2, and markup in a name stays plain text.
test.each<[AlertEvent, string[]]>([
  [{ platform: 'Twitch', eventType: 'Follow', title: 'Ada followed' }, ['Ada followed', 'Twitch · Follow']],
  [
    { platform: 'shopify', eventType: 'purchase', title: 'Ada bought a mug' },
    ['Ada bought a mug', 'Shopify · Purchase'],
  ],
  [{ platform: 'Twitch', eventType: 'Follow', createdAt: 'soon' }, ['Follow', 'Twitch · Follow']],
  [
    { platform: 'Twitch', eventType: 'Channel Points', title: 'Zoe redeemed Hydrate', message: ' drink! ' },
    ['Zoe redeemed Hydrate', '“drink!”', 'Twitch · Channel Points'],
  ],
  [
    { platform: 'Kick', eventType: 'Channel Points', title: 'Zoe redeemed Hydrate', message: ' ' },
    ['Zoe redeemed Hydrate', 'Kick · Channel Points'],
  ],
  [
    { platform: 'TikTok', eventType: 'Gift', giftName: 'Rose', giftQuantity: 2.7, senderName: '<b>Ada</b>' },
    ['<b>Ada</b>', 'Rose', '×2', 'TikTok · Gift'],
  ],
  [superChat({ valueCents: 550, currency: 'EUR' }), ['Jo', 'Super Chat', '€5.50', 'YouTube · Super Chat']],
  [superChat({ valueCents: 550, currency: 'euros' }), ['Jo', 'Super Chat', '×1', 'YouTube · Super Chat']],
])('%o is shown with what happened first', (event, lines) => expect(words(event)).toEqual(lines))

test('a picture comes only from TikTok’s own hosts, and only for its gifts', () => {
  const picture = (change: AlertEvent) =>
    createLiveActivityItem({
      platform: 'tiktok',
      giftName: 'Rose',
      giftImageUrl: 'https://p16.tiktokcdn.com/rose.png',
      ...change,
    }).querySelector('img')?.src
  // The same address is dropped once the platform isn't TikTok, and a foreign host is dropped even
  // for TikTok.
  expect([
    picture({}),
    picture({ platform: 'Twitch' }),
    picture({ giftImageUrl: 'https://example.com/a.png' }),
  ]).toEqual(['https://p16.tiktokcdn.com/rose.png', undefined, undefined])
})

test('each event is shown once, twenty at most, and none to the next creator', () => {
  const received = vi.fn()
  const activity = new LiveActivity({ event: received })
  const rows = () => [...activity.events.querySelectorAll('li b')].map(({ textContent }) => textContent)
  // No creator is set yet, so this event is neither listed nor told.
  activity.receiveAlert({ id: 0, title: 'for nobody' })
  activity.setStatus(quietStatus(), 'ada')
  // Sends the ids 1, 1 and 2 to 22: 23 calls for 22 different events.
  for (const id of [1, 1, ...Array.from({ length: 21 }, (_, place) => place + 2)]) {
    activity.receiveAlert({ id, title: `event ${id}` })
  }
  // The repeated 1 is ignored, so 22 are told. Twenty rows remain with the newest on top, which
  // drops events 1 and 2.
  expect([rows().length, rows()[0], rows().at(-1), received.mock.calls.length]).toEqual([20, 'event 22', 'event 3', 22])
  activity.setStatus(quietStatus(), 'ben')
  expect(rows()).toEqual([])
})

test('TikTok’s page shows its gifts only while it is read, and a repeated list moves nothing', () => {
  const activity = new LiveActivity()
  // Overrides the connection alone; the test relies on quietStatus naming the direct source
  // already.
  const connected = { ...quietStatus(), directTikTok: { connected: true, state: 'observing', handle: 'ada' } }
  const rose = { giftName: 'Rose', displayedQuantity: 3, observedAt: new Date().toISOString() }
  activity.setStatus(quietStatus(), 'ada')
  // The page isn't connected yet, so the gift is dropped and not kept for later.
  activity.receiveDirectGifts('ada', [rose])
  expect(activity.gifts.querySelector('li')).toBe(null)
  activity.setStatus(connected as never, 'ada')
  activity.receiveDirectGifts('ben', [rose])
  // The list arrives oldest first and is shown reversed, so the rose without a sender ends up on
  // top.
  activity.receiveDirectGifts('ada', [{ ...rose, senderDisplayName: 'Bo' }, rose])
  const first = activity.gifts.querySelector('li')!
  expect(first.textContent).toContain('Sender unavailableRoseDisplayed ×3')
  activity.receiveDirectGifts('ada', [{ ...rose, senderDisplayName: 'Bo' }, rose])
  // Compares the element itself: an equal list must not rebuild the rows, even with the same text.
  expect(activity.gifts.querySelector('li')).toBe(first)
})

// A streak is one gift whose number grows. The news hands out functions instead of values, so the
// chat's card and the gift's worth can change after the single call.
test('the chat hears once of a gift on TikTok’s page, whose card and worth follow the streak', () => {
  const gift = vi.fn<(gift: GiftNews) => void>()
  const activity = new LiveActivity({ gift })
  activity.setStatus({ ...quietStatus(), directTikTok: { connected: true, state: 'observing' } } as never, 'ada')
  const rose = { giftName: 'Rose', senderDisplayName: 'Bo', displayedQuantity: 1, observedAt: new Date().toISOString() }
  // A minute old, past the fifteen seconds in which a gift is news. It is remembered but not told,
  // so the first call is about the rose.
  const old = { ...rose, giftName: 'Lion', observedAt: new Date(Date.now() - 60_000).toISOString() }
  activity.receiveDirectGifts('ada', [old, rose], { Rose: 1 })
  const [{ card, isSmall }] = gift.mock.calls[0]!
  const { textContent } = card()
  expect([textContent, isSmall()]).toEqual([expect.stringContaining('RoseDisplayed ×1'), true])
  // Asking again makes a new card, and the card made last is the one that later updates refill.
  const shown = card()
  activity.receiveDirectGifts('ada', [old, { ...rose, displayedQuantity: 120 }], { Rose: 1 })
  // At one coin each, 1 rose is below the limit of 100 and small, while 120 roses are not.
  expect([shown.textContent, isSmall()]).toEqual([expect.stringContaining('RoseDisplayed ×120'), false])
  expect(gift).toHaveBeenCalledOnce()
})
