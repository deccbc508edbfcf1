/*
 * Plays whole scenes against a fake voice and a fake output: a test queues speech, lets fake time
 * pass and compares what was heard, prepared, told to the creator or left waiting. Timers run only
 * while a test awaits pass. An expectation that follows a call with no pass between them therefore
 * proves that the effect is immediate, which matters for bans, stops and pauses. A line counts as
 * heard once it begins, so one that is cut off stays in the list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeSpeech, type FakeSpeech, PIECE } from './fake-speech.ts'

/**
 * Tests take lists and functions out of it, but read numbers such as stops and shownWaiting
 * through fake itself: a number taken out at the start of a test would keep its first value.
 */
let fake: FakeSpeech
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  localStorage.clear()
  // Made last, once the clock is faked and the storage is empty. Otherwise it could start on real
  // time or with names and settings that an earlier test had stored.
  fake = createFakeSpeech()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async form also lets promises settle between timers. Speech needs that, because chat is
 * taken up in a microtask; pass(0) does that much without moving the clock.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const profile = {}

/** One message, piece by piece, each of its own length. */
const long = ['This is the first sentence of them all.', 'And this is another one that is long enough to stand.'].join(
  ' ',
)

test('one message is ready while another is heard, so nobody waits between them', async () => {
  const { speech, chat, heard, prepared } = fake
  speech.queueChatSpeech(chat('one', { authorName: 'Ada' }))
  await pass(200)
  speech.queueChatSpeech(chat('two', { authorName: 'Ada' }))
  // PIECE + 100 ms have now gone by since the first message was queued. That leaves about 100 ms
  // after its sound, so the second one must have been prepared while the first was still heard.
  await pass(PIECE - 100)
  expect(heard).toEqual(['Ada says, one.', 'two.'])
  await pass(PIECE)
  expect(prepared).toEqual(['Ada says, one.', 'two.'])
  expect(speech.activeSpeech).toBeUndefined()
})

test('the next message is made only once the last piece of this one is heard', async () => {
  const { speech, chat, prepared } = fake
  speech.queueTavrinSpeech(long, profile)
  speech.queueChatSpeech(chat('next'))
  await pass(PIECE)
  // Both entries are pieces of the long message. The chat line has waited since the start, but is
  // not prepared until the second piece is being heard.
  expect(prepared).toHaveLength(2)
  await pass(PIECE)
  expect(prepared[2]).toBe('Viewer says, next.')
  await pass(3 * PIECE)
  expect(prepared).toHaveLength(3)
})

test('the assistant’s own words come before all others, in the order in which they were asked for', async () => {
  const { speech, chat, heard } = fake
  speech.queueChatSpeech(chat('one'))
  await pass(50)
  speech.queueChatSpeech(chat('two'))
  speech.announce({ text: 'Thank you, Ada.', kind: 'thanks' })
  // Seven sentences, so that the winner is said in several pieces. The expectation looks only at
  // the last four lines and so doesn't depend on how the text is divided.
  const winner = `${'The wheel has turned and turned for us. '.repeat(6)}And Ada wins the mug.`
  for (const words of [winner, 'Ada has claimed the mug.']) speech.queueTavrinSpeech(words, profile)
  await pass(20 * PIECE)
  // The thanks were asked for before both lines of the assistant and still come after them, and
  // chat comes last although it has waited longest. The second assistant line doesn't slip between
  // the pieces of the first.
  expect(heard.slice(-4)).toEqual(['And Ada wins the mug.', 'Ada has claimed the mug.', 'Thank you, Ada.', 'two.'])
})

test('a second click says nothing twice, and a later one says it again', async () => {
  const { speech, heard } = fake
  // The second press finds the same words still in hand and adds nothing, so two pieces are heard
  // and not four. When they have been said, the same text counts as new and brings the total to
  // four.
  const press = () => speech.queueTavrinSpeech(long, profile)
  press()
  press()
  await pass(5 * PIECE)
  expect(heard).toHaveLength(2)
  press()
  await pass(5 * PIECE)
  expect(heard).toHaveLength(4)
})

