/*
 * Runs the giveaway feature through whole evenings under fake time: entries open, a winner is
 * drawn, the reveal ends, the prize is claimed or lapses, and a redraw may follow. The tests act
 * through one fake, whose replaceable service handlers, chats and stream stand for the outside
 * world, and they read results from the display paths, the bridge's emitted values and the posted
 * chat lines. Building a second fake from an earlier one plays a restart, so what the first had
 * kept must carry over. Nearly all expectations hang on elapsed time: by default a reveal lasts 6
 * seconds and the claim 30 more, so a draw lapses 36 seconds after it was made.
 */
import * as round from '@qiv/control-center/stream/giveaway-round'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refuse, silence } from '../../../base/account/main/fake-account.ts'
import { giveawaysBridge } from '../bridge.ts'
import { wheelSliceUnderPointer } from '../wheel-geometry.ts'
import { createFakeGiveaways, type FakeGiveaways } from './fake-giveaways.ts'

// The clock starts at a fixed moment, so that the first test can write its claim times out in
// full. Date is faked along with the timers, and both advance together through pass.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-11-01T20:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/**
 * The async variant lets promises settle between timers, which matters because one timer here
 * often leads to a service call whose answer sets the next timer. Fractions are fine: pass(6.2)
 * moves 6200 milliseconds, just beyond a 6 second reveal.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
/**
 * Holds the lines about how a claim ended, in order of emission. The naming of a winner comes
 * through another channel, which winners reads, so an empty list here doesn't mean that nobody was
 * named.
 */
const told = ({ core }: FakeGiveaways) =>
  core.valuesOf(giveawaysBridge.onGiveawayAnnouncement).map((each) => each.message)
const winners = ({ core }: FakeGiveaways) => core.valuesOf(giveawaysBridge.onGiveawayWinner).map(({ winner }) => winner)
/**
 * The style is saved for the account 'ann', and the tests do so before the draw whose reveal it
 * shapes.
 */
const reveal = ({ core }: FakeGiveaways, style: 'standing' | 'vault') =>
  core.ask(giveawaysBridge.saveGiveawayReveal, 'ann', style)

test('a giveaway runs from its opening to a claimed prize', async () => {
  const fake = await createFakeGiveaways()
  expect(await fake.open()).toBe('The giveaway for a mug is open. Viewers can type !mug as one word to enter.')
  expect(await fake.show('/giveaway-display-state')).toEqual({ keyword: '!mug', prizeName: 'a mug' })
  // An entry is compared without regard to case or surrounding spaces, so ' !MUG' counts, while
  // the prize's name and an empty message don't.
  expect([' !MUG', 'a mug', ''].map(fake.isEntry)).toEqual([true, false, false])
  fake.enter('Ada', 'Bo')
  // The new entrants are only expected on the second look. The first comes once six seconds have
  // passed, and the second after it gives a fresh reading time to arrive.
  await pass(6)
  await fake.show('/giveaway-display-state')
  await pass(1)
  expect((await fake.show('/giveaway-display-state')).openWheel?.slices).toEqual(['Ada', 'Bo'])

  const { winner, entrantCount } = await fake.spin()
  expect(entrantCount).toBe(2)
  expect(await fake.show('/giveaway-display-state')).toEqual({})
  const { events } = await fake.show('/wheel-events?after=0')
  // Seven seconds have passed when the draw is made. The reveal takes 6, so claims open at :13,
  // and 30 seconds to claim put the deadline at :43.
  const claim = { claimOpensAt: '2026-11-01T20:00:13.000Z', claimDeadline: '2026-11-01T20:00:43.000Z' }
  expect(events).toMatchObject([{ winner, ...claim, spinDurationSeconds: 6 }])
  // The stream page already knows the winner while the wheel turns, but neither the winner notice
  // nor the chat may give the name away before the wheel stops.
  expect(winners(fake)).toEqual([])
  expect(fake.posted).toEqual(['Giveaway: a mug. Type !mug in chat to enter!'])

  await pass(6.2)
  expect(winners(fake)).toEqual([winner])
  expect(fake.posted[1]).toBe(`${winner} wins a mug! Type in chat to claim before the countdown ends.`)
  fake.winnerWrites()
  expect(told(fake)).toEqual([`Congratulations ${winner}! You claimed a mug.`])
  expect(await fake.show('/claim-state')).toMatchObject({ winner, status: 'claimed' })
  // A source that loads only now has nothing to show.
  expect((await fake.show('/wheel-events?after=0')).events).toEqual([])
  // This passes the deadline at :43 as well. A claimed prize must not be reported as lapsed
  // afterwards, so there is still just one announcement, and the entries are open again.
  await pass(60)
  expect(await fake.show('/claim-state')).toEqual({})
  expect(told(fake)).toHaveLength(1)
  expect(fake.round.now?.giveaway.status).toBe('collecting')
})

test('a winner who claims in a chat that this computer does not read is not counted down any longer', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  await pass(8)
  // With false, the claim reaches the service without this computer hearing the message. The quick
  // state asked for next is what brings the claimed status over.
  fake.winnerWrites(false)
  await fake.core.ask(giveawaysBridge.giveawayQuickState)
  expect(await fake.show('/claim-state')).toMatchObject({ winner: 'Ada', status: 'claimed' })
  await pass(60)
  // Only one line after a full minute: the countdown that was running here has been given up, and
  // no "did not claim" follows.
  expect(told(fake)).toEqual(['Congratulations Ada! You claimed a mug.'])
})

test.each(['cut', 'empty'])('entries that opened are called open although the answer was %s', async (kind) => {
  const fake = await createFakeGiveaways()
  const { 'giveaways/start': start } = fake.service
  fake.service['giveaways/start'] = (...asked) => {
    // The real handler runs first, so the service does hold the giveaway, and only its answer is
    // spoilt: a 502 in one case, an empty object in the other.
    start!(...asked)
    return kind === 'cut' ? refuse(502)() : {}
  }
  expect(await fake.open()).toContain('The giveaway for a mug is open.')
  expect(fake.posted).toEqual(['Giveaway: a mug. Type !mug in chat to enter!'])
  // This time the handler is replaced outright and nothing is opened. The mug's giveaway is still
  // there, so finding any open giveaway isn't enough to report the hat's as open.
  fake.service['giveaways/start'] = refuse(503)
  await expect(fake.open({ prizeName: 'a hat' })).rejects.toThrow()
})

test('a prize that nobody claims is drawn again, to somebody else', async () => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada', 'Bo')
  const { winner } = await fake.spin()
  // 6 seconds of reveal and 30 of claiming end at 36, so the outcome has just been told. The
  // redraw takes place within the second that follows.
  await pass(36.5)
  expect(told(fake)).toEqual([`${winner} did not claim a mug within 30 seconds. The prize was not claimed.`])
  await pass(1)
  const next = winner === 'Ada' ? 'Bo' : 'Ada'
  expect(await fake.show('/claim-state')).toMatchObject({ winner: next, status: 'waiting' })
  // The second winner has a reveal of their own and is named only when its 6 seconds are over.
  await pass(7)
  expect(winners(fake)).toEqual([winner, next])
})

