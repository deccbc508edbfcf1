/*
 * Plays random evenings against the gift module and compares what it counted, alerted and learned
 * with a plain model kept alongside. Each step moves the clock, lets gifts come, grow and leave
 * the page, tells notices and receipts, and lets two browser sources read alerts. The model is
 * updated in the same steps, so their order is part of the test. All chance comes from the seed,
 * and a failure names the evening to play again.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { EventAdditions } from '../../alerts/main/event-additions.ts'
import type { TikTokAlerts } from '../../alerts/main/tiktok-alerts.ts'
import { dice } from '../../core/fake-dice.ts'
import { createFakeCore } from '../../core/main/fake-core.ts'
import { tiktokGiftsBridge } from '../../tiktok/bridge.ts'
import { createFakeTikTokLive } from '../../tiktok/fake-tiktok-live.ts'
import { startTikTokGifts } from './index.ts'

const EVENINGS = 1000
/**
 * A step takes 100 to 2999 milliseconds, so an evening stays just under two minutes.
 */
const STEPS = 40

afterEach(() => void vi.useRealTimers())

const viewers = ['Ada', 'Bo', 'Cy']
/** Nobody knows what a heart is worth. */
const kinds = [
  { name: 'Rose', giftId: '5655', coins: 1 },
  { name: 'Lion', giftId: '7', coins: 29_999 },
  { name: 'Heart', giftId: '8' },
]

interface Sent {
  id: string
  viewer: string
  kind: (typeof kinds)[number]
  quantity: number
  /**
   * What the page displays so far; it climbs from 1 to the quantity.
   */
  shown: number
  /** When this loading of the page first showed it. */
  seenAt?: number
  /**
   * Renewed at every step while the streak is unfinished, so only finished gifts grow old enough
   * to leave the page.
   */
  quietSince: number
}

