/*
 * Builds the overlay pages into a folder under .run, serves them on this computer and opens them
 * in one shared browser with a painted game behind them. The caller takes each page's picture and
 * saves it as a PNG in that folder; takeSheet reads those files back by name and joins them. So a
 * picture has to be on disk before a sheet asks for it.
 */
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import type { Browser, Page } from 'playwright-core'
import { OverlayRouter } from '../app/src/core/main/index.ts'
import { createDispatch } from '../app/src/overlay-server/main/dispatch.ts'
import { LocalOverlayServer } from '../app/src/overlay-server/main/local-overlay-server.ts'
import { servePageFiles } from '../app/src/overlay-server/main/page-files.ts'
import { createRequestHandler } from '../app/src/overlay-server/main/request-handler.ts'
import { type CanvasFormat, canvasSizes } from '../app/src/overlay-studio/widget-placement.ts'
import { appBundles, root } from './bundles.ts'
import { paintGame } from './game-picture.ts'
import { openBrowser } from './open-browser.ts'

/** Browser-source pages as they are built, over pictures of a game, without the app behind them. */
export interface PictureStage {
  readonly browser: Browser
  readonly folder: string
  /** Opens a page over a bright or a dark game. */
  open(path: string, game: { format: CanvasFormat; bright: boolean }): Promise<Page>
  /** Puts the pictures of these names side by side into one. */
  takeSheet(name: string, across: number, format: CanvasFormat, pictures: readonly string[]): Promise<void>
}

export async function startPictureStage(name: string, serve: (router: OverlayRouter, browser: Browser) => unknown) {
  const folder = join(root, '.run', name)
  const files = join(folder, 'page')
  // Pictures of an earlier run under the same name go too, so a sheet can't pick up an old one.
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

  const stage: PictureStage = {
    browser,
    folder,
    async open(path, { format, bright }) {
      const context = await browser.newContext({ viewport: canvasSizes[format] })
      const page = await context.newPage()
      page.on('pageerror', (error) => console.error(error))
      // Has to come before goto: the page's scripts then find the replaced clock from their first
      // line, and the caller can move time through page.clock.
      await page.clock.install()
      await page.goto(`http://127.0.0.1:${server.port}${path}`)
      const game = await page.evaluate(paintGame, { bright, ...canvasSizes[format] })
      await page.addStyleTag({ content: `html { background: url(${game}) }` })
      return page
    },
    async takeSheet(sheet, across, format, pictures) {
      const { width, height } = canvasSizes[format]
      const page = await browser.newPage({ viewport: { width: 1920, height: 400 } })
      const shown = await Promise.all(
        pictures.map(async (picture) => {
          // The width is a share of the 1920 pixels: with 4 across, each picture gets 25%, so 480
          // pixels, and the fifth begins a new row.
          const data = await readFile(join(folder, `${picture}.png`), 'base64')
          return `<img src="data:image/png;base64,${data}" style="width:${100 / across}%;aspect-ratio:${width}/${height}">`
        }),
      )
      await page.setContent(`<body style="margin:0;display:flex;flex-wrap:wrap">${shown.join('')}`)
      // The viewport is only 400 pixels high, so fullPage is what brings the lower rows into the
      // sheet.
      await writeFile(join(folder, `${sheet}.png`), await page.screenshot({ fullPage: true }))
      await page.close()
    },
  }
  return stage
}
