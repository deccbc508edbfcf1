/*
 * Drives restorePoint requests through a fake studio, built anew for each test, and checks which
 * points survive, what a read gives back and what is refused. A request names just the fields that
 * matter, since the fake fills in the others: without an action it reads, and without a projectId
 * it means 'live'. Several tests reach beneath the requests into core.files.texts, where the
 * points lie under the config's path with 'config' replaced by 'restore-points'.
 */
import { beforeEach, expect, test } from 'vitest'
import { songLayer } from '../fake-layers.ts'
import { withLayoutFields } from '../project-layout.ts'
import { overlayWidgetIds } from '../widget-placement.ts'
import { createFakeStudio, type FakeStudio } from './fake-studio.ts'

let fake: FakeStudio
beforeEach(async () => {
  fake = await createFakeStudio()
})

const labelled = async (creatorLabel: string) =>
  fake.save(withLayoutFields(await fake.config(), 'live', 'landscape', { creatorLabel }))

test('brings a project back as it was, with the media that still exist', async () => {
  const { choose, remove, restorePoint } = fake
  const [gone, kept] = [(await choose('gone.png'))!, (await choose('kept.png'))!]
  await labelled('before')
  const clip = (assetId: string) => ({ ...songLayer, id: `media-${assetId}`, assetId, library: 'studio' })
  const mediaLayers = [clip(gone.id), clip(kept.id)]
  await fake.save(withLayoutFields(await fake.config(), 'live', 'landscape', { mediaLayers }))
  expect(await restorePoint({ action: 'read' })).toBeUndefined()
  const { createdAt } = (await restorePoint({ action: 'save' }))!
  await labelled('after')
  // The starter point goes into a file of its own. In the same file it would replace the manual
  // point of 'live', and the label read below would be 'after'.
  await restorePoint({ action: 'save', kind: 'starter' })
  // Removed only after both saves, so the stored points still name this file and the read has to
  // drop it.
  await remove(gone.id)

  const point = await restorePoint({ action: 'read' })
  expect(point).toMatchObject({ createdAt, scene: { id: 'live', creatorLabel: 'before' } })
  expect(point!.scene.layers.map(({ id }) => id)).toEqual([kept.id])
  expect(point!.scene.formatLayouts.landscape.mediaLayers).toEqual([clip(kept.id)])
  expect((await restorePoint({ kind: 'starter' }))!.scene.creatorLabel).toBe('after')
  expect((await fake.config()).scenes[0]!.creatorLabel).toBe('after')
})

test('a point of an older release, which names no hidden widgets, shows its widgets also over a blank canvas', async () => {
  const { config, core, folder, restorePoint, save } = fake
  await restorePoint({ action: 'save' })
  const file = folder().config.replace('config', 'restore-points')
  // A reviver that returns undefined makes JSON.parse leave the property out at every depth, so
  // the layouts lose it too.
  const older = JSON.parse(core.files.texts.get(file)!, (name, value) =>
    name === 'hiddenWidgetIds' ? undefined : value,
  )
  core.files.texts.set(file, JSON.stringify(older))
  // Hides everything in the open project. If restoring filled gaps from the open layout, these ids
  // would turn up in the lists that are expected to be empty.
  const hiddenWidgetIds = [...overlayWidgetIds]
  await save({ hiddenWidgetIds, ...withLayoutFields(await config(), 'live', 'landscape', { hiddenWidgetIds }) })
  const { scene } = (await restorePoint({ action: 'read' }))!
  expect(Object.values(scene.formatLayouts).map((layout) => layout.hiddenWidgetIds)).toEqual([[], []])
})

test('keeps one point for each project that exists, as many as fit', async () => {
  const { config, core, folder, restorePoint, save } = fake
  const { scenes } = await config()
  const project = (id: string, size: number) => ({ ...scenes[0]!, id, credits: 'x'.repeat(size) })
  await save({ scenes: [project('a', 1_700_000), project('b', 700_000), project('c', 700_000), ...scenes] })
  // Saving 'b' twice leaves one point of it. 'a' is the oldest, so it goes first once 5,242,880
  // bytes are passed. The credits alone add up to 3,100,000, so this relies on a stored scene
  // taking more room than its credits counted once.
  for (const projectId of ['a', 'b', 'b', 'c']) await restorePoint({ action: 'save', projectId })
  const file = folder().config.replace('config', 'restore-points')
  const kept = () =>
    JSON.parse(core.files.texts.get(file)!).points.map(({ scene }: { scene: { id: string } }) => scene.id)
  expect(kept()).toEqual(['b', 'c'])
  await save({ scenes: [project('huge', 2_700_000), project('c', 0), ...scenes] })
  await expect(restorePoint({ action: 'save', projectId: 'huge' })).rejects.toThrow('too large for a restore point')
  // The refusal comes before the write, so even 'b' is still there, though its project is gone by
  // now. The next successful save drops it.
  expect(kept()).toEqual(['b', 'c'])
  await restorePoint({ action: 'save', projectId: 'live' })
  expect(kept()).toEqual(['c', 'live'])
})

