/*
 * Plays whole evenings through the report code on a fake main process: a test starts a session
 * over the bridge, feeds it events, moves the fake time on and checks the answers, the saved file
 * or what the window was told. The disk is a collection of texts, so a killed app is a second fake
 * built from the texts of the first. `support` hands an alert over at once, while `missed` leaves
 * one that is heard of only when `reportedSince` is asked. Time stands still unless a test moves
 * it, so the expected times are exact.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ChatLine } from '../../../chat/chat-readers/chat-message.ts'
import { inTurn, line, page } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import type { TikTokReader } from '../../../chat/chat-readers/main/index.ts'
import { streamReportsBridge as table } from '../bridge.ts'
import { startStreamRecap } from '../recap-session.ts'
import type { StreamRecap } from '../stream-recap.ts'
import { createFakeStreamReports, type FakeStreamReports, REPORT_FILE } from './fake-stream-reports.ts'

/**
 * In UTC, so that the results don't depend on the time zone of the computer that runs the tests.
 * The other times are counted from here.
 */
const EVENING = Date.parse('2026-10-18T20:00:00.000Z')
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

// The time has to be fake before a test builds its fake app, or the first report would begin at
// the real time instead of EVENING.
beforeEach(() => {
  vi.useFakeTimers({ now: EVENING })
  // An end that fails is logged with console.error, and several tests make one fail on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => vi.useRealTimers())

/**
 * Sessions share one name and platform here, so the tests tell reports apart by id, times and
 * totals.
 */
const start = ({ core }: FakeStreamReports) =>
  core.ask(table.startStreamRecap, { name: 'Friday', platforms: ['twitch'] })
const end = ({ core }: FakeStreamReports, how = {}) => core.ask(table.endStreamRecap, how)
/**
 * Has no time of its own. The referenceId decides what a repeat is: the same one twice counts
 * once.
 */
const giveaway = ({ core }: FakeStreamReports, referenceId: string) =>
  core.ask(table.recordStreamRecapEvent, { type: 'giveaway', title: 'Bo won', referenceId })
/** The app is killed and opened again, with what is on the disk. */
const restart = ({ core }: FakeStreamReports) => createFakeStreamReports(core.files.texts)
/**
 * The file of a report that began two days ago and never ended. `fields` come last and so win over
 * the defaults, the creator included.
 */
const leftBehind = (fields: Partial<StreamRecap>): [string, string][] => {
  const active = {
    ...startStreamRecap({ creatorId: 'ada', now: new Date(EVENING - 2 * DAY).toISOString() }),
    ...fields,
  }
  // With an empty history, whatever a test finds there later can only be this report or one
  // started after it.
  return [[REPORT_FILE, JSON.stringify({ active, history: [] })]]
}

test('a session leaves one report, with everything once', async () => {
  const fake = await createFakeStreamReports()
  // No session has begun, so there is no open report to take it.
  expect(await giveaway(fake, 'early')).toEqual({ recorded: false })
  const { active } = await start(fake)
  expect(active).toMatchObject({ name: 'Friday', creatorId: 'ada', platforms: ['twitch'] })
  await giveaway(fake, 'one')
  // The same giveaway again. The totals below stay at 1.
  await giveaway(fake, 'one')
  await fake.support({})
  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  const { history, active: none } = await end(fake)
  expect(none).toBeUndefined()
  expect(history).toMatchObject([{ id: active!.id, totals: { giveaway: 1, supporter: 1 } }])
  // The fake time moved by exactly 30 minutes between start and end, so the length has no
  // tolerance.
  expect(Date.parse(history[0]!.endedAt!) - Date.parse(history[0]!.startedAt)).toBe(30 * MINUTE)
  expect(await fake.saved()).toMatchObject({ history: [{ id: active!.id, totals: { giveaway: 1, supporter: 1 } }] })
  // Compares the whole list, so a second `completed` or a needless `updated` would fail here too.
  expect(fake.core.valuesOf(table.onStreamRecapChanged)).toEqual([
    { phase: 'completed', creatorId: 'ada', recapId: active!.id, automatic: false },
  ])
})

test('what the stream’s sources hand over late counts only when it belongs to this report', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  const at = (seconds: number) => new Date(EVENING + seconds * 1000).toISOString()
  await fake.support({ referenceId: 'before', occurredAt: at(-1) })
  // An event may be up to 5000 ms ahead of the report's clock. This one is 6000 ms ahead and is
  // dropped; the one at 0 is kept.
  await fake.support({ referenceId: 'ahead', occurredAt: at(6) })
  await fake.support({ referenceId: 'now', occurredAt: at(0) })
  // The fundraiser path has to keep the same limits. It uses the referenceId `now` again, which is
  // no repeat because the platform is part of the key.
  const donation = { type: 'supporter', platform: 'charity' } as const
  fake.reports.record({ ...donation, referenceId: 'before', occurredAt: at(-1) })
  fake.reports.record({ ...donation, referenceId: 'now', occurredAt: at(0) })
  expect(fake.reports.open?.processedReferences).toEqual(['supporter:twitch:now', 'supporter:charity:now'])
})

test('a kill loses nothing, and the next start goes on with the same report', async () => {
  const fake = await createFakeStreamReports()
  const { active } = await start(fake)
  // Goes through the letters, so four giveaways are on the disk before the kill.
  for (const id of 'abcd') await giveaway(fake, id)
  await fake.support({ referenceId: '7' })
  const next = await restart(fake)
  // The service tells of 7 again, which the first run had counted already, and of 8, which is new.
  for (const referenceId of ['7', '8']) next.missed({ referenceId, occurredAt: new Date().toISOString() })
  // Nobody has started a session yet.
  expect(await giveaway(next, 'e')).toEqual({ recorded: false })
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  // Two minutes are more than one round of readings, and none is asked for while the left report
  // waits for a session.
  expect(next.asked('stream-observations')).toEqual([])
  await start(next)
  // `d` was counted before the kill and must be recognised from the disk; `e` was refused a moment
  // ago and counts now. That makes a, b, c, d and e: 5.
  await giveaway(next, 'd')
  await giveaway(next, 'e')
  const { history } = await end(next)
  expect(history).toMatchObject([{ id: active!.id, totals: { giveaway: 5, supporter: 2 } }])
})

// The second start takes the same report up again, with a gap from minute 30 to minute 35.
test('what happened between an end and the next start stays out, however late it is told', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  await end(fake)
  await vi.advanceTimersByTimeAsync(5 * MINUTE)
  await start(fake)
  // Minute 29 lies before the gap and counts, although it is told after the second start. Minute
  // 32 lies inside it and belongs to no report.
  for (const minute of [29, 32]) {
    await fake.support({ referenceId: `${minute}`, occurredAt: new Date(EVENING + minute * MINUTE).toISOString() })
  }
  expect(fake.reports.open?.processedReferences).toEqual(['supporter:twitch:29'])
})

