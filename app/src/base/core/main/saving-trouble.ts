import { mkdir, open, rm, statfs } from 'node:fs/promises'
import { dirname } from 'node:path'
import { Listeners } from '../listeners.ts'
import { isOutOfRoom, isRefused } from './not-saved.ts'

/** While something can't be saved, the disk is looked at so often. */
const LOOK_MS = 5000

type Trouble = 'full' | 'refused' | 'none'

/** A file is replaced by a new one from the same folder. */
async function canReplace(file: string): Promise<boolean> {
  const trial = `${file}.trial.tmp`
  try {
    await mkdir(dirname(file), { recursive: true })
    await (await open(trial, 'w')).close()
    await rm(trial)
    const known = await open(file, 'r+').catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error
    })
    await known?.close()
    return true
  } catch {
    return false
  }
}

/** Knows from what becomes of the writes whether the disk takes any more. */
export class SavingTrouble {
  /** Told what keeps files from being saved, and "none" once that is over. */
  readonly changed = new Listeners<Trouble>()
  /** Bytes of the largest write that has failed for want of room. */
  #lacking = 0
  /** Files that the computer didn't let the app write, though there is room. */
  readonly #refused = new Set<string>()
  #folder = ''
  #told: Trouble = 'none'

  failed(file: string, size: number, error: unknown): void {
    if (isOutOfRoom(error)) this.#lacking = Math.max(this.#lacking, size, 1)
    else if (isRefused(error)) this.#refused.add(file)
    else return
    this.#folder = dirname(file)
    // Whoever has mended it is told so, also when there is nothing to save for a while.
    if (this.#told === 'none') {
      const look = setInterval(async () => {
        await this.#look()
        if (this.#told === 'none') clearInterval(look)
      }, LOOK_MS).unref()
    }
    this.#tell()
  }

  async saved(file: string): Promise<void> {
    if (this.#told === 'none') return
    this.#refused.delete(file)
    await this.#look()
  }

  async #look(): Promise<void> {
    for (const file of this.#refused) if (await canReplace(file)) this.#refused.delete(file)
    // A small file is saved on a disk that has no room for a larger one.
    const disk = this.#lacking > 0 ? await statfs(this.#folder).catch(() => undefined) : undefined
    if (!disk || disk.bavail * disk.bsize > this.#lacking) this.#lacking = 0
    this.#tell()
  }

  #tell(): void {
    const trouble: Trouble = this.#lacking > 0 ? 'full' : this.#refused.size > 0 ? 'refused' : 'none'
    if (trouble === this.#told) return
    this.#told = trouble
    void this.changed.tell(trouble)
  }
}
