/*
 * Runs the chat readers against a fake service and checks what becomes of polled lines: whether
 * the window shows them, whether they stay among the recent lines for the stream, and which
 * features hear them. A test prepares poll answers by route, starts a reader, moves the fake clock
 * and compares the results. The answers must be in place before the reader starts, because the
 * first poll comes at once. Later tests cover removals, bans, bot lists and lines that nobody
 * typed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refuse } from '../../../base/account/main/fake-account.ts'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import { foreignPage } from '../../../base/core/main/fake-core.ts'
import type { ChatRemoval } from '../../../base/core/service-contract.ts'
import { chatReadersBridge } from '../bridge.ts'
import { createFakeReaders, inTurn, line, page } from './fake-chat-readers.ts'
import type { ChatListenerName, ChatReaders } from './index.ts'

// Polling waits on timers, so the clock must be fake before a test creates its readers.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Even with 0 milliseconds this runs the timers that are due and lets pending promises settle,
 * which is enough for the first poll.
 */
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
/**
 * Deliberately not the order in which lines are offered: "sponsors" registers first here but hears
 * a line fourth.
 */
const names: ChatListenerName[] = ['sponsors', 'viewer crowd', 'game queue', 'shared poll', 'giveaway claims']

/** Notes who heard of which line, in the order in which they heard. */
function hearing(readers: ChatReaders): string[] {
  const heard: string[] = []
  for (const name of names) readers.listen(name, { line: ({ id }) => void heard.push(`${name}: ${id}`) })
  return heard
}

test('offers a line to the features that take it, in a fixed order', async () => {
  const { core, readers, service } = await createFakeReaders()
  const heard = hearing(readers)
  // The three lines differ in who may take them: a plain one, an action, and a giveaway claim that
  // is an action too.
  service['chat/twitch/poll'] = inTurn(
    page([
      line('line'),
      line('me', { action: true }),
      line('claim', { giveawayClaim: true, giveawayWinner: 'Viewer', action: true }),
    ]),
  )
  await readers.startTavrinChat('twitch')
  await pass()
  // The plain line reaches four features in the fixed order. "me" reaches none of the five, and
  // the claim reaches only the giveaway.
  expect(heard).toEqual([
    'shared poll: line',
    'game queue: line',
    'viewer crowd: line',
    'sponsors: line',
    'giveaway claims: claim',
  ])
  expect(readers.recentLines().map(({ id }) => id)).toEqual(['line', 'me', 'claim'])
  // The last line is the claim, which the window gets marked as a command.
  expect(core.valuesOf(chatReadersBridge.onChatMessage).at(-1)?.automationCommand).toBe(true)
})

test('asks whose command a line is before the window shows it', async () => {
  const { core, readers, service } = await createFakeReaders()
  const shown = () => core.valuesOf(chatReadersBridge.onChatMessage)
  const before: number[] = []
  readers.listen('viewer crowd', {
    owns({ message }) {
      // Notes how many lines the window had at the moment of the question. The expected 0 and 1
      // show that each line is asked about before it is shown, one line at a time.
      before.push(shown().length)
      return message === 'dance'
    },
  })
  service['chat/twitch/poll'] = inTurn(page([line('1', { message: 'dance' }), line('2', { message: 'hello' })]))
  await readers.startTavrinChat('twitch')
  await pass()
  expect(before).toEqual([0, 1])
  expect(shown().map(({ automationCommand }) => automationCommand)).toEqual([true, undefined])
})

test('keeps lines off the stream of which nothing would be seen', async () => {
  const { readers, service, shown } = await createFakeReaders()
  // The first three hold only characters that leave no visible mark: a zero-width space with a
  // Hangul filler, a space with a code point from the tags block, and a blank Braille pattern. One
  // question mark or emoji is enough to be seen.
  const messages = ['\u200b\u3164', ' \u{e0000}', '\u2800', '?', '🔥']
  service['chat/twitch/poll'] = inTurn(page(messages.map((message, place) => line(`${place}`, { message }))))
  await readers.startTavrinChat('twitch')
  await pass()
  // The window still shows all five; only the recent lines leave out the invisible ones.
  expect(shown()).toHaveLength(messages.length)
  expect(readers.recentLines().map(({ message }) => message)).toEqual(['?', '🔥'])
})

