import { randomUUID } from 'node:crypto'
import {
  closeSync,
  copyFileSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { appendFile, copyFile, mkdir, open, readdir, readFile, rename, rm, stat } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { forgetOldest } from '../forget-oldest.ts'
import { wait } from '../wait.ts'
import { notSaved } from './not-saved.ts'
import { SavingTrouble } from './saving-trouble.ts'

/** Virus scanners and indexers hold a file for a moment; a rename over it is worth these waits, in milliseconds. */
const RENAME_WAITS = [25, 50, 100, 200, 400]
const HELD_BY_ANOTHER = new Set(['EBUSY', 'EPERM', 'EACCES'])
const LARGEST_FILE = 16 * 1024 * 1024
/** A larger file would be written, but never read again. */
const tooMuch = 'There is more to save than this program can read again. Delete what you no longer use.'
const MOST_RECORDS = 20
/** How long a record is shown without a look at its file. */
const CHECKED_MS = 250

export interface ReadOptions {
  /** In bytes. */
  largest?: number
  /** For a file that is read piece by piece. Throws a `SyntaxError` where it is no JSON. */
  parse?(body: Buffer): unknown
}

export interface StoredJson {
  /** "unreadable": the file is there, but is locked, too large or no JSON. Its bytes are kept. */
  state: 'absent' | 'unreadable' | 'read'
  value: unknown
  /** An unreadable file was read in full, but is no JSON: nothing will ever read it. */
  damaged?: boolean
}

/** What `readRecord` would make of a file with this function. */
export interface ShownRecord {
  normalize: unknown
  value: unknown
}

interface KnownRecord extends ShownRecord {
  checkedAt: number
  stamp: string
}

interface Look {
  began: number
  normalize: unknown
  value: Promise<unknown>
}

const parseWhole = (body: Buffer): unknown => JSON.parse(body.toString())

/** Differs after every write, since each puts a new file in the old one's place. Empty while there is no file. */
async function stampOf(file: string): Promise<string> {
  const found = await stat(file).catch(() => undefined)
  return found ? `${found.ino} ${found.size} ${found.mtimeMs}` : ''
}

export async function replaceFile(from: string, to: string): Promise<void> {
  for (const pause of [...RENAME_WAITS, undefined]) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (pause === undefined || !HELD_BY_ANOTHER.has((error as NodeJS.ErrnoException).code ?? '')) throw error
      await wait(pause)
    }
  }
}

const asideOf = (file: string) => `${file}.unreadable-${Date.now()}`

export function logValues(body: string): unknown[] {
  return body.split('\n').flatMap((line) => {
    try {
      return [JSON.parse(line)]
    } catch {
      return []
    }
  })
}

const siblingOf = (file: string) => `${file}.${randomUUID()}.tmp`

const siblingsAmong = (names: readonly string[], file: string) =>
  names
    .filter((name) => name.startsWith(`${basename(file)}.`) && name.endsWith('.tmp'))
    .map((name) => join(dirname(file), name))

/** A save that was cut off by the end of the process has left its sibling behind. */
async function removeLeftovers(file: string): Promise<void> {
  const names = await readdir(dirname(file)).catch(() => [])
  await Promise.all(siblingsAmong(names, file).map((path) => rm(path, { force: true })))
}

