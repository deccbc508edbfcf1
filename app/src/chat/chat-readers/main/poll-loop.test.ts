/*
 * Drives the chat readers against a fake account and service, under a clock that the tests move by
 * hand. A test puts answers into `service` under a request's path, often with `inTurn`, starts a
 * reader, lets time go by with `pass` and then looks at the lines shown, the reader's health or
 * the number of requests. Many moments are exact, such as 650 milliseconds between two pages or 3
 * seconds after a first failure, so a change of those pauses shifts many expectations here.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountBridge } from '../../../base/account/bridge.ts'
import { refuse, silence } from '../../../base/account/main/fake-account.ts'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import { coreBridge } from '../../../base/core/bridge.ts'
import { ApiRequestError } from '../../../base/core/main/index.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { createFakeReaders, inTurn, line, page, progressFile } from './fake-chat-readers.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Promises settle between the timers too, so `pass()` without a time lets an answer that is ready
 * reach the reader while the clock stands still.
 */
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

test('settings that changed are in force with the next chat page, and an older answer undoes nothing', async () => {
  const { core, readers, service } = await createFakeReaders()
  const mode = () => core.status.status().tavrinProfile.moderation?.mode
  const late = Promise.withResolvers<object>()
  const profile = (moderation: object) => normalizeProfile({ moderation })
  service['chat/kick/poll'] = () => late.promise
  service['chat/twitch/poll'] = inTurn(page([line('one')], { profile: profile({ mode: 'automatic' }) }))
  await readers.startTavrinChat('kick')
  await readers.startTavrinChat('twitch')
  await pass()
  expect(mode()).toBe('automatic')
  // Kick was asked before Twitch but answers after it, so its "off" is the older profile and must
  // not replace "automatic".
  late.resolve(page([], { profile: profile({ mode: 'off' }) }))
  await pass()
  expect(mode()).toBe('automatic')
})

test('shows each line once and in order, also after the app was started anew', async () => {
  const { core, readers, service, shown, health } = await createFakeReaders()
  service['chat/twitch/poll'] = inTurn(
    page([line('one'), line('one')], { nextPageToken: 't1' }),
    page(),
    page([line('one'), line('two')], { nextPageToken: 't2' }),
  )
  await readers.startTavrinChat('twitch')
  await pass()
  expect(health('twitch')?.state).toBe('receiving')
  await pass(5000)
  expect(shown()).toEqual(['one', 'two'])
  expect(health('twitch')).toMatchObject({ state: 'waiting', diagnostics: { failedPolls: 0 } })

  const later = await createFakeReaders()
  // Only the progress file moves to the new app, so whatever it knows of "one" and "two" comes
  // from there. The quiet pages after "t2" had empty tokens, yet the first request below carries
  // "t2": an empty token doesn't replace the noted one.
  later.core.files.texts.set(progressFile, core.files.texts.get(progressFile)!)
  const tokens: string[] = []
  later.service['chat/twitch/poll'] = (request) => {
    tokens.push((request as { pageToken: string }).pageToken)
    return page([line('one'), line('two'), line('three')], { nextPageToken: 't3' })
  }
  await later.readers.startTavrinChat('twitch')
  await pass(650)
  expect(later.shown()).toEqual(['three'])
  expect(tokens).toEqual(['t2', 't3'])
})

const notPaired = refuse(401, 'QIV Tavrin is not paired.')
/**
 * The sentence for errors that aren't the service's own: `noteFailedPoll` falls back to it for
 * anything but an `ApiRequestError`, as for the failing window further down.
 */
const tryAgain = 'QIV Tavrin could not complete that request. Please try again.'