test.each([
  [{ kind: 'automatic' }, 'Choose an existing overlay project.'],
  [{ action: 'forget' }, 'Choose an existing overlay project.'],
  [{ projectId: 'custom-9' }, 'This project no longer exists.'],
  [{ expectedCreatorId: 'ben' }, 'Your account changed. Open the project again.'],
])('refuses %o', async (request, sentence) => {
  await expect(fake.restorePoint(request as object)).rejects.toThrow(sentence)
})

test('a damaged file gives way to the next point', async () => {
  const { core, folder, restorePoint } = fake
  // Cut off in the middle, so it isn't JSON at all. Reading refuses that, while saving may replace
  // it.
  core.files.texts.set(folder().config.replace('config', 'restore-points'), '{ "version": 1, "poi')
  await expect(restorePoint({ action: 'read' })).rejects.toThrow('Restore points could not be read.')
  await restorePoint({ action: 'save' })
  expect(await restorePoint({ action: 'read' })).toMatchObject({ scene: { id: 'live' } })
})

// All three parse as JSON, so they don't count as damaged, and even a save must not overwrite
// them.
test.each(['{"version":2,"points":[]}', '{"version":1,"points":[{"createdAt":"some day"}]}', '[]'])(
  'leaves %s alone, which another release may have written',
  async (text) => {
    const { core, folder, restorePoint } = fake
    const file = folder().config.replace('config', 'restore-points')
    core.files.texts.set(file, text)
    await expect(restorePoint({ action: 'save' })).rejects.toThrow('Existing recovery data was left unchanged.')
    expect(core.files.texts.get(file)).toBe(text)
  },
)

test('leaves a file alone that is larger than any that is written', async () => {
  const { core, folder, restorePoint } = fake
  const file = folder().config.replace('config', 'restore-points')
  const [start, end] = ['{"version":1,"points":[{"createdAt":"2026-12-31","scene":{"id":"live","credits":"', '"}}]}']
  // The padding brings the whole to 5,242,881 characters of one byte each, one more than the
  // limit. Date and id are valid, so the size is the only reason to refuse.
  const text = `${start.padEnd(5 * 1024 * 1024 + 1 - end.length, 'x')}${end}`
  core.files.texts.set(file, text)
  for (const action of ['read', 'save'] as const)
    await expect(restorePoint({ action })).rejects.toThrow('Existing recovery data was left unchanged.')
  expect(core.files.texts.get(file)!.length).toBe(text.length)
})

test('reads and replaces what an earlier version wrote with blanks and line breaks', async () => {
  const { config, core, folder, restorePoint } = fake
  const { scenes } = await config()
  const mediaLayers = Array.from({ length: 12_000 }, (_, index) => ({ ...songLayer, id: `media-${index}` }))
  const scene = { ...scenes[0]!, creatorLabel: 'earlier', mediaLayers }
  const stored = { version: 1, points: [{ createdAt: '2026-12-31T20:00:00.000Z', scene }] }
  const text = JSON.stringify(stored, undefined, 2)
  // Makes sure that the sample fits its purpose: over the limit as indented text, under it once
  // the blanks are gone.
  expect([text.length > 5 * 1024 * 1024, JSON.stringify(stored).length < 5 * 1024 * 1024]).toEqual([true, true])
  core.files.texts.set(folder().config.replace('config', 'restore-points'), text)
  expect((await restorePoint({ action: 'read' }))!.scene.creatorLabel).toBe('earlier')
  await labelled('now')
  await restorePoint({ action: 'save' })
  expect((await restorePoint({ action: 'read' }))!.scene.creatorLabel).toBe('now')
})
