/*
 * Checks the design packs from the inside out against real files: first the text of a pack, then
 * the bounded read, then the registry of installed packs, and last the bridge calls on a fake
 * studio. The tests share one temporary folder, made anew before each and deleted after it, and
 * one approved pack text from which the altered ones are made. The last test depends on its order,
 * since the file it exports is the one it imports, and the pack must be installed before a project
 * can wear it.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { JsonFiles } from '../../../base/core/main/index.ts'
import { createFakeStudio } from '../../overlay-projects/main/fake-studio.ts'
import { designPacksBridge as bridge } from '../bridge.ts'
import { countdownPack, countdownPackId, packBytes } from '../design-pack.ts'
import { startDesignPacks } from './index.ts'
import { comparePackVersions, readBoundedPack, verifyDesignPack } from './pack-file.ts'
import { DesignPackStore } from './pack-store.ts'

const file = packBytes(countdownPack)
const unapproved = 'does not match an approved QIV pack'

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'design-packs-'))
})
afterEach(() => rm(folder, { recursive: true }))

// The refusal shows which step stopped the text. Size comes first, so 16,385 letters fail as too
// large, one byte over the limit of 16,384, before anything is parsed. The mark in front breaks
// JSON.parse, while a trailing space or other line ends are still valid JSON and fail only at the
// comparison with the catalogue.
test.each([
  ['one byte changed', file.replace('Neon', 'Neom'), '1.0.0', unapproved],
  ['one byte more', `${file} `, '1.0.0', unapproved],
  ['other line ends', file.replaceAll('\n', '\r\n'), '1.0.0', unapproved],
  ['a mark in front', `\ufeff${file}`, '1.0.0', 'not a valid QIV design pack'],
  ['too much', 'x'.repeat(16_385), '1.0.0', 'smaller than 16 KB'],
  ['an older app', file, '0.30.3', 'Update Tavrin'],
])('a pack is refused with %s', (_, text, version, refusal) => {
  expect(() => verifyDesignPack(text, version)).toThrow(refusal)
})

test('an approved pack is handed out as a copy, and newer numbers count as numbers', () => {
  // Writes into the returned pack on purpose: without the clone in verifyDesignPack, the name in
  // the shared catalogue would change and the next line would fail.
  Object.assign(verifyDesignPack(file, '0.31.0'), { name: 'Mine' })
  expect(verifyDesignPack(file, '0.31.0')).toEqual(countdownPack)
  // As text, "1.10.0" would sort before "1.9.9". As numbers the first parts are equal and 10 - 9
  // gives 1, which decides.
  expect(comparePackVersions('1.10.0', '1.9.9')).toBeGreaterThan(0)
  expect(() => comparePackVersions('1.0', '1.0.0')).toThrow('Invalid pack version.')
})

test('only small files are read', async () => {
  await writeFile(join(folder, 'large'), 'x'.repeat(17_000))
  await expect(readBoundedPack(join(folder, 'large'))).rejects.toThrow('small QIV pack')
  // A folder may already fail to open or only fail the isFile test, depending on the platform, so
  // no message is expected here.
  await expect(readBoundedPack(folder)).rejects.toThrow()
})

describe('what is installed', () => {
  const newer = { ...countdownPack, version: '1.1.0' }
  const registry = () => join(folder, 'design-packs.json')
  // Each call makes a new store on the same registry file, which stands for a restart of the app.
  // A shorter catalogue stands for an older release.
  const open = (catalogue = [countdownPack, newer]) =>
    new DesignPackStore({ files: new JsonFiles(), host: { version: '1.0.0' } }, registry(), catalogue)
  const versions = async (store: DesignPackStore) => (await store.status()).map(({ version }) => version)

  test('grows newer, never older, and outlasts the app', async () => {
    const store = open()
    await store.install(file)
    expect(await versions(open())).toEqual(['1.0.0'])
    await store.install(packBytes(newer))
    await expect(store.install(file)).rejects.toThrow('Downgrades are not applied.')
    // What a newer release installed is neither shown nor touched by this one.
    const before = await readFile(registry(), 'utf8')
    // The text itself is approved here. The refusal comes from reading the registry, where the
    // stored 1.1.0 is unknown to this catalogue.
    await expect(open([countdownPack]).install(file)).rejects.toThrow(unapproved)
    expect(await readFile(registry(), 'utf8')).toBe(before)
    // Both are started at once, but the store takes them in turn. Were the install of 1.0.0 to run
    // first, it would be refused as a downgrade from 1.1.0.
    await Promise.all([store.remove(countdownPackId), store.install(file)])
    expect(await versions(store)).toEqual(['1.0.0'])
  })

  test('stays as it was when the creator changes in the last moment, and when it can’t be read', async () => {
    const store = open()
    await store.install(file)
    const before = await readFile(registry(), 'utf8')
    let checks = 0
    const leave = () => {
      checks += 1
      // The store itself checks twice, before and after reading the registry. The third check is
      // the one handed to writeCompact, so this fails in the middle of the write, and the folder
      // must hold no leftover file.
      if (checks === 3) throw new Error('gone')
    }
    await expect(store.remove(countdownPackId, leave)).rejects.toThrow('gone')
    expect(await readFile(registry(), 'utf8')).toBe(before)
    expect(await readdir(folder)).toEqual(['design-packs.json'])
    await writeFile(registry(), '{broken')
    await expect(store.install(file)).rejects.toThrow('could not be read')
    expect(await readFile(registry(), 'utf8')).toBe('{broken')
  })
})

test('a pack dresses one format of one project, once it is installed', async () => {
  const { core, projects, widgets, config } = await createFakeStudio()
  const saveTo = join(folder, 'neon.qivpack')
  // Both dialogs answer with the same path, so the import reads exactly what the export wrote, and
  // a second export meets an existing file.
  Object.assign(core.desktop.dialog, {
    showOpenDialog: async () => ({ canceled: false, filePaths: [saveTo] }),
    showSaveDialog: async () => ({ canceled: false, filePath: saveTo }),
  })
  startDesignPacks(core, projects, widgets)
  const project = { creatorId: 'ann', projectId: 'starting', format: 'portrait' } as const
  await expect(core.ask(bridge.designPackStatus, 'ben')).rejects.toThrow('Your account changed.')
  await expect(core.ask(bridge.applyDesignPack, project)).rejects.toThrow('Install the Countdown pack first.')

  expect(await core.ask(bridge.exportDesignPack, 'ann')).toEqual({ exported: true })
  await expect(core.ask(bridge.exportDesignPack, 'ann')).rejects.toThrow('already exists')
  expect(await readFile(saveTo, 'utf8')).toBe(file)
  expect(await core.ask(bridge.importDesignPack, 'ann')).toMatchObject({ installed: [countdownPack] })

  await core.ask(bridge.applyDesignPack, project)
  await expect(core.ask(bridge.applyDesignPack, { ...project, projectId: 'x' })).rejects.toThrow('existing project')
  const { formatLayouts } = (await config()).scenes.find(({ id }) => id === 'starting')!
  expect(formatLayouts.portrait).toMatchObject({ countdownEnabled: true, countdownDesign: countdownPackId })
  expect(formatLayouts.landscape.countdownDesign).toBeUndefined()
  expect(await core.ask(bridge.removeDesignPack, 'ann')).toMatchObject({ installed: [] })
})
