import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { HeldPage } from '../chromium/chromium.ts'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import { NativeImage } from '../native-image.ts'
import { type Letter, PORTS } from '../page/letter.ts'
import type { ScreenWish } from '../page/services.ts'
import { shellEvent } from '../shell-event.ts'
import { Guests } from './guests.ts'
import { IpcMain, ipcMain } from './ipc-main.ts'
import { type MessagePortMain, PagePorts } from './message-ports.ts'
import { Navigations } from './navigations.ts'
import { type ConsoleLine, watchConsole } from './page-console.ts'
import { type Answer, PageLink } from './page-link.ts'
import { type Painter, type PictureListener, Pictures, SurfacePictures } from './pictures.ts'
import { watchPulse } from './pulse.ts'
import { RequestGate } from './request-gate.ts'
import type { Session } from './session.ts'
import type { WebFrameMain } from './web-frame-main.ts'
import { type Popup, WindowOpener } from './window-opener.ts'

type ContentsType = 'window' | 'webview' | 'offscreen'

interface ContentsOptions {
  type: ContentsType
  session: Session
  preferences: Electron.WebPreferences
  /** The page that shows these contents, once Chromium has made it. */
  page: Promise<HeldPage>
  mayOpenWindows?: boolean
}

/** Every zoom level is a fifth larger than the one below. */
const ZOOM_STEP = 1.2

let lastId = 0

/** The shell keeps what a script threw to the page's console; only a promise's reason reaches the main process. */
function scriptError({ text, exception }: Protocol.Runtime.ExceptionDetails): unknown {
  if (text !== 'Uncaught (in promise)') {
    const advice = 'this normally means an error was thrown. Check the renderer console for the error.'
    return new Error(`Script failed to execute, ${advice}`)
  }
  if (exception?.subtype !== 'error') return exception?.value
  const [words = ''] = (exception.description ?? '').split('\n    at ')
  return new Error(words.replace(`${exception.className}: `, ''))
}

/** Hears of every new contents and of the windows that pages open. */
export const contentsNews = new EventEmitter<{
  created: [WebContents]
  popup: [Popup, opener: WebContents]
  question: [Protocol.Page.JavascriptDialogOpeningEvent, answer: (accept: boolean) => void]
}>()

export class WebContents extends EventEmitter {
  readonly id = ++lastId
  readonly session: Session
  readonly ipc = new IpcMain()
  readonly #type: ContentsType
  readonly #navigations = new Navigations((event, ...input) => this.emit(event, ...input))
  readonly #link: PageLink
  readonly #ports = new PagePorts((...letter) => this.#link.send(...letter))
  readonly #opener: WindowOpener
  readonly #guests: Guests | undefined
  readonly #page: Promise<HeldPage>
  #painter: Promise<Painter> | undefined
  #room = { width: 0, height: 0 }
  #zoomLevel = 0
  /** What the last load sends along, each as "name: value". */
  #extraHeaders = { url: '', lines: [] as string[] }
  #destroyed = false

  constructor({ type, session, preferences, page, mayOpenWindows = true }: ContentsOptions) {
    super()
    this.session = session
    this.#type = type
    this.#link = new PageLink(preferences, type === 'webview', this.#heard.bind(this))
    this.#opener = new WindowOpener(mayOpenWindows, (popup) => contentsNews.emit('popup', popup, this))
    // A page that is replaced takes its ports with it.
    for (const event of ['did-navigate', 'render-process-gone', 'destroyed']) this.on(event, () => this.#ports.clear())
    if (preferences.webviewTag) this.#guests = new Guests(this)
    this.#page = page.then((held) => this.#prepare(held))
    if (type === 'offscreen') this.#painter = this.#page.then((held) => this.#paintOf(held))
    contentsNews.emit('created', this)
  }

  get mainFrame(): WebFrameMain {
    return this.#navigations.mainFrame
  }

  getType(): ContentsType {
    return this.#type
  }

  getURL(): string {
    return this.#navigations.address
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  isLoading(): boolean {
    return this.#navigations.loading
  }

  isLoadingMainFrame(): boolean {
    return this.#navigations.loadingMainFrame
  }

  loadURL(address: string, { extraHeaders = '' }: Electron.LoadURLOptions = {}): Promise<void> {
    const url = URL.canParse(address) ? new URL(address).href : address
    this.#extraHeaders = { url, lines: extraHeaders.split(/\r?\n/).filter(Boolean) }
    const loaded = this.#navigations.order(url, async () => {
      const { session } = await this.#page
      return session.send('Page.navigate', { url })
    })
    // The failure is told by `did-fail-load` too, so nobody has to wait for this promise.
    loaded.catch(() => {})
    return loaded
  }

