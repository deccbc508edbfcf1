import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import type { Readable, Writable } from 'node:stream'
import type { Protocol } from 'devtools-protocol'
import { DevtoolsPipe, type DevtoolsSession } from './devtools.ts'
import { findChromium } from './find-chromium.ts'
import { SCREEN, type Surface, type VirtualScreen } from './virtual-screen.ts'

/** How long Chromium may take to write its profile before it is ended by force. What isn't written by then is lost. */
const CLOSE_LIMIT = 20_000

interface ChromiumOptions {
  profile: string
  headless: boolean
  /** Device pixels per page pixel, where no screen decides it. */
  scale: number | undefined
  devtoolsPort: string | undefined
  /** Its windows stand there, where nobody sees them. */
  screen?: VirtualScreen
}

/** A page that Chromium holds still until `begin` is called, so that nothing of it runs unprepared. */
export interface HeldPage {
  targetId: string
  session: DevtoolsSession
  /** Nobody sees its window. */
  unseen: boolean
  /** Its part of a virtual screen. */
  surface?: Surface
  /** Hears of every page that this one opens. */
  onPopup: ((popup: HeldPage) => void) | undefined
  begin(): void
  close(): void
}

/** Where a page's window stands on the screen. */
export interface WindowPlace {
  x: number
  y: number
  width: number
  height: number
}

/** Parts of a browser that an app's window has no use for; the last two would run a page each for every window. */
const UNUSED = [
  'AutofillServerCommunication',
  'BackForwardCache',
  'MediaRouter',
  'OptimizationHints',
  'Translate',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxPopup',
]

const FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--no-startup-window',
  '--no-pings',
  '--disable-background-networking',
  '--disable-client-side-phishing-detection',
  '--disable-component-extensions-with-background-pages',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-extensions',
  '--disable-quic',
  '--disable-search-engine-choice-screen',
  '--disable-sync',
  `--disable-features=${UNUSED}`,
  '--password-store=basic',
  '--use-mock-keychain',
  // What the real shell allows its pages: sound without a click, and files that read their neighbours.
  '--autoplay-policy=no-user-gesture-required',
  '--allow-file-access-from-files',
  '--disable-popup-blocking',
  // The app's timers run on while a game covers its window.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--disable-prompt-on-repost',
]

/** Chromium's sandbox refuses to run as root. */
const asRoot = () => (process.getuid?.() === 0 ? ['--no-sandbox'] : [])

/** Spares a window the bar that warns of unusual flags. Chromium looks for it where the window is ordered. */
const NO_WARNINGS = '--test-type'

function flags({ profile, headless, scale, devtoolsPort, screen }: ChromiumOptions): string[] {
  const trusted = process.env.QIV_TRUST_SPKI
  return [
    ...FLAGS,
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    ...(headless && !screen ? ['--headless'] : []),
    // Windows open beside the screen, and only what is painted has a place there: nothing else may cover it.
    ...(screen ? [`--window-position=${SCREEN.width},0`] : []),
    // Otherwise it would ask which screen to capture, where nobody can answer.
    ...(headless ? ['--auto-select-desktop-capture-source=Entire'] : []),
    ...(scale ? [`--force-device-scale-factor=${scale}`] : []),
    ...(devtoolsPort ? [`--remote-debugging-port=${devtoolsPort}`] : []),
    ...(trusted ? [`--ignore-certificate-errors-spki-list=${trusted}`] : []),
    ...asRoot(),
    NO_WARNINGS,
    ...(process.env.QIV_CHROMIUM_FLAGS?.split(' ').filter(Boolean) ?? []),
  ]
}

/** One running Chromium with a profile folder of its own. */
export class Chromium {
  readonly browser: DevtoolsSession
  /** Rejects when it ended before it could do anything. */
  readonly started: Promise<unknown>
  readonly headless: boolean
  readonly screen: VirtualScreen | undefined
  readonly #program = findChromium(process.env)
  readonly #profile: string
  readonly #process: ChildProcess
  readonly #pipe: DevtoolsPipe
  readonly #pages = new Map<string, HeldPage>()
  /** Who waits for a page, by its id or by the address that it begins with. */
  readonly #awaited = new Map<string, (page: HeldPage) => void>()
  /** Pages that were told to close. */
  readonly #leaving = new Set<string>()
  #opening = 0
  #closing = false

