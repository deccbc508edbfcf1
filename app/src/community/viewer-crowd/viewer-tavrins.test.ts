/*
 * Drives the whole crowd through its public methods: chat lines go in, and what the stage, the
 * replies and the remembered looks answer is checked. Time is a variable that the tests move by
 * hand, and the crowd reads it through a function, so minutes or a year pass at once. A new crowd
 * is made before each test, already following one creator's open stream. Chat lines share a helper
 * that fills in an ordinary Twitch viewer, whom a test changes where it needs to.
 */
import type { CrowdMember } from '@qiv/events/crowd/tavrin-looks'
import { tavrinCharacters } from '@qiv/events/crowd/tavrin-looks'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { crowdHelp } from './crowd-command.ts'
import { type CrowdLine, tavrinDefaultFor } from './crowd-identity.ts'
import { tavrinSettings } from './crowd-settings.ts'
import { rememberLimit } from './remembered-looks.ts'
import { tavrinDepartureCapabilities, ViewerTavrins } from './viewer-tavrins.ts'

const MINUTE = 60_000

let now: number
let crowd: ViewerTavrins
/**
 * Not set back between tests. Ids need only differ within a crowd, since a repeated id is ignored.
 */
let lines = 0

/**
 * `who` is both account and name. `more` comes last, so it can replace anything, even the id or
 * the time.
 */
function say(who: string, message: string, more: Partial<CrowdLine> = {}): void {
  lines += 1
  const publishedAt = new Date(now).toISOString()
  crowd.command({ id: `${lines}`, platform: 'twitch', authorId: who, authorName: who, message, publishedAt, ...more })
}
const names = () => crowd.view().players.map(({ name }) => name)
/**
 * Somebody absent gives an empty object, so an expectation fails on the missing field instead of
 * throwing. Of two with the same name, the first is found.
 */
const member = (name: string): Partial<CrowdMember> => crowd.view().players.find((known) => known.name === name) ?? {}

beforeEach(() => {
  now = 1_000_000_000_000
  crowd = new ViewerTavrins(() => now)
  // Creator, switched on, some chat is being read, and the stream's id. The crowd begins at
  // exactly `now`, which matters to lines dated earlier.
  crowd.sync('ann', true, true, 'tonight')
})

test('viewers join with the look they ask for, change it, react and wave goodbye', () => {
  // The usual 12 places might not hold one of every character.
  crowd.configure(tavrinSettings({ maximum: 50 }))
  for (const character of tavrinCharacters) say(character, `!tavrin ${character}`)
  expect(crowd.view().players.map(({ character }) => character)).toEqual(tavrinCharacters)
  // Capitals, a double space and a color without the word before it are all understood.
  say('fox', '!TAVRIN  Nova blue accessory crown finish metal stay')
  expect(member('fox')).toMatchObject({ character: 'nova', color: 'blue', accessory: 'crown', roaming: false })
  now += 11_000
  // The accessory can't be one, so the crown stays, yet the color in the same line is still taken.
  say('fox', '!tavrin accessory <svg onload=x> color purple')
  expect(member('fox')).toMatchObject({ accessory: 'crown', finish: 'metal', color: 'purple' })

  say('fox', '!tavrin hello')
  say('fox', '!tavrin dance')
  // The dance came while the greeting was still showing, and didn't replace it.
  expect(member('fox').reaction).toBe('hi')
  now += 3001
  expect(member('fox').reaction).toBe('idle')
  say('fox', '!leavetavrin')
  expect(member('fox').reaction).toBe('wave')
  now += 3000
  expect(names()).not.toContain('fox')
  // Whoever left on purpose isn't brought back by talk. Asking again does it, with the last look,
  // including the `stay` from the first command.
  say('fox', 'I only talk')
  expect(names()).not.toContain('fox')
  say('fox', '!tavrin')
  expect(member('fox')).toMatchObject({ character: 'nova', color: 'purple', roaming: false })
})