test('a question that waits in a busy chat is heard before its answer, however long the creator’s pause is', async () => {
  const { speech, chat, heard } = fake
  const slow = { profile: { chatCooldownSeconds: 8 } }
  const [hello, first, second] = [chat('Hello', slow), chat('Where are you?', slow), chat('When is it over?', slow)]
  for (const message of [hello, chat('gg', slow), first, second]) speech.queueChatSpeech(message)
  await pass(500)
  // The answers come for the third, the fourth and the first message. Each question that still
  // waits is moved up to stand right before its answer, without the 8 seconds that chat otherwise
  // keeps.
  speech.queueTavrinSpeech('In Oslo.', profile, 'reply', first)
  speech.queueTavrinSpeech('At ten.', profile, 'reply', second)
  speech.queueTavrinSpeech('Good evening.', profile, 'reply', hello)
  await pass(7 * PIECE)
  // The line 'gg' has no answer, so it goes on waiting for its distance and is not among these
  // six. 'Hello' had been read already, so its answer comes alone and after the other two pairs.
  const answered = ['Where are you?', 'In Oslo.', 'When is it over?', 'At ten.', 'Good evening.']
  expect(heard.map((words) => words.replace('Viewer says, ', ''))).toEqual(['Hello.', ...answered])
})

test('two viewers who get the same answer both hear it, and neither of them twice', async () => {
  const { speech, chat, heard } = fake
  const [ada, ben] = [chat('Where are you?'), chat('Which city?')]
  // All three requests have the same text, but only the last two answer the same message. A repeat
  // is thus known by the message it answers as well as by its words, and two of the three are
  // heard.
  for (const asked of [ada, ben, ben]) speech.queueTavrinSpeech('In Oslo.', profile, 'reply', asked)
  await pass(5 * PIECE)
  expect(heard).toEqual(['In Oslo.', 'In Oslo.'])
})

test('a message that changed while it waited is made anew', async () => {
  const { speech, chat, heard } = fake
  speech.queueTavrinSpeech('Hello.', profile)
  const emotes = (message: string) => speech.queueChatSpeech(chat(message, { authorName: 'Ada' }))
  emotes('🔥🔥')
  // Gives the waiting line time to be prepared with its 2 emotes. The next 3 join the same line,
  // which makes 5, and the sound made for 2 must not be used.
  await pass(500)
  emotes('🔥🔥🔥')
  await pass(PIECE)
  expect(heard).toEqual(['Hello.', 'Ada sent 5 emotes.'])
})

test('chat keeps the distance that the creator chose; everything else doesn’t wait', async () => {
  const { speech, chat, heard } = fake
  const slow = { profile: { chatCooldownSeconds: 5 } }
  speech.queueChatSpeech(chat('one', slow))
  speech.queueChatSpeech(chat('two', slow))
  // The computer sets its clock: nobody waits any longer for that, and nothing that waits grows old.
  vi.setSystemTime(0)
  // 4,900 ms fall just short of the 5 seconds, and the 100 ms below complete them. In between the
  // clock jumps from zero to a whole day, so a distance measured by Date.now() would fail one of
  // the two expectations.
  await pass(4900)
  expect(heard).toEqual(['Viewer says, one.'])
  vi.setSystemTime(86_400_000)
  await pass(100)
  expect(heard[1]).toBe('two.')
  speech.queueChatSpeech(chat('three', slow))
  speech.queueSpeech({ text: 'Thank you!', profile: slow.profile, priority: true })
  await pass(PIECE + 200)
  expect(heard[2]).toBe('Thank you!')
})

test('while chat keeps its distance others take their turn, and a quiet chat is still heard', async () => {
  const { speech, chat, heard } = fake
  const slow = { profile: { chatCooldownSeconds: 25 } }
  speech.queueChatSpeech(chat('one', slow))
  await pass(500)
  speech.queueChatSpeech(chat('two', slow))
  speech.queueWelcomeSpeech('Welcome, Ada!', slow)
  speech.announce({ text: 'Thank you, Ben!', kind: 'thanks' })
  await pass(3000)
  // The second chat line still has most of its 25 seconds to wait, and that must not hold up the
  // others. The thanks go before the welcome although they were asked for later.
  expect(heard).toEqual(['Viewer says, one.', 'Thank you, Ben!', 'Welcome, Ada!'])
  await pass(25_000)
  expect(heard[3]).toBe('Viewer says, two.')
})

test('ten messages at once are all read in their order, with short pauses until two are left', async () => {
  const { speech, chat, heard } = fake
  const words = Array.from({ length: 10 }, (_, index) => `number ${index}.`)
  for (const text of words) speech.queueChatSpeech(chat(text, { profile: { chatCooldownSeconds: 5 } }))
  // Allows each of the first eight messages its own length and 350 ms more, not the 5 seconds that
  // the profile asks for. The last two go back to the usual distance, which is why they alone get
  // 10 seconds.
  await pass(8 * (PIECE + 350))
  expect(heard).toHaveLength(8)
  await pass(10_000)
  expect(heard.map((line) => line.replace('Viewer says, ', ''))).toEqual(words)
})

