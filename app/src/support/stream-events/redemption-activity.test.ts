/*
 * Checks how an alert poll's answer becomes activity rows: which redemptions are kept, where the
 * cursor ends up and when the fields for reading aloud are added.
 */
import { expect, test } from 'vitest'
import { channelPointsActivityEvents } from './redemption-activity.ts'

const createdAt = '2026-05-01T20:00:00.000Z'
const item = (seq: number | string, more: object = {}) => ({
  seq,
  platform: 'Twitch',
  title: 'Ada redeemed Hydrate',
  createdAt,
  ...more,
})
const read = (items: unknown[], after = 0, cursor = 0) => channelPointsActivityEvents({ cursor, items }, after)

test('only new and complete redemptions become rows', () => {
  // The read starts after 10, so the first item is already known, while a position given as text
  // still counts. The others fall out for their platform, their empty title or being no record.
  const items = [
    item(10),
    item('20', { message: 'Cheers' }),
    item(30, { platform: 'Kick' }),
    item(31, { platform: 'YouTube' }),
    item(32, { title: '' }),
    null,
  ]
  const { cursor, events } = read(items, 10, 30)
  expect(cursor).toBe(30)
  expect(events).toEqual([
    {
      id: -20,
      platform: 'Twitch',
      eventType: 'Channel Points',
      title: 'Ada redeemed Hydrate',
      message: 'Cheers',
      createdAt,
    },
    { id: -30, platform: 'Kick', eventType: 'Channel Points', title: 'Ada redeemed Hydrate', message: '', createdAt },
  ])
})

test('the cursor never goes back and passes what was too much to read', () => {
  expect(channelPointsActivityEvents(undefined, 5)).toEqual({ cursor: 5, events: [] })
  expect(read([], 5, 3).cursor).toBe(5)
  // Of 60 items the last 50 are read, 11 to 60. The cursor still reaches 60, so the first ten
  // aren't asked for again.
  const { cursor, events } = read(Array.from({ length: 60 }, (_, seq) => item(seq + 1)))
  expect([cursor, events.length]).toEqual([60, 50])
})

test('a viewer’s words are read aloud only where there are some, for rewards with a usable id', () => {
  const viewer = { readAloud: true, viewer: 'Ada', viewerLogin: 'ada', viewerId: '7' }
  // The second item allows reading aloud but has no message, and its reward id contains a space,
  // so it loses both groups of fields yet remains a row.
  const [spoken, silent] = read([
    item(1, { ...viewer, message: 'Hi', rewardId: 'song_1', rewardTitle: 'Song' }),
    item(2, { ...viewer, message: '', rewardId: 'a song', rewardTitle: 'Song' }),
  ]).events
  expect(spoken).toMatchObject({
    readAloud: true,
    viewerName: 'Ada',
    viewerLogin: 'ada',
    viewerId: '7',
    rewardId: 'song_1',
  })
  for (const field of ['readAloud', 'viewerName', 'rewardId']) expect(silent).not.toHaveProperty(field)
})
