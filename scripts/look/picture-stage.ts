import { mkdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import type { Browser, Page, Route } from 'playwright-core'
import { OverlayRouter } from '../../app/src/base/core/main/index.ts'
import { createDispatch } from '../../app/src/base/overlay-server/main/dispatch.ts'
import { LocalOverlayServer } from '../../app/src/base/overlay-server/main/local-overlay-server.ts'
import { servePageFiles } from '../../app/src/base/overlay-server/main/page-files.ts'
import { createRequestHandler } from '../../app/src/base/overlay-server/main/request-handler.ts'
import {
  canvasFormats,
  canvasSizes,
  type OverlayStudioCanvasFormat,
} from '../../app/src/stream/overlay-projects/widget-placement.ts'
import { STUDIO_STATE } from '../../app/src/stream/overlay-widgets/studio-state.ts'
import { appBundles, root } from '../bundles.ts'
import { openBrowser } from '../open-browser.ts'
import { paintGame } from './game-picture.ts'

/** A browser source over a picture of a game. */
interface Source {
  page: Page
  format: OverlayStudioCanvasFormat
  /** Its format and its game, for the names of its pictures. */
  name: string
}

/** Browser-source pages as they are built, without the app behind them. */
interface PictureStage {
  /** Where the pages are served. */
  origin: string
  /** Opens a page in every format, over a bright and a dark game. Its clock is in our hands. */
  openSources(path: string): Promise<Source[]>
  /** The file of the picture with this name. */
  fileOf(picture: string): string
  /** Puts the pictures of these names side by side into one. */
  takeSheet(name: string, across: number, format: OverlayStudioCanvasFormat, pictures: readonly string[]): Promise<void>
  close(): Promise<void>
}

const { ACCENT, DESIGN } = process.env

/** ACCENT=#0b0d14 shows any of these pictures in another creator's colour, and DESIGN=tide-pool in a design. */
async function wearOther(route: Route): Promise<void> {
  const answer = await route.fetch().catch(() => undefined)
  // The page asks again soon.
  if (!answer) return route.abort()
  const state = await answer.json()
  if (ACCENT) state.config.accentColor = ACCENT
  if (DESIGN) state.config.design = { collection: DESIGN }
  await route.fulfill({ response: answer, json: state })
}

export async function startPictureStage(
  name: string,
  serve: (router: OverlayRouter, browser: Browser) => unknown,
): Promise<PictureStage> {
  const folder = join(root, '.run', name)
  const files = join(folder, 'page')
  await rm(folder, { recursive: true, force: true })
  await mkdir(files, { recursive: true })
  const pages = (await appBundles()).find(({ outdir }) => outdir?.endsWith('overlay'))!
  await build({ ...pages, outdir: files })

  const browser = await openBrowser('--autoplay-policy=no-user-gesture-required')
  const router = new OverlayRouter()
  servePageFiles(router, files)
  await serve(router, browser)
  const server = new LocalOverlayServer(createRequestHandler(createDispatch(router, {}), []))
  await server.start(0)

  const fileOf = (picture: string) => join(folder, `${picture}.png`)

  async function openSource(path: string, format: OverlayStudioCanvasFormat, bright: boolean): Promise<Source> {
    const context = await browser.newContext({ viewport: canvasSizes[format] })
    const page = await context.newPage()
    // Large pictures take a busy machine longer than the usual half minute.
    page.setDefaultTimeout(0)
    page.on('pageerror', (error) => console.error(error))
    if (ACCENT || DESIGN) await page.route(`**${STUDIO_STATE}?*`, wearOther)
    await page.clock.install()
    await page.goto(`http://127.0.0.1:${server.port}${path}?format=${format}`)
    const game = await page.evaluate(paintGame, { bright, ...canvasSizes[format] })
    await page.addStyleTag({ content: `html { background: url(${game}) }` })
    return { page, format, name: `${format}-${bright ? 'bright' : 'dark'}` }
  }

  return {
    origin: `http://127.0.0.1:${server.port}`,
    fileOf,
    openSources: (path) =>
      Promise.all(canvasFormats.flatMap((format) => [true, false].map((bright) => openSource(path, format, bright)))),
    async takeSheet(sheet, across, format, pictures) {
      const { width, height } = canvasSizes[format]
      const page = await browser.newPage({ viewport: { width: 1920, height: 400 } })
      page.setDefaultTimeout(0)
      const shown = await Promise.all(
        pictures.map(async (picture) => {
          const data = await readFile(fileOf(picture), 'base64')
          return `<img src="data:image/png;base64,${data}" style="width:${100 / across}%;aspect-ratio:${width}/${height}">`
        }),
      )
      await page.setContent(`<body style="margin:0;display:flex;flex-wrap:wrap">${shown.join('')}`)
      await page.screenshot({ path: fileOf(sheet), fullPage: true })
      await page.close()
    },
    async close() {
      await browser.close()
      server.close()
      console.log(`The pictures are in ${folder}.`)
    },
  }
}
