/*
 * Runs the subathon's main side against a fake service, with fake timers in place of real waiting.
 * The helper below sets the rules and starts a timer of an hour, and the tests that need another
 * service build their own answers. A test then moves time on, interrupts the timer by a switch, a
 * crash, a quit or the end of the stream, and compares what is displayed with what was saved. The
 * two can differ for a while, so which of them a test reads matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { subathonBridge } from '../bridge.ts'
import { createFakeSubathon } from './fake-subathon.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000
/**
 * Both rates come to a minute in these tests: one Twitch subscription is 60 seconds, and a gift of
 * 30 coins is 30 × 2 = 60 seconds.
 */
const rules = [
  { platform: 'twitch', kind: 'subscription', per: 1, enabled: true, seconds: 60 },
  { platform: 'tiktok', kind: 'coins', per: 1, enabled: true, seconds: 2 },
] as const

/** A timer of an hour that runs, and a feed into which one pays. */
async function subathon() {
  // The fake feed reads this same array at each request, so what is pushed later turns up in a
  // later answer.
  const events: object[] = []
  const asked: object[] = []
  // A request with `initialize` learns the position alone, so support from before the start isn't
  // counted. Any other gets the whole list again, and the timer has to skip what lies at or below
  // its cursor.
  const made = await createFakeSubathon((path, request) => {
    if (path !== 'support-events') return {}
    asked.push(request)
    return { cursor: 10 + events.length, events: 'initialize' in request ? [] : events }
  })
  // Ids begin at 11, right after the empty feed's cursor of 10. The newest id thus equals the
  // cursor that is answered: two payments have the ids 11 and 12, and the cursor is 12.
  const pay = (platform = 'twitch') =>
    void events.push({ id: 11 + events.length, platform, support: { kind: 'subscription', units: 1 } })
  // The settings must come before the start, which takes its time from `initialMinutes`.
  await made.control('settings', { settings: { initialMinutes: 60, rules: [...rules] } })
  await made.control('start')
  const left = async () => (await made.display()).remainingMs
  return { ...made, pay, asked, left }
}

test('a feature that is switched off pauses the timer, and it goes on from support that is new by then', async () => {
  const { control, switchModule, display, saved, pay, asked, left, core } = await subathon()
  await vi.advanceTimersByTimeAsync(5000)
  // This computer hears of it a second later.
  await switchModule(false, new Date(Date.now() - 1000).toISOString())
  // Five seconds have passed, but the switch was thrown one second ago, so 4000 ms are used up and
  // not 5000.
  expect(await display()).toMatchObject({ mode: 'paused', remainingMs: 60 * MINUTE - 4000, moduleEnabled: false })
  pay()
  // Emptied in place, because the fake service goes on writing into this very array.
  asked.length = 0
  await vi.advanceTimersByTimeAsync(10_000)
  expect(asked).toEqual([])
  await expect(control('resume')).rejects.toThrow('Subathon is disabled.')
  await control('output', { output: { source: 'separate', visible: true } })
  await switchModule(true)
  // Switching the feature on again isn't enough: the creator has to resume.
  expect((await display()).mode).toBe('paused')
  await control('resume')
  // Resuming after such a pause asks for a new position. The payment made meanwhile has id 11, and
  // the new cursor is 11 too, so it stays out.
  expect(asked).toContainEqual({ initialize: true, asyncRefresh: true })
  expect(saved()).toMatchObject({ mode: 'running', cursor: 11, remainingMs: 60 * MINUTE - 4000 })
  pay()
  await vi.advanceTimersByTimeAsync(3000)
  // The second payment has id 12 and counts: 60 minutes − 4 s + 60 s − 3 s leaves 53 seconds more
  // than the hour. The history holds that one addition.
  expect(await left()).toBeGreaterThan(60 * MINUTE)
  expect(core.valuesOf(subathonBridge.onSubathon).at(-1)?.state.history).toHaveLength(1)
  core.quit.end()
})

test.each<[string, (made: Awaited<ReturnType<typeof createFakeSubathon>>) => Promise<unknown>]>([
  ['the stream ended', async ({ endStream }) => endStream()],
  ['the creator reset it', ({ control }) => control('reset')],
])('a start whose answer comes after %s doesn’t let the timer run', async (_, stop) => {
  const late = Promise.withResolvers<object>()
  const made = await createFakeSubathon((path) => (path === 'support-events' ? late.promise : {}))
  // The expectation is attached before the start can fail, so that the rejection has a handler
  // from the beginning.
  const starting = expect(made.control('start')).rejects.toThrow('It was stopped before it could start.')
  // Moves no time, but lets waiting promises go on, so that the start has reached its request
  // before it is stopped.
  await vi.advanceTimersByTimeAsync(0)
  await stop(made)
  // The answer itself is a good one. What makes the start fail is that something came in between.
  late.resolve({ cursor: 10, events: [] })
  await starting
  expect((await made.display()).mode).toBe('stopped')
  made.end()
})

