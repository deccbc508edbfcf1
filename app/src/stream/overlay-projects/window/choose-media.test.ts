/*
 * Runs `chooseMedia` against fake projects and follows one added picture through undo, save and
 * redo. The fake bridge writes the picture straight into the saved projects, as a main process
 * would, so `Editing` learns of it by loading again.
 */
import { expect, test } from 'vitest'
import { Editing } from '../editing.ts'
import { createFakeProjects } from '../fake-projects.ts'
import { shownMedia } from '../layout-items.ts'
import { addMediaToOverlayFormats } from '../overlay-formats.ts'
import { layerOf, type OverlayStudioAsset } from '../overlay-studio-asset.ts'
import { normalizeOverlayStudioConfig } from '../overlay-studio-config.ts'
import { chooseMedia } from './choose-media.ts'

const ID = '6f0c1c8e-0000-4000-8000-000000000001'

/** A project beside a main process that puts one picture on it. */
async function open() {
  const projects = createFakeProjects()
  const editing = new Editing(projects)
  editing.creatorChanged('ann')
  // The projects arrive some time after the creator is known, so nothing may be edited before
  // `ready`.
  await expect.poll(() => editing.ready).toBe(true)
  const chooseOverlayStudioAsset = async (formats: object): Promise<OverlayStudioAsset> => {
    const file = { id: ID, name: 'cat.png', fileName: `${ID}.png`, mimeType: 'image/png', ...formats }
    const [asset] = normalizeOverlayStudioConfig({ assets: [file] as never }).assets
    // Every scene gets the layer here; the `formats` passed along in the file say where it shows.
    const scenes = projects.saved.scenes.map((scene) => addMediaToOverlayFormats(scene, layerOf(asset!)))
    projects.saved = normalizeOverlayStudioConfig({ ...projects.saved, assets: [asset!], scenes })
    return asset!
  }
  const add = () => chooseMedia(editing, { chooseOverlayStudioAsset }, { showLandscape: true, showPortrait: true })
  // Landscape comes first, then portrait, so one picture that shows in both gives its ID twice.
  const seen = () => [...shownMedia(editing.config, 'landscape'), ...shownMedia(editing.config, 'portrait')]
  return { editing, add, seen }
}

test('undo takes off the picture that was just added, and nothing that was done before', async () => {
  const { editing, add, seen } = await open()
  editing.change(() => ({ creatorLabel: 'Before' }))
  const asset = await add()
  expect(seen()).toEqual([ID, ID])
  // Passing the asset as the gesture joins this label to the step that added the picture, so a
  // single undo takes back both.
  editing.change(() => ({ creatorLabel: 'Its sponsor' }), undefined, asset)
  editing.undo()
  // The picture is off both formats, yet its asset stays in the library, hence the 1.
  expect([seen(), editing.layout.creatorLabel, editing.assets.length]).toEqual([[], 'Before', 1])
  // Saving between undo and redo must not lose the step that can be redone.
  await editing.save()
  editing.redo()
  expect([seen(), editing.layout.creatorLabel]).toEqual([[ID, ID], 'Its sponsor'])
  // The first undo takes off the picture with its label, the second the label 'Before' that was
  // set ahead of it.
  editing.undo()
  editing.undo()
  expect([seen(), editing.layout.creatorLabel]).toEqual([[], ''])
})
