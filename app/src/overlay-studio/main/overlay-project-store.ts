import { type AccountScope, type Core, CreatorRecord } from '../../core/main/index.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../overlay-studio-config.ts'
import { type CreatorFolder, creatorFolder } from './creator-folder.ts'

/** What a change replaces in the saved configuration. */
export type Change = (saved: OverlayStudioConfig) => Partial<OverlayStudioConfig>

/** Reads and writes creators' overlay configurations. */
export class OverlayProjectStore {
  readonly #core: Core
  readonly #record: CreatorRecord<OverlayStudioConfig>

  constructor(core: Core) {
    this.#core = core
    this.#record = new CreatorRecord(core, {
      file: (creatorId) => this.folder(creatorId).config,
      normalize: normalizeOverlayStudioConfig,
      unreadable: 'Your saved projects could not be read, so they were left as they are.',
      creatorChanged: 'Your account changed. Open the project again.',
    })
  }

  folder(creatorId = this.#core.account.creatorId): CreatorFolder {
    return creatorFolder(this.#core.profile.userData, creatorId)
  }

  /** A file that can't be read reads as the default, so that there is always something to draw. */
  load(creatorId?: string): Promise<OverlayStudioConfig> {
    return this.#record.load(creatorId)
  }

  update(scope: AccountScope, change: Change): Promise<OverlayStudioConfig> {
    return this.#record.change((saved) => normalizeOverlayStudioConfig({ ...saved, ...change(saved) }), scope)
  }
}
