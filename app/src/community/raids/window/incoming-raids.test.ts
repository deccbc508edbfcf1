/*
 * Checks the raid settings card against a bridge whose first load fails and whose second succeeds.
 * Both loads run on one IncomingRaids, so the test also shows that a failure does not block the
 * next attempt.
 */
import { expect, test, vi } from 'vitest'
import type { RaidSettingsAnswer } from '../bridge.ts'
import { IncomingRaids } from './incoming-raids.ts'

test('settings that could not be loaded say so and can’t be saved, until they come', async () => {
  const answer = { incomingRaidShoutoutsEnabled: true, incomingRaidMinimumViewers: 5, incomingRaidTemplate: 'Hi!' }
  const raidSettings = vi.fn(async () => answer as RaidSettingsAnswer)
  // Applies to the first call only; later calls fall back to the answer above.
  raidSettings.mockRejectedValueOnce(new TypeError('fetch failed'))
  const raids = new IncomingRaids({
    bridge: { raidSettings },
    creator: () => 'ann',
    connected: () => true,
    unseen: () => '',
  })
  const { root } = raids
  const save = [...root.querySelectorAll('button')].find(({ textContent }) => textContent === 'Save raid settings')!
  await raids.load()
  expect([root.textContent?.includes('could not load'), save.disabled]).toEqual([true, true])
  await raids.load()
  expect([root.textContent?.includes('could not load'), save.disabled]).toEqual([false, false])
})
