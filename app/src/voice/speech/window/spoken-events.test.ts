/*
 * Feeds answers of the event feed to `SpokenEvents` and checks, against a fake voice and a fake
 * clock, which words are heard and in what order. A test hands rows to `happen`, lets time pass
 * with `heardAfter`, and may switch settings, lose the feed or remove a viewer in between. What is
 * heard adds up over a test, so a later expectation covers the earlier words too. Speech, storage
 * and interactions are built anew before each test, and the clock must be faked before they are.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { Interactions } from '../../interactions/window/index.ts'
import { createFakeSpeech, type FakeSpeech } from './fake-speech.ts'
import { SpokenEvents } from './spoken-events.ts'

let fake: FakeSpeech
let events: SpokenEvents
let interactions: Interactions
const addLiveAttention = vi.fn()
const forgetAttentionWhere = vi.fn()
beforeEach(() => {
  // The clock begins at 1,000,000 ms, and the fixed dates further down count from there: 1,100,000
  // is 100 seconds into a test, 1,200,000 is 200 seconds.
  vi.useFakeTimers({ now: 1_000_000 })
  localStorage.clear()
  addLiveAttention.mockClear()
  fake = createFakeSpeech()
  const storage = memoryStorage()
  // Shares its storage with `events`, and is kept in a variable so that a test can save other
  // settings while something waits to be said.
  interactions = new Interactions(storage)
  // `fake` supplies the speech and what goes with it; `status` and `storage` come after the
  // spread, so they win over fields of the same name.
  events = new SpokenEvents({
    ...fake,
    status: fake.view,
    storage,
    attention: { liveAttentionItems: [], addLiveAttention, forgetAttentionWhere },
    interactions,
  })
})
afterEach(() => void vi.useRealTimers())

/**
 * Hands over one answer of the feed at once, without letting time pass. Whatever is in `answer`
 * replaces the defaults whole, so `settings` given there aren't merged with earlier ones.
 */
function happen(rows: AlertEvent[], answer: object = {}): void {
  const createdAt = new Date().toISOString()
  // The row is spread last, so it can bring its own platform or date. Ids start at 1 again in each
  // call: rows of two calls may share an id, and they still have to be taken as separate events.
  const happened = rows.map((event, index) => ({ id: index + 1, platform: 'Twitch', createdAt, ...event }))
  const whole = { events: happened, cursor: 1, settings: {}, ...answer }
  events.take({ creatorId: 'ada', answer: whole, ageMilliseconds: 50 })
}

/**
 * The async variant also lets promises settle between timers, which speech needs to go from one
 * item to the next. The result is everything heard since the test began, not just in this span.
 */
const heardAfter = async (milliseconds: number) => {
  await vi.advanceTimersByTimeAsync(milliseconds)
  return fake.heard
}

/**
 * Names the giver in the title alone. Tests that need the giver recognised, in chat or after a
 * removal, add `senderName`.
 */
const cheer = { eventType: 'Gift', title: 'Ben cheered 100 Bits' }
const redemption = { eventType: 'Channel Points', readAloud: true, viewerName: 'Ben', message: 'Drink!' }
/**
 * The creator's setting for one reward. It applies to a redemption that carries the same
 * `rewardId`, which `redemption` by itself doesn't.
 */
const drink = { provider: 'twitch', rewardId: 'drink', readAloud: true }
const shoutout = { eventType: 'Creator Shoutout', title: 'Go and see Nova!' }
/**
 * Open for 60 seconds by the server's own clock (65,000 − 5,000), which has nothing to do with the
 * 1,000,000 of the test's clock.
 */
const entry = { command: '!drop', entryCost: 0, serverNow: 5000, closesAt: 65_000 }

