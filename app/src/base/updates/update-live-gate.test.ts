/*
 * Checks how a report of a live stream is weighed against what the platforms said, with one fixed
 * clock for all cases. The helper sends its readings through mergeLiveObservations first, so they
 * are parsed before they are judged. The other tests cover the stored memory and the sentences
 * built from the states.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../core/platforms.ts'
import {
  type LiveGateMemory,
  liveGateExplanation,
  mergeLiveObservations,
  parseLiveGateMemory,
  updateLiveGate,
} from './update-live-gate.ts'

const minute = 60_000
const now = Date.parse('2026-12-31T20:00:00.000Z')
const at = (minutes: number) => new Date(now + minutes * minute).toISOString()

/**
 * A reading counts as taken right now unless it brings its own checkedAt, since the spread comes
 * last.
 */
function gate(platform: PlatformId, readings: object[], memory: LiveGateMemory = {}) {
  const seen = readings.map((reading) => ({ platform, checkedAt: at(0), ...reading }))
  return updateLiveGate({ reported: [platform], observations: mergeLiveObservations([], seen), memory, now })
}

// The number is for how many minutes the platform has been reported live. 30 unconfirmed minutes
// still fall within the hold, 31 don't. Readings 2 minutes ahead or 4 minutes old aren't fresh, so
// their "offline" ends nothing.
test.each<[string, PlatformId, object[], number, string]>([
  ['a platform that says so', 'youtube', [{ status: 'live' }], 180, 'live'],
  ['an ended stream', 'twitch', [{ status: 'offline' }], 0, 'ended'],
  ['a broadcast that may be about to begin', 'youtube', [{ status: 'offline' }], 0, 'uncertain'],
  ['a broadcast that surely ended', 'youtube', [{ status: 'offline', endedAt: at(-5) }], 0, 'ended'],
  ['a platform that doesn’t answer', 'kick', [{ status: 'error' }], 30, 'uncertain'],
  ['one that hasn’t answered for long', 'kick', [{ status: 'error' }], 31, 'stale'],
  ['a reading from the future', 'kick', [{ status: 'offline', checkedAt: at(2) }], 0, 'uncertain'],
  ['an old reading', 'kick', [{ status: 'offline', checkedAt: at(-4) }], 0, 'uncertain'],
  ['TikTok, which nobody can ask', 'tiktok', [], 600, 'unobserved'],
])('%s', (_, platform, readings, reportedFor, state) => {
  const { states, blocking } = gate(platform, readings, { [platform]: { reportedSince: now - reportedFor * minute } })
  expect(states[platform]).toBe(state)
  expect(blocking.length > 0).toBe(!['ended', 'stale'].includes(state))
})

test('a confirmation holds for half an hour more, and a clock that was set back ends nothing early', () => {
  // The hold counts from the later moment: 10 minutes since the last confirmation, not 90 since
  // the first report.
  const before = { reportedSince: now - 90 * minute, lastLiveAt: now - 10 * minute }
  expect(gate('kick', [], { kick: before }).states.kick).toBe('uncertain')
  // A start that lies in the future is dropped, and the count begins anew at now.
  expect(gate('kick', [], { kick: { reportedSince: now + 90 * minute } }).memory.kick).toEqual({ reportedSince: now })
})

test('remembers reports for one creator alone', () => {
  // Only kick survives: "other" is no known platform, and twitch has no whole number as
  // reportedSince.
  const stored = {
    creatorId: 'ada',
    platforms: { kick: { reportedSince: 5 }, other: { reportedSince: 5 }, twitch: {} },
  }
  expect(parseLiveGateMemory(stored, 'ada')).toEqual({ kick: { reportedSince: 5 } })
  expect(parseLiveGateMemory(stored, 'ben')).toEqual({})
})

test('names the platforms in a sentence', () => {
  const explain = (states: Parameters<typeof liveGateExplanation>[0]['states'], blocking: PlatformId[] = ['kick']) =>
    liveGateExplanation({ states, blocking })
  // Names follow the order of the states' keys. An unobserved platform is worded like a live one,
  // and an ended one is left out.
  expect(explain({ twitch: 'live', kick: 'unobserved', youtube: 'live', rumble: 'ended' }).status).toBe(
    'Update waits while Twitch, Kick and YouTube reports you live. Choose Install to update now.',
  )
  expect(explain({ youtube: 'stale' }, [])).toMatchObject({
    status: '',
    warning: expect.stringContaining('could not confirm it recently'),
  })
  expect(explain({})).toEqual({ status: '', warning: '' })
})