test('welcomes leave a busy chat its turns, also where it keeps the usual distance', async () => {
  const { speech, chat, heard } = fake
  const usual = { profile: { chatCooldownSeconds: 5 } }
  for (const words of ['one', 'two', 'three', 'four']) speech.queueChatSpeech(chat(words, usual))
  for (const name of ['Ada', 'Ben']) speech.queueWelcomeSpeech(`Welcome, ${name}!`, usual)
  await pass(20_000)
  // Welcomes neither go before the chat that waits nor follow each other directly: three chat
  // lines come first, and the fourth stands between the two welcomes.
  expect(heard.map((words) => words.replace('Viewer says, ', ''))).toEqual([
    'one.',
    'two.',
    'three.',
    'Welcome, Ada!',
    'four.',
    'Welcome, Ben!',
  ])
})

test('one platform’s chat is silent until the creator wants it back, or resumes all', async () => {
  const { speech, chat, heard } = fake
  const write = () => {
    speech.queueChatSpeech(chat('from Twitch', { authorName: 'Ada' }))
    speech.queueChatSpeech(chat('from Kick', { authorName: 'Ben', platform: 'kick' }))
  }
  write()
  speech.queueWelcomeSpeech('Welcome, Ada!', { profile, about: [chat('Hi')] })
  speech.announce({ kind: 'thanks', text: 'Thank you, Ada!', sourcePlatform: 'twitch' })
  // Nothing has been awaited yet, so no chat has begun and the Twitch line from the first write is
  // dropped while it waits. The welcome goes too, because it is about a Twitch message.
  speech.readAloud('twitch', false)
  write()
  await pass(10 * PIECE)
  // The thanks are heard although their sourcePlatform is 'twitch': an announcement is not chat
  // and outlasts the silence of its platform.
  expect(heard).toEqual(['Thank you, Ada!', 'Ben says, from Kick.', 'from Kick.'])
  // Chat as a whole was never paused here. Resuming it also lifts the silence of the single
  // platform, as the Twitch line below shows.
  speech.pauseSpeech(false)
  await pass(20_000)
  write()
  await pass(10 * PIECE)
  expect(heard.slice(3)).toEqual(['Ada says, from Twitch.', 'Ben says, from Kick.'])
})

test('two thousand messages in a minute stay bounded, and the newest are heard', async () => {
  const { speech, chat, heard, said } = fake
  for (let index = 0; index < 2000; index += 1) {
    speech.queueChatSpeech(chat(`message number ${index}`, { authorName: `Viewer ${index}` }))
    // Only every hundredth message lets time pass: 20 rounds of 100 messages and 3 seconds make
    // 2,000 messages in 60 seconds. The bound on the queue is checked after each round.
    if (index % 100 < 99) continue
    await pass(3000)
    expect(speech.speechQueue.length).toBeLessThanOrEqual(100)
  }
  expect(said.some((sentence) => sentence.includes('skipped'))).toBe(true)
  await pass(40_000)
  expect(speech.speechQueue).toEqual([])
  expect(heard.length).toBeGreaterThan(60)
})

test('a message that a viewer paid for is heard in a busy chat, and falls silent with it', async () => {
  const { speech, chat, heard } = fake
  const crowd = () => {
    for (let index = 0; index < 50; index += 1)
      speech.queueChatSpeech(chat(`hello ${index}`, { authorName: `V${index}` }))
  }
  crowd()
  // The second argument marks the message as paid for, even when it is an empty object. It keeps
  // its place between two crowds of 50, where ordinary chat is skipped.
  speech.queueChatSpeech(chat('I paid for this', { authorName: 'Ben' }), {})
  crowd()
  speech.announce({ text: 'Thank you, Ann!', kind: 'thanks' })
  await pass(40_000)
  expect(heard.filter((line) => !line.includes('hello'))).toEqual(['Thank you, Ann!', 'Ben says, I paid for this.'])
  speech.queueChatSpeech(chat('and for this', { authorName: 'Ben' }), {})
  speech.pauseSpeech(true)
  // Being paid for helps against the crowd but not against the pause: the message still counts as
  // chat and leaves the queue at once.
  expect(speech.speechQueue).toEqual([])
})

test('a thousand emotes from one viewer are one message', () => {
  const { speech, chat, said } = fake
  speech.queueSpeech({ text: 'Busy.', profile })
  for (let index = 0; index < 1000; index += 1) speech.queueChatSpeech(chat('🔥'))
  // 'Busy.' is taken up as soon as it is queued, so the one waiting item is the emote line. The
  // thousand messages were added up in it, with the count held at 100.
  expect(speech.speechQueue).toHaveLength(1)
  expect(speech.speechQueue[0]).toMatchObject({ emoteCount: 100, text: 'Viewer sent 100 emotes.' })
  expect(said.at(-1)).toBe('Repeated emote speech was limited; chat display is unchanged.')
})