  loadFile(file: string, { query }: { query?: Record<string, string> } = {}): Promise<void> {
    const url = pathToFileURL(file)
    url.search = new URLSearchParams(query).toString()
    return this.loadURL(url.href)
  }

  reload(): void {
    this.tell((session) => session.tell('Page.reload'))
  }

  reloadIgnoringCache(): void {
    this.tell((session) => session.tell('Page.reload', { ignoreCache: true }))
  }

  send(channel: string, ...input: unknown[]): void {
    this.#link.send('app', channel, input)
  }

  /** A message with ports, which the page gets as ports of its own. */
  postMessage(channel: string, message: unknown, transfer: MessagePortMain[] = []): void {
    const names = transfer.map((port) => this.#ports.give(port))
    this.#link.send('app', channel, [message], names)
  }

  /** A message to the shell's own part of the page. */
  sendToShell(channel: string, ...input: unknown[]): void {
    this.#link.send('shell', channel, input)
  }

  setWindowOpenHandler(handler: WindowOpener['handler']): void {
    this.#opener.handler = handler
  }

  async executeJavaScript(expression: string, userGesture = false): Promise<unknown> {
    if (!this.getURL() || this.isLoadingMainFrame()) await new Promise((go) => this.once('did-stop-loading', go))
    const { session } = await this.#page
    const evaluation = { expression, userGesture, awaitPromise: true, returnByValue: true }
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', evaluation)
    if (exceptionDetails) throw scriptError(exceptionDetails)
    return result.value
  }

  /** Runs a script of the shell's own on the page, which notices nothing of it, as if a person had just clicked. */
  async runBeside(
    expression: string,
    returnByValue: boolean,
  ): Promise<{ result: Protocol.Runtime.RemoteObject; session: DevtoolsSession }> {
    const { session, targetId } = await this.#page
    const world = { frameId: targetId, worldName: 'qiv-on-screen' }
    const { executionContextId: contextId } = await session.send('Page.createIsolatedWorld', world)
    const evaluation = { expression, contextId, returnByValue, awaitPromise: true, userGesture: true }
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', evaluation)
    if (exceptionDetails) throw scriptError(exceptionDetails)
    return { result, session }
  }

  /** What the page looks like now, as a PNG. */
  async picture(): Promise<Buffer> {
    const { session } = await this.#page
    const { data } = await session.send('Page.captureScreenshot', { format: 'png', optimizeForSpeed: true })
    return Buffer.from(data, 'base64')
  }

  /** Draws the page for somebody who shows it elsewhere, whenever it has room. */
  drawTo(listener: PictureListener): void {
    this.#painter = this.#page.then(({ session }) => new Pictures(session, listener))
  }

  setFrameRate(rate: number): void {
    this.#paint((painter) => {
      painter.frameRate = rate
    })
  }

  /** Paints once more although nothing changed. */
  invalidate(): void {
    this.#paint((painter) => painter.renew())
  }

  /** Chromium can't silence a single page from outside, and no page of the stand-ins makes a sound by itself. */
  setAudioMuted(): void {}

  getZoomLevel(): number {
    return this.#zoomLevel
  }

  setZoomLevel(level: number): void {
    this.#zoomLevel = level
    this.#arrange()
  }

  /** Gives the page the room of its window or of its element. */
  setRoom(width: number, height: number): void {
    this.#room = { width, height }
    const drawn = width > 0 && height > 0
    if (drawn) this.#arrange()
    this.#paint((painter) => {
      painter.renew()
      painter.run(drawn)
    })
  }

  /** A command of the Edit menu, done where the cursor is. */
  edit(command: string): void {
    this.tell((session) => session.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }))
  }

  /** Ends the page's process at once, as a crash would. */
  forcefullyCrashRenderer(): void {
    this.tell((session) => session.tell('Page.crash'))
  }

  destroy(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    this.#paint((painter) => painter.run(false))
    this.#page.then(({ close }) => close()).catch(() => {})
    this.emit('destroyed')
  }

  /** Gives the page's process an order, once there is one. */
  tell(order: (session: DevtoolsSession) => void): void {
    // A page that could not be made was reported where it was asked for.
    this.#page.then(({ session }) => order(session)).catch(() => {})
  }

  async #prepare(page: HeldPage): Promise<HeldPage> {
    const { session, targetId } = page
    session.tell('Page.enable')
    session.tell('Runtime.enable')
    session.tell('Inspector.enable')
    this.#navigations.watch(session, targetId)
    this.#opener.watch(page)
    const linked = this.#link.install(session, targetId)
    const gate = new RequestGate(session, {
      contentsId: this.id,
      navigations: this.#navigations,
      rules: this.session.webRequest,
      extraHeaders: (url) => (url === this.#extraHeaders.url ? this.#extraHeaders.lines : []),
      answer: (channel, input) => channel === 'open-window' && this.#opener.allows(input as never),
      admit: (address) => this.session.permit(this, address),
    })
    const watch = () => gate.watch()
    this.session.on('rules-changed', watch)
    this.once('destroyed', () => this.session.off('rules-changed', watch))
    session.on('Inspector.targetCrashed', () => this.#gone())
    session.on('Page.javascriptDialogOpening', (question) => this.#answer(page, question))
    watchConsole(session, (line) => this.#log(line))
    const stopWatching = watchPulse(session, (alive) => this.emit(alive ? 'responsive' : 'unresponsive'))
    session.on('Target.detachedFromTarget', () => {
      stopWatching()
      this.destroy()
    })
    page.begin()
    await linked
    return page
  }

  #log(line: ConsoleLine): void {
    if (process.env.QIV_SHELL_LOG) console.log(`[page ${this.id}] ${line.level}: ${line.message}`)
    this.emit('console-message', shellEvent({ ...line, frame: this.mainFrame }))
  }

  #arrange(): void {
    const factor = ZOOM_STEP ** this.#zoomLevel
    const width = Math.round(this.#room.width / factor)
    const height = Math.round(this.#room.height / factor)
    const deviceScaleFactor = this.#zoomLevel === 0 ? 0 : factor
    this.tell((session) => {
      session.tell('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor, mobile: false })
    })
  }

  #paint(order: (painter: Painter) => void): void {
    this.#painter?.then(order).catch(() => {})
  }

  #paintOf({ session, surface }: HeldPage): Painter {
    if (surface)
      return new SurfacePictures(surface, (picture) => this.#painted(new NativeImage(undefined, undefined, picture)))
    return new Pictures(session, (png) => this.#painted(new NativeImage(Buffer.from(png, 'base64'))))
  }

  #painted(image: NativeImage): void {
    this.emit('paint', shellEvent({}), { x: 0, y: 0, ...image.getSize() }, image)
  }

  /** The page waits until its question is answered. */
  #answer({ session, unseen }: HeldPage, question: Protocol.Page.JavascriptDialogOpeningEvent): void {
    const answer = (accept: boolean) => session.tell('Page.handleJavaScriptDialog', { accept })
    if (question.type !== 'beforeunload') {
      // Chromium shows it itself where the page has a window on the screen.
      if (unseen) contentsNews.emit('question', question, answer)
      return
    }
    // Whoever prevents this lets the page go, although it objects.
    const event = shellEvent({})
    this.emit('will-prevent-unload', event)
    answer(event.defaultPrevented)
  }

  #gone(): void {
    this.#navigations.crashed()
    this.emit('render-process-gone', shellEvent({}), { reason: 'crashed', exitCode: 5 })
  }

  #heard(letter: Letter, reply: (answer: Answer) => void): void {
    if (letter.box === 'app') this.#askMain(letter, reply)
    else if (letter.box === PORTS) this.#ports.take(letter)
    else if (letter.channel === 'capture') void this.#capture(letter.input[0] as ScreenWish, reply)
    else if (letter.channel === 'menu') this.emit('menu-wished')
    else if (letter.channel === 'copied') this.emit('copied', letter.input[0])
    else if (letter.channel === 'tabbed-out') this.emit('tabbed-out', letter.input[0])
    else if (letter.channel === 'under-pointer') this.emit('under-pointer', letter.input[0])
    else this.#guests?.take(letter, reply)
  }

  /** Whether the page may show the screen. Chromium lets only somebody do so who has just clicked. */
  async #capture(wish: ScreenWish, reply: (answer: Answer) => void): Promise<void> {
    const allowed = wish.chosen || (await this.session.showsScreen(this.mainFrame, wish))
    if (allowed) await this.runBeside('0', true)
    reply({ input: [allowed] })
  }

  #askMain({ id, channel, input, ports = [] }: Letter, reply: (answer: Answer) => void): void {
    const event = shellEvent({ sender: this, senderFrame: this.mainFrame, frameId: 1, processId: 1 })
    if (id === undefined) {
      const given = ports.map((name) => this.#ports.open(name))
      const message = Object.assign(event, { reply: this.send.bind(this), ports: given })
      for (const hearing of [this.ipc, ipcMain]) hearing.emit(channel, message, ...input)
      return
    }
    const asked = this.ipc.has(channel) ? this.ipc : ipcMain
    asked
      .invoke(event as unknown as Electron.IpcMainInvokeEvent, channel, input)
      .then((answer) => reply({ input: [answer] }))
      .catch((error: unknown) => {
        console.error(`Error occurred in handler for '${channel}':`, error)
        reply({ error: String(error) })
      })
  }
}
