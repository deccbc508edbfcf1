import { randomUUID } from 'node:crypto'
import { copyFile, mkdir, open, readFile, rename, rm, stat } from 'node:fs/promises'
import { dirname, resolve } from 'node:path'
import { wait } from '../wait.ts'

/** Virus scanners and indexers hold a file for a moment; a rename over it is worth these waits, in milliseconds. */
const RENAME_WAITS = [25, 50, 100, 200, 400]
const HELD_BY_ANOTHER = new Set(['EBUSY', 'EPERM', 'EACCES'])
const LARGEST_FILE = 16 * 1024 * 1024

export interface StoredJson {
  /** "unreadable": the file is there, but is locked, too large or no JSON. Its bytes are kept. */
  state: 'absent' | 'unreadable' | 'read'
  value: unknown
  /** An unreadable file was read in full, but is no JSON: nothing will ever read it. */
  damaged?: boolean
}

async function replaceFile(from: string, to: string): Promise<void> {
  for (const pause of [...RENAME_WAITS, undefined]) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (pause === undefined || !HELD_BY_ANOTHER.has((error as NodeJS.ErrnoException).code ?? '')) throw error
      await wait(pause)
    }
  }
}

/** Puts the text in the file's place as a whole or not at all. */
async function writeWhole(path: string, body: string, check: () => void): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  const sibling = `${path}.${randomUUID()}.tmp`
  try {
    const file = await open(sibling, 'wx', 0o600)
    try {
      await file.writeFile(body)
      await file.sync()
    } finally {
      await file.close()
    }
    check()
    await replaceFile(sibling, path)
  } catch (error) {
    await rm(sibling, { force: true })
    throw error
  }
}

/**
 * The one reader and writer of the app's JSON files. Writes of one file run in the order in which they were asked for;
 * a failed one leaves the old file and doesn't hold up the next. A file that exists but can't be read is set aside
 * before anything replaces it.
 */
export class JsonFiles {
  readonly #last = new Map<string, Promise<void>>()
  readonly #unreadable = new Set<string>()

  async read(path: string, largest = LARGEST_FILE): Promise<StoredJson> {
    const file = resolve(path)
    try {
      if ((await stat(file)).size > largest) throw new Error('The file is larger than this program writes it.')
      const value: unknown = JSON.parse(await readFile(file, 'utf8'))
      this.#unreadable.delete(file)
      return { state: 'read', value }
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { state: 'absent', value: undefined }
      this.#unreadable.add(file)
      return { state: 'unreadable', value: undefined, damaged: error instanceof SyntaxError }
    }
  }

  /**
   * Turns the record into text at once, so later changes of it never leak into this write. `check` runs before the work
   * and again right before the file is replaced; it throws to stop the write.
   */
  write(path: string, value: unknown, check: () => void = () => {}): Promise<void> {
    const file = resolve(path)
    const body = JSON.stringify(value, undefined, 2)
    const write = (this.#last.get(file) ?? Promise.resolve()).then(async () => {
      check()
      await this.#setAside(file)
      await writeWhole(file, body, check)
    })
    const settled = write.catch(() => {})
    this.#last.set(file, settled)
    settled.then(() => {
      if (this.#last.get(file) === settled) this.#last.delete(file)
    })
    return write
  }

  async #setAside(file: string): Promise<void> {
    if (!this.#unreadable.has(file)) return
    await copyFile(file, `${file}.unreadable-${Date.now()}`).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error
    })
    this.#unreadable.delete(file)
  }
}
