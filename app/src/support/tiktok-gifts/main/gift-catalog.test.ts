/*
 * Checks `DirectGiftCatalog` against a fake core and a fake TikTok connection. The tests change
 * `live` between calls to stand for another channel, a bad answer or a lost connection, then look
 * at the choices or the number of file writes.
 */
import { expect, test } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { createFakeTikTokLive } from '../../../chat/tiktok/fake-tiktok-live.ts'
import { DirectGiftCatalog } from './gift-catalog.ts'

/**
 * `ids` leaves out choices without an id, such as the starter names, so an empty result means that
 * no gift of this channel has one.
 */
async function catalog() {
  const core = await createFakeCore({ saved: { creatorId: 'creator-1' } })
  const live = createFakeTikTokLive()
  live.gifts = [{ giftId: '5655', name: 'Rose', catalogCoins: 1 }]
  const gifts = new DirectGiftCatalog(core, live)
  return { core, live, gifts, ids: async () => (await gifts.choices()).flatMap(({ giftId }) => giftId || []) }
}

test('each channel has its own gifts, however its name is typed', async () => {
  const { core, live, gifts, ids } = await catalog()
  await gifts.refresh()
  expect(await ids()).toEqual(['5655'])
  live.now = { ...live.now, handle: 'other' }
  expect(await ids()).toEqual([])
  live.now = { ...live.now, handle: 'ADA.live' }
  expect(await ids()).toEqual(['5655'])
  // The file is named by a hash of creator and channel, so the handle appears in no path.
  expect([...core.files.texts.keys()].filter((path) => /ada/i.test(path.replace('/data', '')))).toEqual([])
})

// After the first refresh the list is fresh for 12 hours, so `force` is needed to reach TikTok
// again. Without a connection it fails before that check, and needs no `force`.
test('a failed refresh says why and leaves the gifts as they are', async () => {
  const { live, gifts, ids } = await catalog()
  await gifts.refresh()
  live.gifts = [{ giftId: 'rose' }]
  await expect(gifts.refresh({ force: true })).rejects.toThrow('TikTok’s gift list couldn’t be read.')
  live.giftList = async () => ({ ok: false, code: 'timeout in <div>' })
  await expect(gifts.refresh({ force: true })).rejects.toThrow('TikTok didn’t confirm its gift list.')
  // The connection changes while the list is on its way, so even a good answer is refused.
  live.giftList = async () => {
    live.now = { ...live.now, generation: 2 }
    return { ok: true, gifts: [{ giftId: '7', name: 'Lion' }] }
  }
  await expect(gifts.refresh({ force: true })).rejects.toThrow('Reopen the gift list.')
  live.now = { ...live.now, connected: false }
  await expect(gifts.refresh()).rejects.toThrow('The gift list isn’t ready.')
  expect(await ids()).toEqual(['5655'])
})

test('a gift that is sent all evening is noted once a minute', async () => {
  const { core, gifts } = await catalog()
  const now = Date.now()
  const before = core.files.writes
  for (let second = 0; second < 120; second++) {
    const at = now + second * 1000
    const observedAt = new Date(at).toISOString()
    await gifts.learn([{ giftName: 'Rose', displayedQuantity: 1, imageUrl: '', observedAt }], at)
    const receipt = { id: `1:2:5655:m${second}`, quantity: 2, coins: 10, createdAt: at, observedAt: at }
    await gifts.learnReceipt(receipt, at)
  }
  // Rose is noted at seconds 0 and 60, which makes two writes. The first receipt adds a value of
  // 10 / 2 = 5 coins, and the other 119 say the same, so they write nothing.
  expect(core.files.writes - before).toBe(3)
  expect((await gifts.choices())[0]).toMatchObject({ giftId: '', name: 'Rose', eventCount: 2 })
})