// Each row gives the first answer, then the state, the sentence, the pause in seconds and the
// reason that must follow from it.
test.each([
  ['no answer', silence, 'reconnecting', `${tryAgain} Retrying in 3 seconds.`, 3, 'request_timeout'],
  ['a web page', () => ({}), 'reconnecting', `${tryAgain} Retrying in 3 seconds.`, 3, 'request_failed'],
  [
    'a revoked grant',
    refuse(401, 'YouTube authorization was revoked. Reconnect YouTube.'),
    'unavailable',
    'Reconnect YouTube in Connection Center. Open Connection Center to review access. Checking again automatically.',
    60,
    'authorization',
  ],
  [
    'no stream',
    refuse(409, 'No active YouTube livestream was found.'),
    'unavailable',
    'No active YouTube livestream was found.',
    15,
    'stream_unavailable',
  ],
  [
    'a spent quota',
    () => {
      // The service's own wait wins over the usual 3 seconds: 3,600,000 milliseconds are the 3600
      // seconds of this row. As that is more than `LONG_PAUSE`, the reader counts as stalled after
      // a single failure.
      throw new ApiRequestError(429, { error: 'YouTube service quota is exhausted.', retryAfterMillis: 3_600_000 })
    },
    'reconnecting',
    expect.stringMatching(/^YouTube service quota is exhausted\. Retrying at \d+:\d\d/),
    3600,
    'rate_limit',
  ],
])('after %s the reader goes on', async (_, answer, state, detail, seconds, reason) => {
  const { readers, service, asked, shown, health } = await createFakeReaders()
  service['chat/youtube/poll'] = inTurn(answer, page([line('one')]))
  await readers.startTavrinChat('youtube')
  // Stops one millisecond before the pause ends, so that a reader that asks too early is caught as
  // well as one that asks too late.
  await pass(seconds * 1000 - 1)
  expect(asked('chat/youtube/poll')).toHaveLength(1)
  const diagnostics = { lastFailureReason: reason }
  expect(health('youtube')).toMatchObject({ state, detail, reason, stalled: seconds > 120, diagnostics })
  await pass(1)
  expect(shown()).toEqual(['one'])
  expect(health('youtube')).toMatchObject({ state: 'receiving', stalled: false, diagnostics: { recoveries: 1 } })
  expect(health('youtube')?.reason).toBeUndefined()
})

test('a hiccup in the moment when the creator goes live costs seconds, however long the reader waited for them', async () => {
  const { readers, service, shown, health } = await createFakeReaders()
  const notLive = refuse(409, 'No active YouTube livestream was found.')
  // Twenty refusals at 15 seconds each fill 300 seconds, and the silence comes as the 21st answer.
  // Each refusal sets `run.failures` back to 0, so the silence counts as failure 1 and costs 3
  // seconds. Without that it would be failure 21, well past `MANY_FAILURES`, and the reader would
  // be stalled.
  service['chat/youtube/poll'] = inTurn(...Array(20).fill(notLive), silence, page([line('one')]))
  await readers.startTavrinChat('youtube')
  await pass(20 * 15_000)
  expect(health('youtube')).toMatchObject({ state: 'reconnecting', stalled: false })
  await pass(3000)
  expect(shown()).toEqual(['one'])
})

test.each([
  ['may miss lines after an outage', silence, false],
  ['misses nothing of a stream that has not begun', refuse(409, 'No active YouTube livestream was found.'), true],
])('%s', async (_, answer, isRead) => {
  const { readers, service } = await createFakeReaders()
  service['chat/youtube/poll'] = inTurn(page(), answer)
  await readers.startTavrinChat('youtube')
  await pass(5000)
  // After an outage `readTo` stays at an earlier moment, because lines may have been written
  // since. A missing stream is no outage, so `noteFailedPoll` sets `readTo` to infinity and nobody
  // waits for this chat.
  expect(readers.hasRead(['youtube'], steadyNow())).toBe(isRead)
})

const lines = (count: number) => Array.from({ length: count }, (_, place) => line(`${place}`))

test.each([
  ['new lines', [], lines(150), {}],
  ['lines that were read before', lines(60), lines(150), { nextPageToken: 'next' }],
  ['a line that is none', [], lines(150).with(50, null as never), { nextPageToken: 'next' }],
])('has read the chat of an outage with its last page, not with a full one of %s', async (_, known, missed, more) => {
  const { readers, service } = await createFakeReaders()
  // The 150 missed lines come as a full page of 100 and a last one of 50. In the second row 60 of
  // the first 100 are known already, and in the third one entry is no line, so counting only new
  // or valid lines would take the full page for the last.
  const [first, last] = [page(missed.slice(0, 100), more), page(missed.slice(100))]
  service['chat/kick/poll'] = inTurn(page(known), silence, first, last)
  await readers.startTavrinChat('kick')
  await pass(650)
  // The silence came at 650 milliseconds, and this is the moment up to which the chat must be
  // read. The full page follows 3 seconds later, the last page 650 milliseconds after that.
  const ended = steadyNow()
  await pass(3000)
  expect(readers.hasRead(['kick'], ended)).toBe(false)
  await pass(650)
  expect(readers.hasRead(['kick'], ended)).toBe(true)
})

test('has read a chat whose service names no next page, and repeats its newest lines', async () => {
  const { readers, service } = await createFakeReaders()
  // Each page is full and has an empty token. The first brings 100 new lines and could have more
  // behind it; the second brings none that is new, which shows that the reader has caught up.
  service['chat/kick/poll'] = () => page(lines(100))
  await readers.startTavrinChat('kick')
  const ended = steadyNow()
  await pass(650)
  expect(readers.hasRead(['kick'], ended)).toBe(true)
})

