/*
 * Tests when the setup program is offered and opened, in a temporary folder whose four small files
 * agree until a test changes one. `launcher` swaps the real spawn for a `FakeSetup` kept in
 * `started`, so a test can count the launches and play the program's life through its events.
 * Where files are wrong, `started` has to stay empty.
 */
import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { link, mkdtemp, rename, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import {
  type ComponentLauncherOptions,
  type DetachedProgram,
  LocalDesignComponentLauncher,
} from './component-launcher.ts'

const sha256 = (body: string) => createHash('sha256').update(body).digest('hex')
/**
 * Fits what `beforeEach` writes: the hashes are of those exact bodies, and 'setup' has 5 bytes.
 * The build's first three parts equal the launcher's version 1.2.3. The review's hash is checked
 * for its form alone, so 64 equal letters do.
 */
const metadata = {
  schema: 1,
  setupSha256: sha256('setup'),
  hostSha256: sha256('host'),
  tavrinSha256: sha256('app'),
  nativeModelReviewSha256: 'a'.repeat(64),
  setupBytes: 5,
  buildVersion: '1.2.3.4',
}
/**
 * Repeats the launcher's own names, which it doesn't export; a name changed there must change here
 * too.
 */
const names = {
  setup: 'QIV-Local-Design-Component-Setup.exe',
  host: 'QIV-Local-Design-Host.exe',
  app: 'QIV Tavrin.exe',
  metadata: 'QIV-Local-Design-Component-Setup.json',
}

class FakeSetup extends EventEmitter implements DetachedProgram {
  unref() {}
}

let root: string
let started: FakeSetup[]
const write = (name: keyof typeof names, body: string) => writeFile(join(root, names[name]), body)
const describeSetup = (fields: object) => write('metadata', JSON.stringify({ ...metadata, ...fields }))

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'qiv-launcher-'))
  started = []
  await Promise.all([write('setup', 'setup'), write('host', 'host'), write('app', 'app'), describeSetup({})])
})
afterEach(() => rm(root, { recursive: true }))

function launcher(options: Partial<ComponentLauncherOptions> = {}): LocalDesignComponentLauncher {
  const launch = () => {
    const setup = new FakeSetup()
    started.push(setup)
    // Waits a microtask, since the launcher listens only after `launch` has returned. An event
    // emitted at once would be missed, and `open` would wait for ever.
    queueMicrotask(() => setup.emit('spawn'))
    return setup
  }
  const allowed = { enabled: true, authorized: () => true, blocked: () => false }
  return new LocalDesignComponentLauncher({ root, version: '1.2.3', ...allowed, launch, ...options })
}
const anybody = () => {}

test('the setup opens once at a time', async () => {
  const setup = launcher()
  expect(await setup.status()).toEqual({ available: true })
  await setup.open(anybody)
  await expect(setup.open(anybody)).rejects.toThrow('Local frame design setup is already open.')
  // The exit frees the launcher at once. The count of two below shows that the refused call
  // launched nothing.
  started[0]!.emit('exit')
  await setup.open(anybody)
  expect(started).toHaveLength(2)
})

// The padded metadata still parse but exceed 8192 bytes, 'SETUP' keeps the 5 bytes and fails by
// its hash, and the hard link raises the link count to 2.
test.each<[what: string, change: () => Promise<unknown>]>([
  ['metadata that are too long', () => write('metadata', JSON.stringify(metadata) + ' '.repeat(8192))],
  ['another version', () => describeSetup({ buildVersion: '1.2.4.4' })],
  ['a build version of three parts', () => describeSetup({ buildVersion: '1.2.3' })],
  ['a setup without a size', () => describeSetup({ setupBytes: 0 })],
  ['another setup', () => write('setup', 'SETUP')],
  ['another host', () => write('host', 'HOST')],
  ['a setup with a second name', () => link(join(root, names.setup), join(root, 'copy.exe'))],
  [
    'metadata that are a link',
    async () => {
      // The name must be free before the link can take it. The content stays right, so it is the
      // link that is refused.
      await rename(join(root, names.metadata), join(root, 'else.json'))
      await symlink(join(root, 'else.json'), join(root, names.metadata))
    },
  ],
])('%s is not offered, and not opened', async (_, change) => {
  await change()
  expect(await launcher().status()).toEqual({ available: false })
  await expect(launcher().open(anybody)).rejects.toThrow()
  expect(started).toEqual([])
})

test.each<[string, Partial<ComponentLauncherOptions>]>([
  ['Local frame design setup is unavailable for this account.', { enabled: false }],
  ['Local frame design setup is unavailable for this account.', { authorized: () => false }],
  ['Stop preview, recording and streaming before opening local frame design setup.', { blocked: () => true }],
  ['Local frame design setup could not be opened.', { launch: () => failing() }],
])('%s', async (sentence, options) => {
  await expect(launcher(options).open(anybody)).rejects.toThrow(sentence)
})

function failing(): FakeSetup {
  const setup = new FakeSetup()
  queueMicrotask(() => setup.emit('error', new Error('ENOENT')))
  return setup
}

test('what changes while the files are read stops the opening', async () => {
  // `open` asks before and after reading the files: the first answer lets it begin, the second
  // stops it.
  const answers = [true, false]
  const sentence = 'Your account or output changed. Reopen setup after stopping output.'
  await expect(launcher({ authorized: () => answers.shift()! }).open(anybody)).rejects.toThrow(sentence)
  await write('app', 'another')
  await expect(launcher().open(anybody)).rejects.toThrow('Component setup does not match this installation.')
  expect(started).toEqual([])
})
