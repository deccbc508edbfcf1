import { coreBridge } from '../../core/bridge.ts'
import type { Core } from '../../core/main/index.ts'
import { announceAppProtocol, serveAppFiles } from './app-protocol.ts'
import { guardWebContents, type NavigationRules } from './hosted-page-guard.ts'
import { MainWindow } from './main-window.ts'
import { permitAppPage } from './page-permissions.ts'

export { installApplicationMenu, type UpdateActions } from './application-menu.ts'
export { type HiddenWindowOptions, openHiddenWindow } from './hidden-window.ts'
export type { NavigationRule } from './hosted-page-guard.ts'
export { type PermissionQuestion, type PermissionRule, permitOnly, refuseDownloads } from './page-permissions.ts'

export interface AppWindowOptions {
  /** What other features want to decide about the navigations of each hosted page. */
  navigationRules?: NavigationRules
}

export interface AppWindow {
  /** Opens the main window, once the shell is ready. */
  open(): void
  /** Brings the window back when a quit was called off, also one that start-up had not opened yet. */
  reopenWindowAfterCancelledQuit(): void
}

/** Puts every window under its rules, so it comes before the shell is ready. */
export function startAppWindow(core: Core, { navigationRules = () => [] }: AppWindowOptions = {}): AppWindow {
  const { app } = core.desktop
  const window = new MainWindow(core)
  if (core.host.packaged) announceAppProtocol(core.desktop)
  guardWebContents(core, navigationRules)
  core.bridge.handle(coreBridge.localControlToken, () => core.server.controlToken, '')
  core.bridge.handle(coreBridge.compactMode, (enabled) => window.setCompact(enabled))
  core.bridge.on(coreBridge.bringForward, () => window.show())
  // By itself, the shell writes it about once a minute, and what was said to be saved would be gone after a crash.
  core.bridge.on(coreBridge.storageChanged, () => core.usableWindow()?.webContents.session.flushStorageData())

  app.on('before-quit', (event) => {
    if (core.quit.request() === 'wait') event.preventDefault()
  })
  app.on('will-quit', () => core.quit.end())
  // Closing the main window is what ends the app (see MainWindow); windows of features come and go.
  app.on('window-all-closed', () => {})
  app.on('second-instance', () => {
    if (core.usableWindow()) window.show()
  })
  return {
    open() {
      permitAppPage(core)
      if (core.host.packaged) serveAppFiles(core)
      window.show()
      app.on('activate', () => window.show())
    },
    reopenWindowAfterCancelledQuit: () => window.show(),
  }
}
