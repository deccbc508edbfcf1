/*
 * Sets up goals and a fundraiser in the app's window, hands in subs, and reads the result from
 * overlay pages that are open in a second browser, as viewers would see it. The overlay pages stay
 * open while settings change, so new values have to reach them without a reload by the test. The
 * first test also measures the ticker in every frame, to find words that jump when its text
 * changes.
 */
import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'

let app: RunningApp
let browser: Browser

// Goals that have counted can't begin again: each try has an app of its own.
beforeEach(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
})
afterEach(async () => {
  await browser.close()
  await app.close()
})

const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()
/**
 * The same label can exist on parts of the page that are hidden, and `fill` refuses a locator that
 * matches several fields, hence the filter.
 */
const write = (label: string, text: string) =>
  app.window.getByLabel(label, { exact: true }).filter({ visible: true }).fill(text)

/** From now on, `leaps` holds by how far the ticker's words have moved other than by running. */
function watchTicker(): void {
  // The array is shared with the global `leaps`, which the test reads later with `evaluate`. The
  // whole function runs in the overlay page, so it can use nothing from this file.
  const leaps: number[] = []
  Object.assign(globalThis, { leaps })
  // The word measured last, where it stood, when, and how wide the band was then. It stays as it
  // is through a frame that returns early, so the next comparison spans that frame too.
  let last: { word: Element; left: number; at: number; band: number } | undefined
  let width = 0
  function look(): void {
    // Asks for the next frame first, so the early return below doesn't end the watching.
    requestAnimationFrame(look)
    const band = document.querySelector('.endlessBand')?.getBoundingClientRect().width ?? 0
    // A changed width means the text has changed. The first frame that finds a band counts as
    // changed as well, since `width` starts at 0.
    const isNews = band !== width
    width = band
    // Letters that have just come are put in their place before anybody sees them.
    if (isNews) return
    const words = [...document.querySelectorAll('.endlessRun bdi')]
    // The first word that hasn't fully left on the left side. Once it has, another word takes its
    // place, and that frame is remembered without being compared.
    const word = words.find((each) => each.getBoundingClientRect().right > 0)
    const [run] = document.querySelector('.endlessRun')?.getAnimations() ?? []
    // The animation's own clock, in milliseconds, so a late frame gives a longer expected way and
    // not a false leap.
    const at = Number(document.timeline.currentTime)
    const left = word?.getBoundingClientRect().left ?? 0
    if (word && word === last?.word && run) {
      // One duration moves the run by one band. With a band of 1000 pixels and a duration of
      // 20,000 ms, 16 ms should move a word by 0.8 pixels.
      const wanted = (band * (at - last.at)) / Number(run.effect!.getTiming().duration)
      // Words run to the left, so the old position minus the new one is the way they went. What
      // remains after the expected way is the leap.
      const leap = Math.abs(last.left - left - wanted)
      // Moved by whole bands it looks the same: another copy of the word stood there before, or stands there now.
      const seen = [last.band, band].map((length) => Math.min(leap % length, length - (leap % length)))
      // With a band of 1000, a leap of 997 is 3 from a whole band and passes, while one of 300 is
      // noted. Both widths are tried because the text may have changed between the two looks, and
      // up to 5 pixels are let through.
      if (Math.min(...seen) > 5) leaps.push(Math.round(leap))
    }
    // Without a visible word this becomes undefined, and the next frame starts afresh.
    last = word && { word, left, at, band }
  }
  look()
}

