/*
 * Shows update progress in a window of its own while the app has not opened yet. The page is built
 * in memory and loaded once; after that, each status is drawn by running a script in it. A close
 * by the creator quits the app, whereas `close()` here only removes the window.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BrowserWindow } from 'electron'
import type { Core } from '../../core/main/index.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { startupDrawing, startupUpdateDocument } from '../startup-update.ts'

/** The small window that shows while the app updates itself before it opens. Closing it ends the app. */
export class StartupWindow {
  readonly #core: Core
  readonly #window: BrowserWindow

  constructor(core: Core) {
    this.#core = core
    this.#window = new core.desktop.BrowserWindow({
      width: 540,
      height: 390,
      resizable: false,
      center: true,
      title: 'QIV Tavrin',
      icon: join(core.host.folders.app, 'assets', 'qiv-logo.png'),
      autoHideMenuBar: true,
      backgroundColor: '#10091a',
      webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false },
    })
    // `destroy()` doesn't emit this event, so only a real close request gets here. Quitting closes
    // windows too, hence the early return.
    this.#window.on('close', () => {
      if (core.quit.quitting) return
      core.quit.announce()
      core.desktop.app.quit()
    })
  }

  async load(): Promise<void> {
    const mascot = await readFile(join(this.#core.host.folders.app, 'assets', 'qiv-mascot-transparent.png'), 'base64')
    const page = startupUpdateDocument(mascot)
    // Base64 spares the markup any URL escaping, such as for `#` or `%`.
    await this.#window.loadURL(`data:text/html;charset=utf-8;base64,${Buffer.from(page).toString('base64')}`)
  }

  draw(status: BridgeStatus): void {
    // Statuses can still arrive after the window is gone, and its `webContents` can't be used
    // then.
    if (this.#window.isDestroyed()) return
    void this.#window.webContents.executeJavaScript(startupDrawing(status)).catch(() => {})
  }

  close(): void {
    if (!this.#window.isDestroyed()) this.#window.destroy()
  }
}
