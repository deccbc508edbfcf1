/*
 * Offers one Chromium page through an interface like Electron's `WebContents`, driven by DevTools
 * commands. The page comes as a promise, so orders can be given at once and are carried out after
 * `#prepare` has connected the listeners and let the held page begin. URL and loading state are
 * read from `Navigations`, which also emits its events through this object. Messages from the
 * preload script pass through the bridge to `#heard`, which hands them to `ipcMain`. A map holds
 * each contents by id from its construction until `destroy`.
 */
import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import type Electron from 'electron'
import type { HeldPage } from '../chromium/chromium.ts'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import { ipcMain } from './ipc-main.ts'
import { Navigations } from './navigations.ts'
import { type Answer, type PageMessage, PreloadBridge } from './preload-bridge.ts'
import type { Session } from './session.ts'
import { shellEvent } from './shell-event.ts'
import type { WebFrameMain } from './web-frame-main.ts'

export type ContentsType = 'window' | 'webview' | 'offscreen'

export interface ContentsOptions {
  type: ContentsType
  session: Session
  preferences: Electron.WebPreferences
  /** The page that shows these contents, once Chromium has made it. */
  page: Promise<HeldPage>
}

/**
 * Console types with a level of their own; others, such as `log`, become `info` where this is
 * looked up.
 */
const LEVELS: Record<string, 'info' | 'warning' | 'error' | 'debug'> = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
}

/** Every zoom level is a fifth larger than the one below. */
const ZOOM_STEP = 1.2

const everyContents = new Map<number, WebContents>()
/** Hears of every new contents, for `web-contents-created`. */
export const contentsCreated = new EventEmitter<{ created: [WebContents] }>()
let lastId = 0

export class WebContents extends EventEmitter {
  readonly id = ++lastId
  readonly session: Session
  readonly #type: ContentsType
  readonly #navigations = new Navigations((event, ...input) => this.emit(event, ...input))
  readonly #bridge: PreloadBridge | undefined
  readonly #page: Promise<HeldPage>
  #room = { width: 0, height: 0 }
  #zoomLevel = 0
  #destroyed = false
  #crashed = false

  static getAllWebContents(): WebContents[] {
    return [...everyContents.values()]
  }

  static fromId(id: number): WebContents | undefined {
    return everyContents.get(id)
  }

  constructor({ type, session, preferences, page }: ContentsOptions) {
    super()
    this.session = session
    this.#type = type
    const { preload, additionalArguments = [] } = preferences
    // An unreadable preload file throws here, before the contents is registered or announced.
    if (preload) this.#bridge = new PreloadBridge(preload, additionalArguments, this.#heard.bind(this))
    // What is kept is the prepared page, so whatever waits for `#page` runs after `#prepare`.
    this.#page = page.then((held) => this.#prepare(held))
    everyContents.set(this.id, this)
    // Listeners run inside the constructor, before its caller holds the object. `#prepare` can't
    // have run yet, as a `then` callback is never called synchronously, so they can subscribe
    // before the page's first event.
    contentsCreated.emit('created', this)
  }

  get mainFrame(): WebFrameMain {
    return this.#navigations.mainFrame
  }

  getType(): ContentsType {
    return this.#type
  }