  constructor(options: ChromiumOptions) {
    mkdirSync(options.profile, { recursive: true, mode: 0o700 })
    this.headless = options.headless
    this.screen = options.screen
    this.#profile = options.profile
    this.#process = spawn(this.#program, flags(options), {
      stdio: ['ignore', 'ignore', process.env.QIV_CHROMIUM_LOG ? 'inherit' : 'ignore', 'pipe', 'pipe'],
      // Ctrl+C in a terminal is for the app, which closes its windows itself. Once the app is gone, Chromium ends, too.
      detached: process.platform !== 'win32',
      env: this.#environment,
    })
    this.#process.once('error', () => this.#lost()).once('exit', () => this.#lost())
    const [, , , output, input] = this.#process.stdio
    this.#pipe = new DevtoolsPipe(output as Writable, input as Readable)
    this.browser = this.#pipe.browser
    this.browser.on('Target.attachedToTarget', (event) => this.#attached(event))
    this.browser.on('Target.detachedFromTarget', ({ sessionId }) => this.#detached(sessionId))
    const attach = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }
    this.started = this.browser.send('Target.setAutoAttach', attach)
    this.started.catch(() => {})
  }

  /** Resolves when the process has ended, for whatever reason. */
  get ended(): Promise<unknown> {
    return this.#process.exitCode === null && this.#process.signalCode === null
      ? once(this.#process, 'exit')
      : Promise.resolve()
  }

  get #environment(): NodeJS.ProcessEnv {
    if (!this.screen) return process.env
    return { ...process.env, DISPLAY: this.screen.display, WAYLAND_DISPLAY: undefined }
  }

  /** Whether it could be ended without anybody missing a page. */
  get idle(): boolean {
    return this.#opening === 0 && [...this.#pages.keys()].every((id) => this.#leaving.has(id))
  }

  async openPage(options: Omit<Protocol.Target.CreateTargetRequest, 'url'>): Promise<HeldPage> {
    this.#opening += 1
    const { targetId } = await this.browser.send('Target.createTarget', { url: 'about:blank', ...options })
    this.#opening -= 1
    return this.#pages.get(targetId) ?? new Promise((resolve) => this.#awaited.set(targetId, resolve))
  }

  /**
   * Opens a window that looks like an app's, without tabs and address bar. Only the command line can: a second call with
   * the same profile hands its wish to the running process.
   */
  async openAppWindow(): Promise<HeldPage> {
    await this.browser.send('Browser.getVersion')
    const address = `data:text/html,<meta name=color-scheme content=dark><!--${randomUUID()}-->`
    const words = [...asRoot(), NO_WARNINGS, `--user-data-dir=${this.#profile}`, `--app=${address}`]
    spawn(this.#program, words, { stdio: 'ignore', env: this.#environment })
    const page = await new Promise<HeldPage>((resolve) => this.#awaited.set(address, resolve))
    // The address was only to know the window by, and dark until the app draws; the app never sees it load.
    const shown = new Promise<void>((resolve) => page.session.on('Page.loadEventFired', () => resolve()))
    page.session.tell('Page.enable')
    page.begin()
    await shown
    return page
  }

  /** Lets Chromium write its cookies and page storage, then ends it. */
  async close(): Promise<void> {
    this.#closing = true
    const ended = this.ended
    this.browser.tell('Browser.close')
    const force = setTimeout(() => this.#process.kill('SIGKILL'), CLOSE_LIMIT)
    await ended
    clearTimeout(force)
  }

  /** Chromium ended by itself, and its windows with it. */
  #lost(): void {
    if (this.#closing) return
    for (const { session } of [...this.#pages.values()]) this.#detached(session.id!)
  }

  #attached({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const session = this.#pipe.session(sessionId)
    const begin = () => session.tell('Runtime.runIfWaitingForDebugger')
    if (targetInfo.type !== 'page') {
      begin()
      return
    }
    const { targetId, openerId = '' } = targetInfo
    const close = () => {
      this.#leaving.add(targetId)
      page.surface?.release()
      this.browser.tell('Target.closeTarget', { targetId })
    }
    const page: HeldPage = { targetId, session, unseen: this.headless, onPopup: undefined, begin, close }
    this.#pages.set(targetId, page)
    const opener = this.#pages.get(openerId)
    const awaited = this.#awaited.get(targetId) ?? this.#awaited.get(targetInfo.url)
    for (const key of [targetId, targetInfo.url]) this.#awaited.delete(key)
    if (awaited) awaited(page)
    else if (opener?.onPopup) opener.onPopup(page)
    // A page that somebody else opened, through the debugging port.
    else if (this.#opening === 0) begin()
  }

  #detached(sessionId: string): void {
    const page = [...this.#pages.values()].find(({ session }) => session.id === sessionId)
    if (!page) return
    this.#pages.delete(page.targetId)
    this.#leaving.delete(page.targetId)
    page.surface?.release()
    this.#pipe.release(page.session)
    page.session.deliver('Target.detachedFromTarget', { sessionId })
  }
}
