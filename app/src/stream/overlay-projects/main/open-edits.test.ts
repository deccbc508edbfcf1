/*
 * Drives `saveOpenEdits` with a fake core, a notice about open edits and listeners for a leaving
 * creator. While edits are open, quitting or leaving asks the window to save and waits; the notice
 * that nothing is open any more, or the time limit, ends the wait.
 */
import { expect, test, vi } from 'vitest'
import type { CreatorChange } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { overlayProjectsBridge } from '../bridge.ts'
import { saveOpenEdits } from './open-edits.ts'

const { overlayEditsOpen, onSaveOverlayEdits } = overlayProjectsBridge
const leaving = new Listeners<CreatorChange>()

test('the app ends once open changes are saved, or could not be for a while', async () => {
  const core = await createFakeCore()
  saveOpenEdits(core, { leaving })
  core.notify(overlayEditsOpen, true)
  expect([core.quit.request(), core.valuesOf(onSaveOverlayEdits).length]).toEqual(['wait', 1])
  // Asking to save isn't enough: until the window answers, the second request must wait as well.
  await Promise.resolve()
  expect(core.quit.request()).toBe('wait')
  core.notify(overlayEditsOpen, false)
  await vi.waitFor(() => expect(core.quit.request()).toBe('quit'), { interval: 1 })

  vi.useFakeTimers()
  // This window never reports its edits as saved, so only the limit of 3000 ms, reached on fake
  // timers, lets the app quit.
  const stuck = await createFakeCore()
  saveOpenEdits(stuck, { leaving })
  stuck.notify(overlayEditsOpen, true)
  expect(stuck.quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(3000)
  expect(stuck.quit.request()).toBe('quit')
})

test('nothing open keeps nobody waiting', async () => {
  const core = await createFakeCore()
  saveOpenEdits(core, { leaving })
  core.notify(overlayEditsOpen, false)
  expect(core.quit.request()).toBe('quit')
})

test('a creator leaves once their open changes are saved', async () => {
  const core = await createFakeCore()
  const account = { leaving: new Listeners<CreatorChange>() }
  saveOpenEdits(core, account)
  core.notify(overlayEditsOpen, true)
  let left = false
  const leaves = account.leaving.tell({ from: 'ann', to: 'ben' }).then(() => {
    left = true
  })
  // The push shows that the leaving listener has begun to wait, so the notice below is what
  // releases it.
  await vi.waitFor(() => expect(core.valuesOf(onSaveOverlayEdits)).toHaveLength(1), { interval: 1 })
  expect(left).toBe(false)
  core.notify(overlayEditsOpen, false)
  await leaves
})
