/*
 * Plays answers of the alert feed into createPointDropSpeech under a fake clock, and looks at what
 * is enqueued and whether canSpeak still allows it. Each call of speech() makes a new instance;
 * handing it an earlier storage imitates a restart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../base/core/fake-page-storage.ts'
import { createPointDropSpeech } from './point-drop-speech.ts'

/**
 * The window has 60,000 ms left by the service's own clock, which is unrelated to the page's fake
 * time.
 */
const drop = { command: '!drop', entryCost: 1500, serverNow: 5_000_000, closesAt: 5_060_000 }

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

function speech(storage = memoryStorage()) {
  const connected = { creatorId: 'ada' }
  const enqueue = vi.fn()
  // Reads `connected` at each call, so a test can switch creators halfway.
  const eligible = (creatorId: string) => creatorId === connected.creatorId
  return { ...createPointDropSpeech({ storage, eligible, enqueue }), storage, enqueue, connected }
}

test('a window is announced once, also after a restart', () => {
  const first = speech()
  first.receive('ada', drop)
  // The same closesAt with a later serverNow renews the lease but is no new window.
  first.receive('ada', { ...drop, serverNow: drop.serverNow + 1000 })
  expect(first.enqueue.mock.calls).toEqual([
    [
      'Pegfall is open! Type exclamation mark drop in chat to enter. 1,500 points per entry.',
      { creatorId: 'ada', window: drop.closesAt },
    ],
  ])
  // The new instance remembers nothing itself; the window written to storage is what keeps it
  // quiet.
  const restarted = speech(first.storage)
  restarted.receive('ada', drop)
  expect(restarted.enqueue).not.toHaveBeenCalled()
  // A later closesAt makes this a new window, and one remaining millisecond is enough to announce
  // it.
  restarted.receive('ada', { command: '!crew', entryCost: 0, serverNow: 6_000_000, closesAt: 6_000_001 })
  expect(restarted.enqueue.mock.calls[0]?.[0]).toMatch(/exclamation mark crew .* Free entry\. One entry per viewer\.$/)
})

test('an invitation is spoken only while the feed vouches for it', () => {
  const { receive, canSpeak, connected, invalidate } = speech()
  const announcement = { creatorId: 'ada', window: drop.closesAt }
  receive('ada', drop)
  vi.advanceTimersByTime(5999)
  expect(canSpeak(announcement)).toBe(true)
  // An answer with the same serverNow doesn't renew the lease, so it ends 6000 ms after the first
  // one.
  receive('ada', drop)
  vi.advanceTimersByTime(1)
  expect(canSpeak(announcement)).toBe(false)
  receive('ada', { ...drop, serverNow: drop.serverNow + 6000 })
  expect(canSpeak(announcement)).toBe(true)
  connected.creatorId = 'ben'
  expect(canSpeak(announcement)).toBe(false)
  connected.creatorId = 'ada'
  invalidate()
  expect(canSpeak(announcement)).toBe(false)
})

// Each row breaks one rule. The second leaves 10 - 10 = 0 ms once the answer's age is taken off,
// and “!a” lacks the second character that a command needs.
test.each([
  ['a late answer', drop, 5001],
  ['a closed window', { ...drop, closesAt: drop.serverNow + 10 }, 10],
  ['an endless window', { ...drop, closesAt: drop.serverNow + 300_001 }, 0],
  ['a high cost', { ...drop, entryCost: 1_000_001 }, 0],
  ['a short command', { ...drop, command: '!a' }, 0],
  ['no window', undefined, 0],
])('%s invites nobody', (_, value, age) => {
  const { receive, enqueue } = speech()
  receive('ada', value, age)
  expect(enqueue).not.toHaveBeenCalled()
})

test('what can’t be written down isn’t said', () => {
  const { receive, enqueue, storage } = speech()
  // A refused write ends takeFirst before anything is enqueued.
  storage.full = true
  receive('ada', drop)
  expect(enqueue).not.toHaveBeenCalled()
})
