/*
 * Tests the gate on a fake clock. It has to move both performance.now and setTimeout, since the
 * gate measures a row's age with one and waits for quiet with the other. Each test opens its own
 * gate, whose fresh helper admits a chat row and answers whether it was new, while counts collects
 * what onCaughtUp reports.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DirectTikTokChatRow } from '../tiktok/observations.ts'
import { caughtUpNotice, DirectTikTokChatGate } from './chat-gate.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Sixteen lowercase hex digits, so 255 becomes 00000000000000ff.
 */
const key = (number: number) => number.toString(16).padStart(16, '0')
const row = (more: Partial<DirectTikTokChatRow> = {}): Partial<DirectTikTokChatRow> => ({
  identity: 'public-handle',
  authorHandle: 'Ada',
  message: 'hello',
  ...more,
})

function open() {
  const counts: number[] = []
  const gate = new DirectTikTokChatGate({ onCaughtUp: (count) => counts.push(count) })
  const fresh = (more?: Partial<DirectTikTokChatRow>, creator = 'ada') => gate.admit(creator, 'chat', row(more)).fresh
  return { gate, counts, fresh }
}

test('a row is let through once, however often the page shows it', () => {
  const { gate, fresh } = open()
  expect(fresh({ rowKey: key(1) })).toBe(true)
  expect(fresh({ rowKey: key(1) })).toBe(false)
  expect(fresh({ rowKey: key(1), catchUp: true })).toBe(false)
  // Another creator's evening, and the next start of the reader, begin anew.
  expect(fresh({ rowKey: key(1) }, 'ben')).toBe(true)
  gate.reset()
  expect(fresh({ rowKey: key(1) }, 'ben')).toBe(true)
})

test('without a key, only a row that is shown again is known by its words', () => {
  const { fresh } = open()
  expect([fresh(), fresh()]).toEqual([true, true])
  vi.advanceTimersByTime(119_000)
  expect(fresh({ catchUp: true, authorHandle: 'ADA' })).toBe(false)
  expect(fresh({ catchUp: true, message: 'another' })).toBe(true)
  // Now 240 seconds after the first hello, beyond the gate's 120: the row refused at 119 seconds
  // didn't renew the time.
  vi.advanceTimersByTime(121_000)
  expect(fresh({ catchUp: true })).toBe(true)
  // A key of another form is none.
  expect([fresh({ rowKey: 'ABCDEF0123456789' }), fresh({ rowKey: 'ABCDEF0123456789' })]).toEqual([true, true])
})

test('the creator hears once how many rows were caught up, after the last of them', () => {
  const { gate, counts, fresh } = open()
  for (let number = 0; number < 42; number += 1) fresh({ rowKey: key(number), catchUp: true })
  // A known key is dropped before it is counted, so the total stays 42.
  fresh({ rowKey: key(0), catchUp: true })
  vi.advanceTimersByTime(2999)
  // A live row neither counts nor restarts the three seconds of quiet, so the notice still comes
  // one millisecond later.
  fresh({ rowKey: key(99) })
  expect(counts).toEqual([])
  vi.advanceTimersByTime(1)
  fresh({ rowKey: key(100), catchUp: true })
  gate.reset()
  vi.advanceTimersByTime(10_000)
  expect(counts.map(caughtUpNotice)).toEqual([
    'Caught up 42 TikTok messages. They were added to chat without being read aloud.',
  ])
})

test('it holds a bounded number of rows', () => {
  const { gate, fresh } = open()
  // Each row leaves two entries, its key and its words, so 9000 rows offer 18000 and the oldest
  // make way.
  for (let number = 0; number < 9000; number += 1) fresh({ rowKey: key(number), message: `line ${number}` })
  expect(gate.size).toBe(5000)
})
