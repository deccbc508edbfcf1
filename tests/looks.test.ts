/*
 * Tries on, adds and removes looks and pieces in the overlay editor, and compares three places:
 * the editor's canvas, the saved project, and the overlay as a second browser shows it. What is
 * only tried on may reach the canvas alone, while what is used or added has to arrive in the
 * others too. The tests share one app and one overlay page and run in order, so an open library or
 * a chosen format carries over to the next.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let browser: Browser
let stream: Page

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  await app.window.setViewportSize({ width: 1280, height: 800 })
  await app.openPage('overlay-editor')
  await app.window.getByText('Project preview ready').waitFor()
  stream = await browser.newPage()
  await stream.goto(`${app.overlayOrigin}/browser/foreground/live?format=landscape`)
  // Being in the document is enough here: the tests read the widget's attribute, and a chat
  // without messages may have nothing to show.
  await stream.locator('[data-widget="chat"]').waitFor({ state: 'attached' })
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

const press = (name: string | RegExp) =>
  app.window.getByRole('button', { name, exact: true }).filter({ visible: true }).first().click()
const find = (words: string) => app.window.fill('#sceneLibrarySearch', words)
/**
 * Asks for no more than `locator`, so that it takes a frame of the editor as well as a whole page.
 */
const dressed = (page: Pick<Page, 'locator'>) => page.locator('[data-widget="chat"]').getAttribute('data-qiv-design')

/** What the canvas shows, for the creator alone. */
async function onCanvas(): Promise<string | null> {
  // The frame is looked up at each call, in case it was replaced. Without one the answer is null,
  // as it is for a chat that wears no design.
  const frame = app.window.frames().find((each) => each.url().includes('/browser/foreground/'))
  return frame ? dressed(frame) : null
}
/**
 * Polls, because a look reaches the canvas and the stream some time after the press.
 */
const wears = (look: string | null, where: () => Promise<string | null>) => expect.poll(where).toBe(look)

interface Saved {
  config: { design?: { collection: string }; sceneKit?: { pieces: { kind: string }[] } }
}
async function saved(format = 'landscape'): Promise<Saved['config']> {
  const answer = await fetch(`${app.overlayOrigin}/studio-state?project=live&format=${format}`)
  return ((await answer.json()) as Saved).config
}

test('a look is found by a word, tried on, taken off, added and undone', async () => {
  await press('Add to scene')
  await find('cherry')
  await press('Try Blossom on your canvas')
  await wears('blossom', onCanvas)
  await press('Save now')
  // Saving while a look is merely tried on must leave it out: the stream's chat has no design
  // attribute, and the saved project no design.
  expect([await dressed(stream), (await saved()).design]).toEqual([null, undefined])

  await press('Cancel')
  await wears(null, onCanvas)

  await press('Try Blossom on your canvas')
  await press('Use theme: Blossom')
  await app.window.getByText('Blossom is your theme now.').waitFor()
  await wears('blossom', () => dressed(stream))

  // Looked for within the status message, so that no other Undo button is pressed.
  await app.window.getByRole('status').getByRole('button', { name: 'Undo' }).click()
  await wears(null, () => dressed(stream))
  await wears(null, onCanvas)
})

test('a theme sets right what is wrong with its letters, in every widget', async () => {
  const letters = (design: string) =>
    stream.locator('[data-widget="chat"]').evaluate((chat, worn) => {
      // A copy wears the design, so the real chat stays as it is for the other tests.
      const own = chat.cloneNode(true) as HTMLElement
      own.dataset.qivDesign = worn
      // The `font` shorthand resets kerning and feature settings on the paragraph itself. A value
      // that is merely inherited from the widget would therefore not show; the theme has to reach
      // the letters directly.
      own.innerHTML = '<p style="font: 600 20px sans-serif"></p>'
      chat.after(own)
      // Computed styles are live and need an element in the document, so the values are taken out
      // before the copy is removed.
      const { fontKerning, fontFeatureSettings } = getComputedStyle(own.firstElementChild!)
      own.remove()
      return [fontKerning, fontFeatureSettings]
    }, design)
  expect(await letters('blossom')).toEqual(['auto', 'normal'])
  expect(await letters('winter-lights')).toEqual(['none', 'normal'])
  expect(await letters('aurora')).toEqual(['auto', '"lnum"'])
})