test('a sub brings every goal closer on stream, also after a restart, and viewers are thanked when they reach one', async () => {
  const stream = await browser.newPage()
  await stream.addInitScript(forgetNewerWays)
  await stream.goto(`${app.overlayOrigin}/browser/foreground/live?format=landscape`)
  const shows = (text: string) => stream.getByText(text).first().waitFor({ timeout: 90_000 })

  await app.openPage('goals')
  await write('What you collect for', 'Pie face')
  await write('Target', '2')
  // With this on, the goal has to begin again after it is reached, which the last line of the test
  // looks for.
  await app.window.getByRole('switch', { name: 'Again and again' }).check()
  await press('Save goal')
  await app.window.getByText('Pie face saved.').waitFor()
  await press('Start counting')
  await app.window.getByText('Counting has started.').waitFor()

  await app.openPage('goals-ticker')
  await app.window.getByRole('switch', { name: 'Show the ticker' }).check()
  await write('Your own lines', 'Thank you all')
  await press('Save ticker')
  await app.window.getByText('Ticker saved.').waitFor()
  await press('Put it on stream')
  await shows('Thank you all')
  // Starts after the first line is on stream and before the goals change, so the changes that
  // follow are all watched.
  await stream.evaluate(watchTicker)

  await app.openPage('goals-subscriptions')
  await write('Title', 'Cake on my face')
  await write('Target', '2')
  await press('Save title and target')
  await app.window.getByText('Saved.', { exact: true }).waitFor()
  await press('Start counting')
  await app.window.getByText('Counting new subscriptions.').waitFor()
  await press('Put it on stream')
  await shows('0 / 2')

  await press('Celebrate goals')
  await app.window.getByRole('switch', { name: 'Celebrate goals' }).check()
  await press('Apply')
  await app.window.getByText('Neon Pulse is applied.').waitFor()

  await app.hand({ do: 'event', platform: 'twitch', kind: 'sub', name: 'Ada' })
  await shows('50% reached · Thank you!')
  // Both targets are 2, so one sub must bring each goal to 1 of 2.
  await vi.waitFor(async () => expect(await stream.getByText(/^1 \/ 2/).count()).toBe(2), 60_000)
  // An empty list means that no change of the ticker's text has moved its words visibly.
  expect(await stream.evaluate('leaps')).toEqual([])

  // The second sub comes after the restart and from another platform. 2 of 2 is reached only if
  // the first one was kept and both platforms count together.
  await app.restart()
  await app.hand({ do: 'event', platform: 'kick', kind: 'sub', name: 'Ben' })
  await shows('Goal reached! Thank you!')
  await shows('0 / 2 (reached 1 time)')
})

test('a fundraiser is set up on one page; viewers see its total, and each donor is thanked', async () => {
  async function openSource(kind: string): Promise<Page> {
    const page = await browser.newPage()
    await page.addInitScript(forgetNewerWays)
    await page.goto(`${app.overlayOrigin}/browser/${kind}/live?format=landscape`)
    return page
  }
  const stream = await openSource('foreground')
  const alerts = await openSource('alerts-giveaways')
  const shows = (text: string) => stream.getByText(text).first().waitFor({ timeout: 30_000 })
  const source = app.window.getByLabel('Where you raise money', { exact: true })
  const turnOn = (name: string) => app.window.getByRole('switch', { name, exact: true }).check()

  await app.openPage('charity')
  // Pressed too early on purpose: without a fundraiser the app has to ask for one.
  await app.window.locator('#charityFundraiser').getByRole('button', { name: 'Put it on stream' }).click()
  await app.window.getByText('Enter your fundraiser first').first().waitFor()
  await source.selectOption('participant')
  await write('Campaign link or ID', 'https://www.extra-life.org/participants/565475')
  await press('Check campaign')
  await app.window.getByText('Campaign found.').waitFor()
  await write('Fundraiser label', 'Game day for kids')
  await turnOn('Show Charity')
  await shows('Game day for kids')
  await shows('of $1,000')
  // `naturalWidth` is 0 until the image has loaded, so this waits for a picture that can be seen
  // and not just for its element.
  await stream.waitForFunction(() => document.querySelector<HTMLImageElement>('.charityCode')?.naturalWidth)

  await press('Use donation animation')
  await app.window.getByText('Animation selected and saved.').waitFor()
  await source.selectOption('manual')
  await turnOn('Thank each donor on stream')
  // The manual source has a target of its own. This text isn't part of "of $1,000", so the old
  // campaign can't satisfy it.
  await shows('of $100')
  await write('Donor', 'Robin')
  // Written with a decimal comma; the alert below must read it as $12.50 and not as $1,250.
  await write('Amount', '12,50')
  await press('Celebrate it on stream')
  await app.window.getByText('Confirmed donation alert queued.').first().waitFor()
  // Looks inside the chosen animation, so a thank-you in another design doesn't count.
  const artwork = alerts.locator('[data-extra-life-animation="donation-5"]')
  await artwork.getByText('Robin donated $12.50').waitFor()

  // Who prepares another scene meanwhile isn't told that viewers see no fundraiser.
  await app.window.getByRole('combobox', { name: 'Project', exact: true }).selectOption({ label: 'Ending' })
  await app.window.getByRole('heading', { name: 'Your stream shows your fundraiser' }).waitFor()
  await shows('of $100')
  await Promise.all([stream.close(), alerts.close()])
})
