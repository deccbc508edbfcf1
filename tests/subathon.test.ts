/*
 * Compares what viewers read on the timer with what support and the creator did to it, across
 * pauses, restarts, an outage and a kill. Both tests share one app and one browser, and both read
 * the timer from the shared alerts source, where the setup puts it. The first works through the
 * app's window; the second sends commands over `qivBridge` and starts with a reset, so the time
 * left by the first doesn't matter.
 */
import { once } from 'node:events'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { SubathonControl, SubathonSnapshot } from '../app/src/support/subathon/bridge.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'

let app: RunningApp
let browser: Browser

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  await app.openPage('subathon-output')
  // `press` is a constant declared further down; that works because the hook runs only after the
  // whole module has been evaluated.
  await press('Put it on stream')
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()

async function openSource(path: string): Promise<Page> {
  const page = await browser.newPage()
  // Must come before `goto`: an init script runs ahead of the page's own scripts, but only in
  // navigations that follow its registration.
  await page.addInitScript(forgetNewerWays)
  await page.goto(app.overlayOrigin + path)
  return page
}

/** The seconds that viewers read; nothing while the timer isn't on stream. */
async function secondsOn(page: Page): Promise<number | undefined> {
  const time = page.locator('.subathonTime')
  // Undefined means that no timer is visible, which differs from a timer that shows zero. For
  // example, "1:02:03" gives 3600 + 120 + 3 = 3723.
  if (!(await time.isVisible())) return undefined
  const [hours = 0, minutes = 0, seconds = 0] = (await time.innerText()).split(':').map(Number)
  return hours * 3600 + minutes * 60 + seconds
}

test('support makes the timer longer on stream, and a restart keeps its time until the creator goes on', async () => {
  await app.openPage('subathon-settings')
  await app.window.getByRole('switch', { name: 'Subscriptions' }).first().check()
  const seconds = app.window.getByLabel('Subscriptions: seconds').first()
  // Typed with a decimal comma on purpose; the field has to give it back as 600.5 after saving.
  await seconds.fill('600,5')
  await press('Save timer settings')
  await app.window.getByText('Timer settings saved.').waitFor()
  expect(await seconds.inputValue()).toBe('600.5')
  const [shared, separate] = await Promise.all(
    ['/browser/alerts-giveaways/live?format=landscape', '/browser/subathon'].map(openSource),
  )
  expect(await secondsOn(shared!)).toBeUndefined()

  await app.openPage('subathon')
  await press('Start')
  await vi.waitFor(async () => expect(await secondsOn(shared!)).toBeGreaterThan(3500), 60_000)
  await app.hand({ do: 'event', platform: 'twitch', kind: 'sub', name: 'Ada' })
  // The subscription is worth 600.5 seconds, so a timer that was just above 3500 has to pass 4100.
  await vi.waitFor(async () => expect(await secondsOn(shared!)).toBeGreaterThan(4100), 60_000)
  expect(await secondsOn(separate!)).toBeUndefined()

  await app.restart()
  await app.openPage('subathon')
  await vi.waitFor(async () => expect(await shared!.locator('.subathonMode').innerText()).toBe('Paused'), 60_000)
  const kept = await secondsOn(shared!)
  expect(kept).toBeGreaterThan(4000)
  // Longer than one step of the seconds, so a timer that still ran would show another number
  // afterwards.
  await app.window.waitForTimeout(1500)
  expect(await secondsOn(shared!)).toBe(kept)
  await press('Resume')
  await vi.waitFor(async () => expect(await secondsOn(shared!)).toBeLessThan(kept!), 60_000)
})

