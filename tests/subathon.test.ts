import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'

let app: RunningApp
let browser: Browser

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()

async function openSource(path: string): Promise<Page> {
  const page = await browser.newPage()
  await page.addInitScript(forgetNewerWays)
  await page.goto(app.overlayOrigin + path)
  return page
}

/** The seconds that viewers read; nothing while the timer isn't on stream. */
async function secondsOn(page: Page): Promise<number | undefined> {
  const time = page.locator('.subathonTime')
  if (!(await time.isVisible())) return undefined
  const [hours = 0, minutes = 0, seconds = 0] = (await time.innerText()).split(':').map(Number)
  return hours * 3600 + minutes * 60 + seconds
}

test('support makes the timer longer on stream, and a restart keeps its time until the creator goes on', async () => {
  await app.openPage('subathon-settings')
  await app.window.getByRole('switch', { name: 'Subscriptions' }).first().check()
  await press('Save timer settings')
  await app.window.getByText('Timer settings saved.').waitFor()
  await app.openPage('subathon-output')
  await press('Place the timer')
  const [shared, separate] = await Promise.all(
    ['/browser/alerts-giveaways/live?format=landscape', '/browser/subathon'].map(openSource),
  )
  expect(await secondsOn(shared!)).toBeUndefined()

  await app.openPage('subathon')
  await press('Start')
  await vi.waitFor(async () => expect(await secondsOn(shared!)).toBeGreaterThan(3500), 20_000)
  await app.hand({ do: 'event', platform: 'twitch', kind: 'sub', name: 'Ada' })
  await vi.waitFor(async () => expect(await secondsOn(shared!)).toBeGreaterThan(4100), 20_000)
  expect(await secondsOn(separate!)).toBeUndefined()

  await app.restart()
  await app.openPage('subathon')
  await vi.waitFor(async () => expect(await shared!.locator('.subathonMode').innerText()).toBe('Paused'), 20_000)
  const kept = await secondsOn(shared!)
  expect(kept).toBeGreaterThan(4000)
  await app.window.waitForTimeout(1500)
  expect(await secondsOn(shared!)).toBe(kept)
  await press('Resume')
  await vi.waitFor(async () => expect(await secondsOn(shared!)).toBeLessThan(kept!), 20_000)
})
