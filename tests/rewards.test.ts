/*
 * Sets up alerts in the app's own window as a creator would, then hands the app redemptions,
 * purchases and bits and compares the overlay's event feed with what was set. One paired app, one
 * browser and one open overlay page serve all tests, so what a test saves is still there for the
 * next. Steps press buttons by name and wait for the app's confirmation before going on. Later
 * tests cover the master switch for alerts, connecting a shop, and importing and exporting reward
 * setups.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { OverlayEventFeed } from '../app/src/support/alerts/overlay-alert.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { soundFile } from './media-files.ts'

let app: RunningApp
let browser: Browser
/** What the streaming software shows while all of this is set. */
let source: Page
let folder: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-rewards-'))
  app = await startRunningApp()
  // Without this switch Chromium holds back sound on a page nobody has clicked, and nobody clicks
  // the overlay.
  browser = await openBrowser('--autoplay-policy=no-user-gesture-required')
  await app.pair()
  source = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
  await source.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=landscape`)
})
afterAll(async () => {
  await browser.close()
  await app.close()
  await rm(folder, { recursive: true })
})

/**
 * The exact match matters: "Save" would otherwise also match "Save alert" and "Save range".
 */
const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()
const said = (words: string) => app.window.getByText(words).waitFor()
/**
 * Limited to the editor, so the same word elsewhere in the window is not clicked.
 */
const pick = (word: string) => app.window.locator('.alertEditor').getByText(word, { exact: true }).click()

async function read(cursors: string): Promise<OverlayEventFeed> {
  const answer = await fetch(`${app.overlayOrigin}/events?${cursors}`)
  return (await answer.json()) as OverlayEventFeed
}

async function giveSound(name: string): Promise<void> {
  const path = join(folder, name)
  await writeFile(path, soundFile())
  // The answer to the file dialog has to lie ready before the button that asks for it is pressed.
  await app.shell.answer({ files: [path] })
  await press('Add a file: Sound')
  await said(`${name} added.`)
}

test('a reward, a purchase and bits of three sizes play exactly what was set', async () => {
  await app.openPage('channel-points')
  await press('Edit Hydrate alert')
  await app.window.getByRole('textbox', { name: 'What it says' }).fill('{viewer} spent {cost} on {reward}')
  await pick('Celebrate')
  await pick('Neon glow')
  // Looked up anew on each try, because the preview frame may not be there yet. While it is
  // missing, the access below throws and the wait tries again.
  const preview = () => app.window.frames().find((frame) => frame.url().includes('/alerts-giveaways/'))
  await vi.waitFor(
    () =>
      expect(preview()!.locator('[data-graphic="neon"] .deed').innerText({ timeout: 2000 })).resolves.toMatch(/300/),
    60_000,
  )
  await press('Save alert')
  await said('Saved. The next redemption of this reward uses this alert.')
  await press('Edit Posture check alert')
  await press('Choose your own sound or picture')
  await giveSound('bell.wav')
  await press('Save alert')
  await said('Sound: bell.wav · No picture · message not read aloud.')

  await app.openPage('shops')
  await press('Change the purchase alert')
  await giveSound('till.wav')
  await press('Save')
  await said('Saved. Your alert uses this from the next event.')

  await app.openPage('alert-studio')
  await press('Edit Bits')
  await giveSound('small.wav')
  await press('Save')
  await said('Saved. Your alert uses this from the next event.')
  // An empty upper end leaves the range open. Of the bits handed in later, 50 lies below both
  // ranges and keeps the sound of the alert itself, 500 falls into 100 to 999, and 5000 into the
  // open range from 1000.
  for (const [from, to, name] of [
    ['100', '999', 'till.wav'],
    ['1000', '', 'small.wav'],
  ] as const) {
    await press('Add a size range')
    const form = app.window.getByRole('group', { name: 'Size range' })
    await form.getByLabel('From').fill(from)
    await form.getByLabel('Up to').fill(to)
    await form.getByLabel('Sound').selectOption({ label: name })
    await press('Save range')
    await said('Size range saved.')
  }
  // Whatever was tried so far was for the creator alone.
  expect(await source.locator('#title').innerText()).toBe('')

  // Taken before anything is handed in, so the later read starts behind this point and returns
  // just the events of this test.
  const { nextAfter } = await read('after=0&testAfter=0&directAfter=-1&initialize=1')
  // The name holds markup and a character that reverses the writing direction. The expected title
  // keeps the markup as plain text and lacks the reversing character.
  const evil = '<img src=x onerror=alert(1)>\u202e'
  await app.hand({ do: 'redeem', platform: 'twitch', reward: 'Hydrate', name: evil })
  // The reward has the same name on another platform. The expected result has neither the sound
  // nor the style set above, so a setup must not spread by name alone.
  await app.hand({ do: 'redeem', platform: 'kick', reward: 'Hydrate', name: 'Ada' })
  await app.hand({ do: 'redeem', platform: 'twitch', reward: 'Posture check', name: 'Ada' })
  const purchase = { do: 'event', platform: 'shopify', kind: 'purchase', name: 'Ada', gift: 'a mug', order: '1001' }
  await app.hand(purchase)
  // The same order arrives twice, yet the expected list has one mug: a repeated order must not
  // play again.
  await app.hand(purchase)
  for (const count of [50, 500, 5000]) {
    await app.hand({ do: 'event', platform: 'twitch', kind: 'bits', name: 'Ada', count })
  }
  // The cheer of 5000 is handed in last, so its title at the end of the feed tells that the
  // earlier events have had their turn. An empty feed gives the text "undefined" and is read
  // again.
  const { events } = await vi.waitFor(async () => {
    const feed = await read(`after=${nextAfter}`)
    expect(String(feed.events.at(-1)?.title)).toContain('5000')
    return feed
  }, 60_000)
  const { assets } = await app.window.evaluate<{ assets: { id: string; name: string }[] }>(
    'qivBridge.localAlertConfig()',
  )
  // Turns a sound's address into the name of the added file. It gives undefined when no asset has
  // that address, and the comparison then shows the built-in sound instead.
  const soundOf = (address: string) => assets.find(({ id }) => address === `/asset/${id}`)?.name
  expect(
    events.map(({ title, soundUrl, builtInSound, graphicStyle }) => [
      title,
      soundOf(soundUrl) ?? builtInSound,
      graphicStyle,
    ]),
  ).toEqual([
    ['<img src=x onerror=alert(1)> spent 300 on Hydrate', 'celebrate', 'neon'],
    ['Ada redeemed Hydrate', undefined, undefined],
    ['Ada redeemed Posture check', 'bell.wav', undefined],
    ['Ada bought a mug', 'till.wav', undefined],
    ['Ada cheered 50 Bits!', 'small.wav', undefined],
    ['Ada cheered 500 Bits!', 'till.wav', undefined],
    ['Ada cheered 5000 Bits!', 'small.wav', undefined],
  ])
  // The markup has to be readable as text in the live overlay; had it been parsed as an element,
  // there would be no such text to find.
  await source.locator('[data-graphic="neon"] .name', { hasText: '<img src=x' }).waitFor()
})

test('while alerts are off, the rewards say that none shows on stream, and lead to the switch', async () => {
  await app.openPage('alert-studio')
  // The locator is resolved at each click, so it also works after the pages have changed in
  // between. The first click switches alerts off and asks for confirmation; the second switches
  // them on again for whatever follows.
  const power = app.window.locator('[data-feature="alerts"] .featureButton')
  await power.click()
  await press('Continue')
  await app.openPage('channel-points')
  await app.window.getByRole('heading', { name: 'Alerts are switched off' }).waitFor()
  await press('Show the switch')
  await power.click()
  await app.openPage('channel-points')
  await app.window.getByRole('heading', { name: 'have their own alerts' }).waitFor()
})

test('a shop is connected in two steps, and its secret stays out of sight', async () => {
  await app.openPage('shops')
  await app.window.getByLabel('Shop platform').selectOption('fourthwall')
  await app.window.getByLabel('Shop name').fill('Merch')
  await app.window.getByLabel('Fourthwall shop ID').fill('sh_1')
  await press('Prepare or activate webhook')
  await said('Address prepared · signing secret needed')
  await press('Activate webhook')
  const secret = app.window.getByLabel('Webhook signing secret')
  await secret.fill('whsec_hidden')
  // The same button serves both steps: without a secret it prepares the address, with one it
  // completes the setup.
  await press('Prepare or activate webhook')
  await said('Webhook configured · awaiting purchase verification')
  // After saving, the field must be empty, and the shop data that the page can fetch must not
  // contain the secret either.
  expect(await secret.inputValue()).toBe('')
  expect(await app.window.evaluate('qivBridge.shops().then(JSON.stringify)')).not.toContain('whsec_hidden')
})

test('a file of reward setups is looked through before one of them is opened, and opens paused', async () => {
  await app.openPage('channel-points')
  const file = app.window.locator('input[type="file"]')
  const setup = { provider: 'twitch', rewardId: 'theirs', action: 'speech', text: 'Hello there', enabled: true }
  const backup = (...mappings: object[]) => ({
    name: 'theirs.json',
    mimeType: 'application/json',
    buffer: Buffer.from(JSON.stringify({ schemaVersion: 1, kind: 'qiv-native-reward-mappings', mappings })),
  })
  // One bad setup refuses the whole file, the valid first one included. The message counts from
  // one, so the second entry is "Setup 2".
  await file.setInputFiles(backup(setup, { ...setup, rewardId: '../theirs' }))
  await said('Setup 2 is not valid. Nothing was imported; check the original backup.')
  await file.setInputFiles(backup(setup))
  await press('Use selected setup')
  await said('Imported setup opened as a paused draft.')
  await said('This ID is none of your rewards on this platform.')
  await press('Save setup')
  // The wait begins before the press, since a quick download could otherwise pass unnoticed.
  const download = app.window.waitForEvent('download')
  await press('Export all')
  const saved = JSON.parse(await readFile(await (await download).path(), 'utf8'))
  // The setup comes back unchanged except that it is switched off, although the file had it
  // enabled.
  expect(saved.mappings).toEqual([{ ...setup, enabled: false }])
})