test('whoever is banned is off the open wheel and off the one that turns, also after a new start, and nobody else is', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada', 'Bot', 'Troll')
  // A second Bot enters from another platform under another key. The ban has to follow the account
  // and not the name, so this one stays on the wheel, in its place after Troll.
  round.enter(fake.round.now, { key: 'youtube:7', name: 'Bot' })
  await pass(6)
  await fake.show('/giveaway-display-state')
  await pass(1)
  fake.ban('Bot')
  expect((await fake.show('/giveaway-display-state')).openWheel?.slices).toEqual(['Ada', 'Troll', 'Bot'])

  const { winner } = await fake.spin()
  const [turning] = (await fake.show('/wheel-events?after=0')).events
  expect(turning!.entrants).toEqual(['Ada', 'Troll', 'Bot'])
  // The test needs somebody who lost and isn't called Bot, as two entrants bore that name. If Bot
  // wins, this picks Ada.
  const loser = ['Ada', 'Troll'].find((name) => name !== winner)!
  fake.ban(loser)
  const { hiddenThrough, events } = await fake.show('/wheel-events?after=0')
  // The slice of a banned loser keeps its place and only changes its label. Removing it would
  // shift the other slices under a wheel that is already turning towards a fixed angle.
  const entrants = turning!.entrants.map((name) => (name === loser ? 'A viewer' : name))
  // hiddenThrough equals the id of the first event, so pages drop that one, and the event now
  // served takes its place. It keeps createdAt, so that the spin goes on from the same moment and
  // doesn't begin again.
  expect([hiddenThrough, events]).toMatchObject([turning!.id, [{ winner, entrants, createdAt: turning!.createdAt }]])
  const next = await createFakeGiveaways(fake)
  expect((await next.show('/wheel-events?after=0')).events).toMatchObject([{ winner, entrants }])
})

test('a winner who is banned is neither shown nor announced, and the prize goes on to somebody else', async () => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada', 'Bot')
  const { winner } = await fake.spin()
  expect((await fake.show('/wheel-events?after=0')).events).toHaveLength(1)
  // The ban falls within the reveal, before any chat has the name. The event and the claim card go
  // at once, and only the opening line remains posted.
  fake.ban(winner)
  expect((await fake.show('/wheel-events?after=0')).events).toEqual([])
  expect(await fake.show('/claim-state')).toEqual({})
  expect(fake.chatStatus()).toContain('has been removed from your chat')
  await pass(36.5)
  expect([winners(fake), told(fake), fake.posted.length]).toEqual([[], [], 1])
  // The redraw follows the lapse at 36 seconds and needs 6 more to be revealed. 46.5 seconds after
  // the first draw, the other entrant has been named, and the banned one never was.
  await pass(10)
  expect(winners(fake)).toEqual([winner === 'Ada' ? 'Bot' : 'Ada'])
})

test('a winner who is banned once the chats have named them isn’t said to be unannounced', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  await fake.show('/wheel-events?after=0')
  // Here the ban comes after the line was posted. The wheel is taken off just the same, but the
  // status may not claim that nothing was announced.
  await pass(6.2)
  expect(fake.posted[1]).toContain('Ada wins a mug!')
  fake.ban('Ada')
  expect((await fake.show('/wheel-events?after=0')).events).toEqual([])
  expect(fake.chatStatus()).toBe('The viewer who was drawn has been removed from your chat. Draw the next winner.')
})

/** A control center that tells names alone, and leaves entries as they are when somebody is banned. */
async function openWithoutAccounts(): Promise<FakeGiveaways> {
  const fake = await createFakeGiveaways()
  const { 'giveaways/state': state, 'giveaways/draw': draw } = fake.service
  // The replacer leaves out the three account fields at any depth. Going through JSON yields a
  // copy, so the fake service keeps its own round intact. Within this function the name hides the
  // helper of the same name above.
  const told = (answer: unknown) =>
    JSON.parse(
      JSON.stringify(answer, (key, value) => (/^(account|accounts|wheelAccounts)$/.test(key) ? undefined : value)),
    )
  fake.service['giveaways/state'] = (...asked) => told(state!(...asked))
  fake.service['giveaways/draw'] = (...asked) => told(draw!(...asked))
  // Opening comes after both handlers are wrapped, so that the app gets no account in any state or
  // draw answer of this giveaway.
  await fake.open()
  return fake
}

/**
 * Gives the names on the wheel once the app has had time to fetch them, or undefined where no
 * wheel is shown. It moves the clock by 7 seconds, which later timings have to allow for.
 */
async function openWheel(fake: FakeGiveaways): Promise<readonly string[] | undefined> {
  await pass(6)
  await fake.show('/giveaway-display-state')
  await pass(1)
  return (await fake.show('/giveaway-display-state')).openWheel?.slices
}

/**
 * The author's id is the name itself, so a message from Bot on Twitch belongs to the account
 * 'twitch:Bot'. A later test enters that very key in the round.
 */
const entry = (platform: 'twitch' | 'kick', name: string) => {
  return { platform, authorId: name, authorName: name, message: '!mug', giveawayEntry: true }
}

test.each([
  ['whose entry wasn’t heard', []],
  ['who entered', [entry('kick', 'Emma')]],
  ['who entered as the banned one did', [entry('twitch', 'Emma'), entry('kick', 'Emma')]],
])('where the service tells names alone, the ban of a namesake costs nobody the prize %s', async (_, entries) => {
  const fake = await openWithoutAccounts()
  entries.forEach(fake.write)
  fake.ban('Emma')
  // The namesake joins after the ban under a key of their own. The cases differ in what chat was
  // heard before: nothing, this Kick name, or the same name on both platforms. In none of them is
  // there enough to take Emma for the banned account.
  round.enter(fake.round.now, { key: 'kick:7', name: 'Emma' })
  expect(await openWheel(fake)).toEqual(['Emma'])
  await fake.spin()
  expect((await fake.show('/wheel-events?after=0')).events).toMatchObject([{ winner: 'Emma', entrants: ['Emma'] }])
  await pass(6.2)
  expect(winners(fake)).toEqual(['Emma'])
  expect(fake.posted[1]).toContain('Emma wins a mug!')
  expect(await fake.show('/claim-state')).toMatchObject({ winner: 'Emma', status: 'waiting' })
  fake.winnerWrites()
  expect(told(fake)).toEqual(['Congratulations Emma! You claimed a mug.'])
})