  getURL(): string {
    return this.mainFrame.url
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  isCrashed(): boolean {
    return this.#crashed
  }

  isLoading(): boolean {
    return this.#navigations.loading
  }

  isLoadingMainFrame(): boolean {
    return this.#navigations.loadingMainFrame
  }

  loadURL(address: string, options: Electron.LoadURLOptions = {}): Promise<void> {
    // A valid address is normalised; one that can't be parsed is passed on unchanged instead of
    // throwing here.
    const url = URL.canParse(address) ? new URL(address).href : address
    const { httpReferrer } = options
    const referrer = typeof httpReferrer === 'string' ? httpReferrer : httpReferrer?.url
    const loaded = this.#navigations.order(url, async () => {
      const { session } = await this.#page
      await session.send('Page.navigate', { url, referrer })
    })
    // The failure is told by `did-fail-load` too, so nobody has to wait for this promise.
    loaded.catch(() => {})
    // The `catch` above only marks the failure as handled; a caller that awaits this promise still
    // gets the rejection.
    return loaded
  }

  /**
   * `search` replaces `query` when both are given: `{ a: '1' }` with `b=2` ends in `?b=2`.
   */
  loadFile(file: string, { query, search, hash }: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(file)
    if (query) url.search = new URLSearchParams(query).toString()
    if (search) url.search = search
    if (hash) url.hash = hash
    return this.loadURL(url.href)
  }

  reload(): void {
    this.#tell((session) => session.tell('Page.reload'))
  }

  reloadIgnoringCache(): void {
    this.#tell((session) => session.tell('Page.reload', { ignoreCache: true }))
  }

  stop(): void {
    this.#tell((session) => session.tell('Page.stopLoading'))
  }

  /**
   * Without a preload script there is no bridge, and the message goes nowhere.
   */
  send(channel: string, ...input: unknown[]): void {
    this.#bridge?.send(channel, input)
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    // Before the first document, or while one is loading, the code would run in a page about to be
    // replaced, so it waits for loading to stop.
    if (!this.getURL() || this.isLoadingMainFrame())
      await new Promise((resolve) => this.once('did-stop-loading', resolve))
    const { session } = await this.#page
    // A promise is awaited in the page, and its result comes back as a copy by value, not as a
    // live object.
    const evaluation = { expression: code, userGesture, awaitPromise: true, returnByValue: true, replMode: false }
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', evaluation)
    if (!exceptionDetails) return result.value
    const { exception, text } = exceptionDetails
    // Only the first line of an error's description is kept, which drops the stack. A thrown
    // string has no description and is used itself.
    throw new Error(exception?.description?.split('\n')[0] ?? String(exception?.value ?? text))
  }

  /** What the page looks like now, as a PNG. */
  async picture(): Promise<Buffer> {
    const { session } = await this.#page
    const { data } = await session.send('Page.captureScreenshot', { format: 'png', optimizeForSpeed: true })
    return Buffer.from(data, 'base64')
  }

  getZoomLevel(): number {
    return this.#zoomLevel
  }

  setZoomLevel(level: number): void {
    this.#zoomLevel = level
    this.#arrange()
  }

  /** Gives the page the room of its window or of its element. */
  setRoom(width: number, height: number): void {
    // Remembered, because a later change of zoom has to work out the page's size from it again.
    this.#room = { width, height }
    this.#arrange()
  }

  /** A command of the Edit menu, done where the cursor is. */
  edit(command: string): void {
    this.#tell((session) => session.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }))
  }

  /** Ends the page's process at once, as a crash would. */
  forcefullyCrashRenderer(): void {
    this.#tell((session) => session.tell('Page.crash'))
  }

  destroy(): void {
    // A second call does nothing, so `destroyed` is emitted once.
    if (this.#destroyed) return
    this.#destroyed = true
    everyContents.delete(this.id)
    // If the page is still being made, it is closed as soon as it is ready; if it could not be
    // made, there is nothing to close.
    this.#page.then(({ close }) => close()).catch(() => {})
    this.emit('destroyed')
  }

  /**
   * Chromium holds the page still until `begin`, so the order matters: domains are enabled and
   * listeners and preload scripts put in place first, or the first document could run without
   * them. The target id of a page is also the id of its main frame, which is why it serves as
   * both.
   */
  async #prepare(page: HeldPage): Promise<HeldPage> {
    const { session, targetId } = page
    session.tell('Page.enable')
    session.tell('Runtime.enable')
    session.tell('Inspector.enable')
    this.#navigations.watch(session, targetId)
    this.#bridge?.install(session, targetId)
    session.on('Inspector.targetCrashed', () => this.#gone())
    session.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
      // Primitives are told by value and objects by description: `'a', 1, {}` gives `a 1 Object`.
      const message = args.map(({ value, description }) => String(value ?? description)).join(' ')
      const [place] = stackTrace?.callFrames ?? []
      this.#log(LEVELS[type] ?? 'info', message, place?.lineNumber ?? 0, place?.url ?? '')
    })
    session.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception, lineNumber, url } }) => {
      // An uncaught `new Error('x')` gives `Error: x` here, without the stack lines below it.
      const [reason = ''] = (exception?.description ?? String(exception?.value ?? '')).split('\n')
      this.#log('error', `${text} ${reason}`, lineNumber, url ?? '')
    })
    page.begin()
    return page
  }

  #log(level: 'info' | 'warning' | 'error' | 'debug', message: string, line: number, sourceId: string): void {
    const details = { level, message, lineNumber: line + 1, sourceId, frame: this.mainFrame }
    if (process.env.QIV_SHELL_LOG) console.log(`[page ${this.id}] ${level}: ${message}`)
    this.emit('console-message', shellEvent(details))
  }

  #arrange(): void {
    // Zooming in lays the page out in less room and draws it larger. A room of 1200 × 900 at level
    // 1 has factor 1.2, so the page gets 1000 × 750 at scale 1.2 and fills the same space.
    const factor = ZOOM_STEP ** this.#zoomLevel
    const width = Math.round(this.#room.width / factor)
    const height = Math.round(this.#room.height / factor)
    // For DevTools, 0 means no override, so an unzoomed page keeps the scale of its screen.
    const deviceScaleFactor = this.#zoomLevel === 0 ? 0 : factor
    this.#tell((session) =>
      session.tell('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor, mobile: false }),
    )
  }

  /**
   * Orders given before the page is ready wait for it and then run in the order they were given.
   * Nothing is returned, so callers don't learn whether one succeeded.
   */
  #tell(order: (session: DevtoolsSession) => void): void {
    // A page that could not be made was reported where it was asked for.
    this.#page.then(({ session }) => order(session)).catch(() => {})
  }

  #gone(): void {
    // Set before the events go out, so that a listener asking `isCrashed` already gets true.
    this.#crashed = true
    this.#navigations.crashed()
    this.emit('render-process-gone', shellEvent({}), { reason: 'crashed', exitCode: 5 })
  }

  /**
   * A message without an id is a plain event; one with an id waits for an answer, so a handler's
   * result or failure must reach `reply`.
   */
  #heard({ id, channel, input }: PageMessage, reply: (answer: Answer) => void): void {
    const event = shellEvent({ sender: this, senderFrame: this.mainFrame, frameId: 1, processId: 1 })
    if (id === undefined) {
      // This `reply` sends on any channel to the document shown at that time, unlike the parameter
      // of the same name, which answers the one that asked.
      ipcMain.emit(channel, Object.assign(event, { reply: this.send.bind(this) }), ...input)
      return
    }
    // As `catch` comes after `then`, it also covers a throw from `reply` itself, and the page then
    // gets an error instead of waiting on.
    ipcMain
      .invoke(event as unknown as Electron.IpcMainInvokeEvent, channel, input)
      .then((answer) => reply({ input: [answer] }))
      .catch((error: unknown) => {
        console.error(`Error occurred in handler for '${channel}':`, error)
        reply({ error: String(error) })
      })
  }
}
