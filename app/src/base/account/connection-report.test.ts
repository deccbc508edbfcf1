/*
 * Checks that the support report says enough to help and nothing that identifies anybody. One test
 * feeds a snapshot in which private text sits in fields of many kinds and searches the whole
 * report for traces of it. Others build a status on top of quietStatus, pick one platform's line
 * out of the report and compare its wording. The last table goes straight to
 * connectionFailureReason, without a report around it.
 */
import { expect, test } from 'vitest'
import { supportedSourcePlatforms } from '../core/platforms.ts'
import { type BridgeStatus, quietStatus } from '../core/status.ts'
import { connectionFailureReason, connectionReport, diagnosticPlatforms } from './connection-report.ts'

/**
 * The overrides replace whole top-level fields of the quiet status, nothing deeper. A platform
 * without a line gives an empty string, so the expectation fails on the text instead of on
 * undefined.
 */
function lineOf(platform: string, status: Partial<BridgeStatus>): string {
  const lines = connectionReport({ ...quietStatus(), ...status }).split('\n')
  return lines.find((line) => line.startsWith(`${platform}: `)) ?? ''
}

test('covers every platform', () => {
  // Both sides are sorted because the report keeps an order of its own; only a missing, surplus or
  // repeated platform fails here.
  expect(diagnosticPlatforms.toSorted()).toEqual(supportedSourcePlatforms.toSorted())
})

test('lets nothing private out, whatever the snapshot holds', () => {
  const secret = 'qivd_secret https://example.org/?key=1'
  const reader = {
    state: 'unavailable',
    detail: secret,
    lastMessageAt: secret,
    diagnostics: { successfulPolls: secret, failedPolls: Number.NaN, lastFailureAt: secret, lastFailureReason: secret },
  }
  // The heartbeat starts with a valid time, so it is refused only because the pattern must match
  // the value to its end. The reader is "unavailable" so that its detail is really read and
  // reduced to a word.
  const hostile = {
    installedVersion: secret,
    installedReleaseChannel: secret,
    lastHeartbeatAt: `2026-10-29T16:00:00.000Z ${secret}`,
    accountDisplayName: secret,
    connectedPlatforms: [secret],
    readerHealth: { kick: reader },
    platformHealth: { kick: { authorization: secret, chat: secret, liveDetection: secret } },
    directTikTok: { connected: secret, chatObservations: secret, handle: secret },
  } as unknown as BridgeStatus
  const report = connectionReport(hostile)
  expect(report).not.toMatch(/qivd|secret|example/)
  expect(report).toContain('QIV version: unknown\nInstalled channel: unknown\n')
  expect(report).toContain('last heartbeat: not recorded')
  expect(report).toContain('connected=no; observed chat rows=0; gift notice updates=0;')
  expect(report).toContain(
    'kick: linked=no; reader active=no; state=unavailable; last chat=not recorded; authorization=unknown',
  )
})

test('tells how a reader has fared, with its last failure kept after it recovered', () => {
  // The detail speaks of an ended chat, but a waiting reader isn't failing, hence "failure
  // reason=none". The two failed polls still keep "service_unavailable" at the end of the line.
  const line = lineOf('kick', {
    connectedPlatforms: ['kick'],
    activePlatforms: ['kick'],
    readerHealth: {
      kick: {
        state: 'waiting',
        detail: 'Kick chat has ended.',
        lastMessageAt: '',
        diagnostics: {
          successfulPolls: 4,
          failedPolls: 2,
          consecutiveFailures: 0,
          recoveries: 1,
          lastSuccessAt: '2026-10-29T16:00:00.000Z',
          lastFailureAt: '2026-10-29T15:59:00.000Z',
          lastFailureReason: 'service_unavailable',
        },
      },
    },
  })
  expect(line).toBe(
    'kick: linked=yes; reader active=yes; state=waiting; last chat=not recorded; authorization=unknown; chat=unknown; live detection=unknown; failure reason=none; successful polls=4; failed polls=2; consecutive failures=0; recoveries=1; last successful poll=2026-10-29T16:00:00.000Z; last failed poll=2026-10-29T15:59:00.000Z; last poll failure=service_unavailable',
  )
})

test('copies the service’s readings and says when there are no polls to tell of', () => {
  const line = lineOf('youtube', { platformHealth: { youtube: { chat: 'ready_when_live', liveDetection: 'ready' } } })
  expect(line).toContain('authorization=unknown; chat=ready_when_live; live detection=ready; failure reason=none')
  // The end anchor proves that this one field stands in for the seven poll fields.
  expect(line).toMatch(/; poll diagnostics=not recorded$/)
})

test.each([
  ['QIV Tavrin could not complete that request. Please try again.', 'service_request_failed'],
  ['YouTube chat is active on another reader.', 'another_reader'],
  ['YouTube service quota is exhausted. Checking again in an hour.', 'quota_wait'],
  ['Too many requests.', 'rate_limit_wait'],
  ['YouTube authorization was revoked. Reconnect YouTube.', 'access_attention'],
  ['Reconnect Twitch in the Connection Center.', 'access_attention'],
  ['YouTube live chat has ended.', 'stream_unavailable'],
  ['https://example.org', 'unknown'],
  [undefined, 'unknown'],
])('reduces "%s" to %s', (detail, reason) => {
  expect(connectionFailureReason(detail)).toBe(reason)
})
