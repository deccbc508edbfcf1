import { inTurn } from '../../core/in-turn.ts'
import type { AccountScope, Core, StoredJson } from '../../core/main/index.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../overlay-studio-config.ts'
import { type CreatorFolder, creatorFolder } from './creator-folder.ts'

/** What a change replaces in the saved configuration. */
export type Change = (saved: OverlayStudioConfig) => Partial<OverlayStudioConfig>

function storedConfig({ value }: StoredJson): OverlayStudioConfig {
  return normalizeOverlayStudioConfig(value)
}

/** Reads and writes creators' overlay configurations. */
export class OverlayProjectStore {
  readonly #core: Core
  readonly #inTurn = inTurn()

  constructor(core: Core) {
    this.#core = core
  }

  folder(creatorId = this.#core.account.creatorId): CreatorFolder {
    return creatorFolder(this.#core.profile.userData, creatorId)
  }

  /** A damaged file reads as the default, so that there is always something to draw. */
  load(creatorId?: string): Promise<OverlayStudioConfig> {
    return this.#core.files.readRecord(this.folder(creatorId).config, storedConfig)
  }

  /** Changes run one after another, so that none is built on a configuration that another is replacing. */
  update(scope: AccountScope, change: Change): Promise<OverlayStudioConfig> {
    return this.#inTurn(() => this.#update(scope, change))
  }

  async #update(scope: AccountScope, change: Change): Promise<OverlayStudioConfig> {
    const { config } = this.folder(scope.creatorId)
    const { state, value } = await this.#core.files.read(config)
    if (state === 'unreadable') {
      throw new Error('Your saved projects could not be read, so they were left as they are.')
    }
    const saved = normalizeOverlayStudioConfig(value)
    const next = normalizeOverlayStudioConfig({ ...saved, ...change(saved) })
    await this.#core.files.write(config, next, () => {
      if (!scope.current()) throw new Error('Your account changed. Open the project again.')
    })
    return next
  }
}
