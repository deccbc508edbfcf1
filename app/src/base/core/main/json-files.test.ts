/*
 * Runs `JsonFiles` against a real temporary folder, new for each test and deleted afterwards. The
 * tests start several writes without awaiting them, let some fail, and then read the folder
 * itself, so that leftovers show as well as contents.
 */
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { JsonFiles, type StoredJson } from './json-files.ts'

// The spies still call the real functions, so files do reach the disk.
vi.mock('node:fs/promises', { spy: true })

let folder = ''
let path = ''
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-files-'))
  path = join(folder, 'bridge.json')
})
afterEach(() => rm(folder, { recursive: true }))

test('writes in the order of the calls, each as the record was then', async () => {
  const files = new JsonFiles()
  const record = { step: 1 }
  // Not awaited: the record is altered while this write is pending. The refused write stands
  // between two good ones and must not hold up the last.
  const first = files.write(path, record)
  record.step = 2
  const refused = files.write(path, { step: 'refused' }, () => {
    throw new Error('Creator changed.')
  })
  const last = files.write(path, record)
  await first
  await expect(refused).rejects.toThrow('Creator changed.')
  await last
  expect(await readFile(path, 'utf8')).toBe('{\n  "step": 2\n}')
  expect(await readdir(folder)).toEqual(['bridge.json'])
  // Windows has no such permission bits. The mask drops the file type, which leaves reading and
  // writing for the owner alone.
  if (process.platform !== 'win32') expect((await stat(path)).mode & 0o777).toBe(0o600)
})

test('keeps a record that is saved over and over in one line', async () => {
  const files = new JsonFiles()
  await Promise.all([files.write(path, { activity: [] }), files.writeCompact(path, { activity: [{ id: 'alert-5' }] })])
  expect(await readFile(path, 'utf8')).toBe('{"activity":[{"id":"alert-5"}]}')
})

test('keeps the old file when a write is stopped at the last moment', async () => {
  const files = new JsonFiles()
  await files.write(path, 'old')
  let checks = 0
  const stopped = files.write(path, 'new', () => {
    checks += 1
    // The first check passes and the second throws, so the write is stopped after it has begun.
    // The old value must stand, with no temporary file beside it.
    if (checks === 2) throw new Error('Creator changed.')
  })
  await expect(stopped).rejects.toThrow('Creator changed.')
  expect(await files.read(path)).toEqual({ state: 'read', value: 'old' })
  expect(await readdir(folder)).toEqual(['bridge.json'])
})

test('removes what a save left that never came to its end, and nothing else', async () => {
  // A leftover carries the file's own name, a UUID and `.tmp`. The other file belongs to another
  // name and has no UUID, so it stays.
  await writeFile(`${path}.1b4e28ba-2fa1-11d2-883f-0016d3cca427.tmp`, '{"half')
  await writeFile(join(folder, 'other.json.tmp'), '')
  await new JsonFiles().write(path, 'new')
  expect((await readdir(folder)).sort()).toEqual(['bridge.json', 'other.json.tmp'])
})

test('writes nothing that it would never read again', async () => {
  const files = new JsonFiles()
  await files.write(path, 'old')
  // With its two quotes this text takes 16,777,218 bytes as JSON, which is refused before the old
  // file is touched.
  await expect(files.write(path, 'x'.repeat(16 * 1024 * 1024))).rejects.toThrow('Delete what you no longer use')
  expect(await files.read(path)).toEqual({ state: 'read', value: 'old' })
})

test('the last write of a quit is the one that stays, whatever was still being saved', async () => {
  for (let round = 0; round < 20; round += 1) {
    const files = new JsonFiles()
    const late = files.write(path, 'late').catch(() => {})
    // Each round lets the pending write get one turn of the event loop further, from 0 to 19, so
    // that `writeNow` cuts in at different stages. The late write may fail or succeed, but must
    // not land on top.
    for (let turns = 0; turns < round; turns += 1) await new Promise(setImmediate)
    files.writeNow(path, 'last')
    await late
    expect(await files.read(path)).toEqual({ state: 'read', value: 'last' })
  }
})

test('sets a file aside that it cannot read, before another takes its place', async () => {
  const files = new JsonFiles()
  // The closing brace is left out, so parsing fails and the file counts as damaged.
  await writeFile(path, '{"creatorId": "ada"')
  expect(await files.read(path)).toEqual({ state: 'unreadable', value: undefined, damaged: true })
  expect(await files.read(join(folder, 'missing.json'))).toEqual({ state: 'absent', value: undefined })
  await files.write(path, 'new')
  const aside = (await readdir(folder)).filter((name) => name.includes('unreadable'))
  expect(aside).toHaveLength(1)
  expect(await readFile(join(folder, aside[0]!), 'utf8')).toBe('{"creatorId": "ada"')
})

test('brings a record into form once for all who ask, until its file changes', async () => {
  const files = new JsonFiles()
  const form = vi.fn(({ value }: StoredJson) => ({ value }))
  const show = async () => (await files.readRecord(path, form)).value
  // Two readers at once share one call of `form`, even for a file that isn't there.
  expect(await Promise.all([show(), show()])).toEqual([undefined, undefined])
  expect(form).toHaveBeenCalledTimes(1)
  await files.write(path, 'ours')
  expect([await show(), await show()]).toEqual(['ours', 'ours'])
  expect(form).toHaveBeenCalledTimes(2)

  // The write hands over the finished value along with its `form`, so reading it back needs no
  // third call.
  await files.write(path, 'known', undefined, { normalize: form, value: { value: 'known' } })
  expect([await show(), await show()]).toEqual(['known', 'known'])
  expect(form).toHaveBeenCalledTimes(2)

  await new JsonFiles().write(path, 'theirs')
  // Another instance wrote the file, so this one wasn't told. With the clock a second ahead, it
  // must look at the file again.
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  expect(await show()).toBe('theirs')
  later.mockRestore()
})
