/*
 * Checks how raw answers become readings, how a reading becomes a label, and when an earlier count
 * outlives a newer reading. Times are set against one fixed moment that is also passed in as the
 * present, so the age limits can be tested to the second.
 */
import { expect, test } from 'vitest'
import {
  mergeViewerReadings,
  normalizeLiveViewers,
  type ViewerReading,
  viewerAccessibleName,
  viewerLabel,
} from './viewer-readings.ts'

const now = Date.parse('2026-05-01T20:00:00.000Z')
const ago = (seconds: number) => new Date(now - seconds * 1000).toISOString()
const checkedAt = ago(10)
const labels = (...input: Parameters<typeof normalizeLiveViewers>) =>
  normalizeLiveViewers(...input).map((reading) => viewerLabel(reading, now))
/**
 * Twitch comes first in the platform order, hence the index 0; TikTok is at 3 and Rumble at 4.
 */
const twitch = (fields: object) => labels([{ platform: 'twitch', status: 'live', checkedAt, ...fields }], null, null)[0]

// Only a real count on a live reading is shown: 0 is one, while null, '12' and -1 are not. A
// reading without a source holds for 120 seconds, so at 121 its count is gone.
test.each([
  [{ viewers: 0 }, '0'],
  [{ viewers: 1234, secret: 'key' }, '1,234'],
  [{ viewers: null }, 'Unavailable'],
  [{ viewers: '12' }, 'Unavailable'],
  [{ viewers: -1 }, 'Unavailable'],
  [{ viewers: 12, checkedAt: ago(121) }, 'Unavailable'],
  [{ viewers: 12, status: 'offline' }, 'Offline'],
])('never takes a missing count for nobody: %j', (fields, label) => {
  expect(twitch(fields)).toBe(label)
})

// Two live streams give no sum, since one person may watch both. Without a list of streams the
// observed row counts instead, hence the 7.
test.each([
  [[{ live: true, viewerCount: 42 }], '42'],
  [[{ live: false, viewerCount: 42 }], 'Offline'],
  [
    [
      { live: true, viewerCount: 42 },
      { live: true, viewerCount: 1 },
    ],
    'Unavailable',
  ],
  [undefined, '7'],
])('reads Rumble’s own figures where there are any: %j', (streams, label) => {
  const observed = [{ platform: 'rumble', status: 'live', viewers: 7, checkedAt }]
  expect(labels(observed, { streams, sampledAt: checkedAt }, null)[4]).toBe(label)
})

test('shows TikTok’s count as its page writes it, for 90 seconds', () => {
  const direct = { platform: 'tiktok', source: 'direct-tiktok', status: 'live', displayText: '1.2K' }
  // The second is one second past the 90 that a TikTok reading holds. The third is fresh, but its
  // text doesn't start with a digit and is dropped.
  const shown = [{ checkedAt }, { checkedAt: ago(91) }, { checkedAt, displayText: '<b>9</b>' }]
  expect(shown.map((fields) => labels([], null, { ...direct, ...fields })[3])).toEqual([
    '1.2K',
    'Unavailable',
    'Unavailable',
  ])
})

const live: ViewerReading = { platform: 'twitch', status: 'live', viewers: 120, checkedAt, streamId: 'a' }
const tiktok = (status: 'live' | 'unavailable', seconds: number, displayText?: string): ViewerReading => ({
  platform: 'tiktok',
  source: 'direct-tiktok',
  status,
  checkedAt: ago(seconds),
  ...(displayText && { displayText }),
})

// A count is carried over only if it is fresh and the next reading has neither a count nor a sign
// of the end. An offline status, a different stream id, or an unavailable TikTok page is such a
// sign. The late TikTok count loses because it was checked 20 seconds ago, and the reading already
// held only 5.
test.each<[string, ViewerReading, ViewerReading, string]>([
  ['a failed look', live, { platform: 'twitch', status: 'error' }, '120 (last known)'],
  ['the end', live, { platform: 'twitch', status: 'offline', checkedAt }, 'Offline'],
  ['another stream', live, { platform: 'twitch', status: 'live', checkedAt, streamId: 'b' }, 'Unavailable'],
  ['an old count', { ...live, checkedAt: ago(130) }, { platform: 'twitch', status: 'error' }, 'Unavailable'],
  ['TikTok’s end', tiktok('live', 20, '8'), tiktok('unavailable', 5), 'Unavailable'],
  ['a late TikTok count', tiktok('unavailable', 5), tiktok('live', 20, '8'), 'Unavailable'],
  ['a TikTok count', tiktok('live', 20, '8'), tiktok('live', 5, '9'), '9'],
])('keeps the last count only while it may still be true: %s', (_, before, next, label) => {
  const [merged] = mergeViewerReadings([before], [next], now)
  expect(viewerLabel(merged!, now)).toBe(label)
})

test('says each count whole to whoever can’t see the page', () => {
  const said = ['123', '1', '45 (last known)', 'Offline', 'Unavailable'].map((label) =>
    viewerAccessibleName('kick', label),
  )
  expect(said).toEqual([
    'Kick: 123 viewers',
    'Kick: 1 viewer',
    'Kick: 45 viewers, last known',
    'Kick: offline',
    'Kick: viewer count unavailable',
  ])
})
