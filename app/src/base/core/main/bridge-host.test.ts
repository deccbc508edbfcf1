import type { BrowserWindow } from 'electron'
import { expect, test } from 'vitest'
import { request } from '../bridge-table.ts'
import { createFakeCore } from './fake-core.ts'

test("another window's page reaches what was made for it, and only from its own address", async () => {
  const core = await createFakeCore()
  const readerBridge = { ready: request<[name: string], string>('reader:ready') }
  const handlers = new Map<string, (event: unknown, ...input: unknown[]) => Promise<unknown>>()
  const mainFrame = { url: 'https://live.test/@robin' }
  const webContents = { mainFrame, ipc: { handle: handlers.set.bind(handlers) } }
  const window = { isDestroyed: () => false, webContents } as unknown as BrowserWindow
  const reader = core.bridge.forWindow(window, (address) => address.startsWith('https://live.test/'))
  reader.handle(readerBridge.ready, (name) => `Hello, ${name}`)

  const ask = (senderFrame: object) => handlers.get('reader:ready')!({ sender: webContents, senderFrame }, 'Robin')
  expect(await ask(mainFrame)).toBe('Hello, Robin')
  await expect(ask({ url: 'https://live.test/advert' })).rejects.toThrow('did not come from')
  mainFrame.url = 'https://elsewhere.test/'
  await expect(ask(mainFrame)).rejects.toThrow('did not come from')
  await expect(core.ask(readerBridge.ready, 'Robin')).rejects.toThrow()
})
