/*
 * Feeds shoutout cards to ShoutoutSpeech under a fake clock and collects the sentences that
 * combinedShoutout makes of each finished group. Time moves only when a test advances it, so the
 * two-second collection can be tried to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import { combinedShoutout, ShoutoutSpeech } from './shoutout-speech.ts'

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

/**
 * Cards need ids of their own, because a second card with a known id is ignored.
 */
let id = 0
function card(platform: 'Twitch' | 'Kick', handle: string): AlertEvent {
  id += 1
  const host = platform === 'Twitch' ? 'www.twitch.tv' : 'kick.com'
  return {
    id,
    platform,
    title: `Go and see ${handle}!`,
    message: `${platform} link in chat.`,
    channelUrl: `https://${host}/${handle}`,
    createdAt: new Date().toISOString(),
  }
}

function speech() {
  const said: string[] = []
  return { shoutouts: new ShoutoutSpeech((events) => said.push(combinedShoutout(events))), said }
}

test('the cards of one creator are said once, with both platforms', () => {
  const { shoutouts, said } = speech()
  const first = card('Twitch', 'Nova')
  shoutouts.add(first)
  // One millisecond before Nova's group closes, so the Kick card still joins it despite the
  // different letter case.
  vi.advanceTimersByTime(1999)
  shoutouts.add(card('Kick', 'NOVA'))
  shoutouts.add(first)
  shoutouts.add(card('Kick', 'ada'))
  // Nova's group closed at 2000 ms, and ada's, opened at 1999, closes at 3999.
  vi.advanceTimersByTime(2000)
  // The group is gone by now, but the id is still remembered, so no second call follows.
  shoutouts.add(first)
  vi.advanceTimersByTime(2000)
  expect(said).toEqual([
    'Go and see Nova! Find their Twitch and Kick channel links in chat.',
    'Go and see ada! Kick link in chat.',
  ])
})

// The first two lie one millisecond beyond the limits; “soon” parses to NaN, which fits no limit.
test.each([
  ['old news', new Date(1_000_000 - 60_001).toISOString()],
  ['news of the future', new Date(1_000_000 + 30_001).toISOString()],
  ['news of no time', 'soon'],
])('%s isn’t said', (_, createdAt) => {
  const { shoutouts, said } = speech()
  shoutouts.add({ ...card('Twitch', 'ada'), createdAt })
  vi.advanceTimersByTime(5000)
  expect(said).toEqual([])
})

test('what was called off isn’t said', () => {
  const { shoutouts, said } = speech()
  shoutouts.add(card('Twitch', 'ada'))
  shoutouts.clear()
  vi.advanceTimersByTime(5000)
  expect(said).toEqual([])
})