test('who gave before a short break counts also when only the next start hears of it', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await fake.support({ referenceId: '3' })
  await vi.advanceTimersByTimeAsync(MINUTE)
  // The service was away, so the creator pressed End and Start.
  fake.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
  await vi.advanceTimersByTimeAsync(MINUTE)
  await end(fake)
  await vi.advanceTimersByTimeAsync(MINUTE)
  // Given at minute 3, between the end at minute 2 and the start at minute 4. It falls into the
  // gap, unlike `4` from minute 1, so 2 supporters remain.
  fake.missed({ referenceId: '5', occurredAt: new Date().toISOString() })
  await vi.advanceTimersByTimeAsync(MINUTE)
  await start(fake)
  await end(fake)
  // The empty object stands for the first credit, which only has to exist; the second has to be
  // the one heard of late.
  expect((await fake.saved()).history).toMatchObject([{ totals: { supporter: 2 }, credits: [{}, { reference: '4' }] }])
})

test('who gave in the last seconds of a stream is in its report and its credits, and nobody after its end is', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await fake.support({ referenceId: '3' })
  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  const now = () => new Date().toISOString()
  // Given in the very moment of the end and not handed over yet, so only a question asked after
  // the end can bring it.
  fake.missed({ referenceId: '4', occurredAt: now() })
  const donation = { type: 'supporter', platform: 'extra life', eventType: 'donation', title: 'Bo donated $5' } as const
  // The time is fixed before the end, although the donation is handed over 20 seconds after it.
  const late = { ...donation, referenceId: 'charity-1', occurredAt: now() }
  await end(fake)
  await vi.advanceTimersByTimeAsync(20_000)
  // A fundraiser's page is read every 45 seconds.
  for (let times = 0; times < 2; times += 1) fake.reports.record(late)
  // This one happened 20 seconds after the end. An ended report takes what is at most 5 seconds
  // past its end, so it stays out.
  fake.reports.record({ ...late, referenceId: 'charity-2', occurredAt: now() })
  // With the empty default a missing report shows up as a failed expectation and not as a
  // TypeError while unpacking.
  const [{ credits, totals, endedAt } = {}] = await fake.reports.streams()
  expect(credits?.map(({ reference }) => reference)).toEqual(['3', '4', 'charity-1'])
  // Late support raises the total but doesn't move the end, which stays at minute 30.
  expect([totals?.supporter, Date.parse(endedAt!) - EVENING]).toEqual([3, 30 * MINUTE])
  // Late support is saved with saveSoon and not at once, so time has to pass before the file has
  // it.
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect((await fake.saved()).history[0]?.credits).toEqual(credits)
})

test('who was still to be heard of when the stream ended is heard of after it, also behind newer supporters', async () => {
  const fake = await createFakeStreamReports()
  // The question asked at the start never gets an answer. The end must ask on its own and not wait
  // for this one.
  fake.reportedSince.mockReturnValueOnce(new Promise(() => {}))
  await start(fake)
  fake.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
  await fake.support({ referenceId: '5' })
  await end(fake)
  await vi.advanceTimersByTimeAsync(10)
  // The order is that of hearing: 5 came in during the stream, 4 only after its end. Asking only
  // for what is newer than 5 would lose 4.
  expect((await fake.reports.credits()).map(({ reference }) => reference)).toEqual(['5', '4'])
})