test('asks to connect the computer after three refusals, and disturbs no other reader', async () => {
  const { readers, service, asked, shown, health } = await createFakeReaders()
  service['chat/twitch/poll'] = notPaired
  // Five pages at intervals of 2 seconds arrive at 0, 2, 4, 6 and 8 seconds, just within the 8
  // seconds that pass below. A delay caused by Twitch's refusals would cost the last line.
  service['chat/kick/poll'] = inTurn(
    ...['1', '2', '3', '4', '5'].map((id) => page([line(id)], { pollingIntervalMillis: 2000 })),
  )
  await readers.startTavrinChat('twitch')
  await readers.startTavrinChat('kick')
  await pass(3000)
  expect(health('twitch')?.state).toBe('reconnecting')
  await pass(5000)
  expect(health('twitch')).toMatchObject({
    state: 'unavailable',
    detail: expect.stringMatching(/^This computer is no longer connected\. Open Connection Center/),
  })
  expect(asked('/api/bridge/heartbeat')).toHaveLength(3)
  expect(shown()).toEqual(['1', '2', '3', '4', '5'])
  // The third refusal turned the pause into a minute, so second 67 has still seen only three
  // requests.
  await pass(59_000)
  expect(asked('chat/twitch/poll')).toHaveLength(3)
  // The good page in between clears the count of refusals, so the next one is a first one again
  // and doesn't send the creator to Connection Center.
  service['chat/twitch/poll'] = inTurn(page(), notPaired)
  await pass(2000)
  expect(health('twitch')).toMatchObject({ state: 'reconnecting', detail: expect.not.stringContaining('Center') })
})

test('drops the answer to a replaced session, and reads on in the new one', async () => {
  const { core, readers, service, shown } = await createFakeReaders()
  const late = Promise.withResolvers<unknown>()
  service['chat/twitch/poll'] = inTurn(() => late.promise, page([line('one')]))
  await readers.startTavrinChat('twitch')
  service['/api/bridge/pair'] = () => ({ creatorId: 'ada', deviceToken: 'qivd_new' })
  await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
  // This refusal belongs to the key that pairing has just replaced. If it counted, the new session
  // would begin with a reader that seems to lack access.
  late.reject(new ApiRequestError(401, { error: 'Reconnect Twitch.' }))
  await pass()
  expect([shown(), readers.activePlatforms]).toEqual([[], ['twitch']])
  await pass(650)
  expect(shown()).toEqual(['one'])
})

test('reads on after a quit that was called off, also what was just starting', async () => {
  const { core, readers, service, shown } = await createFakeReaders()
  await readers.startTavrinChat('twitch')
  await pass()
  const enabled = Promise.withResolvers<unknown>()
  service['chat/enable'] = () => enabled.promise
  // The quit may interrupt this start. Its rejection is caught here, because vitest reports an
  // unhandled one as an error of the run.
  readers.startTavrinChat('kick').catch(() => {})
  core.quit.beforeQuitSave('reports', {
    needed: () => true,
    // A save that fails calls the quit off, here after 2 seconds. Until then no reader may ask,
    // which is why nothing is shown after 1900 milliseconds.
    save: () => new Promise((_, fail) => setTimeout(() => fail(new Error('The disk is full.')), 2000)),
  })
  service['chat/twitch/poll'] = inTurn(page([line('one')]))
  core.quit.request()
  // The service allows Kick while the quit is still pending, so the start has to be taken up again
  // once the quit is called off.
  enabled.resolve({ profile: { chatReaderEnabled: true } })
  await pass(1900)
  expect(shown()).toEqual([])
  await pass(1200)
  expect([shown(), readers.activePlatforms]).toEqual([['one'], ['twitch', 'kick']])
})

test('a quit waits until it is written down how far the chat came', async () => {
  const { core, readers, service } = await createFakeReaders()
  service['chat/twitch/poll'] = inTurn(page([line('one')]))
  // The disk fails before the first page, so the line reaches the window while its progress stays
  // unwritten. The quit has to make up for that.
  core.files.broken.add(progressFile)
  await readers.startTavrinChat('twitch')
  await pass()
  core.files.broken.clear()
  expect(core.quit.request()).toBe('wait')
  await pass()
  expect(core.files.texts.get(progressFile)).toContain('"one"')
  expect(core.quit.request()).toBe('quit')
})

