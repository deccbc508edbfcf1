/*
 * Takes one project through its life in a single running app: made from a starter, filled, shown
 * through copied addresses in a separate browser, restarted and restored. Edits go through the
 * app's window, while what viewers get is read from the pages kept in `sources`. The tests form a
 * chain and depend on their order: each works on the "Friday Night" project as the one before left
 * it, so none can be run alone or moved.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

/** A red point. */
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGP4z8DwHwAFAAH/iZk9HQAAAABJRU5ErkJggg==',
  'base64',
)

let app: RunningApp
let browser: Browser
/**
 * Filled by `openSources` in the second test and keyed by output name. The pages stay open, so the
 * third test sees a feature vanish from a page that was loaded before the switch.
 */
const sources: Record<string, Page> = {}

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

/**
 * The exact match keeps "Add to scene" apart from "Add to scene: Live chat"; a partial match could
 * find both, and Playwright refuses to click when a locator fits several elements. The visibility
 * filter leaves out hidden buttons of the same name.
 */
const press = (name: string) => app.window.getByRole('button', { name, exact: true }).locator('visible=true').click()
const format = (name: 'Landscape' | 'Portrait') =>
  app.window.locator('.studioBar:visible').getByText(name, { exact: true }).click()
const saved = () => app.window.locator('.studioBar:visible .statusLine', { hasText: '✓ Saved locally' }).waitFor()
/**
 * Presses the confirmation that follows switching a feature off, restoring a design or starting a
 * project over. Switching a feature on isn't followed by it.
 */
const answer = () => press('Continue')

/**
 * A locator looks again at each use, so the same expression serves to wait for an item, to wait
 * until it is gone and to count it. The name goes into the selector as it is and must not contain
 * a double quote.
 */
const inScene = (name: string) => app.window.locator(`.sceneColumn button[title="${name}"]`)

async function addToScene(name: string): Promise<void> {
  await press('Add to scene')
  await app.window.getByRole('tab', { name: 'Widgets' }).click()
  await press(`Add to scene: ${name}`)
  await inScene(name).waitFor()
}

/**
 * The menu entry is looked up with "Landscape" in its name, so this helper serves that format
 * alone. It ends only when the item has left the document, not when it is merely hidden.
 */
async function removeFromScene(name: string): Promise<void> {
  await press(`Actions for ${name}`)
  await app.window.getByRole('menuitem', { name: 'Remove from Landscape' }).click()
  await inScene(name).waitFor({ state: 'detached' })
}

/** Copies the addresses of the format that is open, and opens each as the streaming software does. */
async function openSources(): Promise<void> {
  await app.openPage('overlay-output')
  // One output after the other, because they share one clipboard: each address has to be read and
  // opened before the next copy replaces it.
  for (const output of ['Background', 'Foreground & Sponsors', 'Alerts & Giveaways']) {
    await press(`Copy URL of ${output}`)
    await app.window.locator('#projectSourceCopyStatus', { hasText: 'Private browser URL copied' }).waitFor()
    const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
    await page.goto(await app.shell.clipboard())
    sources[output] = page
  }
}

test('a project is made from a starter, with a picture, chat and alerts in both formats', async () => {
  await app.openPage('overlay-projects')
  await press('Preview Gameplay Focus · 16:9')
  await app.window.fill('#overlayNewSceneName', 'Friday Night')
  await press('Create project')
  await app.window.locator('.projectTile[aria-current]', { hasText: 'Friday Night' }).waitFor()

  const file = join(app.data, 'logo.png')
  await writeFile(file, picture)
  await app.openPage('overlay-media')
  await app.shell.answer({ files: [file] })
  await press('Add picture or video')
  await app.window.locator('#overlayMediaStatus', { hasText: '✓ logo.png added to Friday Night' }).waitFor()

  await app.openPage('overlay-editor')
  for (const each of ['Landscape', 'Portrait'] as const) {
    await format(each)
    await addToScene('Live chat')
    // Nothing here adds the alert popup, so it must be there already, in each of the two formats.
    await inScene('Alert popup').waitFor()
  }
  // The loop ends on Portrait. The later tests need Landscape open, both for removing items and
  // for the copied addresses.
  await format('Landscape')
  await saved()
})

