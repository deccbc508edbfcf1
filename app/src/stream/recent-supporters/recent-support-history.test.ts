/*
 * Checks which supporters the history keeps, from the service and from TikTok's page. Times are
 * seconds around a fixed `now`, which the direct methods are given, so the clock has no say.
 * Several batches are sent twice to prove that repeats add nothing.
 */
import { expect, test } from 'vitest'
import { RecentSupportHistory } from './recent-support-history.ts'

const now = Date.parse('2026-10-29T18:00:00Z')
const at = (seconds: number) => new Date(now + seconds * 1000).toISOString()
const event = (id: number, more: object = {}) => ({
  id,
  platform: 'Twitch',
  eventType: 'Follow',
  title: `viewer ${id} followed`,
  createdAt: at(0),
  ...more,
})
const titles = (history: RecentSupportHistory, creatorId = 'ada') => history.list(creatorId).map(({ title }) => title)

test('the newest twelve are kept, each once, and only for the creator in force', () => {
  const history = new RecentSupportHistory()
  const events = Array.from({ length: 30 }, (_, place) => event(place + 1))
  for (const _ of [1, 2]) history.receive('ada', events)
  // Of the ids 1 to 30 the last twelve stay, 19 to 30.
  expect(history.list('ada').map(({ id }) => id)).toEqual(Array.from({ length: 12 }, (_, place) => place + 19))
  // The order matters: asking for 'ben' empties the history, so 'ada' has nothing left afterwards.
  expect([titles(history, 'ben'), titles(history)]).toEqual([[], []])
})

test('rows that name nobody, belong to the service or come from TikTok’s own page are left out', () => {
  const history = new RecentSupportHistory()
  history.receive(
    'ada',
    [
      event(1),
      event(2, { platform: 'Kick', title: 'viewer 1 followed' }),
      event(3, { platform: 'QIV Control' }),
      event(4, { platform: 'TikTok' }),
      event(5, { createdAt: 'bad' }),
      event(-6),
      'nothing',
    ],
    true,
  )
  // Event 2 stays although its title names viewer 1, because rows are told apart by id and not by
  // title.
  expect(history.list('ada').map(({ id }) => id)).toEqual([1, 2])
})

test('what TikTok’s page shows is news for two minutes, and never twice', () => {
  const history = new RecentSupportHistory()
  const rose = { giftName: 'Rose', displayedQuantity: 3, senderDisplayName: 'Friendly Name', observedAt: at(-1) }
  // The limit is 120 seconds, so the gift at -121 is dropped and the one at -1 stays.
  for (const _ of [1, 2]) history.receiveDirect('ada', [rose, { ...rose, observedAt: at(-121) }], now)
  // Time, sender and gift are the same, so this is the same streak: its title goes from 3 to 5 and
  // no row is added.
  history.receiveDirect('ada', [{ ...rose, displayedQuantity: 5 }], now)
  // Notices may be up to 5 seconds ahead: 4 passes and 6 doesn't. The invisible mark at the end
  // must not reach the title.
  const notices = [-121, -1, 4, 6].map((seconds) => ({
    text: `Bo subscribed ${seconds}\u200e`,
    observedAt: at(seconds),
  }))
  for (const _ of [1, 2]) history.receiveDirectNotices('ada', [...notices, { text: 'x' }], 'Subscription', now)
  // Numbers fall by one for each row that is added; notices that are refused or repeated use none
  // up.
  expect(history.list('ada').map(({ viewer, ...row }) => row)).toEqual([
    { id: -1, platform: 'TikTok', eventType: 'Gift', title: 'Friendly Name sent 5 × Rose', createdAt: at(-1) },
    { id: -2, platform: 'TikTok', eventType: 'Subscription', title: 'Bo subscribed -1', createdAt: at(-1) },
    { id: -3, platform: 'TikTok', eventType: 'Subscription', title: 'Bo subscribed 4', createdAt: at(4) },
  ])
})
