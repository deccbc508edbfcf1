/*
 * Runs GraphicsRequests against a stubbed fetch and a faked clock, to check which requests reach
 * the server, which share one answer and which are answered on the spot. The stub logs each
 * request in `asked` and replies with the length of that log, so the number in an answer tells
 * which fetch it came from. The log is emptied before each test, and requests() builds a new
 * instance with no shared answers yet, so nothing carries over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FramePlace } from './compositor.ts'
import { GraphicsRequests } from './graphics-requests.ts'

const asked: string[] = []
const landscape: FramePlace = { sceneId: 'live', format: 'landscape', plane: 'alerts' }
const portrait: FramePlace = { ...landscape, format: 'portrait' }
const hidden: FramePlace = { ...landscape, sceneId: 'pause' }

beforeEach(() => {
  vi.useFakeTimers()
  asked.length = 0
  vi.stubGlobal('fetch', async (address: URL | string, { method = 'GET', headers }: RequestInit = {}) => {
    const { pathname, searchParams } = new URL(address)
    const opened = new Headers(headers).get('x-qiv-source-opened')
    // Other query parameters are left out of the log: `/events?initialize=1` is logged as `GET
    // /events`.
    const said = [opened && `opened ${opened}`, searchParams.has('hidden') && 'hidden'].filter(Boolean)
    asked.push([method, pathname, ...said].join(' '))
    return new Response(`{"answer":${asked.length}}`)
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const requests = (isPrivate = false) =>
  new GraphicsRequests({
    isPrivate: () => isPrivate,
    isActive: ({ sceneId }) => sceneId === 'live',
    isPrimary: ({ format }) => format === 'landscape',
  })

test('what both formats ask for is read once a second, and each gets an answer of its own', async () => {
  const output = requests()
  const read = async (place: FramePlace, path: string) => (await output.answer(place, location.origin + path)).json()
  const both = () =>
    Promise.all([
      read(landscape, '/events?after=1&format=landscape'),
      read(portrait, '/events?format=portrait&after=1'),
    ])
  // The shared key drops `format` and sorts the rest, so both addresses become `/events?after=1`.
  // The second reader waits for the promise of the first, and one fetch serves both.
  expect(await both()).toEqual([{ answer: 1 }, { answer: 1 }])
  // Another `after` makes another key, so this is fetched although the second isn't over.
  expect(await read(landscape, '/events?after=2')).toEqual({ answer: 2 })
  // An answer exactly 1000 ms old already counts as too old, because the age is compared with
  // `>=`.
  vi.advanceTimersByTime(1000)
  expect(await both()).toEqual([{ answer: 3 }, { answer: 3 }])
  // The clock hasn't moved since answer 3, so only the emptied map explains a fourth fetch.
  output.forget()
  expect(await both()).toEqual([{ answer: 4 }, { answer: 4 }])
})

test('what a page says of itself reaches the server: since when it is seen decides which support is news to it', async () => {
  const headers = { 'x-qiv-source-opened': '1000' }
  await requests().answer(landscape, `${location.origin}/events?initialize=1`, { headers })
  expect(asked).toEqual(['GET /events opened 1000'])
})

test('no viewer sees the page of a private preview, so its sponsors get no time for it', async () => {
  await requests(true).answer(landscape, `${location.origin}/studio-state?project=live`)
  expect(asked).toEqual(['GET /studio-state hidden'])
})

test('a page that nobody sees hears of nothing but its look, and one output never acts twice', async () => {
  const output = requests()
  const ask = async (place: FramePlace | undefined, path: string, method = 'GET') =>
    (await output.answer(place, location.origin + path, { method })).json()
  // Answered before any fetch, which is why the next request still gets number 1.
  expect(await ask(hidden, '/events')).toEqual({ events: [], providerRead: false })
  expect(await ask(hidden, '/studio-state')).toEqual({ answer: 1 })
  // Portrait is on air but not primary, so its POST ends in an empty object and isn't logged.
  expect(await ask(portrait, '/alert-delivery', 'POST')).toEqual({})
  expect(await ask(landscape, '/alert-delivery', 'POST')).toEqual({ answer: 2 })
  expect(asked).toEqual(['GET /studio-state', 'POST /alert-delivery'])
  await expect(ask(undefined, '/events')).rejects.toThrow('Unknown prepared graphics request.')
  // A known place isn't enough: the address must also have the page's own origin.
  await expect(output.answer(landscape, 'https://example.org/events')).rejects.toThrow('Unknown prepared graphics')
})
