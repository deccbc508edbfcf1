/*
 * Lets crowds of viewers write in chat and checks what they cause, both in the app's window and on
 * pages opened as stream sources. Two of those pages, one landscape and one portrait, stay open
 * for the whole run, because the widgets are put on stream for the formats present at that moment.
 * The tests build on one another: the second needs the queue that the first leaves open, and the
 * third has to start the chat readers again after the first one's restart.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { BridgeStatus } from '../app/src/base/core/status.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays } from './older-browser.ts'

let app: RunningApp
let browser: Browser
let stream: Page
/** Another source of the same project, in its other format. */
let tall: Page

/**
 * Exact, so that a button whose label merely contains these words is not pressed.
 */
const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()
const card = (id: string, words: string) =>
  app.window.locator(`#${id}`, { hasText: words }).waitFor({ timeout: 90_000 })
/** A report that opens begins a new crowd: whoever wrote before is gone. One from before a restart rests until then. */
const reportIsOpen = () =>
  expect
    .poll(
      () => app.window.evaluate('qivBridge.streamRecaps().then(({ active }) => active && !active.collectionPausedAt)'),
      {
        timeout: 90_000,
      },
    )
    .toBe(true)
/**
 * The words may stand in several places on the page, and any one of them will do.
 */
const onStream = (words: string) => stream.getByText(words).first().waitFor({ timeout: 90_000 })

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  await app.pair()
  await app.readChats('twitch', 'kick')
  stream = await browser.newPage()
  await stream.addInitScript(forgetNewerWays)
  await stream.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=landscape`)
  tall = await browser.newPage({ viewport: { width: 1080, height: 1920 } })
  await tall.goto(`${app.overlayOrigin}/browser/alerts-giveaways/live?format=portrait`)
  // What is put on stream joins the formats that are there.
  const sources = async () => ((await app.window.evaluate('qivBridge.status()')) as BridgeStatus).openOutputs.length
  await vi.waitFor(async () => expect(await sources()).toBe(2), 90_000)
  // The button has the same name on every page, so the page decides which widget it puts on
  // stream.
  for (const route of ['shared-poll', 'viewer-game-queue', 'widget-tavrins']) {
    await app.openPage(route)
    await press('Put it on stream')
  }
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

test('viewers vote, line up and play from chat, and the lineup outlives the end of the app', async () => {
  await app.openPage('shared-poll')
  await app.window.fill('#pollQuestion', 'Which map next?')
  // One answer per line, so Desert is number 2, the one that both spellings of the command vote
  // for.
  await app.window.fill('#pollOptions', 'Harbor\nDesert')
  await press('Start poll')
  await onStream('Which map next?')
  // Of five platforms' viewers, those of two are read.
  await app.hand({ do: 'crowd', lines: '!vote 2 | !vote2', count: 100 })
  // 100 viewers over five platforms make 20 for each, and two platforms are read: 40 votes.
  await card('pollStatus', '40 votes')
  await press('Close voting')
  await onStream('Desert wins')

  await app.openPage('viewer-game-queue')
  await press('Open queue')
  await card('gameQueueCard', 'Entries open')
  await app.hand({ do: 'crowd', lines: '!join', count: 100 })
  await card('gameQueueCard', '40 players waiting')
  // With 40 waiting and 35 named as more, five are left for the panel to show in another way.
  await onStream('35 more waiting')
  await app.restart()
  await app.openPage('viewer-game-queue')
  // The restart keeps the players but not the open state, so entries have to be opened again by
  // hand.
  await card('gameQueueCard', 'Not open · 40 players waiting')
  // The closed queue has to leave the stream first, so that what is seen later belongs to the
  // queue opened anew.
  await stream.locator('.queue.panel').waitFor({ state: 'hidden', timeout: 90_000 })
  await press('Open queue')
  await press('Call next party')
  await card('gameQueueCard', 'Called 1 player.')
  await onStream('Playing now')

  await app.hand({ do: 'arcade', seconds: 15 })
  await app.hand({ do: 'crowd', lines: '!drop', count: 40 })
  await onStream('40 joined')
  await onStream('Pegfall results')
})

test('on a tall picture a long vote leaves the players’ queue whole, and its answers can be read', async () => {
  await app.openPage('shared-poll')
  await app.window.fill('#pollQuestion', 'What should the loser have to do tonight?')
  await app.window.fill('#pollOptions', 'Sing\nDance\nEat two whole lemons\nWear a hat\nTell a joke')
  await press('Start poll')
  // The queue is still on stream from the test before, as nothing here opens it.
  const panels = ['poll', 'queue'].map((id) => tall.locator(`.${id}.panel`))
  for (const panel of panels) await panel.waitFor({ timeout: 90_000 })
  // Boxes overlap unless the vote ends above the queue or they stand side by side. A vote from 100
  // with a height of 300 ends at 400, so a queue that begins at 400 is clear of it. A vote
  // underneath the queue in the same columns counts as an overlap too.
  const overlap = async () => {
    const [vote, queue] = await Promise.all(panels.map((panel) => panel.boundingBox()))
    const isAbove = vote!.y + vote!.height <= queue!.y
    return !isAbove && vote!.x < queue!.x + queue!.width && queue!.x < vote!.x + vote!.width
  }
  // Polled, because the panels may still be moving into place when they first become visible.
  await expect.poll(overlap).toBe(false)
  const answer = tall.getByText('Eat two whole lemons')
  // What the content needs beyond its box is what is cut off, in width and in height.
  const cut = await answer.evaluate((label) => [
    label.scrollWidth - label.clientWidth,
    label.scrollHeight - label.clientHeight,
  ])
  // Of a line that is left out, a whole one is missing.
  expect(Math.max(...cut)).toBeLessThan(10)
})

test('everybody who chats walks about on stream, and looks the same after the end of the app', async () => {
  await app.readChats('twitch', 'kick')
  await reportIsOpen()
  const foreground = await browser.newPage()
  await foreground.addInitScript(forgetNewerWays)
  await foreground.goto(`${app.overlayOrigin}/browser/foreground/live?format=landscape`)
  // Members with a data-phase are left out, so only those without one are found or counted.
  const named = (name: string) => foreground.locator('.vt-member:not([data-phase])', { hasText: name })
  const write = (text: string) => app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text })
  await write('!tavrin wizard purple')
  await named('Ada').waitFor({ state: 'attached', timeout: 90_000 })
  const design = () => named('Ada').locator('.vt-body').getAttribute('data-character')
  expect(await design()).toBe('wizard')
  await app.hand({ do: 'crowd', lines: 'hello | what a game', count: 100 })
  // Forty of the crowd are read, and Ada is there too, yet the stage holds just 12.
  await expect.poll(() => foreground.locator('.vt-member:not([data-phase])').count()).toBe(12)
  await app.openPage('widget-tavrins')
  await app.window.getByText('12 viewers are on stage.').waitFor({ timeout: 90_000 })

  await app.restart()
  // The page stays open during the restart. Without this wait, the old figure could pass for the
  // one that is to come back.
  await named('Ada').waitFor({ state: 'detached', timeout: 90_000 })
  await app.readChats('twitch')
  await reportIsOpen()
  // Names no character, so the wizard below can only come from what was kept across the restart.
  await write('I am back')
  await named('Ada').waitFor({ state: 'attached', timeout: 90_000 })
  expect(await design()).toBe('wizard')
  await app.hand({ do: 'remove', platform: 'twitch', name: 'Ada' })
  await named('Ada').waitFor({ state: 'detached', timeout: 90_000 })
})
