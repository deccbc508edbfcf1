import type { Session } from 'electron'
import { expect, test } from 'vitest'
import { BroadcastOutputRequests } from './output-requests.ts'

const run = '0f8fad5b-d9cb-469f-a165-70867728950e'
const origin = 'http://127.0.0.1:17841'

function open() {
  // biome-ignore lint/suspicious/noExplicitAny: the shell's own hooks
  const hooks: Record<string, any> = {}
  // As in the shell, a filter of null takes the hook away, which is how `close` is seen to work.
  const keep = (name: string) => (filter: unknown, hook: unknown) => {
    hooks[name] = filter === null ? undefined : hook
  }
  const webRequest = { onBeforeRequest: keep('request'), onBeforeSendHeaders: keep('headers') }
  const held = new Set([run])
  const requests = new BroadcastOutputRequests({
    session: { webRequest } as unknown as Session,
    origin,
    check(id) {
      if (!held.has(id)) throw new Error('Prepared graphics are unavailable.')
    },
  })
  const ask = (name: string, details: object) => new Promise((answer) => hooks[name](details, answer))
  return { requests, hooks, held, ask }
}

test('the page of an output reaches the overlay server alone, and always says which run it belongs to', async () => {
  const { requests, ask, held, hooks } = open()
  const unbind = requests.bind(7, run)
  const request = (url: string, webContentsId = 7) => ask('request', { url, webContentsId })
  expect(await request(`${origin}/events`)).toEqual({ cancel: false })
  // A foreign host, the same machine under another name, and the right address with another
  // scheme: each is a different origin.
  for (const url of ['https://example.org/', 'http://localhost:17841/', 'ws://127.0.0.1:17841/'])
    expect(await request(url)).toEqual({ cancel: true })
  expect(await request('https://example.org/', 8)).toEqual({ cancel: false })

  // The forged name is in capitals, so the hook has to compare names without regard to case.
  const forged = { requestHeaders: { 'X-QIV-Broadcast-Run': 'another', Accept: '*/*' } }
  const sent = { requestHeaders: { Accept: '*/*', 'x-qiv-broadcast-run': run } }
  expect(await ask('headers', { ...forged, webContentsId: 7 })).toEqual(sent)
  expect(await ask('headers', { ...forged, webContentsId: 8 })).toEqual(forged)
  held.clear()
  // The page is still bound, but its run is gone: even the overlay server is now out of its reach.
  expect(await ask('headers', { ...forged, webContentsId: 7 })).toEqual({ cancel: true })
  expect(await request(`${origin}/events`)).toEqual({ cancel: true })
  unbind()
  expect(await request('https://example.org/')).toEqual({ cancel: false })
  requests.close()
  expect(hooks).toEqual({ request: undefined, headers: undefined })
})

test('a page belongs to one run that is held', () => {
  const { requests } = open()
  requests.bind(7, run)
  expect(() => requests.bind(7, run)).toThrow('Choose an unused output surface.')
  expect(() => requests.bind(0, run)).toThrow('Choose an unused output surface.')
  // The changed first digit makes a well-formed run that isn't in `held`.
  expect(() => requests.bind(8, run.replace('0', '1'))).toThrow('Prepared graphics are unavailable.')
})
