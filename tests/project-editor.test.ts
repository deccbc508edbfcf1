/*
 * Plays a creator who lays out the Live project in the overlay editor by mouse, by keyboard or in
 * words, in one app window that all tests share. Helpers press buttons, drag widgets and measure
 * them in percent of the canvas, so that the results compare with the inline styles of the pages
 * on stream, which a separate browser opens. The tests build on each other: the first puts the
 * goal into the scene, and those that change the format end by going back to Landscape.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let browser: Browser

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  await app.window.setViewportSize({ width: 1280, height: 800 })
  await app.openPage('overlay-editor')
  await app.window.getByText('Project preview ready').waitFor()
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

/**
 * The same name may stand on a hidden part of the window too, so only visible buttons count. A
 * string also matches as part of a longer name.
 */
const press = (name: string | RegExp) =>
  app.window.getByRole('button', { name }).locator('visible=true').first().click()
const canvas = () => app.window.locator('#overlayDesignCanvas')
const box = (widget: string) => canvas().locator(`[data-widget-id="${widget}"]`)
const inScene = (name: string) => app.window.locator(`.sceneColumn button[title="${name}"]`)
const saved = () => app.window.locator('.studioBar:visible .statusLine', { hasText: '✓ Saved locally' }).waitFor()

/** Where it stands, in percent of the canvas. */
async function placeOf(widget: string): Promise<{ x: number; y: number; width: number }> {
  // x and y are those of the middle of the box. On a canvas 800 wide that starts at 100, a box 160
  // wide at 420 gives (420 + 80 − 100) / 800, so x is 50, and width is 20.
  const [whole, part] = [(await canvas().boundingBox())!, (await box(widget).boundingBox())!]
  const percent = (value: number, all: number) => Math.round((100 * value) / all)
  return {
    x: percent(part.x + part.width / 2 - whole.x, whole.width),
    y: percent(part.y + part.height / 2 - whole.y, whole.height),
    width: percent(part.width, whole.width),
  }
}

/** Takes hold of it and moves the pointer there, in percent of the canvas. */
async function take(widget: string, x: number, y: number): Promise<void> {
  // This may scroll the page.
  await box(widget).hover()
  // Measured after the hover, as pointer positions count from the window's edge and would be off
  // by whatever was scrolled.
  const whole = (await canvas().boundingBox())!
  // The hover left the pointer on the middle of the box, so that is the point which travels to x
  // and y.
  await app.window.mouse.down()
  await app.window.mouse.move(whole.x + (x / 100) * whole.width, whole.y + (y / 100) * whole.height, { steps: 6 })
  await app.window.evaluate('new Promise(requestAnimationFrame)')
}

async function drag(widget: string, x: number, y: number): Promise<void> {
  await take(widget, x, y)
  await app.window.mouse.up()
}

/**
 * travel is in percent of the canvas width, to the right if positive. The handle is looked for on
 * the whole canvas, so the widget to stretch has to be selected first.
 */
async function stretch(travel: number): Promise<void> {
  const handle = (await canvas().locator('.overlayCanvasResize').boundingBox())!
  const whole = (await canvas().boundingBox())!
  const [x, y] = [handle.x + handle.width / 2, handle.y + handle.height / 2]
  await app.window.mouse.move(x, y)
  await app.window.mouse.down()
  await app.window.mouse.move(x + (travel / 100) * whole.width, y, { steps: 4 })
  await app.window.mouse.up()
}

async function addToScene(name: string): Promise<void> {
  await press('Add to scene')
  await app.window.getByRole('tab', { name: 'Widgets' }).click()
  await press(`Add to scene: ${name}`)
  await inScene(name).waitFor()
}

async function openFormat(name: 'Landscape' | 'Portrait'): Promise<void> {
  await app.window.locator('.studioBar:visible').getByText(name, { exact: true }).click()
  // The canvas has to carry the new format before the next wait, as “Project preview ready” may
  // still stand there for the one before.
  await canvas()
    .and(app.window.locator(`[data-format="${name.toLowerCase()}"]`))
    .waitFor()
  await app.window.getByText('Project preview ready').waitFor()
}

/** What the streaming software shows of it. */
async function onStream(source: Page, widget: string): Promise<{ x: number; y: number; width: number }> {
  // The page places its widgets by inline styles in percent. parseFloat drops the sign, and the
  // rounding is that of placeOf.
  const { left, top, width } = await source
    .locator(`[data-widget="${widget}"]`)
    .evaluate((shown) => (shown as HTMLElement).style)
  return { x: Math.round(parseFloat(left)), y: Math.round(parseFloat(top)), width: Math.round(parseFloat(width)) }
}

