/*
 * Pins down how repeated follows are held back: how a viewer is recognised, when a window lets
 * another follow through, what passes regardless, and how the record stays bounded. Each test
 * makes its own `FollowsSeen`, so nothing is remembered between them.
 */
import { expect, test } from 'vitest'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { type FollowRepeatWindow, FollowsSeen, followViewerKey, mostFollowsSeen } from './follow-repeat.ts'

const HOUR = 3_600_000
const follow = (id: string, platform = 'Twitch'): AlertEvent => ({
  id,
  platform,
  eventType: 'Follow',
  title: 'Nova followed',
})

// An empty key means that no viewer can be told, and `filter` lets such a follow pass. A platform
// with a bar in it gets none, because the bar separates platform from name.
test.each<[AlertEvent, string]>([
  [{ title: 'NightOwl99 followed your channel' }, 'twitch|nightowl99'],
  [{ title: 'Nova followed', senderName: ' Super Nova ' }, 'twitch|super nova'],
  [{ title: 'Someone followed' }, ''],
  [{ title: 'A new follower' }, ''],
  [{ platform: 'a|b', senderName: 'Nova' }, ''],
  [
    { platform: 'tiktok', source: 'direct-tiktok', title: 'TikTok follow notice observed', message: 'Alice  followed' },
    'tiktok|alice',
  ],
  [{ source: 'direct-tiktok', title: 'TikTok follow notice observed', message: 'Bob joined via follow-message' }, ''],
])('the viewer of %j is "%s"', (event, key) => {
  expect(followViewerKey({ platform: 'Twitch', ...event })).toBe(key)
})

// The distance in time counts in both directions: 400 days back is more than 24 hours, so that
// follow shows. "always" has length 0, which no distance is below, and "first" is endless.
test.each<[FollowRepeatWindow, number, boolean]>([
  ['1h', 0.5, false],
  ['1h', 2, true],
  ['24h', 1, false],
  ['24h', 25, true],
  ['24h', -400 * 24, true],
  ['7d', 6 * 24, false],
  ['first', 400 * 24, false],
  ['always', 0, true],
])('with "%s", a viewer who follows again after %d hours shows: %s', (window, hours, shown) => {
  const seen = new FollowsSeen()
  seen.filter([follow('1')], '24h', 0)
  const again = seen.filter([follow('2')], window, hours * HOUR)
  expect(again).toEqual({ events: shown ? [follow('2')] : [], news: shown })
})

test('the same follow reaches a second browser source; tests, raids and other platforms always pass', () => {
  const seen = new FollowsSeen()
  seen.filter([follow('1')], 'first', 0)
  // In turn: the remembered event itself, a test id, a viewer key of another platform, and an
  // event that is no follow.
  const others = [follow('1'), follow('test-2'), follow('3', 'Kick'), { ...follow('4'), eventType: 'Raid' }]
  expect(seen.filter(others, 'first', HOUR).events).toEqual(others)
})

test('a busy platform never pushes out the viewers of a quiet one', () => {
  // 2010 viewers at times 0 to 2009: the newest 2000 stay, so 9 is the last one forgotten, and the
  // Kick viewer makes 2001.
  const busy = Array.from({ length: mostFollowsSeen + 10 }, (_, at) => [`twitch|${at}`, { eventId: '1', at }])
  const seen = Object.keys(
    new FollowsSeen({ ...Object.fromEntries(busy), 'kick|nova': { eventId: '1', at: 0 } }).toJSON(),
  )
  expect(seen).toHaveLength(mostFollowsSeen + 1)
  expect(seen).not.toContain('twitch|9')
  expect(seen).toContain('kick|nova')
})

test('a damaged record keeps what can be read of it', () => {
  const nova = { eventId: '1', at: 5 }
  // The three that are dropped have an event id that is a number, no record at all, and a key
  // without a platform.
  const saved = { 'kick|nova': nova, 'kick|ada': { eventId: 1, at: 5 }, 'kick|ben': null, ben: nova }
  expect(new FollowsSeen(saved).toJSON()).toEqual({ 'kick|nova': nova })
})