test('keeps phrases off the stream that its creator blocks', async () => {
  const { readers, service, shown } = await createFakeReaders()
  const moderation = { mode: 'recommend', filterBlockedWords: true, customBlockedWords: ['the ending'] }
  const profile = normalizeProfile({ chatReaderEnabled: true, moderation })
  // The phrase matches in capitals too, but only as a whole: "no ending yet" shares one word with
  // it and stays.
  const lines = [line('spoiler', { message: 'THE ENDING is sad' }), line('fine', { message: 'no ending yet' })]
  // The profile travels with the page and already applies to the lines on it.
  service['chat/twitch/poll'] = inTurn(page(lines, { profile }))
  await readers.startTavrinChat('twitch')
  await pass()
  expect([shown(), readers.recentLines().map(({ id }) => id)]).toEqual([['spoiler', 'fine'], ['fine']])
})

test('never lets a feature that fails cost a line', async () => {
  const { readers, service, shown, health } = await createFakeReaders()
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {})
  // One feature throws at once and the other returns a rejected promise, since the two kinds of
  // failure have to be caught in different ways.
  readers.listen('shared poll', {
    line() {
      throw new Error('No poll.')
    },
  })
  readers.listen('game queue', { line: () => Promise.reject(new Error('No queue.')) })
  service['chat/twitch/poll'] = inTurn(page([line('one'), line('two')]))
  await readers.startTavrinChat('twitch')
  await pass()
  expect([shown(), health('twitch')?.state]).toEqual([['one', 'two'], 'receiving'])
  // Two features fail over two lines, yet two complaints are expected, not four.
  expect(complain).toHaveBeenCalledTimes(2)
})

test('keeps advertisers off the stream until another report opens', async () => {
  const { core, readers, service, shown } = await createFakeReaders()
  const heard = hearing(readers)
  // The readers ask for the report through a function, so changing this variable is enough to open
  // another one.
  let report = 'first'
  readers.followReport(() => report)
  const profile = normalizeProfile({ chatReaderEnabled: true, moderation: { mode: 'automatic', blockLinks: true } })
  const offer = line('offer', { message: 'buy cheap twitch followers' })
  // "offer" and "later" share the default author, while "other" has its own. The second answer
  // changes the report just before it returns a line by the first author.
  service['chat/twitch/poll'] = inTurn(
    page([offer, line('later'), line('other', { authorId: 'other' })], { profile }),
    () => {
      report = 'second'
      return page([line('again')], { profile })
    },
  )
  await readers.startTavrinChat('twitch')
  // Long enough for the second poll, which brings "again".
  await pass(650)
  expect(shown()).toEqual(['offer', 'later', 'other', 'again'])
  // Only "later" is marked as following up on an advertisement. The offer itself isn't, and
  // "again" isn't because it falls under the new report.
  expect(core.valuesOf(chatReadersBridge.onChatMessage).map(({ promotionFollowUp }) => promotionFollowUp)).toEqual([
    undefined,
    true,
    undefined,
    undefined,
  ])
  // The offer and its author's next line are both held back, though the window shows them. The
  // game queue hears the same two lines that are kept here.
  expect(readers.recentLines().map(({ id }) => id)).toEqual(['other', 'again'])
  expect(heard.filter((news) => news.startsWith('game queue'))).toEqual(['game queue: other', 'game queue: again'])
})

test('lets viewers vote and play while the creator has chat reading off', async () => {
  const { readers, service, shown, health } = await createFakeReaders()
  const heard = hearing(readers)
  service['chat/kick/poll'] = inTurn(page([line('one')], { profile: normalizeProfile({ chatReaderEnabled: false }) }))
  await readers.startTavrinChat('kick')
  await pass()
  // With reading off, the line is neither shown nor kept, but the poll below hears it all the
  // same.
  expect([shown(), readers.recentLines()]).toEqual([[], []])
  expect(heard).toContain('shared poll: one')
  expect(health('kick')).toMatchObject({ state: 'waiting', detail: expect.stringContaining('Chat access') })
})

