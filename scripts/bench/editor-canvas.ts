/*
 * Measures the project editor with a crowded canvas: the longest piece of work while a widget is
 * dragged, and the time to open it beyond what its preview pages need by themselves. The canvas is
 * filled and saved through the app's bridge, then the window is reloaded so that it shows the
 * saved project. The editor is opened once to take the preview's document from its frame. That
 * document is later loaded alone, in turn with the full editor, and the difference is the editor's
 * own share.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { type RunningApp, startRunningApp } from '../running-app.ts'
import { middle } from './middle.ts'
import { recordBusyTimes } from './page-work.ts'

const ITEMS = 40
const OPENINGS = 5

const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGP4z8DwHwAFAAH/iZk9HQAAAABJRU5ErkJggg==',
  'base64',
)

const boxes = '#overlayDesignCanvas > [data-key]'

async function fillCanvas(app: RunningApp): Promise<void> {
  const { window } = app
  await app.openPage('overlay-editor')
  await window.locator(boxes).first().waitFor({ state: 'attached' })
  const there = await window.locator(boxes).count()
  // Counts on from the things already on the canvas, so that 40 is the total: with 4 there, the
  // files 4.png to 39.png are added.
  for (let number = there; number < ITEMS; number += 1) {
    const file = join(app.data, `${number}.png`)
    await writeFile(file, picture)
    await app.shell.answer({ files: [file] })
    await window.evaluate('qivBridge.chooseOverlayStudioAsset({ showLandscape: true, showPortrait: true })')
  }
  // Spreads the layers over a grid of nine columns so that they don't lie on one pile. Layer 10
  // lands in column 1 of row 1, at 20 % across and 27 % down. The scene's own layers are set to
  // the same list, and the scenes are saved together in one call.
  await window.evaluate(`(async () => {
    const { scenes } = await qivBridge.overlayStudioConfig()
    for (const scene of scenes) {
      if (scene.id !== 'live') continue
      const layout = scene.formatLayouts.landscape
      layout.layers.forEach((layer, place) => {
        Object.assign(layer, { xPercent: 10 + 10 * (place % 9), yPercent: 15 + 12 * Math.floor(place / 9), widthPercent: 6 })
      })
      scene.layers = layout.layers
    }
    await qivBridge.saveOverlayStudio({ scenes })
  })()`)
}

/**
 * Swings the chat widget about for 120 steps, with a pause of 16 ms after each, about one frame at
 * 60 Hz. At step 0 the offsets are 0 and -60 + 60 = 0, so the drag begins without a jump; after
 * that it stays within 150 pixels to either side and 120 above.
 */
async function dragAbout(window: Page): Promise<void> {
  const box = (await window.locator(`${boxes}[data-widget-id="chat"]`).boundingBox())!
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await window.mouse.move(x, y)
  await window.mouse.down()
  for (let step = 0; step < 120; step += 1) {
    await window.mouse.move(x + 150 * Math.sin(step / 9), y - 60 + 60 * Math.cos(step / 7))
    await window.waitForTimeout(16)
  }
  await window.mouse.up()
}

/**
 * Brings the window to the same quiet state before each timing. The ready mark and the online
 * status come first, and the extra second lets remaining start-up work pass, which would otherwise
 * count towards the opening.
 */
async function openAnew(app: RunningApp): Promise<void> {
  await app.window.reload()
  await app.window.waitForFunction(() => document.documentElement.dataset.qivRendererReady === 'true')
  await app.window.waitForFunction(() => document.querySelector('#headerServiceStatus')?.textContent === 'Online')
  await app.window.waitForTimeout(1000)
}

/** The pages of the preview alone, in a frame of the same size. */
const openPages = (srcdoc: string) => `new Promise((ready) => {
  const at = performance.now()
  addEventListener('message', ({ data }) => {
    if (data?.type === 'qiv-project-preview-status' && data.state === 'ready') ready(performance.now() - at)
  })
  const frame = document.createElement('iframe')
  frame.srcdoc = ${JSON.stringify(srcdoc)}
  frame.style = 'position: fixed; inset: 200px auto auto 300px; width: 640px; height: 360px; z-index: 99'
  document.body.append(frame)
})`

/**
 * Runs in the page and looks once a frame for the text that reports the preview as ready, so the
 * result is exact to about a frame.
 */
const openEditor = `new Promise((ready) => {
  const at = performance.now()
  const look = () => {
    const done = document.querySelector('.canvasTools')?.textContent.includes('Project preview ready')
    if (done) ready(performance.now() - at)
    else requestAnimationFrame(look)
  }
  document.querySelector('#mainNav [data-nav-key="overlay-editor"]').click()
  look()
})`

/** With 40 things on the canvas: the longest work in one go during a drag, and what opening takes beyond its pages. */
export async function editorCanvas(): Promise<{ longest: number; opening: number }> {
  const app = await startRunningApp()
  try {
    await app.pair()
    await fillCanvas(app)
    await openAnew(app)
    const { window } = app
    await window.evaluate(openEditor)
    // Has to be read while the editor is open, as the reloads below remove the frame.
    const srcdoc = await window.locator('.editorCanvas iframe').evaluate((frame) => (frame as HTMLIFrameElement).srcdoc)
    const stop = await recordBusyTimes(app.browser)
    await dragAbout(window)
    const longest = Math.max(...(await stop()))

    const times: { editor: number; pages: number }[] = []
    for (let run = 0; run < OPENINGS; run += 1) {
      await openAnew(app)
      const pages = Number(await window.evaluate(openPages(srcdoc)))
      await openAnew(app)
      // Both openings of a pair start from a fresh window. Subtracting within the pair, before the
      // middle is taken, keeps slow spells of the machine from mixing: 900 ms for the editor and
      // 600 ms for its pages count as 300.
      times.push({ pages, editor: Number(await window.evaluate(openEditor)) })
    }
    return { longest, opening: middle(times.map(({ editor, pages }) => editor - pages)) }
  } finally {
    await app.close()
  }
}

if (process.argv[1] === import.meta.filename) console.log(await editorCanvas())
