/*
 * Keeps two browser sources open, one landscape and one portrait, and checks which names their
 * alert cards show while viewers follow, alerts are switched off, the creator signs out and the
 * server restarts. Each source keeps a list of the names it has shown, which grows through the
 * whole run. The tests share these pages, so they compare the full list only at the beginning and
 * later look at its last entry or count names by their beginning.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'
import { painted } from './painted.ts'

let app: RunningApp
let browser: Browser
let sources: Page[]

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  // Comes last, because opening a source needs both the browser and the address of the running
  // app.
  sources = await Promise.all(['landscape', 'portrait'].map(openSource))
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

/** Opens a browser source that writes down whose name came on its card. */
async function openSource(format: string): Promise<Page> {
  const page = await browser.newPage()
  // Registered before the page is opened, so that it runs ahead of the page's own scripts.
  await page.addInitScript(forgetNewerWays)
  // The wait starts before the navigation, or an early answer could be missed. A source counts as
  // ready only when an answer from `/events` has `providerRead` set to true.
  const begun = page.waitForResponse(async (answer) => {
    return answer.url().includes('/events') && (await answer.json()).providerRead === true
  })
  await page.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=${format}`)
  await begun
  // The observer hears only changes of `data-phase` and notes the name when the phase is “in”, so
  // a card on its way out adds nothing. The list is put on `globalThis`, where `shownOn` reads it
  // by name.
  await page.evaluate(() => {
    const shown: string[] = []
    Object.assign(globalThis, { shown })
    new MutationObserver(() => {
      const box = document.querySelector<HTMLElement>('#box')!
      if (box.dataset.phase === 'in') shown.push(box.querySelector('.name')!.textContent)
    }).observe(document.querySelector('#box')!, { attributeFilter: ['data-phase'] })
  })
  return page
}

const shownOn = (page: Page) => page.evaluate('shown') as Promise<string[]>
const follow = (name: string) => app.hand({ do: 'event', platform: 'twitch', kind: 'follow', name })

test('both formats show each viewer once, one after the other', async () => {
  for (const name of ['Ada', 'Benedikta']) await follow(name)
  const both = ['Ada', 'Benedikta']
  await vi.waitFor(async () => expect(await Promise.all(sources.map(shownOn))).toEqual([both, both]), 60_000)
  // Once the cards are gone, the lists are compared a second time, so that a name repeated after
  // the first match would be noticed.
  await Promise.all(sources.map((page) => page.locator('#box').waitFor({ state: 'hidden' })))
  expect(await Promise.all(sources.map(shownOn))).toEqual([both, both])
})

test('whoever has added their source can send a test to it', async () => {
  await app.openPage('alert-studio')
  await app.window.locator('.sourcesConnected').getByRole('button', { name: 'Send a test alert' }).click()
  await Promise.all(sources.map((page) => page.getByText('Test Viewer').waitFor()))
})

const page = () => sources[0]!
/**
 * Three seconds are much less than a row of waiting cards would need to play to its end.
 */
const areClear = () =>
  Promise.all(sources.map((source) => source.locator('#box').waitFor({ state: 'hidden', timeout: 3000 })))

test('whoever switches alerts off in the middle of a raid, or signs out, is rid of those that wait', async () => {
  // Reads the creator and the module's revision anew for each change, because the revision has to
  // go along with the new setting and the test switches twice.
  const setAlerts = (enabled: boolean) =>
    app.window.evaluate(`qivBridge.status().then(({ creatorId, widgetModules }) => {
      const { revision } = widgetModules.find(({ id }) => id === 'alerts')
      return qivBridge.setWidgetModule({ creatorId, id: 'alerts', enabled: ${enabled}, revision })
    })`)
  // Sends eight follows and returns when the first of them is seen on a card. The others are then
  // still waiting, which is the state that switching off or signing out has to clear.
  const raid = async (name: string) => {
    for (let number = 1; number <= 8; number += 1) await follow(`${name} ${number}`)
    await vi.waitFor(async () => expect((await shownOn(page())).at(-1)).toContain(name), 60_000)
  }
  await raid('Troll')
  await setAlerts(false)
  await areClear()
  await setAlerts(true)
  await raid('Friend')
  // Checked only after a “Friend” has appeared, when left-over cards would have had their turn. At
  // most two of the eight may have been shown: the one on screen and one that followed it closely.
  expect((await shownOn(page())).filter((name) => name.startsWith('Troll')).length).toBeLessThan(3)
  await app.signOut()
  await areClear()
  await app.pair()
  await follow('Dora')
  // The latest name has to be Dora in both sources, so they go on working after the sign-out
  // without being loaded again.
  for (const source of sources)
    await vi.waitFor(async () => expect((await shownOn(source)).at(-1)).toBe('Dora'), 60_000)
  expect((await shownOn(page())).filter((name) => name.startsWith('Friend')).length).toBeLessThan(3)
})

test('a source with nothing to show paints nothing', async () => {
  await Promise.all(sources.map((source) => source.locator('#box').waitFor({ state: 'hidden' })))
  // A little time passes after the box is hidden, so that the look is taken at a source at rest.
  await page().waitForTimeout(500)
  expect(await painted(browser, page())).toEqual([])
})

test('a source comes back by itself when its server was away', async () => {
  await app.restart()
  // The pages are not reloaded here. An answer from `/events` in each shows that they found the
  // server again by themselves, and only then is the next follow sent.
  await Promise.all(sources.map((page) => page.waitForResponse((answer) => answer.url().includes('/events'))))
  await follow('Chidi')
  await vi.waitFor(async () => expect((await shownOn(sources[0]!)).at(-1)).toBe('Chidi'), 60_000)
})