test('a message that the voice can’t make is skipped after a second try', async () => {
  const { speech, prepared, heard, faults, endings } = fake
  faults.voice = 'fails'
  speech.queueSpeech({ text: 'Lost.', profile })
  await pass(550)
  // The text is prepared twice, never heard, and reported once. A sound that comes back empty,
  // tried next, ends as 'unprepared' in the same way.
  expect([prepared, heard, endings]).toEqual([['Lost.', 'Lost.'], [], ['unprepared']])
  faults.voice = 'empty'
  speech.queueSpeech({ text: 'Empty.', profile })
  await pass(200)
  faults.voice = 'none'
  speech.queueSpeech({ text: 'Found.', profile })
  await pass(200)
  // 'Found.' is still sounding at this point, so its own ending is not in the list yet.
  expect([heard, endings]).toEqual([['Found.'], ['unprepared', 'unprepared']])
})

test('a message whose second piece fails once is heard whole', async () => {
  const { speech, heard, prepared, faults } = fake
  speech.queueTavrinSpeech(long, profile)
  await pass(50)
  // The first piece is already made after 50 ms, so the fault meets the second one. Three
  // preparations follow: the first piece, the failed try and the good one. Nothing that was heard
  // is made or said again.
  faults.voice = 'fails'
  await pass(300)
  faults.voice = 'none'
  await pass(3000)
  expect(prepared).toHaveLength(3)
  expect(heard.join(' ')).toBe(long)
})

test('a voice that never answers costs one message', async () => {
  const { speech, heard, faults } = fake
  faults.voice = 'hangs'
  speech.queueSpeech({ text: 'Lost.', profile })
  // The priority can't put this line ahead, because 'Lost.' was taken up the moment it was queued.
  // It has to wait until the voice that hangs is given up, and is heard after that.
  speech.queueSpeech({ text: 'Found.', profile, priority: true })
  await pass(50_000)
  faults.voice = 'none'
  await pass(50_000)
  expect(heard).toEqual(['Found.'])
})

test('a sound that breaks off is not said again', async () => {
  const { speech, heard, faults, endings } = fake
  faults.sound = 'breaks off'
  speech.queueTavrinSpeech(long, profile)
  await pass(PIECE)
  faults.sound = 'none'
  speech.queueSpeech({ text: 'Next.', profile })
  await pass(PIECE)
  // The first 39 characters are the first sentence of the long message. Its second piece is
  // dropped with the sound that broke off, and speech goes on with the next item.
  expect(heard).toEqual([long.slice(0, 39), 'Next.'])
  expect(endings).toEqual(['interrupted'])
})

test('without its output nothing is said until the creator chooses another', async () => {
  const { speech, output, heard, faults } = fake
  faults.sound = 'no output'
  speech.queueSpeech({ text: 'Secret.', profile })
  await pass(500)
  // The fault is gone from here on, yet 'Later.' stays unsaid, for the block lasts until an output
  // is chosen. 'Secret.' is not brought back then, while 'Later.' has waited and is heard.
  faults.sound = 'none'
  speech.queueSpeech({ text: 'Later.', profile })
  await pass(500)
  expect(heard).toEqual([])
  output.choose({ mode: 'default', deviceId: '' })
  await pass(200)
  expect(heard).toEqual(['Later.'])
  output.blockTtsOutput('Unplugged.')
  expect(fake.sounding.size).toBe(0)
})

test('a stop ends everything at once, and speech goes on with what comes after it', async () => {
  const { speech, chat, heard, sounding, faults } = fake
  faults.stopHangs = true
  speech.queueChatSpeech(chat('one'))
  speech.queueChatSpeech(chat('two'))
  await pass(500)
  void speech.stopQueuedSpeech()
  // Checked with no time passing: the sound ends and the queue empties at once, although the
  // engine doesn't answer the stop.
  expect([sounding.size, speech.speechQueue.length]).toEqual([0, 0])
  speech.queueChatSpeech(chat('three'))
  await pass(1000)
  // The engine may hear of a second stop only later, and would end whatever had begun by then.
  void speech.skipSpeech()
  await pass(1500)
  expect(heard).toEqual(['Viewer says, one.'])
  // The third message is still held back 1,500 ms after the second stop and is heard within 2,200
  // ms of it. A stop that hangs delays speech but doesn't silence it for good.
  await pass(700)
  expect(heard).toEqual(['Viewer says, one.', 'Viewer says, three.'])
})

