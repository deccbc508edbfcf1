/*
 * Checks that a trial changes what the canvas is given and nothing else. Each test starts from
 * `trying`, which loads an `Editing` over a store in memory, makes one ordinary change and lays a
 * design over it. The tests then look for the name of the design in what was saved or in the
 * editing itself.
 */
import { expect, test, vi } from 'vitest'
import { Editing } from '../overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { TryOn } from './try-on.ts'

vi.useFakeTimers()

const design = streamDesignForCollection('aurora')

async function trying() {
  const saved = normalizeOverlayStudioConfig({})
  const store = {
    overlayStudioConfig: async () => saved,
    saveOverlayStudio: vi.fn(async (edit: object) => normalizeOverlayStudioConfig({ ...saved, ...edit })),
  }
  const editing = new Editing(store)
  editing.creatorChanged('ann')
  // Lets the promise of the loaded projects settle, since changes need a loaded project.
  await vi.advanceTimersByTimeAsync(0)
  const tryOn = new TryOn(editing)
  // Gives the undo test something to take back, and the first test a save to wait for.
  editing.change(() => ({ creatorLabel: 'before' }))
  tryOn.start({ edit: () => ({ design }) })
  return { editing, store, tryOn }
}

test('what is tried shows on the canvas and is never saved', async () => {
  const { editing, store, tryOn } = await trying()
  expect(tryOn.config.scenes[0]?.formatLayouts.landscape.design).toEqual(design)
  await vi.advanceTimersByTimeAsync(1000)
  expect(JSON.stringify(store.saveOverlayStudio.mock.calls)).not.toContain('aurora')
  // A save that changes nothing leaves it on.
  expect(tryOn.trial).toBeDefined()
  tryOn.end()
  expect(tryOn.config).toBe(editing.config)
})

test.each<[string, (editing: Editing) => unknown]>([
  ['a change', (editing) => editing.change(() => ({ creatorLabel: 'after' }))],
  ['an undo', (editing) => editing.undo()],
  ['another project', (editing) => editing.open('brb')],
  ['the other format', (editing) => editing.open('live', 'portrait')],
  ['another creator', (editing) => editing.creatorChanged('ben')],
])('%s takes it off, and keeps nothing of it', async (_, happen) => {
  const { editing, tryOn } = await trying()
  happen(editing)
  expect(tryOn.trial).toBeUndefined()
  // A redo must not bring the trial back either, as it would had the trial entered the history.
  editing.redo()
  expect(JSON.stringify(editing.config)).not.toContain('aurora')
})