test('supporters are thanked and redeemed messages are read like chat', async () => {
  // The third row differs from the second in `readAloud: false` and in its words, so “Quiet!”
  // would show up if the flag were ignored.
  happen([cheer, redemption, { ...redemption, readAloud: false, message: 'Quiet!' }])
  expect(await heardAfter(4000)).toEqual(['Thank you!', 'Ben cheered 100 Bits', 'Ben says, Drink!'])
})

// Each pair is the delay in milliseconds of the chat line and of the event: [0, 5000] means that
// chat is five seconds ahead. The last row also puts another line into the queue first, so that
// the paid one has to wait behind it.
test.each([
  ['before the thanks', [0, 5000]],
  ['just before the thanks', [0, 50]],
  ['after the thanks', [5000, 0]],
  ['behind other chat', [0, 50], 'Hi everybody!'],
])('a paid message that chat carries %s is heard once', async (_, [chatAt = 0, eventAt = 0], first = '') => {
  // `heard` can be taken out before anything is said, because it is one array that grows.
  const { speech, chat, heard } = fake
  const from = { authorName: 'Ben', authorUsername: 'ben' }
  if (first) speech.queueChatSpeech(chat(first))
  // Chat carries the cheer's code in front of the words, while the event has the words alone. The
  // two must be matched all the same.
  setTimeout(() => speech.queueChatSpeech(chat('Cheer100 What a game!', from)), chatAt)
  const paid = { ...cheer, senderName: 'Ben', senderUsername: 'ben', message: 'What a game!' }
  setTimeout(() => happen([paid]), eventAt)
  await vi.advanceTimersByTimeAsync(20_000)
  // The same words once more, 20 seconds later and without a payment. They are a message of their
  // own and must be read, so a match may not swallow later lines.
  speech.queueChatSpeech(chat('What a game!', from))
  await vi.advanceTimersByTimeAsync(20_000)
  const times = (words: string) => heard.filter((line) => line.includes(words)).length
  // Two readings: one for the paid message, whichever way it came, and one for the later line. The
  // thanks themselves come once.
  expect([times('What a game!'), times('Ben cheered 100 Bits')]).toEqual([2, 1])
})

test('a redeemed message that chat carries is heard once', async () => {
  const { speech, chat } = fake
  speech.queueChatSpeech(chat(redemption.message, { authorName: 'Ben' }))
  happen([redemption])
  expect(await heardAfter(20_000)).toEqual(['Ben says, Drink!'])
})

test('of what is redeemed while another computer reads the chat, this one reads aloud what came after the end of that one', async () => {
  // While a platform is on standby, `queueChatSpeech` drops its ordinary lines and keeps the paid
  // ones for later.
  fake.update({ standbyPlatforms: ['twitch'] })
  happen([{ ...redemption, message: 'Early!' }])
  await heardAfter(10_000)
  // Taken after “Early!” and at the very moment of the next redemption, so the test also shows
  // that a message from exactly that time still counts as coming after.
  const twitch = Date.now()
  happen([redemption])
  expect(await heardAfter(40_000)).toEqual([])
  // The other computer has answered until `twitch`. What was kept from then on is read now, and
  // “Early!” is let go.
  fake.update({ standbyPlatforms: [], answeredSince: { twitch } })
  // The line of chat that belongs to it.
  fake.speech.queueChatSpeech(fake.chat(redemption.message, { authorName: 'Ben' }))
  // Another update must not bring the kept message a second time.
  fake.update({ detail: 'More news.' })
  expect(await heardAfter(20_000)).toEqual(['Ben says, Drink!'])
})

test('whoever switches thanks off isn’t left with those that wait', async () => {
  happen(['Ben', 'Cem', 'Dora'].map((name) => ({ ...cheer, title: `${name} cheered 100 Bits` })))
  await heardAfter(500)
  interactions.save({ ...interactions.settings, supporterThanks: false })
  // Ben is left out of the pattern, since his thanks may have begun within the first 500 ms. Cem
  // and Dora were still waiting.
  expect((await heardAfter(10_000)).join(' ')).not.toMatch(/Cem|Dora/)
})

