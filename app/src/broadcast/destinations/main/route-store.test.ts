/*
 * Tests the stores for outputs and for the single older destination against real files in a
 * temporary folder. Only the storage and the owner check are faked, and each test can switch them
 * through `available` and `owned`. The stores are built anew for each call, so whatever one call
 * leaves for the next has gone through the disk.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { JsonFiles } from '../../../base/core/main/index.ts'
import { BroadcastDestinationStore } from './destination-store.ts'
import { BroadcastRouteStore } from './route-store.ts'

/** Turns each letter into another, so that a key in the clear would be seen. */
const turned = (bytes: Buffer) => Buffer.from(bytes.map((byte) => byte ^ 0x5a))

let folder: string
let owned: boolean
let available: boolean
/**
 * The same XOR serves both ways, because applying it twice gives the first bytes back.
 */
const core = {
  files: new JsonFiles(),
  storage: {
    available: () => available,
    protect: (secret: string) => turned(Buffer.from(secret)).toString('base64'),
    reveal: (text: string) => turned(Buffer.from(text, 'base64')).toString(),
  },
}

const check = () => {
  if (!owned) throw new Error('Creator changed. Reopen Broadcast.')
}
const destination = () => new BroadcastDestinationStore({ core, check, path: join(folder, 'one.protected') })
const file = () => join(folder, 'one.routes.protected')
const routes = () =>
  new BroadcastRouteStore({
    core,
    check,
    path: file(),
    legacy: async () => ((await destination().status()).configured ? destination().resolve() : null),
  })

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-outputs-'))
  owned = true
  available = true
})
afterEach(() => rm(folder, { recursive: true }))

test('the one destination of an older release becomes the first output, and no list ever tells a key', async () => {
  // Saved with a slash at its end, and listed below without it.
  await destination().save({ server: 'rtmps://first/app/', key: 'first-secret' })
  await routes().update({
    id: 'two',
    name: ' Phone ',
    canvas: 'portrait',
    platform: 'tiktok',
    server: 'rtmp://second/live',
    key: 'second-secret?bandwidthtest=true',
  })
  const listed = await routes().list()
  expect(listed).toEqual([
    {
      id: 'primary',
      name: 'Stream',
      canvas: 'landscape',
      enabled: true,
      platform: 'custom',
      server: 'rtmps://first/app',
      bandwidthTest: false,
    },
    {
      id: 'two',
      name: 'Phone',
      canvas: 'portrait',
      enabled: true,
      platform: 'tiktok',
      server: 'rtmp://second/live',
      bandwidthTest: true,
    },
  ])
  // `resolve` is the one call here that gives keys, and gives them whole, with the
  // `?bandwidthtest=true` that the list turns into a flag.
  expect((await routes().resolve()).map((route) => route.destination.key)).toEqual([
    'first-secret',
    'second-secret?bandwidthtest=true',
  ])
  // Read as latin1, each byte becomes one character, so the search covers the raw bytes whatever
  // they are.
  expect(await readFile(file(), 'latin1')).not.toContain('secret')
})

test('a key stays with its server, and a refused change leaves the file as it was', async () => {
  // Only output 1 is enabled, which keeps the later `resolve` down to the outputs that the test
  // enables itself.
  const add = (id: string) =>
    routes().update({ id, name: id, server: 'rtmp://h/app', key: `${id}-key`, enabled: id === '1' })
  for (const id of ['1', '2', '3', '4', '5', '6']) await add(id)
  const before = await readFile(file())
  // Each entry holds words from the expected sentence and the change that must raise it. The first
  // would be a seventh output. The next two give a new server without a key and a new key without
  // a server.
  const refused: [string, Parameters<BroadcastRouteStore['update']>[0]][] = [
    ['six', { id: '7', name: 'One more', server: 'rtmp://h/app', key: 'k' }],
    ['together', { id: '1', server: 'rtmp://elsewhere/app' }],
    ['together', { id: '1', key: 'new' }],
    ['missing its /app path', { id: '1', platform: 'kick', server: 'rtmps://h', key: 'k' }],
    ['supported stream platform', { id: '1', platform: 'vimeo' as never }],
    ['name and canvas', { id: '1', name: '  ' }],
    ['separately', { id: '1', server: 'rtmp://h/app/secret/', key: 'secret?bandwidthtest=true' }],
  ]
  for (const [sentence, change] of refused) await expect(routes().update(change)).rejects.toThrow(sentence)
  expect((await readFile(file())).equals(before)).toBe(true)

  // The server is the one already saved, so no key is needed and `1-key` stays, as `resolve` shows
  // below.
  await routes().update({ id: '1', name: 'Renamed', server: 'rtmp://h/app' })
  await routes().update({ id: '2', remove: true })
  // A server of one's own, whose stream is called like its application.
  await routes().update({ id: '3', server: 'rtmp://h/live/', key: 'live', enabled: true })
  expect((await routes().resolve()).map(({ name, destination: { key } }) => [name, key])).toEqual([
    ['Renamed', '1-key'],
    ['3', 'live'],
  ])
  // Six were added and one removed. Outputs 4 to 6 are still listed though they are disabled.
  expect(await routes().list()).toHaveLength(5)
})

