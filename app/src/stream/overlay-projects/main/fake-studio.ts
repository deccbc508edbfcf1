/*
 * Runs the overlay studio's main side inside one vitest test, on a fake core and a temporary
 * folder that is deleted when the test ends. The dialog, the window and the account are prepared
 * before `start` runs. Tests then act through the same bridge requests and overlay routes that the
 * app serves, and `choose` and `become` play the creator at the file dialog and at the account.
 */
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { CreatorChange } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore, type FakeCore } from '../../../base/core/main/fake-core.ts'
import type { OverlayAnswer, OverlayRequest } from '../../../base/core/main/index.ts'
import { startOverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { type ChooseAsset, overlayProjectsBridge, type RestorePointRequest } from '../bridge.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'
import { creatorFolder } from './creator-folder.ts'
import { startOverlayProjects } from './overlay-projects.ts'

/**
 * `latin1` turns each character into one byte. In UTF-8, `\x89` would become two bytes and the PNG
 * signature would be broken.
 */
export const PNG = Buffer.from('\x89PNG\r\n\x1a\n and a picture', 'latin1')
export const MP4 = Buffer.from('\0\0\0\x20ftypisom and a video', 'latin1')

/** The overlay studio with its records in memory and its media in a folder of their own, until the test ends. */
export async function createFakeStudio(creatorId = 'ann') {
  const folder = await mkdtemp(join(tmpdir(), 'overlay-studio-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const core = await createFakeCore({ saved: { creatorId } })
  // Set before `start`, so that nothing is read from or written to a real profile.
  Object.assign(core.profile, { userData: folder })
  let chosen: string[] = []
  // Reads `chosen` when the dialog opens, so `choose` has to set it before it asks. An empty list
  // counts as a cancelled dialog.
  Object.assign(core.desktop.dialog, { showOpenDialog: async () => ({ canceled: !chosen[0], filePaths: chosen }) })
  Object.assign(core.usableWindow()!.webContents, { executeJavaScript: async () => '#12ab34' })
  const account = {
    arriving: new Listeners<CreatorChange>(),
    changed: new Listeners<CreatorChange>(),
    leaving: new Listeners<CreatorChange>(),
  }
  const bridge = overlayProjectsBridge
  const folderOf = () => creatorFolder(folder, core.account.creatorId)

  // Each run shares the core, the account and the folder, so a restart finds what the run before
  // it saved.
  function start() {
    const projects = startOverlayProjects(core, account)
    return { projects, widgets: startOverlayWidgets(core, projects, { list: [] }) }
  }

  return {
    core,
    ...start(),
    /** Starts the main side again on what is there, as the next run of the app does. */
    restart: start,
    config: () => core.ask(bridge.overlayStudioConfig),
    save: (edit: Partial<OverlayStudioConfig>, creator?: string) => core.ask(bridge.saveOverlayStudio, edit, creator),
    remove: (id: string) => core.ask(bridge.deleteOverlayStudioAsset, id),
    // The request is spread last, so a test can replace each default, the expected creator too.
    restorePoint: (request: Partial<RestorePointRequest>) =>
      core.ask(bridge.overlayRestorePoint, {
        action: 'read',
        projectId: 'live',
        expectedCreatorId: core.account.creatorId,
        ...request,
      }),
    /** The creator picks a file of this name; none without one. */
    async choose(name = '', bytes: Uint8Array = PNG, choice: ChooseAsset = {}) {
      // The picked file lies beside the creators' folders, not in `assets`, so `media` lists only
      // what the studio itself put there.
      chosen = name ? [join(folder, basename(name))] : []
      if (chosen[0]) await writeFile(chosen[0], bytes)
      return core.ask(bridge.chooseOverlayStudioAsset, choice)
    },
    /** The files of the creator in force. */
    folder: folderOf,
    // Before the first import there may be no folder yet, which counts as no media.
    media: () => readdir(folderOf().assets).catch(() => []),
    async fetch(address: string, source = core.server.live): Promise<OverlayAnswer> {
      const { pathname, searchParams: query } = new URL(address, core.overlayOrigin)
      // The URL parser resolves plain `..` parts but leaves `%2f` encoded, so such a path still
      // reaches the route.
      return answerOf(core, pathname, { query, headers: {}, source } as unknown as OverlayRequest)
    },
    async become(to: string) {
      const change = { from: core.account.creatorId, to }
      // Only a computer without a creator announces an arrival, and it does so before the setting
      // changes. If a listener's failure rejects here, the old creator stays in force.
      if (!change.from) await account.arriving.tell(change)
      await core.settings.change({ creatorId: to })
      await account.changed.tell(change)
    },
  }
}

function answerOf({ server }: FakeCore, path: string, request: OverlayRequest): OverlayAnswer | Promise<OverlayAnswer> {
  const found = server.find('GET', path)
  if (!found || 'allow' in found) throw new Error(`There is no route "${path}".`)
  // The handler gets the rest of the path decoded: `..%2fconfig.json` arrives as `../config.json`.
  return found.route.handler({ ...request, rest: decodeURIComponent(found.rest) })
}

export type FakeStudio = Awaited<ReturnType<typeof createFakeStudio>>
