import { join } from 'node:path'
import type { AccountSession } from '../../account/main/index.ts'
import { type Core, json, notFound, sourcePart } from '../../core/main/index.ts'
import { listed, record } from '../../core/normalize.ts'
import { overlayStudioBridge } from '../bridge.ts'
import type { OverlayStudioAsset } from '../overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'
import { STUDIO_STATE, studioState } from '../studio-state.ts'
import { canvasFormats } from '../widget-placement.ts'
import { serveOutputPages } from './output-pages.ts'
import { OverlayProjectStore } from './overlay-project-store.ts'
import { importReservedPicture } from './picture-import.ts'
import { UnpairedScope } from './unpaired-scope.ts'

interface StudioMedia {
  folder: string
  assets: readonly OverlayStudioAsset[]
}

/** The creator's pictures and videos, as overlay pages may fetch them. */
const studioMedia = sourcePart<StudioMedia>('studio media')

/** The creator's projects, as overlay pages draw them. */
const studioConfig = sourcePart<OverlayStudioConfig>('studio config')

export interface OverlayStudio {
  readonly projects: OverlayProjectStore
  /** Adds something that is going on now to what output pages hear of their project, for those that ask for it. */
  provideLive(name: string, read: () => unknown): void
}

export function startOverlayStudio(
  core: Core,
  { arriving, changed }: Pick<AccountSession, 'arriving' | 'changed'>,
): OverlayStudio {
  const projects = new OverlayProjectStore(core)
  const unpaired = new UnpairedScope(core)

  /** Refuses what the window asks for a creator who isn't in force any more. */
  function scopeOf(expectedCreatorId?: string) {
    const scope = core.account.scope()
    if (expectedCreatorId === undefined || expectedCreatorId === scope.creatorId) return scope
    throw new Error('Your account changed. Open the project again before saving.')
  }

  core.bridge.handle(overlayStudioBridge.overlayStudioConfig, async (expectedCreatorId) => {
    const scope = scopeOf(expectedCreatorId)
    const config = await projects.load()
    scope.check()
    return config
  })
  core.bridge.handle(overlayStudioBridge.saveOverlayStudio, async (edit, expectedCreatorId) => {
    const scope = scopeOf(expectedCreatorId)
    const saved = await projects.update(scope, () => record(edit))
    if (!scope.creatorId) await unpaired.setAdoption(true)
    return saved
  })
  core.bridge.handle(overlayStudioBridge.chooseOverlayStudioAsset, () => importReservedPicture(core, projects))

  const live = new Map<string, () => unknown>()
  core.server.provide(studioConfig, () => projects.load())
  core.server.get(STUDIO_STATE, async ({ query, source }) => {
    const format = listed(query.get('format'), canvasFormats, 'landscape')
    const config = studioState(await source.read(studioConfig), query.get('project') ?? '', format)
    const asked = query.getAll('live').filter((name) => live.has(name))
    return json({ ...Object.fromEntries(asked.map((name) => [name, live.get(name)!()])), config })
  })
  serveOutputPages(core.server)

  core.server.provide(studioMedia, async () => ({
    folder: projects.folder().assets,
    assets: (await projects.load()).assets,
  }))
  core.server.get('/studio-asset/', async ({ rest, source }) => {
    const { folder, assets } = await source.read(studioMedia)
    const asset = assets.find(({ id }) => id === rest)
    return asset ? { file: join(folder, asset.fileName), type: asset.mimeType } : notFound
  })

  arriving.add(({ to }) => unpaired.adoptPendingOverlayStudioScope(to))
  changed.add(({ to }) => (to ? undefined : unpaired.prepareCleanPendingOverlayStudioScope()))
  return { projects, provideLive: (name, read) => void live.set(name, read) }
}
