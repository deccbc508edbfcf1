/*
 * Drives the chat readers through start, stop, failure, role change and change of creator, against
 * a fake core and service whose answers each test replaces by path. A test starts readers, moves
 * the fake clock, and then compares what the service was asked with the status, health and lines
 * that came of it. Two lists matter throughout: the platforms that are being read, and the wanted
 * ones, which can hold a chat whose start failed. Time moves only when a test moves it, so a poll
 * or retry after a pause needs a call that advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountBridge } from '../../../base/account/bridge.ts'
import { refuse, silence } from '../../../base/account/main/fake-account.ts'
import { coreBridge } from '../../../base/core/bridge.ts'
import { chatReadersBridge } from '../bridge.ts'
import { readerSentences } from '../reader-sentences.ts'
import { createFakeReaders, inTurn, line, page } from './fake-chat-readers.ts'
import type { TikTokReader } from './index.ts'

// Set before a test builds its readers, so that their pauses run on the fake clock and minutes of
// outage cost no real time.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * With 0 no pause runs out: due timers fire and pending promises settle, which is enough for a
 * first poll to be answered. The asynchronous variant is needed because a poll sets its next timer
 * only after several awaits.
 */
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

test('starts a reader once for all who ask, and announces it where the service needs that', async () => {
  const { core, readers, asked } = await createFakeReaders()
  await Promise.all([readers.startTavrinChat('twitch'), readers.startTavrinChat('twitch')])
  await readers.startTavrinChat('twitch')
  await core.ask(chatReadersBridge.startChat, 'youtube')
  await pass()
  // Three requests for Twitch, two of them at the same time, and one for YouTube make two enables:
  // one for each platform, not one for each request.
  expect(asked('chat/enable')).toHaveLength(2)
  expect(asked('chat/twitch/start')).toHaveLength(1)
  expect(core.status.status()).toMatchObject({
    activePlatforms: ['twitch', 'youtube'],
    readerHealth: { youtube: { state: 'waiting' } },
    detail: '',
  })
  await expect(core.ask(chatReadersBridge.startChat, 'elsewhere' as never)).rejects.toThrow(
    'Choose a supported chat platform.',
  )
})

// Each row changes something while the enable request is still open. The change is a function of
// the fake, because every row gets a fresh one.
test.each([
  ['the reader is stopped', (fake: Fake) => fake.readers.stopTavrinChat('youtube')],
  ['the creator signs out', (fake: Fake) => fake.core.ask(accountBridge.signOutDesktop)],
  ['the computer only bridges', (fake: Fake) => fake.core.ask(accountBridge.setMode, 'bridge')],
])('calls a start off when %s meanwhile', async (_, change) => {
  const fake = await createFakeReaders()
  const enabled = Promise.withResolvers<unknown>()
  fake.service['chat/enable'] = () => enabled.promise
  const start = fake.readers.startTavrinChat('youtube')
  // The expectation is attached before the change, so that the rejection finds a handler whenever
  // it comes. Attached afterwards, it could count as an unhandled rejection first.
  const outcome = expect(start).rejects.toThrow(/^YouTube chat start cancelled;/)
  await change(fake)
  // The service says yes, but too late. The start has to look again after its wait, or it would
  // open a reader that nobody wants any more.
  enabled.resolve({ profile: { chatReaderEnabled: true } })
  await outcome
  await pass(5000)
  expect(fake.readers.activePlatforms).toEqual([])
  expect(fake.asked('chat/youtube/poll')).toEqual([])
})

test('a start takes back nothing that was saved while the service switched chat on', async () => {
  const { readers, service, account } = await createFakeReaders()
  const enabled = Promise.withResolvers<unknown>()
  service['chat/enable'] = () => enabled.promise
  // A poll's page can carry a profile as well, which the loop takes over. The usual answer is
  // replaced so that only the enable answer competes with what was saved.
  service['chat/youtube/poll'] = silence
  const start = readers.startTavrinChat('youtube')
  await account.profile.take({ chatReaderEnabled: false, chatMaxLength: 300 })
  enabled.resolve({ profile: { chatReaderEnabled: true, chatMaxLength: 200 } })
  await start
  // Of the late answer only the switch counts: chatReaderEnabled goes from false to true, while
  // the 300 saved during the wait outlives the older 200.
  expect(account.profile.tavrinProfile).toMatchObject({ chatReaderEnabled: true, chatMaxLength: 300 })
  await readers.stopTavrinChat()
})

