/*
 * Checks how single events change a report: what is counted, what is recognised as a repeat, what
 * is left out and what gives way once a list is full. The tests fold events into a new report of
 * "ada" with a fixed clock, and some send the result through its stored form to see that it
 * survives a restart. Where an event must have no effect, they compare with `toBe`, because the
 * very same object has to come back.
 */
import { expect, test } from 'vitest'
import { startStreamRecap } from '../recap-session.ts'
import { parseStoredRecaps } from '../stored-recaps.ts'
import type { RecapEvent, StreamRecap } from '../stream-recap.ts'
import { markStreamMoment, recordRecapEvent } from './recap-events.ts'

const START = '2026-10-18T12:00:00.000Z'
const after = (seconds: number) => new Date(Date.parse(START) + seconds * 1000).toISOString()
const open = () => startStreamRecap({ creatorId: 'ada', now: START })
/**
 * The clock stands at 90 seconds after the start for each event, so one without `occurredAt` falls
 * into minute 1.
 */
const fold = (recap: StreamRecap, ...events: RecapEvent[]) =>
  events.reduce((report, event) => recordRecapEvent(report, event, after(90)), recap)
const reread = (active: StreamRecap) => parseStoredRecaps(JSON.stringify({ active, history: [] })).active!

test('counts a line of chat once, and keeps neither its words nor its author', () => {
  const line = {
    type: 'chat',
    platform: 'TikTok',
    referenceId: 'm1',
    authorId: 'viewer-7',
    title: 'hello there',
  } as const
  const first = fold(open(), { ...line, occurredAt: after(0) })
  // The first line comes again after the reread and is still a repeat, so its reference was
  // stored. The second is new, and 61 seconds fall into minute 1.
  const recap = fold(reread(first), line, { ...line, referenceId: 'm2', occurredAt: after(61) })
  expect(recap).toMatchObject({
    platforms: ['tiktok'],
    chatByPlatform: { tiktok: 2 },
    totals: { chat: 2 },
    moments: [],
  })
  expect(recap.analytics?.minutes).toEqual({
    0: { tiktok: { chat: 1, support: 0, raid: 0 } },
    1: { tiktok: { chat: 1, support: 0, raid: 0 } },
  })
  // Both lines have the same author, so one digest is left.
  expect(recap.analytics?.chatters.tiktok).toEqual([expect.stringMatching(/^[0-9a-f]{64}$/)])
  expect(JSON.stringify(recap)).not.toMatch(/hello|viewer-7/)
})

test('tells events apart by their type and platform, whatever their platform is called', () => {
  const types = ['supporter', 'raid', 'question', 'giveaway'] as const
  // The last two are names that plain objects inherit, which a lookup without an own-property
  // check would find.
  const platforms = ['twitch', '__proto__', 'constructor']
  // Twelve events share the reference "1". They differ only in type and platform, so the first
  // round counts 3 per type and the second adds nothing.
  const events = types.flatMap((type) => platforms.map((platform) => ({ type, platform, referenceId: '1' })))
  const recap = reread(fold(open(), ...events, ...events))
  expect(recap.totals).toMatchObject({ supporter: 3, raid: 3, question: 3, giveaway: 3 })
  expect(Object.entries(recap.eventsByPlatform!).map(([name, counts]) => [name, counts.raid])).toEqual(
    platforms.map((platform) => [platform, 1]),
  )
})

test('adds up gifts, and thanks everybody in the credits', () => {
  const gift = {
    type: 'supporter',
    platform: 'tiktok',
    eventType: 'Gift',
    title: 'Bo sent Rose',
    giftName: 'Rose',
  } as const
  // The second gift has no quantity and counts as 1, which makes 3 + 1 = 4 in 2 events.
  const recap = fold(open(), { ...gift, giftQuantity: 3, referenceId: '1' }, { ...gift, referenceId: '2' })
  expect(recap.analytics?.gifts).toEqual([{ platform: 'tiktok', name: 'Rose', quantity: 4, events: 2 }])
  const kicks = { ...gift, platform: 'Kick', eventType: 'KICKs', giftName: 'Kicks', giftQuantity: 100 }
  const members = { ...gift, platform: 'YouTube', eventType: 'Membership', giftName: 'YouTube Membership' }
  // These have no reference, so none is taken for a repeat. The last has no gift name and
  // therefore adds no row.
  const others = fold(open(), kicks, members, { ...members, giftName: undefined })
  expect(others.analytics?.gifts.map(({ name, quantity }) => [name, quantity])).toEqual([
    ['Kicks', 100],
    ['YouTube Membership', 1],
  ])
  const follows = Array.from({ length: 250 }, (_, id) => ({
    type: 'supporter' as const,
    platform: 'twitch',
    eventType: 'follow',
    title: `Viewer ${id}`,
    referenceId: `f${id}`,
  }))
  const full = reread(fold(open(), ...follows))
  // Moments stop at 200, while the credits still hold all 250 followers.
  expect([full.moments.length, full.credits?.length]).toEqual([200, 250])
  expect(full.credits?.[0]).toEqual({ category: 'followers', title: 'Viewer 0', platform: 'twitch', reference: 'f0' })
})