test.each([
  { platform: 'twitch', authorId: '7' },
  { platform: 'tiktok', authorId: undefined, authorHandle: '7' },
] as const)('a viewer banned on $platform falls silent in the middle of a word', async (removed) => {
  const { speech, chat, heard, sounding } = fake
  const [one, two, three] = [chat('one', removed), chat('two', removed), chat('three')]
  for (const message of [one, two, three]) speech.queueChatSpeech(message)
  await pass(500)
  const occurredAt = new Date().toISOString()
  // The ban knows the viewer only as '7'. In the Twitch row that is the authorId; in the TikTok
  // row the authorId is undefined, so the match has to come from the authorHandle.
  speech.removeModeratedChat({ id: 'ban', platform: removed.platform, kind: 'user', authorId: '7', occurredAt })
  expect(sounding.size).toBe(0)
  // The removal is remembered, so a message that arrives after the ban is refused when it is
  // queued.
  speech.queueChatSpeech(chat('delivered late', removed))
  await pass(2000)
  expect(heard).toEqual(['Viewer says, one.', 'Viewer says, three.'])
})

test('with a viewer goes whatever was said about them', async () => {
  const { speech, chat, heard, sounding } = fake
  const [asked, greeted, fine] = [chat('Why?', { authorId: '7' }), chat('Hi', { authorId: '7' }), chat('Hello')]
  speech.queueTavrinSpeech('Question from Ben. Why?', profile, 'question', asked)
  // This welcome is about two messages and has no reword, so it can't be shortened: when one of
  // its viewers is banned, the whole line goes. The next welcome is about the other message alone
  // and stays.
  speech.queueWelcomeSpeech('Welcome, Ben!', { profile, about: [fine, greeted] })
  speech.queueWelcomeSpeech('Welcome, Ada!', { profile, about: [fine] })
  await pass(200)
  expect([...sounding]).toEqual(['Question from Ben.'])
  const occurredAt = new Date().toISOString()
  speech.removeModeratedChat({ id: 'ban', platform: 'twitch', kind: 'user', authorId: '7', occurredAt })
  expect(sounding.size).toBe(0)
  speech.queueWelcomeSpeech('Welcome, Ben!', { profile, about: [greeted] })
  await pass(3000)
  expect(heard).toEqual(['Question from Ben.', 'Welcome, Ada!'])
})

test('a greeting of several goes on for the others when one is banned or not greeted any more, waiting or being said', async () => {
  const { speech, chat, heard } = fake
  const ban = (authorId: string) => {
    const occurredAt = new Date().toISOString()
    speech.removeModeratedChat({ id: authorId, platform: 'twitch', kind: 'user', authorId, occurredAt })
  }
  const unwanted = new Set<string>()
  const names = ['Ada', 'Ben', 'Cleo', 'Dora', 'Emil', 'Finn', 'Gus']
  const lines = new Map(names.map((name) => [name, chat('Hi', { authorId: name })]))
  const greet = (...names: string[]) =>
    speech.queueWelcomeSpeech(`Welcome, ${names.join(' and ')}!`, {
      profile,
      about: names.map((name) => lines.get(name)!),
      // Asked when the greeting's turn comes, not when it is queued. That is how the change to
      // unwanted below takes effect without any call to speech.
      isFor: ({ authorId = '' }) => !unwanted.has(authorId),
      reword: (about = []) => ({ text: `Welcome, ${about.map(({ authorId }) => authorId).join(' and ')}!` }),
    })
  greet('Ada', 'Ben', 'Cleo')
  greet('Dora', 'Emil', 'Finn')
  await pass(200)
  // This greeting is being said, so it is cut off, and a copy without the banned viewer joins the
  // waiting line. The second ban meets a greeting that still waits, which is reworded where it
  // stands.
  ban('Ben')
  ban('Emil')
  unwanted.add('Finn')
  await pass(3000)
  greet('Gus', 'Emil')
  await pass(3000)
  // The trace: the first greeting is interrupted; of the second, one viewer is banned and one no
  // longer wanted, which leaves Dora; then comes the rest of the first, which was added behind it.
  // The last greeting loses its banned viewer as it is queued.
  const greetings = ['Welcome, Ada and Ben and Cleo!', 'Welcome, Dora!', 'Welcome, Ada and Cleo!', 'Welcome, Gus!']
  expect(heard).toEqual(greetings)
})