/**
 * Awaited unwraps the promise of the asynchronous factory. The table above can use the type before
 * this line, since types have no order of evaluation.
 */
type Fake = Awaited<ReturnType<typeof createFakeReaders>>

test('says why a reader did not start, and goes on trying until it is stopped', async () => {
  const { readers, service, health, asked } = await createFakeReaders()
  service['chat/twitch/start'] = refuse(403, 'Twitch chat is not part of this account.')
  await expect(readers.startTavrinChat('twitch')).rejects.toThrow('Twitch chat is not part of this account.')
  // Twitch has its enable behind it by now, so this failure meets Kick alone. A network error is
  // shown as the general sentence, whereas the service's own refusal above came through word for
  // word.
  service['chat/enable'] = () => {
    throw new TypeError('fetch failed')
  }
  await expect(readers.startTavrinChat('kick')).rejects.toThrow(
    'QIV Tavrin could not complete that request. Please try again.',
  )
  // Neither chat is being read, yet both stay wanted, and that is what keeps the retries going.
  expect([health('twitch')?.state, readers.activePlatforms, readers.wantedPlatforms]).toEqual([
    'reconnecting',
    [],
    ['twitch', 'kick'],
  ])
  await readers.stopTavrinChat('kick')
  // Only the start request is mended, and enable still throws. Twitch can therefore come back only
  // if its retry skips the enable that succeeded before; the two counted below are Twitch's first
  // and Kick's failed one.
  service['chat/twitch/start'] = () => ({})
  await pass(3000)
  expect([health('twitch')?.state, readers.wantedPlatforms]).toEqual(['waiting', ['twitch']])
  // The creator's chat access was switched on once, and is theirs to switch off.
  expect(asked('chat/enable')).toHaveLength(2)
})

test('a reader that starts once more connects, however long the service takes', async () => {
  const { readers, service, health } = await createFakeReaders()
  await readers.startTavrinChat('twitch')
  await readers.stopTavrinChat()
  service['chat/enable'] = () => new Promise(() => {})
  // Not awaited, because the enable request never settles. The state is read in the same turn, so
  // it has to be set before the start first waits.
  void readers.startTavrinChat('twitch')
  expect(health('twitch')?.state).toBe('connecting')
})

test('a hiccup of the service at the start costs no chat', async () => {
  const { core, readers, service, asked, health } = await createFakeReaders()
  const platforms = ['twitch', 'kick', 'youtube', 'rumble'] as const
  let refusals = 4
  // The counter is compared before it drops: 4, 3, 2 and 1 refuse, and from 0 on the service
  // agrees. That is one refusal for each of the four platforms, and with the four repeats it makes
  // the eight requests counted at the end.
  service['chat/enable'] = () => (refusals-- > 0 ? refuse(503)() : {})
  await Promise.allSettled(platforms.map((platform) => readers.startTavrinChat(platform)))
  expect(readers.activePlatforms).toEqual([])
  await pass(3000)
  expect(core.status.status()).toMatchObject({ activePlatforms: platforms, wantedPlatforms: platforms })
  expect(platforms.map((platform) => health(platform)?.state)).toEqual(Array(4).fill('waiting'))
  expect(asked('chat/enable')).toHaveLength(8)
})