// The switches are functions because this table is built before `beforeEach` has run, when
// `interactions` and `events` don't exist yet.
test.each([
  ['for this reward', () => happen([], { settings: { channelPointAlerts: [{ ...drink, readAloud: false }] } })],
  ['at the service', () => happen([], { settings: { tavrinShoutoutsEnabled: false } })],
  [
    'for the platform',
    () =>
      interactions.save({ ...interactions.settings, platforms: { ...interactions.settings.platforms, twitch: false } }),
  ],
])('a redeemed message that waits isn’t read once that is switched off %s', async (_, switchOff) => {
  // Occupies the voice, so that the redeemed message is still waiting when the switch is thrown.
  fake.speech.queueSpeech({ text: 'Busy.', profile: {} })
  happen([{ ...redemption, rewardId: drink.rewardId }], { settings: { channelPointAlerts: [drink] } })
  await heardAfter(500)
  switchOff()
  expect(await heardAfter(5000)).toEqual(['Busy.'])
})

// In the second row the blocked word is just a part of the name and written in another case, and
// the name must go nonetheless.
test.each([
  ['Ben', 'Ben'],
  ['xXMoldycheeseXx', 'moldycheese'],
])('%s, whose “%s” was blocked while they waited, is thanked and read as “A viewer”', async (name, word) => {
  fake.speech.queueSpeech({ text: 'Busy.', profile: {} })
  happen([
    { ...cheer, title: `${name} cheered 100 Bits`, senderName: name },
    { ...redemption, viewerName: name },
  ])
  // Two messages with 2 and 3 emotes, which are heard together as “5 emotes.”
  for (const emotes of ['🔥🔥', '🔥🔥🔥']) fake.speech.queueChatSpeech(fake.chat(emotes, { authorName: name }))
  await heardAfter(500)
  // Changed blocked words make speech reword what waits. Without that, the name would be said as
  // it was when the items were queued.
  fake.update({ tavrinProfile: { moderation: { customBlockedWords: [word] } } as never })
  const heard = (await heardAfter(10_000)).join(' ').toLowerCase()
  expect(heard).toBe('busy. thank you! a viewer cheered 100 bits a viewer says, drink! 5 emotes.')
})

test('supporters of the last minutes are thanked after an outage, too', async () => {
  // Five minutes old. Together with the two hours of the next test this brackets the age limit,
  // without fixing where it lies.
  happen([{ ...cheer, createdAt: new Date(Date.now() - 300_000).toISOString() }])
  expect(await heardAfter(4000)).toEqual(['Thank you!', 'Ben cheered 100 Bits'])
})

test('what happened while the computer slept is noted, but nothing is said of it', async () => {
  const createdAt = new Date(Date.now() - 7_200_000).toISOString()
  happen([
    { ...cheer, createdAt },
    { ...redemption, createdAt },
  ])
  expect(await heardAfter(4000)).toEqual([])
  // Two rows came in, but one note is made.
  expect(addLiveAttention).toHaveBeenCalledOnce()
})

test('the creator sees whom to greet, whatever viewers call themselves', () => {
  happen([
    cheer,
    { eventType: 'Incoming Raid', title: 'Nova raids' },
    { eventType: 'Follow', title: 'RaiderRabbit followed' },
  ])
  expect(addLiveAttention.mock.calls.map(([{ kind, priority, detail }]) => [kind, priority, detail])).toEqual([
    ['supporter', 'normal', 'Twitch · Ben cheered 100 Bits'],
    ['raid', 'high', 'Twitch · Nova raids'],
  ])
})

test('what the assistant or the service wrote itself isn’t answered', async () => {
  // The same rows are spoken when they come from Twitch, so it is the platform that keeps them
  // silent here. For YouTube this concerns redemptions; a Super Chat from there is thanked.
  happen([
    { ...cheer, platform: 'TikTok' },
    { ...cheer, platform: 'QIV Control' },
    { ...redemption, platform: 'YouTube' },
  ])
  expect(await heardAfter(3000)).toEqual([])
})

