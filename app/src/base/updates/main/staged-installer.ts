import { readFile, rm, stat, writeFile } from 'node:fs/promises'
import { replaceFile, sha256File } from '../../core/main/index.ts'
import type { DesktopUpdate } from '../desktop-update.ts'
import { sameUpdateArtifact, trustedUpdateArtifact, type UpdateArtifact } from '../staged-update.ts'
import type { UpdatePlaces } from './update-places.ts'
import type { UpdateState } from './update-state.ts'

/** Whether the file is, byte for byte, what the service has announced. */
async function holds(path: string, { size, sha256 }: UpdateArtifact): Promise<boolean> {
  try {
    return (await stat(path)).size === size && (await sha256File(path)) === sha256.toLowerCase()
  } catch {
    return false
  }
}

/** The one installer that lies ready on this computer. It is looked at anew each time before it may run. */
export class StagedInstaller {
  readonly #places: UpdatePlaces
  readonly #state: UpdateState
  readonly #origin: string

  constructor(places: UpdatePlaces, state: UpdateState, origin: string) {
    this.#places = places
    this.#state = state
    this.#origin = origin
  }

  async verifiedStagedInstaller(update: DesktopUpdate): Promise<boolean> {
    try {
      const record = JSON.parse(await readFile(this.#places.staged, 'utf8')) as UpdateArtifact
      if (!trustedUpdateArtifact(record, this.#origin) || !sameUpdateArtifact(record, update)) return false
      if (!(await holds(this.#places.installer, record))) return false
      this.#state.staged = record
      return true
    } catch {
      return false
    }
  }

  /** Takes up an installer that an update left when it failed, so that it needn't be downloaded again. */
  async adopt(update: DesktopUpdate): Promise<boolean> {
    if (!(await holds(this.#places.installer, update))) return false
    await this.#note(update)
    return true
  }

  /** Puts a download in the installer's place, if it is what was announced. */
  async stage(file: string, update: DesktopUpdate): Promise<boolean> {
    if (!(await holds(file, update))) return false
    await this.forget()
    await replaceFile(file, this.#places.installer)
    await this.#note(update)
    return true
  }

  /** Leaves the installer where it is, but nothing runs it by itself any more. */
  async forget(): Promise<void> {
    this.#state.staged = undefined
    await rm(this.#places.staged, { force: true })
  }

  async #note(update: DesktopUpdate): Promise<void> {
    await writeFile(this.#places.staged, JSON.stringify(update))
    this.#state.staged = update
  }
}
