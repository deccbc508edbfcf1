/*
 * Checks what the pages show that streaming software loads as sources. Edits of the Live project
 * go in through the window's bridge and platform events through app.hand; the results are awaited
 * on two pages that stay open throughout, one behind the game and one in front of it. No test
 * reloads these, so each change has to arrive by itself. State carries over: the picture moves to
 * the background for good, and tests that rearrange the widgets put the common set back.
 */
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { withWidgetShown } from '../app/src/stream/overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../app/src/stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioAsset } from '../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import { projectLayout, projectOf, withLayoutFields } from '../app/src/stream/overlay-projects/project-layout.ts'
import { defaultOverlayWidgetPlacement } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { areaOf } from '../app/src/stream/widget-places/boxes.ts'
import { root } from '../scripts/bundles.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'
import { painted } from './painted.ts'

const placed = ['creator', 'goal', 'events', 'countdown', 'chat'] as const
const widgets = placed.map((id) => defaultOverlayWidgetPlacement(id, 'landscape'))

let app: RunningApp
let browser: Browser
let background: Page
let foreground: Page
let picture: OverlayStudioAsset

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  await app.shell.answer({ files: [join(root, 'app/assets/qiv-logo.png')] })
  picture = await app.window.evaluate('qivBridge.chooseOverlayStudioAsset({})')
  await change({
    creatorLabel: 'Be right back',
    goalEnabled: true,
    widgets,
  })
  background = await openSource('background')
  foreground = await openSource('foreground')
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

async function openSource(kind: string, project = 'live'): Promise<Page> {
  // At this size one percent of the canvas is 19.2 pixels across and 10.8 down, which the checks
  // on heights count on.
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
  await page.addInitScript(forgetNewerWays)
  await page.goto(`${app.overlayOrigin}/browser/${kind}/${project}?format=landscape`)
  return page
}

/** Saves an edit of the Live project, as the window does. */
async function change(fields: Partial<OverlayStudioFormatLayout>): Promise<void> {
  // Read anew for each edit, so that it builds on what earlier tests saved.
  const config = await app.window.evaluate<OverlayStudioConfig>('qivBridge.overlayStudioConfig()')
  const edit = withLayoutFields(config, 'live', 'landscape', fields)
  await app.window.evaluate(`qivBridge.saveOverlayStudio(${JSON.stringify(edit)})`)
}

async function placePicture(fields: Partial<OverlayStudioAsset>): Promise<void> {
  const config = await app.window.evaluate<OverlayStudioConfig>('qivBridge.overlayStudioConfig()')
  const { layers } = projectLayout(config, 'live', 'landscape')
  // Layers are saved as one list, so the others go along unchanged.
  await change({ layers: layers.map((layer) => (layer.id === picture.id ? { ...layer, ...fields } : layer)) })
}

const shownPicture = (page: Page) => page.locator('.media[data-loaded] > img')

test('a source follows its project, and loads no picture anew when something else changes', async () => {
  await foreground.getByText('Be right back').waitFor()
  await shownPicture(foreground).waitFor()
  // Listening starts after the picture has loaded, so that only a second load would be noted.
  const loaded: string[] = []
  foreground.on('request', (request) => {
    if (request.url().includes('/studio-asset/')) loaded.push(request.url())
  })
  // A property set on the element lives only as long as the element does. If the page built the
  // image anew, the mark would be gone, even with the picture taken from the cache.
  await shownPicture(foreground).evaluate((shown) => Object.assign(shown, { same: true }))
  await change({ creatorLabel: 'Back in a minute', theme: 'neon' })
  await placePicture({ xPercent: 30 })
  // Both edits have to be on the page before the checks, which would otherwise pass because
  // nothing had changed yet.
  await foreground.getByText('Back in a minute').waitFor()
  await foreground.locator('.media[style*="left: 30%"]').waitFor()
  expect(await shownPicture(foreground).evaluate((shown) => 'same' in shown)).toBe(true)
  expect(loaded).toEqual([])
})

