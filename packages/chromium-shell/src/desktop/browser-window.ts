/*
 * Keeps the app's windows, each one a Chromium page with geometry and state flags held here. A
 * window opens its page or takes over one that exists, and shares the promise of it with its
 * `WebContents` and with the body that puts it on a screen or draws it. Changes that the app makes
 * to bounds or visibility go to the body, while a person's moves come back from it. Living windows
 * stand in one shared array, which the lookups search and whose emptying is announced. Popups of a
 * page become windows here, too.
 */
import { EventEmitter } from 'node:events'
import type Electron from 'electron'
import type { HeldPage } from '../chromium/chromium.ts'
import { hasDisplay } from '../display.ts'
import { shellEvent } from '../shell-event.ts'
import { type Session, session } from '../web/session.ts'
import { contentsNews, WebContents } from '../web/web-contents.ts'
import { screen } from './screen.ts'
import { drawnWindow, screenWindow, type WindowBody } from './window-body.ts'

type Rectangle = Electron.Rectangle
type Options = Electron.BrowserWindowConstructorOptions

const USUAL_SIZE = { width: 800, height: 600 }

/**
 * In order of creation. `destroy` counts on that order when it looks for the next window to focus.
 */
export const windows: BrowserWindow[] = []
export const windowNews = new EventEmitter<{ 'all-closed': [] }>()

function sessionOf({ session: given, partition = '' }: Electron.WebPreferences): Session {
  return (given as unknown as Session | undefined) ?? session.fromPartition(partition)
}

/**
 * Each axis without a position is centred in the work area: 800 in an area of 1920 that starts at
 * 0 gives x = floor(1120 / 2) = 560. For a window larger than the area that offset is negative, so
 * `Math.max` puts it at the area's edge instead.
 */
function firstBounds({ x, y, width = USUAL_SIZE.width, height = USUAL_SIZE.height }: Options): Rectangle {
  const area = screen.getPrimaryDisplay().workArea
  return {
    x: x ?? Math.max(area.x, area.x + Math.floor((area.width - width) / 2)),
    y: y ?? Math.max(area.y, area.y + Math.floor((area.height - height) / 2)),
    width,
    height,
  }
}

export class BrowserWindow extends EventEmitter {
  static #lastId = 0
  static #focused: BrowserWindow | undefined

  readonly id = ++BrowserWindow.#lastId
  readonly webContents: WebContents
  /**
   * How the latest `close` ended: true when a listener prevented it.
   */
  closeRefused = false
  readonly #page: Promise<HeldPage>
  readonly #body: WindowBody
  #bounds: Rectangle
  /**
   * Where the window returns after being maximized or full screen. Both rectangles are replaced
   * and not changed in place, so they may be the same object.
   */
  #normalBounds: Rectangle
  #minimumSize: [number, number]
  #visible = false
  #maximized = false
  #fullScreen = false
  #minimized = false
  #destroyed = false

  static getAllWindows(): BrowserWindow[] {
    return [...windows]
  }

  static fromId(id: number): BrowserWindow | null {
    return windows.find((window) => window.id === id) ?? null
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return windows.find((window) => window.webContents === contents) ?? null
  }

  /**
   * A hidden window may still be the remembered one, but it isn't reported. A minimized one is,
   * since minimizing leaves `#visible` alone.
   */
  static getFocusedWindow(): BrowserWindow | null {
    return BrowserWindow.#focused?.isVisible() ? BrowserWindow.#focused : null
  }

