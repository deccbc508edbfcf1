/*
 * Runs the choice of alert media against a fake app with real files in a temporary profile: what
 * is copied, refused, reused and cleared away. Most tests put a file in place with `pick`, ask
 * through the bridge, and then compare the asset folder with the configuration, as the two must
 * agree.
 */
import { mkdir, readdir, readFile, truncate, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { creatorFolder } from '../../../stream/overlay-projects/main/index.ts'
import { alertsBridge } from '../bridge.ts'
import { MOST_ALERT_ASSETS } from '../local-alert-config.ts'
import { createFakeAlerts, type FakeAlerts } from './fake-alerts.ts'
import { soundLibrary } from './sound-library.ts'

const { chooseAlertAsset, browseAlertSounds, saveAlertRule } = alertsBridge
const MP3 = Buffer.from('ID3 and a song')
/**
 * With `latin1` the first character stays one byte; UTF-8 would write two, and the file would no
 * longer count as a picture.
 */
const PNG = Buffer.from('\x89PNG\r\n\x1a\n and a picture', 'latin1')
const HUGE = Buffer.from('89504e470d0a1a0a0000000d4948445200003e8000003e800103000000000000', 'hex')
const MEGABYTE = 1024 * 1024

let fake: FakeAlerts
beforeEach(async () => {
  fake = await createFakeAlerts()
})
afterEach(() => fake.dispose())

/**
 * `truncate` stretches the file with zero bytes up to `size`, so a test for 50 MB needs no such
 * buffer, and the head still says what kind of file it is.
 */
async function pick(name: string, bytes: Buffer, size = bytes.length): Promise<string> {
  const path = join(fake.core.profile.userData, name)
  await writeFile(path, bytes)
  await truncate(path, size)
  fake.choose(path)
  return path
}

/**
 * The folder needn't exist before the first copy, so a failed reading counts as empty.
 */
const kept = () => readdir(fake.alerts.store.folders().assets).catch(() => [])
const listed = async () => (await fake.alerts.store.loadLocalAlertConfig()).assets

test('a chosen sound is copied under an id of its own and served from there', async () => {
  await pick('Big Cheer.MP3', MP3)
  // A rule that is saved meanwhile must not be lost.
  const [sound] = await Promise.all([
    fake.core.ask(chooseAlertAsset, 'sound'),
    fake.core.ask(saveAlertRule, { eventType: 'raid' }),
  ])
  // The ending is stored in lower case, while the name keeps the creator's own spelling.
  expect(sound).toMatchObject({ name: 'Big Cheer.MP3', fileName: `${sound?.id}.mp3`, mimeType: 'audio/mpeg' })
  const { file = '', type } = await fake.get(`/asset/${sound?.id}`)
  expect([await readFile(file), type]).toEqual([MP3, 'audio/mpeg'])
  expect(await fake.alerts.store.loadLocalAlertConfig()).toMatchObject({
    assets: [sound],
    rules: [{ eventType: 'raid' }],
  })
})

// The columns are the file's name, its bytes, the kind asked for, its size and the start of the
// message. An `undefined` size lets `pick` use the length of the bytes. The first case fails by
// its ending; the next two have a fitting ending and fail by their content.
test.each([
  ['a picture as a sound', 'cheer.png', PNG, 'sound', undefined, 'Choose a supported alert media file.'],
  ['a program that is called a sound', 'cheer.mp3', Buffer.from('MZ\x90'), 'sound', undefined, 'Choose a supported'],
  ['a sound that is called a picture', 'cheer.png', MP3, 'visual', undefined, 'Choose a supported alert media file.'],
  ['an empty file', 'cheer.mp3', Buffer.alloc(0), 'sound', undefined, 'Choose a supported alert media file.'],
  ['a picture of 16,000 × 16,000 points', 'cheer.png', HUGE, 'visual', undefined, 'fewer points'],
  ['a long film', 'cheer.mp3', MP3, 'sound', 50 * MEGABYTE + 1, 'Choose alert media smaller than 50 MB.'],
] as const)('%s is refused', async (_, name, bytes, kind, size, sentence) => {
  await pick(name, bytes, size)
  await expect(fake.core.ask(chooseAlertAsset, kind)).rejects.toThrow(sentence)
  // A refusal leaves neither a copy nor an entry.
  expect([await kept(), await listed()]).toEqual([[], []])
})

test('a sound of exactly 50 MB is taken, and a scene takes more', async () => {
  // The limit itself is allowed; one byte more, as in the table above, is not.
  await pick('long.mp3', MP3, 50 * MEGABYTE)
  expect(await fake.core.ask(chooseAlertAsset, 'sound')).toBeDefined()
  await pick('scene.mp3', MP3, 60 * MEGABYTE)
  expect(await fake.alerts.chooseLocalAlertAsset({ kind: 'sound', purpose: 'scene' })).toBeDefined()
  // The same picture would do for an alert, but a scene's visuals are videos only.
  await pick('scene.png', PNG)
  const picture = fake.alerts.chooseLocalAlertAsset({ kind: 'visual', purpose: 'scene' })
  await expect(picture).rejects.toThrow('Choose a supported')
})

test('nothing changes when the creator chooses no file, or is gone before they chose', async () => {
  fake.choose()
  expect(await fake.core.ask(chooseAlertAsset, 'sound')).toBeUndefined()

  const path = await pick('cheer.mp3', MP3)
  // The creator changes while the dialog is open, so the check right after it must throw before
  // anything is copied.
  const showOpenDialog = vi.fn(async () => {
    await fake.core.settings.replace({ ...fake.core.settings.saved!, creatorId: 'ben' })
    return { canceled: false, filePaths: [path] }
  })
  Object.assign(fake.core.desktop.dialog, { showOpenDialog })
  await expect(fake.core.ask(chooseAlertAsset, 'sound')).rejects.toThrow('Creator changed.')
  expect([await kept(), await listed()]).toEqual([[], []])
})

test('a copy that could not be listed is removed', async () => {
  await pick('cheer.mp3', MP3)
  // The configuration can't be used, so no asset could name the copy, and it would lie in the
  // folder for good.
  fake.core.files.broken.add(fake.alerts.store.folders().config)
  await expect(fake.core.ask(chooseAlertAsset, 'sound')).rejects.toThrow()
  expect(await kept()).toEqual([])
})

test('the same file is kept once, and another one of the same name beside it', async () => {
  const choose = async (bytes: Buffer) => {
    await pick('cheer.mp3', bytes)
    return fake.core.ask(chooseAlertAsset, 'sound')
  }
  const first = await choose(MP3)
  // The second choice answers with the first asset, its id included. Name and kind alone don't
  // make a file the same: the next one shares both and differs in content.
  expect([await choose(MP3), await kept()]).toEqual([first, [first!.fileName]])
  expect(await choose(Buffer.from('ID3 and another song'))).not.toEqual(first)
  expect(await kept()).toHaveLength(2)
})

test('where there is no room for another file, the oldest goes that neither an alert nor a project names', async () => {
  // The list is exactly full. The closing hyphen keeps one id from being the beginning of another,
  // as "id-1" would be of "id-10".
  const assets = Array.from({ length: MOST_ALERT_ASSETS }, (_, index) => ({
    id: `id-${index}-`,
    fileName: `${index}.mp3`,
  }))
  const { store } = fake.alerts
  const { files, profile } = fake.core
  // A rule holds on to the first asset and a project's restore point to the second, which makes
  // `id-2-` the oldest one that may go.
  await files.write(store.folders().config, { assets, rules: [{ id: 'raid', soundAssetId: 'id-0-' }] })
  const project = join(dirname(creatorFolder(profile.userData, 'ann').config), 'restore-points.json')
  await files.write(project, { points: [{ assetId: 'id-1-' }] })
  await mkdir(store.folders().assets, { recursive: true })
  // Four files are enough to see that only `2.mp3` disappears.
  for (const { fileName } of assets.slice(0, 4)) await writeFile(join(store.folders().assets, fileName), MP3)
  await pick('cheer.mp3', MP3)
  const added = await fake.core.ask(chooseAlertAsset, 'sound')
  const ids = (await listed()).map(({ id }) => id)
  expect([ids.length, ids.slice(0, 3), ids.at(-1)]).toEqual([MOST_ALERT_ASSETS, ['id-0-', 'id-1-', 'id-3-'], added!.id])
  // The file may be deleted only after the choice was answered, so this waits for it.
  await vi.waitFor(async () =>
    expect((await kept()).toSorted()).toEqual(['0.mp3', '1.mp3', '3.mp3', added!.fileName].toSorted()),
  )
})

test('only the two pages of the sound library are ever opened', async () => {
  // The cast lets through what the bridge's type forbids. "toString" is among the targets because
  // every plain object inherits it, so a careless lookup would find something.
  const browse = (target: unknown) => fake.core.ask(browseAlertSounds, target as 'browse')
  await browse('browse')
  await browse('terms')
  for (const target of ['file:///etc/passwd', 'toString', { href: 'https://example.com' }]) {
    await expect(browse(target)).rejects.toThrow('not supported')
  }
  expect(fake.core.opened).toEqual([soundLibrary.browse, soundLibrary.terms])
})