test('after a crash the creator is told how much time support would have added, and that stays out', async () => {
  const { core, saved, end } = await subathon()
  await vi.advanceTimersByTimeAsync(5000)
  end()
  const paid = (id: number) => ({ id, platform: 'twitch', support: { kind: 'subscription', units: 1 } })
  let paidLast: object[] = []
  // The second app gets the files of the first, and so finds a timer that was still running at its
  // last save.
  const next = await createFakeSubathon((path, request) => {
    if (path !== 'support-events') return {}
    const events = [paid(11), paid(12), paid(13), ...paidLast]
    return { cursor: 10 + events.length, events: 'initialize' in request ? [] : events }
  }, core.files.texts)
  const status = () => next.core.ask(subathonBridge.subathonStatus, 'ada')
  await status()
  await vi.advanceTimersByTimeAsync(3000)
  const receipt = { key: 'a'.repeat(64), quantity: 1, coins: 30, createdAt: Date.now(), observedAt: Date.now() }
  await next.gifts.completed.tell({ creatorId: 'ada', receipt })
  await vi.advanceTimersByTimeAsync(60_000)
  // Three subscriptions from the feed and one gift of 30 coins make 3 + 1 = 4 minutes. They are
  // reported, and not added.
  expect(await status()).toMatchObject({ missedMs: 4 * MINUTE, state: { mode: 'paused' } })
  // Somebody pays in the last second before the press.
  paidLast = [paid(14)]
  const { remainingMs } = saved()
  // Event 14 is found during the resume itself: it raises what was missed to five minutes, and the
  // new cursor of 14 leaves it out of the timer.
  expect(await next.control('resume')).toMatchObject({ missedMs: 5 * MINUTE, state: { cursor: 14, mode: 'running' } })
  expect(next.saved().remainingMs).toBe(remainingMs)
  expect((await status()).missedMs).toBe(0)
  next.end()
})

test('after an absurd answer, a new start counts from where the service says that the feed stands', async () => {
  let cursor = 9_000_000_000
  const { control, saved, end } = await createFakeSubathon((path) =>
    path === 'support-events' ? { cursor, events: [] } : {},
  )
  await control('start')
  // The feed now stands far below the saved position. A start has to take the lower number as it
  // is, or new support would stay below the cursor.
  cursor = 10
  await vi.advanceTimersByTimeAsync(6000)
  await control('reset')
  await control('start')
  expect(saved()).toMatchObject({ cursor: 10, mode: 'running' })
  end()
})

test('an answer that was asked for before the feature was switched off and on counts nothing', async () => {
  const gate = Promise.withResolvers<void>()
  // A sound event just above the cursor of 10: counted by mistake, it would add a minute and move
  // the cursor to 11.
  const late = { cursor: 11, events: [{ id: 11, platform: 'twitch', support: { kind: 'subscription', units: 1 } }] }
  const { control, switchModule, saved, end } = await createFakeSubathon(async (_path, request) => {
    if ('initialize' in request) return { cursor: 10 }
    await gate.promise
    return late
  })
  await control('settings', { settings: { rules: [...rules] } })
  await control('start')
  // Time for a request to leave and wait at the gate, before the switch goes off and on.
  await vi.advanceTimersByTimeAsync(3000)
  await switchModule(false)
  await switchModule(true)
  gate.resolve()
  await vi.advanceTimersByTimeAsync(3000)
  expect(saved()).toMatchObject({ mode: 'paused', cursor: 10, history: [] })
  end()
})

