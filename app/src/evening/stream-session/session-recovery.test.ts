/*
 * Checks the sentences shown when a window returns to a running session: first the states that
 * stop all chat, then readers in mixed states, then the advice for a single reader.
 */
import { expect, test } from 'vitest'
import type { ChatReaderState } from '../../base/core/status.ts'
import { type RecoveryStatus, readerRecoveryGuidance, sessionRecoverySummary } from './session-recovery.ts'

const quiet: RecoveryStatus = { paired: true, serverOnline: true, connectedPlatforms: [], readerHealth: {} }

// The last row is both unpaired and offline and expects the pairing sentence, which fixes the
// order of the checks. The row without changes falls through to the missing platforms.
test.each<[string, Partial<RecoveryStatus>]>([
  ['No platforms connected. Open Connection Center to set up chat.', {}],
  [
    'QIV is unreachable. Check your internet connection; chat will retry automatically.',
    { serverOnline: false, connectedPlatforms: ['twitch'] },
  ],
  ['Connect this computer in Connection Center to resume chat.', { paired: false, serverOnline: false }],
])('a session that nobody can go on with: "%s"', (sentence, change) => {
  expect(sessionRecoverySummary({ ...quiet, ...change }, false)).toBe(
    `The session recap is being prepared. ${sentence}`,
  )
})

test('names each chat with what it waits for, unless that is the stream', () => {
  const health = (state: ChatReaderState) => ({ state, detail: '', lastMessageAt: '' })
  const readerHealth = {
    twitch: health('receiving'),
    kick: health('reconnecting'),
    rumble: health('unavailable'),
    youtube: { ...health('unavailable'), reason: 'stream_unavailable' as const },
  }
  expect(
    sessionRecoverySummary(
      { ...quiet, connectedPlatforms: ['twitch', 'kick', 'rumble', 'youtube'], readerHealth },
      true,
    ),
  ).toBe(
    'Your current recap is preserved. Chat connected: Twitch. Check incoming messages to confirm delivery. Reconnecting automatically: Kick. Needs attention: rumble. Review Audience & Chat for reader status and Connection Center for setup.',
  )
})

test('what a reader says of itself comes before the next step', () => {
  expect(readerRecoveryGuidance('unavailable', 'Waiting for a live broadcast.')).toMatch(
    /^Waiting for a live broadcast\. Review this reader/,
  )
  expect(readerRecoveryGuidance('off')).toBe('Start this reader in Audience & Chat when ready.')
})
