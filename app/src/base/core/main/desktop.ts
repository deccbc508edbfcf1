import type * as Electron from 'electron'

/** The parts of the desktop shell that the app uses. Features get them through the core, so that tests can stand in. */
export type Desktop = Pick<
  typeof Electron,
  | 'app'
  | 'BrowserWindow'
  | 'Menu'
  | 'MessageChannelMain'
  | 'clipboard'
  | 'desktopCapturer'
  | 'dialog'
  | 'ipcMain'
  | 'protocol'
  | 'safeStorage'
  | 'screen'
  | 'session'
  | 'shell'
  | 'utilityProcess'
>