test('the end of the stream keeps the time, and a quit that is called off lets the timer run as if nothing had been', async () => {
  const { core, display, saved, endStream, control, pay } = await subathon()
  // A save that fails is what calls the quit off here.
  core.quit.beforeQuitSave('reports', {
    needed: () => true,
    save: () => Promise.reject(new Error('The disk is full.')),
  })
  await vi.advanceTimersByTimeAsync(5000)
  expect(core.quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(0)
  // The save for the quit already holds a paused timer, while the display still shows the one that
  // runs. Once the quit has failed, the next save has to say `running` again.
  expect(saved()).toMatchObject({ mode: 'paused', remainingMs: 60 * MINUTE - 5000, recoveryRequired: true })
  expect((await display()).mode).toBe('running')
  pay()
  await vi.advanceTimersByTimeAsync(5000)
  expect(saved()).toMatchObject({ mode: 'running', history: [{ addedMs: MINUTE }] })

  await endStream()
  // Twice five seconds were used and one subscription was added: 60 + 1 minutes − 10 s.
  expect(saved()).toMatchObject({ mode: 'paused', remainingMs: 61 * MINUTE - 10_000, recoveryRequired: true })
  expect((await control('output', { output: { source: 'shared', visible: true } })).health).toContain('Stream ended.')
  core.quit.end()
})

test('an end of the stream that a full disk refuses leaves the timer running, and support still counts', async () => {
  const { core, subathon: timer, display, saved, pay, end } = await subathon()
  core.files.noRoom = true
  await expect(timer.pauseForStreamEnd('ada')).rejects.toThrow('disk is full')
  // The pause holds in memory although its save failed, until `streamGoesOn` takes it back.
  expect((await display()).mode).toBe('paused')
  timer.streamGoesOn()
  expect((await display()).mode).toBe('running')
  core.files.noRoom = false
  pay()
  await vi.advanceTimersByTimeAsync(5000)
  expect(saved()).toMatchObject({ mode: 'running', history: [{ addedMs: MINUTE }] })
  end()
})

test.each([-180_000, 0, 3000, 180_000])(
  'the timer is paused once the platforms have been offline for a while, also when the service is %i ms ahead',
  async (ahead) => {
    let status = 'live'
    const { core, control, saved, end } = await createFakeSubathon((path) => {
      const checkedAt = new Date(Date.now() + ahead).toISOString()
      // `core` is first read when a request comes, after the line above has assigned it. A request
      // during the creation would throw.
      core.serviceClock.hear(checkedAt)
      return path === 'support-events'
        ? { cursor: 10, events: [] }
        : { observations: [{ platform: 'twitch', status, checkedAt }] }
    })
    await control('start')
    // The stream has to be seen live first. A minute offline is then too short to end it, and 2.2
    // minutes are enough.
    await vi.advanceTimersByTimeAsync(MINUTE)
    status = 'offline'
    await vi.advanceTimersByTimeAsync(MINUTE)
    expect(saved().mode).toBe('running')
    await vi.advanceTimersByTimeAsync(1.2 * MINUTE)
    expect(saved()).toMatchObject({ mode: 'paused', recoveryRequired: true })
    end()
  },
)

test('a gift on TikTok counts once, and again when it could not be saved; the feed never counts it too', async () => {
  const { core, gifts, saved, pay } = await subathon()
  // Bound, because the method is put back later as a plain function and still needs its own
  // `this`.
  const write = core.files.writeCompact.bind(core.files)
  const fillDisk = () => {
    core.files.writeCompact = () => Promise.reject(new Error('ENOSPC: no space left on device'))
  }
  const give = (letter: string) => {
    const receipt = { key: letter.repeat(64), quantity: 1, coins: 30, createdAt: Date.now(), observedAt: Date.now() }
    return gifts.completed.tell({ creatorId: 'ada', receipt })
  }
  fillDisk()
  // The same key twice, as when a page repeats its receipt. One addition may come of it.
  for (let told = 0; told < 2; told += 1) await give('a')
  pay('tiktok')
  await vi.advanceTimersByTimeAsync(7000)
  expect(saved().history).toEqual([])
  core.files.writeCompact = write
  await vi.advanceTimersByTimeAsync(3000)
  // An array in `toMatchObject` must also have the same length, so this rules out a second
  // addition from the repeated receipt or the feed.
  expect(saved().history).toMatchObject([{ platform: 'tiktok', kind: 'coins', addedMs: MINUTE }])

  fillDisk()
  await give('b')
  core.files.writeCompact = write
  await vi.advanceTimersByTimeAsync(3000)
  expect((await core.ask(subathonBridge.subathonStatus, 'ada')).health).toContain('gift added 60 seconds.')
  core.quit.end()
})

test('what a TikTok page showed of a gift is said no more once the page is gone', async () => {
  const { core, live } = await subathon()
  const said = async () => (await core.ask(subathonBridge.subathonStatus, 'ada')).health
  await live.captures.tell({ state: 'pending-streak', reason: '' })
  expect(await said()).toContain('streak is still in progress')
  // With the reading over, nobody would ever report the end of that streak, so the text has to
  // fall back to the general one.
  await live.reading.tell(false)
  expect(await said()).toContain('Waiting for an accepted completed native gift receipt.')
  core.quit.end()
})

test('nobody sees or changes the timer of another creator', async () => {
  const { core, end } = await subathon()
  const sentence = 'Your account changed. Open subathon controls again.'
  // Asking is refused as well as changing, so a page left open after a change of account learns
  // nothing.
  await expect(core.ask(subathonBridge.subathonStatus, 'ben')).rejects.toThrow(sentence)
  await expect(core.ask(subathonBridge.subathonControl, { creatorId: 'ben', action: 'reset' })).rejects.toThrow(
    sentence,
  )
  end()
})
