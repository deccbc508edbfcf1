/*
 * Checks the limits of the timeline: how many events it keeps, in what order it takes them, and
 * which values the copying functions let through.
 */
import { expect, test } from 'vitest'
import { BroadcastDiagnosticTimeline, safeBroadcastEvent, safeBroadcastEvents } from './diagnostic-timeline.ts'

const ended = { kind: 'terminal', atMs: 0, stage: 'media', phase: 'failed' } as const

test('keeps the last steps of an attempt, and the first that ended it', () => {
  const timeline = new BroadcastDiagnosticTimeline()
  timeline.observe(ended)
  // With the terminal event this makes 300 events, so the last 64 run from 236 to 299.
  for (let atMs = 1; atMs < 300; atMs += 1) timeline.observe({ kind: 'progress', atMs })
  // Earlier than the latest event at 299, so it is ignored.
  timeline.observe({ kind: 'progress', atMs: 100 })
  const { events, firstTerminal, eventsTruncated } = timeline.snapshot
  expect(events.map(({ atMs }) => atMs)).toEqual(Array.from({ length: 64 }, (_, index) => 236 + index))
  // The terminal event has long been pushed out of the list, yet it is still reported by itself.
  expect([firstTerminal, eventsTruncated]).toEqual([ended, true])
})

test('copies nothing but its own words', () => {
  expect(safeBroadcastEvent({ ...ended, key: 'live_123' })).toEqual(ended)
  // One millisecond past the hour and a fraction are both refused.
  for (const change of [{ kind: 'key' }, { stage: 'key' }, { phase: 'key' }, { atMs: 3_600_001 }, { atMs: 0.5 }]) {
    expect(safeBroadcastEvent({ ...ended, ...change })).toBeNull()
  }
  // The times run 5, then 0; equal times would pass.
  expect(() => safeBroadcastEvents([{ ...ended, atMs: 5 }, ended])).toThrow('Invalid event sequence.')
  expect(() => safeBroadcastEvents(Array.from({ length: 65 }, () => ended))).toThrow('Invalid event bound.')
})
