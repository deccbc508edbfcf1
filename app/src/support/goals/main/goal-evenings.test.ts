/*
 * Plays five hours of streaming against the goals and checks that each payment counts exactly
 * once, despite outages, old copies, small pages, kills around a write, wrong clocks and gifts
 * that are told again. A seeded die decides what happens, so an evening can be repeated. `paid` is
 * the ledger: pay and giveGift add to it while they pass the support on, and compare works out
 * from it what the goals must show. Each restart puts a new run, begun from the old one's files,
 * into `app`, so the helpers have to read `app` afresh after every wait.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice } from '../../../base/core/fake-dice.ts'
import type { SupportRequest } from '../../../base/core/service-contract.ts'
import { startFakeProcess } from '../../support-feed/fake-process-start.ts'
import { FakeSupportFeed } from '../../support-feed/fake-support-feed.ts'
import type { Support } from '../../support-feed/support-page.ts'
import { subValues } from '../../support-feed/support-value.ts'
import type { GoalSetControl } from '../bridge.ts'
import { createFakeGoals } from './fake-goals.ts'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The service's clock is never set. */
let serviceTime = Date.now

/** One run of the app, which can be killed before or after any write of a goal. */
async function launch(feed: FakeSupportFeed, files: ReadonlyMap<string, string>, byValue: boolean) {
  startFakeProcess()
  // What waits for this neither goes on nor fails, just as in a process that was killed; a
  // rejection would set off the old run's error handling.
  const never = new Promise<never>(() => {})
  const process = { dead: false, writesLeft: Number.POSITIVE_INFINITY, killBefore: false }
  const answer = async (asked: SupportRequest) => {
    const page = await feed.answer(asked)
    return process.dead ? never : page
  }
  const app = await createFakeGoals({ answer, files, values: subValues({ enabled: byValue }), serviceTime })
  const { files: disk } = app.core
  // Bound before the method is replaced, or the new one would call itself.
  const write = disk.write.bind(disk)
  disk.write = async (path, value, check) => {
    process.writesLeft -= 1
    // With writesLeft at 2 the first write passes and the second is the fatal one. If killBefore
    // is set, that write is lost; otherwise it reaches the disk, but the app never learns of it.
    // Later writes of a dead run never get through.
    const killed = process.writesLeft <= 0
    if (killed && process.killBefore) process.dead = true
    if (process.dead) return never
    await write(path, value, check)
    process.dead = killed
    if (killed) return never
  }
  return { ...app, process }
}

interface Payment {
  platform: string
  support: Support
  /** Subscriptions, as people count them. */
  subs?: number
  /** What it is worth, where anybody knows. */
  cents?: number
  /** Units of which so many make a subscription. */
  rate?: number
}

/**
 * US cents for one subscription on each platform, used where goals count by value.
 */
const prices: Record<string, number> = { twitch: 499, kick: 499, youtube: 499, rumble: 500, tiktok: 999 }
const rates = { bits: 500, kicks: 350, coins: 777 }

/**
 * The whole list is made before one is picked, so every payment takes three rolls, whichever it
 * turns out to be. The super chat in euros has no `cents`: it must add nothing to money or to the
 * subscriptions.
 */
function anyPayment(roll: () => number): Payment {
  const units = 1 + Math.floor(roll() * 20)
  const valueCents = 1 + Math.floor(roll() * 20_000)
  const offered: Payment[] = [
    { platform: 'twitch', support: { kind: 'subscription', units: 1 }, subs: 1, cents: 499 },
    { platform: 'twitch', support: { kind: 'renewal', units: 1, tier: 2 }, subs: 1, cents: 999 },
    { platform: 'kick', support: { kind: 'gifted-subscription', units }, subs: units, cents: 499 * units },
    { platform: 'youtube', support: { kind: 'membership', units: 1 }, subs: 1, cents: 499 },
    { platform: 'rumble', support: { kind: 'subscription', units: 1 }, subs: 1, cents: 500 },
    { platform: 'twitch', support: { kind: 'bits', units }, cents: units, rate: rates.bits },
    { platform: 'kick', support: { kind: 'kicks', units }, cents: units, rate: rates.kicks },
    { platform: 'youtube', support: { kind: 'super-chat', units: 1, valueCents, currency: 'USD' }, cents: valueCents },
    { platform: 'youtube', support: { kind: 'super-chat', units: 1, valueCents, currency: 'EUR' } },
    { platform: 'rumble', support: { kind: 'rant', units: 1, valueCents }, cents: valueCents },
  ]
  return offered[Math.floor(roll() * offered.length)]!
}