test('repeats only the lines that a failing window missed', async () => {
  const { core, readers, service, shown, health } = await createFakeReaders()
  const heard: string[] = []
  readers.listen('sponsors', { line: ({ id }) => void heard.push(id) })
  service['chat/twitch/poll'] = () => page([line('one'), line('two'), line('three')], { nextPageToken: 't1' })
  // Taken before the spy replaces it: calling `core.bridge.push` inside the mock would call the
  // mock again without end.
  const { push } = core.bridge
  let calls = 0
  vi.spyOn(core.bridge, 'push').mockImplementation((entry, value) => {
    // The channel is compared first, so other pushes don't raise `calls`, and it is the line "two"
    // that fails.
    if (entry.channel === 'tavrin:chat-message' && ++calls === 2) throw new Error('Object has been destroyed')
    push.call(core.bridge, entry, value)
  })
  await readers.startTavrinChat('twitch')
  await pass()
  expect(shown()).toEqual(['one'])
  expect(health('twitch')).toMatchObject({
    detail: `${tryAgain} Retrying in 3 seconds.`,
    diagnostics: { lastFailureReason: 'desktop_delivery' },
  })
  await pass(3000)
  expect(shown()).toEqual(['one', 'two', 'three'])
  // The whole page comes again after 3 seconds, but "one" was delivered already, and the feature
  // hears "two" once although the window needed two attempts.
  expect(heard).toEqual(['one', 'two', 'three'])
})

test('goes on reading while the disk is full, and nobody says that it doesn’t', async () => {
  const { core, readers, service, shown, health } = await createFakeReaders()
  let number = 0
  service['chat/twitch/poll'] = () => page([line(`${number++}`)])
  core.files.broken.add(progressFile)
  await readers.startTavrinChat('twitch')
  await pass(30_000)
  // A failed save counts as attempt 1 each time, so the pause stays at 3 seconds: requests at 0, 3
  // and so on up to 30 seconds make 11 lines.
  expect(shown()).toHaveLength(11)
  expect(health('twitch')).toMatchObject({
    state: 'receiving',
    stalled: false,
    lastMessageAt: expect.stringMatching(/^2/),
    diagnostics: { lastFailureReason: 'local_save' },
  })
  // The creator reads the sentence for unsaved progress, not the error code of the disk.
  expect(health('twitch')?.detail).not.toContain('ENOSPC')
})

test.each(['told', 'made'])('never loses a reader over a snapshot that can’t be %s', async (step) => {
  const { core, readers, asked, health } = await createFakeReaders()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  let failing = true
  const fail = () => {
    if (failing) throw new Error('Object has been destroyed')
    return ''
  }
  await readers.startTavrinChat('kick')
  if (step === 'told') vi.spyOn(core.bridge, 'pushNow').mockImplementation(() => void fail())
  else core.status.provide({ updateStatus: fail })
  await pass(6500)
  // One request at the start and ten more in 6500 milliseconds, 650 apart: no failing snapshot
  // cost a poll.
  expect(asked('chat/kick/poll')).toHaveLength(11)
  failing = false
  // `health` makes a snapshot itself, so the provider must have stopped failing before this line.
  // The many failures together gave a single warning.
  expect(health('kick')?.state).toBe('waiting')
  expect(warn).toHaveBeenCalledOnce()
})

test('the window hears of a chat’s first line, of a failure and of its end', async () => {
  const { core, readers, service } = await createFakeReaders()
  service['chat/kick/poll'] = inTurn(page(), page(), page([line('one')]), page([line('two')]), page(), silence, page())
  await readers.startTavrinChat('kick')
  // Reads the last status that was pushed to the window. Asking `core.status` would give the right
  // state even if the window had never heard of it.
  const told = () => core.valuesOf(coreBridge.onStatus).at(-1)?.readerHealth.kick
  await pass(650 * 2)
  expect(told()).toMatchObject({ state: 'receiving' })
  // "two" comes at 1950 milliseconds, a quiet page at 2600 and the silence at 3250, which is where
  // the clock stands now.
  await pass(650 * 3)
  expect(told()).toMatchObject({ state: 'reconnecting' })
  await pass(5000)
  expect(told()).toMatchObject({ state: 'waiting' })
})

