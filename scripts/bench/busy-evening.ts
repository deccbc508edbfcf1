import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { layerOf, type OverlayStudioAsset } from '../../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../../app/src/stream/overlay-projects/project-layout.ts'
import {
  canvasFormats,
  defaultOverlayWidgetPlacement,
  overlayWidgetIds,
} from '../../app/src/stream/overlay-projects/widget-placement.ts'
import { root } from '../bundles.ts'
import { openBrowser } from '../open-browser.ts'
import { type RunningApp, startRunningApp } from '../running-app.ts'
import { openBusyLiveScreen } from './live-screen.ts'
import { processorSeconds } from './processor-seconds.ts'

const PLATFORMS = ['twitch', 'kick', 'youtube'] as const
const SECONDS = 60
/** Until everything has its place, and the program's often used parts are compiled. */
const SETTLE = 30
const LINES_A_SECOND = 2
const EVENT_EVERY = 8

const sources = ['background', 'foreground', 'alerts-giveaways']
const words = ['that jump was insane', 'which keyboard is this?', '!vote 1', 'gg', 'hello from Oslo', '!headset']
const events = [
  { platform: 'twitch', kind: 'follow' },
  { platform: 'twitch', kind: 'giftsub', count: 5 },
  { platform: 'kick', kind: 'follow' },
  { platform: 'twitch', kind: 'bits', count: 500 },
  { platform: 'kick', kind: 'sub' },
]

/** The shares of one core that the main process, the main window's page and a fixed piece of work beside them need. */
interface BusyEveningFigures {
  main: number
  window: number
  fixed: number
}

/** Puts every widget and a sponsor on the project that is on air. */
async function arrangeStream({ window, shell }: RunningApp): Promise<void> {
  const choosing = window.evaluate<OverlayStudioAsset>('qivBridge.chooseOverlayStudioAsset({})')
  await shell.answer({ files: [join(root, 'app/assets/qiv-mascot-transparent.png')] })
  const sponsor = { ...layerOf(await choosing), sponsor: true }
  for (const format of canvasFormats) {
    const config = await window.evaluate<OverlayStudioConfig>('qivBridge.overlayStudioConfig()')
    const edit = withLayoutFields(config, 'live', format, {
      layers: [sponsor],
      widgets: overlayWidgetIds.map((id) => defaultOverlayWidgetPlacement(id, format)),
      goalEnabled: true,
      charityEnabled: true,
      charityGoal: { kind: 'participant', reference: '565475' },
    })
    await window.evaluate(`qivBridge.saveOverlayStudio(${JSON.stringify(edit)})`)
  }
  // The window has its own copy of the project, which nobody else changes outside of a test.
  await window.reload()
  await window.locator('[data-qiv-renderer-ready="true"]').waitFor({ state: 'attached' })
}

async function startPoll({ window }: RunningApp): Promise<void> {
  const poll = { question: 'Which map?', options: ['Ice', 'Fire'], platforms: PLATFORMS, duration: 300 }
  await window.evaluate(`(async () => {
    const { creatorId } = await qivBridge.status()
    await qivBridge.sharedPollAction({ creatorId, action: 'start', allowChanges: true, ...${JSON.stringify(poll)} })
  })()`)
}

/** Two lines a second, now and then somebody who follows or gives, and a donation in between. */
async function audience({ hand }: RunningApp, seconds: number): Promise<void> {
  for (let line = 0; line < seconds * LINES_A_SECOND; line += 1) {
    const began = performance.now()
    const name = `Viewer ${line % 40}`
    await hand({ do: 'chat', platform: PLATFORMS[line % PLATFORMS.length], name, text: words[line % words.length] })
    const event = line / (EVENT_EVERY * LINES_A_SECOND)
    if (Number.isInteger(event)) await hand({ do: 'event', name, ...events[event % events.length] })
    if (line === seconds) await hand({ do: 'donate', name, amount: 20 })
    await wait(Math.max(0, 1000 / LINES_A_SECOND - (performance.now() - began)))
  }
}

/** The page of the Live screen works more than any other. */
async function windowProcess({ browser }: RunningApp): Promise<number> {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  const pages = processInfo.filter(({ type }) => type === 'renderer')
  return pages.toSorted((one, other) => other.cpuTime - one.cpuTime)[0]!.id
}

/** What the app needs beside a game, with the Live screen in front and everything on that a creator can switch on. */
export async function busyEvening(): Promise<BusyEveningFigures> {
  const app = await startRunningApp()
  const sourceBrowser = await openBrowser()
  const fixedWork = spawn(process.execPath, [join(import.meta.dirname, 'fixed-work.ts')], { stdio: 'inherit' })
  try {
    await app.pair()
    await app.readChats(...PLATFORMS)
    await arrangeStream(app)
    await startPoll(app)
    await openBusyLiveScreen(app)
    for (const source of sources) {
      const page = await sourceBrowser.newPage({ viewport: { width: 1920, height: 1080 } })
      await page.goto(`${app.overlayOrigin}/browser/${source}/live?format=landscape`)
    }
    await audience(app, SETTLE)
    const processes = [app.process.pid, await windowProcess(app), fixedWork.pid]
    // A page that is watched works for its watcher, too.
    await app.browser.close()
    const spent = () => Promise.all(processes.map(processorSeconds))
    const before = await spent()
    await audience(app, SECONDS)
    const shares = (await spent()).map((seconds, index) => (seconds - before[index]!) / SECONDS)
    const [main = 0, window = 0, fixed = 0] = shares
    return { main, window, fixed }
  } finally {
    fixedWork.kill()
    await sourceBrowser.close()
    await app.close()
  }
}

export function busyEveningText({ main, window, fixed }: BusyEveningFigures): string {
  const share = (part: number) => `${(part / fixed).toFixed(2)} times the fixed work (${(part * 100).toFixed(1)} %)`
  return `main process ${share(main)}, window ${share(window)}`
}

if (process.argv[1] === import.meta.filename) console.log(busyEveningText(await busyEvening()))