test('where the service tells names alone, a banned bot that was heard entering is neither shown nor announced', async () => {
  const fake = await openWithoutAccounts()
  fake.write(entry('twitch', 'Bot'))
  fake.ban('Bot')
  // The entry is added to the round after the ban, so the service will still draw it. With names
  // alone to go by, the app must recognise the bot from the message it heard, which was the only
  // one under that name.
  round.enter(fake.round.now, { key: 'twitch:Bot', name: 'Bot' })
  // The banned bot is the sole entrant, so no wheel is left to show.
  expect(await openWheel(fake)).toBeUndefined()
  await fake.spin()
  expect((await fake.show('/wheel-events?after=0')).events).toEqual([])
  await pass(60)
  expect([winners(fake), fake.posted.length]).toEqual([[], 1])
})

test('the creator hears why nobody was drawn in place of a winner who didn’t claim', async () => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  // The refusal is put in place after the first draw and so hits only the automatic one. The
  // service's own reason ends up behind the app's sentence in the status.
  fake.service['giveaways/draw'] = refuse(409, 'Nobody else has entered.')
  await pass(60)
  expect(fake.chatStatus()).toBe('Automatic redraw is stopped. Nobody else has entered.')
})

test.each<[string, (fake: FakeGiveaways) => unknown]>([
  ['the creator hid the wheel', ({ core }) => core.ask(giveawaysBridge.hideGiveaway)],
  ['the stream ended', (fake) => fake.endStream()],
  ['no chat is read', (fake) => Object.assign(fake, { chats: [] })],
])('entrants are not used up where nobody sees who wins: %s', async (_, leave) => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  // The stream has to be running first, or the case in which it ends would have nothing to end.
  fake.startStream()
  await fake.open()
  await fake.show('/giveaway-display-state')
  fake.enter('Ada', 'Bo', 'Cem')
  await fake.spin()
  // After 10 seconds the winner has been named and the claim is running. The audience disappears
  // in between, so the check for viewers has to be made when the redraw is due and not when the
  // first draw was made.
  await pass(10)
  await leave(fake)
  await pass(120)
  // Bo and Cem were still there to be drawn. Drawing on without viewers would use up one entrant
  // after another, and nobody would know to claim.
  expect(fake.round.now?.draws).toHaveLength(1)
  expect(fake.chatStatus()).toBe(
    'Automatic redraw is stopped, as viewers may not see who wins. Draw the next winner by hand.',
  )
})

// The number is how many draws are expected after 50 seconds. One means that the redraw stopped
// because the chat may not know of the winner. Two means that it went ahead, as it does for a line
// that was handed over and for a chat that can't be written to at all.
test.each<[string, number, (fake: FakeGiveaways) => unknown]>([
  ['the service is away when they are to be told', 1, ({ service }) => (service['giveaways/state'] = silence)],
  ['the chat takes no line', 1, (fake) => Object.assign(fake, { chatAnswer: { sent: false, handedOff: false } })],
  ['the line was only handed over', 2, (fake) => Object.assign(fake, { chatAnswer: { sent: false, handedOff: true } })],
  ['the creator’s only chat can’t be written to', 2, (fake) => Object.assign(fake, { chats: ['rumble'] })],
])('after a winner of whom chat may not have heard, nobody else is drawn: %s', async (_, draws, begin) => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada', 'Bo')
  const { 'giveaways/state': state } = fake.service
  const { winner } = await fake.spin()
  // The trouble starts during the reveal, so it is in force when the winner's line is due at 6
  // seconds.
  begin(fake)
  await pass(20)
  fake.service['giveaways/state'] = state!
  // Together 50 seconds since the draw: past the lapse at 36, but short of the end of a second
  // claim, so the count can't reach three.
  await pass(30)
  expect(fake.round.now?.draws).toHaveLength(draws)
  if (draws > 1) return
  expect(fake.chatStatus()).toBe(
    `Automatic redraw is stopped, as your chat may not have heard that ${winner} won. Draw the next winner by hand.`,
  )
})

test('the only prize can be drawn again by hand when nobody claims it', async () => {
  const fake = await createFakeGiveaways()
  // With a single win allowed, the first draw uses up the only prize. It must become available
  // again once the claim has lapsed, or the second spin would be refused.
  fake.round.maximumWins = 1
  await fake.open()
  fake.enter('Ada', 'Bo')
  await fake.spin()
  const stands = async () => (await fake.core.ask(giveawaysBridge.giveawayQuickState)).giveaway?.status
  // The claim still has 6 seconds to run, so entries stay paused. Ten seconds later it has lapsed,
  // and they are open again.
  await pass(30)
  expect(await stands()).toBe('paused')
  await pass(10)
  expect(await stands()).toBe('collecting')
  await fake.spin()
  expect(fake.round.now?.draws).toHaveLength(2)
})

// The numbers are the seconds between draw and sleep, and how many winners have been named. At 2
// the wheel is turning and nobody has been; at 10 the winner was named before the computer slept.
test.each([
  ['the reveal', 2, 0],
  ['the claim', 10, 1],
])(
  'a computer that fell asleep during %s calls nobody to claim when it wakes up, and draws nobody',
  async (_, asleepAfter, named) => {
    const fake = await createFakeGiveaways()
    fake.round.autoReroll = true
    await fake.open()
    fake.enter('Ada', 'Bo')
    await fake.spin()
    await pass(asleepAfter)
    // Setting the system time moves the clock by an hour without firing a timer, which is how
    // sleep looks to the app: timers that were waiting find the clock far beyond the deadline.
    vi.setSystemTime(Date.now() + 3_600_000)
    await pass(60)
    expect(winners(fake)).toHaveLength(named)
    // The lapse is still told, once. What must not follow is a call to claim or another draw.
    expect(told(fake)).toHaveLength(1)
    expect(fake.round.now?.draws).toHaveLength(1)
  },
)

test('an outcome that nobody knows stops the redraw, until the service tells it', async () => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada', 'Bo')
  const { winner } = await fake.spin()
  const { 'giveaways/state': state } = fake.service
  // The state goes quiet only after the draw, so the app knows the winner but can't learn whether
  // they claimed. It may neither say that they didn't nor give the prize to somebody else.
  fake.service['giveaways/state'] = silence
  await pass(120)
  expect(told(fake)).toEqual([])
  expect(fake.round.now?.draws).toHaveLength(1)
  expect(fake.chatStatus()).toBe(
    'Claim status could not be confirmed. Automatic redraw is stopped; check winner history before drawing again.',
  )
  // The creator goes on by hand, and what follows belongs to the new winner.
  fake.service['giveaways/state'] = state!
  await fake.spin()
  expect(await fake.show('/claim-state')).toMatchObject({ winner: winner === 'Ada' ? 'Bo' : 'Ada' })
})

