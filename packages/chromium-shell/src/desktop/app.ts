/*
 * Carries an app from its start to its end behind a part of Electron's app interface. Starting
 * brings up the browser, learns the screens and then announces that the app is ready. Quitting
 * goes through before-quit, the closing of each window and will-quit, each of which can refuse,
 * and then to exit. News that the last window has closed comes back through windowsClosed, which
 * finishes a quit under way or lets the app decide.
 */
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type Electron from 'electron'
import { paths } from '../paths.ts'
import { shellEvent } from '../shell-event.ts'
import { closeBrowsers, drawing, session } from '../web/session.ts'
import { contentsNews } from '../web/web-contents.ts'
import { windowNews, windows } from './browser-window.ts'
import { InstanceLock } from './instance-lock.ts'
import { screen } from './screen.ts'

type Provided = 'quit' | 'exit' | 'whenReady' | 'getPath' | 'setPath' | 'getVersion' | 'isPackaged'

class App extends EventEmitter implements Pick<Electron.App, Provided> {
  readonly isPackaged = false
  readonly #ready = Promise.withResolvers<void>()
  #quitting = false
  #ended = false
  #name = ''
  #version = ''
  #lock: InstanceLock | undefined

  /** What the shell reads from the app's folder before the app runs. */
  describe({ name = '', productName = name, version = '' }: Partial<Record<string, string>>): void {
    this.#name = productName
    this.#version = version
    paths.set('userData', join(paths.get('appData'), productName))
  }

  async start(): Promise<void> {
    // The app's code may have quit before this is called, as a second start does; no browser is
    // started then.
    if (this.#ended) return
    const { browser, started, headless } = session.defaultSession.start(true)
    started.catch(() => {
      console.error('Chromium could not start. With QIV_CHROMIUM_LOG=1 it says why; QIV_CHROMIUM names another one.')
      process.exit(1)
    })
    if (!headless) screen.learn((await browser.send('Emulation.getScreenInfos')).screenInfos)
    drawing.scale = screen.getPrimaryDisplay().scaleFactor
    // Listeners of ready run here at once, before whoever awaits whenReady, and after the screens
    // are known.
    this.emit('ready', shellEvent({}), {})
    this.#ready.resolve()
  }

  whenReady(): Promise<void> {
    return this.#ready.promise
  }

  getVersion(): string {
    return this.#version
  }

  getPath(name: string): string {
    return paths.get(name)
  }

  setPath(name: string, folder: string): void {
    paths.set(name, folder)
  }

  requestSingleInstanceLock(): boolean {
    // The lock keeps the data folder of the first request; a later setPath for userData does not
    // move it.
    this.#lock ??= new InstanceLock(paths.get('userData'), (argv, workingDirectory) => {
      this.emit('second-instance', shellEvent({}), argv, workingDirectory)
    })
    const first = this.#lock.request()
    if (!first) console.log(`${this.#name} is open already.`)
    // In the real shell, the app's code is loaded by a browser that has already started.
    else session.defaultSession.start(true)
    return first
  }

  quit(): void {
    if (this.#quitting) return
    const event = shellEvent({})
    this.emit('before-quit', event)
    if (event.defaultPrevented) return
    this.#quitting = true
    // Without windows no news of a last closed one would come to finish the quit.
    if (windows.length === 0) this.#finish()
    // A copy is walked, since closing can change the list. The first refusal spares the windows
    // after it.
    for (const window of [...windows]) {
      window.close()
      if (window.closeRefused) {
        this.#quitting = false
        return
      }
    }
  }

  exit(code = 0): void {
    if (this.#ended) return
    // Set before the windows are destroyed, so that news of their closing does not start another
    // quit.
    this.#ended = true
    for (const window of [...windows]) window.destroy()
    this.emit('quit', shellEvent({}), code)
    this.#lock?.release()
    // The real shell's pages keep their storage at any orderly end, so Chromium gets the time to write it.
    closeBrowsers().finally(() => process.exit(code))
  }

  windowsClosed(): void {
    if (this.#ended) return
    // A quit under way skips window-all-closed. Otherwise an app that listens for it decides
    // itself whether to stay, and one that does not is quit.
    if (this.#quitting) this.#finish()
    else if (this.listenerCount('window-all-closed') > 0) this.emit('window-all-closed')
    else this.quit()
  }

  #finish(): void {
    const event = shellEvent({})
    this.emit('will-quit', event)
    // Cleared even when will-quit is refused, so that a later quit can begin anew.
    this.#quitting = false
    if (!event.defaultPrevented) this.exit()
  }
}

export const app = new App()

contentsNews.on('created', (contents) => app.emit('web-contents-created', shellEvent({}), contents))
windowNews.on('all-closed', () => app.windowsClosed())
