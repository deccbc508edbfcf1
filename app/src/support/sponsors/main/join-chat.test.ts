/*
 * Checks when sponsors are mentioned and which chat lines get an answer. Two tests run `joinChat`
 * against fakes, one with a bare core and one with chat readers that poll prepared pages; the
 * third steps `SponsorReminders` by hand, minute by minute. Time is faked throughout, so the
 * timers move only when a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { Profile } from '../../../base/core/service-contract.ts'
import { createFakeReaders, inTurn, line, page } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import { normalizeOverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { sponsorsBridge } from '../bridge.ts'
import { type JoinChatOptions, joinChat } from './join-chat.ts'
import { sponsorsOf } from './sponsor.ts'
import { SponsorReminders } from './sponsor-reminders.ts'

const MINUTE = 60_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Goes through the real normalizers, so the chat details get the same defaults and limits as a
 * saved project. Only `chat` differs between the tests.
 */
const sponsor = (chat: object) =>
  normalizeOverlayStudioAsset({
    id: '00000000000000000001',
    fileName: '00000000000000000001.png',
    mimeType: 'image/png',
    sponsor: true,
    sponsorBanner: { name: 'Tea' },
    sponsorDetails: { chat },
  })!
const sponsorsIn = (chat: object) => sponsorsOf(normalizeOverlayStudioConfig({ assets: [sponsor(chat)] }))

test.each([-60, 0, 60])('whoever streams with a clock that is %i minutes off is reminded in time', async (off) => {
  // With 60, the service is an hour behind this computer. Taking the stream's age from
  // `Date.now()` would then give 60 minutes at the start and remind far too early; with -60 it
  // would remind an hour late.
  const serviceNow = () => Date.now() - off * MINUTE
  const core = await createFakeCore({ saved: { creatorId: 'ann' }, serviceTime: serviceNow })
  await core.api('stream-observations', {})
  const stream = { creatorId: 'ann', id: 'tonight', startedAt: new Date(serviceNow()).toISOString() }
  // The fake `atStart` calls `begin` at once, so the half-minute timer runs from here on.
  joinChat(core, {
    account: { changed: new Listeners() },
    projects: { saved: new Listeners() },
    chat: { listen() {}, commands: { provide() {}, ownerOf: () => undefined } },
    session: { atStart: (_: string, begin: () => void) => begin() },
    sponsors: async () => sponsorsIn({ readReminder: true, script: 'Tea time.', readWhen: 'once20' }),
    live: () => stream,
    isOn: () => true,
  } as unknown as JoinChatOptions)
  const asked = () => core.valuesOf(sponsorsBridge.onSponsorReminder).length
  await vi.advanceTimersByTimeAsync(19 * MINUTE)
  expect(asked()).toBe(0)
  // Several ticks fall after the twentieth minute, so this also shows that `once20` reminds a
  // single time.
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(asked()).toBe(1)
})

test('a timed line goes on in time after the creator has it more or less often', async () => {
  const posted: number[] = []
  let minutes = 0
  const reminders = new SponsorReminders({ post: async () => void posted.push(minutes), remind() {} })
  const often = (everyMinutes: number) => sponsorsIn({ timed: true, command: 'tea', reply: 'Tea!', everyMinutes })
  for (; minutes <= 260; minutes += 1) {
    // `post` reads the same `minutes`, so each entry is the minute of the tick that posted it. The
    // interval is 60 from minute 51 to 199, and 15 otherwise.
    await reminders.tick('tonight', minutes, often(minutes > 50 && minutes < 200 ? 60 : 15))
  }
  // Times lie on multiples of the interval since the start, not on the last post plus the
  // interval: after 45 comes 60, not 105. At 200 the mark of 195 has already passed, so the line
  // is posted at once and then returns to 210.
  expect(posted).toEqual([15, 30, 45, 60, 120, 180, 200, 210, 225, 240, 255])
})

test('a reply that begins with its own command asks for nothing, and neither does a bot, or whoever is warned for a link', async () => {
  const { core, readers, service } = await createFakeReaders()
  const reply = '!tea gives you 20% off at tea.example'
  const posted: string[] = []
  const countCommand = vi.fn()
  service['chat-bots'] = () => ({ accounts: ['teahelper'] })
  service['chat/respond'] = (asked) => {
    posted.push((asked as { message: string }).message)
    return { sent: true }
  }
  joinChat(core, {
    account: { changed: new Listeners() },
    projects: { saved: new Listeners() },
    chat: readers,
    session: { atStart: (_: string, begin: () => void) => begin() },
    counts: { countCommand },
    sponsors: async () => sponsorsIn({ command: 'tea', reply }),
    // The stream never ends here, so no tick gets to `counts.flush`, which the counts above don't
    // have.
    live: () => ({ creatorId: 'ada', id: 'tonight', startedAt: new Date().toISOString() }),
    isOn: () => true,
  } as unknown as JoinChatOptions)
  const publishedAt = new Date().toISOString()
  // Eve's first line is the only one that should be answered. Of the next three, one is the reply
  // itself coming back from chat, one is by a listed bot whose name differs in case, and one holds
  // a link while links are blocked.
  service['chat/twitch/poll'] = inTurn(
    page([line('1', { authorName: 'Eve', message: '!tea', publishedAt })]),
    page(
      [
        line('2', { authorName: 'Ada', message: reply, publishedAt, roles: ['broadcaster'] }),
        line('3', { authorName: 'TeaHelper', message: '!tea is great', publishedAt }),
        line('4', { authorName: 'Eve', message: '!tea http://free-skins.example', publishedAt }),
      ],
      { profile: { moderation: { mode: 'recommend', blockLinks: true } } as Profile },
    ),
  )
  await readers.startTavrinChat('twitch')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(posted).toEqual([reply])
  // The quiet time after a reply could by itself hide a second one. Commands are counted before
  // that check, so the count shows that the other lines were never taken as commands.
  expect(countCommand).toHaveBeenCalledTimes(1)
})
