/*
 * Answers the bridge calls of the pack library and gives the stream the ids of the installed
 * packs. A call first turns the creator's id into a scope, whose check is repeated after waits and
 * handed on to the store, so that work begun for one creator doesn't go on for another. Changes go
 * through that creator's store, and the answer is then read afresh by statusOf. That same read
 * refreshes the map of installed ids, from which the live part answers without waiting.
 */
import { rm, writeFile } from 'node:fs/promises'
import type { Core } from '../../../base/core/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import type { OverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { designPacksBridge } from '../bridge.ts'
import { countdownPack, countdownPackId, DESIGN_PACKS, type DesignPackStatus, packBytes } from '../design-pack.ts'
import { applyCountdownDesign } from '../packed-project.ts'
import { readBoundedPack } from './pack-file.ts'
import { DesignPackStore } from './pack-store.ts'

const filter = { name: 'QIV design pack', extensions: ['qivpack'] }

/** Never in place of another file. What couldn't be written in full doesn't stay. */
async function savePack(path: string): Promise<void> {
  try {
    // The flag makes the write fail when the path exists, in one step with creating the file, so
    // nothing can slip in between a test and the write.
    await writeFile(path, packBytes(countdownPack), { flag: 'wx' })
  } catch (error) {
    // Has to come before the removal below: in this case the file belongs to somebody else and
    // must stay.
    if ((error as NodeJS.ErrnoException).code === 'EEXIST')
      throw new Error('A file already exists there. Choose a different pack filename.')
    await rm(path, { force: true }).catch(() => {})
    throw new Error('Could not save the pack file. Choose a writable folder.')
  }
}

/** Keeps the design packs of each creator beside their projects, and tells the stream which are installed. */
export function startDesignPacks(
  core: Core,
  projects: OverlayProjectStore,
  widgets: Pick<OverlayWidgets, 'provideLive'>,
): void {
  const { account, bridge } = core
  const stores = new Map<string, DesignPackStore>()
  const installed = new Map<string, readonly string[]>()

  /** The creator whom the window asked for, as long as they are in force. */
  function scopeOf(creatorId: unknown) {
    const scope = account.scopeOf(creatorId, 'Your account changed. Open the pack library again.')
    return { ...scope, store: storeOf(scope.creatorId) }
  }

  // One store for each creator, kept for as long as the app runs. The store queues its work in
  // itself, so two stores on one registry could overwrite each other's changes.
  function storeOf(creatorId: string): DesignPackStore {
    const store = stores.get(creatorId) ?? new DesignPackStore(core, projects.folder(creatorId).packs)
    stores.set(creatorId, store)
    return store
  }

  // When the read fails, the ids known before stay in the map.
  async function packsOf(creatorId: string) {
    const packs = await storeOf(creatorId).status()
    installed.set(
      creatorId,
      packs.map(({ id }) => id),
    )
    return packs
  }

  async function statusOf({ creatorId, check }: ReturnType<typeof scopeOf>): Promise<DesignPackStatus> {
    const { scenes, activeScene, canvasFormat } = await projects.load(creatorId)
    const packs = await packsOf(creatorId)
    // Both reads take time, so the check comes last, right before the answer is put together.
    check()
    return {
      creatorId,
      available: countdownPack,
      installed: packs,
      projects: scenes.map(({ id, name }) => ({ id, name })),
      activeProject: activeScene,
      format: canvasFormat,
    }
  }

  bridge.handle(designPacksBridge.designPackStatus, async (creatorId) => statusOf(scopeOf(creatorId)))
  bridge.handle(designPacksBridge.installDesignPack, async (creatorId) => {
    const scope = scopeOf(creatorId)
    await scope.store.install(packBytes(countdownPack), scope.check)
    return statusOf(scope)
  })
  bridge.handle(designPacksBridge.importDesignPack, async (creatorId) => {
    const scope = scopeOf(creatorId)
    const path = await core.chooseFile('Install an QIV design pack', filter)
    // The dialog can stay open for long, so the creator is checked before its answer is even
    // looked at.
    scope.check()
    if (!path) return { cancelled: true } as const
    const text = await readBoundedPack(path)
    scope.check()
    await scope.store.install(text, scope.check)
    return statusOf(scope)
  })
  bridge.handle(designPacksBridge.exportDesignPack, async (creatorId) => {
    const scope = scopeOf(creatorId)
    const path = await core.chooseNewFile('Save verified QIV pack file', 'Neon-Countdown-1.0.0.qivpack', filter)
    scope.check()
    if (!path) return { cancelled: true } as const
    await savePack(path)
    // A change of creator by now makes the call fail, but the saved file stays.
    scope.check()
    return { exported: true } as const
  })
  bridge.handle(designPacksBridge.removeDesignPack, async (creatorId) => {
    const scope = scopeOf(creatorId)
    await scope.store.remove(countdownPackId, scope.check)
    return statusOf(scope)
  })
  bridge.handle(designPacksBridge.applyDesignPack, async ({ creatorId, projectId, format }) => {
    const scope = scopeOf(creatorId)
    const packs = await scope.store.status()
    scope.check()
    // Also true for an empty list, so having no packs at all is refused here too.
    if (packs.every(({ id }) => id !== countdownPackId)) throw new Error('Install the Countdown pack first.')
    await projects.update(scope, (saved) => applyCountdownDesign(saved, { projectId, format }))
    scope.check()
  })

  widgets.provideLive(DESIGN_PACKS, () => {
    const { creatorId } = account
    const known = installed.get(creatorId)
    if (known) return known
    // Set before the read begins, so that further asks meanwhile find a list and don't start
    // another read. An empty list counts as known, and after a failed read it stays until a later
    // status succeeds.
    installed.set(creatorId, [])
    // Packs that can't be read dress nothing; their own card says why.
    if (creatorId) void packsOf(creatorId).catch(() => {})
    return []
  })
}
