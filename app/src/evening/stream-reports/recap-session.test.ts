/*
 * Follows reports through start, pause, end, reopening and pruning, with fixed times in place of
 * the clock. Much turns on the ten-minute limit, so many cases sit right on it or one minute past
 * it. beginRecapSession changes the state it is given, and the tests therefore look at both its
 * answer and the history left behind.
 */
import { expect, test } from 'vitest'
import {
  beginRecapSession,
  creatorRecaps,
  finishStreamRecap,
  pauseRecapCollection,
  pruneStreamRecaps,
  recapCollectionEnd,
  recapDurationSeconds,
  recapEndNow,
  recapGoesOn,
  startStreamRecap,
} from './recap-session.ts'
import type { StoredRecaps, StreamRecap } from './stream-recap.ts'

const at = (time: string) => `2026-10-18T${time}:00.000Z`
const ms = (time: string) => Date.parse(at(time))
/**
 * The fields come last, so a case can overwrite what a fresh report holds, such as its last
 * collection.
 */
const started = (time: string, fields: Partial<StreamRecap> = {}): StreamRecap => ({
  ...startStreamRecap({ creatorId: 'ada', name: 'Friday', now: at(time) }),
  ...fields,
})
/**
 * The name and platform differ from those of the prepared reports, which shows whether a start
 * went on with the old report or made a new one.
 */
const begin = (state: StoredRecaps, time: string, creatorId = 'ada') =>
  beginRecapSession(state, { creatorId, name: 'Another plan', platforms: ['kick'] }, at(time))

test('a start goes on with a report that the app left open a moment ago', () => {
  // No pause was recorded, as after a crash. Ten minutes exactly still count as short, and without
  // a pause no gap is written.
  const crashed = started('12:00', { lastCollectedAt: at('13:00') })
  const state: StoredRecaps = { active: crashed, history: [] }
  expect(begin(state, '13:10')).toEqual({ ...crashed, lastCollectedAt: at('13:10') })
  expect(state.history).toEqual([])

  // The pause moves the last collection to 13:05, so a start at 13:15 is again exactly ten minutes
  // away. The gap runs from the pause to that start.
  const paused = pauseRecapCollection(crashed, at('13:05'))
  const resumed = begin({ active: { ...paused, platformStates: {} }, history: [] }, '13:15')
  expect(resumed).toMatchObject({
    id: crashed.id,
    name: 'Friday',
    startedAt: at('12:00'),
    lastCollectedAt: at('13:15'),
  })
  expect(resumed.collectionPausedAt).toBeUndefined()
  expect(resumed.collectionGaps).toEqual([{ startedAt: at('13:05'), endedAt: at('13:15') }])
})

test('time in which the app was closed is no stream time', () => {
  const crashed = started('12:00', { lastCollectedAt: at('13:00') })
  // An hour passed since the last collection, so the pause is dated back to 13:00. A second pause
  // returns the same object, and the duration stays at one hour however late it is asked for.
  const paused = pauseRecapCollection(crashed, at('14:00'))
  expect(paused).toMatchObject({ lastCollectedAt: at('13:00'), collectionPausedAt: at('13:00') })
  expect(pauseRecapCollection(paused, at('15:00'))).toBe(paused)
  expect(recapDurationSeconds(paused, ms('15:00'))).toBe(3600)

  const state: StoredRecaps = { active: paused, history: [] }
  // Two hours is too long a break: the old report moves to the history with its end at 13:00, not
  // at the time of the new start.
  const next = begin(state, '15:00')
  expect(next).toMatchObject({ name: 'Another plan', startedAt: at('15:00') })
  expect(state.history).toMatchObject([{ id: crashed.id, endedAt: at('13:00') }])
})

test.each<[string, Partial<StreamRecap>]>([
  ['left open', {}],
  ['paused', { collectionPausedAt: at('13:00') }],
  ['ended', { endedAt: at('13:00') }],
])('the stream of a report that was %s goes on as long as a start takes its report up', (_, fields) => {
  const recap = started('12:00', { lastCollectedAt: at('13:00'), ...fields })
  // recapGoesOn and beginRecapSession work out the limit separately and must agree: yes at 13:10,
  // no at 13:11.
  for (const time of ['13:10', '13:11']) {
    // An ended report is looked up in the history, the others as the active one. The state is
    // built anew for each time because a start changes it.
    const state = fields.endedAt ? { history: [recap] } : { active: recap, history: [] }
    expect(recapGoesOn(recap, ms(time))).toBe(begin(state, time).id === recap.id)
  }
})

