/*
 * Checks what the app's main window may open or turn into: its own tool windows, web addresses
 * that go to the system instead, and the narrow column of the compact mode.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
})
afterAll(() => app.close())

test('the window opens its tools, which have no bridge, and nothing else', async () => {
  // A refused window is null, and `tool &&` passes that on. False therefore means that the tool
  // did open but has no bridge in it.
  const opened = await app.window.evaluate(() =>
    [
      window.open('about:blank', 'qiv-tool-poll'),
      window.open('about:blank', 'other'),
      window.open('https://orvale.example/help'),
    ].map((tool) => tool && 'qivBridge' in tool),
  )
  expect(opened).toEqual([false, null, null])
  // Neither address may replace the page. The web address is handed to the system, while the file
  // address must not turn up in that list at all.
  await app.window.evaluate(() => location.assign('file:///etc/hostname'))
  await app.window.evaluate(() => location.assign('https://orvale.example/news'))
  const handed = async () => (await app.shell.handed()).map(({ target }) => target)
  await expect.poll(handed).toEqual(['https://orvale.example/help', 'https://orvale.example/news'])
  expect(app.window.url()).toContain('/index.html')
})

test('the window turns into a column and back', async () => {
  const size = async () => (await app.shell.windows())[0]!.bounds
  const full = await size()
  await app.window.evaluate('qivBridge.compactMode(true)')
  expect(await size()).toMatchObject({ y: 0, width: 520 })
  await app.window.evaluate('qivBridge.compactMode(false)')
  // Compared with the bounds from before, so position and size both have to come back.
  expect(await size()).toEqual(full)
})
