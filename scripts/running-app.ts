import type { ChildProcess } from 'node:child_process'
import { appendFile, mkdir, mkdtemp, open as openFile, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import type { PlatformId } from '../app/src/base/core/platforms.ts'
import type { BridgeStatus } from '../app/src/base/core/status.ts'
import { connectShell, type ShellClient } from '../packages/chromium-shell/src/control-client.ts'
import { untilWorks } from '../packages/chromium-shell/src/until-works.ts'
import { root } from './bundles.ts'
import { askHand } from './hand.ts'
import { end, freePort, type LocalControlCenter, launchApp, launchControlCenter } from './launch.ts'
import { encoderForThisMachine } from './test-encoder.ts'
import { testVoice } from './test-voice.ts'

export interface RunningApp {
  /** The main window's page. */
  window: Page
  browser: Browser
  center: LocalControlCenter
  overlayOrigin: string
  /** The folder that holds everything this run has written. */
  data: string
  process: ChildProcess
  /** What a person and the system do around the app: dialogs, menus, the tray, the browser. */
  shell: ShellClient
  /** Asks the control center's hand for something, as a person would on its page. */
  hand(action: { do: string } & Record<string, unknown>): Promise<Record<string, unknown>>
  /** Connects the computer as a person would: with a code from the control center, typed into the window. */
  pair(): Promise<void>
  /** Signs the computer out, and waits for the page that the next creator begins with. */
  signOut(): Promise<void>
  /** Opens one of the window's pages. Its entry may be out of sight, since the sidebar shows only the open group. */
  openPage(route: string): Promise<void>
  /** Goes live on these platforms and reads their chats: whatever viewers write from now on arrives. */
  readChats(...platforms: readonly PlatformId[]): Promise<void>
  /** Runs code in the control center's page that the window embeds. */
  inHostedPage(code: string): Promise<unknown>
  /** Finds the main window again once its page was replaced, which the browser's own object doesn't survive. */
  rejoin(): Promise<void>
  /** Ends the app and starts it again on the same data. */
  restart(): Promise<void>
  close(): Promise<void>
}

interface RunningAppOptions {
  environment?: Record<string, string>
}

/** What the apps of a test run wrote to their terminals. A fault that a test asks for is no news on ours. */
export const appWords = join(root, '.run', 'apps.log')

/** Starts the whole app with fresh data and a control center of its own, for tests, pictures and measurements. */
export async function startRunningApp({ environment = {} }: RunningAppOptions = {}): Promise<RunningApp> {
  const data = await mkdtemp(join(tmpdir(), 'qiv-tavrin-'))
  const center = await launchControlCenter(join(data, 'control-center'), 0)
  const [overlayPort, encoder] = await Promise.all([freePort(), encoderForThisMachine()])
  let devtools = 0

  async function findWindow(): Promise<Pick<RunningApp, 'browser' | 'window'> | undefined> {
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${devtools}`)
    const window = browser
      .contexts()
      .flatMap((context) => context.pages())
      .find((page) => page.url().includes('index.html'))
    if (window) return { browser, window }
    // The browser tool never learns of a page that was just being replaced when it came.
    await browser.close()
    return undefined
  }

  async function joinWindow(): Promise<Pick<RunningApp, 'browser' | 'window'>> {
    const joined = await untilWorks('The main window', findWindow)
    // A busy machine is no fault, and what hangs is still found.
    joined.window.setDefaultTimeout(90_000)
    await joined.window.waitForFunction(() => document.documentElement.dataset.qivRendererReady === 'true')
    return joined
  }

  async function open(): Promise<Pick<RunningApp, 'process' | 'shell' | 'browser' | 'window'>> {
    devtools = await freePort()
    const control = join(data, 'shell')
    const words = await openFile(join(data, 'words.log'), 'a')
    const process = launchApp({
      center,
      appData: join(data, 'app'),
      overlayPort,
      output: words.fd,
      environment: {
        ...testVoice,
        ...encoder,
        ...environment,
        QIV_DEVTOOLS_PORT: String(devtools),
        QIV_SHELL_CONTROL: control,
      },
    })
    await words.close()
    const shell = await connectShell(control)
    return { process, shell, ...(await joinWindow()) }
  }

  async function endApp(): Promise<void> {
    app.shell.disconnect()
    await end(app.process)
  }

  const app: RunningApp = {
    ...(await open()),
    center,
    overlayOrigin: `http://127.0.0.1:${overlayPort}`,
    data,
    hand: (action) => askHand(center, action),
    async pair() {
      const { code } = await app.hand({ do: 'pair' })
      if (!(await app.window.isVisible('#code'))) await app.window.click('text="Use a pairing code"')
      await app.window.fill('#code', String(code))
      await app.window.click('#pair')
      await app.window.waitForFunction(() => document.querySelector('#headerServiceStatus')?.textContent === 'Online')
    },
    async signOut() {
      const anew = app.window.waitForEvent('load')
      await app.window.evaluate('void qivBridge.signOutDesktop()')
      await anew
      await app.window.waitForFunction(
        () => document.querySelector('#headerComputerStatus')?.textContent === 'Not connected',
      )
    },
    openPage: (route) => app.window.locator(`#mainNav [data-nav-key="${route}"]`).dispatchEvent('click'),
    async readChats(...platforms) {
      for (const platform of platforms) await app.hand({ do: 'platform', platform, linked: true, live: true })
      await app.window.evaluate('qivBridge.refreshHealth()')
      for (const platform of platforms) await app.window.evaluate(`qivBridge.startChat("${platform}")`)
      // A reader begins with the chat of the moment, and some learn of it only with their first answer.
      await untilWorks('The first answer of every chat', async () => {
        const { readerHealth } = await app.window.evaluate<BridgeStatus>('qivBridge.status()')
        const reading = platforms.every((platform) => readerHealth[platform]?.state === 'waiting')
        return reading || undefined
      })
    },
    inHostedPage: (code) =>
      app.window.evaluate((script) => {
        const view = document.querySelector('#controlWebview') as unknown as {
          executeJavaScript(code: string): unknown
        }
        return view.executeJavaScript(script)
      }, code),
    async rejoin() {
      Object.assign(app, await joinWindow())
    },
    async restart() {
      await endApp()
      Object.assign(app, await open())
    },
    async close() {
      await endApp()
      await end(center.process)
      await mkdir(dirname(appWords), { recursive: true })
      await appendFile(appWords, await readFile(join(data, 'words.log')))
      await rm(data, { recursive: true, force: true, maxRetries: 3 })
    },
  }
  return app
}
