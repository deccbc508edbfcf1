/*
 * Checks when `JsonFiles` tells of saving trouble, and that it tells of each change once. Writes
 * go to a real temporary folder, while `statfs` is given invented free space and the interval that
 * looks at the disk is moved by hand. `told` gathers the news in order.
 */
import type { StatsFs } from 'node:fs'
import { mkdtemp, rm, statfs, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { JsonFiles } from './json-files.ts'

// Keeps the real functions but lets a test replace the answer of one of them, here `statfs`.
vi.mock('node:fs/promises', { spy: true })

let folder = ''
let path = ''
let files: JsonFiles
let told: string[]
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  folder = await mkdtemp(join(tmpdir(), 'qiv-files-'))
  path = join(folder, 'goals', 'ada.json')
  files = new JsonFiles()
  told = []
  files.trouble.changed.add((trouble) => told.push(trouble))
})
afterEach(async () => {
  vi.useRealTimers()
  await rm(folder, { recursive: true })
})

/**
 * Given to `write` to make it fail as on a full disk, whatever room the real one has.
 */
const full = () => {
  throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' })
}

test('tells once that the disk is full, and once that there is room again for what failed', async () => {
  await files.write(path, 'one')
  const disk = vi.mocked(statfs).mockResolvedValue({ bsize: 1, bavail: 1000 } as StatsFs)
  for (const _ of 'ab') await expect(files.write(path, 'a'.repeat(2000), full)).rejects.toThrow('disk is full')
  // A small file fits, but 1000 free bytes are still too few for the 2000 that failed, so the
  // trouble stays.
  await files.write(path, 'three')
  await vi.waitFor(() => expect(disk).toHaveBeenCalled())
  expect(told).toEqual(['full'])
  disk.mockResolvedValue({ bsize: 1, bavail: 3000 } as StatsFs)
  await files.append(`${path}.log`, 'four')
  await vi.waitFor(() => expect(told).toEqual(['full', 'none']))
})

test('tells that there is room again also when nothing is saved meanwhile', async () => {
  const disk = vi.mocked(statfs).mockResolvedValue({ bsize: 1, bavail: 0 } as StatsFs)
  await expect(files.write(path, 'one', full)).rejects.toThrow('disk is full')
  // Two looks at 5000 ms each, and both find no room.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(told).toEqual(['full'])
  disk.mockResolvedValue({ bsize: 1, bavail: 1000 } as StatsFs)
  await vi.advanceTimersByTimeAsync(10_000)
  // No timer is left: the look that finds room also ends the interval.
  expect([told, vi.getTimerCount()]).toEqual([['full', 'none'], 0])
})

test('tells that a file can’t be written though there is room, until it can', async () => {
  await writeFile(join(folder, 'goals'), 'A file stands where the folder should be.')
  await expect(files.write(path, 'one')).rejects.toThrow("didn't let Tavrin write its files")
  // Success with another file doesn't clear the refused one, which each look tries for itself.
  await files.write(join(folder, 'other.json'), 'two')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(told).toEqual(['refused'])
  await rm(join(folder, 'goals'))
  await vi.advanceTimersByTimeAsync(5000)
  await vi.waitFor(() => expect(told).toEqual(['refused', 'none']))
  // The interval is cleared only after the news is out, so it gets one more round to end.
  await vi.advanceTimersByTimeAsync(5000)
  expect(vi.getTimerCount()).toBe(0)
})
