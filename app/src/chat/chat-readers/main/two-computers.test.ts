/*
 * Simulates several computers of one creator that share a chat, and checks that each viewer's line
 * is answered by one of them and each reminder is posted once. `openChat` keeps one feed and gives
 * every computer its own fake service on top of it, so the computers compete for the feed as
 * readers. Tests then stop a computer, cut it off or leave it idle, and move the fake clock on
 * with `pass`. Nothing happens between two steps unless that clock moves, so the order of writes,
 * cuts and passes matters. The later tests use a single computer and play the other one through
 * refused polls.
 */
import { addLine, holdReader, newChatFeed, pageAfter, startReader, stopReader } from '@qiv/control-center/chat-feed'
import { beforeEach, expect, test, vi } from 'vitest'
import { refuse } from '../../../base/account/main/fake-account.ts'
import type { ChatMessage } from '../../../base/core/service-contract.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { chatReadersBridge } from '../bridge.ts'
import { createFakeReaders, type FakeReaders, line } from './fake-chat-readers.ts'

const SECOND = 1000
/**
 * Moves the fake clock on and also lets promise callbacks run between the timers, which polls and
 * posts need in order to finish.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * SECOND)

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2027-01-02T20:00:00.000Z') })
})

/** A Twitch chat that the service holds for both computers of a creator. */
function openChat() {
  // One feed for all computers of this chat: `holdReader` decides on it which of them may read.
  const feed = newChatFeed()
  const posted: string[] = []
  // The ids of the computers whose polls and posts get lost. Starting and stopping don't look at
  // it, so they work even for a computer that is cut off.
  const cut = new Set<string>()
  /** Questions that got lost on their way. */
  const lost: (() => void)[] = []
  // The number of the newest line, and also the position in the feed from which a reader starts
  // and up to which a page goes.
  let written = 0
  return {
    posted,
    cut,
    // Ends the lost questions now rather than after their 15 seconds. `splice` empties the list,
    // so a question that is asked later waits for the next call or its own timer.
    giveUp() {
      for (const end of lost.splice(0)) end()
    },
    write(fields: Partial<ChatMessage> = {}) {
      written += 1
      const publishedAt = new Date().toISOString()
      addLine(feed, written, { ...line(`line ${written}`), platform: 'twitch', publishedAt, ...fields } as ChatMessage)
      return `line ${written}`
    },
    async computer(readerId: string, isStarted = true): Promise<FakeReaders> {
      const fake = await createFakeReaders({ desktopReaderId: readerId })
      // Looks at `cut` only when a question is asked. One that is already lost still fails after
      // `cut` is cleared; the next one gets through.
      const online = async () => {
        if (!cut.has(readerId)) return
        await new Promise<void>((end) => {
          lost.push(end)
          setTimeout(end, 15 * SECOND)
        })
        throw new TypeError('fetch failed')
      }
      Object.assign(fake.service, {
        'chat/twitch/start'() {
          startReader(feed, readerId, written)
          return {}
        },
        async 'chat/twitch/poll'({ pageToken }: { pageToken: string }) {
          await online()
          // A computer that doesn't hold the chat gets this refusal, which makes it stand by and
          // keep asking.
          if (!holdReader(feed, readerId, Date.now())) return refuse(409, 'Twitch chat is active on another reader.')()
          const { messages, token } = pageAfter(feed, readerId, pageToken, written)
          return { messages, moderationEvents: [], nextPageToken: token }
        },
        'chat/twitch/stop'() {
          stopReader(feed, readerId)
          return {}
        },
        async 'chat/respond'({ message }: { message: string }) {
          await online()
          // Comes after `online`, so that a post that got lost isn't counted as posted.
          posted.push(message)
          return { sent: true }
        },
      })
      if (isStarted) await fake.readers.startTavrinChat('twitch')
      // Time for the first poll. The computer that is created first thereby holds the chat before
      // the next one asks.
      await pass(1)
      return fake
    },
  }
}

const reminder = { creator: 'ada', id: 'reminder', message: 'Drink water!' }
type Chat = ReturnType<typeof openChat>
/**
 * The ids of the lines that this computer may react to. Those marked `automatic` are shown without
 * an answer.
 */
const answered = ({ core }: FakeReaders) =>
  core.valuesOf(chatReadersBridge.onChatMessage).flatMap(({ id, automatic }) => (automatic ? [] : [id]))