test('three copied addresses show just that', async () => {
  await openSources()
  // The keys come back in the order in which `openSources` added them. A path such as
  // /browser/background splits into an empty piece, "browser" and "background", so index 2 is the
  // output's name.
  expect(Object.values(sources).map((page) => new URL(page.url()).pathname.split('/')[2])).toEqual([
    'background',
    'foreground',
    'alerts-giveaways',
  ])
  await sources['Foreground & Sponsors']!.locator('.media[data-loaded]').waitFor()
  await app.readChats('twitch')
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'Hello there' })
  await sources['Foreground & Sponsors']!.locator('.row', { hasText: 'Hello there' }).waitFor()
  // `count` doesn't wait, so it is asked only after the foreground has shown the message; asked
  // earlier, a zero would prove nothing.
  expect(await sources['Alerts & Giveaways']!.getByText('Hello there').count()).toBe(0)
  // `nth` counts from zero: this waits until a third good state is there.
  await app.window.locator('.outputCard .state.good').nth(2).waitFor()
  await press('Send a test alert')
  await sources['Alerts & Giveaways']!.locator('#box').waitFor()
})

test('a feature that is switched off leaves the stream until it is on again', async () => {
  await app.openPage('feature-library')
  const chat = app.window.getByRole('switch', { name: 'Live chat enabled' })
  // The wanted state is part of the locator, so this waits for the switch to get there instead of
  // reading it once.
  const isOn = (on: boolean) => app.window.getByRole('switch', { name: 'Live chat enabled', checked: on }).waitFor()
  await chat.click()
  await answer()
  await isOn(false)
  const { 'Foreground & Sponsors': foreground } = sources
  await foreground!.locator('.chat').waitFor({ state: 'hidden' })
  await app.openPage('overlay-editor')
  expect(await inScene('Live chat').count()).toBe(0)
  await app.openPage('feature-library')
  await chat.click()
  await isOn(true)
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'Back again' })
  await foreground!.locator('.row', { hasText: 'Back again' }).waitFor()
  // Chat from before the switch-off must not return. The new line is already visible here, so the
  // zero doesn't come from a chat that is still empty.
  expect(await foreground!.getByText('Hello there').count()).toBe(0)
  await app.openPage('overlay-editor')
  await inScene('Live chat').waitFor()
})

test('it is all there after a restart; a change is undone, and an earlier design comes back', async () => {
  await app.restart()
  await app.openPage('overlay-projects')
  await app.window.locator('.projectTile[aria-current]', { hasText: 'Friday Night' }).waitFor()
  // Taken while chat and alert popup are both in the scene; this is the design that "Restore saved
  // design" has to bring back below.
  await press('Save a restore point')
  await app.window.getByText('Restore point saved for this project.').waitFor()

  await app.openPage('overlay-editor')
  await removeFromScene('Live chat')
  await press('Undo')
  await inScene('Live chat').waitFor()
  // Redo takes the chat away again and the alert popup goes next, so the restore has two items to
  // bring back.
  await press('Redo')
  await removeFromScene('Alert popup')
  await saved()
  await app.openPage('overlay-output')
  await press('Send a test alert')
  await app.window
    .locator('#projectBroadcastTestStatus', { hasText: 'Viewers don’t see it yet: it isn’t on “Friday Night”.' })
    .waitFor()
  await app.openPage('alert-studio')
  await app.window.getByRole('button', { name: 'Put it on stream' }).locator('visible=true').waitFor()

  await app.openPage('overlay-projects')
  await press('Restore saved design')
  await answer()
  await app.window.getByText('Saved design restored.').waitFor()
  await app.openPage('overlay-editor')
  await inScene('Live chat').waitFor()
  await inScene('Alert popup').waitFor()
})

test('a project that starts over from a starter can be had back', async () => {
  await app.openPage('overlay-projects')
  await press('Preview Blank canvas · 16:9')
  await press('Use it for the open project')
  await answer()
  await app.window.getByText('Friday Night was started over from Blank canvas.').waitFor()
  await app.openPage('overlay-editor')
  await inScene('Live chat').waitFor({ state: 'detached' })

  await app.openPage('overlay-projects')
  // This test saves no restore point itself. The design from before the change is offered under a
  // label of its own, apart from the one used in the test above.
  await press('Restore before design change')
  await answer()
  await app.window.getByText('Saved design restored.').waitFor()
  await app.openPage('overlay-editor')
  await inScene('Live chat').waitFor()
})