test('a quit waits until who gave last is heard of, and after a kill the next start of the app hears of them', async () => {
  const evening = async () => {
    const fake = await createFakeStreamReports()
    await start(fake)
    await fake.support({ referenceId: '3' })
    await vi.advanceTimersByTimeAsync(MINUTE)
    const answer = Promise.withResolvers<void>()
    // Taken before the mock is replaced, since the new implementation passes on to this one once
    // `answer` is resolved.
    const known = fake.reportedSince.getMockImplementation()!
    fake.reportedSince.mockImplementation((after) => answer.promise.then(() => known(after)))
    fake.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
    // Comes back although `answer` is still open, so ending a report doesn't depend on the
    // question about the last supporters.
    await end(fake)
    return { fake, answer }
  }
  const thanked = async ({ saved }: FakeStreamReports) =>
    (await saved()).history[0]?.credits?.map(({ reference }) => reference)

  const { fake, answer } = await evening()
  expect(fake.core.quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(1000)
  // Asked a second later, the quit still waits, because the question is unanswered and 4 would be
  // lost.
  expect(fake.core.quit.request()).toBe('wait')
  answer.resolve()
  await vi.advanceTimersByTimeAsync(10)
  // The entries are worked out from left to right, so the quit is granted before the file is read,
  // and 4 has to be in it by then.
  expect([fake.core.quit.request(), await thanked(fake)]).toEqual(['quit', ['3', '4']])

  // The second evening is killed with its question still open; its `answer` is never resolved.
  const killed = await evening()
  const next = await restart(killed.fake)
  // What the service knows isn't on the disk, so the new fake has to be told of 4 again. Its time
  // is still that of the end, as nothing has moved the clock.
  next.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
  next.missed({ referenceId: '5', occurredAt: new Date(Date.now() + MINUTE).toISOString() })
  // Each check-in may settle the last stream, but two of them must lead to a single question.
  for (let times = 0; times < 2; times += 1) await next.account.heartbeat()
  await vi.advanceTimersByTimeAsync(10_000)
  // The one call asks for what came after 3, the last supporter on the disk. 5 was given a minute
  // after the end, far beyond the 5 seconds, and isn't thanked.
  expect([await thanked(next), next.reportedSince.mock.calls]).toEqual([['3', '4'], [[3]]])
})

test('a report that rests collects nothing, and another day’s stream has one of its own', async () => {
  const fake = await createFakeStreamReports()
  const { active } = await start(fake)
  await vi.advanceTimersByTimeAsync(MINUTE)
  // Rests at minute 1 without ending, so the report stays the active one until the next start
  // decides about it.
  await fake.core.ask(table.restStreamRecap)
  expect(await giveaway(fake, 'a')).toEqual({ recorded: false })
  await vi.advanceTimersByTimeAsync(DAY)
  const next = await start(fake)
  expect(next.active?.id).not.toBe(active!.id)
  // The old report ends at minute 1, where it came to rest, and not a day later when the new start
  // closed it.
  expect(next.history).toMatchObject([{ id: active!.id, endedAt: new Date(EVENING + MINUTE).toISOString() }])
})

test('a log that a kill left beside the newer file is over', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await giveaway(fake, 'a')
  const { texts } = fake.core.files
  // Copied before the end, while the log of the open report is still there.
  const logs = [...texts].filter(([path]) => path.endsWith('.jsonl'))
  await end(fake)
  // The old logs are put back beside the file that was saved at the end. Read without care, they
  // would open the ended report again.
  const next = await createFakeStreamReports([...texts, ...logs])
  const { active, history } = await next.core.ask(table.streamRecaps)
  // The first number shows that there was a log to put back; without it the test would prove
  // nothing.
  expect([logs.length, active, history.length]).toEqual([1, undefined, 1])
})

test('the very first supporter counts also when the app was gone just then', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  const next = await restart(fake)
  // No supporter was heard of before the kill, so there is no last one to ask from. Only the start
  // time keeps this one, given a minute earlier, out of the report.
  next.missed({ referenceId: '3', occurredAt: new Date(EVENING - MINUTE).toISOString() })
  next.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
  await start(next)
  await end(next)
  expect((await next.saved()).history).toMatchObject([{ totals: { supporter: 1 }, credits: [{ reference: '4' }] }])
})

test('who gave while the app was gone counts also when the service comes back later than the app', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await fake.support({ referenceId: '3' })
  const next = await restart(fake)
  // Three questions in a row fail, so the answer comes only from a later try within the minute
  // below.
  for (let outage = 0; outage < 3; outage += 1) next.reportedSince.mockRejectedValueOnce(new Error('No answer.'))
  next.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
  await start(next)
  // 5 arrives while 4 is still unheard. The tries that follow must not begin behind 5, or the
  // total would be 2 and not 3.
  await next.support({ referenceId: '5' })
  await vi.advanceTimersByTimeAsync(MINUTE)
  await end(next)
  expect((await next.saved()).history).toMatchObject([{ totals: { supporter: 3 } }])
})

