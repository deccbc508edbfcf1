/*
 * Follows a creator's TikTok connection from the first sign-in to quitting the app, through
 * reloads, a gift streak, a sign-out and a crash. `app.hand` plays the platform's side, the app's
 * window shows the result, and the TikTok window is reached through a second browser connection.
 * All tests share that one app and depend on their order: later ones count chat lines written
 * earlier and start from the sign-in and live state that was left behind.
 */
import { once } from 'node:events'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { BridgeStatus } from '../app/src/base/core/status.ts'
import type { OverlayEventFeed } from '../app/src/support/alerts/overlay-alert.ts'
import { untilWorks } from '../packages/chromium-shell/src/until-works.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
/**
 * Stays undefined until `tiktokWindow` first connects, so the cleanup has to allow for its
 * absence.
 */
let browser: Browser | undefined

beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  await app.hand({ do: 'live', on: true, viewers: 12 })
})
afterAll(async () => {
  await browser?.close()
  await app.close()
})

const write = (name: string, text: string) => app.hand({ do: 'chat', platform: 'tiktok', name, text })
const row = (text: string) => app.window.locator('.chatMessage', { hasText: text })
const state = async () => (await app.window.evaluate<BridgeStatus>('qivBridge.status()')).directTikTok.state
/**
 * A comparison that fails becomes undefined, so each attempt yields either true or nothing.
 */
const reaches = (wanted: string) =>
  untilWorks(`TikTok to be "${wanted}"`, async () => (await state()) === wanted || undefined)

/** The window on TikTok's site, which has a browser of its own. */
async function tiktokWindow(): Promise<Page> {
  const partitions = join(app.data, 'app', 'QIV Tavrin Bridge', 'browser-session', 'Partitions')
  const own = (await readdir(partitions)).find((name) => name.startsWith('qiv-tiktok'))
  // Chromium writes its debugging port on the first line of this file and a path on the second;
  // only the number is needed.
  const [number] = (await readFile(join(partitions, own!, 'DevToolsActivePort'), 'utf8')).split('\n')
  // Connects on the first call and keeps the connection for the later ones.
  browser ??= await chromium.connectOverCDP(`http://127.0.0.1:${number}`)
  return browser.contexts().flatMap((context) => context.pages())[0]!
}

/**
 * Expects the TikTok window to be on its way to the login page. `then` is the state that must
 * follow: "observing" while the creator is live, "waiting-for-live" when not.
 */
async function signIn(then = 'observing'): Promise<void> {
  const page = await tiktokWindow()
  await page.waitForURL('**/login')
  await page.getByRole('button', { name: 'Log in' }).click()
  await reaches(then)
}

test('a creator types their name, signs in once, and reads TikTok beside the others', async () => {
  const { window } = app
  await app.openPage('connections')
  await window.locator('#platformsCard').getByRole('button', { name: 'Connect TikTok' }).click()
  await window.getByLabel('Your TikTok username').fill('@robin')
  await window.getByRole('button', { name: 'Save and connect' }).click()
  await window.getByText('TikTok is asking you to sign in.').waitFor()
  await signIn()
  await write('Ada', 'hello from TikTok')
  await window.getByText('Reading your TikTok LIVE ✓').waitFor()
  // The service only knows from here that the creator is live there.
  const status = await window.evaluate<BridgeStatus>('qivBridge.refreshHealth()')
  expect(status.livePlatforms).toEqual(['tiktok'])
  await window.getByRole('button', { name: 'Close setup' }).click()
  await app.openPage('community')
  await row('hello from TikTok').waitFor()
})

test('each line comes once, however badly the page behaves', async () => {
  // The full stop after the number keeps the lines apart: "line no. 1." isn't part of "line no.
  // 10.", while "line no." matches all ten.
  for (let number = 1; number <= 10; number += 1) await write('Ben', `line no. ${number}.`)
  await row('line no. 10.').waitFor()
  await app.hand({ do: 'live', reload: true })
  // Written right after the reload was ordered, so the line has to be picked up although the page
  // may not be ready yet.
  await write('Ben', 'written during a reload')
  await row('written during a reload').waitFor()
  await app.hand({ do: 'live', hideChat: true })
  await write('Ben', 'written while chat was gone')
  await app.hand({ do: 'live', hideChat: false })
  await row('written while chat was gone').waitFor()
  // Asked after a reload and a vanished chat, each of which could make the app read old lines
  // again. A repeated line would raise the ten, and the one below.
  expect(await row('line no.').count()).toBe(10)
  expect(await row('hello from TikTok').count()).toBe(1)
})