test('chat that the creator switches off falls silent at once', async () => {
  const { speech, chat, heard } = fake
  const say = (...platforms: ('twitch' | 'kick')[]) => {
    for (const platform of platforms) speech.queueChatSpeech(chat(`from ${platform}`, { platform }))
  }
  fake.update({ activePlatforms: ['twitch', 'kick'] })
  say('twitch', 'kick', 'twitch', 'kick')
  speech.queueWelcomeSpeech('Welcome, Ada!', { profile, about: [chat('Hi', { platform: 'twitch' })] })
  await pass(500)
  fake.update({ activePlatforms: ['kick'] })
  await pass(500)
  // The Twitch line had begun before the switch and so counts as heard. The second Twitch line and
  // the welcome about a Twitch message are gone, and one Kick line has begun.
  expect(heard).toEqual(['Viewer says, from twitch.', 'Viewer says, from kick.'])
  fake.update({ tavrinProfile: { chatReaderEnabled: false } })
  expect([fake.sounding.size, speech.speechQueue.length]).toEqual([0, 0])
})

test('a creator who wants only questions and mentions hears nothing else', async () => {
  const { speech, chat, heard } = fake
  const readAllChat = false
  speech.queueSpeech({ text: 'Busy.', profile })
  speech.queueChatSpeech(chat('written before'))
  speech.queueChatSpeech(chat('What was that noise?', { authorName: 'Cem', responseWorthyQuestion: true }))
  speech.queueChatSpeech(chat('I paid for this', { authorName: 'Dora' }), {})
  // The change also sorts what waits already: 'written before' is dropped, while the question and
  // the paid message stay.
  fake.update({ accountDisplayName: 'Nina Live', tavrinName: 'Robin', tavrinProfile: { readAllChat } })
  const own = chat('Evening!', { authorName: 'ninaplays', roles: ['broadcaster'], profile: { readAllChat } })
  speech.queueChatSpeech(own)
  const lines = ['just talking', 'hi @NinaLive!', 'a robinson', 'robin, what is up', '@ninaplays gg']
  for (const line of lines) speech.queueChatSpeech(chat(line, { authorName: line, profile: { readAllChat } }))
  const asked = { responseWorthyQuestion: true, profile: { readAllChat } }
  speech.queueChatSpeech(chat('When do you end?', { authorName: 'Ada', ...asked }))
  await pass(10_000)
  expect(heard.map((line) => line.split(' says, ').at(-1))).toEqual([
    'Busy.',
    'What was that noise?',
    'I paid for this.',
    'hi @NinaLive!',
    'robin, what is up.',
    '@ninaplays gg.',
    'When do you end?',
  ])
})

test('the creator sees how much waits, as it comes and goes', async () => {
  const { speech, chat } = fake
  speech.queueSpeech({ text: 'Busy.', profile })
  await pass(200)
  speech.queueTavrinSpeech('Question from Ada.', profile)
  const message = chat('gone in a moment')
  speech.queueChatSpeech(message)
  // Chat is counted once for each bunch, in a microtask, so the number is right only after this.
  // The removal below changes it at once and needs no wait.
  await pass(0)
  expect(fake.shownWaiting).toBe(2)
  const occurredAt = new Date().toISOString()
  speech.removeModeratedChat({ id: '1', platform: 'twitch', kind: 'message', messageId: message.id, occurredAt })
  expect(fake.shownWaiting).toBe(1)
})

test('moderators skip one message a skip, and a skip without speech is forgotten', async () => {
  const { speech, heard, said } = fake
  for (const text of ['One.', 'Two.', 'Three.']) speech.queueSpeech({ text, profile })
  await pass(500)
  for (let skips = 0; skips < 2; skips += 1) void speech.skipCurrentSpeechForTeam()
  await pass(200)
  // Both skips came at the same moment, but only one stop was made and 'Two.' has begun. The
  // second skip is kept for that message and ends it within the next 500 ms.
  expect([heard, fake.stops]).toEqual([['One.', 'Two.'], 1])
  await pass(500)
  expect([heard, fake.stops]).toEqual([['One.', 'Two.', 'Three.'], 2])
  expect(said).toContain('Your team skipped that message.')

  for (let skips = 0; skips < 5; skips += 1) void speech.skipCurrentSpeechForTeam()
  await pass(3000)
  speech.queueSpeech({ text: 'Four.', profile })
  await pass(2000)
  // Skipped messages leave no ending, so the single 'spoken' belongs to 'Four.'. Of the five skips
  // at most one had speech to end; the others must not last until this line.
  expect(fake.endings).toEqual(['spoken'])
})

