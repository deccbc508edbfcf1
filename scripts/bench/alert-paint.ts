/*
 * Measures how long a follow alert takes from the read that brings it to the first painted frame
 * of its card. A script placed in the page notes both moments in two globals; the bench then
 * reopens the alert source for each alert, hands the app a follow and reads the difference.
 * Loading the page anew sets both globals back to zero, which keeps one alert's times out of the
 * next.
 */
import type { Page } from 'playwright-core'
import { COLLECTING } from '../../app/src/support/alerts/overlay/alert-queue.ts'
import { openBrowser } from '../open-browser.ts'
import { startRunningApp } from '../running-app.ts'
import { middle } from './middle.ts'

const ALERTS = 7

/** Notes when a read begins that brings an alert, and when the card's first frame is on screen. */
function watchPage(): void {
  // Playwright sends this function to the page as text, so it can't use anything from the module
  // around it. The globals are how the bench reads the times back.
  const times = Object.assign(globalThis, { asked: 0, painted: 0 })
  const { fetch } = globalThis
  globalThis.fetch = async (...request) => {
    const began = performance.now()
    const answer = await fetch(...request)
    if (!String(request[0]).startsWith('/events')) return answer
    const { events } = (await answer.clone().json()) as { events: unknown[] }
    // Reads without events leave the time alone, so it belongs to the read that brought something.
    // The body is read from a clone, because the page still needs the original.
    if (events.length > 0) times.asked = began
    return answer
  }
  new MutationObserver(() => {
    if (times.painted || document.querySelector<HTMLElement>('#box')?.dataset.phase !== 'in') return
    // An animation frame callback runs before the paint, so the timer set inside it is what puts
    // the time after the frame's own work.
    requestAnimationFrame(() =>
      setTimeout(() => {
        times.painted = performance.now()
      }),
    )
  }).observe(document, { subtree: true, attributeFilter: ['data-phase'] })
}

async function openSource(page: Page, address: string): Promise<void> {
  // Listening starts before the navigation, as the first answer could otherwise pass unnoticed.
  const begun = page.waitForResponse((answer) => answer.url().includes('/events'))
  await page.goto(address)
  await begun
}

/** From the read that finds a follow to the first painted frame of its card, without the collection time, in the middle. */
export async function alertPaint(): Promise<number> {
  const app = await startRunningApp()
  const browser = await openBrowser()
  try {
    await app.pair()
    const page = await browser.newPage({ viewport: { width: 1920, height: 1080 }, bypassCSP: true })
    await page.addInitScript(watchPage)
    const delays: number[] = []
    for (let alert = 0; alert < ALERTS; alert += 1) {
      await openSource(page, `${app.overlayOrigin}/browser/alerts-giveaways/live`)
      await app.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: `Viewer ${alert}` })
      await page.waitForFunction('painted')
      delays.push(((await page.evaluate('painted - asked')) as number) - COLLECTING)
    }
    return middle(delays)
  } finally {
    await browser.close()
    await app.close()
  }
}

if (process.argv[1] === import.meta.filename) console.log((await alertPaint()).toFixed(1))
