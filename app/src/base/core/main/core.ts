import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { BrowserWindow, FileFilter, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from 'electron'
import { coreBridge } from '../bridge.ts'
import { APP_SCHEME, externalBrowserUrl, isAppPage } from '../external-links.ts'
import { Account } from './account.ts'
import { BridgeHost } from './bridge-host.ts'
import { ChildPrograms } from './child-program.ts'
import { type ControlCenterClient, createControlCenterClient } from './control-center-client.ts'
import type { Desktop } from './desktop.ts'
import type { Host } from './host.ts'
import { JsonFiles } from './json-files.ts'
import type { LaunchProfile } from './launch-profile.ts'
import { OverlayRouter } from './overlay-router.ts'
import { type ProtectedStorage, protectedStorage } from './protected-storage.ts'
import { QuitOrder } from './quit-order.ts'
import { Settings } from './settings.ts'
import { StatusBoard } from './status-board.ts'

export interface MessageBox extends Omit<MessageBoxOptions, 'type' | 'buttons'> {
  type: 'info' | 'warning' | 'error'
  title: string
  message: string
  buttons?: string[]
}

/** What every feature's main side stands on. */
export interface Core extends ControlCenterClient {
  readonly desktop: Desktop
  readonly profile: LaunchProfile
  /** The control center's https origin. */
  readonly apiBase: string
  readonly host: Host
  readonly appPageUrl: string
  readonly files: JsonFiles
  readonly storage: ProtectedStorage
  readonly settings: Settings
  readonly account: Account
  readonly status: StatusBoard
  readonly bridge: BridgeHost
  readonly server: OverlayRouter
  /** The programs beside the app. */
  readonly programs: ChildPrograms
  /** Where the overlay pages are served. */
  readonly overlayOrigin: string
  readonly quit: QuitOrder
  /** The main window: set by whoever opens it, read through `usableWindow`. */
  readonly window: { current: BrowserWindow | undefined }
  usableWindow(): BrowserWindow | undefined
  /** One modal question over the main window. Answers the index of the pressed button; dismissing it cancels. */
  showDialog(box: MessageBox): Promise<number>
  /** One file that the creator chooses; nothing when they choose none. */
  chooseFile(title: string, filter: FileFilter): Promise<string | undefined>
  /** Where the creator wants something saved; nothing when they cancel. The system has asked whether to replace a file. */
  chooseNewFile(title: string, name: string, filter: FileFilter): Promise<string | undefined>
  /** Hands a plain https address to the creator's browser. Answers false, and opens nothing, for any other. */
  openInBrowser(address: string): Promise<boolean>
}

export interface CoreOptions {
  desktop: Desktop
  profile: LaunchProfile
  apiBase: string
  host: Host
  /** Brings the main window back after a quit that was called off. */
  reopenWindow(core: Core): void
  /** Tests keep the files in memory. */
  files?: JsonFiles
}

export function createCore(options: CoreOptions): Core {
  const { desktop, profile, apiBase, host, reopenWindow, files = new JsonFiles() } = options
  const { app, dialog, shell } = desktop
  const appPageUrl = host.packaged
    ? `${APP_SCHEME}://app/index.html`
    : pathToFileURL(join(host.folders.app, 'index.html')).href
  const storage = protectedStorage(desktop.safeStorage)
  const settings = new Settings(files, storage, profile.userData)
  const window: Core['window'] = { current: undefined }

  const usableWindow = () => (window.current && !window.current.isDestroyed() ? window.current : undefined)

  async function showDialog({ buttons = ['OK'], ...box }: MessageBox): Promise<number> {
    const options = { noLink: true, defaultId: 0, cancelId: buttons.length - 1, ...box, buttons }
    const parent = usableWindow()
    const { response } = await (parent ? dialog.showMessageBox(parent, options) : dialog.showMessageBox(options))
    return response
  }

  async function chooseFile(title: string, filter: FileFilter): Promise<string | undefined> {
    const options: OpenDialogOptions = { title, properties: ['openFile'], filters: [filter] }
    const parent = usableWindow()
    const { canceled, filePaths } = await (parent
      ? dialog.showOpenDialog(parent, options)
      : dialog.showOpenDialog(options))
    return canceled ? undefined : filePaths[0]
  }

  async function chooseNewFile(title: string, name: string, filter: FileFilter): Promise<string | undefined> {
    const options: SaveDialogOptions = { title, defaultPath: name, filters: [filter] }
    const parent = usableWindow()
    const { canceled, filePath } = await (parent
      ? dialog.showSaveDialog(parent, options)
      : dialog.showSaveDialog(options))
    return canceled || !filePath ? undefined : filePath
  }

  const quit = new QuitOrder({
    quit: () => app.quit(),
    async ask({ stay, leave, ...question }) {
      const pressed = await showDialog({ type: 'warning', ...question, buttons: [stay, leave], cancelId: 0 })
      return pressed === 1
    },
    explain: (question) => void showDialog({ type: 'error', ...question }),
    stayOpen() {
      reopenWindow(core)
      core.status.emit()
    },
  })
  const bridge = new BridgeHost({
    ipcMain: desktop.ipcMain,
    usableWindow,
    isItsPage: (address) => isAppPage(address, appPageUrl),
    creator: () => core.account.creatorId,
  })
  bridge.on(coreBridge.pageListens, () => bridge.featuresListen())

  const core: Core = {
    desktop,
    profile,
    apiBase,
    host,
    appPageUrl,
    files,
    storage,
    settings,
    account: new Account(settings),
    status: new StatusBoard(bridge, () => quit.quitting),
    bridge,
    server: new OverlayRouter(),
    programs: new ChildPrograms(),
    overlayOrigin: `http://127.0.0.1:${profile.overlayPort}`,
    quit,
    window,
    usableWindow,
    showDialog,
    chooseFile,
    chooseNewFile,
    async openInBrowser(address) {
      const allowed = externalBrowserUrl(address)
      if (!allowed) return false
      await shell.openExternal(allowed)
      return true
    },
    ...createControlCenterClient(apiBase, host.version, () => settings.token()),
  }
  tellOfSaving(core)
  quit.onQuit('programs', () => core.programs.killAll())
  return core
}

const savingTroubles = {
  full: "This computer's disk is full, so nothing can be saved. Free some space: your stream goes on.",
  refused:
    "This computer doesn't let Tavrin write its files, so changes can get lost. Check that its folder isn't write-protected: your stream goes on.",
  none: '',
} as const

/** Much is saved without the creator asking for it, and a long stream must not lose it unnoticed. */
function tellOfSaving({ files, status }: Core): void {
  const state = status.trouble('savingTrouble')
  files.trouble.changed.add((trouble) => state(savingTroubles[trouble], 'Your changes can be saved again.'))
}