test('after a long outage every chat comes back with the first check-in', async () => {
  const { account, readers, service, asked } = await createFakeReaders()
  const down = refuse(503)
  await readers.startTavrinChat('twitch')
  Object.assign(service, { 'chat/enable': down, 'chat/twitch/poll': down })
  // The rejection is swallowed because only its consequence matters here: Kick stays wanted
  // without ever having run.
  await readers.startTavrinChat('kick').catch(() => {})
  await pass(300_000)
  Object.assign(service, {
    'chat/enable': () => ({ profile: { chatReaderEnabled: true } }),
    'chat/twitch/poll': () => page(),
  })
  // Counted just before the check-in, since the number of polls during the outage is beside the
  // point. The clock then moves by 0, so the one extra poll comes from the check-in and not from a
  // pause that ran out.
  const before = asked('chat/twitch/poll').length
  await account.heartbeat()
  await pass()
  expect(asked('chat/twitch/poll')).toHaveLength(before + 1)
  expect(readers.activePlatforms).toEqual(['twitch', 'kick'])
})

test('reads again after a visit to a role without chats', async () => {
  const { core, readers, asked, health } = await createFakeReaders()
  await readers.startTavrinChat('twitch')
  await core.ask(accountBridge.setMode, 'bridge')
  await expect(readers.startTavrinChat('kick')).rejects.toThrow(
    'Switch this computer to Tavrin or Combined mode first.',
  )
  await pass(60_000)
  // Kick was refused in this role and still joins the wanted list, so it starts along with Twitch
  // when the role changes back.
  expect([readers.activePlatforms, readers.wantedPlatforms]).toEqual([[], ['twitch', 'kick']])
  expect(health('twitch')).toMatchObject({ state: 'off', detail: readerSentences.resting })
  await core.ask(accountBridge.setMode, 'combined')
  await pass()
  expect(readers.activePlatforms.toSorted()).toEqual(['kick', 'twitch'])
  expect(asked('chat/enable')).toHaveLength(2)
})

test('starts at once when the creator connects this computer anew', async () => {
  const { core, readers, service } = await createFakeReaders()
  service['chat/enable'] = refuse(401, 'QIV Tavrin is not paired.')
  await readers.startTavrinChat('twitch').catch(() => {})
  await pass(120_000)
  service['chat/enable'] = () => ({ profile: { chatReaderEnabled: true } })
  // The pairing answers with the same creator as before, so the wanted chat is kept. With another
  // creator it would be dropped, as a later test shows.
  service['/api/bridge/pair'] = () => ({ creatorId: 'ada', deviceToken: 'qivd_new' })
  await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
  await pass()
  expect(readers.activePlatforms).toEqual(['twitch'])
})

test('runs one loop after a stop and a new start during an open poll', async () => {
  const { readers, service, asked, shown } = await createFakeReaders()
  const late = Promise.withResolvers<unknown>()
  // The first poll hangs on this promise while its reader is stopped and replaced. Its late answer
  // belongs to a run no longer in force, so the loop drops its line and sets no new timer.
  service['chat/kick/poll'] = inTurn(() => late.promise)
  await readers.startTavrinChat('kick')
  await pass()
  await readers.stopTavrinChat('kick')
  await readers.startTavrinChat('kick')
  late.resolve(page([line('late')]))
  await pass(6500)
  // The 1 is the poll that hung; the 11 are the new run's first poll and ten more within 6500 ms.
  // A surviving old loop would raise this count and leave a second timer.
  expect(asked('chat/kick/poll')).toHaveLength(1 + 11)
  expect([shown(), vi.getTimerCount()]).toEqual([[], 1])
})

test('a stopped reader begins with the chat of the moment, and repeats no line', async () => {
  const { core, readers, service, asked, shown } = await createFakeReaders()
  service['chat/twitch/poll'] = inTurn(page([line('one')], { nextPageToken: 't1' }))
  await readers.startTavrinChat('twitch')
  await readers.startTavrinChat('kick')
  await pass()
  await readers.stopTavrinChat('twitch')
  expect(core.status.status()).toMatchObject({
    activePlatforms: ['kick'],
    readerHealth: { twitch: { state: 'off', detail: 'Chat reader is off.' } },
    detail: 'Other chat readers remain active.',
  })
  expect(asked('chat/twitch/stop')).toHaveLength(1)
  await pass(5000)
  expect(asked('chat/twitch/poll')).toHaveLength(1)
  const tokens: string[] = []
  service['chat/twitch/poll'] = (request) => {
    tokens.push((request as { pageToken: string }).pageToken)
    return page([line('one'), line('two')])
  }
  await readers.startTavrinChat('twitch')
  await pass()
  // The empty token shows that the new start does not go on from 't1'. The service then hands out
  // 'one' again, and the remembered message ids keep it from being shown twice.
  expect([shown(), tokens]).toEqual([['one', 'two'], ['']])
})

