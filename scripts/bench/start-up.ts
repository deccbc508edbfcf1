import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findChromium } from '../../packages/chromium-shell/src/chromium/find-chromium.ts'
import { untilWorks } from '../../packages/chromium-shell/src/until-works.ts'
import { end, freePort, launchApp, launchControlCenter } from '../launch.ts'
import { middle } from './middle.ts'

const ROUNDS = 5
const LOOK_AGAIN = 5

interface Target {
  type: string
  webSocketDebuggerUrl: string
}

async function evaluate(page: Target, expression: string): Promise<unknown> {
  const socket = new WebSocket(page.webSocketDebuggerUrl)
  await once(socket, 'open')
  socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression } }))
  const [{ data }] = (await once(socket, 'message')) as [MessageEvent<string>]
  socket.close()
  return JSON.parse(data).result?.result?.value
}

/** Milliseconds until some page of the browser behind this port answers the expression with true. */
async function timeUntil(port: number, expression: string, began: number): Promise<number> {
  const look = async () => {
    const targets = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as Target[]
    for (const page of targets.filter(({ type }) => type === 'page')) {
      if ((await evaluate(page, expression)) === true) return performance.now() - began
    }
    return undefined
  }
  return untilWorks('The page', look, LOOK_AGAIN)
}

async function emptyPage(data: string): Promise<number> {
  const port = await freePort()
  const began = performance.now()
  const browser = spawn(
    findChromium(process.env),
    [
      '--headless',
      `--remote-debugging-port=${port}`,
      `--user-data-dir=${join(data, 'bare')}`,
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      'about:blank',
    ],
    // Chromium leaves a folder for its lock there when it is ended.
    { stdio: 'ignore', env: { ...process.env, TMPDIR: data } },
  )
  const time = await timeUntil(port, 'document.readyState === "complete"', began)
  await end(browser)
  return time
}

/** From the start to a main window that says it is ready, as a multiple of Chromium opening an empty page. */
export async function startUpRatio(): Promise<number> {
  const data = await mkdtemp(join(tmpdir(), 'qiv-bench-'))
  const center = await launchControlCenter(join(data, 'control-center'), 0)
  const ratios: number[] = []
  // Both open the same profile again and again, so what they make on their first start doesn't count.
  for (let round = 0; round <= ROUNDS; round += 1) {
    const bare = await emptyPage(data)
    const port = await freePort()
    const began = performance.now()
    const environment = { QIV_DEVTOOLS_PORT: String(port) }
    const app = launchApp({
      center,
      appData: join(data, 'app'),
      overlayPort: await freePort(),
      output: 'ignore',
      environment,
    })
    const ours = await timeUntil(
      port,
      '["booted", "true"].includes(document.documentElement.dataset.qivRendererReady)',
      began,
    )
    await end(app)
    if (round > 0) ratios.push(ours / bare)
  }
  await end(center.process)
  await rm(data, { recursive: true, force: true, maxRetries: 5 })
  return middle(ratios)
}

if (process.argv[1] === import.meta.filename) console.log((await startUpRatio()).toFixed(2))
