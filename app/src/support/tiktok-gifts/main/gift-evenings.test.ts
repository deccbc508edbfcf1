/*
 * Plays random evenings through the real chain, from page rows to receipts, alerts and the gift
 * catalog, and compares the outcome with a simple model kept alongside. Each step may switch
 * alerts, reload the page, count streaks up, send a gift, let the reader look and let two browser
 * sources read. The model only counts what a look has shown, so `read` and not `quantity` is the
 * measure. Only the seed decides what happens, so a failing evening can be repeated.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice } from '../../../base/core/fake-dice.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import { createFakeTikTokLive } from '../../../chat/tiktok/fake-tiktok-live.ts'
import { PageRows } from '../../../chat/tiktok-live/main/page-rows.ts'
import type { PageRow } from '../../../chat/tiktok-live/page-bridge.ts'
import { EventAdditions } from '../../alerts/main/event-additions.ts'
import { LocalAlertStore } from '../../alerts/main/local-alert-store.ts'
import type { TikTokAlerts } from '../../alerts/main/tiktok-alerts.ts'
import { startTikTokGifts } from './index.ts'

const EVENINGS = 2000
const STEPS = 40

// `setImmediate` stays real, because the end of an evening waits on it while the clock stands
// still.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

const viewers = ['Ada', 'Bo', 'Cy']
/** Nobody knows what a heart is worth. */
const kinds = [
  { name: 'Rose', giftId: '5655', coins: 1 },
  { name: 'Lion', giftId: '7', coins: 29_999 },
  { name: 'Heart', giftId: '8' },
]

interface Sent {
  number: number
  viewer: string
  kind: (typeof kinds)[number]
  at: number
  quantity: number
  /** How far the page has counted up, and how far anybody has read it. */
  shown: number
  /**
   * 0 until the first look; it decides whether a gift can still play and whether it counts.
   */
  read: number
  /** It stood on the page when that opened. */
  late: boolean
  /**
   * Whether the next look has to hand this row to the reader.
   */
  changed: boolean
  quietSince: number
}

/** What the page holds of a gift. Some pages keep no records behind their rows. */
function rowOf({ number, viewer, kind, at, quantity, shown, late }: Sent, records: boolean): PageRow {
  // `number` stays the same through all looks and reloads, and so do the ids made from it. Only
  // `quantity` and `finished` follow the count: a streak of 5 with 3 shown says "3" and "0".
  const record = {
    messageId: `${1000 + number}`,
    roomId: '1',
    userId: `${viewers.indexOf(viewer) + 1}`,
    createdAt: String(at),
    giftId: kind.giftId,
    giftName: kind.name,
    giftType: quantity > 1 ? '1' : '2',
    ...(kind.coins && { giftCoins: String(kind.coins) }),
    quantity: String(shown),
    finished: shown === quantity ? '1' : '0',
    streakId: String(number),
  }
  const row = { kind: 'gift', element: number, late, shown: { name: viewer, gift: kind.name, quantity: `x${shown}` } }
  return { ...row, ...(records && { record }) } as PageRow
}

