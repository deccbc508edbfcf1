/*
 * Steps StreamEnd through fake minutes, with a fake core answering for the service and plain
 * objects standing in for account, chat and TikTok reader. Each test changes what the platforms
 * report between calls of isOver and checks which call turns true. Here that takes two offline
 * answers in a row from the last live platform.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { StreamEnd } from './stream-end.ts'

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-10-18T20:00:00.000Z') }))
afterEach(() => vi.useRealTimers())

test('what a report has asked about the stream is not asked again, until the report falls silent', async () => {
  const rows = (status: string) => [{ platform: 'twitch', status, checkedAt: new Date().toISOString() }]
  const asked = vi.fn(() => ({ observations: rows('offline') }))
  const core = await createFakeCore({ saved: { creatorId: 'ada' }, service: asked })
  const streamEnd = new StreamEnd(core, {
    account: { checkedIn: new Listeners(), livePlatforms: [] },
    chat: { activePlatforms: [] },
    live: { liveNow: () => 'unavailable' },
  })
  const answers: boolean[] = []
  // Each pass hands over one report, which the first isOver uses up. The second finds nothing
  // told, and 61 seconds less the 30 of grace make 31, under the minute, so it returns false
  // without asking.
  for (const status of ['live', 'offline', 'offline']) {
    streamEnd.tell(rows(status))
    answers.push(await streamEnd.isOver('run'))
    await vi.advanceTimersByTimeAsync(61_000)
    await streamEnd.isOver('run')
  }
  expect(answers).toEqual([false, false, true])
  expect(asked).not.toHaveBeenCalled()
  // That makes 91 seconds since the last report, or 61 without the grace, so the minute is over
  // and the service is asked.
  await vi.advanceTimersByTimeAsync(30_000)
  await streamEnd.isOver('run')
  expect(asked).toHaveBeenCalledTimes(1)
})

test.each<[PlatformId[], string]>([
  [['tiktok'], 'tiktok'],
  [['twitch', 'tiktok'], 'tiktok'],
  [['twitch', 'tiktok'], 'twitch'],
])('the end of a LIVE on TikTok is told by this computer’s own reader: %j, %s last', async (platforms, last) => {
  const now: Record<string, 'live' | 'offline'> = { twitch: 'live', tiktok: 'live' }
  // What the service repeats of TikTok says nothing.
  const rows = () =>
    ['twitch', 'tiktok'].map((platform) => ({
      platform,
      status: platform === 'twitch' && platforms.includes('twitch') ? now.twitch : 'unavailable',
      checkedAt: new Date().toISOString(),
    }))
  const core = await createFakeCore({ saved: { creatorId: 'ada' }, service: () => ({ observations: rows() }) })
  const chat = { activePlatforms: platforms }
  const streamEnd = new StreamEnd(core, {
    account: { checkedIn: new Listeners(), livePlatforms: [] },
    chat,
    live: { liveNow: () => now.tiktok! },
  })
  const minute = async () => {
    // Longer than the 60 seconds between questions, or isOver would return false without looking
    // at the platforms.
    await vi.advanceTimersByTimeAsync(61_000)
    return streamEnd.isOver('run')
  }
  expect(await minute()).toBe(false)
  for (const platform of platforms) if (platform !== last) now[platform] = 'offline'
  // Two rounds would be enough for an end, but the platform that is still live holds it back.
  expect([await minute(), await minute()]).toEqual([false, false])
  now[last] = 'offline'
  expect([await minute(), await minute()]).toEqual([false, true])
})

test('a stream on other platforms ends without TikTok once nobody reads that any more', async () => {
  let status = 'live'
  const answer = () => ({ observations: [{ platform: 'twitch', status, checkedAt: new Date().toISOString() }] })
  const core = await createFakeCore({ saved: { creatorId: 'ada' }, service: answer })
  const chat: { activePlatforms: PlatformId[] } = { activePlatforms: ['twitch', 'tiktok'] }
  const streamEnd = new StreamEnd(core, {
    account: { checkedIn: new Listeners(), livePlatforms: [] },
    chat,
    live: { liveNow: () => (chat.activePlatforms.includes('tiktok') ? 'live' : 'unavailable') },
  })
  const answers: boolean[] = []
  for (const reads of [true, false, false]) {
    if (!reads) {
      // StreamEnd holds this same object and reads the list anew at each call. TikTok never
      // reports offline here, so the end rests on Twitch alone.
      chat.activePlatforms = ['twitch']
      status = 'offline'
    }
    answers.push(await streamEnd.isOver('run'))
    await vi.advanceTimersByTimeAsync(61_000)
  }
  expect(answers).toEqual([false, false, true])
})