test('an output of an earlier release is renamed and moved, whatever its server looks like', async () => {
  const older = { id: '1', name: 'Mine', canvas: 'landscape', enabled: true }
  // Written straight to the disk, since `update` refuses a server that holds the key. The entry
  // has no platform either.
  const destination = { server: 'rtmp://h/app/secret-key?', key: 'secret-key' }
  await writeFile(file(), turned(Buffer.from(JSON.stringify([{ ...older, destination }]))))
  const server = 'rtmp://h/app/secret-key'
  const moved = { id: '1', name: 'Phone', canvas: 'portrait' } as const
  // The saved server ends in `?` and this one in a slash, yet they count as the same server, so
  // the key may be left out.
  expect(await routes().update({ ...moved, server: `${server}/`, platform: 'twitch' })).toMatchObject([
    { ...moved, server, platform: 'twitch' },
  ])
  // Entering the key again makes it a new destination, and then the rule against a key in the
  // server applies.
  await expect(routes().update({ id: '1', server, key: 'secret-key' })).rejects.toThrow('separately')
})

test('what can’t be read is said, kept, and never taken for an empty list', async () => {
  // These bytes turn into something that isn't JSON, so the read fails. An update has to fail with
  // it: starting from an empty list would overwrite outputs that might still be rescued.
  await writeFile(file(), 'not ours')
  await expect(routes().list()).rejects.toThrow('could not')
  await expect(routes().update({ id: '1', name: 'a', server: 'rtmp://h/app', key: 'k' })).rejects.toThrow('could not')
  expect(await readFile(file(), 'utf8')).toBe('not ours')

  await writeFile(join(folder, 'one.protected'), 'not ours')
  expect(await destination().status()).toEqual({ configured: false, server: '', issue: 'saved' })
  await expect(destination().resolve()).rejects.toThrow('could not be opened')
  // The old file is still damaged, but missing storage is looked at first and is the issue that
  // gets told.
  available = false
  expect(await destination().status()).toEqual({ configured: false, server: '', issue: 'storage' })
  await expect(destination().save({ server: 'rtmp://h/app', key: 'k' })).rejects.toThrow('No key was saved')
  // The file is unreadable at this point as well. The change of creator wins because it is checked
  // before anything is read.
  owned = false
  await expect(routes().list()).rejects.toThrow('Creator changed.')
})

test('a list that can not be read makes room for a new one only when it is asked to, and is kept', async () => {
  const kick = { id: 'kick', name: 'Kick', server: 'rtmps://kick/app', key: 'secret' }
  await routes().update(kick)
  // Renewing a list that can be read changes nothing: its one output is still there.
  await routes().renew()
  expect(await routes().list()).toHaveLength(1)
  await writeFile(file(), 'damaged')
  available = false
  // Without storage even a good file can't be opened, so renewing is refused before the file is
  // moved aside.
  await expect(routes().renew()).rejects.toThrow('protected storage')
  available = true
  // Storage is back, but the file stays damaged until `renew` is called.
  await expect(routes().update(kick)).rejects.toThrow('could not')
  await routes().renew()
  expect(await routes().update(kick)).toHaveLength(1)
  // The damaged file was set aside in the same folder under another name, with its bytes
  // unchanged.
  const kept = (await readdir(folder)).find((name) => name.includes('unreadable'))
  expect(await readFile(join(folder, kept!), 'utf8')).toBe('damaged')
})