/** Works every total out anew from all that was ever paid. */
function totals(paid: readonly Payment[], byValue: boolean, added: number) {
  const of = (read: (payment: Payment) => number | undefined) =>
    paid.reduce((sum, payment) => sum + (read(payment) ?? 0), 0)
  // 4.99, 5 and 9.99 dollars and the three rates have this in common.
  const parts = 499n * 500n * 999n * 500n * 350n * 777n
  // Subscriptions are summed in whole shares, `parts` of which make one. Every price and rate
  // divides `parts`, so no division below loses anything: 10 bits at 500 for a subscription are
  // exactly parts / 50.
  let shares = BigInt(added) * parts
  for (const { platform, support, subs = 0, cents = 0, rate } of paid) {
    // By value, whatever has a known worth counts, at the price of its platform: 998 cents on
    // Twitch make 2. Otherwise subscriptions count by number and units by their rate, so a super
    // chat adds nothing.
    if (byValue) shares += (BigInt(cents) * parts) / BigInt(prices[platform]!)
    else shares += BigInt(subs) * parts + (rate ? (BigInt(support.coins ?? support.units) * parts) / BigInt(rate) : 0n)
  }
  return {
    whole: Number(shares / parts),
    rest: [shares % parts, parts] as const,
    subs: of(({ subs }) => subs),
    cents: of(({ cents }) => cents),
    coins: of(({ support }) => support.coins),
    twitchBits: of(({ support }) => (support.kind === 'bits' ? support.units : 0)),
  }
}

/**
 * The order matters: compare takes the goals apart by position, and the reset further down picks
 * Bits as the fourth.
 */
const goals: Extract<GoalSetControl, { action: 'save-goal' }>['goal'][] = [
  { label: 'Pie', metric: 'subs', target: 10, repeat: true, giveaway: true, reset: 'never' },
  { label: 'Microphone', metric: 'support', target: 2000, reset: 'monthly' },
  { label: 'Coins', metric: 'coins', target: 5000, repeat: true, reset: 'never' },
  { label: 'Bits', metric: 'bits', target: 700, reset: 'never', platforms: ['twitch'] },
  { label: 'Tonight', metric: 'subs', target: 50, reset: 'stream' },
].map((goal) => ({ prize: '', platforms: [], repeat: false, giveaway: false, ...goal }))

