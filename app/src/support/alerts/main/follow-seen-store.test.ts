/*
 * Checks on fake timers that repeated follows are held back, and that what was seen reaches the
 * file in one late write or at a quit.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { FollowSeenStore } from './follow-seen-store.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a wave of follows is written once, and a quit forgets none', async () => {
  const core = await createFakeCore()
  const store = new FollowSeenStore(core)
  const follow = (id: number) => ({
    id: `${id}`,
    platform: 'Twitch',
    eventType: 'Follow',
    title: `Viewer${id} followed`,
  })
  // The first follow starts the ten-second timer and the others don't restart it, so nine seconds
  // later nothing is written yet.
  for (let id = 0; id < 9; id += 1) {
    expect(await store.filter('/data/ada.json', '24h', [follow(id)])).toHaveLength(1)
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect(core.files.writes).toBe(0)
  await vi.advanceTimersByTimeAsync(1000)
  expect(core.files.writes).toBe(1)

  await store.filter('/data/ada.json', '24h', [follow(9)])
  expect(core.quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(1)
  expect(core.quit.request()).toBe('quit')
  // New ids for the same ten viewers: only the saved names can hold these back.
  const again = Array.from({ length: 10 }, (_, id) => ({ ...follow(id), id: `again ${id}` }))
  expect(await new FollowSeenStore(core).filter('/data/ada.json', '24h', again)).toEqual([])
})
