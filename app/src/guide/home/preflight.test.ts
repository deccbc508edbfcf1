/*
 * Checks the pre-stream list and its summary together, by feeding snapshots through both
 * functions. A table varies the platforms on top of a baseline that lacks nothing else, and a last
 * test follows the alert source, which is optional and so never shows in the count.
 */
import { expect, test } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../base/core/status.ts'
import { preflightChecks, preflightSummary } from './preflight.ts'

/**
 * Meets every required check except the one for a usable platform. That is why the row without
 * platforms counts exactly one missing check.
 */
const ready: BridgeStatus = { ...quietStatus(), paired: true, serverOnline: true, desktopVoiceName: 'natural:af_heart' }

test.each<[string, Partial<BridgeStatus>, string]>([
  ['nothing', {}, '1 required check needs attention.'],
  [
    'YouTube, whose chat opens with the stream',
    {
      connectedPlatforms: ['youtube'],
      platformHealth: { youtube: { liveDetection: 'ready', chat: 'ready_when_live' } },
    },
    'Your essential Tavrin setup is ready.',
  ],
  [
    'Kick, which asks for a new sign-in',
    { connectedPlatforms: ['kick'], platformHealth: { kick: { liveDetection: 'ready', chat: 'reconnect_needed' } } },
    '1 required check needs attention.',
  ],
  [
    'TikTok, which this computer reads itself',
    { directTikTok: { ...ready.directTikTok, handle: 'nina' } },
    'Your essential Tavrin setup is ready.',
  ],
])('the check before a stream on %s', (_, status, summary) => {
  expect(preflightSummary(preflightChecks({ ...ready, ...status }, { done: () => false }))).toContain(summary)
})

test('a source that was added in the setup is there, whatever the service knows of it', () => {
  // Takes the alert check by its place at the end of the list, so a check added after it would
  // break this test.
  const alerts = (added: boolean) =>
    preflightChecks(ready, { done: (deed) => added && deed === 'alertSourceAdded' }).at(-1)
  expect([alerts(false)?.ready, alerts(true)?.ready]).toEqual([false, true])
})