// Both rows have the same words and differ in platform, so they are gathered into one call that
// names both. The redemption stays unheard because it is read like chat, which is paused.
test('a creator on two platforms is called out once, also while chat is paused', async () => {
  fake.speech.pauseSpeech(true)
  happen([
    { ...shoutout, channelUrl: 'https://twitch.tv/nova' },
    { ...shoutout, platform: 'Kick', channelUrl: 'https://kick.com/nova' },
    redemption,
  ])
  expect(await heardAfter(5000)).toEqual(['Go and see Nova!', 'Find their Twitch and Kick channel links in chat.'])
})

test('shout-outs and invitations come through a lively chat', async () => {
  const { speech, chat, heard } = fake
  const talk = setInterval(() => speech.queueChatSpeech(chat('so much to say')), 300)
  happen([shoutout], { pointDropEntry: entry })
  await vi.advanceTimersByTimeAsync(5000)
  clearInterval(talk)
  // Order and the chat in between don't matter here, just that both get their turn within five
  // seconds.
  expect(heard).toEqual(expect.arrayContaining(['Pegfall is open!', 'Go and see Nova!']))
})

test('in a flood of follows the newest are thanked, and everybody who paid', async () => {
  const follows = Array.from({ length: 60 }, (_, index) => ({ eventType: 'Follow', title: `Fan${index} followed` }))
  const givers = Array.from({ length: 20 }, (_, index) => `Giver${index} cheered 100 Bits`)
  const paid = givers.map((title) => ({ ...cheer, title }))
  // The 20 who paid stand between two halves of 30 follows, so neither the first nor the last
  // places protect them.
  happen([...follows.slice(0, 30), ...paid, ...follows.slice(30)])
  const heard = (await heardAfter(120_000)).join(' | ')
  // Fan0 is said at once, as nothing is ahead of it. Of the other 59 follows the last five remain,
  // behind the givers who came before them.
  expect(heard.match(/Giver\d+ cheered 100 Bits|Fan\d+/g)).toEqual([
    'Fan0',
    ...givers,
    'Fan55',
    'Fan56',
    'Fan57',
    'Fan58',
    'Fan59',
  ])
})

test('the greatest gift is thanked in a flood that is longer than the queue, and in its turn', async () => {
  const subs = Array.from({ length: 320 }, (_, index) => ({
    eventType: 'Subscription',
    title: `Fan${index} subscribed`,
  }))
  const support = { kind: 'super-chat', valueCents: 50_000, currency: 'USD' } as const
  const great = { platform: 'YouTube', eventType: 'Super Chat', title: 'Ada sent $500', support }
  // The great gift is the 61st of 321 rows. One row comes every 125 ms, so the flood lasts about
  // 40 seconds, far faster than it can be spoken.
  for (const event of subs.toSpliced(60, 0, great as never)) {
    happen([event])
    await vi.advanceTimersByTimeAsync(125)
  }
  const heard = (await heardAfter(1_200_000)).filter((line) => /Ada|Fan/.test(line))
  // An index above 0 means that the gift was heard, but didn't jump ahead of the subscriptions
  // before it.
  expect(heard.findIndex((line) => line.includes('Ada'))).toBeGreaterThan(0)
  expect(heard.at(-1)).toContain('Fan319')
})

test('a viewer who gives fifty subscriptions one by one isn’t thanked fifty times', async () => {
  const gift = { eventType: 'Gift', giftName: 'Gifted Subscription', title: 'Karl gifted 1 subscription' }
  happen([...Array.from({ length: 50 }, () => gift), cheer])
  const heard = await heardAfter(60_000)
  // Fifty equal gifts come to two thanks, and Ben's cheer after them isn't lost.
  expect(heard.filter((line) => /Ben|Karl/.test(line))).toEqual([gift.title, gift.title, cheer.title])
})

