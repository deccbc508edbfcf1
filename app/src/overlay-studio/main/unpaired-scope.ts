import { copyFile, mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Core } from '../../core/main/index.ts'
import { record } from '../../core/normalize.ts'
import { normalizeOverlayStudioConfig } from '../overlay-studio-config.ts'
import { type CreatorFolder, creatorFolder } from './creator-folder.ts'

/**
 * The overlays of a computer that is nobody's yet. The first creator who pairs takes over what was made there. A scope
 * that doesn't exist reads as the default design, so there is nothing to set up.
 */
export class UnpairedScope {
  readonly #core: Core
  readonly #folder: CreatorFolder
  readonly #pendingState: string

  constructor(core: Core) {
    this.#core = core
    this.#folder = creatorFolder(core.profile.userData, '')
    this.#pendingState = join(dirname(this.#folder.config), 'pending-state.json')
  }

  /** Says whether the next creator takes the design over. */
  async setAdoption(adopt: boolean): Promise<void> {
    await this.#core.files.write(this.#pendingState, { adopt })
  }

  /** Leaves nothing of the creator before for whoever uses this computer next. */
  async prepareCleanPendingOverlayStudioScope(): Promise<void> {
    await this.#core.files.write(this.#folder.config, normalizeOverlayStudioConfig(undefined))
    await this.setAdoption(false)
    await rm(this.#folder.assets, { recursive: true, force: true })
  }

  async adoptPendingOverlayStudioScope(creatorId: string): Promise<void> {
    if (!creatorId) return
    const { value } = await this.#core.files.read(this.#pendingState)
    if (record(value).adopt !== true) return
    await this.#copyTo(creatorFolder(this.#core.profile.userData, creatorId))
    await this.setAdoption(false)
  }

  /** A creator who already has a design keeps it. */
  async #copyTo(target: CreatorFolder): Promise<void> {
    const { files } = this.#core
    if ((await files.read(target.config)).state !== 'absent') return
    const source = await files.read(this.#folder.config)
    if (source.state !== 'read') return
    const config = normalizeOverlayStudioConfig(source.value)
    await mkdir(target.assets, { recursive: true })
    for (const { fileName } of config.assets) {
      // One picture that is gone must not keep the design from its creator.
      await copyFile(join(this.#folder.assets, fileName), join(target.assets, fileName)).catch(() => {})
    }
    await files.write(target.config, config)
  }
}