async function openSource(format: string): Promise<Page> {
  const source = await browser.newPage()
  await source.goto(`${app.overlayOrigin}/browser/foreground/live?format=${format}`)
  await source.locator('[data-widget="goal"]').waitFor()
  return source
}

test('a newcomer lays out a whole Live scene in both formats', async () => {
  await addToScene('Community goal')
  await drag('goal', 50, 90)
  await drag('events', 25, 20)
  await box('events').click()
  await stretch(8)
  await press('Left')

  await app.window.locator('#overlaySelectedShownIn', { hasText: 'Shown in: Live' }).waitFor()
  await app.window.getByRole('slider', { name: 'Width', exact: true }).fill('40')
  await app.window.getByRole('tab', { name: 'Style' }).click()
  await app.window.getByLabel('Border', { exact: true }).locator('visible=true').selectOption('Solid')
  await app.window.getByRole('tab', { name: 'Position' }).click()
  expect((await placeOf('events')).width).toBe(40)

  await openFormat('Portrait')
  await press('Add missing landscape artwork & widgets')
  await inScene('Community goal').waitFor()
  await drag('goal', 50, 94)
  await drag('chat', 50, 80)
  // Measured instead of assumed, since a drag may end in line with a neighbour and not quite at
  // 94.
  const goal = await placeOf('goal')
  await saved()

  const [wide, high] = await Promise.all([openSource('landscape'), openSource('portrait')])
  // Landscape still has its goal at 90, although the one in Portrait was moved after it.
  await expect.poll(() => onStream(wide, 'goal')).toMatchObject({ x: 50, y: 90 })
  await expect.poll(() => onStream(wide, 'events')).toMatchObject({ width: 40 })
  await expect.poll(() => onStream(high, 'goal')).toEqual(goal)
  await openFormat('Landscape')
})

test('a banner without words, which nobody can click on the canvas, is pointed out in the list', async () => {
  await app.window.setViewportSize({ width: 1280, height: 800 })
  await addToScene('Scene banner')
  const [list, row] = [app.window.locator('.sceneGroups'), inScene('Scene banner')]
  const endOf = async (part: typeof row) => part.boundingBox().then((box) => box!.y + box!.height)
  // The row is in view once its lower edge isn't beneath that of the list, which may take a moment
  // of scrolling.
  await expect.poll(async () => (await endOf(row)) <= (await endOf(list))).toBe(true)
  await app.window.getByText('Scene banner is in your scene already. Choose it in your scene list.').waitFor()
})

test('a project is rearranged by words alone, in both formats', async () => {
  const dialog = app.window.getByRole('dialog', { name: 'Describe a change' })
  const ask = async (wish: string) => {
    await dialog.getByRole('textbox').fill(wish)
    await dialog.getByRole('textbox').press('Enter')
  }
  for (const format of ['Landscape', 'Portrait'] as const) {
    await openFormat(format)
    const before = await placeOf('chat')
    await press('Describe a change')
    await ask('Move chat 5% to the right and do a backflip')
    await dialog.getByText('“do a backflip” isn’t clear to me').waitFor()
    // The half that was understood before isn't kept: the same wish follows in full, and the chat
    // ends 5 further to the right, not 10.
    await ask('Move chat 5% to the right')
    await dialog.getByText('Nothing has been saved').waitFor()
    await ask('Now make it smaller')
    await dialog.getByText(/^Live chat: .*width/).waitFor()
    // Until Apply, the wishes change only the proposal in the dialog.
    expect(await placeOf('chat')).toEqual(before)
    await dialog.getByRole('button', { name: 'Apply' }).click()
    await dialog.getByText('Reviewed design saved.').waitFor()
    await dialog.getByRole('button', { name: 'Close' }).click()
    const { x, y, width } = before
    // The wish for a smaller chat takes a fifth off its width: 30 becomes 24. Its middle stays
    // where the wish before it led.
    expect(await placeOf('chat')).toEqual({ x: x + 5, y, width: Math.round(0.8 * width) })
  }
  await openFormat('Landscape')
})

