/*
 * Starts the app, then handles the wanted designs two at a time, one for each canvas format. Each
 * round saves both layouts, prepares and previews a broadcast, finds the page that draws it, sets
 * off a test alert and takes a picture. The rounds share one app and run one after the other,
 * since each replaces the saved layouts of the one before.
 */
import { glob, mkdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import type { OverlayStudioClientConfig } from '../app/src/stream/overlay-projects/bridge.ts'
import { withLayoutFields } from '../app/src/stream/overlay-projects/project-layout.ts'
import {
  canvasFormats,
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { streamDesignCollections } from '../app/src/stream/stream-design/design-collections.ts'
import { normalizeStreamDesign } from '../app/src/stream/stream-design/stream-design.ts'
import { root } from './bundles.ts'
import { chosen } from './look/chosen.ts'
import { startRunningApp } from './running-app.ts'

/**
 * Puts every design on air in the app's own broadcast, with an alert, and takes what its hidden window shows:
 * `npm run script look-broadcast.ts [collection …]`. The pictures land in .run/look-broadcast.
 */

const folder = join(root, '.run', 'look-broadcast')
/**
 * A copy of its own, because the loop at the end takes designs out of it until it is empty.
 */
const wanted = [...chosen(streamDesignCollections.map(({ id }) => id))]
const shown = ['creator', 'goal', 'alert', 'countdown'] as const

const app = await startRunningApp()
const ask = <Answer>(name: string, ...input: unknown[]): Promise<Answer> =>
  app.window.evaluate(`qivBridge.${name}(${input.map((value) => JSON.stringify(value)).join()})`)

/**
 * The countdown ends 754 seconds from the call, so it starts at 12:34 in each round.
 */
function layoutWith(collection: string | undefined, format: OverlayStudioCanvasFormat) {
  return {
    creatorLabel: collection ?? '',
    goalEnabled: true,
    goalLabel: 'New microphone',
    goalCurrent: 640,
    goalTarget: 1000,
    countdownEnabled: true,
    countdownEndsAt: new Date(Date.now() + 754_000).toISOString(),
    widgets: shown.map((id) => defaultOverlayWidgetPlacement(id, format)),
    design: normalizeStreamDesign({ collection }),
  }
}

/** The page of the hidden window, through the debugging port of the browser that draws it. */
async function outputPage(): Promise<{ page: Page; leave(): Promise<void> }> {
  // More than one browser may have left such a file under the app's data. Each is asked in turn,
  // and let go if the page is not among its own.
  for await (const file of glob('**/DevToolsActivePort', { cwd: app.data })) {
    // Chromium writes the port on the first line of this file; the rest is not needed.
    const [port] = (await readFile(join(app.data, file), 'utf8')).split('\n')
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
    const pages = browser.contexts().flatMap((context) => context.pages())
    const page = pages.find((open) => open.url().endsWith('/broadcast-output'))
    if (page) return { page, leave: () => browser.close() }
    await browser.close()
  }
  throw new Error('No output is open.')
}

/**
 * Each preparing step gives an id that later ones need: the plan's starts the preview, and the
 * graphics' own releases them at the end.
 */
async function takePictures(designs: Partial<Record<OverlayStudioCanvasFormat, string>>): Promise<void> {
  let config = await ask<OverlayStudioClientConfig>('overlayStudioConfig')
  // Each format is laid over the result of the one before, so a single save carries both.
  for (const format of canvasFormats)
    config = { ...config, ...withLayoutFields(config, 'live', format, layoutWith(designs[format], format)) }
  await ask('saveOverlayStudio', config)
  const { preparedPlanId: planId } = await ask<{ preparedPlanId: string }>('prepareBroadcast', {
    mode: 'dual',
    sceneIds: ['live'],
  })
  const { id } = await ask<{ id: string }>('prepareBroadcastGraphics', { planId })
  await ask('startBroadcastPreview', { planId, consent: true })
  const { page, leave } = await outputPage()
  await page.waitForTimeout(1500)
  await ask('testAlert', { platform: 'twitch', eventType: 'subscription', senderName: 'River Song' })
  // An alert that doesn't come within 30 seconds is only reported; the picture is taken all the
  // same.
  for (const frame of page.frames().filter((open) => open.url().includes('alerts-giveaways')))
    await frame
      .waitForSelector('#box[data-phase="in"]', { timeout: 30_000 })
      .catch(() => console.error('No alert came.'))
  await page.waitForTimeout(800)
  await page.screenshot({ path: join(folder, `${Object.values(designs).join('-')}.png`) })
  // Leaves the output's page before the preview that it belongs to is stopped.
  await leave()
  await ask('stopBroadcastPreview')
  await ask('releaseBroadcastGraphics', id)
}

// Pictures of an earlier run go first, so what lies here afterwards comes from this one.
await rm(folder, { recursive: true, force: true })
await mkdir(folder, { recursive: true })
try {
  await app.pair()
  while (wanted.length > 0) {
    // With an odd number, the last design fills both formats: three designs a, b and c give
    // `a-b.png` and `c-c.png`.
    const [landscape, portrait = landscape] = wanted.splice(0, 2)
    await takePictures({ landscape: landscape!, portrait: portrait! })
  }
} finally {
  await app.close()
}
