/*
 * Starts the gift module on a fake core and a fake LIVE, then speaks to it as the page would:
 * through notices of gifts, receipts, and word of starting or reading. The answers are read where
 * the module hands them out, namely the gate for alerts of the service, the pushes to the window,
 * the listeners for thanks and counting, and the saved alerts. Part of the module's work goes on
 * after a tell has resolved, so some tests poll for the result. The list of newest gifts is also
 * tested alone, without the module.
 */
import { expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import { createFakeTikTokLive } from '../../../chat/tiktok/fake-tiktok-live.ts'
import { EventAdditions } from '../../alerts/main/event-additions.ts'
import { LocalAlertStore } from '../../alerts/main/local-alert-store.ts'
import { ShownGifts } from '../shown-gifts.ts'
import { startTikTokGifts } from './index.ts'

async function start() {
  const core = await createFakeCore({ saved: { creatorId: 'creator-1' } })
  const live = createFakeTikTokLive()
  const onStream = new EventAdditions()
  const modules = { isSwitchedOff: () => false, list: [] }
  const store = new LocalAlertStore(core)
  const gifts = startTikTokGifts(core, { live, modules, alerts: { provideTikTok() {}, onStream, store } })
  return { core, live, onStream, store, gifts }
}

test('while a LIVE is read here, the service’s word of it doesn’t play as well', async () => {
  vi.useFakeTimers()
  try {
    const { live, onStream } = await start()
    const rose = { id: 7, platform: 'TikTok', eventType: 'Gift' }
    // The fake LIVE counts as connected from the start, so the gate answers false before any
    // reading was told. The platform is compared in lower case, which is why "TikTok" matches.
    expect(onStream.allows(rose)).toBe(false)
    for (const other of [
      { ...rose, id: 'test-1' },
      { ...rose, platform: 'Twitch' },
    ]) {
      // Undefined leaves the decision to others. An id that is a string fails the check for a
      // number, and Twitch fails the one for the platform.
      expect(onStream.allows(other)).toBeUndefined()
    }
    live.now = { ...live.now, connected: false }
    // This sets the moment from which the pause of 60 seconds runs. After 10 seconds the gate
    // still holds, after 70 it no longer does. The clock of performance.now() has to be the fake
    // one for this.
    void live.reading.tell(false)
    vi.advanceTimersByTime(10_000)
    expect(onStream.allows(rose)).toBe(false)
    vi.advanceTimersByTime(60_000)
    expect(onStream.allows(rose)).toBeUndefined()
  } finally {
    vi.useRealTimers()
  }
})

test('the window gets the newest gifts of a LIVE each time, though its page tells of each only once', async () => {
  const { core, live } = await start()
  const told = () => core.valuesOf(tiktokGiftsBridge.onDirectTikTokGifts).at(-1)?.notices
  const tell = async (giftName: string, displayedQuantity = 1) => {
    const observedAt = new Date(Date.now() - giftName.length).toISOString()
    const gift = { giftName, displayedQuantity, observedAt, imageUrl: '' }
    await live.notices.tell({ giftNotices: [gift], subscriptionNotices: [], followNotices: [] })
    // The push to the window waits for the list of gifts and nobody awaits it, so it can come
    // after the tell has resolved.
    await vi.waitFor(() => expect(told()?.find((notice) => notice.giftName === giftName)).toMatchObject(gift))
  }
  await tell('Rose')
  await tell('Universe')
  expect(told()!.map(({ giftName }) => giftName)).toEqual(['Rose', 'Universe'])
  // A new LIVE begins with an empty list, or Rose and Universe would still stand before Heart.
  await live.started.tell('creator-1')
  await tell('Heart')
  expect(told()!.map(({ giftName }) => giftName)).toEqual(['Heart'])
})

test('everybody is thanked who gives something in the same moment', async () => {
  const { live, gifts } = await start()
  const thanked: unknown[] = []
  gifts.shown.add((notices) => thanked.push(...notices.map(({ senderDisplayName }) => senderDisplayName)))
  // More than the 20 that the window is shown, since thanks must not be cut to that number.
  const names = Array.from({ length: 35 }, (_, number) => `Viewer ${number}`)
  const gift = { giftName: 'Galaxy', displayedQuantity: 1, observedAt: new Date().toISOString(), imageUrl: '' }
  const giftNotices = names.map((senderDisplayName) => ({ ...gift, senderDisplayName }))
  await live.notices.tell({ giftNotices, subscriptionNotices: [], followNotices: [] })
  expect(thanked).toEqual(names)
})

test('a streak that newer gifts have pushed out doesn’t come back as the newest', () => {
  const shown = new ShownGifts()
  const gift = (number: number, displayedQuantity = 1) => {
    return { giftName: `Gift ${number}`, displayedQuantity, observedAt: '2026-10-01T20:00:00.000Z', imageUrl: '' }
  }
  const flood = Array.from({ length: 30 }, (_, number) => gift(number))
  const newest = shown.join(flood)
  expect(newest).toEqual(flood.slice(-20))
  // Gifts 10 to 29 are shown. Gift 3 is still known, and setting a key that a Map already holds
  // keeps its place, so it stays fourth and outside the last 20.
  expect(shown.join([gift(3, 50)])).toEqual(newest)
})

test('the end of a streak counts also when the page reloads just then', async () => {
  const { live, gifts } = await start()
  const counted: unknown[] = []
  gifts.completed.add((gift) => counted.push(gift))
  live.now = { ...live.now, connected: false }
  const receipt = { id: '1:2:5655:g3', giftName: 'Rose', quantity: 12, createdAt: 1000, observedAt: 2000 }
  // The second telling has the same id, whose hash is already known, so it is dropped.
  for (let times = 0; times < 2; times++) await live.receipts.tell(receipt)
  const key = expect.stringMatching(/^[\da-f]{64}$/)
  // Neither the id nor the gift's name is passed on, only the hash of the id as key.
  expect(counted).toEqual([
    { creatorId: 'creator-1', receipt: { key, quantity: 12, createdAt: 1000, observedAt: 2000 } },
  ])
})

test('an alert that was saved by a gift’s name gets its id with the first such gift', async () => {
  const { live, store } = await start()
  const alert = { platform: 'tiktok', eventType: 'gift', volume: 1, durationSeconds: 6 }
  // The first rule differs from the gift's name in case and spaces and takes over both name and
  // id. The second keeps the id it has, and the third belongs to another platform.
  const rules = [
    { ...alert, id: 'a', detail: ' heart  me' },
    { ...alert, id: 'b', detail: 'Heart Me', giftId: '7' },
    { ...alert, id: 'c', detail: 'Heart Me', platform: 'kick' },
  ]
  await store.change((config) => ({ ...config, rules }))
  const now = Date.now()
  const receipt = { id: '1:2:5655:m3', giftName: 'Heart Me', quantity: 1, createdAt: now, observedAt: now }
  await live.receipts.tell(receipt)
  const saved = async () => (await store.loadLocalAlertConfig()).rules.map(({ detail, giftId }) => [detail, giftId])
  // The id is the third part of the receipt's id. Saving isn't awaited by the receipt, hence the
  // poll.
  await expect.poll(saved).toEqual([
    ['Heart Me', '5655'],
    ['Heart Me', '7'],
    ['Heart Me', undefined],
  ])
})
