/*
 * Runs the list search, the completeness note, the moment clock and the stream title against
 * made-up reports. Tuesday's open report and Thursday's ended one serve the search table, and
 * Tuesday's returns in the note test. The remaining tests build their own reports, so a change to
 * the two shared ones touches just those places.
 */
import { expect, test } from 'vitest'
import { fakeRecap } from './fake-recap.ts'
import { momentOffset } from './moment-review.ts'
import { browseRecaps, type RecapBrowseInput, recapCollectionNote } from './recap-browsing.ts'
import { briefRecap } from './recap-for-window.ts'
import { startStreamRecap } from './recap-session.ts'
import { recapStreamTitle } from './recap-title.ts'
import type { StreamRecap } from './stream-recap.ts'

/** Noon on this computer, so that a day is the same one in every time zone. */
const noon = (day: string) => new Date(`${day}T12:00:00`).toISOString()
/**
 * The explicit undefined end is what makes this report unfinished, and its marker's title can be
 * searched.
 */
const tuesday = fakeRecap({
  id: 'tuesday',
  startedAt: noon('2026-10-06'),
  endedAt: undefined,
  platforms: ['twitch', 'kick'],
  moments: [{ type: 'marker', title: 'Amazing comeback', occurredAt: noon('2026-10-06') }],
})
/**
 * A raid is neither marker nor clip, so its title stays out of the search. That is why "comeback"
 * finds Tuesday alone.
 */
const thursday = fakeRecap({
  id: 'thursday',
  startedAt: noon('2026-10-08'),
  moments: [{ type: 'raid', title: 'A comeback raid', occurredAt: noon('2026-10-08') }],
})

// Each input is laid over neutral defaults. "twitch kick" matches because platforms are joined by
// a space in their stored order, and reversed bounds find nothing.
test.each<[Partial<RecapBrowseInput>, string[]]>([
  [{}, ['thursday', 'tuesday']],
  [{ query: ' COMEBACK ', filter: 'moments' }, ['tuesday']],
  [{ query: 'comeback' }, ['tuesday']],
  [{ query: 'twitch kick' }, ['tuesday']],
  [{ query: 'ranked' }, ['thursday', 'tuesday']],
  [{ query: 'missing' }, []],
  [{ filter: 'ended' }, ['thursday']],
  [{ filter: 'unfinished' }, ['tuesday']],
  [{ filter: 'others' as never }, []],
  [{ from: '2026-10-07', to: '2026-10-09' }, ['thursday']],
  [{ from: '2026-10-06', to: '2026-10-06' }, ['tuesday']],
  [{ from: '2026-10-09', to: '2026-10-07' }, []],
])('%j finds %j', (input, found) => {
  const recaps = [tuesday, thursday]
  const all = { query: '', from: '', to: '', filter: 'all', ...input } as const
  expect(browseRecaps(recaps, all).map(({ id }) => id)).toEqual(found)
  // Sorting must work on a copy: the caller's array keeps its order, Tuesday first.
  expect(recaps).toEqual([tuesday, thursday])
})

test('the note says first how a report stands', () => {
  // A gap of no length still counts as a brief stop, as it isn't longer than ten minutes.
  const gap = { startedAt: noon('2026-10-08'), endedAt: noon('2026-10-08') }
  const paused = fakeRecap({ collectionPausedAt: noon('2026-10-08'), collectionGaps: [gap, gap] })
  expect(recapCollectionNote(paused, true)).toMatch(
    /^Collection is paused; .* 2 brief stops kept .* rather than zero\.$/,
  )
  // One hour is beyond the ten-minute limit, so this gap counts as sleep and not as a brief stop.
  const slept = { startedAt: '2026-10-08T20:00:00.000Z', endedAt: '2026-10-08T21:00:00.000Z' }
  expect(recapCollectionNote(fakeRecap({ collectionGaps: [gap, slept] }))).toMatch(/ was asleep .* 1 brief stop kept /)
  expect(recapCollectionNote(fakeRecap({ collectionGaps: [slept] }))).not.toContain('brief stop')
  expect(recapCollectionNote(tuesday, true)).toMatch(/^Session in progress;/)
  expect(recapCollectionNote(tuesday)).toMatch(/^No session end recorded;/)
  const old = fakeRecap({ analytics: undefined, totals: { connection: 1 } })
  expect(recapCollectionNote(old)).toMatch(/partial\. Historical recap: .* Connection changes were recorded\./)
})

// 3723.9 seconds are rounded down to 01:02:03, and hours run past 24 instead of turning into days.
// A moment before the start and an unreadable time share one answer.
test.each([
  ['2026-10-08T21:02:03.900Z', '01:02:03'],
  ['2026-10-13T00:00:00.000Z', '100:00:00'],
  ['2026-10-08T19:59:59.000Z', 'Time unavailable'],
  ['', 'Time unavailable'],
])('a moment at %s shows %s', (occurredAt, shown) => {
  expect(momentOffset('2026-10-08T20:00:00.000Z', occurredAt)).toBe(shown)
})

// The later offline reading of "The bridge" must not displace the live one when the report is
// shortened, or the list would lose the name.
test('the list names a stream as its report does', () => {
  const reading = { platform: 'twitch', streamId: 'a', viewers: 1 } as const
  const audience = [
    { ...reading, status: 'live', title: 'The tower', checkedAt: '2026-10-08T20:00:00.000Z' },
    { ...reading, status: 'live', title: 'The bridge', checkedAt: '2026-10-08T21:00:00.000Z' },
    { ...reading, status: 'offline', title: 'The bridge', checkedAt: '2026-10-08T22:00:00.000Z' },
  ]
  const recap = fakeRecap({ analytics: { ...startStreamRecap({}).analytics!, audience } as StreamRecap['analytics'] })
  expect([recapStreamTitle(briefRecap(recap)), recapStreamTitle(recap)]).toEqual(['The bridge', 'The bridge'])
})