  /** The page is there already when another page opened the window. */
  constructor(options: Options = {}, opened?: HeldPage) {
    super()
    const { webPreferences: preferences = {}, minWidth = 0, minHeight = 0, show = true } = options
    this.#minimumSize = [minWidth, minHeight]
    this.#bounds = firstBounds(options)
    this.#normalBounds = this.#bounds
    const session = sessionOf(preferences)
    const visible = !preferences.offscreen
    // Only a promise, because a constructor can't wait for Chromium. It must be set before the web
    // contents and the body, which both take it.
    this.#page = opened
      ? Promise.resolve(opened)
      : session.openPage({ visible, painted: !visible, window: this.#bounds })
    this.webContents = new WebContents({
      type: visible ? 'window' : 'offscreen',
      session,
      preferences,
      page: this.#page,
    })
    this.webContents
      .on('unresponsive', () => this.emit('unresponsive'))
      .on('responsive', () => this.emit('responsive'))
      .on('destroyed', () => this.#lost())
      .once('did-finish-load', () => {
        // Behind the app's first page lies Chromium's empty one, and Alt+Left or a mouse would lead back there.
        this.webContents.tell((page) => page.tell('Page.resetNavigationHistory'))
        this.emit('ready-to-show')
      })
    // Only a window on a real screen can be moved by a person, so only that body gets a callback
    // for it.
    this.#body =
      visible && hasDisplay
        ? screenWindow(this.#page, (bounds) => this.#moved(bounds))
        : drawnWindow(this.#page, this.webContents)
    windows.push(this)
    // `show` arranges the body itself. A window that starts hidden must still give it the first
    // bounds.
    if (show) this.show()
    else this.#arrange()
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  loadFile(file: string, options?: { query?: Record<string, string> }): Promise<void> {
    return this.webContents.loadFile(file, options)
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  isVisible(): boolean {
    return this.#visible
  }

  isMaximized(): boolean {
    return this.#maximized
  }

  getBounds(): Rectangle {
    return { ...this.#bounds }
  }

  getNormalBounds(): Rectangle {
    return { ...this.#normalBounds }
  }

  getMinimumSize(): number[] {
    return [...this.#minimumSize]
  }

  /**
   * Doesn't resize the window: the minimum counts from the next `setBounds` on.
   */
  setMinimumSize(width: number, height: number): void {
    this.#minimumSize = [width, height]
  }

  /**
   * Fields left out keep their value, and the size is raised to the minimum. With a minimum of 400
   * × 300 and a window of 800 × 600, `{ width: 200 }` gives 400 × 600. The result is also the new
   * normal place, so a maximized window stops being one, without an `unmaximize` event.
   */
  setBounds(bounds: Partial<Rectangle>): void {
    const [width, height] = this.#minimumSize
    const wished = { ...this.#bounds, ...bounds }
    this.#bounds = { ...wished, width: Math.max(width, wished.width), height: Math.max(height, wished.height) }
    this.#normalBounds = this.#bounds
    this.#maximized = false
    this.#arrange()
    this.emit('resize')
  }

  /** Windows have no frame that would count. */
  setContentSize(width: number, height: number): void {
    this.setBounds({ width, height })
  }

  maximize(): void {
    if (this.#maximized) return
    this.#maximized = true
    // The normal bounds choose the display and stay untouched, so that `unmaximize` can go back to
    // them.
    this.#bounds = screen.getDisplayMatching(this.#normalBounds).workArea
    this.#arrange()
    this.emit('maximize')
  }

  unmaximize(): void {
    if (!this.#maximized) return
    this.#maximized = false
    this.#bounds = this.#normalBounds
    this.#arrange()
    this.emit('unmaximize')
  }

  isFullScreen(): boolean {
    return this.#fullScreen
  }

  setFullScreen(wished: boolean): void {
    if (wished === this.#fullScreen) return
    this.#fullScreen = wished
    // Full screen takes the display's whole bounds, where maximizing takes only its work area.
    this.#bounds = wished ? screen.getDisplayMatching(this.#normalBounds).bounds : this.#normalBounds
    this.#arrange()
    this.emit(wished ? 'enter-full-screen' : 'leave-full-screen')
  }

  isMinimized(): boolean {
    return this.#minimized
  }

  minimize(): void {
    if (this.#minimized) return
    this.#minimized = true
    this.emit('minimize')
  }

  restore(): void {
    if (!this.#minimized) return
    this.#minimized = false
    this.emit('restore')
  }

  show(): void {
    if (this.#visible) return
    // Must be set before the next steps: `#arrange` passes it on, and listeners of `show` and
    // `focus` may ask for the focused window.
    this.#visible = true
    this.#arrange()
    this.emit('show')
    this.focus()
  }

  hide(): void {
    if (!this.#visible) return
    this.#visible = false
    this.#arrange()
    this.emit('hide')
  }

  focus(): void {
    BrowserWindow.#focused = this
    // The window counts as focused at once, though its page may still be opening. A page that
    // never opens or is gone already is no error here.
    this.#page.then(({ session }) => session.tell('Page.bringToFront')).catch(() => {})
    this.emit('focus')
  }

  close(): void {
    const event = shellEvent({})
    // Listeners run before `emit` returns, so one that wants to keep the window has to prevent the
    // event synchronously.
    this.emit('close', event)
    this.closeRefused = event.defaultPrevented
    if (!event.defaultPrevented) this.destroy()
  }

  destroy(): void {
    if (this.#destroyed) return
    // Set first, because destroying the web contents can lead to `#lost`, which then has to find
    // the work under way and stop.
    this.#destroyed = true
    windows.splice(windows.indexOf(this), 1)
    // This window has left the array by now, so it can't follow itself. The youngest visible
    // window does, or none.
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = windows.findLast((window) => window.isVisible())
    this.webContents.destroy()
    this.emit('closed')
    // Asked after `closed`, so a listener that opens another window there keeps `all-closed` from
    // being sent.
    if (windows.length === 0) windowNews.emit('all-closed')
  }

  #arrange(): void {
    this.#body.arrange(this.#bounds, this.#visible)
  }

  /** A person closed the window. The app hears it as usual, but Chromium has left nothing to keep open. */
  #lost(): void {
    if (this.#destroyed) return
    this.emit('close', shellEvent({}))
    this.destroy()
  }

  /** A person moved or resized the window. */
  #moved(bounds: Rectangle): void {
    // The body reported these bounds, so they aren't sent back to it.
    this.#bounds = bounds
    if (!this.#maximized && !this.#fullScreen) this.#normalBounds = bounds
    this.emit('resize')
  }
}

contentsNews.on('popup', ({ page, details }, opener) => {
  const { options } = details
  // The opener's session comes last and so wins over one in the popup's own options.
  const webPreferences = { ...options.webPreferences, session: opener.session as unknown as Electron.Session }
  const window = new BrowserWindow({ ...options, webPreferences }, page)
  opener.emit('did-create-window', window, details)
})