/** From now on, `moves` holds by how many seconds the end of the running timer has moved before the viewers' eyes. */
function watchTimer(): void {
  const moves: number[] = []
  // The global name and the local one are the same array, so the test can read later additions by
  // evaluating `moves`.
  Object.assign(globalThis, { moves })
  let last = ''
  let end: number | undefined
  function look(): void {
    const panel = document.querySelector<HTMLElement>('.subathon')
    const [time = '', mode] = ['Time', 'Mode'].map(
      (name) => panel?.querySelector(`.subathon${name}`)?.textContent ?? '',
    )
    // Hidden or not live, the timer has no fixed end. Forgetting it makes the first reading after
    // a pause count as no move.
    if (!panel?.offsetWidth || mode !== 'Live timer') end = undefined
    else if (time !== last) {
      const [hours = 0, minutes = 0, seconds = 0] = time.split(':').map(Number)
      // While the timer simply runs, this sum stays the same: a second later the clock has one
      // more and the display one less. Only added or taken time changes it.
      const next = Date.now() / 1000 + hours * 3600 + minutes * 60 + seconds
      const move = next - (end ?? next)
      // Up to two seconds are put down to the display's whole seconds. The rest is rounded to
      // tens, so a measured 29.3 is noted as 30.
      if (Math.abs(move) > 2) moves.push(Math.round(move / 10) * 10)
      end = next
    }
    last = time
    // Looks at each frame, so even a jump that is soon taken back gets noted, which polling from
    // the test could miss.
    requestAnimationFrame(look)
  }
  look()
}

test('through an outage and a crash, viewers see all time that was paid for, and it never goes back by itself', {
  timeout: 180_000,
}, async () => {
  const control = (fields: Partial<SubathonControl>) =>
    app.window.evaluate<SubathonSnapshot>(
      `qivBridge.status().then(({ creatorId }) => qivBridge.subathonControl({ creatorId, ...${JSON.stringify(fields)} }))`,
    )
  // Sends the output setting that these tests want anyway and takes the state from the reply.
  const read = async () => (await control({ action: 'output', output: { source: 'shared', visible: true } })).state
  const sub = (name: string) => app.hand({ do: 'event', platform: 'twitch', kind: 'sub', name })
  // `times` is how many answers are spoiled: 1000 covers the wait below, and 0 ends the outage.
  const outage = (times: number) => app.hand({ do: 'fault', path: 'support-events', kind: 'answer', times })
  const rules = [{ platform: 'twitch', kind: 'subscription', per: 1, enabled: true, seconds: 30 }] as const

  await control({ action: 'reset' })
  await control({ action: 'settings', settings: { initialMinutes: 2, rules: [...rules] } })
  await control({ action: 'start' })
  const page = await openSource('/browser/alerts-giveaways/live?format=landscape')
  await page.evaluate(watchTimer)
  const moves = () => page.evaluate<number[]>('moves')
  await vi.waitFor(async () => expect(await secondsOn(page)).toBeGreaterThan(0), 60_000)

  await sub('Ada')
  await vi.waitFor(async () => expect(await moves()).toEqual([30]), 60_000)
  await outage(1000)
  for (const name of ['Ben', 'Cleo']) await sub(name)
  await page.waitForTimeout(4000)
  expect(await moves()).toEqual([30])
  await outage(0)
  // The two subscriptions from the outage arrive as one jump of 2 × 30 seconds, and neither is
  // lost or counted twice.
  await vi.waitFor(async () => expect(await moves()).toEqual([30, 60]), 60_000)

  const before = (await secondsOn(page))!
  // Listens before the kill, so the exit can't be missed.
  const gone = once(app.process, 'exit')
  app.process.kill('SIGKILL')
  await gone
  await app.restart()
  await vi.waitFor(async () => expect(await page.locator('.subathonMode').innerText()).toBe('Paused'), 60_000)
  const kept = (await secondsOn(page))!
  // The timer may run on between the reading and the kill, hence one second of tolerance.
  expect(kept).toBeGreaterThanOrEqual(before - 1)
  await control({ action: 'resume' })
  await vi.waitFor(async () => expect(await secondsOn(page)).toBeLessThan(kept), 60_000)

  // With 163 seconds kept, 160 − 20 = 140 are taken, leaving some twenty that soon run out. A
  // multiple of ten passes the rounding in `watchTimer` unchanged, so the move can be compared
  // exactly.
  const taken = Math.floor(kept / 10) * 10 - 20
  await control({ action: 'adjust', minutes: -taken / 60 })
  await vi.waitFor(async () => expect(await secondsOn(page)).toBeUndefined(), 60_000)
  expect(await moves()).toEqual([30, 60, -taken])
  await vi.waitFor(async () => expect(await read()).toMatchObject({ mode: 'stopped', remainingMs: 0 }), 60_000)
})
