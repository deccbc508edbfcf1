/*
 * Drives a `SharedPollModule` through whole votes on a fake clock, from start and chat lines to
 * the result and its leaving the stream. The host is a handful of closures over `enabled`,
 * `creator` and `readTo`, so a test changes the module's surroundings in mid-poll by assigning a
 * variable. Announcements gather in `said` instead of going to a chat. Because the module's clock
 * is the faked `Date.now`, advancing the timers moves both its timeouts and its idea of the
 * present.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ballot, pollPlatforms } from '../shared-poll.ts'
import { type PollAnnouncement, SharedPollModule } from './shared-poll-module.ts'

const settings = {
  question: 'Which map next?',
  options: ['Harbor', 'Desert'],
  platforms: pollPlatforms,
  duration: 60,
  allowChanges: true,
}
const opened = '2026-12-31T20:00:00.000Z'
let enabled = true
let creator = 'ada'
const said: PollAnnouncement[] = []
let poll: SharedPollModule
/** Up to which moment the chats were read. */
let readTo = Number.POSITIVE_INFINITY

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse(opened) })
  enabled = true
  creator = 'ada'
  // `said` is a constant that the host closure pushes to, so it is emptied in place rather than
  // replaced.
  said.length = 0
  readTo = Number.POSITIVE_INFINITY
  poll = new SharedPollModule({
    creatorId: () => creator,
    enabled: () => enabled,
    canAnnounce: () => true,
    announce: (announcement) => void said.push(announcement),
    hasRead: (_, moment) => readTo >= moment,
    now: Date.now,
  })
})
afterEach(() => vi.useRealTimers())

const act = (action: string, more: object = {}) => poll.action({ creatorId: 'ada', action, ...more })
const start = (more: object = {}) => act('start', { ...settings, ...more })
/**
 * `more` is spread last, so a test can replace the platform, the author or the whole message;
 * `number` then no longer matters.
 */
const vote = (number: number | string, more: Partial<Ballot> = {}) =>
  poll.chat({ platform: 'twitch', authorId: '1', authorName: 'Ann', message: `!vote ${number}`, ...more })

test('a thousand viewers of five platforms vote once each, and move their vote where that is allowed', () => {
  start()
  // Author ids run from 0 to 199 again on each platform, so the total reaches 1000 only if
  // platform and id together make a voter. Viewer 201 is author "1" on the second platform: the
  // first vote is for 1, the next for 201 % 2 + 1 = 2. Odd ids move to Desert and even ones stay,
  // hence 500 each.
  for (let id = 0; id < 1000; id += 1) {
    const ballot = { authorId: String(id % 200), platform: pollPlatforms[Math.floor(id / 200)]! }
    expect(vote(1, ballot)).toBe(true)
    vote((id % 2) + 1, ballot)
  }
  const view = poll.view()!
  expect([view.total, view.options]).toEqual([
    1000,
    [
      { label: 'Harbor', votes: 500 },
      { label: 'Desert', votes: 500 },
    ],
  ])
  expect(JSON.stringify(view)).not.toContain('authorId')
})

test.each([
  ['an answer that is there', {}, true],
  ['with more words and in capitals', { message: ' !VOTE  2 for sure' }, true],
  ['without a space', { message: '!vote2' }, true],
  ['with a cheer', { message: '!vote 2!!' }, true],
  ['no such answer', { message: '!vote 3' }, false],
  ['a longer number', { message: '!vote 100' }, false],
  ['half a number', { message: '!vote 1.5' }, false],
  ['a platform that takes no part', { platform: 'kick' as const }, false],
  ['a viewer whom TikTok only names', { platform: 'tiktok' as const, authorId: undefined }, true],
  ['nobody', { authorId: '' }, false],
  ['as a Japanese keyboard writes it', { message: '！vote　２' }, true],
  ['written a moment before the poll', { writtenAt: Date.parse(opened) - 1 }, false],
  ['written as it opened', { writtenAt: Date.parse(opened) }, true],
])('a vote: %s', (_, more, counts) => {
  // Kick is left out here, so that its row in the table fails for the platform and not for the
  // message.
  start({ platforms: ['twitch', 'tiktok'] })
  expect(vote(1, more)).toBe(counts)
  expect(poll.view()!.total).toBe(Number(counts))
})

test('voting ends by itself, chat hears the result, and the stream shows it for half a minute', () => {
  start({ duration: 30, allowChanges: false })
  expect([vote(1), vote(2)]).toEqual([true, false])
  expect(() => start()).toThrow('Close voting first')
  vi.advanceTimersByTime(30_000)
  expect(poll.view()).toMatchObject({ status: 'closed', visible: true, hidesAt: Date.now() + 30_000 })
  expect(vote(2, { authorId: '2' })).toBe(false)
  expect(said.map(({ message }) => message)).toEqual([
    'Which map next? — Vote with !vote 1 = Harbor; !vote 2 = Desert',
    'The poll has ended. Harbor wins with 1 vote.',
  ])
  // `allowed` is asked late on purpose: the opening line held while voting was open and is stale
  // now, while the result line matches the closed poll.
  expect(said.map(({ allowed }) => allowed())).toEqual([false, true])
  vi.advanceTimersByTime(30_000)
  expect(poll.view()!.visible).toBe(false)
  expect(act('show')).toMatchObject({ visible: true, hidesAt: Date.now() + 30_000 })
})