// An empty list counts only from a page that goes on asking its server, which painted makes sure
// of. Each try records three seconds of its own.
test('a source whose project rests paints nothing', async () => {
  // Typefaces may still be on their way.
  await expect.poll(() => painted(browser, foreground)).toEqual([])
})

test('what a creator puts behind the game is on the page behind it alone', async () => {
  expect(await background.locator('.media').count()).toBe(0)
  await placePicture({ plane: 'backdrop' })
  await shownPicture(background).waitFor()
  // The picture leaves this page as it comes onto the other. Later tests look for it on the
  // background.
  await foreground.locator('.media').waitFor({ state: 'detached' })
})

test('whoever supports or follows the stream is named on it', async () => {
  await app.hand({ do: 'platform', platform: 'twitch', linked: true, live: true })
  await app.window.locator('#streamSessionButton').click()
  await app.hand({ do: 'event', platform: 'twitch', kind: 'sub', name: 'Benedikta' })
  await app.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: 'Ottilie' })
  for (const name of ['Benedikta', 'Ottilie']) await foreground.locator('.supporter', { hasText: name }).waitFor()
})

test('however long their names are, their list hides nothing that stands beneath it', async () => {
  const timer = {
    ...defaultOverlayWidgetPlacement('subathon', 'landscape'),
    xPercent: 84,
    yPercent: 78.5,
    widthPercent: 20,
  }
  const list = {
    ...defaultOverlayWidgetPlacement('events', 'landscape'),
    xPercent: 85,
    yPercent: 59.5,
    widthPercent: 26,
  }
  // The default events box is taken out first, so that its id stands in the list once.
  await change({ widgets: [...widgets.filter(({ id }) => id !== 'events'), list, timer] })
  await foreground.locator('.widgetPlace[style*="left: 85%"] .supporter').first().waitFor()
  for (const name of ['KleineHexe', 'HeadshotHannes', 'BotKiller9000', 'NachtEule42']) {
    await app.hand({ do: 'event', platform: 'twitch', kind: 'giftsub', name, count: 5 })
  }
  await foreground.locator('.supporter', { hasText: 'NachtEule42' }).waitFor()
  // The first name need only exist, since newer ones may have pushed it out of sight.
  await foreground.locator('.supporter', { hasText: 'KleineHexe' }).waitFor({ state: 'attached' })
  const { y, height } = (await foreground.locator('.panel.events').boundingBox())!
  // areaOf gives the top in percent of the height: a top of 70 would stand for 756 pixels. The
  // list has to end there at the latest.
  expect(y + height).toBeLessThanOrEqual((areaOf(timer, 'landscape').top * 1080) / 100)
  await change({ widgets })
})

test('above a goal, a theme that hangs lights over both leaves room for more than one of them', async () => {
  const design = streamDesignForCollection('winter-lights')
  // Reading an empty store yields the projects as they are before any edit, so the design meets
  // that arrangement and not the one of these tests.
  const untouched = projectOf(readProjects({}), 'live').formatLayouts.landscape
  await change({ design, ...withWidgetShown({ ...untouched, design }, 'goal', true) })
  await foreground.locator('[data-widget="events"][data-qiv-design]').waitFor()
  // In pixels. The list has to be higher than twice this, so more than 140, which one entry alone
  // doesn't fill.
  const oneLine = 70
  await expect
    .poll(async () => (await foreground.locator('.panel.events').boundingBox())?.height)
    .toBeGreaterThan(2 * oneLine)
  await change({ widgets, design: undefined })
})

