/*
 * Builds and starts the app, sets it up as a user would, feeds it made-up events and chat, and
 * photographs its stream pages while the last alert is up. For each format the transparent
 * pictures of three sources are laid over a painted evening and saved as WebP. The order is
 * essential: setup first, then the sources opened, then the events, then the pictures. The waits
 * are fixed times and have to fit how long alerts last.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { canvasFormats, canvasSizes } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { paintEvening } from './look/evening-scenery.ts'
import { openBrowser } from './open-browser.ts'
import { startRunningApp } from './running-app.ts'

/**
 * Draws the two pictures of a stream that Home shows before anybody has connected. They are what the app itself puts on
 * stream: run it when the look of that has changed, `npm run script draw-first-page.ts`.
 */

const WEBP = 'data:image/webp;base64,'

const lines = [
  ['kick', 'Jonas', 'Which way to the lighthouse?'],
  ['youtube', 'River', 'left at the old mill!'],
  ['twitch', 'Kim', 'hello from Oslo 👋'],
  ['kick', 'Zoe', 'one more quest, please'],
] as const

await buildAll()
const app = await startRunningApp()
const browser = await openBrowser()
const { window, hand } = app
/**
 * The same name can be on several buttons, so hidden ones are dropped and the first of the rest is
 * clicked. The click doesn't wait for what the app does next; the callers do that where it
 * matters.
 */
const press = (name: string | RegExp) =>
  window.getByRole('button', { name, exact: true }).filter({ visible: true }).first().click()

async function setUp(): Promise<void> {
  await app.pair()
  await app.openPage('guided-setup')
  await window.getByRole('checkbox', { name: 'Twitch', exact: true }).check()
  await press('Continue')
  await press('Apply the recommended setup')
  await window.getByText('Your stream has its start').waitFor()
  for (const route of ['widget-tavrins', 'goals-subscriptions']) {
    await app.openPage(route)
    await press(/on your open project$/)
  }
  await window.getByLabel('Title', { exact: true }).filter({ visible: true }).fill('Karaoke at 50 subs')
  await window.getByLabel('Target', { exact: true }).filter({ visible: true }).fill('50')
  await press('Save title and target')
  // Counting starts only after the app has confirmed the saving, so that it doesn't begin with the
  // former title and target.
  await window.getByText('Saved.', { exact: true }).waitFor()
  await press('Start counting')
  await app.readChats('twitch', 'kick', 'youtube')
}

async function openSources(format: (typeof canvasFormats)[number]): Promise<Page[]> {
  const pages: Page[] = []
  // Listed from the bottom layer to the top one. The pictures are later laid over each other in
  // this order, so a change here changes what covers what.
  for (const source of ['background', 'foreground', 'alerts-giveaways']) {
    const page = await browser.newPage({ viewport: canvasSizes[format] })
    await page.goto(`${app.overlayOrigin}/browser/${source}/live?format=${format}`)
    // On a tall picture, the alert stands before it for its few seconds.
    if (format === 'portrait') await page.addStyleTag({ content: '.widgetPlace:has(.goal) { display: none }' })
    pages.push(page)
  }
  return pages
}

/** Lays pictures of one size over each other, smaller. */
async function layOver(pictures: readonly string[]): Promise<string> {
  // This function runs inside the browser page and can't reach anything of this module, so the
  // height is written in here.
  const height = 960
  const canvas = document.createElement('canvas')
  const draw = canvas.getContext('2d')!
  for (const source of pictures) {
    const picture = new Image()
    picture.src = source
    await picture.decode()
    // True only for the first picture, as a new canvas is 150 high. Setting the size again would
    // wipe what is already drawn and reset the smoothing, which is why that is set afterwards.
    // From 1920 by 1080, the canvas becomes 1707 by 960.
    if (canvas.height !== height) {
      canvas.height = height
      canvas.width = Math.round((height * picture.width) / picture.height)
      draw.imageSmoothingQuality = 'high'
    }
    draw.drawImage(picture, 0, 0, canvas.width, canvas.height)
  }
  return canvas.toDataURL('image/webp', 0.86)
}

await setUp()
/**
 * Both formats are open before the first event, so they show the same evening.
 */
const sources = { landscape: await openSources('landscape'), portrait: await openSources('portrait') }
await hand({ do: 'event', platform: 'twitch', kind: 'giftsub', name: 'River', count: 5 })
await hand({ do: 'event', platform: 'kick', kind: 'sub', name: 'Jonas' })
await hand({ do: 'event', platform: 'kick', kind: 'follow', name: 'Zoe' })
// Their alerts are over.
await window.waitForTimeout(28_000)
// One after the other, so that the lines reach the chat in this order.
for (const [platform, name, text] of lines) await hand({ do: 'chat', platform, name, text })
await hand({ do: 'chat', platform: 'twitch', name: 'Mara', text: 'That sunset though 😍' })
await hand({ do: 'event', platform: 'twitch', kind: 'sub', name: 'Mara' })
// Long enough for the new subscription to show, short enough that its alert still stands.
await window.waitForTimeout(4500)

const desk = await browser.newPage()
for (const format of canvasFormats) {
  // Taken together, so the layers show nearly the same moment. Promise.all keeps the order of the
  // pages, whichever picture is ready first.
  const shots = await Promise.all(sources[format].map((page) => page.screenshot({ omitBackground: true })))
  const layers = shots.map((shot) => `data:image/png;base64,${shot.toString('base64')}`)
  const picture = await desk.evaluate(layOver, [await desk.evaluate(paintEvening, canvasSizes[format]), ...layers])
  const file = join(root, 'app/assets', `first-page-${format}.webp`)
  // Cuts the head of the data address off by its length, which relies on the canvas having
  // answered with WebP.
  await writeFile(file, Buffer.from(picture.slice(WEBP.length), 'base64'))
}
await browser.close()
await app.close()