test('a start right after an end opens the same report again', () => {
  const ended = finishStreamRecap(started('12:00', { platforms: ['twitch'], moments: [] }), at('13:00'))
  // The older report shows that the one with the latest end is reopened. It alone remains in the
  // history afterwards, or the reopened report would exist twice.
  const state: StoredRecaps = { history: [ended, started('10:00', { endedAt: at('11:00') })] }
  const reopened = begin(state, '13:10')
  expect(reopened).toMatchObject({ id: ended.id, platforms: ['twitch', 'kick'], lastCollectedAt: at('13:10') })
  expect(reopened.endedAt).toBeUndefined()
  expect(reopened.collectionGaps).toEqual([{ startedAt: at('13:00'), endedAt: at('13:10') }])
  expect(state.history).toHaveLength(1)

  // One minute past the limit, or another creator within it, begins a new report.
  expect(begin({ history: [ended] }, '13:11').id).not.toBe(ended.id)
  expect(begin({ history: [ended] }, '13:05', 'bo').id).not.toBe(ended.id)
})

test('another creator’s start closes the report that was left open, where it stopped', () => {
  const state: StoredRecaps = { active: started('12:00', { lastCollectedAt: at('12:30') }), history: [] }
  // Only a minute has passed, but a different creator never takes over an open report.
  expect(begin(state, '12:31', 'bo').creatorId).toBe('bo')
  expect(state.history).toMatchObject([{ creatorId: 'ada', endedAt: at('12:30') }])
  expect(creatorRecaps(state, 'ada')).toEqual({ history: state.history })
  expect(creatorRecaps(state, 'bo')).toEqual({ active: state.active, history: [] })
  // Without a creator id nothing is shown, not even reports that have no creator.
  expect(creatorRecaps(state, '')).toEqual({ history: [] })
})

test('keeps the newest hundred reports of the last thirty days', () => {
  const now = Date.parse('2026-09-26T12:00:00.000Z')
  // Age is measured from the end of a report, so the shared start time has no influence here.
  const ended = (daysAgo: number) => started('12:00', { endedAt: new Date(now - daysAgo * 86_400_000).toISOString() })
  const kept = pruneStreamRecaps([ended(31), ended(2), ended(1)], now)
  expect(kept.map(({ endedAt }) => endedAt?.slice(0, 10))).toEqual(['2026-09-25', '2026-09-24'])
  // At twenty reports a day the oldest is 18.25 days old. Age removes none of them, and the cut to
  // 100 comes from the limit on their number.
  expect(
    pruneStreamRecaps(
      Array.from({ length: 366 }, (_, day) => ended(day / 20)),
      now,
    ),
  ).toHaveLength(100)
})

// A recorded pause wins even over a later collection. Unreadable or empty times fall through to
// the newest moment and then to now, and the result is held between the start and now.
test.each<[string, Partial<StreamRecap>, string]>([
  ['its pause', { collectionPausedAt: at('12:40'), lastCollectedAt: at('12:50') }, '12:40'],
  ['its last collection', { lastCollectedAt: at('12:50') }, '12:50'],
  ['never later than now', { lastCollectedAt: at('23:00') }, '13:00'],
  ['never before its start', { collectionPausedAt: at('11:00') }, '12:00'],
  [
    'its newest moment',
    { lastCollectedAt: 'broken', moments: [{ type: 'marker', occurredAt: at('12:20') }] as StreamRecap['moments'] },
    '12:20',
  ],
  ['now, when nothing tells', { lastCollectedAt: '' }, '13:00'],
])('a report that was left open ended at %s', (_, fields, time) => {
  expect(recapCollectionEnd(started('12:00', fields), ms('13:00'))).toBe(at(time))
})

test('a report that slept ends with the last thing that somebody gave or marked, and no hiccup counts', () => {
  // Waking at 15:00 makes 14:59 the point after which a live reading or a counted minute would
  // prove that the stream went on. These reports have neither, so the end is looked for among
  // gifts and moments.
  const slept = { collectionGaps: [{ startedAt: at('13:00'), endedAt: at('15:00') }] }
  const moment = (type: 'marker' | 'supporter' | 'connection', time: string) => ({
    type,
    platform: '',
    occurredAt: at(time),
  })
  const gift = {
    giftName: 'Rose',
    senderDisplayName: 'Bo',
    displayedQuantity: 1,
    imageUrl: '',
    observedAt: at('15:20'),
  }
  const end = (fields: Partial<StreamRecap>) => recapEndNow(started('12:00', { ...slept, ...fields }), at('18:00'))
  // The marker lies before the sleep and a connection proves no streaming, so the end falls back
  // to where the sleep began.
  expect(end({ moments: [moment('marker', '12:30'), moment('connection', '15:01')] })).toBe(at('13:00'))
  // The latest time counts, not the last in the list.
  expect(end({ moments: [moment('supporter', '15:10'), moment('marker', '15:05')] })).toBe(at('15:10'))
  const { analytics } = started('12:00')
  expect(end({ analytics: { ...analytics!, directTikTok: { gifts: [gift] } as never } })).toBe(at('15:20'))
})