test.each([2, 6, 12])('a follow is thanked in a chat that never pauses, with lines of %i s', async (seconds) => {
  const { speech, chat } = fake
  const line = Array.from(
    { length: seconds },
    (_, place) => `This sentence takes the voice a whole second, ${place}.`,
  ).join(' ')
  // A new line each second, while one takes 2, 6 or 12 seconds to say: the chat never runs dry,
  // and the follow has to get in between.
  const talk = setInterval(() => speech.queueChatSpeech(chat(line)), 1000)
  await vi.advanceTimersByTimeAsync(1500)
  happen([{ eventType: 'Follow', title: 'Fan followed' }])
  const heard = await heardAfter(60_000)
  clearInterval(talk)
  expect(heard).toContain('Fan followed')
})

test('a shout-out for another creator’s viewers is never said', async () => {
  happen([shoutout])
  // No time passes between the two calls, so the shout-out is still being gathered and isn't in
  // the queue that a change of creator empties.
  fake.update({ creatorId: 'ben' })
  expect(await heardAfter(5000)).toEqual([])
})

test('a shout-out that is being gathered ends with the stream', async () => {
  happen([shoutout])
  events.ended()
  expect(await heardAfter(5000)).toEqual([])
})

test('a creator who wants no thanks hears none, and no invitation that waits', async () => {
  fake.speech.queueSpeech({ text: 'Busy.', profile: {} })
  happen([], { pointDropEntry: entry })
  // “Busy.” is being said and no longer counts as waiting; the one item is the invitation.
  expect(fake.speech.speechQueue).toHaveLength(1)
  // The same invitation comes again with the switch off: the waiting one must go, and no new one
  // may take its place.
  happen([cheer, shoutout], { settings: { tavrinShoutoutsEnabled: false }, pointDropEntry: entry })
  expect(await heardAfter(5000)).toEqual(['Busy.'])
})

test('thanks and shout-outs that wait end when the creator switches them off at the service', async () => {
  happen([...['Ben', 'Cem', 'Dora'].map((name) => ({ ...cheer, title: `${name} cheered 100 Bits` })), shoutout])
  await heardAfter(2500)
  happen([], { settings: { tavrinShoutoutsEnabled: false } })
  expect((await heardAfter(20_000)).join(' ')).not.toMatch(/Cem|Dora|Nova/)
})

test('an invitation is withdrawn when the feed is lost while its sound is made', async () => {
  happen([], { pointDropEntry: entry })
  await vi.advanceTimersByTimeAsync(50)
  events.lost()
  expect(await heardAfter(3000)).toEqual([])
  // A later round, which starts after the first has closed at 65,000. The loss of the feed must
  // not silence it, and being first in `heard` shows that the earlier one was never said.
  happen([], { pointDropEntry: { ...entry, serverNow: 70_000, closesAt: 130_000 } })
  expect((await heardAfter(500))[0]).toBe('Pegfall is open!')
})

/**
 * Removed 100 seconds after a test begins, so rows that happen at its start lie before the
 * removal, even when they arrive after it.
 */
const troll = {
  platform: 'twitch',
  banned: true,
  words: '',
  authorId: '7',
  account: 'troll',
  name: 'Troll',
  removedAt: new Date(1_100_000).toISOString(),
}
const ban = { id: 'ban', platform: 'twitch', kind: 'user', authorId: '7', occurredAt: '', viewer: troll } as const

