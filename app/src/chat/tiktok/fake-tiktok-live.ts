/*
 * Gives tests a TikTok connection with working listener lists and otherwise fixed answers. A test
 * tells the lists what has happened, and sets `now` or `gifts` to change what later calls answer.
 */
import { Listeners } from '../../base/core/listeners.ts'
import type { TikTokLive, TikTokScope } from './tiktok-live.ts'

/** Direct TikTok for a test, which tells the listeners what happens and changes the scope. */
export function createFakeTikTokLive(): TikTokLive & { now: TikTokScope; gifts: unknown } {
  // The methods read `now` and `gifts` from this object at each call, so replacing either takes
  // effect at once.
  const fake = {
    lines: new Listeners<never>(),
    joins: new Listeners<never>(),
    notices: new Listeners<never>(),
    earlierGifts: new Listeners<never>(),
    receipts: new Listeners<never>(),
    captures: new Listeners<never>(),
    viewers: new Listeners<never>(),
    summaries: new Listeners<never>(),
    submitted: new Listeners<never>(),
    reading: new Listeners<boolean>(),
    started: new Listeners<string>(),
    now: { creatorId: 'creator-1', handle: 'ada.live', revision: 1, generation: 1, connected: true },
    gifts: [] as unknown,
    scope: () => fake.now,
    viewersNow: () => ({ platform: 'tiktok', source: 'direct-tiktok', status: 'unavailable' }) as const,
    liveNow: () => 'unavailable' as const,
    lookForLive() {},
    giftList: async () => ({ ok: true, gifts: fake.gifts }) as const,
  }
  return fake as unknown as TikTokLive & { now: TikTokScope; gifts: unknown }
}