test('the ending credits name them when the creator presses Play, and go on while their box is moved', async () => {
  const box = defaultOverlayWidgetPlacement('credits', 'landscape')
  // Five minutes, so that the credits don't run out while the test is at work.
  await change({ widgets: [...widgets, box], credits: { enabled: true, seconds: 300 } })
  const press = (action: 'play' | 'stop') =>
    app.window.evaluate(`qivBridge.creditsControl({ project: 'live', format: 'landscape', action: '${action}' })`)
  const name = foreground.frameLocator('#library-output-credits > iframe').getByText('Konrad followed')
  const roll = async () => (await fetch(`${app.overlayOrigin}/credits-roll?project=live&format=landscape`)).text()
  await app.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: 'Konrad' })
  // Whoever came before Play was pressed is named.
  await expect
    .poll(
      async () => {
        // Pressed again on each try: a roll that was made before the follow came in doesn't have
        // the name, and the next one does.
        await press('play')
        return roll()
      },
      { interval: 500 },
    )
    .toContain('Konrad followed')
  // Until the page has begun with the last press, it may show them from one before.
  const { revision } = JSON.parse(await roll())
  // The page sends along the revision it has in known. A request with the latest one shows that it
  // has taken over that roll, so the name found next belongs to it.
  await foreground.waitForRequest((request) => new URL(request.url()).searchParams.get('known') === revision)
  await name.waitFor()
  // The chat would show through the names.
  const others = foreground.locator('.underCredits')
  await others.first().waitFor({ state: 'attached' })
  await name.evaluate((shown) => Object.assign(shown, { same: true }))
  // Moving the box must restyle it in place. A frame that was loaded anew would bring a new
  // element for the name, without the mark.
  await change({ widgets: [...widgets, { ...box, xPercent: 40 }] })
  await foreground.locator('#library-output-credits[style*="left: 40%"]').waitFor()
  expect(await name.evaluate((shown) => 'same' in shown)).toBe(true)
  await press('stop')
  await name.waitFor({ state: 'detached' })
  expect(await others.count()).toBe(0)
  await change({ widgets })
})

test('a countdown runs on stream once it is started, and not before', async () => {
  expect(await foreground.locator('.countdown').isVisible()).toBe(false)
  await app.window.evaluate('qivBridge.startOverlayCountdown(3)')
  // The countdown is given in minutes: two seconds into three of them it reads 02:58.
  await foreground.getByText('02:58').waitFor()
})

test('a countdown begins when its source comes on air, also after the app was away', async () => {
  const comeOnAir = async () => {
    // Off first and then on, so that each call is a change, even if the source was on air already.
    for (const active of [false, true]) {
      const event = `dispatchEvent(new CustomEvent('obsSourceActiveChanged', { detail: { active: ${active} } }))`
      await foreground.evaluate(event)
    }
  }
  await change({ countdownEnabled: true, countdownMinutes: 8, countdownStartOnScene: true })
  await comeOnAir()
  // Matches 07:50 to 07:59, which are the first ten seconds or so of eight minutes.
  await foreground.getByText(/^07:5/).waitFor()
  await app.restart()
  // Nine minutes instead of eight tell a new countdown from one that merely ran on.
  await change({ countdownMinutes: 9 })
  // The page hears from the app again.
  await expect
    .poll(async () => {
      await comeOnAir()
      return foreground.getByText(/^08:5/).isVisible()
    })
    .toBe(true)
  await change({ countdownStartOnScene: false })
})

test('a source keeps its look while the app is away, and follows again afterwards', async () => {
  await app.restart()
  // isVisible doesn't wait, so the words have to be there still and can't come back a little
  // later.
  expect(await foreground.getByText('Back in a minute').isVisible()).toBe(true)
  expect(await shownPicture(background).isVisible()).toBe(true)
  await change({ creatorLabel: 'Here again' })
  await foreground.getByText('Here again').waitFor()
})

test('a source that was opened while nobody was signed in shows its creator’s own project once they are', async () => {
  await change({ creatorLabel: 'Tonight we paint' })
  // The copy takes the label along, since the first scene is the project that was just changed.
  // Its address follows from the name: Art Evening is opened as art-evening.
  await app.window.evaluate(`qivBridge.overlayStudioConfig().then(({ scenes }) =>
    qivBridge.saveOverlayStudio({ scenes: [...scenes, { ...scenes[0], id: 'custom-1', name: 'Art Evening' }] })
  ).then(() => {})`)
  await app.signOut()
  // Opened before the pairing and not loaded again, so it has to find its project by itself.
  const source = await openSource('foreground', 'art-evening')
  await app.pair()
  await source.getByText('Tonight we paint').waitFor()
})
