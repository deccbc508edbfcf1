/*
 * Plays one elimination on two overlay pages, the second opened while it is running, and compares
 * what each has shown. An observer placed in both pages before their own scripts run collects the
 * messages about who is out and the winner's name in `seen`. The test reads that record at the
 * end, so it needn't catch a short message at the right moment. App and browser are shared, and
 * the chat must be read before names can enter.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'

let app: RunningApp
let browser: Browser

/**
 * Markup that would set the page's title if it were parsed, a right-to-left override, Arabic
 * letters, emoji and a name of forty characters. With the eleven plain names that makes sixteen
 * entrants.
 */
const hostile = ['<img src=x onerror=document.title=1>', '\u202eeman', 'نجمة', '🦊🌙', 'W'.repeat(40)]
/** Enough that the second source has loaded long before the last spin. */
const viewers = [...hostile, ...Array.from({ length: 11 }, (_, place) => `Viewer ${place}`)]

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  await app.readChats('twitch')
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

/** Writes down who leaves the wheel, in their order, and who has won: a busy machine may look again too late. */
function noteLeavers(): void {
  const leavers: string[] = []
  // `seen.leavers` is the same array as `leavers`, so what is pushed below can be read from
  // outside through the global `seen`.
  const seen = { leavers, named: '' }
  Object.assign(globalThis, { seen })
  new MutationObserver(() => {
    const words = document.querySelector('.standingStatus')?.textContent ?? ''
    // Keeps the first name that isn't empty, so the winner stays known even if the page clears the
    // reveal afterwards.
    seen.named ||= document.querySelector('.reveal.done .revealName')?.textContent ?? ''
    if (words.endsWith(' is out') && !leavers.includes(words)) leavers.push(words)
  }).observe(document, { subtree: true, childList: true, characterData: true })
}

async function openSource(format: string): Promise<Page> {
  const page = await browser.newPage()
  // Init scripts have to be added before `goto`: they then run ahead of the page's own scripts,
  // and the observer misses nothing.
  await page.addInitScript(forgetNewerWays)
  await page.addInitScript(noteLeavers)
  await page.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=${format}`)
  return page
}

test('a source that loads in the middle of an elimination shows the same, and both end on who was drawn', async () => {
  const first = await openSource('landscape')
  await app.window.evaluate(`(async () => {
    const { creatorId } = await qivBridge.status()
    await qivBridge.saveGiveawayReveal(creatorId, 'standingQuick')
    await qivBridge.startGiveaway({ prizeName: 'a mug' })
  })()`)
  for (const name of viewers) await app.hand({ do: 'chat', platform: 'twitch', name, text: '!giveaway' })
  await first.getByText('in chat to enter').waitFor()

  const { winner } = await app.window.evaluate<{ winner: string }>('qivBridge.spinGiveaway()')
  await first.locator('.standingStage').waitFor()
  // Opened only after the first page shows the stage, so this one has to join an elimination that
  // has already begun.
  const second = await openSource('portrait')
  await second.locator('.standingStage').waitFor()

  const leavers: string[][] = []
  for (const page of [first, second]) {
    const named = expect.poll(() => page.evaluate<string>('seen.named'), { timeout: 90_000 })
    await named.toBe(winner.replaceAll('\u202e', ''))
    // The title would be 1 if the name with the image tag had been parsed as markup and its error
    // handler had run.
    expect(await page.title()).not.toBe('1')
    leavers.push(await page.evaluate<string[]>('seen.leavers'))
  }
  const [all, later] = leavers as [string[], string[]]
  expect(later.length).toBeGreaterThan(1)
  // Compares only what both pages noted, in the order of each. If the first has A, B, C, D and the
  // second C, D, both sides give C, D; had the second noted D, C, the lists would differ.
  expect(all.filter((words) => later.includes(words))).toEqual(later.filter((words) => all.includes(words)))
})