/** The same as `writeWhole`, for a process that ends before anything could be waited for. */
function writeWholeNow(path: string, body: string): void {
  mkdirSync(dirname(path), { recursive: true })
  // A save on its way can no longer take this one's place.
  for (const sibling of siblingsAmong(readdirSync(dirname(path)), path)) rmSync(sibling, { force: true })
  const sibling = siblingOf(path)
  const file = openSync(sibling, 'wx', 0o600)
  try {
    writeFileSync(file, body)
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
  renameSync(sibling, path)
}

/** Puts the parts in the file's place as a whole or not at all. */
async function writeWhole(path: string, parts: readonly (string | Buffer)[], check: () => void): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  const sibling = siblingOf(path)
  try {
    const file = await open(sibling, 'wx', 0o600)
    try {
      for (const part of parts) await file.writeFile(part)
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
  readonly trouble = new SavingTrouble()
  readonly #last = new Map<string, Promise<void>>()
  readonly #unreadable = new Set<string>()
  readonly #tidied = new Set<string>()
  /** Had their last write. */
  readonly #closed = new Set<string>()
  readonly #records = new Map<string, KnownRecord>()
  /** Looks at records that aren't over yet. Many sources ask in the same moment. */
  readonly #looks = new Map<string, Look>()

  async read(path: string, { largest = LARGEST_FILE, parse = parseWhole }: ReadOptions = {}): Promise<StoredJson> {
    const file = resolve(path)
    try {
      if ((await stat(file)).size > largest) throw new Error('The file is larger than this program writes it.')
      const value: unknown = await parse(await readFile(file))
      this.#unreadable.delete(file)
      return { state: 'read', value }
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { state: 'absent', value: undefined }
      this.#unreadable.add(file)
      return { state: 'unreadable', value: undefined, damaged: error instanceof SyntaxError }
    }
  }

  /**
   * Reads a record to show it, again and again, as many browser sources do. It is parsed and brought into form only when
   * the file has changed. What this answers may be as many milliseconds old as `old` allows.
   */
  async readRecord<Value>(path: string, normalize: (stored: StoredJson) => Value, old = CHECKED_MS): Promise<Value> {
    const file = resolve(path)
    const now = performance.now()
    const known = this.#records.get(file)
    if (known?.normalize === normalize && now - known.checkedAt < old) return known.value as Value
    const look = this.#looks.get(file)
    if (look?.normalize === normalize && now - look.began < old) return look.value as Promise<Value>
    const value = this.#lookAt(file, normalize)
    const begun: Look = { began: now, normalize, value }
    this.#looks.set(file, begun)
    try {
      return await value
    } finally {
      if (this.#looks.get(file) === begun) this.#looks.delete(file)
    }
  }

  async #lookAt<Value>(file: string, normalize: (stored: StoredJson) => Value): Promise<Value> {
    const checkedAt = performance.now()
    const known = this.#records.get(file)
    const stamp = await stampOf(file)
    if (known?.normalize === normalize && known.stamp === stamp) {
      known.checkedAt = checkedAt
      return known.value as Value
    }
    const stored = await this.read(file)
    const value = normalize(stored)
    this.#records.delete(file)
    // What can't be read now may be readable in a moment.
    if (stored.state !== 'unreadable') this.#records.set(file, { checkedAt, stamp, normalize, value })
    forgetOldest(this.#records, MOST_RECORDS)
    return value
  }

  /**
   * Turns the record into text at once, so later changes of it never leak into this write. `check` runs before the work
   * and again right before the file is replaced; it throws to stop the write. With `shown`, `readRecord` answers that
   * until the file changes again, and needn't read what was just written.
   */
  write(path: string, value: unknown, check: () => void = () => {}, shown?: ShownRecord): Promise<void> {
    return this.#replace(resolve(path), JSON.stringify(value, undefined, 2), check, shown)
  }

  /** For long records that are saved over and over and read by nobody but the app. */
  writeCompact(path: string, value: unknown, check: () => void = () => {}, shown?: ShownRecord): Promise<void> {
    return this.#replace(resolve(path), JSON.stringify(value), check, shown)
  }

  /** For a record that may grow beyond the others and whose owner keeps parts of it as text. Tell `read` of its size. */
  writeParts(path: string, parts: readonly Buffer[], check: () => void = () => {}): Promise<void> {
    return this.#write(resolve(path), parts, check)
  }

  /**
   * For the last moment of a quit, when nothing can be waited for (`core.quit.onEnd`). What was still being saved of this
   * file is dropped. Everything else that must be saved has its place in the quit's second step.
   */
  writeNow(path: string, value: unknown): void {
    const file = resolve(path)
    this.#closed.add(file)
    if (this.#unreadable.has(file)) copyFileSync(file, asideOf(file))
    writeWholeNow(file, JSON.stringify(value))
  }

  /** Adds one value to a log, in the order of the calls. It survives the sudden end of the app. */
  append(path: string, value: unknown): Promise<void> {
    const file = resolve(path)
    const line = `${JSON.stringify(value)}\n`
    const add = () => appendFile(file, line, { mode: 0o600 })
    return this.#inTurn(file, line.length, () =>
      add().catch(async (error: NodeJS.ErrnoException) => {
        if (error.code !== 'ENOENT') throw error
        await mkdir(dirname(file), { recursive: true })
        await add()
      }),
    )
  }

  /** What `append` has added; a line that was cut off is left out. */
  async readLog(path: string): Promise<unknown[]> {
    return logValues(await readFile(path, 'utf8').catch(() => ''))
  }

  /** What lies in a folder, for records that are made of several files. */
  async names(folder: string): Promise<string[]> {
    return readdir(folder).catch(() => [])
  }

  /** Takes a file out of the way that its owner can't read. It stays beside its old place. */
  async renew(path: string, read: () => Promise<unknown>): Promise<void> {
    const isLost = await read().then(
      () => false,
      () => true,
    )
    const file = resolve(path)
    if (isLost) await this.#inTurn(file, 0, () => replaceFile(file, asideOf(file)))
  }

  async remove(path: string): Promise<void> {
    await rm(path, { force: true })
  }

  #replace(file: string, body: string, check: () => void, shown?: ShownRecord): Promise<void> {
    if (Buffer.byteLength(body) > LARGEST_FILE) return Promise.reject(new Error(tooMuch))
    return this.#write(file, [body], check, shown)
  }

  #write(file: string, parts: readonly (string | Buffer)[], check: () => void, shown?: ShownRecord): Promise<void> {
    const size = parts.reduce((sum, { length }) => sum + length, 0)
    return this.#inTurn(file, size, async () => {
      check()
      await this.#tidy(file)
      await this.#setAside(file)
      await writeWhole(file, parts, () => {
        check()
        if (this.#closed.has(file)) throw new Error('The app has ended.')
      })
      this.#records.delete(file)
      this.#looks.delete(file)
      if (shown) this.#records.set(file, { checkedAt: 0, stamp: await stampOf(file), ...shown })
    })
  }

  #inTurn(file: string, size: number, work: () => Promise<void>): Promise<void> {
    const write = (this.#last.get(file) ?? Promise.resolve()).then(work).catch((error) => {
      this.trouble.failed(file, size, error)
      throw notSaved(error)
    })
    write.then(
      () => this.trouble.saved(file),
      () => {},
    )
    const settled = write.catch(() => {})
    this.#last.set(file, settled)
    settled.then(() => {
      if (this.#last.get(file) === settled) this.#last.delete(file)
    })
    return write
  }

  async #tidy(file: string): Promise<void> {
    if (this.#tidied.has(file)) return
    this.#tidied.add(file)
    await removeLeftovers(file)
  }

  async #setAside(file: string): Promise<void> {
    if (!this.#unreadable.has(file)) return
    await copyFile(file, asideOf(file)).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error
    })
    this.#unreadable.delete(file)
  }
}