test('never stops the reader of another computer', async () => {
  const { readers, service, asked, health } = await createFakeReaders()
  service['chat/twitch/poll'] = refuse(409, 'Twitch chat is active on another reader.')
  await readers.startTavrinChat('twitch')
  await pass()
  expect(health('twitch')).toMatchObject({
    state: 'reconnecting',
    reason: 'another_reader',
    detail: expect.stringMatching(/active on another reader.*takes over automatically when it stops\.$/),
  })
  // The pause after this refusal is 30 seconds, as long as READER_LEASE: nothing is asked at
  // 29,000 ms, and the second poll comes at 30,000.
  await pass(29_000)
  expect(asked('chat/twitch/poll')).toHaveLength(1)
  await pass(1000)
  expect(asked('chat/twitch/poll')).toHaveLength(2)
  await readers.stopTavrinChat()
  expect(asked('chat/twitch/stop')).toEqual([])
})

test('shows that readers are off even when the disk is full', async () => {
  const { core, readers } = await createFakeReaders()
  await readers.startTavrinChat('twitch')
  await pass()
  core.files.broken.add(core.settings.configPath())
  await expect(readers.stopTavrinChat()).rejects.toThrow(
    'QIV Tavrin could not complete that request. Please try again.',
  )
  // The stop rejects because the settings can't be written, so the last status sent to the window
  // is checked: it must tell of the stop even though the saving failed.
  expect(core.valuesOf(coreBridge.onStatus).at(-1)).toMatchObject({
    activePlatforms: [],
    detail: 'Desktop chat readers are off.',
  })
})

test('takes the lines of a chat off the stream that the creator stops, and no others', async () => {
  const { readers, service } = await createFakeReaders()
  for (const platform of ['twitch', 'kick'] as const) {
    service[`chat/${platform}/poll`] = inTurn(page([line(platform)]))
    await readers.startTavrinChat(platform)
  }
  await pass()
  expect(readers.recentLines()).toHaveLength(2)
  await readers.stopTavrinChat('twitch')
  expect(readers.recentLines().map(({ id }) => id)).toEqual(['kick'])
})

test('leaves nothing of a creator’s chat to the next', async () => {
  // Rumble is never started here, so its saved checkpoint shows that the change of creator also
  // clears progress of chats that were not running.
  const { core, readers, service, asked } = await createFakeReaders({
    chatDeliveryCheckpoints: { rumble: { youtubePageToken: 'old' } },
  })
  service['chat/twitch/poll'] = inTurn(page([line('one')]))
  await readers.startTavrinChat('twitch')
  await pass()
  expect(readers.recentLines()).toHaveLength(1)
  service['/api/bridge/pair'] = () => ({ creatorId: 'bo', deviceToken: 'qivd_bo' })
  await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
  // The stop still goes out with the old creator's token, so it has to be sent before the new
  // pairing replaces that token.
  expect(asked('chat/twitch/stop')).toEqual(['qivd_test'])
  expect(readers.recentLines()).toEqual([])
  expect(core.settings.saved).not.toHaveProperty('chatDeliveryCheckpoints')
  expect(core.status.status()).toMatchObject({ creatorId: 'bo', activePlatforms: [], readerHealth: {} })
})

test('reads on when another creator could not be put in force', async () => {
  const { core, readers, service } = await createFakeReaders()
  await readers.startTavrinChat('twitch')
  core.files.broken.add(core.settings.configPath())
  service['/api/bridge/pair'] = () => ({ creatorId: 'bo', deviceToken: 'qivd_bo' })
  await expect(core.ask(accountBridge.pairComputer, '12345678', 'Desk')).rejects.toThrow('nothing was changed')
  await pass()
  expect(core.status.status()).toMatchObject({ creatorId: 'ada', activePlatforms: ['twitch'] })
})

