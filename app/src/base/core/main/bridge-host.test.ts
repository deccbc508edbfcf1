/*
 * Runs the bridge without a real Electron window, on a fake core. One test hands the handler of a
 * second window's bridge made-up events, so that only the sending frame and its address vary. The
 * other follows pushes through page loads and a change of creator, and each of its steps builds on
 * the queue and the shown creator that the earlier ones left.
 */
import type { BrowserWindow } from 'electron'
import { expect, test } from 'vitest'
import { coreBridge } from '../bridge.ts'
import { push, request } from '../bridge-table.ts'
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
  // The address would pass, but this object isn't the window's main frame, as with an embedded
  // advert.
  await expect(ask({ url: 'https://live.test/advert' })).rejects.toThrow('did not come from')
  // Same frame, new address: the address is read at each request, so a page that navigates away
  // loses its access.
  mainFrame.url = 'https://elsewhere.test/'
  await expect(ask(mainFrame)).rejects.toThrow('did not come from')
  await expect(core.ask(readerBridge.ready, 'Robin')).rejects.toThrow()
})

test('news waits for the page that listens, and never reaches or comes from another creator’s page', async () => {
  const core = await createFakeCore({ saved: { creatorId: 'nina' } })
  const raffle = { onWinner: push<string>('raffle:winner'), draw: request<[], string>('raffle:draw') }
  core.bridge.handle(raffle.draw, () => 'drawn')
  const heard = () => core.valuesOf(raffle.onWinner)
  core.bridge.pageLoads()
  await core.ask(coreBridge.status)
  core.bridge.push(raffle.onWinner, 'Ada')
  // Loading holds back pushes only; requests are answered meanwhile.
  expect([heard(), await core.ask(raffle.draw)]).toEqual([[], 'drawn'])
  core.notify(coreBridge.pageListens)
  core.bridge.push(raffle.onWinner, 'Bo')
  expect(heard()).toEqual(['Ada', 'Bo'])

  core.bridge.pageLoads()
  await core.ask(coreBridge.status)
  core.bridge.push(raffle.onWinner, 'Cem')
  await core.settings.replace({ ...core.settings.saved!, creatorId: 'robin' })
  core.bridge.push(raffle.onWinner, 'Dana')
  await expect(core.ask(raffle.draw)).rejects.toThrow('Creator changed.')
  // `on` drops this notice too, because the page is still nina's. The queue therefore stays whole
  // and nothing new is heard.
  core.notify(coreBridge.pageListens)
  expect(heard()).toHaveLength(2)
  // The new load keeps the queue and forgets the shown creator. Once features listen, "Cem",
  // queued for nina, is discarded, and "Dana", queued for robin, is told.
  core.bridge.pageLoads()
  core.notify(coreBridge.pageListens)
  expect([heard().slice(2), await core.ask(raffle.draw)]).toEqual([['Dana'], 'drawn'])
})
