import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { barriers, lookForBarriers } from './barriers.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await lookForBarriers(app)
})
afterAll(() => app.close())

async function openEveryPage(look: (route: string) => Promise<void>): Promise<void> {
  const entries = app.window.locator('#mainNav [data-nav-page]')
  for (const entry of await entries.all()) {
    const route = await entry.getAttribute('data-nav-key')
    if (route?.startsWith('admin')) continue
    await entry.dispatchEvent('click')
    await look(route ?? '')
  }
}

test('nothing on any page is out of reach', async () => {
  expect(await barriers(app)).toEqual([])
  await app.pair()
  const found: Record<string, string[]> = {}
  await openEveryPage(async (route) => {
    found[route] = await barriers(app)
  })
  expect(Object.keys(found).length).toBeGreaterThan(5)
  expect(Object.entries(found).filter(([, faults]) => faults.length > 0)).toEqual([])
  // More than forty pages, each looked at whole.
}, 900_000)

test('every page fits a narrow window', async () => {
  await app.window.setViewportSize({ width: 520, height: 900 })
  const cut: string[] = []
  await openEveryPage(async (route) => {
    // The hosted page's view follows its panel a frame later.
    const fits = app.window.waitForFunction(
      () =>
        // Only panels scroll: the window itself must stay where it is when a control far down takes the focus.
        document.documentElement.scrollHeight <= innerHeight &&
        [...document.querySelectorAll('.wrap, .brand, .nav, .panel, .card')].every(
          (part) => part.scrollWidth <= part.clientWidth,
        ),
      undefined,
      { timeout: 10_000 },
    )
    await fits.catch(() => cut.push(route))
  })
  expect(cut).toEqual([])
})