test('a gift whose streak is cut by a reload plays once, and counts with all that was sent', async () => {
  const sent = { do: 'event', platform: 'tiktok', kind: 'gift', name: 'Dora', gift: 'Rose', count: 7 }
  await app.hand({ ...sent, held: true })
  const status = () => app.window.evaluate<BridgeStatus>('qivBridge.status()')
  // Hides the `reaches` of the whole file within this test: it watches the capture of the gift,
  // not the state of the connection.
  const reaches = (capture: string) =>
    untilWorks(`A gift to be "${capture}"`, async () => {
      return (await status()).directTikTok.giftReceiptCaptureState === capture || undefined
    })
  await reaches('pending-streak')
  // The reload and the end of the streak come in one order, so the app has to settle a gift that
  // it had only seen as pending.
  await app.hand({ do: 'live', reload: true, endStreaks: true })
  await reaches('captured')
  const answer = await fetch(`${app.overlayOrigin}/events?after=0&testAfter=0&directAfter=0`)
  const { events } = (await answer.json()) as OverlayEventFeed
  // The feed is read from its beginning, so a gift recorded twice would make a second entry here.
  expect(events.map(({ eventType, giftName }) => [eventType, giftName])).toEqual([['Gift', 'Rose']])
})

test('an answer goes out once, as the account that is signed in', async () => {
  const { window } = app
  await window.getByLabel('Include TikTok').check()
  await window.getByText('TikTok account: @creator').waitFor()
  await window.getByLabel('Message to your chats').fill('Thanks for watching!')
  await window.getByRole('button', { name: 'Send to all' }).click()
  await window.getByText('TikTok: Sent').waitFor()
  await row('Thanks for watching!').first().waitFor()
  // The text may stand in more than one row, hence `first` above. Among the TikTok rows there must
  // be exactly one, so the sent answer isn't shown again when it is read back from the chat.
  expect(await row('Thanks for watching!').and(window.locator('[data-platform="tiktok"]')).count()).toBe(1)
})

test('signed out in the middle, it asks for the sign-in and goes on where it was', async () => {
  await app.hand({ do: 'live', signOut: true })
  await reaches('sign-in')
  // The app only reports that a sign-in is needed; this opens the page on which `signIn` waits for
  // the login address.
  await app.window.evaluate(`qivBridge.directTikTokNavigate('sign-in')`)
  await signIn()
  await write('Cleo', 'back again')
  await row('back again').waitFor()
  // The next test relies on this: it signs in while nobody is live and therefore expects
  // "waiting-for-live".
  await app.hand({ do: 'live', on: false })
  await reaches('waiting-for-live')
})

test('a forgotten sign-in is gone from this computer', async () => {
  expect(await app.window.evaluate(`qivBridge.directTikTokNavigate('forget-sign-in')`)).toBe(true)
  await app.window.evaluate('qivBridge.connectTikTok()')
  // With the sign-in still stored, connecting again would not have to ask for it.
  await reaches('sign-in')
  await app.window.evaluate(`qivBridge.directTikTokNavigate('sign-in')`)
  await signIn('waiting-for-live')
})

test('the page on TikTok’s site reaches nothing of the app but its own few messages', async () => {
  // The names are searched without regard to case. If the page's object were missing, the empty
  // fallback would show up as a failed comparison instead of an exception.
  const page = await tiktokWindow()
  const found = await page.evaluate(`({
    names: Object.keys(window).filter((name) => /qiv|electron|require/i.test(name)),
    said: Object.keys(window.qivTikTokPage ?? {}),
  })`)
  expect(found).toEqual({ names: ['qivTikTokPage'], said: ['begin', 'report', 'answer', 'onQuestion'] })
})

test('a page that its site refuses, or that crashes, comes back by itself, and the app ends although it is open', async () => {
  const openRoom = () => app.window.evaluate(`qivBridge.directTikTokNavigate('room')`)
  // The tests before left the creator offline, and "observing" needs a live.
  await app.hand({ do: 'live', on: true })
  await openRoom()
  await reaches('observing')
  // Looked up once, while the room is open: its address tells `refuse` which path to spoil, and
  // its id tells the shell which window to crash.
  const page = (await app.shell.windows()).find(({ address }) => address.endsWith('/live'))
  async function refuse() {
    await app.hand({ do: 'fault', path: new URL(page!.address).pathname, kind: 'answer' })
    await openRoom()
  }
  // Collects each state as it is reported, so a short "page-unavailable" is still found after it
  // has passed.
  await app.window.evaluate(
    `{ window.states = []; qivBridge.onStatus(({ directTikTok }) => states.push(directTikTok.state)) }`,
  )
  // The list is emptied before each failure; otherwise the "page-unavailable" of the refusal would
  // also satisfy the check for the crash.
  for (const fail of [refuse, () => app.shell.crash(page!.id)]) {
    // It is so for three seconds, and a busy machine may look away.
    await app.window.evaluate('states.length = 0')
    await fail()
    await expect.poll(() => app.window.evaluate('states')).toContain('page-unavailable')
    await reaches('observing')
  }
  await write('Emil', 'after the crash')
  await row('after the crash').waitFor()
  // Set up before the quit, so a quick exit isn't missed.
  const ended = once(app.process, 'exit')
  await app.shell.quit()
  // Code 0 and no signal: the app ended by itself and wasn't killed.
  expect(await ended).toEqual([0, null])
})