// A negative number means a clock that is behind.
test.each([-4, 4, 180])('with a clock that is %s seconds ahead, a claim ends as the service says', async (ahead) => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  const { 'giveaways/draw': draw, 'giveaways/state': state } = fake.service
  // Answers as a service whose clock is right while this computer's is wrong. The system time is
  // moved back by the difference while the real handler stamps its times, then restored. Nothing
  // is awaited in between, so no timer can run at the shifted time.
  const atService = (answer: typeof draw) => () => {
    const here = Date.now()
    vi.setSystemTime(here - ahead * 1000)
    fake.core.serviceClock.hear(undefined)
    const said = answer!({}, '')
    const date = new Date().toUTCString()
    vi.setSystemTime(here)
    // The service's date is heard with the computer's own clock back in place, so the difference
    // between the two can be measured. It carries whole seconds only, so up to a second is lost.
    fake.core.serviceClock.hear(date)
    return said
  }
  fake.service['giveaways/draw'] = atService(draw)
  fake.service['giveaways/state'] = atService(state)
  await fake.spin()
  const { events } = await fake.show('/wheel-events?after=0')
  const opensIn = Date.parse(events[0]!.claimOpensAt!) - Date.now()
  // At 180 seconds ahead, an uncorrected time would lie 174 seconds in the past and miss the
  // expected 6 by 180. The margin of 5 seconds leaves room for the date's rounding.
  expect(Math.abs(opensIn - 6000)).toBeLessThan(5000)
  // The claim ends 36 seconds after the draw whatever the local clock says: nothing has been told
  // at 30, and the lapse has been by 50.
  await pass(30)
  expect(told(fake)).toEqual([])
  await pass(20)
  expect(told(fake)).toEqual(['Ada did not claim a mug within 30 seconds. The prize was not claimed.'])
})

test('two clicks in a row draw one winner', async () => {
  const fake = await createFakeGiveaways()
  fake.round.claimNeeded = false
  await fake.open()
  fake.enter('Ada', 'Bo')
  // Both requests are under way before either has an answer. The second has to get the result of
  // the first, or a double click would use up two entrants.
  const [one, other] = await Promise.all([fake.spin(), fake.spin()])
  expect(one).toEqual(other)
  expect(fake.round.now?.draws).toHaveLength(1)
  await pass(7)
  expect(fake.posted[1]).toBe(`${one.winner} wins a mug! No claim needed.`)
  expect(await fake.show('/claim-state')).toEqual({})
})

test('an elimination is won without a claim, and told when it has ended', async () => {
  const fake = await createFakeGiveaways()
  await reveal(fake, 'standing')
  await fake.open()
  fake.enter(...Array.from({ length: 10 }, (_, index) => `Viewer ${index}`))
  const { winner } = await fake.spin()
  const { events } = await fake.show('/wheel-events?after=0')
  // Ten entrants make an elimination of 82 seconds in place of the usual 6. The winner's name must
  // wait for all of it, as the checks at 82 and 83 seconds show.
  expect(events).toMatchObject([{ winner, spinDurationSeconds: 82, standingSpinSeconds: 6 }])
  expect(events[0]).not.toHaveProperty('claimDeadline')
  await pass(82)
  expect(winners(fake)).toEqual([])
  await pass(1)
  expect(winners(fake)).toEqual([winner])
  expect(fake.posted[1]).toBe(`${winner} is the Sole Survivor and wins a mug! No claim needed.`)
  // Nobody wrote anything in chat: without a claim, the outcome counts as claimed by itself.
  expect(round.outcomeOf(fake.round.now!.draws[0]!, Date.now())).toBe('claimed')
})

test('a clock that is set in the middle of a reveal takes its winner’s name from nobody', async () => {
  const fake = await createFakeGiveaways()
  // The service's time is heard while both clocks still agree. The local clock then jumps by an
  // hour in the middle of the reveal, and the winner is named all the same, 7 seconds after the
  // draw.
  fake.core.serviceClock.hear(new Date().toUTCString())
  fake.round.claimNeeded = false
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  await pass(3)
  vi.setSystemTime(Date.now() + 3_600_000)
  await pass(4)
  expect(winners(fake)).toEqual(['Ada'])
})

test('an app that ends in the middle of a reveal goes on where it was', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada', 'Bo')
  const { winner } = await fake.spin()
  await pass(2)
  // Dropping the timers is how an app ends here: whatever the first one had planned will not
  // happen. Time then passes with no app running, up to 5 seconds into the reveal.
  vi.clearAllTimers()
  await pass(3)

  const again = await createFakeGiveaways(fake)
  expect(await again.show('/claim-state')).toMatchObject({ winner, status: 'waiting' })
  await pass(5)
  expect(winners(again)).toEqual([winner])
  // The restarted app has only the winner's line to its name. The opening line belongs to the
  // first app and isn't posted again.
  expect(again.posted).toEqual([`${winner} wins a mug! Type in chat to claim before the countdown ends.`])
  expect(again.round.now?.giveaway.status).toBe('collecting')
  again.winnerWrites()
  expect(told(again)).toEqual([`Congratulations ${winner}! You claimed a mug.`])

  // What was done is not done again.
  vi.clearAllTimers()
  const third = await createFakeGiveaways(again)
  // A minute is enough for the reveal and the claim to come round again, had the third app not
  // known that both were done.
  await pass(60)
  expect([winners(third), told(third), third.posted]).toEqual([[], [], []])

  // A claim that ended without the app is nobody's news.
  await third.spin()
  vi.clearAllTimers()
  // An hour later the deadline is long gone. The app stays silent about it but still has to let
  // viewers enter again, as the draw had paused the entries.
  await pass(3600)
  const later = await createFakeGiveaways(third)
  await pass(60)
  expect([winners(later), told(later), later.posted]).toEqual([[], [], []])
  expect(later.round.now?.giveaway.status).toBe('collecting')
})

test('an elimination goes on without the app, and can be taken off the stream by the next one', async () => {
  const fake = await createFakeGiveaways()
  await reveal(fake, 'standing')
  await fake.open()
  fake.enter(...Array.from({ length: 10 }, (_, index) => `Viewer ${index}`))
  fake.round.maximumWins = 9
  await fake.spin()
  const before = await fake.show('/wheel-events?after=0')
  await pass(30)
  vi.clearAllTimers()

  const again = await createFakeGiveaways(fake)
  // A page that shows it notices nothing, and one that has just loaded joins in.
  expect(await again.show('/wheel-events?after=0')).toEqual(before)
  await again.core.ask(giveawaysBridge.hideGiveaway)
  // The event is gone from the list, and hiddenThrough tells pages that already play number 1 to
  // take it off. The restart below shows that this is kept.
  const hidden = { events: [], nextAfter: 1, hiddenThrough: 1 }
  expect(await again.show('/wheel-events?after=0')).toEqual(hidden)
  vi.clearAllTimers()
  const third = await createFakeGiveaways(again)
  expect((await third.show('/wheel-events?after=0')).events).toEqual([])
})

