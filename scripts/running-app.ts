import type { ChildProcess } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { type Browser, chromium, type Page } from 'playwright-core'
import { askHand } from './hand.ts'
import { type LocalControlCenter, launchApp, launchControlCenter } from './launch.ts'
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
  /** Asks the control center's hand for something, as a person would on its page. */
  hand(action: { do: string } & Record<string, unknown>): Promise<Record<string, unknown>>
  /** Connects the computer as a person would: with a code from the control center, typed into the window. */
  pair(): Promise<void>
  /** Ends the app and starts it again on the same data. */
  restart(): Promise<void>
  close(): Promise<void>
}

export interface RunningAppOptions {
  environment?: Record<string, string>
}

const PATIENCE = 30_000

export async function freePort(): Promise<number> {
  const server = createServer()
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as { port: number }
  await new Promise((resolve) => server.close(resolve))
  return port
}

async function untilWorks<Result>(work: () => Promise<Result | undefined>, what: string): Promise<Result> {
  const end = Date.now() + PATIENCE
  for (;;) {
    const result = await work().catch(() => undefined)
    if (result !== undefined) return result
    if (Date.now() > end) throw new Error(`${what} did not come in time.`)
    await wait(50)
  }
}

async function ended(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return
  const exit = new Promise<void>((resolve) => child.once('exit', () => resolve()))
  child.kill('SIGTERM')
  const late = setTimeout(() => child.kill('SIGKILL'), 5000)
  await exit
  clearTimeout(late)
}

/** Starts the whole app with fresh data and a control center of its own, for tests, pictures and measurements. */
export async function startRunningApp({ environment = {} }: RunningAppOptions = {}): Promise<RunningApp> {
  const data = await mkdtemp(join(tmpdir(), 'qiv-tavrin-'))
  const center = await launchControlCenter(join(data, 'control-center'), 0)
  const overlayPort = await freePort()

  async function open(): Promise<Pick<RunningApp, 'process' | 'browser' | 'window'>> {
    const devtools = await freePort()
    const process = launchApp({
      center,
      appData: join(data, 'app'),
      overlayPort,
      output: 'ignore',
      environment: { ...testVoice, ...environment, QIV_DEVTOOLS_PORT: String(devtools) },
    })
    const browser = await untilWorks(() => chromium.connectOverCDP(`http://127.0.0.1:${devtools}`), 'The browser')
    const window = await untilWorks(async () => {
      const pages = browser.contexts().flatMap((context) => context.pages())
      return pages.find((page) => page.url().includes('index.html'))
    }, 'The main window')
    await window.waitForFunction(() => document.documentElement.dataset.qivRendererReady === 'true')
    return { process, browser, window }
  }

  const app: RunningApp = {
    ...(await open()),
    center,
    overlayOrigin: `http://127.0.0.1:${overlayPort}`,
    data,
    hand: (action) => askHand(center, action),
    async pair() {
      const { code } = await app.hand({ do: 'pair' })
      await app.window.fill('#code', String(code))
      await app.window.click('#pair')
      await app.window.waitForFunction(() => document.querySelector('#headerServiceStatus')?.textContent === 'Online')
    },
    async restart() {
      await ended(app.process)
      Object.assign(app, await open())
    },
    async close() {
      await ended(app.process)
      await ended(center.process)
      await rm(data, { recursive: true, force: true, maxRetries: 3 })
    },
  }
  return app
}
