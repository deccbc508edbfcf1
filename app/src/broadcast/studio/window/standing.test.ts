/*
 * Checks the state and words that standing gives for a recording and for a stream that is partly
 * on air.
 */
import { expect, test } from 'vitest'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
import { readyStatus } from './ready-status.ts'
import { standing } from './standing.ts'

test('a recording says how much of it there is', () => {
  const status = readyStatus()
  status.recording.phase = 'recording'
  expect(standing(status)).toEqual(['good', 'Recording · 00:00'])
  // Microseconds: 74,900,000 are 74.9 seconds, and the clock rounds down to 01:14.
  status.recording.progress = { out_time_us: '74900000' }
  expect(standing(status)).toEqual(['good', 'Recording · 01:14'])
})

test('the time on air counts from the first output, also while that connects again', () => {
  const outputs = [
    { phase: 'starting', live: false, reconnect: {} },
    { phase: 'live', live: true, liveStartedAt: Date.now() },
  ] as unknown as BroadcastLiveOutputState[]
  const { live } = readyStatus()
  // The stream began 65 seconds ago and its live output only now, so 01:05 proves that liveSince
  // is counted.
  const status = readyStatus({ live: { ...live, phase: 'live', live: true, liveSince: Date.now() - 65_000, outputs } })
  expect(standing(status)).toEqual(['waiting', 'Live on 1 of 2 outputs · 01:05'])
})