// Each row gives the ending, the longest gap in seconds and how to cause it. A computer that is
// killed or cut off just falls silent, so the other may need 61 seconds rather than 31.
test.each<[string, number, (one: FakeReaders, chat: Chat) => unknown]>([
  [
    'ends',
    31,
    ({ core }) => {
      core.quit.request()
      setTimeout(() => core.quit.end(), SECOND)
    },
  ],
  ['stops reading', 31, ({ readers }) => readers.stopTavrinChat()],
  ['is killed', 61, ({ core }) => core.quit.end()],
  [
    'is cut off for two minutes',
    61,
    (_, { cut }) => {
      cut.add('one')
      setTimeout(() => cut.clear(), 120 * SECOND)
    },
  ],
])('when the computer that reads %s, the other goes on after %i seconds at most', async (_, longest, stop) => {
  const chat = openChat()
  const [one, two] = [await chat.computer('one'), await chat.computer('two')]
  expect([one, two].map(({ readers }) => readers.readPlatforms)).toEqual([['twitch'], []])
  const written: string[] = []
  const posts: number[] = []
  for (let second = 0; second < 240; second += 1) {
    if (second === 50) void stop(one, chat)
    if (second % 5 === 0) written.push(chat.write())
    // Reminders go out at seconds 30, 90, 150 and 210, and posts are counted 29 seconds later.
    // That leaves room for a question that takes 15 seconds to get lost.
    if (second % 60 === 30) {
      // Both have the creator's sponsors, and remind of them on time.
      for (const { readers } of [one, two]) void readers.announcements.publish(reminder)
    }
    await pass(1)
    if (second % 60 === 59) posts.push(chat.posted.splice(0).length)
    if (second === 50 + longest) expect(two.readers.readPlatforms).toEqual(['twitch'])
  }
  // Compares whole lists, so a line that both answered would show up twice and one that neither
  // answered would be absent.
  expect([...answered(one), ...answered(two)].toSorted()).toEqual(written.toSorted())
  // No minute may have two posts. A minute without one is tolerated, but not all four.
  expect(Math.max(...posts)).toBe(1)
  for (const { core } of [one, two]) core.quit.end()
})

test.each([1, 2])(
  'a line that is due everywhere is posted once, however many questions whose chat it is get lost (%i)',
  async (lost) => {
    const chat = openChat()
    const [one, two, idle] = [
      await chat.computer('one'),
      await chat.computer('two'),
      await chat.computer('idle', false),
    ]
    const computers = [one, two, idle]
    const remind = () => {
      for (const { readers } of computers) void readers.announcements.publish({ ...reminder, platforms: ['twitch'] })
    }
    remind()
    await pass(1)
    // `splice` also clears the list, so the last count covers the second reminder alone.
    expect(chat.posted.splice(0)).toHaveLength(1)
    chat.cut.add('one')
    // Longer than the 61 seconds that a silent computer may keep the chat, so "two" reads when the
    // second reminder is due.
    await pass(70)
    expect(two.readers.readPlatforms).toEqual(['twitch'])
    remind()
    for (let question = 1; question <= lost; question += 1) {
      await pass(1)
      // Cleared before `giveUp`, so what is asked after this failure gets through. With 2, the
      // first round fails while the cut still holds, and the next question is lost as well.
      if (question === lost) chat.cut.clear()
      chat.giveUp()
    }
    await pass(20)
    expect(chat.posted).toHaveLength(1)
    for (const { core } of computers) core.quit.end()
  },
)

test.each<[string, () => unknown]>([
  ['refuses', refuse(503)],
  ['never answers', () => new Promise(() => {})],
])('a computer that is alone goes on speaking while the service %s to tell of a chat', async (_, poll) => {
  const { core, readers, service, asked } = await createFakeReaders()
  const answers: string[] = []
  const link = readers.joinTikTok({
    start: async () => {},
    stop: async () => {},
    switching: () => false,
    starting: () => false,
    send: async (words) => void answers.push(words),
  })
  link.setRunning(true)
  service['chat/respond'] = () => ({ sent: true })
  await readers.startTavrinChat('twitch')
  await pass(5)
  // Changed only after five seconds of normal reading, so the computer already has the chat when
  // the service falls silent.
  service['chat/twitch/poll'] = poll
  for (let reminders = 1; reminders <= 5; reminders += 1) {
    await pass(60)
    void readers.announcements.publish({ ...reminder, platforms: ['twitch', 'tiktok'] })
    await pass(5)
    // Equal counts after every round mean that no reminder was missed or posted twice, on Twitch
    // or on TikTok.
    expect([asked('chat/respond').length, answers.length]).toEqual([reminders, reminders])
  }
  core.quit.end()
})

