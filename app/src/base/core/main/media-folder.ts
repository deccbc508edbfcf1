import { constants } from 'node:fs'
import { chmod, copyFile, mkdir, open, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { StoredRecord } from './creator-record.ts'

/** Lies beside a file that its record may not name yet, or no longer. */
const MARK = '.loose'

export interface MediaFolderOptions {
  folder(creatorId: string): string
  /** The record that names the creator's files. */
  read(creatorId: string): Promise<StoredRecord<{ assets: readonly { fileName: string }[] }>>
}

/** The start of a file, which says what it holds. */
export async function headOf(path: string, bytes: number): Promise<Uint8Array> {
  const file = await open(path)
  try {
    const head = new Uint8Array(bytes)
    const { bytesRead } = await file.read(head, 0, bytes, 0)
    return head.subarray(0, bytesRead)
  } finally {
    await file.close()
  }
}

/** The copy is on the disk as a whole when this is done. */
async function copyWhole(from: string, to: string): Promise<void> {
  await copyFile(from, to, constants.COPYFILE_EXCL)
  // A copy is as write-protected as what was chosen.
  await chmod(to, 0o600)
  const file = await open(to, 'r+')
  try {
    await file.sync()
  } finally {
    await file.close()
  }
}

/**
 * The pictures, sounds and videos that creators have chosen, each creator's in a folder that holds nothing but the files
 * that their record names: also when a copy fails, or when the app ends in the middle of one.
 */
export class MediaFolder {
  readonly #options: MediaFolderOptions
  readonly #swept = new Map<string, Promise<void>>()

  constructor(options: MediaFolderOptions) {
    this.#options = options
  }

  /** Copies a file into the folder. `record` then writes it down; when that fails, the copy goes. */
  add<Result>(creatorId: string, from: string, fileName: string, record: () => Promise<Result>): Promise<Result> {
    return this.#whileLoose(creatorId, fileName, async () => {
      await copyWhole(from, join(this.#options.folder(creatorId), fileName))
      return record()
    })
  }

  /** Deletes a file once `strike` has taken it out of the record. */
  remove<Result>(creatorId: string, fileName: string, strike: () => Promise<Result>): Promise<Result> {
    return this.#whileLoose(creatorId, fileName, strike)
  }

  /** Clears up, once in a run of the app, what the last one left behind. */
  sweep(creatorId: string): Promise<void> {
    const known = this.#swept.get(creatorId)
    if (known) return known
    const swept = this.#sweep(creatorId).catch(() => {})
    this.#swept.set(creatorId, swept)
    return swept
  }

  async #whileLoose<Result>(creatorId: string, fileName: string, work: () => Promise<Result>): Promise<Result> {
    await this.sweep(creatorId)
    const folder = this.#options.folder(creatorId)
    await mkdir(folder, { recursive: true })
    // Without room for a mark there may still be room for the work, such as deleting a video.
    await writeFile(join(folder, fileName + MARK), '').catch(() => {})
    try {
      return await work()
    } finally {
      await this.#settle(creatorId, [fileName]).catch(() => {})
    }
  }

  async #sweep(creatorId: string): Promise<void> {
    const names = await readdir(this.#options.folder(creatorId))
    const marked = names.filter((name) => name.endsWith(MARK)).map((name) => name.slice(0, -MARK.length))
    if (marked.length > 0) await this.#settle(creatorId, marked)
  }

  async #settle(creatorId: string, fileNames: readonly string[]): Promise<void> {
    const { value, state } = await this.#options.read(creatorId)
    if (state !== 'intact') return
    const folder = this.#options.folder(creatorId)
    const named = new Set(value.assets.map(({ fileName }) => fileName))
    for (const fileName of fileNames) {
      if (!named.has(fileName)) await rm(join(folder, fileName), { force: true })
      await rm(join(folder, fileName + MARK), { force: true })
    }
  }
}
