/*
 * Follows studio media from the file dialog through saving, serving, deletion and undo to the
 * change of creator. Each test gets a fresh studio for the creator `ann` and checks what a user
 * would be left with: the saved configuration, the files in the media folder and the answers of
 * the overlay route.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { Editing } from '../editing.ts'
import { songLayer } from '../fake-layers.ts'
import { withLayoutFields } from '../project-layout.ts'
import { createFakeStudio, type FakeStudio, MP4, PNG } from './fake-studio.ts'

let fake: FakeStudio
beforeEach(async () => {
  fake = await createFakeStudio()
})

test('a reserved picture is hidden from the first save and stands in no project', async () => {
  const { choose, config, core, fetch } = fake
  const writes = vi.spyOn(core.files, 'write')
  // The name says JPEG but the bytes are PNG; the type expected below follows the bytes.
  const picture = await choose('me.jpeg', PNG, { imageOnly: true, reserved: true })
  expect(picture).toMatchObject({ name: 'me.jpeg', mimeType: 'image/png', suggestedAccentColor: '#12ab34' })
  // One write proves that the picture was never saved visible first and hidden by a second save.
  expect(writes).toHaveBeenCalledTimes(1)
  const { assets, scenes } = await config()
  expect(assets).toEqual([{ ...picture, visible: false }])
  // Searching the scenes as text finds the id in whatever field it might stand.
  expect(JSON.stringify(scenes)).not.toContain(picture!.id)
  const { file, type } = await fetch(`/studio-asset/${picture!.id}`)
  expect([await readFile(file!), type]).toEqual([PNG, 'image/png'])
  expect((await fetch('/studio-asset/..%2fconfig.json')).status).toBe(404)
})

test('a video joins the open project, in the formats that it is for', async () => {
  const { choose, config, media, save } = fake
  await save({ activeScene: 'brb' })
  // Neither the folders nor the extensions of the picked name may reach the stored one, which is
  // made of the id and the type found in the bytes.
  const video = await choose('..\\..\\loop.mov.png', MP4, { showPortrait: false })
  expect(video).toMatchObject({ mediaType: 'video', fileName: `${video!.id}.mp4`, suggestedAccentColor: '#a855f7' })
  expect(await media()).toEqual([video!.fileName])
  const placed = (await config()).scenes.map(({ formatLayouts: { landscape, portrait } }) => [
    landscape.layers.length,
    portrait.layers.length,
  ])
  // A row for each project and a column for each format, landscape first. Only `brb`, the third
  // project, gets the video, and only in landscape because `showPortrait` is false.
  expect(placed).toEqual([
    [0, 0],
    [0, 0],
    [1, 0],
    [0, 0],
  ])
})

test('only pictures and videos are taken in, and what fails leaves nothing behind', async () => {
  const { choose, config, core, media } = fake
  expect(await choose()).toBeUndefined()
  await expect(choose('page.png', Buffer.from('<svg>'))).rejects.toThrow(
    'Choose a GIF, PNG, JPG, WebP, MP4, or WebM file.',
  )
  await expect(choose('a.png', MP4, { imageOnly: true })).rejects.toThrow('Choose a GIF, PNG, JPG, or WebP image.')
  // Only the core's write fails. The fake puts the picked file down with Node's own `writeFile`,
  // so the import gets as far as saving and then has to take its copy back.
  vi.spyOn(core.files, 'write').mockRejectedValue(new Error('The disk is full.'))
  await expect(choose('me.png')).rejects.toThrow('The disk is full.')
  expect((await config()).assets).toEqual([])
  expect(await media()).toEqual([])
})

test('what an import or a deletion left that the end of the app cut off is cleared up by the next run', async () => {
  const { choose, config, folder, media, restart } = fake
  const kept = await choose('kept.png')
  // `half.mp4` has a `.loose` file beside it and no asset in the configuration, so both go. The
  // kept picture loses only its `.loose` file, and `unknown.png`, which has none, stays.
  for (const name of [`${kept!.fileName}.loose`, 'half.mp4', 'half.mp4.loose', 'unknown.png'])
    await writeFile(join(folder().assets, name), '')
  restart()
  await config()
  // The clearing may still be running when the configuration is answered, hence the wait. Both
  // lists are sorted because the ids, and so the order of the names, differ from run to run.
  await vi.waitFor(async () => expect((await media()).sort()).toEqual([kept!.fileName, 'unknown.png'].sort()))
})

test('a deleted picture is gone from every place', async () => {
  const { choose, config, media, remove, save } = fake
  const [picture, other] = [(await choose('one.png'))!, (await choose('two.png'))!]
  // Both pictures are used in the same kinds of places, so the test also shows that the other
  // one's uses survive.
  const clips = [picture, other].map(({ id }) => ({ id: 'clip', library: 'studio', assetId: id }))
  await save({
    ...withLayoutFields(await config(), 'brb', 'portrait', { mediaLayers: clips }),
    winnerCardImageAssetId: picture.id,
    wheelTopImageAssetId: other.id,
  })
  const left = await remove(picture.id)
  expect(JSON.stringify(left)).not.toContain(picture.id)
  expect(left).toMatchObject({ winnerCardImageAssetId: '', wheelTopImageAssetId: other.id })
  expect(left.scenes[2]!.formatLayouts.portrait.mediaLayers).toEqual([clips[1]])
  expect(await media()).toEqual([other.fileName])
  // Deleting an id that no asset has is no error and changes no asset.
  expect((await remove('unknown')).assets).toEqual(left.assets)
})

test('a save from before an import or a deletion changes neither', async () => {
  const { choose, config, remove, save } = fake
  const gone = (await choose('gone.png'))!
  // This copy still lists `gone` and doesn't know `added` yet, like a window that has fallen
  // behind.
  const { scenes, assets } = await config()
  const added = (await choose('added.png'))!
  await remove(gone.id)
  // The old copy also claims another file for the deleted picture. Neither the picture nor that
  // claim may come through.
  await save({ scenes, assets: assets.map((asset) => ({ ...asset, fileName: added.fileName })) })
  const now = await config()
  expect(now.assets).toEqual([added])
  expect(now.scenes[0]!.layers.map(({ id }) => id)).toEqual([added.id])
})

test('a deleted video stays gone when its creator takes back what they did before', async () => {
  const { choose, config, remove, save } = fake
  const { id } = (await choose('clip.mp4', MP4))!
  const editing = new Editing({ overlayStudioConfig: config, saveOverlayStudio: save })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const clip = { ...songLayer, assetId: id, library: 'studio' }
  editing.change(() => ({ mediaLayers: [clip] }))
  // Takes the clip off again, so that the undo below leads back to a state which still names the
  // deleted video.
  editing.change(() => ({ mediaLayers: [], creatorLabel: 'Without a clip' }))
  await editing.save()
  await remove(id)
  // Loads after the deletion, so that the editor knows of it before it undoes anything.
  await editing.load()
  editing.undo()
  await editing.save()
  // The clip must be missing both in the editor and in what was saved after the undo.
  expect([editing.layout.mediaLayers, (await config()).scenes[0]!.mediaLayers]).toEqual([[], []])
})

test('the first creator takes over the design of an unpaired computer, the next user starts anew', async () => {
  const { become, choose, config, core, fetch, save } = fake
  await become('')
  const picture = (await choose('me.png'))!
  await save({ creatorImageAssetId: picture.id })

  // The takeover fails on its first try. It has to be made up for once the disk works again,
  // without losing the design.
  const write = vi.spyOn(core.files, 'write').mockRejectedValue(new Error('The disk is full.'))
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await become('ben').catch(() => {})
  write.mockRestore()
  // Sets the creator by hand, since `become` may have stopped before it got that far.
  await core.settings.change({ creatorId: 'ben' })
  expect((await config()).creatorImageAssetId).toBe(picture.id)
  expect(await readFile((await fetch(`/studio-asset/${picture.id}`)).file!)).toEqual(PNG)

  await become('')
  // The design went along with `ben`, so the computer without a creator is back at an empty one.
  expect((await config()).creatorImageAssetId).toBe('')
  await save({ theme: 'neon' })
  await become('ben')
  // `ben` has a design by now, so a second arrival must not replace it with the `neon` one made in
  // between.
  expect((await config()).theme).toBe('qiv-purple')
})
