import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { record } from '../../../base/core/normalize.ts'
import { isRunId } from '../prepared-graphics.ts'

/** Says that a folder is ours, so that no other is ever deleted. */
const MARKER = 'prepared.json'
const KIND = 'qiv-broadcast-prepared'

export async function writeRunMarker(folder: string, id: string): Promise<void> {
  await mkdir(folder)
  await writeFile(join(folder, MARKER), JSON.stringify({ kind: KIND, version: 1, id }), { mode: 0o600 })
}

async function isRunFolder(directory: string, name: string): Promise<boolean> {
  try {
    const { kind, version, id } = record(JSON.parse(await readFile(join(directory, name, MARKER), 'utf8')))
    return kind === KIND && version === 1 && id === name
  } catch {
    return false
  }
}

/** Deletes the copies that an app left behind which didn't end by itself. */
export async function removeStaleRuns(directory: string): Promise<void> {
  await mkdir(directory, { recursive: true })
  for (const entry of await readdir(directory, { withFileTypes: true })) {
    if (!entry.isDirectory() || !isRunId(entry.name) || !(await isRunFolder(directory, entry.name))) continue
    await rm(join(directory, entry.name), { recursive: true, force: true })
  }
}