test('a removed viewer’s thanks are taken back: those being said, those that wait and those that come late', async () => {
  const by = (senderName: string) => ({ ...cheer, senderName, title: `${senderName} cheered 100 Bits` })
  happen([by('Troll'), by('Troll'), by('Ben')])
  await vi.advanceTimersByTimeAsync(100)
  events.moderate(ban)
  const forgotten = forgetAttentionWhere.mock.calls.map(([matches]) => matches)
  const isForgotten = (dedupeKey: string) => forgotten.some((matches) => matches({ dedupeKey }))
  // Ids count from 1 within the call, so `alert:1` is Troll's and `alert:3` is Ben's.
  expect(['alert:1', 'alert:3'].map(isForgotten)).toEqual([true, false])
  happen([by('Troll')])
  // Words may have been heard before the ban came at 100 ms, so just the last two lines are
  // compared.
  expect((await heardAfter(20_000)).slice(-2)).toEqual(['Thank you!', 'Ben cheered 100 Bits'])
  expect(fake.heard.join()).not.toContain('Troll')
})

test('whoever is banned for good is thanked again once they write', async () => {
  // Dated 100 seconds after the removal. A ban for good has to cover it as well.
  const late = { ...cheer, senderName: 'Troll', senderUsername: 'troll', createdAt: new Date(1_200_000).toISOString() }
  events.moderate({ ...ban, viewer: { ...troll, forGood: true } })
  happen([{ ...late, title: 'Troll cheered 100 Bits' }])
  expect(await heardAfter(5000)).toEqual([])
  // Let back in at the very time of the event, which is enough for the next thanks.
  events.hear({ letBackIn: { name: 'Troll', platform: 'twitch', id: '7', at: new Date(1_200_000).toISOString() } })
  happen([{ ...late, title: 'Troll cheered 200 Bits' }])
  expect((await heardAfter(5000)).join()).toContain('Troll cheered 200 Bits')
})

test.each([true, false])('what a moderator removes isn’t read for points either (banned: %s)', async (banned) => {
  // Still shows the name Ben, but has another login. The removal must hit this row and spare the
  // plain redemption with the same name.
  const rude = { ...redemption, viewerLogin: 'troll', message: 'something rude' }
  happen([rude, redemption])
  await vi.advanceTimersByTimeAsync(50)
  events.moderate({ ...ban, viewer: { ...troll, banned, words: 'something rude' } })
  happen([rude])
  expect(await heardAfter(20_000)).toEqual(['Ben says, Drink!'])
})

test('a removed message costs its viewer neither name nor thanks', async () => {
  const gift = { ...cheer, senderName: 'Ben', message: 'buy at example dot com' }
  const deleted = { ...troll, banned: false, authorId: '8', account: 'ben', name: 'Ben' }
  happen([gift, { ...gift, title: 'Ben cheered 200 Bits', message: 'good luck' }])
  await vi.advanceTimersByTimeAsync(50)
  // The removed words include the cheer's code, which the event's message lacks, and still have to
  // match it.
  events.moderate({ ...ban, viewer: { ...deleted, words: 'Cheer100 buy at example dot com' } })
  happen([gift])
  const heard = (await heardAfter(30_000)).join(' ')
  // Both copies of the gift are thanked without their message, and the other gift keeps its “good
  // luck”. Sorted, because the order isn't the point here.
  expect(heard.match(/cheered \d+ Bits|example|good luck/g)?.toSorted()).toEqual([
    'cheered 100 Bits',
    'cheered 100 Bits',
    'cheered 200 Bits',
    'good luck',
  ])
})

test('everybody who paid is thanked, however little it was, and in the order in which it came', async () => {
  const bits = (senderName: string, count: number) => {
    const title = `${senderName} cheered ${count} Bits`
    return { eventType: 'Bits', giftName: 'Bits', giftQuantity: count, senderName, title }
  }
  const small = Array.from({ length: 10 }, (_, place) => `Small${place}`)
  happen(small.map((name) => bits(name, 99)))
  happen([bits('Good', 500), bits('Great', 10_000)])
  const heard = (await heardAfter(120_000)).join(' | ')
  // Ten gifts of 99 Bits stay ahead of 500 and 10,000: size neither drops the small ones nor lets
  // the great ones overtake.
  expect(heard.match(/Small\d+|Good|Great/g)).toEqual([...small, 'Good', 'Great'])
})
