import { join } from 'node:path'
import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron'
import type { Core } from '../../core/main/index.ts'
import { isLiveToolWindowRequest } from '../live-tool-windows.ts'
import { hostedPagePreferences } from '../webview-guard.ts'
import { GROUND } from './ground.ts'
import { OpenedWindows } from './opened-windows.ts'

/** Lets the main page open its blank tool windows. Any other address opens in the creator's browser, or not at all. */
export function allowToolWindows(core: Core, { webContents: page }: BrowserWindow): void {
  const options: BrowserWindowConstructorOptions = {
    width: 480,
    height: 720,
    minWidth: 360,
    minHeight: 420,
    backgroundColor: GROUND,
    autoHideMenuBar: true,
    webPreferences: {
      ...hostedPagePreferences,
      webviewTag: false,
      preload: join(core.host.folders.app, 'tool-window-preload.cjs'),
    },
  }
  page.setWindowOpenHandler(({ url, frameName }) => {
    if (isLiveToolWindowRequest(url, frameName)) return { action: 'allow', overrideBrowserWindowOptions: options }
    core.openInBrowser(url).catch(() => {})
    return { action: 'deny' }
  })
  page.on('did-create-window', (tool) => keepTool(core, tool))
  // What a tool window shows is run by the main page; without that page its buttons would do nothing.
  const tools = new OpenedWindows(page)
  page.on('did-navigate', () => tools.closeAll())
}

/** A tool window only ever shows what the main page puts there. Its links open in the creator's browser. */
function keepTool(core: Core, { webContents: tool }: BrowserWindow): void {
  tool.on('will-navigate', (event) => {
    event.preventDefault()
    core.openInBrowser(event.url).catch(() => {})
  })
  tool.setWindowOpenHandler(({ url }) => {
    core.openInBrowser(url).catch(() => {})
    return { action: 'deny' }
  })
}
