/*
 * Checks alerts at both ends: a follow with a sound is played by a real browser source and its
 * trail read back in the window, and then each kind of event from the list of choices is matched
 * with the rule that should handle it. The rules are told apart by giving each a different
 * duration. The second test builds on the first, which leaves the follow alert as the one with a
 * sound.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { OverlayAlert, OverlayEventFeed } from '../app/src/support/alerts/overlay-alert.ts'
import { eventChoices } from '../packages/control-center/src/stream/stream-events.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { soundFile } from './media-files.ts'

/** How long each kind of event stays on screen here, which tells whose rule an alert was played by. */
const seconds = { follow: 3, subscription: 4, 'gifted-sub': 5, gift: 7, membership: 8, raid: 9, purchase: 10 }

/**
 * Maps the kind of an event to the rule that plays it. Kinds that are not listed, such as bits,
 * fall back to “gift” where the expectation is built, so they should last 7 seconds, while a resub
 * shares the 4 seconds of “subscription”.
 */
const ruleOf: Record<string, keyof typeof seconds> = {
  follow: 'follow',
  sub: 'subscription',
  resub: 'subscription',
  giftsub: 'gifted-sub',
  member: 'membership',
  giftmember: 'membership',
  raid: 'raid',
  purchase: 'purchase',
}

let app: RunningApp
let browser: Browser
let folder: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-alerts-'))
  app = await startRunningApp()
  // Browsers hold back sound until somebody has clicked on the page. Nobody clicks in this source,
  // and the first test waits for its sound to be played to the end.
  browser = await openBrowser('--autoplay-policy=no-user-gesture-required')
  await app.pair()
  await app.openPage('alert-studio')
})
afterAll(async () => {
  await browser.close()
  await app.close()
  await rm(folder, { recursive: true })
})

async function read(cursors: string): Promise<OverlayEventFeed> {
  const answer = await fetch(`${app.overlayOrigin}/events?${cursors}`)
  return (await answer.json()) as OverlayEventFeed
}

test('a follow shows on the browser source, and its trail is read back in the window', async () => {
  const cheer = join(folder, 'cheer.wav')
  await writeFile(cheer, soundFile())
  await app.window.getByRole('button', { name: 'Edit Follows' }).click()
  await app.shell.answer({ files: [cheer] })
  await app.window.getByRole('button', { name: 'Add a file: Sound' }).click()
  await app.window.getByText('cheer.wav added').waitFor()
  await app.window.getByRole('button', { name: 'Save', exact: true }).click()
  await app.window.getByText('Saved. Your alert').waitFor()
  const source = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
  await source.goto(String(await app.window.locator('.alertSource .sourceLink').first().getAttribute('href')))
  // The window says this once it has noticed the source. The follow is sent after that, so that
  // there is a page to show it.
  await app.window.getByRole('heading', { name: 'Your stream shows your alerts' }).waitFor()
  await app.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: 'Benedikta' })
  await source.getByText('Benedikta').first().waitFor()

  await app.openPage('advanced-overview')
  const trail = app.window.locator('.reliabilityTrail', { hasText: 'Sound playback completed.' })
  // Refresh is pressed at each attempt, because the entry appears only after the sound has ended.
  // The inner timeout of two seconds leaves room for many attempts within the minute.
  await vi.waitFor(
    async () => {
      await app.window.getByRole('button', { name: 'Refresh' }).click()
      expect(await trail.first().innerText({ timeout: 2000 })).toMatch(/^Delivered\s+Follow\s+Twitch/)
    },
    { timeout: 60_000, interval: 500 },
  )
})

test('every kind of event on every platform becomes the right alert', async () => {
  for (const [eventType, durationSeconds] of Object.entries(seconds)) {
    // Both strings become one expression that runs in the window: it finds the saved rule by its
    // id and saves it again with the new duration. Spreading the saved rule first keeps its other
    // fields, among them the sound that the first test gave to follows.
    const saved = `qivBridge.localAlertConfig().then(({ rules }) => rules.find(({ id }) => id === "general-${eventType}"))`
    const rule = JSON.stringify({ id: `general-${eventType}`, eventType, durationSeconds })
    await app.window.evaluate(`${saved}.then((saved) => qivBridge.saveAlertRule({ ...saved, ...${rule} }))`)
  }

  const { nextAfter } = await read('after=0&testAfter=0&directAfter=-1&initialize=1')
  const choices = eventChoices()
  // The name comes after the spread, so it replaces one that the example may bring along. The
  // titles can then all be expected to begin with “Ada”.
  for (const { example } of choices) await app.hand({ do: 'event', ...example, name: 'Ada' })
  const alerts = await vi.waitFor(async () => {
    const { events } = await read(`after=${nextAfter}`)
    expect(events).toHaveLength(choices.length)
    return events
  }, 60_000)
  const seen = (alert: OverlayAlert) => [alert.title?.split(' ')[0], alert.durationSeconds, alert.soundUrl !== '']
  // For a follow this gives ['Ada', 3, true], for a raid ['Ada', 9, false]. The order is that of
  // the choices, which is also the order in which they were handed in.
  const expected = choices.map(({ example: { kind } }) => ['Ada', seconds[ruleOf[kind] ?? 'gift'], kind === 'follow'])
  expect(alerts.map(seen)).toEqual(expected)
})