test('lets Direct TikTok read for TikTok, without a word to the service', async () => {
  const { core, readers, asked } = await createFakeReaders({ tiktokSource: 'other' })
  await readers.startTavrinChat('kick')
  let switching = true
  const stopped = vi.fn(async () => {})
  const reader: TikTokReader = {
    switching: () => switching,
    starting: () => false,
    start: async () => link.setRunning(true),
    stop: stopped,
    send: async () => undefined,
  }
  const link = readers.joinTikTok(reader)
  await expect(readers.startTavrinChat('tiktok')).rejects.toThrow('Wait for the TikTok source switch to finish.')
  switching = false
  // Replaced on the same object that was joined, so the readers must look up start at each call
  // instead of keeping the first function.
  reader.start = async () => {
    throw new Error('Sign in to TikTok in Connection Center.')
  }
  await expect(readers.startTavrinChat('tiktok')).rejects.toThrow('Sign in to TikTok')
  // Unlike a chat that the service refused, TikTok is not kept as wanted after this failure, so no
  // retry follows.
  expect(readers.wantedPlatforms).toEqual(['kick'])
  expect(core.status.status().readerHealth.tiktok?.state).toBe('off')
  reader.start = async () => link.setRunning(true)
  await readers.startTavrinChat('tiktok')
  expect(core.settings.saved?.tiktokSource).toBe('direct')
  expect(core.status.status()).toMatchObject({ activePlatforms: ['kick', 'tiktok'], chatReaderRunning: true })
  // The single enable is Kick's. Direct TikTok adds none, neither for its failed start nor for the
  // one that worked.
  expect(asked('chat/enable')).toHaveLength(1)
  await readers.stopTavrinChat('tiktok')
  expect(stopped).toHaveBeenCalledOnce()
  expect(readers.activePlatforms).toEqual(['kick'])
  await readers.startTavrinChat('tiktok')
  await core.ask(accountBridge.setMode, 'combined')
  expect(readers.activePlatforms).toEqual(['kick', 'tiktok'])
  await core.ask(accountBridge.setMode, 'tavrin')
  // TikTok runs on from Tavrin into Combined mode, but the way back ends it and takes it off the
  // wanted list, while Kick reads on.
  expect([readers.activePlatforms, readers.wantedPlatforms]).toEqual([['kick'], ['kick']])

  // Whoever only visits the role without chats gets back what they had.
  await readers.startTavrinChat('tiktok')
  await core.ask(accountBridge.setMode, 'bridge')
  expect(readers.activePlatforms).toEqual([])
  await core.ask(accountBridge.setMode, 'tavrin')
  await pass()
  expect(readers.activePlatforms.toSorted()).toEqual(['kick', 'tiktok'])
})

test('starts every chat again by itself that a hiccup of the service kept from starting, TikTok too', async () => {
  const { core, readers, service } = await createFakeReaders({ tiktokDirectHandle: 'ada' })
  await readers.startTavrinChat('twitch')
  // Twitch has run once and was stopped, so the start below is a new one by request. It asks for
  // enable again, which is why the 503 can hit it.
  await readers.stopTavrinChat()
  const link = readers.joinTikTok({
    switching: () => false,
    starting: () => false,
    async start() {
      // This reader asks the service itself, so the refusal comes out of its own start. Such a
      // hiccup leaves TikTok waiting for a retry, unlike the missing sign-in in the test before.
      await core.api('chat/enable', {}, { limit: 1000 })
      link.setRunning(true)
    },
    stop: async () => {},
    send: async () => undefined,
  })
  // Keeps the fake's usual answer, to be put back once both starts have failed.
  const { 'chat/enable': answers } = service
  service['chat/enable'] = refuse(503)
  for (const platform of ['twitch', 'tiktok'] as const) {
    await expect(readers.startTavrinChat(platform)).rejects.toThrow('temporarily unavailable')
  }
  expect(core.status.status().readerHealth.tiktok?.detail).toContain('Retrying in')
  service['chat/enable'] = answers!
  await pass(60_000)
  expect(core.status.status()).toMatchObject({ activePlatforms: ['twitch', 'tiktok'], detail: '' })
})