test('who gave while the service couldn’t be reached at the start of the stream counts', async () => {
  const fake = await createFakeStreamReports()
  fake.missed({ referenceId: '3', occurredAt: new Date(Date.now() - MINUTE).toISOString() })
  // The failed first question must not cost the report its beginning: a later try brings 3 and 4,
  // and the start time leaves out 3.
  fake.reportedSince.mockRejectedValueOnce(new Error('No answer.'))
  await start(fake)
  fake.missed({ referenceId: '4', occurredAt: new Date().toISOString() })
  await vi.advanceTimersByTimeAsync(MINUTE)
  await end(fake)
  expect((await fake.saved()).history).toMatchObject([{ totals: { supporter: 1 }, credits: [{ reference: '4' }] }])
})

test('who gave between the start and the window’s first question counts, once', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  for (const referenceId of ['3', '4']) fake.missed({ referenceId, occurredAt: new Date().toISOString() })
  // The polls begin twice, as after a reload of the window. Each time the missed support may be
  // asked for again, and the total still stays at 2.
  await fake.beginPolls()
  await fake.beginPolls()
  await vi.advanceTimersByTimeAsync(10)
  await end(fake)
  expect((await fake.saved()).history).toMatchObject([{ totals: { supporter: 2 } }])
})

test('a report that was killed days ago doesn’t come back to life', async () => {
  const lastCollectedAt = new Date(EVENING - 2 * DAY + 2 * MINUTE).toISOString()
  const fake = await createFakeStreamReports(leftBehind({ lastCollectedAt }))
  // A change of status and five minutes of running timers give everything that works in the
  // background a chance to wake the old report.
  fake.core.status.say('Something changed.')
  await vi.advanceTimersByTimeAsync(5 * MINUTE)
  const { active } = await fake.core.ask(table.streamRecaps)
  // The file says nothing of a pause. The view adds one at the last collected moment, because no
  // session has taken the report up in this run.
  expect(active).toMatchObject({ lastCollectedAt, collectionPausedAt: lastCollectedAt })
  const next = await start(fake)
  // The start opens a new report at minute 5 and ends the old one two minutes after its own
  // beginning.
  expect(next.active?.startedAt).toBe(new Date(EVENING + 5 * MINUTE).toISOString())
  expect(next.history).toMatchObject([{ endedAt: lastCollectedAt }])
})

test('a report that nobody took up again ends where it stopped, whoever ends it', async () => {
  const lastCollectedAt = new Date(EVENING - 2 * DAY + 2 * MINUTE).toISOString()
  const fake = await createFakeStreamReports(leftBehind({ lastCollectedAt }))
  // Ending it at the present time would make an evening of two days out of two minutes.
  expect((await end(fake)).history).toMatchObject([{ endedAt: lastCollectedAt }])
})

test('a full disk keeps the report open and the timer running, and the next end saves it', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await giveaway(fake, 'a')
  // From here on each write fails, so the end gets as far as pausing the timer and then can't
  // save.
  fake.core.files.noRoom = true
  await expect(end(fake)).rejects.toThrow('disk is full')
  expect(fake.core.valuesOf(table.onStreamRecapChanged)).toMatchObject([{ phase: 'save-failed', creatorId: 'ada' }])
  // The timer was paused before the save failed, so it has to be told that the stream goes on.
  expect(fake.streamGoesOn).toHaveBeenCalledTimes(1)
  // A failed end leaves the report open and collecting, so this giveaway makes the total 2 in the
  // next end.
  expect(await giveaway(fake, 'b')).toEqual({ recorded: true })
  fake.core.files.noRoom = false
  expect((await end(fake)).history).toMatchObject([{ totals: { giveaway: 2 } }])
  // Still one call: the end that succeeded leaves the timer paused.
  expect(fake.streamGoesOn).toHaveBeenCalledTimes(1)
})

test('a disk without room for the history has room for the evening: it goes on, ends and outlasts a quit', async () => {
  const [startedAt, endedAt] = [new Date().toISOString(), new Date(EVENING + MINUTE).toISOString()]
  const earlier = { ...startStreamRecap({ id: 'earlier', creatorId: 'ada' }), endedAt }
  // A day apart, so that the first start below doesn't take the earlier report up again.
  await vi.advanceTimersByTimeAsync(DAY)
  const fake = await createFakeStreamReports([[REPORT_FILE, JSON.stringify({ history: [earlier] })]])
  // Only the history file can't be written; other files still can. That differs from `noRoom`,
  // where nothing is saved.
  fake.core.files.broken.add(REPORT_FILE)
  // The second round starts right after the first end and goes on with the same report, so both
  // rounds add up to 2 giveaways and 2 markers in one entry.
  for (const prize of ['a', 'b']) {
    const { active } = await start(fake)
    await fake.core.ask(table.markStreamMoment, { recapId: active!.id, title: prize })
    await giveaway(fake, prize)
    await end(fake)
  }
  // A change to an old report has to outlast the quit too, although the file that holds the
  // history refuses each write.
  await fake.core.ask(table.setStreamLiveTimes, { recapId: 'earlier', platform: 'all', startedAt, endedAt })
  fake.core.quit.request()
  await vi.advanceTimersByTimeAsync(10)
  expect(fake.core.quit.request()).toBe('quit')
  const { history } = await (await restart(fake)).core.ask(table.streamRecaps)
  // An array has to match in length as well, so exactly two reports come back: the evening and the
  // earlier one.
  expect(history).toMatchObject([{ totals: { giveaway: 2, marker: 2 } }, { analytics: { live: { all: {} } } }])
})

