/*
 * Follows a poll from the service's answer to everyone who takes part: the window, browser
 * sources, the stream report, the supporters' list and the moments. `rows` are the feed that the
 * fake service answers with, and `answer` holds the rest of what it says. The listeners added
 * before each test collect what they are told, so a test can compare who heard of what. Much of it
 * is about sessions: what happened before one began must not be played in it, and nothing may be
 * played twice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AlertFeedRequest, MODULE_IDS } from '../../../base/core/service-contract.ts'
import { wait } from '../../../base/core/wait.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { alertsBridge } from '../bridge.ts'
import type { HostRecapEvent } from '../host-recap-event.ts'
import { createFakeAlerts, type FakeAlerts } from './fake-alerts.ts'

const now = () => new Date().toISOString()
/**
 * `more` comes last, so a test can replace the date, even with `undefined`.
 */
const event = (id: number, platform: string, eventType: string, more: AlertEvent = {}): AlertEvent => ({
  id,
  platform,
  eventType,
  title: '',
  createdAt: now(),
  ...more,
})

let fake: FakeAlerts
let supporters: readonly AlertEvent[][]
let recap: HostRecapEvent[]
let moments: AlertEvent[]

beforeEach(async () => {
  fake = await createFakeAlerts()
  fake.answer.modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
  supporters = []
  recap = []
  moments = []
  const { polled } = fake.alerts
  polled.recentSupport.add(({ rows }) => {
    // Each announcement is kept as a list of its own, copied so that later changes to the rows
    // don't show in it.
    supporters = [...supporters, [...rows]]
  })
  polled.recap.add((counted) => recap.push(counted))
  polled.moments.add((moment) => moments.push(moment.event))
})
afterEach(async () => {
  // `poll` leaves a mocked clock behind, which would otherwise run on into the next test.
  vi.restoreAllMocks()
  await fake.dispose()
})

/** Each question comes a while after the one before. */
function poll(after = 0, initialize = false) {
  // The clock may be mocked already, so the steps add up: three polls lie at 2, 4 and 6 seconds.
  // Polls made at once could otherwise pass for one.
  const later = performance.now() + 2000
  vi.spyOn(performance, 'now').mockReturnValue(later)
  return fake.core.ask(alertsBridge.pollAlerts, after, initialize)
}
const redemption = (seq: number) => ({ seq, platform: 'Twitch', title: `Reward ${seq}`, createdAt: now() })

test('tells everybody who takes part what happened', async () => {
  const { rows, answer } = fake
  answer.recentEvents = [event(1, 'Twitch', 'Gift')]
  answer.settings = { tavrinShoutoutsEnabled: false }
  rows.push(
    event(1, 'Twitch', 'Incoming Raid'),
    event(2, 'Kick', 'KICKs', { giftName: 'Kicks', giftQuantity: 5 }),
    event(3, 'Kick', 'Hype Train'),
    event(4, 'QIV Control', 'Mystery Card gift'),
    event(5, 'TikTok', 'Gift'),
  )
  const { events, cursor, settings } = await poll()
  expect(events.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5])
  expect([cursor, settings]).toEqual([5, answer.settings])
  expect(supporters.map((known) => known.map(({ id }) => id))).toEqual([[1]])
  // "Hype Train" is no type that a report counts. Rows 4 and 5 are called gifts and still don't
  // reach it, so the name of the type alone doesn't decide.
  expect(recap).toMatchObject([
    { type: 'raid', referenceId: '1' },
    { type: 'supporter', referenceId: '2', giftName: 'Kicks', giftQuantity: 5 },
  ])
  // Moments aren't bound to the report's types: the hype train is among them.
  expect(moments.map(({ id }) => id)).toEqual([1, 2, 3])
})