test('notes progress in a log: at once in a busy chat, once in half a minute in a quiet one', async () => {
  const { core, readers, service } = await createFakeReaders()
  // Each entry ends with a line break, so the split yields one empty piece too many.
  const entries = () => core.files.texts.get(progressFile)!.split('\n').length - 1
  await readers.startTavrinChat('twitch')
  await pass(650)
  const [before, { writes }] = [entries(), core.files]
  await pass(65_000)
  expect(entries() - before).toBe(2)
  let number = 0
  service['chat/twitch/poll'] = () => page([line(`${number++}`)])
  await pass(65_000)
  // 65 seconds hold 100 polls, and each new line adds an entry to the 2 quiet ones, which makes
  // 102. `writes` stays as it was, so entries are appended and the file isn't written anew each
  // time.
  expect([entries() - before, core.files.writes]).toEqual([102, writes])
  await pass(1_300_000)
  // Another 2000 polls would bring the log to more than 2100 entries, so it must have been
  // shortened on the way.
  expect(entries()).toBeLessThan(2010)
})

test('a creator who comes back gets no line a second time', async () => {
  const { core, readers, service, shown } = await createFakeReaders()
  service['chat/youtube/poll'] = () => page([line('one'), line('two')])
  const connect = async (creatorId: string) => {
    service['/api/bridge/pair'] = () => ({ creatorId, deviceToken: `qivd_${creatorId}` })
    await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
    await readers.startTavrinChat('youtube')
    await pass()
  }
  await readers.startTavrinChat('youtube')
  await pass()
  await connect('bo')
  await connect('ada')
  // Four lines and not six: "bo" gets both as a creator of his own, while "ada" has them noted
  // from her first time.
  expect([core.account.creatorId, shown()]).toEqual(['ada', ['one', 'two', 'one', 'two']])
})

test('a reader without access asks at once when the computer was connected again', async () => {
  const { core, account, readers, service, health } = await createFakeReaders()
  service['/api/bridge/heartbeat'] = () => ({ connectedPlatforms: ['kick'] })
  service['chat/kick/poll'] = inTurn(notPaired, notPaired, notPaired)
  await account.heartbeat()
  await readers.startTavrinChat('kick')
  await pass(10_000)
  expect(health('kick')?.state).toBe('unavailable')
  service['/api/bridge/pair'] = () => ({ creatorId: 'ada', deviceToken: 'qivd_new' })
  await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
  // No time passes here. The reader had about a minute to wait, so only a request made because of
  // the new session can explain the change.
  await pass()
  expect(health('kick')?.state).toBe('waiting')
})

test('a reader asks at once when the service knows this computer again', async () => {
  const { account, readers, service, health } = await createFakeReaders()
  service['/api/bridge/heartbeat'] = notPaired
  service['chat/kick/poll'] = inTurn(notPaired, notPaired, notPaired)
  await readers.startTavrinChat('kick')
  await pass(10_000)
  expect(health('kick')?.state).toBe('unavailable')
  // The session stays the same here. What wakes the reader is `paired` turning true again in the
  // status.
  service['/api/bridge/heartbeat'] = () => ({ connectedPlatforms: ['kick'] })
  await account.heartbeat()
  await pass()
  expect(health('kick')?.state).toBe('waiting')
})

test('tells of every platform that the creator connects, also for the first time, and of no other', async () => {
  const { account, readers, service } = await createFakeReaders()
  const connected: string[] = []
  readers.granted.add((platform) => connected.push(platform))
  // The first check-in has no grant, the second a new one, and the third lacks it again, which is
  // no news.
  for (const platformHealth of [{}, { kick: { authorizationExpiresAt: '2027-01-01T00:00:00.000Z' } }, {}]) {
    service['/api/bridge/heartbeat'] = () => ({ connectedPlatforms: [], platformHealth })
    await account.heartbeat()
  }
  expect(connected).toEqual(['kick'])
})

test('a reader without access asks at once when the creator has reconnected its platform', async () => {
  const { account, readers, service, asked, health } = await createFakeReaders()
  let authorizationExpiresAt = '2027-01-01T00:00:00.000Z'
  service['/api/bridge/heartbeat'] = () => ({ platformHealth: { kick: { authorizationExpiresAt } } })
  service['chat/kick/poll'] = inTurn(refuse(401, 'Kick authorization was revoked. Reconnect Kick.'))
  // Notes the first stamp before the reader runs, so the check-in after the refusal finds nothing
  // new and causes no second request.
  await account.heartbeat()
  await readers.startTavrinChat('kick')
  await pass(5000)
  await account.heartbeat()
  expect([health('kick')?.state, asked('chat/kick/poll').length]).toEqual(['unavailable', 1])
  // Only a changed stamp counts as a new grant. It reaches the reader because its one refusal left
  // `authorizationFailures` above 0.
  authorizationExpiresAt = '2027-02-02T00:00:00.000Z'
  await account.heartbeat()
  await pass()
  expect([health('kick')?.state, asked('chat/kick/poll').length]).toEqual(['waiting', 2])
})