test('a chat that went to another computer counts as lost also once it is stopped here', async () => {
  const chat = openChat()
  const [one, two] = [await chat.computer('one'), await chat.computer('two')]
  // Taken before the cut, because `lostSince` is asked about everything after this moment.
  const start = steadyNow()
  chat.cut.add('one')
  await pass(70)
  chat.cut.clear()
  // The link is back, but "two" holds the chat by now, so the polls of "one" are refused.
  await pass(120)
  expect(one.readers.lostSince(start)).toEqual(['twitch'])
  await one.readers.stopTavrinChat()
  expect([one, two].map(({ readers }) => readers.lostSince(start))).toEqual([['twitch'], []])
  for (const { core } of [one, two]) core.quit.end()
})

test('of several computers that read no chat, one speaks there', async () => {
  const chat = openChat()
  const computers = [await chat.computer('one', false), await chat.computer('two', false)]
  // Called without awaiting: the fake clock has to move before the answers are collected.
  // `platforms` is named because computers that read nothing have no active chats to fall back on.
  const outcomes = computers.map(({ readers }) =>
    readers.announcements.publish({ ...reminder, feature: 'charity', platforms: ['twitch'] }),
  )
  await pass(1)
  expect(await Promise.all(outcomes)).toEqual([[{ platform: 'twitch', status: 'sent' }], []])
  expect(computers.map(({ readers }) => readers.announcements.status('charity'))).toEqual([
    'Announced in chat on Twitch.',
    'Another computer reads your chat, so nothing is posted from this one.',
  ])
})

test('a service that begins too early gets nobody a second answer', async () => {
  const { core, readers, service } = await createFakeReaders()
  const before = new Date(Date.now() - 60 * SECOND).toISOString()
  // This refusal tells the computer that another one is reading, which is why older lines may
  // already have had their answer.
  service['chat/twitch/poll'] = refuse(409, 'Twitch chat is active on another reader.')
  await readers.startTavrinChat('twitch')
  await pass(1)
  const publishedAt = new Date().toISOString()
  // The page has no `readBefore`, so the lines' own times must tell: "old" is from a minute before
  // the start, "new" from after it.
  service['chat/twitch/poll'] = () => ({
    messages: [
      line('old', { publishedAt: before }),
      line('new', { publishedAt }),
      // Perhaps that one's own words.
      line('own', { publishedAt, roles: ['broadcaster'] }),
    ] as ChatMessage[],
  })
  await pass(30)
  const handedOn = core.valuesOf(chatReadersBridge.onChatMessage)
  expect(handedOn.map(({ id, automatic, greeted }) => [id, automatic, greeted])).toEqual([
    ['old', true, undefined],
    ['new', undefined, true],
    ['own', true, undefined],
  ])
  core.quit.end()
})

test('TikTok’s chat belongs to whoever reads the first of the others', async () => {
  const { core, readers, service } = await createFakeReaders()
  const link = readers.joinTikTok({
    start: async () => {},
    stop: async () => {},
    switching: () => false,
    starting: () => false,
    send: async () => '1',
  })
  link.setRunning(true)
  const say = (id: string) => {
    const publishedAt = new Date().toISOString()
    link.deliver({ id, platform: 'tiktok', authorName: 'Ada', message: '!join', publishedAt })
  }
  say('alone')
  const counted: string[] = []
  // Joins after "alone" was said, so `counted` can hold only what comes later.
  readers.listen('shared poll', { line: ({ id }) => void counted.push(id) })
  service['chat/twitch/poll'] = refuse(409, 'Twitch chat is active on another reader.')
  await readers.startTavrinChat('twitch')
  await readers.startTavrinChat('kick')
  await pass(1)
  say('beside another')
  // TikTok runs here but has no outcome at all, as its chat now belongs to the computer that reads
  // Twitch. Reading Kick here doesn't change that.
  expect([readers.readPlatforms, await readers.announcements.publish(reminder)]).toEqual([
    ['kick'],
    [{ platform: 'kick', status: 'unconfirmed' }],
  ])
  expect(core.valuesOf(chatReadersBridge.onChatMessage).map(({ automatic }) => automatic)).toEqual([undefined, true])

  // What is written after its end counts here.
  await pass(60)
  say('before its end')
  await pass(1)
  // No fake time passes between this and the next line, so that one is written exactly at
  // `readBefore` and still counts. The one before is a second older and doesn't.
  const readBefore = Date.now()
  say('between two readers')
  service['chat/twitch/poll'] = () => ({ messages: [], readBefore })
  await pass(31)
  expect(counted).toEqual(['between two readers'])
  core.quit.end()
})
