/*
 * Runs the check on whole snapshots and compares the headline with the findings in the support
 * report. The base status is in order, and each row breaks one thing.
 */
import { expect, test } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../base/core/status.ts'
import { checkHeadline, checkItems, supportReport } from './connection-check.ts'

/**
 * YouTube's `ready_when_live` isn't ready but rests until the stream, so it still counts as in
 * order.
 */
const online: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  accountDisplayName: 'Neon Nina',
  connectedPlatforms: ['twitch', 'youtube'],
  platformHealth: { twitch: { chat: 'ready' }, youtube: { chat: 'ready_when_live' } },
}

// The two last rows must yield exactly one bad item: an outage leaves the platforms waiting, and
// an unpaired computer leaves the service untested and the platforms out.
test.each<[string, Partial<BridgeStatus>, string]>([
  ['Everything is in order.', {}, 'platforms=good'],
  ['Not everything is ready yet.', { connectedPlatforms: ['kick'] }, 'platforms=waiting'],
  ['One thing needs you.', { platformHealth: { twitch: { chat: 'reconnect_needed' } } }, 'platforms=bad'],
  ['One thing needs you.', { serverOnline: false }, 'service=bad'],
  ['One thing needs you.', { paired: false }, 'computer=bad'],
])('%s with %j', (headline, change, finding) => {
  const status = { ...online, ...change }
  const items = checkItems({ status })
  expect(checkHeadline(items)).toBe(headline)
  expect(supportReport(status, items)).toContain(finding)
})

test('what the service wrote is shown, and never reported', () => {
  const items = checkItems({ status: online, remote: { error: 'Nina’s channel is under review.' } })
  expect(items.find(({ id }) => id === 'service')).toMatchObject({
    outcome: 'waiting',
    sentence: 'Nina’s channel is under review.',
  })
  // The creator's name is in the status as well as in the service's answer, so both ways into the
  // report are covered.
  expect(supportReport(online, items)).not.toMatch(/Nina/)
})