test('what is refused on a full disk isn’t done', async () => {
  const fake = await createFakeStreamReports()
  const { files, ask } = fake.core
  await start(fake)
  await end(fake)
  // Puts the next start on another day, so the first report stays in the history and can be
  // deleted.
  await vi.advanceTimersByTimeAsync(DAY)
  const { active, history } = await start(fake)
  const before = await ask(table.streamRecaps)
  files.noRoom = true
  await expect(ask(table.deleteStreamRecap, history[0]!.id)).rejects.toThrow('disk is full')
  const mark = { recapId: active!.id, title: 'The tower' }
  await expect(ask(table.markStreamMoment, mark)).rejects.toThrow('disk is full')
  // A change that couldn't be saved must not show in memory either, or the window would see a
  // marker that is gone after a restart.
  expect(await ask(table.streamRecaps)).toEqual(before)
  files.noRoom = false
  // Neither is awaited, so both changes and the giveaway below overlap.
  const [first, second] = [ask(table.markStreamMoment, mark), ask(table.deleteStreamRecap, history[0]!.id)]
  // What happens while a change is being saved stays in the report.
  await giveaway(fake, 'a')
  await Promise.all([first, second])
  const saved = await fake.saved()
  // A change that wrote back the state it began with would lose the giveaway or the other change.
  // All three have to be in the file.
  expect([saved.active!.totals, saved.history]).toMatchObject([{ marker: 1, giveaway: 1 }, []])
  // Memory and disk have to agree, or a later save would bring back what differs.
  expect(fake.reports.open?.totals).toEqual(saved.active!.totals)
})

test('two ends at once are one, also when the timer can’t be stopped', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  // A timer that can't be paused doesn't stop the end; it only leaves a warning in the report.
  fake.pauseForStreamEnd.mockRejectedValue(new Error('No room.'))
  // The second request gets the promise of the first, so the timer is paused once and the window
  // hears of one end.
  const [one, other] = await Promise.all([end(fake), end(fake)])
  expect(one).toEqual(other)
  expect(fake.pauseForStreamEnd).toHaveBeenCalledTimes(1)
  expect(one.history[0]?.completionWarning).toContain('the Subathon pause could not be confirmed')
  expect(fake.core.valuesOf(table.onStreamRecapChanged)).toHaveLength(1)
})

