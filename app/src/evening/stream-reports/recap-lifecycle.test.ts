/*
 * Plays short series of platform readings through the observer and checks whether the stream
 * counts as ended after the last one. The states that one call returns go into the next, as the
 * decision depends on earlier readings. A separate test covers how stored states are read back.
 */
import { expect, test } from 'vitest'
import type { StreamStatus } from '../stream-session/platform-streams.ts'
import { observeRecapPlatforms, parseRecapPlatformStates } from './recap-lifecycle.ts'

const START = Date.parse('2026-10-18T12:00:00.000Z')
const at = (seconds: number) => new Date(START + seconds * 1000).toISOString()
type Reading = [seconds: number, status: StreamStatus, fields?: object]

/** Each reading arrives when it was taken, or at the time that it names. */
function follow(readings: Reading[], later?: number) {
  // Each call overwrites the answer, so a case judges the last one alone.
  let states: unknown
  let ended = false
  for (const [seconds, status, fields] of readings) {
    // The fields come last and can replace the platform or the reading's own time, while the
    // arrival time stays as listed.
    const row = { platform: 'twitch', status, checkedAt: at(seconds), ...fields }
    ;({ states, ended } = observeRecapPlatforms(states, [row], START + seconds * 1000))
  }
  // An empty list of readings asks again at a later time without any news.
  return later === undefined ? ended : observeRecapPlatforms(states, [], START + later * 1000).ended
}

// Thirty seconds between two offline readings end a stream that was live. In the repeated reading,
// arrival moves from 10 to 50 but the reading's time stays at 10, so no offline time is proven.
// The error case spans 35 seconds and still must not end.
test.each<[string, boolean, Reading[], number?]>([
  [
    'never live',
    false,
    [
      [0, 'offline'],
      [40, 'offline'],
    ],
  ],
  [
    'offline for 30 seconds',
    true,
    [
      [0, 'live'],
      [10, 'offline'],
      [40, 'offline'],
    ],
  ],
  [
    'the same reading again',
    false,
    [
      [0, 'live'],
      [10, 'offline'],
      [50, 'offline', { checkedAt: at(10) }],
    ],
  ],
  [
    'an error in between',
    false,
    [
      [0, 'live'],
      [10, 'offline'],
      [30, 'error'],
      [45, 'offline'],
    ],
  ],
  [
    'a reading held over',
    false,
    [
      [0, 'live'],
      [10, 'offline'],
      [40, 'offline', { lastKnown: true }],
    ],
  ],
  [
    'no news for long',
    false,
    [
      [0, 'live'],
      [10, 'offline'],
      [40, 'offline'],
    ],
    200,
  ],
  [
    'a gap between two offline readings',
    false,
    [
      [0, 'live'],
      [10, 'offline'],
      [140, 'offline'],
    ],
  ],
  [
    'the end of an older broadcast',
    false,
    [
      [0, 'live', { streamId: 'b' }],
      [10, 'offline', { streamId: 'a' }],
      [50, 'offline', { streamId: 'a' }],
    ],
  ],
  [
    'another platform still live',
    false,
    [
      [0, 'live'],
      [0, 'live', { platform: 'kick' }],
      [10, 'offline'],
      [60, 'offline'],
    ],
  ],
  [
    'readings from the future',
    false,
    [
      [0, 'live'],
      [10, 'offline'],
      [12, 'offline', { checkedAt: at(60) }],
    ],
  ],
])('%s: ended %s', (_, ended, readings, later) => {
  expect(follow(readings, later)).toBe(ended)
})

test('reads stored states as far as they are sound', () => {
  const state = { status: 'live', checkedAt: at(0), wasLive: true }
  // An overlong stream id costs just that field, and the platform stays. An odd status, a missing
  // wasLive or an unknown platform drops the whole entry.
  const stored = {
    twitch: { ...state, streamId: 'x'.repeat(201) },
    kick: { ...state, status: 'odd' },
    youtube: { ...state, wasLive: undefined },
    else: state,
  }
  expect(parseRecapPlatformStates(stored)).toEqual({ twitch: state })
})