test('nothing of one creator’s giveaway is shown, said or posted for the next', async () => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada', 'Bo')
  const { winner } = await fake.spin()
  await fake.become('bea')
  // Emptying the list leaves in it only what is posted while the other creator is signed in.
  fake.posted.length = 0
  const { events, hiddenThrough } = await fake.show('/wheel-events?after=0')
  // A page that was playing event 1 for the first creator has to drop it at once, so the list is
  // empty and hiddenThrough covers it.
  expect([events, hiddenThrough, await fake.show('/claim-state')]).toEqual([[], 1, {}])
  await pass(10)
  expect([winners(fake), fake.posted]).toEqual([[], []])

  await fake.become('ann')
  // The reveal ended while the other account was in use, and nobody was named then. 14 seconds
  // after the draw the claim is still open, so the winner is named on return.
  await pass(4)
  expect((await fake.show('/wheel-events?after=0')).events).toMatchObject([{ winner }])
  expect(winners(fake)).toEqual([winner])
  expect(await fake.show('/claim-state')).toMatchObject({ winner })
})

/** The service draws, and its answer gets lost on the way. */
function loseAnswer({ service }: FakeGiveaways): void {
  const { 'giveaways/draw': draw } = service
  // The draw takes place at the service, then the call fails as fetch does without a connection.
  // The real handler is put back first, so just one answer is lost and any later call gets
  // through.
  service['giveaways/draw'] = (asked, key) => {
    void draw!(asked, key)
    service['giveaways/draw'] = draw!
    throw new TypeError('fetch failed')
  }
}

test('whoever was drawn can claim, although the answer to the draw got lost', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada', 'Bo')
  loseAnswer(fake)
  // The spin succeeds because the service can still be asked for its state, where the new draw is
  // found.
  const { winner } = await fake.spin()
  expect(winner).toBe(fake.round.now!.draws[0]!.winner.name)
  await pass(7)
  expect(winners(fake)).toEqual([winner])
  fake.winnerWrites()
  expect(told(fake)).toEqual([`Congratulations ${winner}! You claimed a mug.`])
})

test('a winner whom nobody could ask for is named as soon as the service answers', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  const { 'giveaways/state': state } = fake.service
  fake.service['giveaways/state'] = silence
  loseAnswer(fake)
  const spun = fake.spin()
  // The rejection is expected before the clock moves. If the time were passed first, the spin
  // could fail with nobody listening, which the test run reports as an unhandled error.
  await Promise.all([expect(spun).rejects.toThrow('QIV did not confirm the draw.'), pass(5)])
  fake.service['giveaways/state'] = state!
  await pass(10)
  expect(winners(fake)).toEqual(['Ada'])
  expect(await fake.show('/claim-state')).toMatchObject({ winner: 'Ada', status: 'waiting' })
  // The same draw isn't taken for another one.
  await expect(fake.spin()).rejects.toThrow('Wait until the winner')
  expect((await fake.show('/wheel-events?after=0')).events).toHaveLength(1)
})

test('a winner who had less time to claim hears how much, and loses the prize to nobody by itself', async () => {
  const fake = await createFakeGiveaways()
  fake.round.autoReroll = true
  await fake.open()
  fake.enter('Ada')
  const { 'giveaways/state': state } = fake.service
  fake.service['giveaways/state'] = silence
  loseAnswer(fake)
  await expect(fake.spin()).rejects.toThrow('QIV did not confirm the draw.')
  // Bo is there so that a redraw would have somebody to go to. Without him, the single draw
  // checked at the end would prove nothing.
  fake.enter('Bo')
  await pass(20)
  fake.service['giveaways/state'] = state!
  await pass(12)
  // The deadline is fixed at 36 seconds after the draw. Ada was only named with 6 of them left,
  // and she is told that number and not the usual 30.
  expect(fake.core.valuesOf(giveawaysBridge.onGiveawayWinner)).toMatchObject([{ winner: 'Ada', claimSeconds: 6 }])
  // What they were told holds also in an app that has started again.
  vi.clearAllTimers()
  const again = await createFakeGiveaways(fake)
  await pass(60)
  // The shortened time is repeated in the outcome, by an app that didn't name the winner itself,
  // so it must have been kept across the restart.
  expect(told(again)).toEqual(['Ada did not claim a mug within 6 seconds. The prize was not claimed.'])
  expect(again.round.now?.draws).toHaveLength(1)
  expect(again.chatStatus()).toBe(
    'Automatic redraw is stopped, as Ada had less time to claim than others. Draw the next winner by hand.',
  )
})

test.each([false, true])(
  'a draw that never reached the service is called off in the end, unless drawn again: %s',
  async (again) => {
    const fake = await createFakeGiveaways()
    await fake.open()
    fake.enter('Ada')
    const { 'giveaways/draw': draw } = fake.service
    // Unlike a lost answer, the draw never happened here, so the state will not show one however
    // long the app looks.
    fake.service['giveaways/draw'] = silence
    await expect(fake.spin()).rejects.toThrow('did not confirm the draw')
    await pass(5)
    fake.service['giveaways/draw'] = draw!
    if (again) await fake.spin()
    await pass(90)
    // If nothing else is done, the app ends by telling the creator to draw again. After a spin
    // that worked, that advice would cost a second winner, so it may not appear.
    expect(fake.chatStatus().includes('then draw again')).toBe(!again)
  },
)

test('nobody is drawn while an elimination runs, which the window knows of', async () => {
  const fake = await createFakeGiveaways()
  await reveal(fake, 'standing')
  await fake.open()
  fake.enter(...Array.from({ length: 100 }, (_, index) => `Viewer ${index}`))
  const onStream = () => fake.core.status.status().streamRounds
  expect(onStream()).toEqual([{ feature: 'giveaways', title: 'Giveaway entries' }])
  await fake.spin()
  // With 100 entrants the elimination takes 628 seconds, and the window gets the moment at which
  // it ends.
  expect(onStream()).toMatchObject([{ title: 'Sole Survivor', until: Date.now() + 628_000 }])
  await pass(60)
  // After 60 of the 628 seconds, 568 are left, about 9.5 minutes, which the message rounds up to
  // 10.
  await expect(fake.spin()).rejects.toThrow('Sole Survivor is on your stream for another 10 minutes.')
  expect(fake.round.now?.draws).toHaveLength(1)
  await fake.core.ask(giveawaysBridge.hideGiveaway)
  expect(onStream()).toEqual([])
  // The window draws only while viewers can enter.
  await pass(1)
  expect(fake.round.now?.giveaway.status).toBe('collecting')
  // While the service still knows who won.
  expect(winners(fake)).toEqual([])
  const [first] = fake.round.now!.draws
  // The hidden elimination still owes its winner a name. The next draw brings that forward: the
  // first winner is named and posted now, while the second has yet to be revealed.
  await fake.spin()
  expect(fake.round.now?.draws).toHaveLength(2)
  expect(winners(fake)).toEqual([first!.winner.name])
  expect(fake.posted.at(-1)).toBe(`${first!.winner.name} is the Sole Survivor and wins a mug! No claim needed.`)
})

