import { join } from 'node:path'
import type { BrowserWindow } from 'electron'
import type { Core } from '../../core/main/index.ts'
import { compactWindowController } from '../compact-window.ts'
import { mainWindowNavigation } from '../main-window-navigation.ts'
import { GROUND } from './ground.ts'
import { runMainPage } from './main-page.ts'
import { allowToolWindows } from './tool-windows.ts'

const FIRST_SIZE = { width: 1280, height: 860 }

/** The one window that the creator works in. */
export class MainWindow {
  readonly #core: Core
  #resize = compactWindowController()

  constructor(core: Core) {
    this.#core = core
  }

  /** Opens the window, or brings the open one to the front. */
  show(): void {
    const window = this.#core.usableWindow()
    if (window) bringForward(window)
    else this.#open()
  }

  setCompact(compact: boolean): void {
    const window = this.#core.usableWindow()
    if (!window) throw new Error('Open the Tavrin window first.')
    if (compact && window.isFullScreen()) window.setFullScreen(false)
    const { workArea } = this.#core.desktop.screen.getDisplayMatching(window.getNormalBounds())
    this.#resize(window, compact, workArea)
  }

  #open(): void {
    const core = this.#core
    const window = createWindow(core)
    core.window.current = window
    this.#resize = compactWindowController()
    window.once('ready-to-show', () => window.show())
    if (this.#core.host.system !== 'darwin') window.on('close', (event) => this.#quitFirst(event))
    // The page always starts with its full layout, also when it was reloaded from the compact one.
    window.webContents.on('did-finish-load', () => {
      if (core.usableWindow() === window) this.setCompact(false)
    })
    keepToAppPage(core, window)
    allowToolWindows(core, window)
    runMainPage(core, window)
  }

  /** Closing the window ends the app. It stays on screen until everything is closed and saved, or for good. */
  #quitFirst(event: { preventDefault(): void }): void {
    if (this.#core.quit.allowed) return
    event.preventDefault()
    // Asked within this event, the shell would take the prevented closing for a refusal to quit.
    setImmediate(async () => {
      if (await this.#core.quit.mayLeave()) this.#core.desktop.app.quit()
    })
  }
}

function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
}

function createWindow({ desktop, profile, host }: Core): BrowserWindow {
  const room = desktop.screen.getPrimaryDisplay().workAreaSize
  const window = new desktop.BrowserWindow({
    title: profile.title,
    icon: join(host.folders.app, 'assets', 'qiv-logo.png'),
    width: Math.min(FIRST_SIZE.width, room.width),
    height: Math.min(FIRST_SIZE.height, room.height),
    minWidth: 760,
    minHeight: 680,
    backgroundColor: GROUND,
    show: false,
    webPreferences: {
      preload: join(host.folders.app, 'bridge.cjs'),
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webviewTag: true,
      // The page reads chat aloud and keeps the stream's clocks, also while a game covers it.
      backgroundThrottling: false,
    },
  })
  window.on('page-title-updated', (event) => event.preventDefault())
  return window
}

function keepToAppPage(core: Core, { webContents: page }: BrowserWindow): void {
  page.on('will-navigate', (event) => {
    const decision = mainWindowNavigation(event.url, core.appPageUrl)
    if (decision === 'allow') return
    event.preventDefault()
    if (decision === 'external') core.openInBrowser(event.url).catch(() => {})
  })
  page.on('will-redirect', (event) => {
    if (event.isMainFrame && mainWindowNavigation(event.url, core.appPageUrl, 'redirect') !== 'allow') {
      event.preventDefault()
    }
  })
}
