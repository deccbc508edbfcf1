/*
 * Runs the bridge request against a fake service that fails for Rumble and answers for Kick, with
 * TikTok's reading handed in directly.
 */
import { expect, test } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { liveViewersBridge } from '../bridge.ts'
import { startLiveViewers } from './index.ts'

test('one silent answer takes no other platform’s viewers away, and another creator gets none', async () => {
  const checkedAt = new Date().toISOString()
  const core = await createFakeCore({
    saved: { creatorId: 'ada' },
    async service(path) {
      if (path === 'rumble/insights') throw new Error('No answer.')
      return { observations: [{ platform: 'kick', status: 'live', viewers: 3, checkedAt, streamKey: 'secret' }] }
    },
  })
  startLiveViewers(core, {
    viewersNow: () => ({
      platform: 'tiktok',
      source: 'direct-tiktok',
      status: 'live',
      checkedAt,
      displayText: '1.2K',
    }),
  })
  const { readings, refresh } = await core.ask(liveViewersBridge.liveViewers, 'ada')
  expect(refresh).toEqual({ observations: true, rumble: false })
  // One entry for each platform in the fixed order: Kick is second and TikTok fourth. Rumble, the
  // last, has neither insights nor an observed row, so it is unavailable.
  expect(readings.map(({ viewers, displayText, status }) => viewers ?? displayText ?? status)).toEqual([
    'unavailable',
    3,
    'unavailable',
    '1.2K',
    'unavailable',
  ])
  // normalizeReading copies only the fields it knows, so a stray streamKey from the service never
  // reaches the window.
  expect(JSON.stringify(readings)).not.toContain('secret')
  await expect(core.ask(liveViewersBridge.liveViewers, 'ben')).rejects.toThrow('Connect to the selected creator first.')
})
