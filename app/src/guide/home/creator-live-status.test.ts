/*
 * Checks the order in which the live status is decided; the last row shows that an unreachable
 * server outweighs a platform reported as live.
 */
import { expect, test } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../base/core/status.ts'
import { creatorLiveStatus } from './creator-live-status.ts'

const connected: BridgeStatus = { ...quietStatus(), paired: true, serverOnline: true, connectedPlatforms: ['twitch'] }
/**
 * Without this `ready`, an empty list of live platforms proves nothing and stays “Not confirmed”.
 */
const detecting: BridgeStatus = { ...connected, platformHealth: { twitch: { liveDetection: 'ready' } } }

test.each<[string, BridgeStatus]>([
  ['Not confirmed', connected],
  ['No live stream detected', detecting],
  ['Live on 1', { ...detecting, livePlatforms: ['twitch'] }],
  ['Status unavailable', { ...detecting, livePlatforms: ['twitch'], serverOnline: false }],
])('"%s"', (words, status) => {
  expect(creatorLiveStatus(status)).toBe(words)
})