test('adds each redemption once, and asks again for those of a poll that failed', async () => {
  const { answer, questions, alerts } = fake
  answer.channelPoints = { cursor: 20, items: [redemption(10), redemption(20)] }
  alerts.provideTikTok({
    notices: () => ({ events: [], cursor: 0 }),
    // Gifts only lend pictures, so a list that can't be read must not fail the poll.
    gifts: () => Promise.reject(new Error('The gift list is locked.')),
  })
  // A redemption's number is turned negative, 10 into -10, which keeps it apart from the ids of
  // the rows.
  expect((await poll()).events.map(({ id }) => id)).toEqual([-10, -20])
  expect((await poll()).events).toEqual([])
  // The second question goes on from 20, the cursor of the first answer.
  expect(questions.map(({ channelPointsAfter }) => channelPointsAfter)).toEqual([0, 20])
})

test.each([
  ['a network’s sign-in page', {}],
  // Whoever went on from 0 would hear of the whole day.
  ['an answer without a place to go on from', { ok: true }],
])('%s is no answer, for the window, for browser sources and for reports', async (_, answer) => {
  fake.service.alerts = () => answer
  // The window and the report get an error, while a browser source gets an ordinary answer that
  // says the service wasn't read.
  await expect(poll(0, true)).rejects.toThrow('temporarily unavailable')
  await expect(fake.alerts.reportedSince(0)).rejects.toThrow()
  expect(await fake.events({ initialize: 1 })).toMatchObject({ providerRead: false })
})

test('a session that begins does not make up for old redemptions', async () => {
  // Two minutes old when the session begins, so only the redemption of this moment is left.
  const old = { ...redemption(10), createdAt: new Date(Date.now() - 120_000).toISOString() }
  fake.answer.channelPoints = { cursor: 20, items: [old, redemption(20)] }
  expect((await poll(0, true)).events.map(({ id }) => id)).toEqual([-20])
})

test('whoever gives while a session begins or the window loads anew is heard of once', async () => {
  const { rows, answer } = fake
  const heard = async (after: number, first: boolean) => (await poll(after, first)).events.map(({ id }) => id)
  // A run of the app that has just crashed has thanked for it.
  const thanked = new Date(Date.now() - 5000).toISOString()
  // The same array, so every row pushed below appears in the recent events too.
  answer.recentEvents = rows
  rows.push(event(1, 'Twitch', 'Gift', { createdAt: thanked }), event(2, 'Twitch', 'Gift'))
  // Row 1 is five seconds older than the session and stays out; row 2 is of this moment.
  expect(await heard(0, true)).toEqual([2])
  rows.push(event(3, 'Twitch', 'Gift'))
  expect(await heard(2, false)).toEqual([3])
  rows.push(event(4, 'Twitch', 'Gift'))
  // The window loads anew and asks from 0, yet rows 2 and 3 were heard already and only row 4 is
  // new.
  expect(await heard(0, true)).toEqual([4])
  // The crowd celebrates only what happens while a session runs.
  expect(moments.map(({ id }) => id)).toEqual([3])
})

test('who looks for what was missed before the first answer isn’t misled by what came with it', async () => {
  fake.answer.recentEvents = [event(7, 'Twitch', 'Gift')]
  // Stays -1 if `began` is never announced, which a count of 0 couldn't tell apart from an early
  // announcement.
  let known = -1
  fake.alerts.polled.began.add(() => {
    known = recap.length
  })
  await poll(0, true)
  // No event had reached the report when the session was announced; the one that came with the
  // answer followed after.
  expect([known, recap.length]).toEqual([0, 1])
})

test('who gave before a session isn’t heard of in it, and neither is a row without a date', async () => {
  const { rows, answer } = fake
  answer.recentEvents = rows
  // The service's clock is ahead of this computer's.
  const createdAt = new Date(Date.now() + 4000).toISOString()
  rows.push(event(1, 'Twitch', 'Gift', { createdAt }), event(2, 'Twitch', 'Gift', { createdAt: undefined }))
  // A browser source reads before the session, so row 1 is known by then. Its date lies four
  // seconds ahead and would otherwise make it look newer than the session's beginning.
  await fake.events()
  await wait(5)
  fake.startSession()
  expect((await poll(0, true)).events).toEqual([])
  // The same date as row 1, but this row arrives while the session runs, so it is heard.
  rows.push(event(3, 'Twitch', 'Gift', { createdAt }))
  expect((await poll(2)).events).toMatchObject([{ id: 3 }])

  // An hour later a chat that is read makes the next one.
  rows.push(event(4, 'Twitch', 'Gift'))
  // Only `performance.now` is moved by an hour. `Date` keeps real time, and this short wait makes
  // row 4 older than the session that begins next.
  await wait(5)
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3_600_000)
  expect((await poll(0, true)).events).toEqual([])
})

