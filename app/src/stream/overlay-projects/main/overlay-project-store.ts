import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import {
  type AccountScope,
  type Core,
  CreatorRecord,
  MediaFolder,
  type StoredRecord,
} from '../../../base/core/main/index.ts'
import { preserveCountdownRuns } from '../countdown-runs.ts'
import { keepSame } from '../keep-same.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig, withOpenLayout } from '../overlay-studio-config.ts'
import { placedProjects } from '../placed-projects.ts'
import { projectOf } from '../project-layout.ts'
import { projectBrowserRedirect, withBrowserSlugs } from '../project-links.ts'
import { withEdit } from '../with-edit.ts'
import { type CreatorFolder, creatorFolder } from './creator-folder.ts'
import { DesignReviews } from './design-reviews.ts'
import { UnpairedScope } from './unpaired-scope.ts'

/** What a change replaces in the saved configuration. */
export type Change = (saved: OverlayStudioConfig) => Partial<OverlayStudioConfig>

const outdated = 'Your projects have changed since they were opened here. Save again.'
export const unreadableProjects = 'Your saved projects could not be read, so they were left as they are.'

const MOST_SHOWN = 20

/**
 * What is to be saved. Whoever changes the projects, or opens another, has the open one at the top: what that one lacks
 * doesn't stay there from the one before.
 */
function nextOf(saved: OverlayStudioConfig, changed: OverlayStudioConfig): OverlayStudioConfig {
  const next = keepSame(saved, withBrowserSlugs(placedProjects(changed), saved))
  if (next.scenes === saved.scenes && next.activeScene === saved.activeScene) return next
  return keepSame(saved, withOpenLayout(next, projectOf(next, next.activeScene)))
}

/** Reads and writes creators' overlay configurations. */
export class OverlayProjectStore {
  /** Told of each saved change, whoever made it. */
  readonly saved = new Listeners<OverlayStudioConfig>()
  readonly unpaired: UnpairedScope
  readonly reviews = new DesignReviews()
  readonly media = new MediaFolder({
    folder: (creatorId) => this.folder(creatorId).assets,
    read: (creatorId) => this.read(creatorId),
  })
  readonly #core: Core
  readonly #record: CreatorRecord<OverlayStudioConfig>
  /** What windows were shown last, by revision. */
  readonly #shown = new Map<unknown, OverlayStudioConfig>()
  /** Read where nothing is saved yet, or not where each widget stands. */
  readonly #unplaced = new WeakSet<OverlayStudioConfig>()
  #revision = 0

  constructor(core: Core) {
    this.#core = core
    this.unpaired = new UnpairedScope(core)
    this.#record = new CreatorRecord(core, {
      file: (creatorId) => this.folder(creatorId).config,
      normalize: (stored) => {
        const saved = normalizeOverlayStudioConfig(stored)
        const placed = placedProjects(saved)
        const config = keepSame(undefined, placed)
        if (placed !== saved) this.#unplaced.add(config)
        return config
      },
      frozen: true,
      unreadable: unreadableProjects,
      creatorChanged: 'Your account changed. Open the project again.',
    })
  }

  folder(creatorId = this.#core.account.creatorId): CreatorFolder {
    return creatorFolder(this.#core.profile.userData, creatorId)
  }

  /** There is always something to draw: while the file can't be read, what was read last; else the default. */
  async load(creatorId?: string): Promise<OverlayStudioConfig> {
    return (await this.#record.look(creatorId)).value
  }

  /** Where a page lies whose address names a project by its readable name. */
  async projectBrowserRedirect(address: URL): Promise<string | undefined> {
    return projectBrowserRedirect(address, (await this.load()).scenes)
  }

  /** What is saved now, and whether it could be read. */
  read(creatorId?: string): Promise<StoredRecord<OverlayStudioConfig>> {
    return this.#record.read(creatorId)
  }

  /** Saves at once where each widget stands: nothing moves it from there but its creator, also in the next release. */
  async keepPlaces(scope: AccountScope): Promise<void> {
    await this.#record.change((saved) => (this.#unplaced.has(saved) ? Object.freeze({ ...saved }) : saved), scope)
  }

  /** Throws when another creator has taken over. */
  check(scope: AccountScope): void {
    this.#record.check(scope)
  }

  /** Changes the saved configuration for a feature of this process. */
  update(scope: AccountScope, change: Change): Promise<OverlayStudioConfig> {
    return this.#change(scope, (saved) => normalizeOverlayStudioConfig({ ...saved, ...change(saved) }))
  }

  /**
   * Lays the fields that a window has edited over the saved ones. The window may not know yet what happened since: a
   * countdown that runs, and pictures that came or went, stay as they are saved. An edit of a state that nobody knows any
   * more is refused: the window then reads what is saved before it tries again. `confirm` throws to keep the result from
   * being saved.
   */
  save(
    scope: AccountScope,
    { revision, ...edit }: Partial<OverlayStudioConfig>,
    confirm?: (next: OverlayStudioConfig) => Promise<unknown>,
  ): Promise<OverlayStudioConfig> {
    return this.#change(scope, async (saved) => {
      const shown = this.#shown.get(revision)
      if (revision !== undefined && !shown) throw new Error(outdated)
      const edited = withEdit(saved, normalizeOverlayStudioConfig({ ...saved, ...edit }), shown)
      const next = preserveCountdownRuns(saved, edited)
      await confirm?.(next)
      return next
    })
  }

  /** The configuration as a window gets it: its next edit is laid over what has changed since. */
  forWindow(config: OverlayStudioConfig): OverlayStudioConfig & { revision: number } {
    this.#revision += 1
    const shown = keepSame(this.#shown.get(this.#revision - 1), config)
    this.#shown.set(this.#revision, shown)
    forgetOldest(this.#shown, MOST_SHOWN)
    return { ...shown, revision: this.#revision }
  }

  async #change(
    scope: AccountScope,
    change: (saved: OverlayStudioConfig) => OverlayStudioConfig | Promise<OverlayStudioConfig>,
  ): Promise<OverlayStudioConfig> {
    if (!scope.creatorId) await this.unpaired.setAdoption(true)
    const config = await this.#record.change(async (saved) => nextOf(saved, await change(saved)), scope)
    void this.saved.tell(config)
    return config
  }
}