test('whoever is named late hears how long they still have to claim', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  vi.clearAllTimers()
  await pass(16)
  const again = await createFakeGiveaways(fake)
  await pass(1)
  const [notice] = again.core.valuesOf(giveawaysBridge.onGiveawayWinner)
  // The app is back 16 seconds after the draw. The deadline lies at 36, so 20 seconds remain.
  expect(notice).toMatchObject({ winner: 'Ada', claimSeconds: 20 })
})

test('an app that ends during a spin tells the chats who won and lets viewers enter before it goes, and tells only its stream when it is back', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Hanna')
  await fake.spin()
  expect(fake.posted).toHaveLength(1)
  // The app asks for quitting to wait, and uses that time to post the winner and open the entries.
  // A tenth of a second is enough, so it doesn't sit out the spin.
  expect(fake.core.quit.request()).toBe('wait')
  await pass(0.1)
  expect(fake.posted.at(-1)).toMatch(/^Hanna wins/)
  expect(fake.round.now?.giveaway.status).toBe('collecting')
  const anew = await createFakeGiveaways(fake)
  await pass(20)
  // The new app names the winner for the stream only. The chats have heard it from the one that
  // left.
  expect([winners(anew), anew.posted]).toEqual([['Hanna'], []])
})

test('whoever was drawn around a restart is told in each chat as soon as it is read, while they can claim', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  vi.clearAllTimers()
  const again = await createFakeGiveaways(fake)
  // The restarted app reads no chat at first. The winner is named all the same, and the chat line
  // stays owed.
  again.chats = []
  await pass(10)
  expect([winners(again), again.posted]).toEqual([['Ada'], []])
  expect(again.chatStatus()).toBe('This computer reads no chat, so nothing was announced.')
  const line = 'Ada wins a mug! Type in chat to claim before the countdown ends.'
  again.chats = ['twitch']
  await pass(2)
  again.chats = ['twitch', 'kick']
  await pass(5)
  // There are two equal lines because each chat got its own when it began to be read, at 12 and 17
  // seconds and so before the deadline at 36.
  expect([again.posted, again.chatStatus()]).toEqual([[line, line], 'Announced in chat on Twitch and Kick.'])
  again.winnerWrites()
  // A third chat joins after the claim. Calling on the winner there would be pointless, so nothing
  // more is posted.
  again.chats = ['twitch', 'kick', 'youtube']
  await pass(60)
  expect(again.posted).toHaveLength(2)
})

test('giveaways that are switched off open none and draw nobody', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  fake.enabled = false
  for (const asked of [fake.open(), fake.spin()]) await expect(asked).rejects.toThrow('Giveaways are disabled.')
  // The one start is from before the switch. Both refusals came without asking the service, so no
  // entrant was used up.
  expect(fake.asked('giveaways/start')).toHaveLength(1)
  expect(fake.asked('giveaways/draw')).toEqual([])
})

test.each<[string, (fake: FakeGiveaways) => unknown]>([
  ['the wheel was hidden', ({ core }) => core.ask(giveawaysBridge.hideGiveaway)],
  ['the stream ended', (fake) => fake.endStream()],
])('what is answered after %s stays off the stream, and the winner is told', async (_, stop) => {
  const fake = await createFakeGiveaways()
  const during = (path: 'giveaways/start' | 'giveaways/draw') => {
    const answer = fake.service[path]!
    // The stop happens after the service has acted and before the app gets the answer. That is the
    // gap in which an answer could put something back on the stream that was just taken off.
    fake.service[path] = async (...asked) => {
      const answered = await answer(...asked)
      await stop(fake)
      return answered
    }
  }
  during('giveaways/start')
  await fake.open()
  fake.enter('Ada')
  expect(await fake.show('/giveaway-display-state')).toEqual({})
  during('giveaways/draw')
  await fake.spin()
  expect((await fake.show('/wheel-events?after=0')).events).toEqual([])
  await pass(7)
  // The only line posted is the winner's, so the late answer to the start led to no opening line
  // either. A draw that took place still has to be told.
  expect([winners(fake), fake.posted]).toEqual([['Ada'], [expect.stringContaining('Ada wins a mug!')]])
})

test('a draw whose answer comes to another creator is not shown', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  const { 'giveaways/draw': draw } = fake.service
  fake.service['giveaways/draw'] = async () => {
    // The account changes while the draw is under way. The draw may count for the first creator,
    // so the error sends them back there and nothing is shown to the other.
    await fake.become('bea')
    return draw!({}, '')
  }
  await expect(fake.spin()).rejects.toThrow('The draw may have completed; return to that account')
  expect((await fake.show('/wheel-events?after=0')).events).toEqual([])
})

test('a draw that hangs holds up nobody else', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  const { 'giveaways/draw': draw } = fake.service
  // This promise never settles, so the spin is deliberately not awaited. A lock shared by all
  // accounts would then hold up the other creator's draw for good.
  fake.service['giveaways/draw'] = () => new Promise(() => {})
  void fake.spin()
  await pass(1)
  await fake.become('bea')
  fake.service['giveaways/draw'] = draw!
  expect(await fake.spin()).toEqual({ winner: 'Ada', entrantCount: 1 })
})

/**
 * Cycles through seven kinds of awkward name: markup, a character that reverses text, a chat
 * command, a long run of emoji, a line break before a command, a name that is special to objects,
 * and placeholders with quotes. The index keeps the names distinct.
 */
const hostile = (index: number) =>
  [
    `<img src=x onerror=alert(${index})>`,
    `\u202E${index} moc.live`,
    `/ban Viewer ${index}`,
    `${'😈'.repeat(40)}${index}`,
    `\n!giveaway ${index}`,
    `__proto__ ${index}`,
    `%s \${winner} "${index}"`,
  ][index % 7]!

test('500 entries with hostile names: whoever was drawn is shown, and no name is a command', async () => {
  const fake = await createFakeGiveaways()
  // The limit on wins is far above the 14 draws, two for every kind of name on average.
  fake.round.maximumWins = 1000
  await fake.open()
  fake.enter(...Array.from({ length: 500 }, (_, index) => hostile(index)))
  for (let draw = 0; draw < 14; draw += 1) {
    const { winner, entrantCount } = await fake.spin()
    // Whoever has been drawn is out of the next draw, so the count falls from 500 to 487.
    expect(entrantCount).toBe(500 - draw)
    const event = (await fake.show('/wheel-events?after=0')).events.at(-1)!
    // Works out from the final angle whose slice lies under the pointer. With hundreds of narrow
    // slices, a small error in the angle would show a neighbour of the winner.
    const under = event.entrants[wheelSliceUnderPointer(entrantCount, event.targetRotationDegrees)]
    // The stream gets the name without the reversing character, while the winner notice checked
    // below keeps the name as it was entered.
    expect([under, event.winner]).toEqual(Array(2).fill(winner.replace('\u202E', '')))
    expect(event.winner).not.toMatch(/[\u202a-\u202e]/)
    await pass(7)
    expect(winners(fake).at(-1)).toBe(winner)
    // No slash, exclamation mark, line break or reversing character may stand before "wins". The
    // line would otherwise reach the chat as a command or be displayed backwards.
    expect(fake.posted.at(-1)).toMatch(/^[^/!\n\u202E]+ wins a mug! Type in chat to claim/)
    fake.winnerWrites()
    expect(await fake.show('/claim-state')).toMatchObject({ winner: event.winner, status: 'claimed' })
    await pass(60)
  }
})

