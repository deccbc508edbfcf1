/*
 * Checks the two halves of a test alert: the store that holds published tests for a short while,
 * and the event that a test request is turned into. Each reader of the store keeps its own cursor,
 * so reading takes nothing away from the others.
 */
import { expect, test } from 'vitest'
import { localEventFamily } from './alert-family.ts'
import type { LocalAlertRule } from './local-alert-config.ts'
import { testAlertEvent } from './local-test-alerts.ts'
import { RecentEvents } from './recent-events.ts'
import { resolveLocalAlertRule } from './resolve-alert-rule.ts'

test('every browser source gets a test once, as long as it is fresh', () => {
  const tests = new RecentEvents()
  const titles = (after: number, now: number) => tests.read(after, now).events.map(({ title }) => title)
  tests.publish({ title: 'first' }, 1000)
  expect([titles(0, 1100), titles(0, 1200)]).toEqual([['first'], ['first']])
  tests.publish({ title: 'second' }, 1400)
  // A cursor is the number of the last test read: after 1 only the second is new, after 2 nothing
  // is.
  expect([titles(1, 1500), titles(2, 1500)]).toEqual([['second'], []])
  // Only two tests were published, so a cursor of 12 can't come from this store. Its reader gets
  // whatever is still fresh instead of waiting for number 13.
  const fromEarlierRun = 12
  expect(titles(fromEarlierRun, 1500)).toEqual(['first', 'second'])
  // At 31,000 the first test is 30,000 ms old and gone, while the second, at 29,600 ms, remains.
  // The cursor stays at 2 even once the store is empty.
  expect(tests.read(0, 31_000)).toEqual({ events: [{ title: 'second' }], cursor: 2 })
  expect(tests.read(0, 31_400)).toEqual({ events: [], cursor: 2 })
  // None of these is older than 200 ms when read, so it is their number that drops the first
  // fifty.
  for (let at = 0; at < 100; at++) tests.publish({ title: `${at}` }, 40_000 + at)
  expect([titles(0, 40_200).length, titles(0, 40_200)[0]]).toEqual([50, '50'])
})

test('a test takes the form of the event that it stands for', () => {
  const form = (input?: object) => testAlertEvent(input, 'id', 0)
  expect(form()).toEqual({
    id: 'test-id',
    createdAt: '1970-01-01T00:00:00.000Z',
    platform: 'twitch',
    eventType: 'follow',
    title: 'New follower!',
    message: 'Test Viewer triggered a test follow alert.',
  })
  const rose = { giftName: 'Rose', giftId: '5655', giftQuantity: 1, senderName: 'Test Viewer' }
  expect(form({ platform: 'TikTok', eventType: 'Gift', detail: ' Rose ', giftId: '5655' })).toMatchObject(rose)
  const friend = form({ eventType: 'follow', detail: 'Ada' })
  // The rule for everyone stands first, yet the one that names the viewer must win.
  const alerts = ['', 'Ada'].map((detail) => ({ id: detail, platform: 'twitch', eventType: 'follow', detail }))
  expect(resolveLocalAlertRule(friend, alerts as LocalAlertRule[])?.id).toBe('Ada')
  expect(form({ eventType: 'gifted-sub' })).toMatchObject({ eventType: 'gift', giftName: 'Gifted Subscription' })
  expect(form({ eventType: 'points-wheel' })).toMatchObject({ platform: 'QIV Control', eventType: 'Points Wheel' })
  const redemption = form({ platform: 'kick', eventType: 'channel-points', detail: 'Hydrate' })
  expect(redemption).toMatchObject({ platform: 'Kick', title: 'Test Viewer redeemed Hydrate' })
  expect(localEventFamily(redemption.eventType)).toBe('channel-points')
})