test('growth goes on after a pause or a return, and begins anew with another stream', () => {
  crowd.configure(tavrinSettings({ growthMinutes: [1, 2, 3, 4] }))
  say('Eve', '!tavrin nova blue')
  // 130 seconds pass the marks at 1 and 2 minutes but not the one at 3, hence stage 2. The ten
  // minutes away would have passed all four marks if they counted.
  now += 130_000
  say('Eve', '!leavetavrin')
  expect(member('Eve').growthStage).toBe(2)
  now += 10 * MINUTE
  expect(names()).toEqual([])
  say('Eve', '!tavrin')
  expect(member('Eve').growthStage).toBe(2)
  // No chat is being read now: the stage empties, but neither growth nor place in the stream is
  // lost.
  crowd.sync('ann', true, false, 'tonight')
  expect(names()).toEqual([])
  now += 10 * MINUTE
  crowd.sync('ann', true, true, 'tonight')
  expect(member('Eve').growthStage).toBe(2)
  // Another stream id ends the growth, while the look is kept for the next line.
  crowd.sync('ann', true, true, 'tomorrow')
  expect(names()).toEqual([])
  say('Eve', 'hello')
  expect(member('Eve')).toMatchObject({ character: 'nova', color: 'blue', growthStage: 0 })
  // Looks belong to one creator, so for bob Eve is a stranger with the design of her key.
  crowd.sync('bob', true, true, 'tomorrow')
  say('Eve', 'hello')
  expect(member('Eve')).toMatchObject({ character: tavrinDefaultFor('twitch:Eve'), growthStage: 0 })
  crowd.sync('bob', false, true, 'tomorrow')
  say('Eve', '!tavrin nova')
  expect(names()).toEqual([])
})

test('a report that opens begins a new crowd', () => {
  // The crowd made before each test already has a stream id; this one has to start without.
  crowd = new ViewerTavrins(() => now)
  crowd.sync('ann', true, true)
  say('Eve', 'early')
  expect(names()).toEqual(['Eve'])
  crowd.sync('ann', true, true, 'tonight')
  expect(names()).toEqual([])
})

test('only a platform that can prove it sends a viewer away, and not before their last line', () => {
  onTestFinished(() => {
    // The table is shared by the whole module, so a value left behind would reach other tests.
    tavrinDepartureCapabilities.twitch = 'unavailable'
  })
  say('Eve', 'hello')
  const publishedAt = new Date(now).toISOString()
  const line = { id: 'new', platform: 'twitch', authorId: 'Eve', authorName: 'Eve', message: '', publishedAt } as const
  const leave = (creator: string, at: number) => crowd.departure(creator, 'twitch', 'Eve', new Date(at).toISOString())
  // Three departures must do nothing: this one while the platform can't vouch for it, the next for
  // another creator, the third dated 1 ms before Eve's last line. One dated the same millisecond
  // is enough.
  leave('ann', now)
  tavrinDepartureCapabilities.twitch = 'verified'
  leave('bob', now)
  leave('ann', now - 1)
  expect(crowd.hasActive(line)).toBe(true)
  leave('ann', now)
  // She stops counting as active at once, though her character still waves for 3 seconds.
  expect([crowd.hasActive(line), member('Eve').reaction]).toEqual([false, 'wave'])
  now += 3000
  expect(names()).toEqual([])
})

test('one person is one character, whoever vouches for them', () => {
  const creator = { roles: ['broadcaster' as const] }
  crowd.remember([{ key: 'twitch:a1', character: 'snake', color: 'blue', elapsed: 0, lastSeen: now }])
  say('a1', 'hi', creator)
  expect(member('a1')).toMatchObject({ character: 'snake' })
  // The creator on Kick is the character already on stage from Twitch: the name stays a1 and only
  // the design changes. The two accounts called 7 have no such role and remain two people.
  say('k9', '!tavrin crow', { ...creator, platform: 'kick' })
  say('7', 'same account elsewhere')
  say('7', 'same account elsewhere', { platform: 'kick' })
  const seen = { platform: 'tiktok', source: 'direct-tiktok' } as const
  say('', 'hey', { ...seen, authorName: 'River' })
  // Without an account id the trimmed name decides, so this is River again, whatever the display
  // name says.
  say('', 'hey', { ...seen, authorName: ' River ', authorDisplayName: 'Other' })
  say('', 'nobody')
  expect(names()).toEqual(['a1', '7', '7', 'River'])
  expect(member('a1').character).toBe('crow')
  crowd.clear()
  const keys = crowd.remembered().map(({ key }) => key)
  // River is missing, because a name seen on a page isn't an account to remember. The creator's
  // look is kept under a key of its own.
  expect(keys).toEqual(['twitch:a1', 'creator:self', 'twitch:7', 'kick:7'])
})