test('thousands of free follows push no paying supporter out, and nobody is counted twice after a long chat', () => {
  const follow = (id: number) => ({
    category: 'followers' as const,
    title: `Viewer ${id}`,
    platform: 'twitch',
    reference: `${id}`,
  })
  const cheer: RecapEvent = {
    type: 'supporter',
    platform: 'twitch',
    eventType: 'cheer',
    title: 'Bo cheered',
    referenceId: 'c',
  }
  // Emptying the references stands for a long chat that has pushed the cheer's reference out. Only
  // the credits can still tell that it was counted.
  const full = { ...fold(open(), cheer), processedReferences: [] }
  // One cheer and 4999 follows fill the credits to 5000, so the next supporter needs somebody's
  // place.
  full.credits = [...full.credits!, ...Array.from({ length: 4999 }, (_, id) => follow(id))]
  // "d" is new and raises the total to 2. The repeated "c" is found in the credits and changes
  // nothing.
  const later = fold(full, { ...cheer, referenceId: 'd', title: 'Ann cheered' }, cheer)
  expect([later.credits?.length, later.totals.supporter]).toEqual([5000, 2])
  const paid = later.credits!.filter(({ category }) => category !== 'followers')
  expect(paid.map(({ title }) => title)).toEqual(['Bo cheered', 'Ann cheered'])
})

test('marked moments outlast the others', () => {
  // No `referenceId` is given, so each mark gets a random one and isn't taken for a repeat.
  const mark = (recap: StreamRecap, title?: string) =>
    markStreamMoment(recap, 'ada', { recapId: recap.id, title, now: after(5) })
  const raided = fold(open(), { type: 'raid', platform: 'kick', title: 'A raid' })
  const first = mark(mark(raided, ' '), 'x'.repeat(130))
  expect(first.moments.map(({ title }) => title)).toEqual(['A raid', 'Marked moment', 'x'.repeat(120)])
  let recap = first
  for (let id = 0; id < 300; id++) recap = fold(recap, { type: 'question', platform: 'kick', referenceId: String(id) })
  expect(recap.moments.filter(({ type }) => type === 'marker')).toHaveLength(2)
  expect(recap.moments).toHaveLength(200)
  expect(recap.moments[0]?.type).toBe('raid')
  // Two marks exist already and this adds 98, so the next would be the 101st.
  for (let id = 2; id < 100; id++) recap = mark(recap)
  expect(() => mark(recap)).toThrow('This session already has 100 marked moments.')
  // The creator is checked before the number of marks, which is why the message differs although
  // the report is full.
  expect(() => markStreamMoment(recap, 'bo', { recapId: recap.id })).toThrow('Start Dazivo Dirududov')
})

test('a great raid and many gifted subs outlast the evening’s small cheers and questions', () => {
  const give = (title: string, worth: number): RecapEvent => ({ type: 'supporter', platform: 'twitch', title, worth })
  const cheers = Array.from({ length: 300 }, (_, index) => give(`Cheer ${index}`, 1))
  const questions = Array.from({ length: 300 }, (): RecapEvent => ({ type: 'question', platform: 'twitch' }))
  const raid: RecapEvent = { type: 'raid', platform: 'twitch', title: 'A raid of 300' }
  // The questions come last and would push the cheers out if only age counted. That the last
  // moment is "Cheer 299" shows that they gave way instead.
  const { moments } = fold(open(), raid, give('50 gifted subs', 25_000), { type: 'clip' }, ...cheers, ...questions)
  expect(moments.slice(0, 3).map(({ type }) => type)).toEqual(['raid', 'supporter', 'clip'])
  expect([moments.length, moments.at(-1)?.title]).toEqual([200, 'Cheer 299'])
})

test('what the TikTok page shows stays apart from the totals', () => {
  const viewers = (text: string, seconds: number): RecapEvent => ({
    type: 'connection',
    platform: 'tiktok',
    occurredAt: after(seconds),
    directTikTok: { creatorId: 'ada', kind: 'viewer', displayText: text },
  })
  const recap = fold(open(), viewers('12', 30))
  expect(recap.analytics?.directTikTok?.viewerSamples).toHaveLength(1)
  expect([recap.totals.connection, recap.moments.length, recap.platforms]).toEqual([0, 0, ['tiktok']])
  // Refused in turn: a time before the start, a time more than 5 seconds past the clock's 90, a
  // platform other than TikTok, and a viewer count that calls itself chat.
  for (const event of [
    viewers('12', -1),
    viewers('12', 96),
    { ...viewers('12', 30), platform: 'twitch' },
    { ...viewers('12', 30), type: 'chat' as const },
  ]) {
    expect(fold(recap, event)).toBe(recap)
  }
})

test('an ended report and an unknown event stay as they are', () => {
  const ended = { ...open(), endedAt: after(1) }
  expect(fold(ended, { type: 'raid' })).toBe(ended)
  // "toString" is inherited by plain objects, so the check has to search the list of types and not
  // look up a property.
  const recap = open()
  expect(fold(recap, { type: 'toString' } as never)).toBe(recap)
})