test('the result waits for votes of an outage, and no longer than it says', () => {
  for (const comesBack of [true, false]) {
    start({ duration: 30 })
    vote(1)
    // The chats are read up to second 10 of a 30-second vote, so at its end the module waits
    // instead of closing. At second 35, 30 + 60 - 35 = 55 seconds are left.
    readTo = Date.now() + 10_000
    vi.advanceTimersByTime(35_000)
    expect(poll.get('ada')).toMatchObject({ status: 'open', chatStatus: expect.stringContaining('in 55 seconds') })
    // Second 25 was still within the vote, so these two late arrivals make Desert win by 2 to 1.
    // The next ballot is dated second 41, after the end, and is refused even though counting goes
    // on.
    const writtenAt = Date.now() - 10_000
    for (const authorId of comesBack ? ['2', '3'] : []) vote(2, { authorId, writtenAt })
    expect(vote(2, { authorId: '4', writtenAt: Date.now() + 6000 })).toBe(false)
    if (comesBack) readTo = Date.now()
    // After an outage the module looks again every 500 ms, so one such step is enough once the
    // chats have caught up. Otherwise the full 55 seconds must pass, and Harbor wins with what was
    // there.
    vi.advanceTimersByTime(comesBack ? 500 : 55_000)
    expect(poll.view()).toMatchObject({ status: 'closed', result: { choices: [comesBack ? 1 : 0] } })
  }
})

test('TikTok’s chat hears of long answers, too, in as many letters as it takes', () => {
  const options = Array.from({ length: 10 }, (_, place) => `${place + 1} very long answer that goes on and on`)
  start({ options })
  // One vote for each answer makes a ten-way tie, so the result has to name every long answer and
  // needs shortening as well.
  for (const place of options.keys()) vote(place + 1, { authorId: String(place) })
  act('close')
  expect(said).toHaveLength(2)
  for (const { message, shortMessage } of said) {
    expect(message.length).toBeGreaterThan(200)
    expect(shortMessage.length).toBeLessThanOrEqual(200)
  }
  // Labels are cut evenly, one letter at a time, until the line fits: "9 ver" shows that five
  // letters were left here.
  expect(said[0]!.shortMessage).toContain('!vote 9 = 9 ver; !vote 10 =')
})

test('a tie names all who lead', () => {
  start({ options: ['A', 'B', 'C'] })
  vote(1)
  vote(3, { authorId: '2' })
  expect(act('close')!.result).toEqual({
    kind: 'tie',
    choices: [0, 2],
    message: 'The poll has ended in a tie between A and C, with 1 vote each.',
  })
})

test('switched off, the vote ends unannounced, and its result is there again later', () => {
  start()
  said.length = 0
  poll.disable()
  enabled = false
  // `view` and `chat` ask whether polls are on, but `get` does not, so the creator's controls
  // still find the closed poll.
  expect([poll.view(), vote(1)]).toEqual([null, false])
  expect(poll.get('ada')).toMatchObject({ status: 'closed', visible: false })
  expect(() => start()).toThrow('disabled')
  enabled = true
  expect(poll.view()!.result!.kind).toBe('no-votes')
  expect([said.length, vi.getTimerCount()]).toEqual([0, 0])
})

test('a vote ends with its stream, whose viewers see the result for half a minute', () => {
  start({ duration: 600 })
  vote(2)
  poll.streamEnded()
  expect(poll.view()).toMatchObject({ visible: true, result: { choices: [1] } })
  vi.advanceTimersByTime(20_000)
  // The poll is closed by now, so this second call must change nothing. If it began the half
  // minute anew, the result would still be visible ten seconds later.
  poll.streamEnded()
  vi.advanceTimersByTime(10_000)
  expect(poll.view()!.visible).toBe(false)
})

test('another creator has nothing of it', () => {
  start()
  creator = 'bob'
  expect(poll.get('ada')).toBeNull()
  expect(() => act('close')).toThrow('Your creator profile changed')
  poll.forget()
  expect([poll.get('bob'), vi.getTimerCount()]).toEqual([null, 0])
})

test.each([
  [{ question: ' ' }, 'Write a question first.'],
  [{ options: ['One', ' '] }, 'Write 2 to 10 answers'],
  [{ options: ['One', 'one'] }, 'Two answers are the same'],
  [{ duration: Number.NaN }, '15 to 3600 seconds'],
  [{ platforms: ['fax'] }, 'at least one platform'],
])('%j can be no poll', (more, sentence) => {
  expect(() => start(more)).toThrow(sentence)
  // Refused settings leave no half-started poll behind.
  expect(poll.view()).toBeNull()
})