test('old, repeated and unwelcome lines bring nobody', () => {
  crowd.setBotFilter((name) => name.endsWith('bot'))
  crowd.configure(tavrinSettings({ audience: 'moderators' }))
  const at = (moment: number) => ({ publishedAt: new Date(moment).toISOString() })
  const moderator = { roles: ['moderator' as const] }
  // Dated 1 ms before the crowd began.
  say('late', '!tavrin', { ...moderator, ...at(now - 1) })
  // Moves the clock on so that the next line, though too old by 1 ms, is still dated after the
  // beginning. Its age alone can refuse it.
  now += 20_000
  say('late', '!tavrin', { ...moderator, ...at(now - 15_001) })
  say('early', '!tavrin', { ...moderator, ...at(now + 2001) })
  say('helpbot', '!tavrin', moderator)
  // The account name is harmless; the filter is asked about the display name too.
  say('Eve', '!tavrin', { ...moderator, authorDisplayName: 'a bot' })
  say('viewer', '!tavrin')
  expect(names()).toEqual([])
  say('Mo', '!tavrin', { ...moderator, id: 'same' })
  say('Mo', '!tavrin dance', { ...moderator, id: 'same' })
  expect(crowd.view().players).toMatchObject([{ name: 'Mo', reaction: 'idle' }])
})

test('whom a platform has banned is gone at once, and nobody else of that name', () => {
  const seen = { platform: 'tiktok', source: 'direct-tiktok' } as const
  say('1', 'hi', { authorName: 'Sub' })
  say('2', 'hi', { authorName: 'Sub' })
  say('', 'hi', { ...seen, authorName: 'River', authorHandle: 'troll' })
  let [id, account] = ['', '']
  // Reads both variables whenever it is asked, so changing them below is a ban. No line or sync
  // follows before the stage is looked at again.
  crowd.setRemovals((viewer) => viewer.id === id || viewer.account === account)
  expect(names()).toEqual(['Sub', 'Sub', 'River'])
  ;[id, account] = ['1', 'troll']
  // One Sub went by id and River by account; the other Sub shares no more than the name.
  expect(names()).toEqual(['Sub'])
})

test('five hundred chatters in a minute neither overfill nor empty the stage', () => {
  say('Host', 'welcome', { roles: ['broadcaster'] })
  for (let viewer = 0; viewer < 500; viewer += 1) {
    now += 120
    // Viewers 49, 99 and so on to 499 ask, ten in all. With the host they fill 11 of the 12
    // places, so everyone who merely talks competes for what is left.
    say(`v${viewer}`, viewer % 50 === 49 ? '!tavrin dance' : 'hello')
    expect(names().length).toBeLessThanOrEqual(12)
  }
  // Who asked is here, and who was here first hasn't been pushed about by mere talk.
  expect(names()).toEqual(expect.arrayContaining(['Host', 'v49', 'v499']))
  now += 6 * MINUTE
  say('Fresh', 'anybody still here?')
  expect(names()).toContain('Fresh')
  // Newcomers replace the quiet one by one; six silent minutes don't clear the stage.
  expect(names()).toHaveLength(12)
  crowd.configure(tavrinSettings({ maximum: 3 }))
  expect(names()).toHaveLength(3)
})

test('who asks for a place on a full stage takes that of a viewer who has long been quiet, never the creator’s', () => {
  crowd.configure(tavrinSettings({ maximum: 3 }))
  say('Host', '!tavrin', { roles: ['broadcaster'] })
  say('gone', '!tavrin fox')
  now += 4 * MINUTE
  say('here', '!tavrin owl')
  // `gone` has been quiet for 4 minutes, too short to lose the place.
  say('new', '!tavrin')
  expect(names()).toEqual(['Host', 'gone', 'here'])
  now += 2 * MINUTE
  // Now it is 6 minutes, but talk alone doesn't take the place of somebody who asked for it. The
  // command below does, and passes over the host, who has been quiet just as long.
  say('talks', 'hello')
  expect(names()).toEqual(['Host', 'gone', 'here'])
  say('new', '!tavrin')
  expect(names()).toEqual(['Host', 'here', 'new'])
})

test('names are shown whole, without what would turn the words around them', () => {
  const face = '\u{1f98a}'
  // Each face takes two UTF-16 units, so a cut by string length would leave 50 of them. The limit
  // of 100 counts whole characters, after the control character is dropped.
  say('a', 'hi', { authorDisplayName: `\u0007${face.repeat(101)}` })
  say('b', 'hi', { authorDisplayName: '\u202e<img src=x>' })
  // Markup is left as it was written, so whatever draws a name must treat it as text.
  expect(names()).toEqual([face.repeat(100), '<img src=x>'])
  // What was said must not reach the view. A greeting is also the reaction `hi`, so this holds
  // only while nobody here asks for one.
  expect(JSON.stringify(crowd.view())).not.toContain('"hi"')
})

