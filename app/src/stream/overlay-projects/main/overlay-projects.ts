/*
 * Connects the project store with the window, the server for overlay pages and changes of the
 * account. A window's request is tied to the creator in force, goes to the store, and a
 * configuration returns through `clientConfig`, which gives it a revision that the next edit can
 * name. Pages get their media through `studioMedia`. The store is returned so that other features
 * can change the same projects through it.
 */
import { join } from 'node:path'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { type AccountScope, type Core, notFound, sourcePart } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { type OverlayStudioClientConfig, overlayProjectsBridge } from '../bridge.ts'
import type { OverlayStudioAsset } from '../overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'
import { OLDER_ADDRESS } from '../project-links.ts'
import { withoutAsset } from '../removed-asset.ts'
import { chooseOverlayStudioAsset } from './media-import.ts'
import { saveOpenEdits } from './open-edits.ts'
import { OverlayProjectStore, unreadableProjects } from './overlay-project-store.ts'
import { RestorePoints } from './restore-points.ts'

/**
 * An asset's `fileName` is relative to `folder`, so both have to come from the same creator.
 */
export interface StudioMedia {
  folder: string
  assets: readonly OverlayStudioAsset[]
}

/** The creator's pictures and videos, as overlay pages may fetch them. A prepared broadcast freezes them. */
export const studioMedia = sourcePart<StudioMedia>('studio media')

const reopen = 'Your account changed. Open the project again before saving.'
const damagedProjects =
  'Your saved overlay projects are damaged and could not be opened. You start with new ones; the damaged file is kept.'

/** The window gets these with its configuration. They are no part of it, and come back with an edit. */
function pageAddresses({ overlayOrigin }: Core) {
  // The save handler takes its list of fields to drop from these keys, so a field added here stays
  // out of the saved file as well.
  return {
    overlayUrl: overlayOrigin + OLDER_ADDRESS,
    alertUrl: `${overlayOrigin}/overlay`,
    combinedUrl: '',
    sceneSwitchBaseUrl: '',
    sceneSwitchToken: '',
  } as const
}

export function startOverlayProjects(
  core: Core,
  account: Pick<AccountSession, 'arriving' | 'changed' | 'leaving'>,
): OverlayProjectStore {
  const projects = new OverlayProjectStore(core)
  const restorePoints = new RestorePoints(core, projects)

  /** Refuses what the window asks for a creator who isn't in force any more. */
  function scopeOf(expectedCreatorId?: string): AccountScope {
    // Without an expected creator, whoever is in force is meant. With 'ben' expected while 'ann'
    // is in force, it throws.
    const scope = core.account.scope()
    if (expectedCreatorId === undefined || expectedCreatorId === scope.creatorId) return scope
    throw new Error(reopen)
  }

  function clientConfig(config: OverlayStudioConfig): OverlayStudioClientConfig {
    // Every call remembers the state as shown under a new revision, so it belongs only where the
    // result really goes to a window. The addresses come last and win over fields of the same
    // name.
    return { ...projects.forWindow(config), ...pageAddresses(core) }
  }

  core.bridge.handle(overlayProjectsBridge.overlayStudioConfig, async (expectedCreatorId) => {
    const scope = scopeOf(expectedCreatorId)
    // Comes before the read, so that what is adopted can be part of it. A failure doesn't keep the
    // creator from their projects.
    await projects.unpaired.adoptPendingOverlayStudioScope(scope.creatorId).catch(() => {})
    const { value, state } = await projects.read(scope.creatorId)
    // Another creator may have taken over during the two waits; their window must not get these
    // projects.
    scope.check()
    // Whoever edits defaults in place of their projects would save them over the projects.
    if (state === 'locked') throw new Error(unreadableProjects)
    // Unlike 'locked', this goes on: the window gets `value` and the creator is told why it looks
    // new.
    if (state === 'damaged') core.status.say(damagedProjects)
    // Neither this nor `keepPlaces` is awaited, so the window has its answer first, and a failure
    // to keep the places doesn't cost it the configuration.
    void projects.media.sweep(scope.creatorId)
    void projects.keepPlaces(scope).catch(() => {})
    return clientConfig(value)
  })
  core.bridge.handle(
    overlayProjectsBridge.saveOverlayStudio,
    async (edit, expectedCreatorId, internalReview, localReceipt) => {
      const scope = scopeOf(expectedCreatorId)
      // Only prepares the check. The store runs it on the finished result, just before saving, and
      // a throw there leaves the saved projects as they were.
      const confirm = projects.reviews.confirmationOf({ internalReview, localReceipt, expectedCreatorId })
      const addresses = Object.keys(pageAddresses(core))
      // `revision` stays among the fields, because `save` needs it to find the state that the
      // window was shown.
      const fields = Object.entries(record(edit)).filter(([name]) => !addresses.includes(name))
      return clientConfig(await projects.save(scope, Object.fromEntries(fields), confirm))
    },
  )
  core.bridge.handle(overlayProjectsBridge.chooseOverlayStudioAsset, (choice) =>
    chooseOverlayStudioAsset({ core, projects }, record(choice)),
  )
  core.bridge.handle(overlayProjectsBridge.deleteOverlayStudioAsset, async (id) => {
    const scope = scopeOf()
    // `load` also answers while the file can't be read; the change below then decides whether
    // anything can be saved.
    const { assets } = await projects.load(scope.creatorId)
    const asset = assets.find((known) => known.id === id)
    // Works on what is saved when its turn comes, not on the list loaded above. An unknown id
    // changes nothing, and the window still gets a current configuration.
    const remove = () => projects.update(scope, (saved) => (asset ? withoutAsset(saved, asset.id) : saved))
    return clientConfig(await (asset ? projects.media.remove(scope.creatorId, asset.fileName, remove) : remove()))
  })
  core.bridge.handle(overlayProjectsBridge.overlayRestorePoint, (request) => restorePoints.request(request))

  saveOpenEdits(core, account)

  // Asked anew at each read, so the folder and the list follow the creator in force.
  core.server.provide(studioMedia, async () => ({
    folder: projects.folder().assets,
    assets: (await projects.load()).assets,
  }))
  core.server.get('/studio-asset/', async ({ rest, source }) => {
    // Reads through `source` rather than from the store, so a page of a prepared broadcast gets
    // the list that was frozen for it.
    const { folder, assets } = await source.read(studioMedia)
    // The address holds an asset's id, not its file name. The name and the type come from the
    // list, and an id that isn't in it is not found.
    const asset = assets.find(({ id }) => id === rest)
    return asset ? { file: join(folder, asset.fileName), type: asset.mimeType } : notFound
  })

  account.arriving.add(({ to }) => projects.unpaired.adoptPendingOverlayStudioScope(to))
  // Without `to`, nobody is signed in after the change, and a clean scope is prepared for what is
  // made until someone arrives.
  account.changed.add(({ to }) => (to ? undefined : projects.unpaired.prepareCleanPendingOverlayStudioScope()))
  return projects
}
