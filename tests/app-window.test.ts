import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { connectShell, type ShellClient } from '../packages/chromium-shell/src/control-client.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let shell: ShellClient
let folder: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-shell-'))
  const control = join(folder, 'control')
  app = await startRunningApp({ environment: { QIV_SHELL_CONTROL: control } })
  shell = await connectShell(control)
})
afterAll(async () => {
  shell.disconnect()
  await app.close()
  await rm(folder, { recursive: true })
})

test('the window opens its tools, which have no bridge, and nothing else', async () => {
  const opened = await app.window.evaluate(() =>
    [
      window.open('about:blank', 'qiv-tool-poll'),
      window.open('about:blank', 'other'),
      window.open('https://orvale.example/help'),
    ].map((tool) => tool && 'qivBridge' in tool),
  )
  expect(opened).toEqual([false, null, null])
  await app.window.evaluate(() => location.assign('file:///etc/hostname'))
  await app.window.evaluate(() => location.assign('https://orvale.example/news'))
  await vi.waitFor(async () =>
    expect((await shell.handed()).map(({ target }) => target)).toEqual([
      'https://orvale.example/help',
      'https://orvale.example/news',
    ]),
  )
  expect(app.window.url()).toContain('/index.html')
})

test('the window turns into a column and back', async () => {
  const size = async () => (await shell.windows())[0]!.bounds
  const full = await size()
  await app.window.evaluate('qivBridge.compactMode(true)')
  expect(await size()).toMatchObject({ y: 0, width: 520 })
  await app.window.evaluate('qivBridge.compactMode(false)')
  expect(await size()).toEqual(full)
})