test('a question is answered once in a while for each chat, and joins nobody', () => {
  for (const [topic, reply] of Object.entries(crowdHelp)) {
    say('Eve', `!tavrin ${topic}`)
    say('Bob', `!tavrin ${topic}`)
    // Bob's question in the same chat adds no second answer, and taking the reply empties it.
    expect(crowd.takeReply()).toBe(reply)
    expect(crowd.takeReply()).toBeUndefined()
    expect(reply.length).toBeLessThanOrEqual(200)
    expect(reply).toContain('!tavrin')
    now += 11_000
  }
  expect(names()).toEqual([])
  // 11 seconds after the last question its card still shows; at 15 it is gone. `jobs` has to stay
  // the last topic of `crowdHelp` for this to hold.
  expect(crowd.view().helpCard?.text).toBe(crowdHelp.jobs)
  now += 4000
  expect(crowd.view().helpCard).toBeUndefined()
})

test('the newer of two looks stays, and what can’t be a look is passed over', () => {
  // A valid entry with one thing changed, so each broken one below has a single reason to be
  // refused.
  const saved = (more: object) => ({ key: 'kick:1', character: 'fox', elapsed: 0, lastSeen: now, ...more })
  const broken = [
    { character: 'constructor' },
    { elapsed: 1.5 },
    { lastSeen: -1 },
    { color: '<b>' },
    { accessory: null },
    { roaming: 'no' },
    { key: 'tiktok-observed:River' },
    { key: 'kick:' },
    { key: 7 },
  ]
  expect(crowd.remember([...broken.map(saved), null, saved({})])).toBe(1)
  // Equally new isn't newer: the fox stays. One millisecond more lets the cat in.
  expect(crowd.remember([saved({ character: 'cat' })])).toBe(0)
  expect(crowd.remember([saved({ character: 'cat', lastSeen: now + 1 })])).toBe(1)
  expect(crowd.remember('nothing')).toBe(0)
  const many = Array.from({ length: rememberLimit + 9 }, (_, index) => saved({ key: `twitch:${index}` }))
  // Of 5009 entries the first 5000 are read. With the newer `kick:1` that would make 5001 looks,
  // so one of the oldest goes.
  expect(crowd.remember(many)).toBe(rememberLimit)
  expect(crowd.remembered()).toHaveLength(rememberLimit)
  // What was downloaded long ago pushes out nobody who was here since.
  const old = many.slice(9).map((entry, index) => ({ ...entry, key: `youtube:${index}`, lastSeen: now - 1 }))
  crowd.remember(old)
  expect(crowd.remembered().filter(({ key }) => key.startsWith('youtube:'))).toEqual([])
  // A year later, whoever comes first finds the old ones forgotten.
  now += 366 * 24 * 60 * MINUTE
  crowd.sync('ann', true, true, 'next year')
  // Old looks are dropped when a new one is kept, not when the stream changes, so somebody has to
  // chat first.
  say('new', '!tavrin owl')
  expect(crowd.remembered()).toMatchObject([{ key: 'twitch:new', character: 'owl' }])
})

test('a design is handed out by who somebody is, and the dog is a rare one', () => {
  const designs = Array.from({ length: 4000 }, (_, index) => tavrinDefaultFor(`twitch:viewer-${index}`))
  const dogs = designs.filter((design) => design === 'dog').length
  // Between 50 and 160 of 4000 is roughly 1 to 4 in a hundred. The keys are fixed, so the count
  // doesn't vary from run to run.
  expect(dogs).toBeGreaterThan(50)
  expect(dogs).toBeLessThan(160)
  expect(designs).not.toContain('macaw')
  // Every character but the macaw must turn up, so one added to the list without being handed out
  // fails here.
  expect(new Set(designs).size).toBe(tavrinCharacters.length - 1)
})

test('settings are refused with the first sentence that applies', () => {
  // A missing maximum may be null, but `names: null` is refused below.
  expect(tavrinSettings({ maximum: null, names: undefined, other: 1 } as object)).toEqual(tavrinSettings())
  // The first row breaks two rules and must name the size. Growth needs four times, the first
  // above 0 and each later than the one before.
  const refused: [object, string][] = [
    [{ sizePercent: 200, maximum: 0 }, 'Choose a robot size'],
    [{ maximum: 51 }, 'Choose 1 to 50 tavrins.'],
    [{ names: null }, 'Choose whether viewer names are shown.'],
    [{ inactivityMinutes: 4 }, 'Choose Off or 5 to 120'],
    [{ growthMinutes: [15, 15, 60, 90] }, 'Growth times must increase'],
    [{ growthMinutes: [0, 15, 60, 90] }, 'Growth times must increase'],
    [{ growthMinutes: [1, 2, 3] }, 'Growth times must increase'],
  ]
  for (const [settings, sentence] of refused) expect(() => tavrinSettings(settings)).toThrow(sentence)
})
