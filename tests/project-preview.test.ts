/*
 * Compares the previews in the app window, which are the stream's own pages loaded into frames,
 * with the same pages opened in a browser as streaming software would. The window steers a preview
 * by posting messages to its frame, and the tests check that these show there at once and leave
 * the page on stream alone, which stays open in live throughout. Where both should look the same,
 * their screenshots are compared.
 */
import type { Browser, Frame, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { QivBridge } from '../app/src/bridge-tables.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let browser: Browser
/** What the streaming software shows meanwhile. */
let live: Page

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  live = await browser.newPage()
  await live.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=landscape`)
  await app.openPage('overlay-editor')
  await app.window.getByText('Project preview ready').waitFor()
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

const pages = (kind: string) => app.window.frames().filter((frame) => frame.url().includes(`/browser/${kind}/`))
/**
 * Looked up at each call, since frames come and go. With several of a kind, the first is taken.
 */
const page = (kind: string) => pages(kind)[0]!
const title = (frame: Frame | Page) => frame.locator('#title')

/** Says something to the preview, as the window does. */
const tell = (message: object) =>
  app.window.evaluate((said) => {
    document.querySelector<HTMLIFrameElement>('.previewFrame iframe')!.contentWindow!.postMessage(said, '*')
  }, message)

test('an alert that the creator plays for themselves reaches nobody else', async () => {
  const alerts = page('alerts-giveaways')
  await tell({ type: 'qiv-project-test', kind: 'alert' })
  await title(alerts).getByText('Skyler').waitFor()
  expect(await title(live).isVisible()).toBe(false)
  const asked = (await alerts.evaluate(() =>
    performance
      .getEntriesByType('resource')
      // Pictures that stand in a style sheet have no name.
      .filter(({ name }) => name)
      .map(({ name }) => new URL(name).pathname),
  )) as string[]
  // A page that had loaded nothing would pass the next check as well; this shows that the list is
  // filled.
  expect(asked).toContain('/studio-state')
  expect(asked.filter((path) => /events|delivery/.test(path))).toEqual([])
})

test('an edit shows before it is saved, also on a page that loads later', async () => {
  const widgets = [{ id: 'chat', xPercent: 40, yPercent: 30, widthPercent: 50, opacity: 0.5 }]
  await tell({ type: 'qiv-project-placements', widgets })
  // Without a chat on the page, both styles are undefined and the poll goes on. first is a global
  // of the page, which a reload wipes out: true means that the edit reached the page while it ran,
  // false that the page was loaded again.
  const chat = () =>
    page('foreground').evaluate(() => {
      const { width, opacity } = document.querySelector<HTMLElement>('[data-widget="chat"]')?.style ?? {}
      return { width, opacity, first: 'first' in globalThis }
    })
  await page('foreground').evaluate('first = true')
  await expect.poll(chat).toEqual({ width: '50%', opacity: '0.5', first: true })
  // The message isn't sent a second time, so the new page has to get the unsaved edit without it.
  await page('foreground').evaluate(() => location.reload())
  await expect.poll(chat).toEqual({ width: '50%', opacity: '0.5', first: false })
})

test('a canvas whose pages take their time says that they load', async () => {
  const { window } = app
  const words = window.locator('.previewNotice').getByText('Loading project preview…')
  // One promise holds back all requests for these pages, so the loading words stay up until it is
  // resolved.
  const held = Promise.withResolvers<void>()
  await window.route(/\/browser\//, async (route) => {
    await held.promise
    await route.continue()
  })
  await window.getByText('Show samples', { exact: true }).click()
  await words.waitFor()
  held.resolve()
  await words.waitFor({ state: 'hidden' })
  // Without the route, the pages load as usual when the samples are switched off again for the
  // next tests.
  await window.unroute(/\/browser\//)
  await window.getByText('Show samples', { exact: true }).click()
  await window.getByText('Project preview ready').waitFor()
})

test.each(['landscape', 'portrait'])('the creator sees what the audience gets, to the pixel, in %s', async (format) => {
  // This function runs in the window and can't see the variables around it, so the format comes in
  // as an argument.
  await app.window.evaluate(async (edited) => {
    const { qivBridge } = window as unknown as { qivBridge: QivBridge }
    const { scenes } = await qivBridge.overlayStudioConfig()
    const boxes = (['creator', 'goal'] as const).map((id, place) => {
      // place is 0 and then 1, so the boxes stand at 30 and 60 percent of the height.
      return { id, xPercent: 50, yPercent: 30 + 30 * place, widthPercent: 50, borderStyle: 'solid' }
    })
    // Samples, and places that only the creator sees, would differ.
    const hiddenWidgetIds = ['gameplay', 'camera'] as const
    const off = { chatEnabled: false, eventFeedEnabled: false, hiddenWidgetIds: [...hiddenWidgetIds] }
    const fields = { ...off, goalEnabled: true, creatorLabel: 'Nova plays on', widgets: boxes }
    const live = scenes.find(({ id }) => id === 'live')!
    const formatLayouts = {
      ...live.formatLayouts,
      [edited]: { ...live.formatLayouts[edited as 'portrait'], ...fields },
    }
    // The fields also go to the top level of the project if the edited format is its current one.
    // Otherwise the spread gets false, which adds nothing.
    const changed = { ...live, ...(live.canvasFormat === edited && fields), formatLayouts } as typeof live
    await qivBridge.saveOverlayStudio({ scenes: scenes.map((scene) => (scene === live ? changed : scene)) })
  }, format)
  const [width, height] = format === 'portrait' ? [1080, 1920] : [1920, 1080]
  const opened = ['', '&preview=1'].map(async (query) => {
    const source = await browser.newPage({ viewport: { width, height } })
    await source.goto(`${app.overlayOrigin}/browser/foreground/live?format=${format}${query}`)
    await source.getByText('Nova plays on').waitFor()
    // A typeface that arrives between the two screenshots would make them differ. The pause after
    // it gives the rest time to settle.
    await source.evaluate(() => document.fonts.ready)
    await source.waitForTimeout(1500)
    return source
  })
  const sources = await Promise.all(opened)
  const areAlike = async () => {
    const [onStream, preview] = await Promise.all(sources.map((source) => source.screenshot()))
    // The PNG files are compared byte for byte. Polling allows for a moment in which one page is
    // behind the other.
    return onStream!.equals(preview!)
  }
  await expect.poll(areAlike).toBe(true)
  await Promise.all(sources.map((source) => source.close()))
})

test('a page on stream hears no preview, and a preview hears nobody but the window', async () => {
  const message = { type: 'qiv-project-test', kind: 'alert', alert: { title: 'Mallory followed!' } }
  await live.evaluate((said) => window.postMessage(said, '*'), message)
  // This page has the same origin as the preview it frames, so the origin alone doesn't give it
  // away.
  const stranger = await browser.newPage()
  await stranger.goto(`${app.overlayOrigin}/browser/background/live`)
  await stranger.evaluate(
    ([address, said]) => {
      const frame = document.body.appendChild(document.createElement('iframe'))
      frame.src = String(address)
      // Posted before the load, the message could go to the blank page that a new frame starts
      // with.
      frame.onload = () => frame.contentWindow!.postMessage(said, '*')
    },
    [`${app.overlayOrigin}/browser/alerts-giveaways/live?preview=1`, message] as const,
  )
  // No sign marks an alert that stays away, so the test gives it time to appear before it looks.
  await stranger.waitForTimeout(1500)
  const inFrame = stranger.frames().find((frame) => frame.url().includes('preview=1'))!
  expect(await Promise.all([live, inFrame].map((place) => title(place).isVisible()))).toEqual([false, false])
})

test('a look changes the project only once it is applied, and the design before it can be brought back', async () => {
  const { window } = app
  const theme = () =>
    window.evaluate(async () => {
      const { qivBridge } = globalThis as unknown as { qivBridge: QivBridge }
      return (await qivBridge.overlayStudioConfig()).theme
    })
  const before = await theme()
  async function tryGlass(end: string): Promise<void> {
    await window.getByText('Try another look').click()
    const dialog = window.getByRole('dialog', { name: 'Try a look' })
    await dialog.getByLabel('Theme').selectOption('glass')
    // Each foreground frame counts its chats in glass, and a single match in one of them will do:
    // [0, 1] passes.
    await expect
      .poll(() => Promise.all(pages('foreground').map((frame) => frame.locator('.chat.glass').count())))
      .toContain(1)
    // Both ways out share the steps up to here, so whether the theme is saved depends on this
    // button alone.
    await dialog.getByRole('button', { name: end }).click()
    await dialog.waitFor({ state: 'detached' })
  }
  await app.openPage('overlay-widgets')
  await tryGlass('Close')
  expect(await theme()).toBe(before)
  await tryGlass('Apply this look')
  await window.getByText('Your new look is saved.').waitFor()
  expect(await theme()).toBe('glass')

  await window.getByText('Restore before design change').click()
  await window.getByRole('button', { name: 'Continue' }).click()
  await window.getByText('Saved design restored.').waitFor()
  expect(await theme()).toBe(before)
})