test('a draw from the control center’s own page is shown by the same rules', async () => {
  const fake = await createFakeGiveaways()
  await reveal(fake, 'vault')
  await fake.open()
  fake.enter('Ada')
  // The draw is made on the round directly and then handed to the app, as that page would do. The
  // prize name arrives with spaces around it, and the claim line shows it trimmed.
  const draw = round.drawWinner(fake.round.now, 7, true)
  expect(await fake.post({ ...draw, prizeName: ' a hat ' })).toEqual({
    queued: true,
    revealSeconds: 6,
    claimless: false,
    soleSurvivor: false,
  })
  expect((await fake.show('/wheel-events?after=0')).events).toMatchObject([{ winner: 'Ada', revealStyle: 'vault' }])
  await pass(7)
  fake.winnerWrites()
  expect(told(fake)).toEqual(['Congratulations Ada! You claimed a hat.'])
  // A draw without a winner is refused as a whole, although it does list entrants.
  await expect(fake.post({ wheelEntrants: ['Ada'] })).rejects.toThrow('The winner could not be read.')
})

test('a claim on TikTok that is on its way at the deadline still counts', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  await fake.spin()
  // A tenth of a second is left before the deadline at 36. The answer is held back by hand, so the
  // claim is still being looked at when the time runs out.
  await pass(35.9)
  const answer = Promise.withResolvers<Record<string, unknown>>()
  const event = { id: 'direct:1' } as never
  fake.submit({ event, answer: answer.promise, quiet: true })
  await pass(5)
  // Almost five seconds late, the lapse has still not been told. Saying so and then congratulating
  // the winner would contradict itself, so the outcome waits for the open answer.
  expect(told(fake)).toEqual([])
  const { latestDraw } = round.roundState(fake.round.now, false)
  const claim = {
    eventId: 'direct:1',
    drawId: 1,
    winner: 'Ada',
    opensAt: latestDraw!.claimOpensAt,
    deadline: latestDraw!.claimDeadline,
    claimedAt: latestDraw!.claimDeadline,
  }
  answer.resolve({ giveawayClaims: [claim] })
  await pass(1)
  // The quiet mark given with the message is passed on to the announcement of its claim.
  expect(fake.core.valuesOf(giveawaysBridge.onGiveawayAnnouncement)).toEqual([
    { message: 'Congratulations Ada! You claimed a mug.', quiet: true },
  ])
})

test('viewers can enter again, also when the service was away for ten minutes after the reveal', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada', 'Bo')
  const { 'giveaways/resume': resume } = fake.service
  await fake.spin()
  // The draw paused the entries, and every attempt to open them again now fails. The app has to
  // keep trying: 610 seconds later they are still paused, and within two minutes of the service's
  // return they are open.
  fake.service['giveaways/resume'] = refuse(503)
  await pass(10)
  fake.winnerWrites()
  await pass(600)
  expect(fake.round.now?.giveaway.status).toBe('paused')
  fake.service['giveaways/resume'] = resume!
  await pass(120)
  expect(fake.round.now?.giveaway.status).toBe('collecting')
})

test('an answer that leaves the giveaway out doesn’t end it', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.service['giveaways/state'] = () => ({ ok: true })
  // Two looks, 6 seconds apart, so that the second can't simply repeat what was known before the
  // incomplete answer came.
  for (const _look of [1, 2]) {
    expect(await fake.show('/giveaway-display-state')).toMatchObject({ prizeName: 'a mug' })
    await pass(6)
  }
})

test('hiding takes the giveaway off the stream and leaves it open', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  // No reveal has been made yet, so there is no event to hide and the number is 0. The draw below
  // is shown again, as hiding covers what was there and not what comes later.
  expect(await fake.core.ask(giveawaysBridge.hideGiveaway)).toEqual({ hiddenThrough: 0 })
  expect(await fake.show('/giveaway-display-state')).toEqual({})
  await fake.spin()
  expect((await fake.show('/wheel-events?after=0')).events).toHaveLength(1)
})

test('at the end of a stream the wheel leaves while viewers enter, and a winner stays until they have been seen', async () => {
  const fake = await createFakeGiveaways()
  // An end from before the opening has no effect on this giveaway, which is visible afterwards.
  fake.endStream()
  await fake.open()
  fake.enter('Ada', 'Bo')
  expect(await fake.show('/giveaway-display-state')).not.toEqual({})
  fake.endStream()
  expect(await fake.show('/giveaway-display-state')).toEqual({})
  await fake.spin()
  // The end comes right after the draw. The event stays until its reveal is over, also in an app
  // that was restarted meanwhile, and only then does the giveaway go into hiding.
  fake.endStream()
  expect((await fake.show('/wheel-events?after=0')).events).toHaveLength(1)
  await pass(1)

  const again = await createFakeGiveaways(fake)
  expect((await again.show('/wheel-events?after=0')).events).toHaveLength(1)
  for (const app of [fake, again]) {
    await pass(50)
    expect(await app.show('/giveaway-display-state')).toEqual({})
    expect(await app.core.ask(giveawaysBridge.giveawayQuickState)).toMatchObject({ hidden: true })
  }
})

/** Whom the service has drawn from a public free entry just now. */
const freeEntry = (winner: string) => ({
  freeEntryReveals: [{ id: crypto.randomUUID(), winner, entrants: [winner], eligibleCount: 1, createdAt: Date.now() }],
})

test('a giveaway that was left open keeps no other reveal off the stream', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.endStream()
  fake.hear(freeEntry('Ada'))
  // The open giveaway is put away with the stream, but the reveal of the free entry is a separate
  // matter and is shown.
  expect((await fake.show('/wheel-events?after=0')).events).toMatchObject([{ winner: 'Ada' }])
  expect(await fake.show('/giveaway-display-state')).toEqual({})
})