test('a quit pauses the report and waits for the disk; called off, the report goes on', async () => {
  const fake = await createFakeStreamReports()
  const { quit, files } = fake.core
  await start(fake)
  files.noRoom = true
  expect(quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(10)
  // The pause couldn't be saved, so the quit is called off and the pause taken back. Otherwise the
  // giveaway below would be refused.
  expect(quit.quitting).toBe(false)
  expect(await giveaway(fake, 'a')).toEqual({ recorded: true })
  files.noRoom = false
  expect(quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(10)
  // The request before it started the saving and had to wait; only this one, after the disk has
  // the pause, lets the app go.
  expect(quit.request()).toBe('quit')
  expect((await fake.saved()).active).toMatchObject({ totals: { giveaway: 1 }, collectionPausedAt: expect.any(String) })

  const next = await restart(fake)
  await vi.advanceTimersByTimeAsync(MINUTE)
  // The time from the quit to this start becomes a gap, so what happened while the app was closed
  // isn't counted.
  expect((await start(next)).active?.collectionGaps).toHaveLength(1)
})

test('a quit in the middle of an end waits for it', async () => {
  const fake = await createFakeStreamReports()
  const { quit } = fake.core
  await start(fake)
  const timer = Promise.withResolvers<void>()
  // Holds the end open at the timer, so that the quit meets it halfway.
  fake.pauseForStreamEnd.mockReturnValue(timer.promise)
  const ended = end(fake)
  expect(quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(10)
  timer.resolve()
  // The quit was asked for first, yet the end finishes and its report reaches the history.
  expect((await ended).history).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(10)
  expect([quit.request(), (await fake.saved()).active]).toEqual(['quit', undefined])
})

test('what the assistant itself says in chat is nobody’s message', async () => {
  const fake = await createFakeStreamReports()
  const own = { roles: ['broadcaster' as const], authorId: 'ada', authorName: 'Ada' }
  // Comes from the creator's own account, like the typed line. Only the reply to a viewer's
  // command marks it as the assistant's.
  const answer = { ...own, reply: { messageId: 'one', authorName: 'Viewer', message: '!discord' } }
  const at = { publishedAt: new Date(EVENING + 1000).toISOString() }
  await start(fake)
  const lines = [line('one', at), line('answer', { ...at, ...answer }), line('typed', { ...at, ...own })]
  // The first page is empty and the lines come with the second.
  fake.service['chat/twitch/poll'] = inTurn(page(), page(lines))
  await fake.readers.startTavrinChat('twitch')
  await vi.advanceTimersByTimeAsync(5000)
  expect(fake.shown()).toEqual(['one', 'answer', 'typed'])
  // The viewer's line and the one the creator typed count; the assistant's answer doesn't, though
  // the chat shows it.
  expect(fake.reports.open?.totals.chat).toBe(2)
  // The creator's line is counted without an author, so the viewer is the only chatter.
  expect(fake.reports.open?.analytics?.chatters.twitch).toHaveLength(1)
})

test('a gift on TikTok that comes after a crash, before the stream goes on in the app, is in the report', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  const next = await restart(fake)
  const gift = (letter: string) => {
    // The letter fills the whole key, so each letter is a gift of its own and can be told by the
    // end of its reference.
    const receipt = { key: letter.repeat(64), quantity: 3, createdAt: Date.now(), observedAt: Date.now() }
    return next.gifts.completed.tell({ creatorId: 'ada', receipt })
  }
  // No session has taken the report up yet, so the gift has to be kept until the start a minute
  // later.
  await gift('a')
  await vi.advanceTimersByTimeAsync(MINUTE)
  await start(next)
  await gift('b')
  const { processedReferences } = next.reports.open!
  expect(processedReferences.map((key) => key.slice(-3))).toEqual(['aaa', 'bbb'])
})

test('a gift on TikTok whose streak was still running at the end of the stream is in its report', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  // The same gift arrives twice, as a notice on the page and as a receipt. Both carry the time it
  // was sent, which can lie well before the time it is told.
  const give = async (letter: string, sentAgo: number) => {
    const sentAt = Date.now() - sentAgo
    const gift = { giftName: 'Rose', senderDisplayName: letter, displayedQuantity: 3, imageUrl: '' }
    await fake.gifts.shown.tell([{ ...gift, observedAt: new Date(sentAt).toISOString() }])
    const receipt = { key: letter.repeat(64), quantity: 3, createdAt: sentAt, observedAt: Date.now() }
    await fake.gifts.completed.tell({ creatorId: 'ada', receipt })
  }
  await vi.advanceTimersByTimeAsync(MINUTE)
  // Not awaited, so the first gift comes in while the report is being ended and can't be changed.
  const ending = end(fake)
  await give('a', 1000)
  await ending
  await vi.advanceTimersByTimeAsync(8000)
  // Told 8 seconds after the end but sent 9 seconds ago, so it belongs to the last second of the
  // stream.
  await give('b', 9000)
  // Sent 8 seconds after the end, beyond the 5 that are allowed. Two receipts of 3 remain, which
  // makes 6.
  await give('c', 0)
  const [{ analytics } = {}] = await fake.reports.streams()
  expect(analytics?.directTikTok).toMatchObject({ giftNotices: 2, nativeGifts: { receipts: 2, quantity: 6 } })
})

test('whoever gave something on TikTok while the app was gone is thanked, and nobody twice', async () => {
  const fake = await createFakeStreamReports()
  const gift = (senderDisplayName: string) => {
    return {
      giftName: 'Rose',
      senderDisplayName,
      displayedQuantity: 1,
      imageUrl: '',
      observedAt: new Date().toISOString(),
    }
  }
  const early = gift('before the stream')
  await vi.advanceTimersByTimeAsync(MINUTE)
  await start(fake)
  const thanked = gift('Bo')
  await fake.gifts.shown.tell([thanked])
  const next = await restart(fake)
  const missed = gift('Cleo')
  await vi.advanceTimersByTimeAsync(MINUTE)
  // The page shows its earlier gifts before a session goes on. They must neither be lost nor count
  // for a report that nobody has taken up.
  await next.live.earlierGifts.tell([early, thanked, missed])
  await start(next)
  // The same list again with one more gift. The first is older than the stream and the second was
  // thanked before the restart, so three names remain.
  await next.live.earlierGifts.tell([early, thanked, missed, gift('Dora')])
  expect((await next.reports.credits()).map(({ title }) => title)).toEqual([
    'Bo — thank you for Rose!',
    'Cleo — thank you for Rose!',
    'Dora — thank you for Rose!',
  ])
})

test('on TikTok, neither the assistant’s announcements are viewers’ lines nor is the creator one of the chatters', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  // An empty reader is enough, because the test delivers the lines itself through the link.
  const link = fake.readers.joinTikTok({} as TikTokReader)
  const write = (authorName: string, message: string, more: Partial<ChatLine> = {}) =>
    link.deliver({
      id: message,
      platform: 'tiktok',
      source: 'direct-tiktok',
      authorName,
      message,
      publishedAt: new Date().toISOString(),
      ...more,
    })
  // The announcement is told first, so the line with the same words that comes back from TikTok
  // can be recognised as the assistant's.
  await fake.readers.announcements.posting.tell({ platform: 'tiktok', message: 'Welcome, everybody!' })
  write('ada.live', 'Welcome, everybody!', { fromCreator: true })
  write('ada.live', 'Hello', { fromCreator: true })
  write('bo', 'Hi Ada')
  const { totals, analytics } = fake.reports.open!
  // Two lines count, the creator's greeting and the viewer's, but only the viewer is a chatter.
  expect([totals.chat, analytics?.chatters.tiktok?.length]).toEqual([2, 1])
})

