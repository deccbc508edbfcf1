/*
 * Runs the local completion provider from loading to patch against a fake component, made anew for
 * each test. `load` builds the provider, `ask` drains one stream, and the script given to
 * `fake.say` plays the host's part. The tests follow the moment at which trouble shows: while
 * loading, in the checks before a launch, or in the receipt afterwards. Between requests the state
 * lies on disk, as the lease and the quarantine marker.
 */
import { existsSync } from 'node:fs'
import { mkdir, readFile, symlink, truncate, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { loadLocalCompletionProvider } from './completion-provider.ts'
import { componentUnavailable } from './component-check.ts'
import { createFakeComponent } from './fake-component.ts'
import type { LocalDesignProvider } from './local-design-provider.ts'

let fake: Awaited<ReturnType<typeof createFakeComponent>>
beforeEach(async () => {
  fake = await createFakeComponent()
})
afterEach(() => fake.remove())

/**
 * Names Windows whatever system the tests run on, because a request on another platform is refused
 * before any file is checked.
 */
function load(platform: NodeJS.Platform = 'win32'): Promise<LocalDesignProvider | undefined> {
  return loadLocalCompletionProvider(fake.root, fake.host, { ...fake, platform })
}

/**
 * Joins with a bar, so an answer in two pieces would fail the exact comparisons below.
 */
async function ask(provider: LocalDesignProvider | undefined, signal = new AbortController().signal): Promise<string> {
  const pieces: Uint8Array[] = []
  for await (const piece of provider!.stream({ prompt: 'smaller', visual: {}, signal })) pieces.push(piece)
  return pieces.map((piece) => new TextDecoder().decode(piece)).join('|')
}
const inRoot = (name: string) => join(fake.root, name)

test('one request becomes one run and its patch', async () => {
  // Exit code 3 leaves no receipt, so a wrong request or a missing lease makes `ask` reject.
  await fake.say(`const { version, stage, prompt } = request
    if (version !== 1 || stage !== 'completion' || !prompt.includes('smaller') || !existsSync(lease)) process.exit(3)
    rmSync(lease)
    reply(receipt)`)
  const provider = await load()
  expect(await ask(provider)).toBe('{"widthPercent":22}')
  // A host that leaves the lease to the app is as good.
  await fake.say('reply(receipt)')
  expect(await ask(await load())).toBe('{"widthPercent":22}')
  expect([inRoot('request.lease.json'), inRoot('quarantine.json')].map(existsSync)).toEqual([false, false])
})

// Loading compares the model's size and the approval's form but computes no hash. The 4097 spaces
// are one byte over the limit, so that approval is turned down before it is read.
test.each<[what: string, change: () => Promise<unknown>]>([
  ['while the setup works', () => writeFile(`${fake.root}.install.lock`, '{}')],
  ['with a model that is cut short', () => truncate(inRoot(fake.component.model.name), 6)],
  ['with an approval that is too long', () => writeFile(inRoot('approval.json'), ' '.repeat(4097))],
  ['with an approval of another form', () => writeFile(inRoot('approval.json'), '{"version":2,"enabled":true}')],
])('there is no provider %s', async (_, change) => {
  await change()
  expect(await load()).toBeUndefined()
})

test.each<[what: string, change: () => Promise<unknown>]>([
  ['another model of the same size', () => writeFile(inRoot(fake.component.model.name), 'WEIGHTS')],
  ['a ninth file', () => writeFile(inRoot('runtime/more.dll'), '')],
  ['another host program', () => writeFile(fake.host, 'process.exit(0)')],
  ['a run of somebody else', () => writeFile(inRoot('request.lease.json'), '{"version":1,"nonce":"other"}')],
  ['a marker that asks for a review', () => writeFile(inRoot('quarantine.json'), '{}')],
])('%s is found at the next request, and nothing is started', async (_, change) => {
  // The provider exists before the change, so the refusal has to come from the checks that each
  // request repeats.
  const provider = await load()
  await change()
  await expect(ask(provider)).rejects.toThrow(componentUnavailable)
})

test('a link in place of the component is refused, and so is another system', async () => {
  const linked = join(fake.folder, 'linked')
  await symlink(fake.root, linked)
  // Loading looks through the linked folder and finds the right files; the check before the run
  // sees the link itself.
  const provider = await loadLocalCompletionProvider(linked, fake.host, { ...fake, platform: 'win32' })
  await expect(ask(provider)).rejects.toThrow(componentUnavailable)
  await expect(ask(await load('linux'))).rejects.toThrow(componentUnavailable)
})

// The last host writes 65,000 spaces and more than 600 further characters. That passes the limit
// of 65,536, so its receipt is dropped as if it had said nothing.
test.each([
  ['says that something still runs', 'reply({ ...receipt, jobProcesses: 1 })'],
  ['answers for another run', "reply({ ...receipt, nonce: 'other' })"],
  ['ends without a word', 'process.exit(0)'],
  [
    'writes without end',
    "process.stdout.write(' '.repeat(65_000), () => reply({ ...receipt, more: ' '.repeat(600) }))",
  ],
])('a host that %s leaves the component to a person', async (_, script) => {
  await fake.say(script)
  const provider = await load()
  await expect(ask(provider)).rejects.toThrow(componentUnavailable)
  expect(JSON.parse(await readFile(inRoot('quarantine.json'), 'utf8'))).toMatchObject({ version: 1 })
  // The marker now refuses the request before a host is launched.
  await expect(ask(provider)).rejects.toThrow(componentUnavailable)
})

test('a run that failed and cleaned up is followed by another', async () => {
  const flag = join(fake.folder, 'failed')
  await mkdir(flag)
  // Each request launches the host again, so the flag on disk makes the first run alone fail. Exit
  // code 1 with a confirmed cleanup leaves no marker, and the second run may start.
  await fake.say(`const fails = existsSync(${JSON.stringify(flag)})
    if (fails) rmSync(${JSON.stringify(flag)}, { recursive: true })
    reply({ ...receipt, exitCode: fails ? 1 : 0 })`)
  const provider = await load()
  await expect(ask(provider)).rejects.toThrow(componentUnavailable)
  expect(await ask(provider)).toBe('{"widthPercent":22}')
})

test('a cancelled run ends when its host has', async () => {
  await fake.say(`process.stderr.write('started')
    const { value } = await stopped
    reply({ ...receipt, exitCode: value === 'cancel' ? 1 : 0 })`)
  const cancelled = new AbortController()
  const provider = await loadLocalCompletionProvider(fake.root, fake.host, {
    ...fake,
    platform: 'win32',
    launch(host) {
      const program = fake.launch(host)
      // Aborts on the host's first words, so the cancel meets a run under way.
      program.pipes[2].once('data', () => cancelled.abort(new Error('Not any more.')))
      return program
    },
  })
  // The reason of the abort comes out, not the sentence for an unavailable component.
  await expect(ask(provider, cancelled.signal)).rejects.toThrow('Not any more.')
  expect([inRoot('request.lease.json'), inRoot('quarantine.json')].map(existsSync)).toEqual([false, false])
})
