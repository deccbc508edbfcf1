import { expect, test, vi } from 'vitest'
import { Editing } from './editing.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'

vi.useFakeTimers()
const settled = () => vi.advanceTimersByTimeAsync(0)

/** The projects of "ann" beside a main process that keeps one configuration for each creator. */
async function opened() {
  const saved: Record<string, OverlayStudioConfig> = {}
  const savedOf = (creator: string) => saved[creator] ?? normalizeOverlayStudioConfig({})
  const store = {
    overlayStudioConfig: vi.fn(async (creator: string) => savedOf(creator)),
    saveOverlayStudio: vi.fn(async (edit: Partial<OverlayStudioConfig>, creator: string) => {
      saved[creator] = normalizeOverlayStudioConfig({ ...savedOf(creator), ...edit })
      return saved[creator]
    }),
  }
  const editing = new Editing(store)
  editing.creatorChanged('ann')
  await settled()
  return { editing, store, savedOf }
}

test('saves a run of changes once, 900 ms after the last', async () => {
  const { editing, store, savedOf } = await opened()
  expect(editing.words).toBe('✓ Project loaded. Changes save automatically.')
  for (const name of ['a', 'ab', 'abc']) {
    editing.change(() => ({ creatorLabel: name }))
    await vi.advanceTimersByTimeAsync(800)
  }
  expect([editing.words, store.saveOverlayStudio.mock.calls.length]).toEqual([
    'Unsaved changes · saving automatically…',
    0,
  ])
  await vi.advanceTimersByTimeAsync(100)
  expect(editing.words).toMatch(/^✓ Saved locally at \d+:\d\d\. The browser source is updated\.$/)
  expect(store.saveOverlayStudio).toHaveBeenCalledTimes(1)
  expect(savedOf('ann').scenes[0]?.formatLayouts.landscape.creatorLabel).toBe('abc')
})

test('undoes a drag as one step', async () => {
  const { editing } = await opened()
  const before = editing.config
  const drag = {}
  for (const goalCurrent of [1, 2, 3]) editing.change(() => ({ goalCurrent }), 'Moved', drag)
  editing.undo()
  expect([editing.config, editing.canUndo]).toEqual([before, false])
  editing.redo()
  expect(editing.layout.goalCurrent).toBe(3)
})
