import { copyFile, link, mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { normalizeOverlayStudioConfig } from '../overlay-studio-config.ts'
import { readProjects } from '../placed-projects.ts'
import { type CreatorFolder, creatorFolder } from './creator-folder.ts'

/** Both names stand for one file where the disk can do that, so that a hand-over needs no room and is done at once. */
async function shareFile(from: string, to: string): Promise<void> {
  await rm(to, { force: true })
  await link(from, to).catch(() => copyFile(from, to))
}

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
    if ((await this.#adopts()) !== adopt) await this.#core.files.write(this.#pendingState, { adopt })
  }

  async #adopts(): Promise<boolean> {
    return record((await this.#core.files.read(this.#pendingState)).value).adopt === true
  }

  /** Leaves nothing of the creator before for whoever uses this computer next. */
  async prepareCleanPendingOverlayStudioScope(): Promise<void> {
    await this.#core.files.write(this.#folder.config, readProjects(undefined))
    await this.setAdoption(false)
    await rm(this.#folder.assets, { recursive: true, force: true })
  }

  /** What couldn't be handed over stays marked, to be tried again. */
  async adoptPendingOverlayStudioScope(creatorId: string): Promise<void> {
    if (!creatorId || !(await this.#adopts())) return
    if (await this.#handOver(creatorFolder(this.#core.profile.userData, creatorId))) await this.setAdoption(false)
  }

  /** Answers whether the creator has a design now. One who had one before keeps it. */
  async #handOver(target: CreatorFolder): Promise<boolean> {
    const { files } = this.#core
    if ((await files.read(target.config)).state !== 'absent') return true
    const source = await files.read(this.#folder.config)
    if (source.state !== 'read') return source.state === 'absent'
    const config = normalizeOverlayStudioConfig(source.value)
    await mkdir(target.assets, { recursive: true })
    for (const { fileName } of config.assets) {
      await shareFile(join(this.#folder.assets, fileName), join(target.assets, fileName)).catch((error) => {
        // One picture that is gone must not keep the design from its creator.
        if (error.code !== 'ENOENT') throw error
      })
    }
    await files.write(target.config, config)
    return true
  }
}
