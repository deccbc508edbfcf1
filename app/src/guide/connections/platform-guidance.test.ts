/*
 * Checks the order in which platformCapability weighs its reasons and the outcome it gives for
 * each. Every case starts from one input in which everything works and changes only the fields it
 * is about, so a different answer comes from that change. The first test runs over each supported
 * platform; the second is a table of changes with the state and outcome they must give.
 */
import { expect, test } from 'vitest'
import { supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { type PlatformCapabilityInput, platformCapability } from './platform-guidance.ts'

/**
 * The two TikTok fields hold working values too, so swapping the platform alone is enough for
 * TikTok chat to come out ready.
 */
const works: PlatformCapabilityInput = {
  platform: 'twitch',
  feature: 'chat',
  configured: true,
  paired: true,
  online: true,
  permission: 'ready',
  tiktokSource: 'direct',
  bridgeConnected: true,
}

test.each(supportedSourcePlatforms)('reads chat on %s, but not without the service or the pairing', (platform) => {
  expect(platformCapability({ ...works, platform })).toMatchObject({ ready: true, setup: false })
  const blocked = { ready: false, setup: false }
  expect(platformCapability({ ...works, platform, online: false })).toMatchObject({
    state: 'Status unavailable',
    ...blocked,
  })
  // With both missing, the pairing must be named first, which fixes the order of the two checks.
  expect(platformCapability({ ...works, platform, online: false, paired: false })).toMatchObject({
    state: 'Connect this computer',
    ...blocked,
  })
})

// “neither” means blocked in a way the platform's controls can't lift: ready and setup are both
// false. The row that combines server_setup_missing with reconnect_needed shows that the service's
// gap outranks the authorization.
test.each<[Partial<PlatformCapabilityInput>, string, 'ready' | 'setup' | 'neither']>([
  [{}, 'Reading permission ready', 'ready'],
  [{ feature: 'replies' }, 'Permission ready', 'ready'],
  [{ platform: 'rumble', feature: 'replies' }, 'Receiving only', 'neither'],
  [{ platform: 'rumble', feature: 'timeoutBan' }, 'Receiving only', 'neither'],
  [{ platform: 'tiktok', configured: false, permission: undefined }, 'Direct TikTok observing', 'ready'],
  [{ platform: 'tiktok', tiktokSource: 'other' }, 'Direct TikTok stopped', 'setup'],
  [{ platform: 'tiktok', feature: 'replies' }, 'Receiving only', 'neither'],
  [{ platform: 'tiktok', feature: 'deleteMessages' }, 'Not available in QIV', 'neither'],
  [{ configured: false }, 'Not connected', 'setup'],
  [{ permission: 'server_setup_missing', authorization: 'reconnect_needed' }, 'Service setup needed', 'neither'],
  [{ authorization: 'reconnect_needed' }, 'Authorization needs attention', 'setup'],
  [{ permission: 'ready_when_live' }, 'Waiting for a live stream', 'neither'],
  [{ permission: 'authorization_missing' }, 'Permission needed', 'setup'],
  [{ permission: 'not_configured' }, 'Not ready', 'setup'],
  [{ permission: 'read_only' }, 'Read-only connection', 'setup'],
  [{ permission: 'limited' }, 'Not confirmed', 'neither'],
  [{ permission: undefined }, 'Not confirmed', 'neither'],
])('%j gives "%s"', (change, state, outcome) => {
  // The help text isn't compared, so its wording can change without touching the table.
  expect(platformCapability({ ...works, ...change })).toMatchObject({
    state,
    ready: outcome === 'ready',
    setup: outcome === 'setup',
  })
})