/** One evening on a page that is read late and twice, and is reloaded in the middle of streaks. */
async function evening(seed: number) {
  // Every choice draws from this one sequence, so adding or moving a roll changes all evenings
  // after that point.
  const roll = dice(seed)
  const chance = (share: number) => roll() < share
  const pick = <Value>(values: readonly Value[]) => values[Math.floor(roll() * values.length)]!
  const records = chance(0.7)
  vi.setSystemTime('2026-10-01T20:00:00Z')

  const core = await createFakeCore({ saved: { creatorId: 'creator-1' } })
  const live = createFakeTikTokLive()
  const alertsSwitch = { on: true }
  // The gifts hand over their alerts through `provideTikTok`; the promise catches them so that the
  // test can read like a browser source.
  const onStream = Promise.withResolvers<TikTokAlerts>()
  const gifts = startTikTokGifts(core, {
    live,
    modules: { isSwitchedOff: () => !alertsSwitch.on, list: [] },
    alerts: {
      provideTikTok: onStream.resolve,
      onStream: new EventAdditions(),
      store: new LocalAlertStore(core),
    },
  })
  const { notices } = await onStream.promise
  const counted = { gifts: 0, coins: 0, unknown: 0 }
  gifts.completed.add(({ receipt: { quantity, coins } }) => {
    counted.gifts += quantity
    counted.coins += coins ?? 0
    // Counts receipts and not gifts: a streak of 5 hearts adds 5 to `gifts` but 1 here.
    counted.unknown += coins ? 0 : 1
  })
  const reader = new PageRows({
    handle: 'ada.live',
    here: (moment) => moment,
    observe({ kind, value }) {
      if (kind === 'support-notices') void live.notices.tell(value)
      if (kind === 'gift-receipt') void live.receipts.tell(value)
    },
  })

  const everything: Sent[] = []
  const expectedAlerts: string[] = []
  const lastAlert = new Map<string, number>()
  let page: Sent[] = []
  const gone = new Map<string, number>()
  // Each source has its own cursor, so one that reads often must not take alerts away from the
  // other.
  const sources = [0, 1].map(() => ({ cursor: 0, alerts: [] as string[], readAt: Date.now() }))
  const leave = (gift: Sent) => {
    gone.set(gift.viewer + gift.kind.name, Date.now())
    page = page.filter((other) => other !== gift)
  }
  const readBy = (source: (typeof sources)[number]) => {
    const { events, cursor } = notices('creator-1', source.cursor)
    source.alerts.push(...events.map(({ giftName, createdAt }) => `${giftName} ${createdAt}`))
    Object.assign(source, { cursor, readAt: Date.now() })
  }

  for (let step = 0; step < STEPS; step++) {
    vi.advanceTimersByTime(100 + Math.floor(roll() * 2900))
    const now = Date.now()
    if (chance(0.05)) alertsSwitch.on = !alertsSwitch.on
    // Waits until every gift on the page was looked at once. The model expects an alert at the
    // first look, and a reload turns all rows into late ones.
    const reloaded = chance(0.08) && page.every(({ read }) => read > 0)
    if (reloaded) {
      live.now = { ...live.now, generation: live.now.generation + 1 }
      reader.opened(true)
      // The end of some streaks is never seen.
      for (const gift of page.filter(({ shown, quantity }) => shown < quantity)) if (chance(0.3)) leave(gift)
      // After a reload the page shows all its rows again, so each is handed over once more and
      // must neither count nor play twice.
      for (const gift of page) Object.assign(gift, { late: true, changed: true })
    }
    for (const gift of page.filter(({ quantity, shown }) => shown < quantity)) {
      gift.shown = Math.min(gift.quantity, gift.shown + Math.floor(roll() * 4))
      Object.assign(gift, { quietSince: now, changed: true })
    }
    const [viewer, kind] = [pick(viewers), pick(kinds)]
    // A viewer doesn't start a second streak of a gift while the first still counts up.
    const busy = page.some((gift) => gift.viewer === viewer && gift.kind === kind && gift.shown < gift.quantity)
    // A pair that never left has 0 here, which makes the gap huge. The 60 seconds match the time
    // in which `GiftStreaks` takes a repeated gift for the old one.
    const left = now - (gone.get(viewer + kind.name) ?? 0)
    // Without TikTok's records nobody can tell it from the one before.
    if (chance(0.5) && !reloaded && !busy && (records || left > 60_000)) {
      const quantity = chance(0.5) ? 1 : 2 + Math.floor(roll() * 20)
      const fresh = { shown: 1, read: 0, late: false, changed: true, quietSince: now }
      const gift = { number: step + 1, viewer, kind, at: now, quantity, ...fresh }
      page.push(gift)
      everything.push(gift)
    }
    // Unfinished streaks had `quietSince` renewed in this step, so only finished gifts leave here.
    for (const gift of page.filter(({ quietSince, read }) => read > 0 && now - quietSince > 45_000)) leave(gift)

    if (reloaded || chance(0.8)) {
      const news = page.filter(({ changed }) => changed)
      for (const gift of news) {
        const { name } = gift.kind
        // Has to be worked out before `read` is set below. A gift first seen while alerts are off
        // is read from then on and never plays, even if they are switched on later.
        const plays = gift.read === 0 && alertsSwitch.on && now - (lastAlert.get(name) ?? 0) >= 5000
        Object.assign(gift, { read: gift.shown, changed: false })
        if (!plays) continue
        lastAlert.set(name, now)
        expectedAlerts.push(`${name} ${new Date(now).toISOString()}`)
      }
      // Sometimes the same rows are handed over twice, which must change nothing.
      for (let times = chance(0.3) ? 2 : 1; times > 0; times--) reader.take(news.map((gift) => rowOf(gift, records)))
    }
    // No source goes much longer than 25 seconds without reading, so that alerts are still there
    // when it comes.
    for (const source of sources) if (chance(0.5) || now - source.readAt > 25_000) readBy(source)
  }
  for (const source of sources) readBy(source)
  // Streaks whose end nobody saw are over after a while.
  vi.advanceTimersByTime(61_000)
  reader.end()

  // Without records there are no receipts, so nothing is expected to count, though alerts still
  // play.
  const sent = records ? everything.filter(({ read }) => read > 0) : []
  const valued = sent.filter(({ kind }) => kind.coins)
  // Receipts were passed on without waiting for them. This lets the pending work finish before the
  // catalog is asked.
  await new Promise((done) => setImmediate(done))
  const choices = await core.ask(tiktokGiftsBridge.tiktokGiftCatalog)
  const values = choices
    .filter(({ receiptCoins }) => receiptCoins)
    .map(({ name, receiptCoins }) => [name, receiptCoins])
  return {
    happened: { counted, alerts: sources.map(({ alerts }) => alerts), values: Object.fromEntries(values) },
    expected: {
      counted: {
        gifts: sent.reduce((sum, { read }) => sum + read, 0),
        coins: valued.reduce((sum, { read, kind }) => sum + read * kind.coins!, 0),
        unknown: sent.length - valued.length,
      },
      alerts: [expectedAlerts, expectedAlerts],
      values: Object.fromEntries(valued.map(({ kind }) => [kind.name, kind.coins])),
    },
  }
}

test('through thousands of evenings every gift counts once, and plays once on every browser source', async () => {
  let alerts = 0
  for (let seed = 0; seed < EVENINGS; seed++) {
    const { happened, expected } = await evening(seed)
    expect(happened, `evening ${seed}`).toEqual(expected)
    alerts += expected.alerts[0]!.length
  }
  // Guards against evenings in which nothing happens, where two empty results would agree.
  expect(alerts).toBeGreaterThan(EVENINGS)
})