test('applies each removal once, also to a line that comes with it', async () => {
  const { core, readers, service } = await createFakeReaders()
  const heard = hearing(readers)
  const removed = vi.fn()
  readers.listen('stream report', { removal: removed })
  // Fixed times make the order of lines and removals exact to the second.
  const at = (second: number) => new Date(Date.UTC(2026, 0, 1, 20, 0, second)).toISOString()
  const ban: ChatRemoval = { id: 'ban', platform: 'twitch', kind: 'user', authorId: 'bad', occurredAt: at(2) }
  const deleted: ChatRemoval = { id: 'x', platform: 'twitch', kind: 'message', messageId: 'gone', occurredAt: at(2) }
  const early = line('early', { authorId: 'bad', authorUsername: 'bad_one', publishedAt: at(1) })
  const late = line('late', { authorId: 'bad', publishedAt: at(3) })
  // The second page brings the ban together with two lines by the banned author. The third repeats
  // both removals and adds one without a message id, which names nothing to remove.
  service['chat/twitch/poll'] = inTurn(
    page([early, line('gone'), line('good')]),
    page([late, line('early too', { authorId: 'bad', publishedAt: at(2) })], { moderationEvents: [ban, deleted] }),
    page([], { moderationEvents: [ban, deleted, { id: 'nameless', platform: 'twitch', kind: 'message' } as never] }),
  )
  await readers.startTavrinChat('twitch')
  await pass(2000)
  // The ban at second 2 covers the lines from second 1 and from second 2 itself, but not "late" at
  // second 3. "gone" falls to the deletion.
  expect(readers.recentLines().map(({ id }) => id)).toEqual(['good', 'late'])
  // The ban carries only an author id and the deletion only a message id, so `account` and `name`
  // must come from the lines remembered earlier.
  expect(core.valuesOf(chatReadersBridge.onChatModeration)).toMatchObject([
    { ...ban, viewer: { banned: true, account: 'bad_one' } },
    { ...deleted, viewer: { banned: false, name: 'Viewer' } },
  ])
  // Two, not four or five: the repeated removals and the one without a message id are not passed
  // on.
  expect(removed).toHaveBeenCalledTimes(2)
  // Nobody whom a bot has just banned walks onto the stream with the line that they were banned for.
  const joined = heard.filter((news) => news.startsWith('viewer crowd'))
  // "early too" is absent because removals apply before the lines of their own page. "early" and
  // "gone" were heard on the first page, before their removal came.
  expect(joined).toEqual(['early', 'gone', 'good', 'late'].map((id) => `viewer crowd: ${id}`))
})

test.each([true, undefined])('only a line brings back whoever was banned for good (%s)', async (forGood) => {
  const { core, readers, service } = await createFakeReaders()
  const at = (second: number) => new Date(Date.now() + second * 1000).toISOString()
  const ban: ChatRemoval = { id: 'ban', platform: 'twitch', kind: 'user', authorId: 'bad', occurredAt: at(0), forGood }
  // Support that comes 8 seconds after the ban and before the viewer's next line at 20 seconds.
  const supporter = { name: 'Bad', platform: 'twitch', id: 'bad', at: at(8) }
  const by = { authorId: 'bad', authorName: 'Bad' }
  // "early" was written a second before the ban and so must not lift it; "back" is written 20
  // seconds after it.
  service['chat/twitch/poll'] = inTurn(
    page([line('early', { ...by, publishedAt: at(-1) })], { moderationEvents: [ban] }),
    page([line('back', { ...by, publishedAt: at(20) })]),
  )
  await readers.startTavrinChat('twitch')
  await pass()
  // An ordinary ban doesn't reach support that comes later, but a ban for good does until the
  // viewer writes again.
  expect(readers.removed.has(supporter)).toBe(forGood === true)
  await pass(2000)
  expect(readers.removed.has(supporter)).toBe(false)
  const told = core.valuesOf(chatReadersBridge.onChatMessage).map(({ letBackIn }) => letBackIn?.id)
  // The window is told to let the viewer back in only after a ban for good. In the other run
  // `forGood && 'bad'` is undefined, so neither line carries the news.
  expect(told).toEqual([undefined, forGood && 'bad'])
})