test.each([
  [1, false],
  [2, true],
  [3, false],
  [4, true],
])('every payment counts once in every goal, whatever happened (evening %i, by value: %s)', async (seed, byValue) => {
  vi.setSystemTime(new Date('2026-11-14T18:00:00Z'))
  // The service's time follows performance.now(), which vi.setSystemTime leaves alone. So the
  // computer's clock can jump while the service's goes on evenly.
  const began = Date.now() - performance.now()
  serviceTime = () => began + performance.now()
  const roll = dice(seed)
  const chance = (share: number) => roll() < share
  const feed = new FakeSupportFeed(roll)
  const paid: Payment[] = []
  // `tonight` and `bitsFrom` are places in `paid`: the goals for this stream and for bits count
  // only what was paid from there on.
  let tonight = 0
  let bitsFrom = 0
  let added = 0
  let app = await launch(feed, new Map(), byValue)
  let recentGifts: { key: string; quantity: number; coins: number; createdAt: number }[] = []

  /** Kills the app, and starts it again after a while. TikTok's page shows its latest gifts once more. */
  async function restart(away: number): Promise<void> {
    // Marked dead before it quits, so that nothing the old run still does at its end is written.
    app.process.dead = true
    app.core.quit.end()
    await vi.advanceTimersByTimeAsync(away)
    app = await launch(feed, app.core.files.texts, byValue)
    // These were told before, so the new run has to recognise them by their keys and count none
    // twice.
    for (const gift of recentGifts) tell(gift)
    await vi.advanceTimersByTimeAsync(0)
  }
  /** Presses a button until it is known to have worked. */
  async function press(action: () => Promise<unknown>): Promise<void> {
    for (;;) {
      const done = action().then(
        () => true,
        () => false,
      )
      await vi.advanceTimersByTimeAsync(8 * SECOND)
      // Asked before `done` is awaited: the action of a killed run never settles, and the loop
      // would hang. An action that was refused counts as not done and is pressed again.
      if (app.process.dead) await restart(SECOND)
      else if (await done) return
    }
  }
  function pay(payment: Payment): void {
    paid.push(payment)
    feed.pay(payment.platform, payment.support)
  }
  function tell(gift: (typeof recentGifts)[number]): void {
    const receipt = { ...gift, observedAt: Date.now() }
    for (let told = 0; told < 2; told += 1) void app.gifts.completed.tell({ creatorId: 'ada', receipt })
  }
  // The number is the length of `paid`, which grows with each gift, so no two gifts share a key.
  // The gift goes into the ledger but not into the feed; the app hears of it only through tell.
  function giveGift(number: number): void {
    const coins = 1 + Math.floor(roll() * 3000)
    const gift = { key: number.toString(16).padStart(64, '0'), quantity: 1, coins, createdAt: Date.now() }
    recentGifts = [...recentGifts, gift].filter(({ createdAt }) => Date.now() - createdAt < MINUTE)
    const support = { kind: 'gift', units: 1, coins }
    paid.push({ platform: 'tiktok', support, cents: coins, rate: rates.coins })
    tell(gift)
  }

  await press(() => app.startStream())
  // Not pressed, since a goal without an id is added each time: a repeat after a kill could leave
  // it there twice. No kill is set at this point.
  for (const goal of goals) await app.changeSet({ action: 'save-goal', goal })
  const { revision } = await app.goal()
  const equivalentRules = [
    { platform: 'twitch', kind: 'bits', enabled: true, unitsPerSub: rates.bits },
    { platform: 'kick', kind: 'kicks', enabled: true, unitsPerSub: rates.kicks },
    { platform: 'tiktok', kind: 'coins', enabled: true, unitsPerSub: rates.coins },
  ]
  await app.changeGoal({ action: 'equivalents', equivalentRules, expectedRevision: revision })
  await app.saveValues()
  await press(() => app.changeGoal({ action: 'start' }))
  await press(() => app.changeSet({ action: 'start' }))

  async function compare(): Promise<void> {
    // Every outage ends, and what waits in the feed is read.
    Object.assign(feed, { outageUntil: 0, copyUntil: 0, pageSize: 100_000 })
    // A kill set earlier may still strike during these 200 seconds, so the app is started again
    // where needed before anything is compared.
    for (let tries = 0; tries < 20; tries += 1) {
      await vi.advanceTimersByTimeAsync(10 * SECOND)
      if (app.process.dead) await restart(SECOND)
    }
    const wanted = totals(paid, byValue, added)
    const { total, equivalentFraction: part = { numerator: '0', denominator: '1' } } = await app.goal()
    const [rest, parts] = wanted.rest
    // Multiplied crosswise, the two fractions are compared without rounding. A missing fraction
    // was read as 0 / 1, which fits only a rest of 0.
    const exact = BigInt(part.numerator) * parts === rest * BigInt(part.denominator)
    expect({ total, exact }).toEqual({ total: wanted.whole, exact: true })
    const [pie, microphone, coins, bits, stream] = (await app.set()).goals
    // Undoes the repeating: a goal for 10 that was reached twice and stands at 3 has taken in 23.
    const all = (goal: typeof pie) => goal!.completions * goal!.target + goal!.current
    expect({
      subs: all(pie),
      cents: all(microphone),
      coins: all(coins),
      twitchBits: all(bits),
      tonight: all(stream),
    }).toEqual({
      subs: wanted.subs,
      cents: wanted.cents,
      coins: wanted.coins,
      twitchBits: totals(paid.slice(bitsFrom), byValue, 0).twitchBits,
      tonight: totals(paid.slice(tonight), byValue, 0).subs,
    })
  }

  for (let minute = 0; minute < 300; minute += 1) {
    for (let seconds = 0; seconds < 60; seconds += 2) {
      if (chance(0.1)) pay(anyPayment(roll))
      if (chance(0.03)) giveGift(paid.length)
      if (chance(0.01)) feed.outageUntil = performance.now() + roll() * 5 * MINUTE
      if (chance(0.005)) feed.answerFromCopy(30 * SECOND, roll() * 5 * MINUTE)
      if (chance(0.02)) feed.pageSize = Math.ceil(roll() * 5)
      if (chance(0.01)) Object.assign(app.process, { writesLeft: Math.ceil(roll() * 4), killBefore: chance(0.5) })
      await vi.advanceTimersByTimeAsync(2 * SECOND)
      if (app.process.dead) await restart(Math.round(roll() * 20 * SECOND))
    }
    if (minute === 60) {
      // A raid of gifts, in one page.
      for (let count = 0; count < 10_000; count += 1) pay(anyPayment(roll))
    }
    // No stream starts here and `tonight` stays, so the goal for this stream must come through the
    // night with its count.
    if (minute === 100) {
      // The computer sleeps through a night in which people go on paying, and wakes with another time.
      await compare()
      for (let count = 0; count < 50; count += 1) pay(anyPayment(roll))
      await restart(9 * HOUR)
      vi.setSystemTime(Date.now() - 3 * HOUR)
      recentGifts = []
    }
    // The first start is another stream, from which `tonight` counts. The second follows a restart
    // in 2031 by the computer's clock and must go on with the same stream, so `tonight` stays. The
    // monthly goal mustn't begin anew either: compare still expects all the money of the evening.
    if (minute === 110) {
      // The computer starts with the clock of another year, and sets it right after a while.
      await compare()
      await press(() => app.startStream())
      tonight = paid.length
      recentGifts = []
      vi.setSystemTime(new Date('2031-01-01T00:00:00Z'))
      await restart(SECOND)
      await press(() => app.startStream())
      vi.setSystemTime(serviceTime())
    }
    if (minute === 120) {
      // The creator sets one goal back while support waits in the feed: for that goal, it came before.
      Object.assign(feed, { outageUntil: 0, copyUntil: 0, pageSize: 100 })
      // Takes back a kill that may be pending, so the reset happens at one known place: behind
      // these 50 payments, which the other goals still have to count.
      app.process.writesLeft = Number.POSITIVE_INFINITY
      for (let count = 0; count < 50; count += 1) pay(anyPayment(roll))
      const { id } = (await app.set()).goals[3]!
      await press(() => app.changeSet({ action: 'reset-goal', id }))
      await vi.advanceTimersByTimeAsync(MINUTE)
      bitsFrom = paid.length
    }
    if (minute === 150) {
      const operationId = crypto.randomUUID()
      // The very next write is the fatal one. Both presses carry the same operationId, as do their
      // repeats, so 7 may be added only once.
      app.process.writesLeft = 1
      await press(() => app.changeGoal({ action: 'quick-add', total: 7, operationId }))
      await press(() => app.changeGoal({ action: 'quick-add', total: 7, operationId }))
      added += 7
    }
    if (minute === 200) {
      // Reads the feed to its end first, so no payment is still unread when it starts anew. None
      // is made in the 15 minutes after that.
      await compare()
      feed.startAnew()
      app.process.writesLeft = Number.POSITIVE_INFINITY
      await vi.advanceTimersByTimeAsync(15 * MINUTE)
    }
    if (minute === 250) {
      await compare()
      // The next stream begins when the last one is long over.
      await restart(2 * HOUR)
      await press(() => app.startStream())
      await vi.advanceTimersByTimeAsync(MINUTE)
      // Nobody pays during the restart and the minute before this, so the new stream's goal has to
      // begin at zero here.
      tonight = paid.length
    }
    // Also true in the last minute, 299, so the evening ends with a comparison.
    if (minute % 50 === 49) await compare()
  }
  app.core.quit.end()
  // Over all the runs, the files with receipts mustn't pile up.
  const journals = [...app.core.files.texts.keys()].filter((path) => path.includes('receipts'))
  expect(journals.length).toBeLessThanOrEqual(1)
})
