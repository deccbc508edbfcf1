import { readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { OverlayProjectStore } from './overlay-project-store.ts'

const MARK = '.loose'

/**
 * Keeps media folders free of files that no configuration names, also when the app ends while one is copied or deleted.
 * Such a file has a mark beside it for as long as the work on it goes on.
 */
export class LooseFiles {
  readonly #projects: OverlayProjectStore
  readonly #swept = new Map<string, Promise<void>>()

  constructor(projects: OverlayProjectStore) {
    this.#projects = projects
  }

  /** Runs work that adds the file to the configuration or takes it out, and deletes the file if nothing names it then. */
  async whileLoose<Result>(creatorId: string, fileName: string, work: () => Promise<Result>): Promise<Result> {
    await this.sweep(creatorId)
    const mark = join(this.#projects.folder(creatorId).assets, fileName + MARK)
    // Without room for a mark there may still be room for the work, such as deleting a video.
    await writeFile(mark, '').catch(() => {})
    try {
      return await work()
    } finally {
      await this.#settle(creatorId, [fileName]).catch(() => {})
    }
  }

  /** Clears up, once in a run of the app, what the last one left behind. */
  sweep(creatorId: string): Promise<void> {
    const known = this.#swept.get(creatorId)
    if (known) return known
    const swept = this.#sweep(creatorId).catch(() => {})
    this.#swept.set(creatorId, swept)
    return swept
  }

  async #sweep(creatorId: string): Promise<void> {
    const names = await readdir(this.#projects.folder(creatorId).assets)
    const marked = names.filter((name) => name.endsWith(MARK)).map((name) => name.slice(0, -MARK.length))
    if (marked.length > 0) await this.#settle(creatorId, marked)
  }

  async #settle(creatorId: string, fileNames: readonly string[]): Promise<void> {
    const { value, state } = await this.#projects.read(creatorId)
    if (state !== 'intact') return
    const folder = this.#projects.folder(creatorId).assets
    const named = new Set(value.assets.map(({ fileName }) => fileName))
    for (const fileName of fileNames) {
      if (!named.has(fileName)) await rm(join(folder, fileName), { force: true })
      await rm(join(folder, fileName + MARK), { force: true })
    }
  }
}