test('knows the bots of the service and of the creator, and asks for the first twice a day', async () => {
  const { core, readers, service, asked } = await createFakeReaders()
  const hours = (count: number) => pass(count * 3_600_000)
  service['chat-bots'] = () => ({ accounts: ['Service_Helper'] })
  // Ten minutes between polls keep the number of polls small while the test passes many hours.
  service['chat/rumble/poll'] = () => page([], { pollingIntervalMillis: 600_000 })
  await readers.startTavrinChat('rumble')
  await pass()
  // The name is stored as "mybot", and the number is dropped because it isn't a string.
  core.notify(chatReadersBridge.setCreatorChatBots, 'ada', ['@MyBot', 5 as never])
  // A name of 101 characters makes the whole list invalid, so the earlier one stays and "mybot"
  // still counts below.
  core.notify(chatReadersBridge.setCreatorChatBots, 'ada', ['x'.repeat(101)])
  // One name from each source: built in, the service's and the creator's. "viewer" is in none of
  // them.
  expect(['nightbot', 'service_helper', 'mybot', 'viewer'].map(readers.isBot)).toEqual([true, true, true, false])

  service['chat-bots'] = refuse(500)
  // Twelve hours after the first request the next one is due. It fails, so the following one comes
  // after one hour instead of twelve.
  await hours(12)
  expect(asked('chat-bots')).toHaveLength(2)
  await hours(1)
  expect(asked('chat-bots')).toHaveLength(3)
  // A foreign page counts as a failure too: two more hours bring two more requests, five in all.
  service['chat-bots'] = foreignPage
  await hours(1)
  await hours(1)
  expect(asked('chat-bots')).toHaveLength(5)
  // Failed requests leave the last good list in place.
  expect(readers.isBot('service_helper')).toBe(true)
})

test('marks what nobody typed, with the viewers whom it names: announcements and the service’s answers to commands', async () => {
  const { core, readers, service } = await createFakeReaders()
  // A reply to a viewer's message. Whether that message is a command decides if the broadcaster's
  // reply counts as automatic.
  const asked = (message: string) => ({ reply: { messageId: 'q', authorName: 'Viewer', message } })
  const own = { roles: ['broadcaster' as const] }
  const message = 'Type hello to enter!'
  // The empty first page leaves room to publish the announcement before its line arrives with the
  // second poll.
  service['chat/twitch/poll'] = inTurn(
    page(),
    page([
      line('announcement', { ...own, message }),
      line('answer', { ...own, ...asked('!charity') }),
      line('called', { ...own, ...asked('!charity'), message: 'Viewer, we have raised $50.' }),
      line('typed', { ...own, ...asked('how are you?') }),
      line('viewer', asked('!charity')),
      line('winner', { ...own, message: 'Hanna wins Hat! Type in chat to claim before the countdown ends.' }),
      line('result', { ...own, message: 'The poll has ended. Dragon wins with 3 votes.' }),
      line('greeting', { ...own, message: 'Good evening, everybody' }),
      line('command', { ...own, message: '!queue' }),
    ]),
  )
  // Both texts also appear on Twitch from the broadcaster. The same greeting on a second platform
  // gives an automatic line away, but a repeated command doesn't.
  const again = [
    line('same', { ...own, message: 'Good evening, everybody' }),
    line('command here, too', { ...own, message: '!queue' }),
  ]
  service['chat/kick/poll'] = inTurn(page(), page(again))
  service['chat/respond'] = () => ({ sent: true })
  for (const platform of ['twitch', 'kick'] as const) await readers.startTavrinChat(platform)
  await pass()
  const hanna = { name: 'Hanna', platform: 'youtube' }
  // The text equals that of the first Twitch line, which is how that line gets Hanna's name.
  await readers.announcements.publish({ creator: 'ada', id: 'giveaway-open:1', message, names: [hanna] })
  await pass(1000)
  const lines = core.valuesOf(chatReadersBridge.onChatMessage)
  const marked = lines.filter(({ automatic }) => automatic)
  // "called" names Viewer because its text does, while "answer" doesn't mention the asker.
  // "winner" and "result" are known by their wording and carry no names. "greeting" stays
  // unmarked, as it came before its twin on Kick, and "viewer" because it isn't the broadcaster's.
  expect(marked.map(({ id, names }) => [id, ...names!.map(({ name }) => name)])).toEqual([
    ['announcement', 'Hanna'],
    ['answer'],
    ['called', 'Viewer'],
    ['winner'],
    ['result'],
    ['same'],
  ])
})