test('while the team pauses chat, announcements go on and the chat of that time is never read', async () => {
  const { speech, chat, heard, status } = fake
  speech.queueSpeech({ text: 'Thank you!', profile, sourcePlatform: 'twitch' })
  speech.queueChatSpeech(chat('before'))
  await pass(500)
  const teamSpeechPausedUntil = Date.now() + 5000
  fake.update({ teamSpeechPausedUntil })
  speech.syncTeamSpeechPause(teamSpeechPausedUntil)
  expect([fake.stops, status.paired]).toEqual([0, true])
  speech.queueChatSpeech(chat('meanwhile'))
  speech.queueSpeech({ text: 'And you!', profile })
  // Ends exactly at teamSpeechPausedUntil. The rule asks for a time later than now, so chat may be
  // read again from that very moment.
  await pass(5000)
  speech.queueChatSpeech(chat('after'))
  await pass(500)
  // 'before' and 'meanwhile' are lost and not put off: chat that falls into the pause is never
  // read afterwards.
  expect(heard).toEqual(['Thank you!', 'And you!', 'Viewer says, after.'])
})

test('the creator’s pause ends chat at once, keeps announcements and brings nothing back', async () => {
  const { speech, chat, heard } = fake
  speech.queueChatSpeech(chat('one'))
  speech.queueChatSpeech(chat('two'))
  speech.queueWelcomeSpeech('Welcome!', { profile })
  speech.queueSpeech({ text: 'Thank you!', profile })
  await pass(500)
  speech.pauseSpeech(true)
  speech.queueChatSpeech(chat('three'))
  await pass(2000)
  speech.pauseSpeech(false)
  await pass(2000)
  // The welcome goes silent with chat, while the thanks are heard during the pause. 'two' and
  // 'three' don't return when it ends.
  expect(heard).toEqual(['Viewer says, one.', 'Thank you!'])
})

test('features announce in their own way: the newest of a kind stay, before chat, until they are withdrawn', async () => {
  const { speech, chat, heard } = fake
  speech.queueChatSpeech(chat('one'))
  speech.queueChatSpeech(chat('two'))
  await pass(0)
  // With mostWaiting 1 each new goal takes the place of the one that waits, so only '3 of 10.' is
  // left. The thanks set no such limit and are both heard.
  for (const count of [1, 2, 3]) speech.announce({ text: `${count} of 10.`, kind: 'goal', mostWaiting: 1 })
  for (const name of ['Ada', 'Ben']) speech.announce({ text: `Thank you, ${name}!`, kind: 'thanks' })
  speech.announce({ text: 'Never mind.', kind: 'sponsor' })
  void speech.withdraw(({ kind }) => kind === 'sponsor')
  await pass(6000)
  expect(heard).toEqual(['Viewer says, one.', '3 of 10.', 'Thank you, Ada!', 'Thank you, Ben!', 'two.'])
})

test('nothing is begun while the creator is listened to', async () => {
  const { speech, heard } = fake
  const [one, other] = [speech.hold(), speech.hold()]
  speech.announce({ text: 'Thank you!', kind: 'thanks' })
  one()
  // Releasing the same hold twice counts once. If it counted twice, it would also lift the other
  // hold, and speech would begin too early.
  one()
  await pass(1000)
  expect(heard).toEqual([])
  other()
  await pass(200)
  expect(heard).toEqual(['Thank you!'])
})

test('later features hear once when chat is paused, and when it goes on', () => {
  const { speech } = fake
  const news: boolean[] = []
  speech.pauseChanged.add((paused) => news.push(paused))
  for (const paused of [true, true, false]) speech.pauseSpeech(paused)
  expect(news).toEqual([true, false])
})

test('the guide ends without taking chat along', async () => {
  const { speech, chat, heard } = fake
  speech.queueTavrinSpeech('First, press start.', profile, 'guide')
  speech.queueChatSpeech(chat('hello'))
  await pass(500)
  // Both run together because the stop may settle only as fake time moves; awaiting it alone could
  // wait for ever.
  await Promise.all([speech.stopGuideSpeech(), pass(500)])
  expect(heard).toEqual(['First, press start.', 'Viewer says, hello.'])
})