/** One evening on a page that is read late, reloaded in the middle of streaks and hands its receipts over twice. */
async function evening(seed: number) {
  const roll = dice(seed)
  const chance = (share: number) => roll() < share
  const pick = <Value>(values: readonly Value[]) => values[Math.floor(roll() * values.length)]!
  let now = Date.parse('2026-10-01T20:00:00Z')

  const core = await createFakeCore({ saved: { creatorId: 'creator-1' } })
  const live = createFakeTikTokLive()
  const alertsSwitch = { on: true }
  // Catches the reader of alerts that the module hands over while it starts.
  const onStream = Promise.withResolvers<TikTokAlerts>()
  const gifts = startTikTokGifts(core, {
    live,
    modules: { isSwitchedOff: () => !alertsSwitch.on, list: [] },
    alerts: { provideTikTok: onStream.resolve, onStream: new EventAdditions(() => {}) },
  })
  const { notices } = await onStream.promise
  const counted = { gifts: 0, coins: 0, unknown: 0 }
  gifts.completed.add(({ receipt: { quantity, coins } }) => {
    counted.gifts += quantity
    counted.coins += coins ?? 0
    counted.unknown += coins ? 0 : 1
  })

  // What there is to know of the evening, kept as plainly as can be.
  const expected = { gifts: 0, coins: 0, unknown: 0 }
  const expectedAlerts: string[] = []
  const lastAlert = new Map<string, number>()
  const valued = new Set<string>()

  let page: Sent[] = []
  /** Some readers tell of every row each time, others of those that changed. */
  const wholePage = chance(0.5)
  let toldAt = 0
  const gone = new Map<string, number>()
  const receipts: { gift: Sent; given: boolean }[] = []
  const sources = [0, 1].map(() => ({ cursor: 0, alerts: [] as string[], readAt: now }))

  for (let step = 0; step < STEPS; step++) {
    now += 100 + Math.floor(roll() * 2900)
    vi.setSystemTime(now)
    if (chance(0.05)) alertsSwitch.on = !alertsSwitch.on
    // Only when everything on the page has been told of, and no gift comes in the same step. A
    // reload thus shows nothing new, and the model expects no alert from it.
    const reloaded = chance(0.08) && page.every(({ seenAt }) => seenAt)
    if (reloaded) {
      live.now = { ...live.now, generation: live.now.generation + 1 }
      // The page takes old gifts for just seen, so their notices carry a new time and still must
      // not play again.
      for (const gift of page) gift.seenAt &&= now
    }

    for (const gift of page.filter(({ quantity, shown }) => shown < quantity)) {
      // Grows by 0 to 3 and stops at the full quantity, at which point the receipt is ready.
      gift.shown = Math.min(gift.quantity, gift.shown + Math.floor(roll() * 4))
      gift.quietSince = now
      if (gift.shown === gift.quantity) receipts.push({ gift, given: false })
    }
    const [viewer, kind] = [pick(viewers), pick(kinds)]
    // A viewer has no two unfinished streaks of the same gift. Once such a gift has left the page,
    // its like may come again only after a minute.
    const busy = page.some((gift) => gift.viewer === viewer && gift.kind === kind && gift.shown < gift.quantity)
    const left = now - (gone.get(viewer + kind.name) ?? 0)
    if (chance(0.5) && !reloaded && !busy && page.length < 18 && left > 60_000) {
      const quantity = chance(0.5) ? 1 : 2 + Math.floor(roll() * 20)
      const gift = { id: `1:2:${kind.giftId}:g${step}`, viewer, kind, quantity, shown: 1, quietSince: now }
      page.push(gift)
      // A single gift is complete at once and never passes through the growing above.
      if (quantity === 1) receipts.push({ gift, given: false })
    }
    for (const { viewer, kind } of page.filter(({ quietSince }) => now - quietSince > 45_000)) {
      gone.set(viewer + kind.name, now)
    }
    page = page.filter(({ quietSince }) => now - quietSince <= 45_000)

    if (reloaded || chance(0.8)) {
      for (const gift of page.filter(({ seenAt }) => !seenAt)) {
        gift.seenAt = now
        const { name } = gift.kind
        // Seen while alerts are off or within 5 seconds of the last one of its name, a gift is
        // never made up for. A skipped gift doesn't move that time: with Rose at 0, 4 and 6
        // seconds, the first and the last play.
        if (!alertsSwitch.on || now - (lastAlert.get(name) ?? 0) < 5000) continue
        lastAlert.set(name, now)
        expectedAlerts.push(`${name} ${new Date(now).toISOString()}`)
      }
      // Readers of the second kind tell only what came or was still growing since the last
      // telling, except after a reload.
      const told = reloaded || wholePage ? page : page.filter(({ quietSince }) => quietSince > toldAt)
      toldAt = now
      const giftNotices = told.map(({ viewer, kind, shown, seenAt }) => ({
        giftName: kind.name,
        senderDisplayName: viewer,
        displayedQuantity: shown,
        imageUrl: '',
        observedAt: new Date(seenAt!).toISOString(),
      }))
      const news = { giftNotices, subscriptionNotices: [], followNotices: [] }
      // The same news twice in a row must change nothing, so the model isn't touched here.
      for (let times = chance(0.3) ? 2 : 1; times > 0; times--) void live.notices.tell(news)
    }
    // A receipt can come long after its gift and, once given, again at any later step. Only its
    // first time enters the model.
    for (const receipt of receipts.filter(({ given }) => chance(given ? 0.1 : 0.4))) {
      const { id, quantity, kind } = receipt.gift
      // The value of the whole streak: 3 Lions make 89,997. For Heart it stays undefined.
      const coins = kind.coins && kind.coins * quantity
      if (!receipt.given) {
        expected.gifts += quantity
        expected.coins += coins ?? 0
        expected.unknown += coins ? 0 : 1
        if (coins) valued.add(kind.name)
      }
      receipt.given = true
      void live.receipts.tell({ id, giftName: kind.name, quantity, coins, createdAt: now, observedAt: now })
    }
    for (const source of sources) {
      // Skips at random, but never once 25 seconds have passed since the last reading.
      if (chance(0.5) && now - source.readAt < 25_000) continue
      const { events, cursor } = notices('creator-1', source.cursor)
      source.alerts.push(...events.map(({ giftName, createdAt }) => `${giftName} ${createdAt}`))
      Object.assign(source, { cursor, readAt: now })
    }
  }
  // A last reading for alerts that came after a source's latest one.
  for (const source of sources) {
    const { events } = notices('creator-1', source.cursor)
    source.alerts.push(...events.map(({ giftName, createdAt }) => `${giftName} ${createdAt}`))
  }
  // The tells above weren't awaited. This lets their pending work finish before the catalog is
  // asked, and it runs for real because only Date is faked.
  await new Promise((done) => setImmediate(done))
  const choices = await core.ask(tiktokGiftsBridge.tiktokGiftCatalog)
  // The catalog must arrive at the price of one piece, though receipts give the sum of a streak.
  const values = choices
    .filter(({ receiptCoins }) => receiptCoins)
    .map(({ name, receiptCoins }) => [name, receiptCoins])
  return {
    happened: { counted, alerts: sources.map(({ alerts }) => alerts), values: Object.fromEntries(values) },
    expected: {
      counted: expected,
      alerts: [expectedAlerts, expectedAlerts],
      values: Object.fromEntries(kinds.filter(({ name }) => valued.has(name)).map(({ name, coins }) => [name, coins])),
    },
  }
}

test('through thousands of evenings every gift counts once, and plays once on every browser source', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  let alerts = 0
  for (let seed = 0; seed < EVENINGS; seed++) {
    const { happened, expected } = await evening(seed)
    expect(happened, `evening ${seed}`).toEqual(expected)
    alerts += expected.alerts[0]!.length
  }
  // Guards against evenings so quiet that the comparison would prove nothing.
  expect(alerts).toBeGreaterThan(EVENINGS)
}, 60_000)
