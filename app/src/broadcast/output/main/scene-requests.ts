/*
 * Registers the handlers through which the studio loads and edits scenes, lists and imports their
 * files, and steers media on air. Each takes the sender's authority before it waits for anything.
 * Those that load, save or import run a check of it afterwards, so that a change of account in
 * between doesn't hand over a result meant for another. Media control leaves this to the monitor,
 * which compares the owner itself.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { studioVideos } from '../../devices/composition-input.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import { outputBridge } from '../bridge.ts'
import { mediaActions } from '../media-status.ts'
import { applyBroadcastSceneEdit, type BroadcastSceneEdit } from '../scene-edit.ts'
import type { BroadcastProgramMonitor } from './program-monitor.ts'
import { alertFile, alertMedia } from './scene-files.ts'

const reopenMedia = 'Reopen scene media for this account.'
const reopenScene = 'Broadcast access or account changed. Reopen the scene.'
/**
 * Accepts 'media-film' but neither 'film' nor a bare 'media-'; up to 80 letters, digits and
 * hyphens may follow the prefix.
 */
const LAYER_ID = /^media-[A-Za-z0-9-]{1,80}$/

interface SceneParts {
  core: Core
  broadcaster: Broadcaster
  projects: OverlayProjectStore
  alerts: Pick<Alerts, 'store' | 'chooseLocalAlertAsset'>
  monitor: BroadcastProgramMonitor
}

/** Answers what the studio asks about scenes: their layers, and the files that they may play. */
export function answerSceneRequests({ core, broadcaster, projects, alerts, monitor }: SceneParts): void {
  const { owner } = broadcaster
  const workspace = (creatorId: string, config: OverlayStudioConfig) => ({
    creatorId,
    origin: core.overlayOrigin,
    config,
  })

  core.bridge.handle(outputBridge.broadcastWorkspace, async () => {
    const authority = owner.sender()
    const config = await projects.load(authority.creatorId)
    owner.checkOf(authority, 'Reopen Broadcast for this account.')()
    return workspace(authority.creatorId, config)
  })

  core.bridge.handle(outputBridge.saveBroadcastScene, async (asked) => {
    const authority = owner.sender()
    const { creatorId } = authority
    const edit = record(asked) as unknown as BroadcastSceneEdit
    // The edit names the account it was made for. A scene still open from before a switch of
    // account must not be written into the new one.
    if (edit.creatorId !== creatorId) throw new Error(reopenScene)
    const check = owner.checkOf(authority, reopenScene)
    const config = await projects.update(core.account.scope(), (saved) => {
      // Checked inside the update, directly before the edit is applied, because the account may
      // have changed since the request came in. The check after the update covers the answer.
      check()
      return applyBroadcastSceneEdit(saved, edit)
    })
    check()
    return workspace(creatorId, config)
  })

  core.bridge.handle(outputBridge.broadcastMedia, async () => {
    const authority = owner.sender()
    const { creatorId } = authority
    const [config, alertConfig] = await Promise.all([projects.load(creatorId), alerts.store.loadLocalAlertConfig()])
    owner.checkOf(authority, reopenMedia)()
    return { creatorId, assets: [...studioVideos(config), ...alertMedia(alertConfig)] }
  })

  core.bridge.handle(outputBridge.importBroadcastMedia, async (kind) => {
    // Made before the file is chosen, so it stands for the account that asked. The same check goes
    // along with the choice and runs once more after it.
    const check = owner.checkOf(owner.sender(), reopenMedia)
    if (kind !== 'audio' && kind !== 'video') throw new Error('Choose audio or video.')
    const file = await alerts.chooseLocalAlertAsset({
      kind: kind === 'audio' ? 'sound' : 'visual',
      purpose: 'scene',
      check,
    })
    check()
    // A chosen file that is neither sound nor film, such as 'image/png', gives undefined here.
    return file && alertFile(file)
  })

  core.bridge.handle(outputBridge.controlBroadcastMedia, async (asked) => {
    const authority = owner.sender()
    const { id, action } = record(asked)
    // Takes the action from our own list, which gives it the narrow type that the monitor asks
    // for; an unknown word gives undefined and is refused below.
    const known = mediaActions.find((name) => name === action)
    if (typeof id !== 'string' || !LAYER_ID.test(id) || !known) throw new Error('Choose active scene media.')
    await monitor.control(authority, id, known)
  })
}