test('a drag outlasts the save that answers meanwhile, and ends with an undo or with Escape', async () => {
  const before = await placeOf('chat')
  await take('chat', 60, 40)
  await saved()
  const held = await placeOf('chat')
  // However far out the pointer goes, the box stops at the left edge with its middle half a width
  // in: 24 wide gives x 12.
  await app.window.mouse.move(10, 10)
  // All of it stays on the picture.
  await expect.poll(() => placeOf('chat')).toMatchObject({ x: before.width / 2 })
  expect(held).not.toEqual(before)

  // An undo while the button is down ends the drag, so the moves after it have nothing to carry.
  await app.window.keyboard.press('Control+z')
  await expect.poll(() => placeOf('chat')).toEqual(before)
  await app.window.mouse.move(700, 500, { steps: 3 })
  await app.window.mouse.up()
  expect(await placeOf('chat')).toEqual(before)

  await take('chat', 60, 40)
  await app.window.keyboard.press('Escape')
  await app.window.mouse.up()
  expect(await placeOf('chat')).toEqual(before)
  // Escape gives up the drag but not the selection.
  expect(await box('chat').getAttribute('aria-pressed')).toBe('true')
})

test('while something is dragged, the boxes are drawn that a busy stream will fill', async () => {
  const edgeOf = (widget: string) =>
    box(widget).evaluate((drawn) => getComputedStyle(drawn, '::after').getPropertyValue('border-top-style'))
  // The button stays down for the next check, because the dashed outline goes with the drag and is
  // gone after the release.
  await take('events', 40, 40)
  // Alerts show nothing at the moment, and would lie over everything.
  expect([await edgeOf('chat'), await edgeOf('alert')]).toEqual(['dashed', 'solid'])
  await app.window.mouse.up()
  expect(await edgeOf('chat')).toBe('solid')
  await press('Undo')
})

test('what was pushed against the edge follows the hand at once when it is taken away from there', async () => {
  await drag('chat', 30, 0)
  const atEdge = await placeOf('chat')
  // The pointer went to 0, but the box is kept whole on the canvas, so its middle stops half a
  // height below the top.
  expect(atEdge.y).toBeGreaterThan(10)
  // Eight percent down from where the box really stands. If the place beyond the edge were
  // remembered, part of this way would be lost on getting back; the check allows three percent for
  // alignment.
  await drag('chat', 30, atEdge.y + 8)
  // It may have been brought in line with its neighbours.
  expect((await placeOf('chat')).y).toBeGreaterThan(atEdge.y + 5)
  await app.window.keyboard.press('Control+z')
  await app.window.keyboard.press('Control+z')
})

test('all of it works without a mouse', async () => {
  const { keyboard } = app.window
  await inScene('Live chat').focus()
  await keyboard.press('Enter')
  await box('chat').focus()
  const before = await placeOf('chat')
  // An arrow moves the box by one percent, and with Shift by five.
  for (const key of ['ArrowRight', 'ArrowRight', 'Shift+ArrowUp']) await keyboard.press(key)
  expect(await placeOf('chat')).toMatchObject({ x: before.x + 2, y: before.y - 5 })
  await keyboard.press('Delete')
  await box('chat').waitFor({ state: 'detached' })
  await keyboard.press('Control+z')
  await box('chat').waitFor()
  // The first box was detached, so the one that undo brings back needs the focus again.
  await box('chat').focus()
  await keyboard.press('Escape')
  expect(await canvas().locator('.selected').count()).toBe(0)
})

test('an alert plays where it would show, for the creator alone', async () => {
  const live = await browser.newPage()
  await live.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=landscape`)
  await press('Test alert popup')
  const alerts = app.window.frames().find((frame) => frame.url().includes('/browser/alerts-giveaways/'))!
  await alerts.locator('#title').waitFor()
  // By now the alert plays in the editor's own frame, so it has had its chance to reach the
  // stream.
  expect(await live.locator('#title').isVisible()).toBe(false)
})

test('a preview that never reports leaves the canvas to work with', async () => {
  // Away from the giveaway's wheel, whose box lies over it while no preview says that there is none.
  await drag('chat', 10, 70)
  await saved()
  let answers = false
  // A handler that neither continues nor answers a route leaves the request hanging, as for a page
  // that never loads. The flag is read at each request, so turning it lets later ones through
  // without a new route.
  await app.window.route('**/browser/**', (route) => (answers ? route.continue() : undefined))
  await app.window.reload()
  await app.window.waitForFunction(() => document.documentElement.dataset.qivRendererReady === 'true')
  await app.openPage('overlay-editor')
  const before = await placeOf('chat')
  await drag('chat', 40, 40)
  expect(await placeOf('chat')).not.toEqual(before)
  await app.window.locator('.previewNotice').getByText('preview did not load').waitFor()
  // Those that were held stay so: a preview that comes late takes the button away.
  answers = true
  await press('Retry preview')
  await app.window.getByText('Project preview ready').waitFor()
})
