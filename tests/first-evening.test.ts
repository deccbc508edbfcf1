/*
 * Takes one app from its first start to a working alert: the computer is paired, Kick is chosen,
 * the recommended setup is applied, the app restarts, and two sources open in a separate browser
 * receive a test alert. App and browser are started once, and every step builds on what the one
 * before left, so the order can't change. The state also has to survive the restart, which stands
 * for the second day.
 */
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let browser: Browser

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

const press = (name: string) => app.window.locator('main').getByRole('button', { name, exact: true }).click()

/** What Home calls the next step, which is what the setup then shows. */
async function nextStep(): Promise<string> {
  // Takes the prefix off, so "Next: Connect this computer" gives "Connect this computer". A
  // caption without the prefix comes back whole and then fails the comparison.
  const caption = await app.window.locator('#commandSessionStatus').innerText()
  return caption.replace('Next: ', '')
}

test('somebody new comes from the first start to an alert in their streaming software, over two days', async () => {
  expect(await nextStep()).toBe('Connect this computer')
  await press('Start setup')
  await press(await app.window.locator('#setupWizard .primary:visible').first().innerText())
  // The click doesn't wait until something has been handed to the shell, so the count is polled
  // before the pairing is approved.
  await expect.poll(async () => (await app.shell.handed()).length).toBe(1)
  await app.hand({ do: 'pair', approve: true })
  await app.window.getByText('Continue unlocks once this computer').waitFor({ state: 'hidden' })
  await app.window.getByRole('checkbox', { name: 'Kick', exact: true }).check()
  await press('Continue')
  await press('Apply the recommended setup')
  await app.window.getByText('Your stream has its start').waitFor()
  await press('Continue')

  await app.restart()
  expect(await nextStep()).toBe('Show Tavrin in your broadcast')
  await press('Continue setup')
  const links = app.window.locator('#setupWizard .sourceLink[href]')
  await expect.poll(() => links.count()).toBe(2)
  const sources = await Promise.all(
    (await links.allInnerTexts()).map(async (address) => {
      // These pages stay open on purpose: the setup has to see both sources as good, and the alert
      // has to arrive in one of them.
      const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
      await page.goto(address)
      return page
    }),
  )
  await expect.poll(() => app.window.locator('#setupWizard .state.good:visible').count()).toBe(2)
  await press('Send a test alert')
  // `Promise.all` keeps the order of the links, so index 1 is the second link whichever page
  // loaded first.
  await sources[1]!
    .getByText(/follow/i)
    .first()
    .waitFor()
  await app.window.getByLabel('I saw the alert').check()
  await press('Continue')
  await press('Finish setup')
  await app.window.getByText('WELCOME BACK').waitFor()
  expect(await app.window.locator('#commandSetupLead').isVisible()).toBe(false)
})
