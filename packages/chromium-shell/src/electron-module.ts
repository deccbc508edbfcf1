import { app } from './desktop/app.ts'
import { BrowserWindow } from './desktop/browser-window.ts'
import { clipboard } from './desktop/clipboard.ts'
import { desktopCapturer } from './desktop/desktop-capturer.ts'
import { dialog } from './desktop/dialog.ts'
import { Menu } from './desktop/menu.ts'
import { safeStorage } from './desktop/safe-storage.ts'
import { screen } from './desktop/screen.ts'
import { shell } from './desktop/shell.ts'
import { utilityProcess } from './desktop/utility-process.ts'
import { nativeImage } from './native-image.ts'
import { ipcMain } from './web/ipc-main.ts'
import { MessageChannelMain } from './web/message-ports.ts'
import { session } from './web/session.ts'

const provided = {
  app,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  ipcMain,
  Menu,
  MessageChannelMain,
  nativeImage,
  safeStorage,
  screen,
  session,
  shell,
  utilityProcess,
}

/** What the real shell has beyond this. An app may import it; it hears plainly what is missing when it uses it. */
const MISSING = [
  'autoUpdater',
  'BaseWindow',
  'BrowserView',
  'ClipboardItem',
  'contentTracing',
  'crashReporter',
  'globalShortcut',
  'ImageView',
  'inAppPurchase',
  'IpcMainServiceWorker',
  'MenuItem',
  'nativeTheme',
  'net',
  'netLog',
  'Notification',
  'powerMonitor',
  'powerSaveBlocker',
  'protocol',
  'pushNotifications',
  'ShareMenu',
  'systemPreferences',
  'TouchBar',
  'Tray',
  'View',
  'webContents',
  'WebContentsView',
  'webFrameMain',
  'WebSocket',
]

function missing(name: string): unknown {
  const refuse = () => {
    throw new Error(`"${name}" is not part of the development shell. Run the app in Electron to use it.`)
  }
  // biome-ignore lint/complexity/useArrowFunction: an arrow function could not stand in for a class
  return new Proxy(function () {}, { get: refuse, set: refuse, apply: refuse, construct: refuse })
}

export const electron: Record<string, unknown> = {
  ...Object.fromEntries(MISSING.map((name) => [name, missing(name)])),
  ...provided,
}
