/*
 * Covers live times entered by hand, the reading of stored analytics and whole report files, and
 * the wording of durations. Reports come from `startStreamRecap` and `finishStreamRecap`, and a
 * fixed `now` of 20:00 is passed wherever the clock matters, so the results don't depend on when
 * the tests run.
 */
import { expect, test } from 'vitest'
import { finishStreamRecap, startStreamRecap } from './recap-session.ts'
import { parseStoredRecaps } from './stored-recaps.ts'
import { durationLabel, editLiveWindow, liveDuration, parseStreamAnalytics } from './stream-analytics.ts'
import type { StreamRecap } from './stream-recap.ts'

const at = (time: string) => `2026-10-07T${time}:00.000Z`
const now = Date.parse(at('20:00'))

test('live times of several platforms count once, and the report keeps its own', () => {
  const recap = startStreamRecap({ now: at('18:30') })
  const edited = editLiveWindow(
    editLiveWindow(recap, 'twitch', at('18:15'), at('19:15'), now),
    'kick',
    at('18:45'),
    at('20:00'),
    now,
  )
  // 18:15 to 19:15 and 18:45 to 20:00 overlap by half an hour, so together they make 105 minutes,
  // or 6300 seconds, and not 135 minutes.
  expect(liveDuration(edited.analytics?.live, now)).toBe(6300)
  expect(liveDuration(edited.analytics?.live, now, 'twitch')).toBe(3600)
  expect(liveDuration(undefined)).toBeNull()
  expect(edited.startedAt).toBe(recap.startedAt)
})

// In order: an unknown platform, an end before the start, a start after `now`, an unreadable
// start, and a missing end. The last is refused only because the report has ended.
test.each([
  ['steam', at('18:00'), at('19:00'), 'Choose a supported platform.'],
  ['all', at('19:00'), at('18:00'), 'Enter valid live times'],
  ['all', at('21:00'), '', 'Enter valid live times'],
  ['all', 'soon', '', 'Enter valid live times'],
  ['all', at('18:00'), '', 'Enter an end time for a completed stream.'],
])('refuses %s from %s to %s', (platform, start, end, sentence) => {
  const ended = finishStreamRecap(startStreamRecap({ now: at('18:00') }), at('19:00'))
  expect(() => editLiveWindow(ended, platform, start, end, now)).toThrow(sentence)
})

test('a report that never counted by the minute doesn’t begin to when a live time is entered', () => {
  const old: StreamRecap = { ...startStreamRecap({ now: at('18:00') }), analytics: undefined }
  const edited = editLiveWindow(old, 'all', at('18:00'), undefined, now)
  expect(edited.analytics).toMatchObject({ collectedFrom: '', minutes: {}, live: { all: { source: 'manual' } } })
  // Finishing the report doesn't close a live time that was entered without an end.
  expect(finishStreamRecap(edited).analytics?.live?.all?.endedAt).toBeUndefined()
})

test('reads stored analytics as far as they are sound', () => {
  const stored = {
    version: 1,
    collectedFrom: at('18:00'),
    minutes: { '-1': {}, 3000: {}, 0: { twitch: { chat: Infinity, support: -1, raid: 2 } } },
    chatters: { twitch: ['ada'] },
    live: { all: { source: 'manual', startedAt: at('19:00'), endedAt: at('18:00') } },
  }
  // Minute 3000 lies beyond the 2880 allowed, 'ada' isn't a digest of 64 hex digits, and the live
  // window ends before it starts. Each is dropped alone, while the raid count beside two bad
  // numbers survives.
  expect(parseStreamAnalytics(stored)).toEqual({
    version: 1,
    collectedFrom: at('18:00'),
    audience: [],
    minutes: { 0: { twitch: { chat: 0, support: 0, raid: 2 } } },
    gifts: [],
    chatters: { twitch: [] },
    live: {},
  })
  // Another version is refused as a whole, not read in part.
  expect(parseStreamAnalytics({ ...stored, version: 2 })).toBeUndefined()
})

test('reads a file of reports as far as it is sound', () => {
  const recap = { id: 'a', startedAt: at('18:00'), totals: { chat: '7.9', raid: -2 } }
  const { active, history } = parseStoredRecaps(
    JSON.stringify({ active: { id: 3 }, history: [recap, { id: 3 }, null] }),
  )
  expect(active).toBeUndefined()
  expect(history).toHaveLength(1)
  expect(history[0]).toMatchObject({ name: 'Stream session', totals: { chat: 7, raid: 0, giveaway: 0 }, moments: [] })
  expect(history[0]).not.toHaveProperty('eventsByPlatform')
  expect(parseStoredRecaps('not-json')).toEqual({ history: [] })
})

// Labels round down to whole minutes, and hours don't roll over into days: 90,000 seconds are 1500
// minutes, hence 25h 0m.
test.each([
  [null, 'Not recorded'],
  [59, '0m'],
  [3599, '59m'],
  [3600, '1h 0m'],
  [90_000, '25h 0m'],
])('%s seconds read %s', (seconds, words) => {
  expect(durationLabel(seconds)).toBe(words)
})
