/*
 * Drives the Live screen of one running app the way a creator would: timer, queue, poll, scene
 * search, raids and chat. The app is started, paired and set to read Twitch chats once, and the
 * tests share it and its window in order, so a page, size or mode that one of them leaves is where
 * the next begins. What comes from outside is handed in through `app.hand` or a fake OBS server.
 * Results are mostly awaited as text or buttons on the page, since they may appear some time after
 * the press.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openFakeObs } from '../app/src/evening/streaming-software/main/fake-obs.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  await app.readChats('twitch')
})
afterAll(() => app.close())

/**
 * The same name can stand on several pages or panels at once, so hidden ones are dropped and the
 * first that is left is taken; two matches would make a press fail. A locator is resolved anew at
 * each use, so it also holds after a reload.
 */
const button = (name: string) => app.window.getByRole('button', { name, exact: true }).filter({ visible: true }).first()
/**
 * A tool's own window is told from the others by its blank address. It is looked up at every call
 * and is undefined while none is open, so the tests can poll both for its coming and for its
 * going.
 */
const toolWindow = (): Page | undefined =>
  app.browser
    .contexts()
    .flatMap((context) => context.pages())
    .find((page) => page.url() === 'about:blank')

test('an evening is run from the Live screen, from a window beside the game, and from a tool’s own window', async () => {
  const { window } = app
  await app.openPage('live')
  const timer = window.locator('[data-tool="subathon"]')
  // `press` focuses the button and sends it the key, so this part of the evening is run without a
  // mouse.
  await timer.getByRole('button', { name: 'Start' }).press('Enter')
  await timer.getByText('Running').waitFor()
  // This is said before Live Mode is entered; the compact chat is asked for it further down.
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'hello from the couch' })

  await button('Live Mode').press('Enter')
  await button('Tools').press('Enter')
  await timer.getByRole('button', { name: 'Pause' }).press('Enter')
  // The button is named for what it would do next, so "Resume" means that the timer has really
  // paused. Waiting for it keeps Escape from closing the tools before that.
  await timer.getByRole('button', { name: 'Resume' }).waitFor()
  await window.keyboard.press('Escape')
  await button('Tools').press('Enter')
  await timer.getByRole('button', { name: 'Resume' }).press('Enter')
  // The tools make room for what has to be told of it now.
  await button('Use the usual times').click()
  await timer.getByRole('button', { name: 'Pause' }).press('Enter')
  await timer.getByRole('button', { name: 'Resume' }).waitFor()
  await window.keyboard.press('Escape')
  await window.locator('#compactChat').getByText('hello from the couch').waitFor()

  // Whatever happened to the page, the full app is back with everything in its place.
  await window.reload()
  // A finished page load doesn't mean that the app's own scripts are done. The renderer sets this
  // flag itself, and data attributes hold strings, hence the comparison with 'true'.
  await window.waitForFunction(() => document.documentElement.dataset.qivRendererReady === 'true')
  await app.openPage('live')
  // The timer was paused before the reload, so "Resume" shows that its state outlived the page.
  await timer.getByRole('button', { name: 'Resume' }).waitFor()

  await timer.getByRole('button', { name: 'Open Subathon in its own window' }).click()
  // The click can return before the window exists. The `!` on the calls below relies on this wait.
  await expect.poll(() => toolWindow() !== undefined).toBe(true)
  await toolWindow()!.getByRole('button', { name: 'Resume' }).click()
  // Resumed in the tool's window but read in the main one: both have to show the same timer.
  await timer.getByText('Running').waitFor()
  await toolWindow()!.getByRole('button', { name: 'Reset' }).click()
  await toolWindow()!.getByText('Reset the timer?').waitFor()
  // The window is closed with its question unanswered, and the card is then expected back on its
  // page.
  await toolWindow()!.close()
  await app.openPage('subathon')
  await window.locator('#subathonPanel #subathonCard').waitFor()
  // A question that was left open there can be answered here when it is asked again.
  await button('Reset').click()
  await button('Cancel').click()
  await window.getByText('Reset the timer?').waitFor({ state: 'hidden' })

  // Its page says where the tool is, and has it back.
  await app.openPage('live')
  await timer.getByRole('button', { name: 'Open Subathon in its own window' }).click()
  await expect.poll(() => toolWindow() !== undefined).toBe(true)
  await app.openPage('subathon')
  await button('Show it here').click()
  await window.locator('#subathonPanel #subathonCard').waitFor()
  // The function itself is handed over, so each poll looks for the window again until there is
  // none.
  await expect.poll(toolWindow).toBeUndefined()
})

test('a queue that is opened beside the game gets its place on stream there, and the chats stay', async () => {
  const { window } = app
  await app.openPage('live')
  await button('Live Mode').click()
  await button('Tools').click()
  await window.getByRole('tab', { name: 'Viewer queue' }).click()
  const tile = window.locator('[data-tool="queue"]')
  await tile.getByRole('button', { name: 'Open queue' }).click()
  await tile.getByRole('button', { name: 'Put it on stream' }).click()
  await tile.getByText('Placed on “Live”.').waitFor()
  await tile.getByRole('button', { name: 'Put it on stream' }).waitFor({ state: 'hidden' })
  // `isVisible` looks once and doesn't wait. The texts awaited above make sure that the placing is
  // over by now.
  expect(await window.locator('#compactLivePanel').isVisible()).toBe(true)
  await window.keyboard.press('Escape')
  // Leaves Live Mode again, as the next test goes on in the same window.
  await button('Full app ↗').click()
})

