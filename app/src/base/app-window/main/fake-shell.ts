import { EventEmitter } from 'node:events'
import type {
  BrowserWindow,
  BrowserWindowConstructorOptions,
  HandlerDetails,
  MenuItemConstructorOptions,
  MessageBoxOptions,
  ProtocolSource,
  WindowOpenHandlerResponse,
} from 'electron'
import { fakeHost } from '../../core/main/fake-core.ts'
import { type Core, createCore, type Desktop } from '../../core/main/index.ts'

export const serviceOrigin = 'https://control.example'

/** An event that a listener may cancel. */
export function cancellable<Fields extends object>(fields: Fields = {} as Fields) {
  const event = {
    ...fields,
    cancelled: 0,
    preventDefault() {
      event.cancelled += 1
    },
  }
  return event
}

export class FakePage extends EventEmitter {
  /** What the page's root element says of its start. */
  startFlag: string | undefined = 'true'
  reloading = false
  open: ((details: HandlerDetails) => WindowOpenHandlerResponse) | undefined
  readonly type: string

  constructor(type = 'window') {
    super()
    this.type = type
  }

  getType = () => this.type
  isLoadingMainFrame = () => this.reloading
  executeJavaScript = async () => this.startFlag
  forcefullyCrashRenderer = () => this.emit('render-process-gone', {}, { reason: 'killed' })
  send() {}
  setWindowOpenHandler(handler: FakePage['open']): void {
    this.open = handler
  }

  /** Asks for a new window as a page does. */
  asksToOpen(url: string, frameName = ''): WindowOpenHandlerResponse | undefined {
    return this.open?.({ url, frameName } as HandlerDetails)
  }

  /** Follows a link, or is sent on by a server; answers how often it was cancelled. */
  follows(url: string, by: 'will-navigate' | 'will-redirect' = 'will-navigate'): number {
    const event = cancellable({ url, isMainFrame: true })
    this.emit(by, event)
    return event.cancelled
  }
}

export class FakeWindow extends EventEmitter {
  readonly webContents = new FakePage()
  readonly options: BrowserWindowConstructorOptions
  shown = 0
  loads = 0
  address = ''
  #destroyed = false

  constructor(options: BrowserWindowConstructorOptions) {
    super()
    this.options = options
  }

  isDestroyed = () => this.#destroyed
  isMinimized = () => false
  isVisible = () => this.shown > 0
  isFullScreen = () => false
  getNormalBounds = () => ({ x: 0, y: 0, width: 1280, height: 860 })
  focus() {}
  show(): void {
    this.shown += 1
  }

  hide(): void {
    this.shown = 0
    this.emit('hide')
  }

  async loadURL(address: string): Promise<void> {
    this.address = address
    this.loads += 1
    this.webContents.emit('did-finish-load')
  }

  /** As the creator does with the window's own button. */
  close(): void {
    const event = cancellable()
    this.emit('close', event)
    if (!event.cancelled) this.destroy()
  }

  destroy(): void {
    this.#destroyed = true
    this.emit('closed')
  }
}

/** The real core on a shell that keeps Electron's order of events and opens nothing. */
export function createFakeShell(appFolder = '/opt/tavrin', { packaged = false } = {}) {
  const windows: FakeWindow[] = []
  const opened: string[] = []
  const dialogs: MessageBoxOptions[] = []
  /** The folders behind the app's own protocols. */
  const served: Record<string, string> = {}
  const menu: MenuItemConstructorOptions[] = []
  const state = { answer: 0, browser: true, ended: false, reopenWindow() {} }
  const app = Object.assign(new EventEmitter(), {
    quit() {
      const event = cancellable()
      app.emit('before-quit', event)
      if (event.cancelled) return
      for (const window of windows) window.close()
      state.ended = windows.every((window) => window.isDestroyed())
    },
  })
  const workArea = { x: 0, y: 0, width: 1366, height: 728 }
  const desktop = {
    app,
    BrowserWindow: class extends FakeWindow {
      constructor(options: BrowserWindowConstructorOptions) {
        super(options)
        windows.push(this)
      }
    },
    dialog: {
      async showMessageBox(...words: [BrowserWindow, MessageBoxOptions] | [MessageBoxOptions]) {
        dialogs.push(words.at(-1) as MessageBoxOptions)
        return { response: state.answer }
      },
    },
    ipcMain: { handle() {}, on() {} },
    Menu: {
      buildFromTemplate: (template: MenuItemConstructorOptions[]) => template,
      setApplicationMenu: (template: MenuItemConstructorOptions[]) => menu.push(...template),
    },
    protocol: {
      registerSchemesAsPrivileged() {},
      registerSource(scheme: string, { routes }: ProtocolSource) {
        served[scheme] = routes[0]!.source.root
      },
    },
    safeStorage: { isEncryptionAvailable: () => false },
    session: { defaultSession: { setPermissionCheckHandler() {}, setPermissionRequestHandler() {}, on() {} } },
    screen: { getPrimaryDisplay: () => ({ workAreaSize: workArea }), getDisplayMatching: () => ({ workArea }) },
    shell: {
      async openExternal(address: string) {
        if (!state.browser) throw new Error('No browser.')
        opened.push(address)
      },
    },
  }
  const core: Core = createCore({
    desktop: desktop as unknown as Desktop,
    profile: { test: false, userData: appFolder, overlayPort: 17841, title: 'QIV Tavrin' },
    apiBase: serviceOrigin,
    host: { ...fakeHost(appFolder), packaged },
    reopenWindow: () => state.reopenWindow(),
  })
  return { app, core, windows, opened, dialogs, menu, served, state }
}