test('a wheel that its creator has hidden keeps other reveals off the stream only until its giveaway is over', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  await fake.core.ask(giveawaysBridge.hideGiveaway)
  fake.hear(freeEntry('Ada'))
  // The giveaway is gone at the service. The app learns of it through the quick state asked for
  // next, and from then on the creator's hiding no longer applies: Bo is shown, while Ada, who
  // came before, stays hidden.
  fake.round.now = undefined
  await fake.core.ask(giveawaysBridge.giveawayQuickState)
  fake.hear(freeEntry('Bo'))
  expect((await fake.show('/wheel-events?after=0')).events).toMatchObject([{ winner: 'Bo' }])
})

test('a giveaway of the control center’s own page is seen, also when a free entry was hidden before it', async () => {
  const fake = await createFakeGiveaways()
  fake.hear(freeEntry('Ada'))
  await fake.core.ask(giveawaysBridge.hideGiveaway)
  // Calling the service's handler directly opens the giveaway behind the app's back, so the app
  // can only find it by asking.
  fake.service['giveaways/start']!({ prizeName: 'a hat', keyword: '!hat' }, '')
  await fake.show('/giveaway-display-state')
  await pass(10)
  expect((await fake.show('/giveaway-display-state')).prizeName).toBe('a hat')
})

test('viewers of the next stream see what was left open only once the creator shows it again', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  expect(await fake.core.ask(giveawaysBridge.giveawayQuickState)).toMatchObject({ hidden: false })
  fake.endStream()

  const nextEvening = await createFakeGiveaways(fake)
  expect(await nextEvening.show('/giveaway-display-state')).toEqual({})
  expect(await nextEvening.core.ask(giveawaysBridge.giveawayQuickState)).toMatchObject({ hidden: true })
  await nextEvening.core.ask(giveawaysBridge.showGiveaway)
  expect(await nextEvening.show('/giveaway-display-state')).toMatchObject({ prizeName: 'a mug' })
  // Showing it again is remembered too: one more restart leaves the giveaway visible.
  expect((await (await createFakeGiveaways(nextEvening)).show('/giveaway-display-state')).prizeName).toBe('a mug')
})

// The numbers are minutes without a stream. Nine still count as an interruption and eleven don't.
// What the creator has hidden stays away even after one.
test.each([
  ['is back after a brief stop', 9, false, 'a mug'],
  ['waits for its creator after a longer one', 11, false, undefined],
  ['stays away when its creator has hidden it', 1, true, undefined],
])('a giveaway that is open when the stream ends %s', async (_, minutes, hidden, prizeName) => {
  const fake = await createFakeGiveaways()
  fake.startStream()
  await fake.open()
  fake.enter('Ada')
  expect(await fake.show('/giveaway-display-state')).toMatchObject({ prizeName: 'a mug' })
  if (hidden) await fake.core.ask(giveawaysBridge.hideGiveaway)
  fake.endStream()
  // An end that failed comes a second time.
  fake.endStream()
  expect(await fake.show('/giveaway-display-state')).toEqual({})
  await pass(minutes * 60)
  fake.startStream()
  expect((await fake.show('/giveaway-display-state')).prizeName).toBe(prizeName)
  // A restart gives the same answer, so the decision is kept and not made anew by each app.
  expect((await (await createFakeGiveaways(fake)).show('/giveaway-display-state')).prizeName).toBe(prizeName)
})

test('an app that was closed in the middle of a stream shows the open giveaway again in that stream, and in no later one', async () => {
  const fake = await createFakeGiveaways()
  const prizeIn = async (app: FakeGiveaways) => (await app.show('/giveaway-display-state')).prizeName
  fake.startStream()
  await fake.open()
  expect(await prizeIn(fake)).toBe('a mug')
  await pass(1)

  const soon = await createFakeGiveaways(fake)
  // The false starts this app outside the stream that was running, while the one before it resumes
  // that stream. Both come from the same saved state and differ in nothing else.
  const nextEvening = await createFakeGiveaways(fake, false)
  expect([await prizeIn(soon), await prizeIn(nextEvening)]).toEqual(['a mug', undefined])
  expect(await nextEvening.core.ask(giveawaysBridge.giveawayQuickState)).toMatchObject({ hidden: true })
  await pass(1)
  // Once put away for the later stream, the giveaway stays away in the app after it. Only the
  // creator's own wish to show it, made below, brings it back, and that holds even for a start
  // outside the stream.
  expect(await prizeIn(await createFakeGiveaways(nextEvening))).toBe(undefined)

  await nextEvening.core.ask(giveawaysBridge.showGiveaway)
  await pass(1)
  expect(await prizeIn(await createFakeGiveaways(nextEvening, false))).toBe('a mug')
})

test('a hidden giveaway stays off the stream when the app starts again, and the next one is seen', async () => {
  const fake = await createFakeGiveaways()
  await fake.open()
  fake.enter('Ada')
  await fake.core.ask(giveawaysBridge.hideGiveaway)
  await pass(1)

  const again = await createFakeGiveaways(fake)
  // Looks twice with time in between, as a giveaway opened elsewhere is only found by asking the
  // service. Calling it two times in a row also catches one that would reappear later.
  const seen = async (app: FakeGiveaways) => {
    await pass(6)
    await app.show('/giveaway-display-state')
    await pass(1)
    return (await app.show('/giveaway-display-state')).prizeName
  }
  expect([await seen(again), await seen(again)]).toEqual([undefined, undefined])

  // It was opened on the control center's own page.
  again.round.now!.giveaway = { ...again.round.now!.giveaway, id: 'next', prizeName: 'a hat' }
  expect(await seen(again)).toBe('a hat')
  await again.core.ask(giveawaysBridge.hideGiveaway)
  again.round.now!.giveaway.status = 'closed'
  await again.open({ prizeName: 'a mat' })
  await pass(1)
  expect(await seen(await createFakeGiveaways(again))).toBe('a mat')
})

test('a giveaway says what its setup leaves to chat, and leaves other features their commands', async () => {
  const fake = await createFakeGiveaways()
  // With names added by hand, viewers have nothing to type. No line is posted, no keyword is shown
  // on the stream, and '!mug' is an ordinary message.
  fake.round.entryMode = 'manual'
  expect(await fake.open()).toBe('The giveaway for a mug is open. Only names you add take part.')
  expect(await fake.show('/giveaway-display-state')).toEqual({})
  expect(fake.posted).toEqual([])
  expect(fake.isEntry('!mug')).toBe(false)

  const settings = { join: '!join', leave: '!leave', position: '!position' }
  fake.giveaways.provideQueue(async () => ({ enabled: true, settings }))
  // The comparison ignores case and outer spaces, so ' !JOIN ' collides with the queue's '!join'.
  // The giveaway has to give way, as one message would otherwise both enter the draw and join the
  // queue.
  await expect(fake.open({ keyword: ' !JOIN ' })).rejects.toThrow('This keyword is used by the game queue.')
  fake.commands.provide('sponsors', () => ['!tea'])
  await expect(fake.open({ keyword: '!Tea' })).rejects.toThrow('!Tea already belongs to one of your sponsors.')
})
