import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import type { Readable, Writable } from 'node:stream'
import type { Protocol } from 'devtools-protocol'
import { DevtoolsPipe, type DevtoolsSession } from './devtools.ts'
import { findChromium } from './find-chromium.ts'

/** How long Chromium may take to write its profile before it is ended by force. */
const CLOSE_LIMIT = 3000

export interface ChromiumOptions {
  profile: string
  headless: boolean
  devtoolsPort?: number
}

/** A page that Chromium holds still until `begin` is called, so that nothing of it runs unprepared. */
export interface HeldPage {
  targetId: string
  session: DevtoolsSession
  openerId: string | undefined
  begin(): void
  close(): void
}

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
  '--disable-features=AutofillServerCommunication,BackForwardCache,MediaRouter,OptimizationHints,Translate',
  '--password-store=basic',
  '--use-mock-keychain',
  // What the real shell allows its pages: sound without a click, and files that read their neighbours.
  '--autoplay-policy=no-user-gesture-required',
  '--allow-file-access-from-files',
  '--disable-popup-blocking',
  '--disable-prompt-on-repost',
]

function flags({ profile, headless, devtoolsPort }: ChromiumOptions): string[] {
  const trusted = process.env.QIV_TRUST_SPKI
  return [
    ...FLAGS,
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    ...(headless ? ['--headless', '--hide-scrollbars=false'] : []),
    ...(devtoolsPort ? [`--remote-debugging-port=${devtoolsPort}`] : []),
    ...(trusted ? [`--ignore-certificate-errors-spki-list=${trusted}`] : []),
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...(process.env.QIV_CHROMIUM_FLAGS?.split(' ').filter(Boolean) ?? []),
  ]
}

/** One running Chromium with a profile folder of its own. */
export class Chromium {
  readonly browser: DevtoolsSession
  readonly headless: boolean
  /** Hears of every page that another page opened. */
  onPopup: (page: HeldPage) => void = ({ begin }) => begin()
  readonly #process: ChildProcess
  readonly #pipe: DevtoolsPipe
  readonly #held = new Map<string, HeldPage>()
  readonly #awaited = new Map<string, (page: HeldPage) => void>()
  readonly #sessions = new Map<string, DevtoolsSession>()

  constructor(options: ChromiumOptions) {
    mkdirSync(options.profile, { recursive: true, mode: 0o700 })
    this.headless = options.headless
    this.#process = spawn(findChromium(process.env), flags(options), {
      stdio: ['ignore', 'ignore', process.env.QIV_CHROMIUM_LOG ? 'inherit' : 'ignore', 'pipe', 'pipe'],
    })
    const [, , , output, input] = this.#process.stdio
    this.#pipe = new DevtoolsPipe(output as Writable, input as Readable)
    this.browser = this.#pipe.browser
    this.browser.on('Target.attachedToTarget', (event) => this.#attached(event))
    this.browser.on('Target.detachedFromTarget', ({ sessionId }) => this.#detached(sessionId))
    this.browser.tell('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
  }

  /** Resolves when the process has ended, for whatever reason. */
  get ended(): Promise<unknown> {
    return this.#process.exitCode === null && this.#process.signalCode === null
      ? once(this.#process, 'exit')
      : Promise.resolve()
  }

  async openPage(options: Omit<Protocol.Target.CreateTargetRequest, 'url'>): Promise<HeldPage> {
    const { targetId } = await this.browser.send('Target.createTarget', { url: 'about:blank', ...options })
    const page = this.#held.get(targetId)
    this.#held.delete(targetId)
    return page ?? new Promise((resolve) => this.#awaited.set(targetId, resolve))
  }

  /** Lets Chromium write its cookies and page storage, then ends it. */
  async close(): Promise<void> {
    const ended = this.ended
    this.browser.tell('Browser.close')
    const force = setTimeout(() => this.#process.kill('SIGKILL'), CLOSE_LIMIT)
    await ended
    clearTimeout(force)
  }

  #attached({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const session = this.#pipe.session(sessionId)
    const begin = () => session.tell('Runtime.runIfWaitingForDebugger')
    if (targetInfo.type !== 'page') {
      begin()
      return
    }
    this.#sessions.set(sessionId, session)
    const { targetId, openerId } = targetInfo
    const close = () => this.browser.tell('Target.closeTarget', { targetId })
    const page = { targetId, session, openerId, begin, close }
    const awaited = this.#awaited.get(page.targetId)
    if (awaited) {
      this.#awaited.delete(page.targetId)
      awaited(page)
    } else if (page.openerId) this.onPopup(page)
    else this.#held.set(page.targetId, page)
  }

  #detached(sessionId: string): void {
    const session = this.#sessions.get(sessionId)
    if (!session) return
    this.#sessions.delete(sessionId)
    this.#pipe.release(session)
    session.deliver('Target.detachedFromTarget', { sessionId })
  }
}
