/*
 * Runs `MediaFolder` on a real temporary folder, with an array as the record that the callbacks
 * push to and pop from.
 */
import { chmod, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { MediaFolder } from './media-folder.ts'

test('a write-protected file can be chosen, and its copy can go again', async () => {
  const root = await mkdtemp(join(tmpdir(), 'media-folder-'))
  onTestFinished(() => rm(root, { recursive: true }))
  const chosen = join(root, 'chosen.png')
  await writeFile(chosen, 'a picture')
  // The copy takes over this mode, and opening it with 'r+' to sync it would fail if `copyWhole`
  // didn't change the mode first.
  await chmod(chosen, 0o444)
  const assets: { fileName: string }[] = []
  const folder = join(root, 'ann')
  const media = new MediaFolder({ folder: () => folder, read: async () => ({ value: { assets }, state: 'intact' }) })
  await media.add('ann', chosen, 'copy.png', async () => assets.push({ fileName: 'copy.png' }))
  // The exact listing also shows that the `.loose` mark is gone.
  expect([await readdir(folder), await readFile(join(folder, 'copy.png'), 'utf8')]).toEqual([['copy.png'], 'a picture'])
  await media.remove('ann', 'copy.png', async () => assets.pop())
  expect(await readdir(folder)).toEqual([])
})