test('the report ends by itself once every platform that was live is over', async () => {
  const fake = await createFakeStreamReports()
  const see = (status: 'live' | 'offline') => {
    const checkedAt = new Date().toISOString()
    // Replaces the one reading there is, or adds it to the empty list, so the service has a single
    // word on Twitch at a time.
    fake.observations.splice(0, 1, { platform: 'twitch', status, checkedAt, streamId: 's', viewers: 12 })
  }
  see('live')
  // Chat has to run before the end, or the empty list of wanted platforms below would prove
  // nothing.
  await fake.readers.startTavrinChat('twitch')
  const { active } = await start(fake)
  // Only this computer knows of the LIVE on TikTok, which goes on for a minute longer.
  const minutes = [
    ['live', 'live'],
    ['offline', 'live'],
    ['offline', 'live'],
    ['offline', 'offline'],
  ] as const
  for (const [twitch, tiktok] of minutes) {
    // Stops a second before the full minute, so the report is checked after the last round of
    // readings and the new states are in place before the next.
    await vi.advanceTimersByTimeAsync(MINUTE - 1000)
    expect(fake.reports.open?.id).toBe(active!.id)
    see(twitch)
    // Twitch is offline from the second minute on, but the LIVE on TikTok keeps the report open
    // until the fourth.
    Object.assign(fake.live, { viewersNow: () => ({ platform: 'tiktok', status: tiktok }) })
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect([fake.reports.open, fake.readers.wantedPlatforms]).toEqual([undefined, []])
  expect(fake.core.valuesOf(table.onStreamRecapChanged)).toMatchObject([{ phase: 'completed', automatic: true }])
  const recap = await fake.core.ask(table.streamRecap, active!.id)
  expect(recap.analytics!.audience!.filter(({ status }) => status === 'live')).toHaveLength(2)
})

test('the night that a computer slept through is no part of the stream before it', async () => {
  const fake = await createFakeStreamReports()
  const see = (status: 'live' | 'offline') => {
    const checkedAt = new Date().toISOString()
    fake.observations.splice(0, 1, { platform: 'twitch', status, checkedAt, streamId: 's', viewers: 12 })
  }
  see('live')
  await start(fake)
  await vi.advanceTimersByTimeAsync(MINUTE)
  // Remembered at minute 1, before the sleep, because the report has to end here.
  const { lastCollectedAt } = fake.reports.open!
  const awake = performance.now.bind(performance)
  // In a sleep both clocks move on by eight hours while no timer runs. Moving only the date would
  // look like a clock that was set.
  vi.spyOn(performance, 'now').mockImplementation(() => awake() + DAY / 3)
  vi.setSystemTime(Date.now() + DAY / 3)
  for (let minute = 0; minute < 3; minute += 1) {
    see('offline')
    await vi.advanceTimersByTimeAsync(MINUTE)
  }
  expect(fake.reports.open).toBeUndefined()
  // Ending it at the first offline reading would add the eight hours to the evening.
  expect((await fake.saved()).history).toMatchObject([{ endedAt: lastCollectedAt }])
  // Put back by hand, so that the tests after this one measure time without the added hours.
  vi.mocked(performance.now).mockRestore()
})

test('the final totals of a YouTube video come with its report', async () => {
  const fake = await createFakeStreamReports()
  const checkedAt = new Date().toISOString()
  const video = { platform: 'youtube', checkedAt, streamId: 'abcdefghij_' } as const
  fake.observations.push({ ...video, status: 'live' })
  const { active } = await start(fake)
  // Lets the first reading arrive; the id of the video is known only from it.
  await vi.advanceTimersByTimeAsync(10)
  const finalYouTube = { ...video, status: 'offline', videoStatistics: { views: 900, likes: 40, comments: -1 } }
  // Answers only the question for the final totals and has no readings for the others.
  fake.service['stream-observations'] = (asked) => ('finalYouTubeVideoId' in asked ? { finalYouTube } : {})
  const [recap] = (await end(fake)).history
  // The end doesn't wait for YouTube, so its answer has no totals yet.
  expect(recap?.providerSummaries).toBeUndefined()
  await vi.advanceTimersByTimeAsync(10)
  // The count of comments came as -1, which is no count, so the summary leaves that field out.
  const summary = { videoId: 'abcdefghij_', checkedAt, status: 'available', views: 900, likes: 40 }
  expect((await fake.core.ask(table.streamRecap, active!.id)).providerSummaries).toEqual([summary])
  expect((await fake.saved()).history[0]?.providerSummaries).toEqual([summary])
  // The window hears of the end first and then of the totals, so it knows to read the report
  // again.
  expect(fake.core.valuesOf(table.onStreamRecapChanged)).toMatchObject([{ phase: 'completed' }, { phase: 'updated' }])
})

test('a silent service leaves a gap in the audience and ends nothing', async () => {
  const fake = await createFakeStreamReports()
  fake.service['stream-observations'] = () => {
    throw new Error('fetch failed')
  }
  await start(fake)
  await vi.advanceTimersByTimeAsync(3 * MINUTE)
  // Reading the open report also shows that three minutes of errors didn't end it.
  const audience = fake.reports.open!.analytics!.audience!
  expect(audience.slice(0, 5).map(({ platform, status }) => `${platform} ${status}`)).toEqual([
    'twitch error',
    'kick error',
    'youtube error',
    'rumble error',
    'tiktok unavailable',
  ])
})

// An empty list of streams from Rumble itself overrules the reading that says live; an answer
// without a list leaves that reading as it is.
test.each([
  [{ streams: [], sampledAt: new Date(EVENING).toISOString() }, 'offline'],
  // It has nothing to say, as without a key.
  [{}, 'live'],
])('the timer hears what Rumble itself says of the stream: %j', async (insights, said) => {
  const fake = await createFakeStreamReports()
  fake.core.status.provide({ connectedPlatforms: () => ['rumble'] })
  fake.observations.push({ platform: 'rumble', status: 'live' }, { platform: 'twitch', status: 'live' })
  fake.service['rumble/insights'] = () => ({ insights })
  await start(fake)
  await vi.advanceTimersByTimeAsync(10)
  const heard = fake.tellObservations.mock.lastCall![0] as { platform: string; status: string }[]
  expect(heard.map(({ platform, status }) => `${platform} ${status}`)).toEqual(['twitch live', `rumble ${said}`])
})

test('a reading that was asked for before an end is not of the session after it', async () => {
  const fake = await createFakeStreamReports()
  const late = Promise.withResolvers<object>()
  const reading = { platform: 'twitch', status: 'live', checkedAt: new Date().toISOString(), streamId: 's' }
  // Stays unanswered until the test resolves it, when the first session is over and the second one
  // runs.
  fake.service['stream-observations'] = () => late.promise
  await start(fake)
  await end(fake)
  // A start right after an end goes on with the same report, so its id can't tell the sessions
  // apart. Each start and end therefore makes earlier turns invalid.
  await start(fake)
  late.resolve({ observations: [reading] })
  await vi.advanceTimersByTimeAsync(10)
  expect(fake.reports.open?.analytics?.audience ?? []).toEqual([])
})

test('an update goes on once the report that was left open is ended where it stopped', async () => {
  const collectionPausedAt = new Date(EVENING - 2 * DAY + 2 * MINUTE).toISOString()
  const settle = ({ reports }: FakeStreamReports, launch: boolean) =>
    reports.settleLeftoverStreamSession({ live: 0, launch })
  // The account in force is `ada`, so the second round is a report whose creator isn't there to
  // end it.
  for (const creatorId of ['ada', 'bo']) {
    const fake = await createFakeStreamReports(leftBehind({ creatorId, collectionPausedAt }))
    // The window hasn't said yet what it runs.
    expect(await settle(fake, false)).toContain('A saved stream session is still active.')
    // At launch nothing runs yet and no platform is live, so the left session may be ended.
    expect(await settle(fake, true)).toBe('')
    expect(await fake.saved()).toMatchObject({ history: [{ creatorId, endedAt: collectionPausedAt }] })
    // The timer is paused only for the creator in force; ending another creator's report must
    // leave it alone.
    expect(fake.pauseForStreamEnd).toHaveBeenCalledTimes(creatorId === 'ada' ? 1 : 0)
  }
})

test('a report waits for its own creator', async () => {
  const fake = await createFakeStreamReports()
  const { core, account } = fake
  const { active } = await start(fake)
  // Kept whole, so that the same account can be put back later.
  const owner = core.settings.saved!
  await core.settings.replace({ ...owner, creatorId: 'bo' })
  await account.changed.tell({ from: 'ada', to: 'bo' })
  expect(await giveaway(fake, 'a')).toEqual({ recorded: false })
  await vi.advanceTimersByTimeAsync(3 * MINUTE)
  await core.settings.replace(owner)
  await account.changed.tell({ from: 'bo', to: 'ada' })
  // The owner is back, but the change of account laid the report to rest, and only a start takes
  // it up again.
  expect(await giveaway(fake, 'b')).toEqual({ recorded: false })
  // The account changed in the moment of the start, so the gap reaches from the very beginning
  // over the three minutes to now.
  expect((await start(fake)).active).toMatchObject({
    id: active!.id,
    collectionGaps: [{ startedAt: active!.startedAt, endedAt: new Date().toISOString() }],
  })
})

test('a clock that is set in the middle of a stream changes nothing', async () => {
  const fake = await createFakeStreamReports()
  await start(fake)
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  // Only the date goes back an hour; the time that the report measures from its start runs on.
  vi.setSystemTime(Date.now() - 60 * MINUTE)
  // Stamped by the computer's changed clock, 50 minutes before the stream began. Untranslated, it
  // would be dropped as too early.
  await fake.support({ occurredAt: new Date().toISOString() })
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  const { history } = await end(fake)
  // The support lands in minute 10, where it was given by the time that really passed.
  expect(await fake.core.ask(table.streamRecap, history[0]!.id)).toMatchObject({
    totals: { supporter: 1 },
    analytics: { minutes: { 10: { twitch: { support: 1 } } } },
  })
  // Twice ten minutes. With the computer's own clock the end would lie 40 minutes before the
  // start.
  expect(Date.parse(history[0]!.endedAt!) - Date.parse(history[0]!.startedAt)).toBe(20 * MINUTE)
})
