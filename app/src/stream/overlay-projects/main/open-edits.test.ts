import { expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { overlayProjectsBridge } from '../bridge.ts'
import { saveOpenEdits } from './open-edits.ts'

const { overlayEditsOpen, onSaveOverlayEdits } = overlayProjectsBridge

test('the app ends once open changes are saved, or could not be for a while', async () => {
  const core = await createFakeCore()
  saveOpenEdits(core)
  core.notify(overlayEditsOpen, true)
  expect([core.quit.request(), core.valuesOf(onSaveOverlayEdits).length]).toEqual(['wait', 1])
  await Promise.resolve()
  expect(core.quit.request()).toBe('wait')
  core.notify(overlayEditsOpen, false)
  await vi.waitFor(() => expect(core.quit.request()).toBe('quit'), { interval: 1 })

  vi.useFakeTimers()
  const stuck = await createFakeCore()
  saveOpenEdits(stuck)
  stuck.notify(overlayEditsOpen, true)
  expect(stuck.quit.request()).toBe('wait')
  await vi.advanceTimersByTimeAsync(3000)
  expect(stuck.quit.request()).toBe('quit')
})

test('nothing open keeps nobody waiting', async () => {
  const core = await createFakeCore()
  saveOpenEdits(core)
  core.notify(overlayEditsOpen, false)
  expect(core.quit.request()).toBe('quit')
})
