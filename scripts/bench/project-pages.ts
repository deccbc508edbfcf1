import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { creatorFileName } from '../../app/src/base/core/main/index.ts'
import type { BridgeStatus } from '../../app/src/base/core/status.ts'
import { readText } from '../../app/src/base/overlay-server/overlay/poll-feeds.ts'
import { normalizeOverlayStudioConfig } from '../../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { untilWorks } from '../../packages/chromium-shell/src/until-works.ts'
import { openBrowser } from '../open-browser.ts'
import { type RunningApp, startRunningApp } from '../running-app.ts'
import { middle } from './middle.ts'
import { processorSeconds } from './processor-seconds.ts'

const PROJECTS = 20
const MEDIA = 200
const SECONDS = 10
const EDITS = 7
const SETTLE = 4000

const sources = [
  ['background', 'landscape'],
  ['foreground', 'landscape'],
  ['alerts-giveaways', 'landscape'],
  ['foreground', 'portrait'],
  ['alerts-giveaways', 'portrait'],
]

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** Writes the projects of a creator who has been at it for years. */
async function fillProjects({ data, window }: RunningApp): Promise<void> {
  const { creatorId } = await window.evaluate<BridgeStatus>('qivBridge.status()')
  const [profile = ''] = await readdir(join(data, 'app'))
  const folder = join(data, 'app', profile, 'overlay-studio-profiles', creatorFileName(creatorId))
  await mkdir(join(folder, 'assets'), { recursive: true })
  const assets = Array.from({ length: MEDIA }, (_, place) => {
    const id = `6f0c1c8e-0000-4000-8000-${String(place).padStart(12, '0')}`
    return { id, fileName: `${id}.png`, mimeType: 'image/png', name: `Picture ${place}`, widthPercent: 5 }
  })
  for (const { fileName } of assets) await writeFile(join(folder, 'assets', fileName), PICTURE)
  const scenes = Array.from({ length: PROJECTS - 4 }, (_, place) => ({ id: `custom-${place}`, name: `Game ${place}` }))
  const config = normalizeOverlayStudioConfig({ assets, scenes })
  await writeFile(join(folder, 'config.json'), JSON.stringify(config, undefined, 2))
}

/** Notes when each read of the project began, and when the page first showed the wanted accent. */
function watchPage(): void {
  const times = Object.assign(globalThis, { reads: [] as number[], wanted: '', painted: 0 })
  const { fetch } = globalThis
  globalThis.fetch = (...request) => {
    if (String(request[0]).startsWith('/studio-state')) times.reads.push(performance.now())
    return fetch(...request)
  }
  new MutationObserver(() => {
    if (times.painted || !times.wanted || !document.documentElement.outerHTML.includes(times.wanted)) return
    requestAnimationFrame(() =>
      setTimeout(() => {
        times.painted = performance.now()
      }),
    )
  }).observe(document, { subtree: true, attributes: true })
}

/** From the read that finds an edit to the frame that shows it. */
async function editDelay({ window }: RunningApp, page: Page, edit: number): Promise<number> {
  const accentColor = `#${(0x102030 + edit * 0x0a0b0c).toString(16)}`
  await page.evaluate(`painted = 0; wanted = '${accentColor}'`)
  await window.evaluate(`qivBridge.saveOverlayStudio({ accentColor: '${accentColor}', autoAccentColor: false })`)
  await page.waitForFunction('painted')
  const delay = await page.evaluate<number>('painted - reads.findLast((began) => began < painted)')
  return delay - (await page.evaluate(bareRead))
}

/** What any read and any frame take on this machine now. */
async function bareRead(): Promise<number> {
  const began = performance.now()
  await (await fetch('/page/nothing')).text()
  await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)))
  return performance.now() - began
}

interface ProjectPagesFigures {
  /** The share of one core that the main process needs while nothing changes. */
  idle: number
  /** The same before the pages were opened. */
  alone: number
  /** Milliseconds from the read that finds an edit to its first painted frame, beyond those of a bare read and frame. */
  edit: number
}

async function shareOf({ process }: RunningApp): Promise<number> {
  const before = await processorSeconds(process.pid)
  await wait(SECONDS * 1000)
  return ((await processorSeconds(process.pid)) - before) / SECONDS
}

/** What five pages cost that show projects of a large library, and how soon they show an edit. */
export async function projectPages(): Promise<ProjectPagesFigures> {
  const app = await startRunningApp()
  const browser = await openBrowser()
  try {
    await app.pair()
    await fillProjects(app)
    // The app looks at the file again after a moment.
    await untilWorks('The projects of this measurement', async () => {
      const state = await readText(`${app.overlayOrigin}/studio-state?project=custom-0`)
      return state.includes('Picture 0') || undefined
    })
    await wait(SETTLE)
    const alone = await shareOf(app)
    const pages: Page[] = []
    for (const [kind, format] of sources) {
      const page = await browser.newPage({ bypassCSP: true })
      await page.addInitScript(watchPage)
      await page.goto(`${app.overlayOrigin}/browser/${kind}/live?format=${format}`)
      pages.push(page)
    }
    await wait(SETTLE)
    const idle = await shareOf(app)
    const delays: number[] = []
    for (let edit = 0; edit < EDITS; edit += 1) delays.push(await editDelay(app, pages[1]!, edit))
    return { idle, alone, edit: middle(delays) }
  } finally {
    await browser.close()
    await app.close()
  }
}

export function projectPagesText({ idle, alone, edit }: ProjectPagesFigures): string {
  return `${(idle * 100).toFixed(1)} %, without them ${(alone * 100).toFixed(1)} %; ${edit.toFixed(0)} ms`
}

if (process.argv[1] === import.meta.filename) console.log(projectPagesText(await projectPages()))
