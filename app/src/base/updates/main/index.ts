import type { AccountSession } from '../../account/main/index.ts'
import type { UpdateActions } from '../../app-window/main/index.ts'
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { type Core, forThePage } from '../../core/main/index.ts'
import { updatesBridge } from '../bridge.ts'
import { BackgroundCheck } from './background-check.ts'
import { LaunchInstall } from './launch-install.ts'
import { LiveCheck } from './live-check.ts'
import { ReleaseCheck } from './release-check.ts'
import { RestartBlocks, type RunningWork } from './restart-blocks.ts'
import { returnToStable } from './return-to-stable.ts'
import { StagedInstaller } from './staged-installer.ts'
import { checkForUpdates, openDownloadPage } from './update-dialogs.ts'
import { UpdateInstall } from './update-install.ts'
import { updatePlaces } from './update-places.ts'
import { UpdateRecovery } from './update-recovery.ts'
import { UpdateState } from './update-state.ts'
import { startDetached } from './updater-helper.ts'

export type { RunningWork } from './restart-blocks.ts'

export interface Updates extends UpdateActions {
  /** Before anything opens: installs a newer release, if nothing speaks against it. True when the app must not open. */
  installAtLaunch(): Promise<boolean>
  /** The app has opened: tells how the last update went, and looks for the next one from now on. */
  opened(): void
  /** The app was about to close for an update, and stays open after all. */
  stays(): void
  /** The report that kept an update from being installed has ended. */
  sessionEnded(): void
  /** What the platforms said of the stream of the creator in force. */
  recordUpdateLiveEvidence(observations: unknown): void
}

export interface UpdatesNeighbours {
  account: AccountSession
  work: RunningWork
  /** Starts the program that installs an update. */
  startDetached?: typeof startDetached
}

/** Finds newer releases and installs them, never while the creator streams or works. */
export function startUpdates(core: Core, neighbours: UpdatesNeighbours): Updates {
  const { account, work } = neighbours
  const places = updatePlaces(core)
  const state = new UpdateState(core)
  const releases = new ReleaseCheck({ core, account, places, state })
  const staged = new StagedInstaller(places, state, core.apiBase)
  const recovery = new UpdateRecovery(core, places, state)
  const live = new LiveCheck(core, account, places)
  const blocks = new RestartBlocks(work, live, state)
  const start = neighbours.startDetached ?? startDetached
  const parts = { core, account, places, state, releases, staged, recovery, live, blocks, startDetached: start }
  const install = new UpdateInstall(parts)
  const asker = { ...parts, install }
  const background = new BackgroundCheck(asker)
  const launch = new LaunchInstall(asker)

  const { bridge, status } = core
  bridge.handle(updatesBridge.openDownloadPage, async () => {
    await openDownloadPage(core)
  })
  async function installNewest(): Promise<void> {
    install.checkFree()
    const update = await releases.refreshLatestUpdate()
    if (state.isNew(update)) await install.downloadAndInstall(update)
  }
  bridge.handle(updatesBridge.installUpdate, async () => {
    try {
      await installNewest()
    } catch (error) {
      // What keeps the update waiting has a line of its own.
      if (!state.failure) status.say(friendlyBridgeError(forThePage(error), 'The update could not be installed.'))
      throw error
    }
    return status.status()
  })
  const back = () => returnToStable(asker)
  bridge.handle(updatesBridge.returnToStable, async () => {
    await back()
    return status.status()
  })
  status.changed.add(() => blocks.review())
  // The version's line says what came of it.
  account.checking.add(() => releases.refreshLatestUpdate().catch(() => {}))

  return {
    async installAtLaunch() {
      await releases.load()
      await recovery.loadUpdateFailure()
      return launch.installStagedUpdateAtLaunch()
    },
    opened() {
      void recovery.finishUpdateRecovery().catch(() => {})
      background.start()
    },
    stays: () => void install.stays(),
    sessionEnded() {
      if (state.blockedBySession) state.clearFailure()
    },
    recordUpdateLiveEvidence: (observations) => live.recordUpdateLiveEvidence(observations),
    checkForUpdates: () => checkForUpdates(asker),
    returnToStable: back,
  }
}
