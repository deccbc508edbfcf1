import { join, resolve } from 'node:path'
import type { BrowserWindow, Session } from 'electron'
import type { Core } from '../../core/main/index.ts'
import { hostedPagePreferences } from '../webview-guard.ts'
import { OpenedWindows } from './opened-windows.ts'
import { type PermissionRule, permitOnly, refuseDownloads } from './page-permissions.ts'

export interface HiddenWindowOptions {
  session: Session
  size: { width: number; height: number }
  title?: string
  /** The built script that stands between the page and the app, without its ending: its name, or where it lies. */
  preload?: string
  /**
   * The app takes its pictures (`paint`). A partition that shows any other window too should have them all painted: the
   * desktop shell's stand-in is slow otherwise.
   */
  painted?: boolean
  /** Where it may be led. Links to anywhere else go nowhere. */
  mayShow(address: string): boolean
  /** What all pages of its session may do; nothing when left out. */
  permits?: PermissionRule
  /** While it is shown, its page may open a few windows on the same addresses, as signing in does. */
  opensWindows?: boolean
  /** The page could not be loaded, or has crashed or hangs. */
  failed?(): void
}

/** The shell's number for a navigation that another one has replaced. */
const REPLACED = -3

/** A busy computer lets a page hang for seconds, as when a game starts or a whole scene is opened. */
const LONGEST_HANG = 30_000

/** Opens a window that works while nobody sees it. Its page has no rights but those given here, and stays where it belongs. */
export function openHiddenWindow(core: Core, options: HiddenWindowOptions): BrowserWindow {
  const { session, size, title, preload, painted = false, permits = () => false, failed } = options
  permitOnly(session, permits)
  refuseDownloads(session)
  const window = new core.desktop.BrowserWindow({
    ...size,
    ...(title && { title }),
    show: false,
    autoHideMenuBar: true,
    webPreferences: {
      ...hostedPagePreferences,
      webviewTag: false,
      session,
      offscreen: painted,
      // A page that nobody sees would stop a stream with its questions.
      disableDialogs: true,
      ...(preload && { preload: resolve(core.host.folders.app, `${preload}.cjs`) }),
      backgroundThrottling: false,
    },
  })
  const page = window.webContents
  const opened = new OpenedWindows(page)
  // Nobody who sees nothing of the page has asked it for a window.
  keepInside(page, core, { ...options, mayOpen: () => window.isVisible() && opened.allowOne(), opened })
  window.on('hide', () => opened.closeAll())
  page.on('did-fail-load', (_event, code, _words, _address, isMainFrame) => {
    if (isMainFrame && code !== REPLACED) failed?.()
  })
  page.on('render-process-gone', () => failed?.())
  // The app leads it on, whatever the page has to say against that.
  page.on('will-prevent-unload', (event) => event.preventDefault())
  endWhenHung(window)
  return window
}

/** A page that hangs can't be replaced by another one. */
function endWhenHung(window: BrowserWindow): void {
  let hung: NodeJS.Timeout | undefined
  const goesOn = () => {
    clearTimeout(hung)
    hung = undefined
  }
  window.on('unresponsive', () => {
    hung ??= setTimeout(() => window.webContents.forcefullyCrashRenderer(), LONGEST_HANG)
  })
  window.on('responsive', goesOn)
  window.webContents.on('render-process-gone', goesOn)
  window.on('closed', goesOn)
}

interface KeptPage extends Pick<HiddenWindowOptions, 'mayShow' | 'opensWindows'> {
  mayOpen(): boolean
  opened: OpenedWindows
}

function keepInside(page: BrowserWindow['webContents'], core: Core, options: KeptPage): void {
  const { mayShow, opensWindows = false, mayOpen, opened } = options
  const stay = (event: { preventDefault(): void; url: string; isMainFrame?: boolean }) => {
    if (event.isMainFrame !== false && !mayShow(event.url)) event.preventDefault()
  }
  page.on('will-navigate', stay)
  page.on('will-redirect', stay)
  page.setWindowOpenHandler(({ url }) => {
    if (!opensWindows || !mayShow(url) || !mayOpen()) return { action: 'deny' }
    const preload = join(core.host.folders.app, 'tool-window-preload.cjs')
    const webPreferences = { ...hostedPagePreferences, webviewTag: false, preload }
    return { action: 'allow', overrideBrowserWindowOptions: { autoHideMenuBar: true, webPreferences } }
  })
  page.on('did-create-window', ({ webContents }) => {
    opened.follow(webContents)
    keepInside(webContents, core, options)
  })
}