test('the window hears of every redemption, and the stream of those that it shows', async () => {
  const { rows, service, answer } = fake
  await poll(0, true)
  answer.channelPoints = { cursor: 7, items: [redemption(7)] }
  const others = service.alerts!
  service.alerts = async (asked, key) => {
    const said = (await others(asked, key)) as { events: AlertEvent[] }
    // The window asks for channel points activity and gets redemptions as items of their own.
    // Without that request the service puts those to be shown among its rows, here as row 8.
    const forStream = (asked as AlertFeedRequest).channelPointsActivity ? [] : [event(8, 'Twitch', 'Channel Points')]
    return { ...said, events: [...forStream, ...said.events] }
  }
  rows.push(event(9, 'Twitch', 'Gift'))
  // The window must not get row 8 as well, and the browser source below must not get -7, or one
  // redemption would be told in two forms.
  expect((await poll()).events.map(({ id }) => id)).toEqual([9, -7])
  expect((await fake.events()).events.map(({ id }) => id)).toEqual([8, 9])
})

test('gives TikTok gifts their pictures', async () => {
  const { rows, alerts } = fake
  const imageUrl = 'https://p16-webcast.tiktokcdn.com/rose.png'
  const rose = { giftId: '5655', name: 'Rose', imageUrl, coinValue: 1, eventCount: 1 }
  const seen = { firstSeenAt: now(), lastSeenAt: now(), catalogSource: 'observed' as const }
  alerts.provideTikTok({ notices: () => ({ events: [], cursor: 0 }), gifts: async () => [{ ...rose, ...seen }] })
  rows.push(
    event(1, 'TikTok', 'Gift', { giftId: '5655', giftName: 'Роза' }),
    event(2, 'TikTok', 'Gift', { giftId: '1', giftName: 'Rose' }),
    event(3, 'Twitch', 'Follow'),
  )
  // The gift's id decides, not its name: "Роза" gets the picture through 5655, while a "Rose" with
  // another id gets none.
  expect((await poll()).events.map(({ giftImageUrl }) => giftImageUrl)).toEqual([imageUrl, undefined, undefined])
})

test('an answer for another creator, or another sign-in, reaches nobody', async () => {
  const { core, service, rows } = fake
  rows.push(event(1, 'Twitch', 'Follow'))
  const answered = service.alerts!
  service.alerts = async (asked, key) => {
    // The settings are replaced by an equal copy while the answer is on its way. The creator's id
    // stays the same, and the answer must be dropped all the same, as this may be a new sign-in.
    await core.settings.replace({ ...core.settings.saved! })
    return answered(asked, key)
  }
  await expect(poll()).rejects.toThrow('Creator changed.')
  // The drop comes before anyone is told, so no listener has heard of the row.
  expect([supporters, recap, moments]).toEqual([[], [], []])

  await core.settings.replace({ ...core.settings.saved!, creatorId: '', encryptedToken: '' })
  await expect(poll()).rejects.toThrow('Connect to a creator before checking notifications.')
})

test('a report that was left alone hears of all that it missed, however many pages that fills', async () => {
  // Odd ids are follows, which a report counts, and even ones are hype trains, which it doesn't.
  for (let id = 1; id <= 250; id += 1) fake.rows.push(event(id, 'Twitch', id % 2 ? 'Follow' : 'Hype Train'))
  const { events, last } = await fake.alerts.reportedSince(10)
  // The place to go on from is the last row read, 250, although the last one counted is 249.
  expect(last).toBe(250)
  expect(events.map(({ referenceId }) => Number(referenceId))).toEqual(
    Array.from({ length: 120 }, (_, index) => 11 + 2 * index),
  )
})