test('what is tried on comes off with the other format, and stays out of both', async () => {
  await press('Add to scene')
  await find('penguin')
  await press('Try Penguin on your canvas')
  await app.window.getByText('Penguin · preview, not saved').waitFor()
  // Changing the format is what ends the try-on. The save that follows must then find nothing of
  // it in either format.
  await app.window.locator('.studioBar:visible').getByText('Portrait', { exact: true }).click()
  await app.window.getByText('Penguin · preview, not saved').waitFor({ state: 'hidden' })
  await press('Save now')
  expect([(await saved()).sceneKit, (await saved('portrait')).sceneKit]).toEqual([undefined, undefined])
  await app.window.locator('.studioBar:visible').getByText('Landscape', { exact: true }).click()
})

test('a piece is placed, moved by hand and answers in the preview alone', async () => {
  // The library is still open from the test before, so the search can begin at once.
  await find('penguin')
  await press('Add to scene: Penguin')
  const box = app.window.locator('[data-kit-piece-id="penguin-1"]')
  await box.click()
  const before = (await box.boundingBox())!
  await box.press('Shift+ArrowLeft')
  await expect.poll(async () => (await box.boundingBox())!.x).toBeLessThan(before.x)
  // The piece is saved a while after it was placed, hence the poll.
  await expect.poll(async () => (await saved()).sceneKit?.pieces.map(({ kind }) => kind)).toEqual(['penguin'])

  await app.window.getByRole('tab', { name: 'Interactive' }).click()
  await press('Test: New follower')
  await app.window.getByText('Sway for new follower is playing in the private preview.').waitFor()
  await box.press('Delete')
  await box.waitFor({ state: 'detached' })
})

test('with the keyboard alone, the focus stays where the creator works', async () => {
  const { keyboard } = app.window
  // A button's label goes before its text, and an empty label falls back to the text.
  const hasFocus = (name: string) =>
    expect
      .poll(() => app.window.evaluate(() => document.activeElement?.ariaLabel || document.activeElement?.textContent))
      .toBe(name)
  const use = async (name: string) => {
    await app.window.getByRole('button', { name, exact: true }).focus()
    await keyboard.press('Enter')
  }
  await use('Add to scene')
  await hasFocus('Find anything for your scene')
  await keyboard.press('Escape')
  await hasFocus('Add to scene')

  // Nothing is focused by hand here: Enter works only if the focus is back on "Add to scene", and
  // the typing only if it then moves to the search field.
  await keyboard.press('Enter')
  await keyboard.type('falling snow')
  await use('Add to scene: Falling snow')
  await app.window.getByText('Falling snow added.').waitFor()
  await hasFocus('Add to scene')

  await keyboard.press('Enter')
  await keyboard.type('falling snow')
  await use('Remove Falling snow')
  // The button that was pressed gives way to another, so the focus has to move to its successor
  // instead of being lost. Undoing brings it back the same way.
  await hasFocus('Try Falling snow on your canvas')
  await keyboard.press('Control+z')
  await hasFocus('Remove Falling snow')
})

test('a theme that only one format wears leads to the step that brings it to the other', async () => {
  await press('Close')
  await press('Open Portrait')
  const add = app.window.getByRole('button', { name: 'Add missing landscape artwork & widgets' })
  // The step has to be focused already, so that a creator can take it with Enter alone.
  await expect.poll(() => add.evaluate((button) => button === document.activeElement)).toBe(true)
  expect((await saved('portrait')).design).toBeUndefined()
  await add.press('Enter')
  await expect.poll(async () => (await saved('portrait')).design?.collection).toBe((await saved()).design!.collection)
  await app.window.locator('.studioBar:visible').getByText('Landscape', { exact: true }).click()
})

test('a piece’s bulbs hold still on stream where the system asks for less motion', async () => {
  await press('Add to scene')
  await find('border')
  await press('Add to scene: Winter border')
  await stream.locator('.wkLit').first().waitFor()
  // The list comes in document order, whatever the order in the selector. The first entry is thus
  // what stands earliest in the page.
  const order = await stream.evaluate(() => [...document.querySelectorAll('.sceneKit, .chat')].map((e) => e.className))
  expect(order[0], 'lights stay behind what viewers read').toBe('sceneKit')
  // Counts the CSS animations and transitions that are in effect. It has to be above zero first,
  // or the zero at the end would prove nothing.
  const moving = () => stream.evaluate(() => document.getAnimations().length)
  expect(await moving()).toBeGreaterThan(0)
  // The setting changes under the open page, so the style has to respond without a reload.
  await stream.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(moving).toBe(0)
})
