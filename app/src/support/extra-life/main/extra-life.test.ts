/*
 * Imports clips through the bridge into a fake studio and looks at both results: the files on disk
 * and the entries in the creator's media. The alert store is real and works in the fake studio's
 * profile. Refusals are checked on both sides too, since a file without an entry, or an entry
 * without a file, would be a half import.
 */
import { createHash } from 'node:crypto'
import { cp, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createFakeStudio, type FakeStudio } from '../../../stream/overlay-projects/main/fake-studio.ts'
import { LocalAlertStore } from '../../alerts/main/local-alert-store.ts'
import { type ClipImport, extraLifeBridge } from '../bridge.ts'
import { extraLifeMedia } from '../extra-life-media.ts'
import { startExtraLife } from './index.ts'

const packaged = join(import.meta.dirname, '../../../../assets/extra-life-media')

let studio: FakeStudio
let store: LocalAlertStore
beforeEach(async () => {
  studio = await createFakeStudio()
  const { core, projects, widgets } = studio
  // Set before the start, which works out the clips' folder once. The clips are copied there so
  // that a test can damage one without touching the assets themselves.
  core.host.folders.app = join(core.profile.userData, 'app')
  await cp(packaged, join(core.host.folders.app, 'assets/extra-life-media'), { recursive: true })
  store = new LocalAlertStore(core)
  startExtraLife(core, { projects, widgets, alerts: { store }, gate: { revision: 'first' } })
})

const add = (id: string, purpose: string, creatorId = 'ann') =>
  studio.core.ask(extraLifeBridge.importExtraLifeMedia, { id, purpose, creatorId } as ClipImport)
/**
 * A folder that can't be read, as before the first import, counts as empty.
 */
const alertFiles = () => readdir(store.folders().assets).catch(() => [])

test('the packaged files are those that the table names', async () => {
  // Reads the assets themselves and not the profile's copy: a replaced file fails here until its
  // size and hash in the table follow.
  for (const { fileName, bytes, sha256 } of extraLifeMedia) {
    const content = await readFile(join(packaged, fileName))
    expect([fileName, content.length, createHash('sha256').update(content).digest('hex')]).toEqual([
      fileName,
      bytes,
      sha256,
    ])
  }
})

test('a donation’s clip becomes one of the creator’s alert pictures, once', async () => {
  // Both are asked for before either is done. The second waits its turn, finds the first one's
  // file and entry, and answers with that same asset.
  const [first, again] = await Promise.all([add('donation-5', 'alert'), add('donation-5', 'alert')])
  expect(again).toEqual(first)
  expect(first).toMatchObject({ kind: 'visual', mimeType: 'video/webm', extraLifeMediaId: 'donation-5' })
  expect((await store.loadLocalAlertConfig()).assets).toEqual([first])
  expect(await alertFiles()).toEqual([first.fileName])
  const copy = await readFile(join(store.folders().assets, first.fileName))
  expect(copy.equals(await readFile(join(packaged, 'DonoAlert-5s.webm')))).toBe(true)
})

test('a break’s clip joins the pictures for projects, and none shows it yet', async () => {
  const asset = await add('break-1', 'studio')
  expect(asset).toMatchObject({ mediaType: 'video', widthPercent: 64 })
  // The purpose is part of what the id is hashed from, so one clip has two ids for one creator.
  expect(asset.id).not.toBe((await add('break-1', 'alert')).id)
  const { assets, scenes } = await studio.config()
  expect(assets.map(({ id }) => id)).toEqual([asset.id])
  expect(JSON.stringify(scenes)).not.toContain(asset.id)
})

test.each([
  ['a clip that there isn’t', '../secret', 'alert', 'ann', 'Choose an Extra Life media preset.'],
  ['a banner as an alert', 'banner-dark', 'alert', 'ann', 'Choose an Extra Life media preset.'],
  ['a donation’s clip in a project', 'donation-5', 'studio', 'ann', 'Choose an Extra Life media preset.'],
  ['another creator’s request', 'donation-5', 'alert', 'ben', 'Connect this creator'],
])('%s is refused', async (_, id, purpose, creator, sentence) => {
  await expect(add(id, purpose, creator)).rejects.toThrow(sentence)
  // Creator, clip and purpose are checked before any file is read, so nothing is left behind.
  expect([await alertFiles(), await studio.media()]).toEqual([[], []])
})

test('a clip that was asked for before the creator changed is nobody’s', async () => {
  // Not awaited yet, so that the creator changes while the import is under way and its scope no
  // longer holds.
  const asked = add('break-1', 'studio')
  await studio.become('ben')
  await expect(asked).rejects.toThrow('Connect this creator')
  expect([await studio.media(), (await studio.config()).assets]).toEqual([[], []])
})

test('a damaged packaged file is never copied, and a file that is there is never replaced', async () => {
  const { fileName } = await add('wings', 'alert')
  const copy = join(store.folders().assets, fileName)
  // The name still fits but the hash doesn't, which makes this somebody else's file and not an
  // earlier import.
  await writeFile(copy, 'my own')
  await expect(add('wings', 'alert')).rejects.toThrow('conflicts with an existing file')
  expect(await readFile(copy, 'utf8')).toBe('my own')

  // Seven bytes against the table's 269618: the size alone gives it away, before any hash is made.
  await writeFile(join(studio.core.host.folders.app, 'assets/extra-life-media/DonoAlert-5s.webm'), 'damaged')
  await expect(add('donation-5', 'alert')).rejects.toThrow('could not be verified')
  expect(await alertFiles()).toEqual([fileName])
})
