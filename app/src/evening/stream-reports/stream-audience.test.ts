/*
 * Checks what can be concluded from scattered viewer samples: averages, peaks, live time, separate
 * broadcasts and chat rates. Small builders make live, offline and error samples on one fixed day,
 * and the tests pass the end or the current time explicitly where freshness matters. Other cases
 * cover which readings are accepted, how they are trimmed, and how time on two platforms is
 * merged.
 */
import { expect, test } from 'vitest'
import { startStreamRecap } from './recap-session.ts'
import {
  appendAudienceObservations,
  audienceMetrics,
  chatRateComparison,
  observedLiveDuration,
  parseAudienceObservations,
} from './stream-audience.ts'
import type { AudienceObservation } from './stream-recap.ts'

/**
 * Takes '10:00', or a longer time with seconds and milliseconds for cases at the very edge of
 * freshness.
 */
const at = (time: string) => `2026-10-08T${time.length === 5 ? `${time}:00.000` : time}Z`
const live = (time: string, viewers?: number, fields: Partial<AudienceObservation> = {}): AudienceObservation => ({
  platform: 'twitch',
  status: 'live',
  checkedAt: at(time),
  streamId: 'a',
  ...(viewers !== undefined && { viewers }),
  ...fields,
})
const not = (time: string, status: 'offline' | 'error'): AudienceObservation => ({
  platform: 'twitch',
  status,
  checkedAt: at(time),
})
/**
 * The expected lists below follow this order: average, peak, covered seconds, live seconds, number
 * of episodes, fresh.
 */
const measure = (series: AudienceObservation[], end: string) => {
  const { average, peak, coveredSeconds, liveSeconds, episodes, fresh } = audienceMetrics(
    series,
    'twitch',
    Date.parse(at(end)),
  )
  return [average, peak, coveredSeconds, liveSeconds, episodes.length, fresh]
}
const since = { startedAt: at('10:00') }
const next = { streamId: 'b', startedAt: at('10:05') }

test.each<[string, AudienceObservation[], string, unknown[]]>([
  ['each count holds until the next', [live('10:00', 10), live('10:01', 20)], '10:01', [10, 20, 60, 60, 1, true]],
  ['nobody watching is a count', [live('10:00', 0), live('10:01', 0)], '10:01', [0, 0, 60, 60, 1, true]],
  ['one sample, still fresh', [live('10:01', 5)], '10:02:30.000', [undefined, 5, 0, 90, 1, true]],
  ['one sample, stale', [live('10:01', 5)], '10:02:30.001', [undefined, 5, 0, 0, 1, false]],
  [
    'an offline check isn’t the end',
    [live('10:00', 1), live('10:01', 1), not('10:02', 'offline')],
    '10:02',
    [1, 1, 60, 60, 1, false],
  ],
  [
    'a broadcast that came back',
    [live('10:00', 1), not('10:01', 'offline'), live('10:02', 1), live('10:03', 1)],
    '10:03',
    [1, 1, 60, 180, 1, true],
  ],
  ['a start told later', [live('10:01', 4), live('10:02', 4, since)], '10:02', [4, 4, 60, 120, 1, true]],
  [
    'two broadcasts with holes',
    [
      live('10:00', 0, since),
      not('10:01', 'error'),
      live('10:02', 20, since),
      live('10:03', undefined, since),
      live('10:04', 30, since),
      live('10:05', 50, next),
      live('10:06', 0, next),
    ],
    '10:06',
    [50, 50, 60, 300, 2, true],
  ],
])('%s', (_, series, end, expected) => {
  // In the last case only 10:05 to 10:06 is covered: the earlier pairs are broken by an error, a
  // missing count or a change of stream. The average is thus 50 over 60 seconds, while the live
  // time adds 240 seconds of the first broadcast and 60 of the second.
  expect(measure(series, end)).toEqual(expected)
})

test('adds a reading once, and none from before the report or from the future', () => {
  const readings = [live('09:59', 1), live('10:01', 2), live('10:01', 2), live('10:10', 3)]
  // 09:59 precedes the report's start, the second 10:01 repeats a known platform and time, and
  // 10:10 is more than five seconds ahead of 10:02.
  expect(appendAudienceObservations([], readings, at('10:00'), Date.parse(at('10:02')))).toEqual([live('10:01', 2)])
})

test('keeps of a reading what is sound', () => {
  const kept = parseAudienceObservations([
    null,
    'live',
    live('10:00', 1, { streamId: '' }),
    live('10:00', 1, { checkedAt: 'noon' }),
    live('10:00', -1, { title: `Bo\u202e\u0007 ${'x'.repeat(200)}` }),
    { ...not('10:01', 'offline'), viewers: 7, title: 'Gone' },
  ])
  // A live reading needs a stream id and a real time, so two are dropped. The negative count goes
  // but its reading stays, with the title cut to 160 characters: 'Bo ' and 157 more. An offline
  // reading loses viewers and title.
  expect(kept).toEqual([live('10:00', undefined, { title: `Bo ${'x'.repeat(157)}` }), not('10:01', 'offline')])
})

test('time on several platforms counts once', () => {
  const kick = { platform: 'kick', startedAt: at('10:00') } as const
  const series = [live('10:00', 1, since), live('10:02', 1, since), live('10:01', 1, kick), live('10:03', 1, kick)]
  // Twitch was last seen at 10:02, which is still fresh at 10:03, so its span runs to the end like
  // Kick's. Both cover the same 180 seconds.
  expect(observedLiveDuration(series, Date.parse(at('10:03')))).toBe(180)
  expect(observedLiveDuration([], Date.parse(at('10:03')))).toBeUndefined()
})

test('compares chats of streams on the same platforms', () => {
  const stream = (chat: number, end: string, platforms = ['twitch']) => {
    const recap = startStreamRecap({ platforms, now: at('10:00') })
    return { ...recap, endedAt: at(end), totals: { ...recap.totals, chat } }
  }
  // The current stream has 100 messages in 10 minutes, a rate of 10, which 200 in 20 minutes
  // equals.
  const compare = (previous: ReturnType<typeof stream>) => chatRateComparison(stream(100, '10:10'), previous)
  expect(compare(stream(200, '10:20'))).toMatchObject({ comparable: true, currentRate: 10, change: 0 })
  expect(compare(stream(200, '10:20', ['kick'])).comparable).toBe(false)
  // With a previous rate of 0 there is no percentage to give, so `change` is left out although the
  // streams are comparable.
  expect(compare(stream(0, '10:20'))).toEqual({ comparable: true, currentRate: 10, previousRate: 0 })
})
