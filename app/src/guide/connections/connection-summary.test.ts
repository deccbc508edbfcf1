/*
 * Checks which label and help text `connectionSummary` picks when several conditions hold at once.
 * Each row changes a platform that works in a few fields, and many rows set two troubles against
 * each other to fix which question is asked first.
 */
import { expect, test } from 'vitest'
import { type ConnectionSummaryInput, connectionSummary } from './connection-summary.ts'

const ready: ConnectionSummaryInput = {
  platform: 'twitch',
  paired: true,
  online: true,
  configured: true,
  authorization: 'ready',
  chat: 'ready',
  liveDetection: 'ready',
}
/**
 * `configured` is false on purpose: TikTok is answered before the question of linking, so it must
 * not come out as "Not connected".
 */
const direct = { platform: 'tiktok', tiktokSource: 'direct', configured: false } as const

// A reader that is `off` keeps "Connected", because permission is what counts there. A revoked
// grant wins over a waiting reader, and another computer's reading wins over a reconnecting
// reader.
test.each<[string, Partial<ConnectionSummaryInput>, string, string]>([
  ['a platform that works', {}, 'Connected', 'Chat permission is ready'],
  ['a reader that is switched off', { reader: 'off' }, 'Connected', 'Start Dazivo Dirududov'],
  ['an unpaired computer, before the outage', { paired: false, online: false }, 'Connect this computer', 'Sign in'],
  ['an outage, before missing links', { online: false, configured: false }, 'Service unavailable', 'keep your saved'],
  ['an unlinked platform', { configured: false }, 'Not connected', 'only the platforms you use'],
  ['the service’s own fault', { liveDetection: 'server_setup_missing' }, 'Needs attention', 'Contact support'],
  [
    'a revoked grant while the reader waits',
    { authorization: 'reconnect_needed', reader: 'waiting' },
    'Needs attention',
    'Authorize again only if',
  ],
  ['a missing permission', { chat: 'permissions_missing' }, 'Needs attention', 'Authorize again only if'],
  ['a reader that recovers', { reader: 'reconnecting' }, 'Status unavailable', 'before changing saved access'],
  [
    'a chat of another computer',
    { reader: 'reconnecting', elsewhere: true },
    'Read elsewhere',
    'do not need to reconnect',
  ],
  ['a reader that waits for the stream', { reader: 'waiting' }, 'Waiting for stream', 'do not need to reconnect'],
  ['chat that opens with the stream', { chat: 'ready_when_live' }, 'Waiting for stream', 'do not need to reconnect'],
  ['a reading that never came', { chat: undefined }, 'Status unavailable', 'not a reason to reconnect'],
  ['Direct TikTok while it reads', { ...direct, bridgeConnected: true }, 'Connected', 'remain unverified'],
  ['Direct TikTok while it is stopped', direct, 'Needs attention', 'Save your Direct TikTok handle'],
])('says of %s what it is', (_, change, state, help) => {
  // The spread also copies an explicit `undefined`, which is how one row removes the chat reading
  // from the base.
  const summary = connectionSummary({ ...ready, ...change })
  // `ready` is derived from the label, so no state but "Connected" may claim it. The help is
  // matched by a fragment, so its remaining words can change freely.
  expect(summary).toMatchObject({ state, help: expect.stringContaining(help), ready: state === 'Connected' })
})