test('a vote gets its place on stream from its tile, and the chats stay in sight', async () => {
  const { window } = app
  await app.openPage('shared-poll')
  await window.fill('#pollQuestion', 'Which map next?')
  await window.fill('#pollOptions', 'Harbor\nDesert')
  await button('Start poll').click()
  await app.openPage('live')
  const tile = window.locator('[data-tool="poll"]')
  await tile.getByRole('button', { name: 'Put it on stream' }).click()
  await tile.getByText('Placed on “Live”.').waitFor()
  expect(await window.locator('#chatFeed').isVisible()).toBe(true)
})

test('the next scene is found by its name, and the clip also in the window beside a game', async () => {
  const { window } = app
  // Held outside the fake server's answers, so that both a request of the app and the test itself
  // can change the current scene.
  let scene = 'Match'
  const obs = await openFakeObs({
    answer(request, { sceneName }) {
      // Only this request changes anything. Whatever is asked, the answer has the same form: the
      // current scene and the list of both.
      if (request === 'SetCurrentProgramScene') scene = String(sceneName)
      const scenes = ['Match', 'Lobby'].map((name, sceneIndex) => ({ sceneName: name, sceneIndex }))
      return { currentProgramSceneName: scene, scenes }
    },
  })
  const find = async (words: string) => {
    await window.keyboard.press('Control+K')
    await window.keyboard.type(words)
    // Enter is pressed only once the results are announced, so that it has something to act on.
    await window.getByText('Matching controls and tools').waitFor()
    await window.keyboard.press('Enter')
  }
  // Given as text, the call is evaluated in the page, where `qivBridge` exists; the fake server's
  // port is written into it beforehand.
  await window.evaluate(`qivBridge.saveObsSettings({ port: ${obs.port} })`)
  await app.openPage('command')
  await app.openPage('live')
  await window.locator('#obsScenes', { hasText: 'Match · LIVE SCENE' }).waitFor()
  // Its creator has switched by a key of their own since.
  scene = 'Lobby'
  await find('match')
  // `and` asks for one element that is both the switch button and the focused one. Finding a scene
  // thus leads to its button and does not yet switch.
  await window.getByRole('button', { name: 'Switch to Match' }).and(window.locator(':focus')).waitFor()

  await button('Live Mode').press('Enter')
  await find('clip')
  await window.locator('#saveClipButton:focus').waitFor()
  await button('Full app ↗').press('Enter')
  await obs.close()
})

test('a raid is sent from the Live screen and taken back, also after the page was loaded anew', async () => {
  const { window } = app
  for (const platform of ['twitch', 'kick']) await app.hand({ do: 'platform', platform, linked: true, live: true })
  await app.openPage('command')
  await app.openPage('live')
  const tile = window.locator('[data-tool="raid"]')
  await tile.getByLabel('Twitch channel to raid').fill('@NovaPlays')
  await tile.getByRole('button', { name: 'Raid on Twitch' }).click()
  await tile.getByRole('button', { name: 'Cancel the Twitch raid' }).click()
  await tile.getByText('Raid cancelled.').waitFor()

  await tile.getByLabel('Kick channel to raid').fill('somepal')
  await tile.getByRole('button', { name: 'Record Kick raid' }).click()
  await tile.getByText('pick somepal.').waitFor()
  // The Kick raid has to be read back from where it was saved, since the page's own memory is
  // gone.
  await window.reload()
  await window.waitForFunction(() => document.documentElement.dataset.qivRendererReady === 'true')
  await app.openPage('live')
  await tile.getByText('Saved: Kick → somepal').waitFor()
  // Only the beginning of the name is given, as more may follow it.
  await tile.getByRole('button', { name: /^Undo Kick raid/ }).click()
  await tile.getByText('No Kick raid saved yet.').waitFor()
})

test('what came of a message stays clear of what stands beneath the chat, also in a low window', async () => {
  const { window } = app
  await window.setViewportSize({ width: 760, height: 600 })
  await app.openPage('live')
  const card = window.locator('#liveChatCard')
  const line = card.getByRole('textbox')
  await line.fill('Welcome in')
  await line.press('Enter')
  await card.getByText('Twitch: Sent').waitFor()
  // The same words are typed again but not sent. The notice about them adds to what stands beneath
  // the chat, which is the case to be measured.
  await line.fill('Welcome in')
  await card.getByText('It is held for two minutes').waitFor()
  const bottom = async (text: string) => {
    const { y, height } = (await card.getByText(text).boundingBox())!
    return y + height
  }
  const next = (await window.getByText('Read sender names').filter({ visible: true }).boundingBox())!
  // Both are measured from the top of the viewport. A line at y 500 with a height of 20 ends at
  // 520, so the next element has to begin below 520.
  expect(await bottom('Twitch: Sent')).toBeLessThan(next.y)
})

test('a viewer’s question can be read in a column of any width', async () => {
  const { window } = app
  await app.openPage('live')
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'How did your guest get into radio?' })
  const item = window.locator('.questionItem')
  for (const width of [320, 380, 560]) {
    // The width is set on the row itself, so the window can keep its size.
    await item.evaluate((row: HTMLElement, px) => row.style.setProperty('width', `${px}px`), width)
    const { width: room } = (await item.locator('.questionText').boundingBox())!
    // In the narrowest column of 320 pixels, everything beside the text has to make do with less
    // than 120.
    expect(room).toBeGreaterThan(200)
  }
})