test('what the creator muted is never said, whoever asks for it', async () => {
  const { speech, chat, heard, names } = fake
  fake.update({ tavrinProfile: { moderation: { customBlockedWords: ['secret phrase'] } as never } })
  speech.queueTavrinSpeech('The secret phrase is here.', profile)
  speech.queueWelcomeSpeech('Welcome!', { profile })
  // Other capitals and a dash in place of the space don't hide the muted phrase.
  speech.queueChatSpeech(chat('SECRET—phrase!'))
  await pass(2000)
  expect(heard).toEqual(['Welcome!'])
  names.commitSpokenNameRules('Viewer = Countess')
  await pass(100)
  speech.queueChatSpeech(chat('hello'))
  await pass(500)
  expect(heard[1]).toBe('Countess says, hello.')
  // Finds the name in spite of its capitals and wins over the spoken name set before: the viewer
  // becomes 'A viewer', no longer 'Countess'.
  names.omitSpokenName('VIEWER')
  await pass(100)
  speech.queueChatSpeech(chat('and now?'))
  await pass(500)
  expect(heard[2]).toBe('A viewer says, and now?')
})

test('bots, repeats and strangers to the audience stay unread', async () => {
  const { speech, chat, heard, followers, said } = fake
  const message = chat('hello')
  speech.queueChatSpeech(message)
  speech.queueChatSpeech(message)
  speech.queueChatSpeech(chat('buy now', { authorName: 'Nightbot' }))
  await pass(3000)
  expect(heard).toEqual(['Viewer says, hello.'])

  // Stored under the key of the creator who connects on the next line, so that the choice is there
  // when their settings are read.
  localStorage.setItem('qiv-chat-audience:ben', '{"mode":"followers","names":[]}')
  fake.update({ creatorId: 'ben' })
  followers.set('7', true).set('8', false).set('9', null)
  for (const authorId of ['7', '8', '9']) speech.queueChatSpeech(chat(`from ${authorId}`, { authorId }))
  speech.queueChatSpeech(chat('from kick', { platform: 'kick', authorId: '7' }))
  await pass(3000)
  expect(heard.slice(1)).toEqual(['Viewer says, from 7.'])
  expect(said.at(-1)).toMatch(/^Follower status could not be verified/)
  // This viewer is known not to follow, so the line stays unread. The check itself worked, though,
  // and that is enough to clear the sentence about it.
  speech.queueChatSpeech(chat('now it works', { authorId: '8' }))
  await pass(100)
  expect(said.at(-1)).toBe('')

  speech.queueChatSpeech(chat('too late', { authorId: '7' }))
  // The follower check for the last message is still open when everything is stopped. Its answer
  // comes late and must not bring the message back, so the count stays at 2.
  void speech.stopQueuedSpeech()
  await pass(3000)
  expect(heard).toHaveLength(2)
})

test('what an English voice can’t read is left out, and viewers are named by their account', async () => {
  const { speech, names, chat, heard } = fake
  const sakura = { authorName: 'さくら🌸', authorUsername: 'sakura_jp' }
  speech.queueChatSpeech(chat('こんばんは！今日は2回目です', sakura))
  speech.queueChatSpeech(chat('مساء الخير يا أميرة! كيف حالك؟', { messageShortened: true }))
  speech.queueChatSpeech(chat('Привет! Bonsoir à toutes, ça va ?', sakura))
  speech.queueChatSpeech(chat('5 π = 3', { authorName: 'محمد' }))
  speech.queueSpeech({ text: `Thank you! ${names.safeViewerName('Дмитрий 99')} sent $5. Удачи вам`, profile })
  await pass(9000)
  // The Japanese and Arabic messages leave nothing to read, not even the digit in the first. Of
  // the mixed ones only the readable sentence is said, and a name that can't be read becomes the
  // account name or, without one, 'A viewer'.
  expect(heard).toEqual([
    'sakura jp says, Bonsoir à toutes, ça va ?',
    'A viewer says, 5 π = 3.',
    'Thank you!',
    'A viewer sent $5.',
  ])
})

test('another creator’s speech ends with them', async () => {
  const { speech, heard, sounding } = fake
  speech.queueSpeech({ text: 'Thanks, Ada!', profile })
  speech.queueSpeech({ text: 'For Ada.', profile })
  await pass(500)
  fake.update({ creatorId: 'ben' })
  // The sound ends within the update itself, before any time passes, and the line that waited goes
  // with it.
  expect(sounding.size).toBe(0)
  await pass(2000)
  expect(heard).toEqual(['Thanks, Ada!'])
})

test('names are left out of waiting chat as soon as the creator says so', async () => {
  const { speech, chat, heard } = fake
  speech.queueSpeech({ text: 'Busy.', profile })
  speech.queueChatSpeech(chat('hello'))
  speech.setReadSenderNames(false)
  // The waiting item is reworded on the spot from 'Viewer says, hello.', so the change also holds
  // for chat that was queued before it.
  expect(speech.speechQueue[0]?.text).toBe('hello.')
  await pass(2000)
  expect(heard).toEqual(['Busy.', 'hello.'])
})
