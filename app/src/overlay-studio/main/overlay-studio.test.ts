import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CreatorChange } from '../../account/main/index.ts'
import { Listeners } from '../../core/listeners.ts'
import { createFakeCore } from '../../core/main/fake-core.ts'
import type { OverlayRequest } from '../../core/main/index.ts'
import { overlayStudioBridge } from '../bridge.ts'
import { startOverlayStudio } from './overlay-studio.ts'

const PNG = Buffer.from('\x89PNG\r\n\x1a\n and a picture', 'latin1')

let folder: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'overlay-studio-'))
})
afterEach(() => rm(folder, { recursive: true }))

async function studio(creatorId = '') {
  const core = await createFakeCore({ saved: { creatorId } })
  Object.assign(core.profile, { userData: folder })
  const account = { arriving: new Listeners<CreatorChange>(), changed: new Listeners<CreatorChange>() }
  startOverlayStudio(core, account)
  const choose = vi.fn()
  Object.assign(core.desktop.dialog, { showOpenDialog: choose })
  Object.assign(core.usableWindow()!.webContents, { executeJavaScript: async () => '#12ab34' })
  const { overlayStudioConfig, saveOverlayStudio, chooseOverlayStudioAsset } = overlayStudioBridge
  return {
    core,
    account,
    config: () => core.ask(overlayStudioConfig),
    save: (edit: object, creator?: string) => core.ask(saveOverlayStudio, edit, creator),
    async choosePicture(name: string, bytes: Uint8Array) {
      await writeFile(join(folder, name), bytes)
      choose.mockResolvedValue({ canceled: false, filePaths: [join(folder, name)] })
      return core.ask(chooseOverlayStudioAsset, { imageOnly: true, reserved: true })
    },
    cancelChoice() {
      choose.mockResolvedValue({ canceled: true, filePaths: [] })
      return core.ask(chooseOverlayStudioAsset, { imageOnly: true, reserved: true })
    },
    async fetch(id: string) {
      const found = core.server.find('GET', `/studio-asset/${id}`)
      if (!found || 'allow' in found) throw new Error('There is no such route.')
      return found.route.handler({ rest: found.rest, source: core.server.live } as OverlayRequest)
    },
    async become(to: string) {
      const change = { from: core.account.creatorId, to }
      if (!change.from) await account.arriving.tell(change)
      await core.settings.change({ creatorId: to })
      await account.changed.tell(change)
    },
  }
}

test('a save changes its fields and keeps the others, also unknown ones', async () => {
  const { save, config } = await studio('ann')
  await save({ accentColor: '#00B4D8', chatEnabled: false })
  await Promise.all([save({ theme: 'neon' }), save({ activeScene: 'brb' })])
  expect(await config()).toMatchObject({
    accentColor: '#00b4d8',
    chatEnabled: false,
    theme: 'neon',
    activeScene: 'brb',
    scenes: [{ id: 'live' }, { id: 'starting' }, { id: 'brb' }, { id: 'ending' }],
  })
  await expect(save({ theme: 'glass' }, 'ben')).rejects.toThrow('Open the project again before saving.')
  expect((await config()).theme).toBe('neon')
})

test('a chosen picture is hidden from the first save and stands in no project', async () => {
  const { choosePicture, config, core, fetch } = await studio('ann')
  const writes = vi.spyOn(core.files, 'write')
  const picture = await choosePicture('me.jpeg', PNG)
  expect(picture).toMatchObject({ name: 'me.jpeg', mimeType: 'image/png', suggestedAccentColor: '#12ab34' })
  expect(writes).toHaveBeenCalledTimes(1)
  const { assets, scenes } = await config()
  expect(assets).toEqual([{ ...picture, visible: false }])
  expect(JSON.stringify(scenes)).not.toContain(picture!.id)
  const { file, type } = await fetch(picture!.id)
  expect([await readFile(file!), type]).toEqual([PNG, 'image/png'])
  expect((await fetch('../config.json')).status).toBe(404)
})

test('only pictures are taken in', async () => {
  const { choosePicture, cancelChoice, config, core } = await studio('ann')
  expect(await cancelChoice()).toBeUndefined()
  await expect(choosePicture('page.png', Buffer.from('<svg>'))).rejects.toThrow(
    'Choose a GIF, PNG, JPG, or WebP image.',
  )
  const huge = Buffer.concat([PNG, Buffer.alloc(50 * 1024 * 1024)])
  await expect(choosePicture('huge.png', huge)).rejects.toThrow('at most 50 MB')
  vi.spyOn(core.files, 'write').mockRejectedValue(new Error('The disk is full.'))
  await expect(choosePicture('me.png', PNG)).rejects.toThrow('The disk is full.')
  expect((await config()).assets).toEqual([])
  const [creator = ''] = await readdir(join(folder, 'overlay-studio-profiles'))
  expect(await readdir(join(folder, 'overlay-studio-profiles', creator, 'assets'))).toEqual([])
})

test('the first creator takes over the design of an unpaired computer, the next user starts anew', async () => {
  const { save, choosePicture, config, fetch, become } = await studio()
  const picture = await choosePicture('me.png', PNG)
  await save({ creatorImageAssetId: picture!.id })
  await become('ann')
  expect((await config()).creatorImageAssetId).toBe(picture!.id)
  expect(await readFile((await fetch(picture!.id)).file!)).toEqual(PNG)
  await become('')
  expect((await config()).creatorImageAssetId).toBe('')
  await save({ theme: 'neon' })
  await become('ann')
  expect((await config()).theme).toBe('qiv-purple')
})

test('a configuration that cannot be read now is neither edited nor replaced', async () => {
  const { save, config, core } = await studio('ann')
  vi.spyOn(core.files, 'read').mockResolvedValue({ state: 'unreadable', value: undefined })
  const write = vi.spyOn(core.files, 'write')
  await expect(config()).rejects.toThrow('left as they are')
  await expect(save({ theme: 'neon' })).rejects.toThrow('left as they are')
  expect(write).not.toHaveBeenCalled()
})
