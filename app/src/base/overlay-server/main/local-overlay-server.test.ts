import { once } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createServer, type IncomingHttpHeaders, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { createFakeCore } from '../../core/main/fake-core.ts'
import { json, OverlayRouter, type OverlaySource, sourcePart } from '../../core/main/index.ts'
import { createDispatch, type OverlayServerOptions } from './dispatch.ts'
import { overlayPage, startLocalOverlayServer } from './index.ts'
import { LocalOverlayServer } from './local-overlay-server.ts'
import { servePageFiles } from './page-files.ts'
import { createRequestHandler } from './request-handler.ts'

const service = 'https://control.example'
const run = '0f8fad5b-d9cb-469f-a165-70867728950e'
const title = sourcePart<string>('title')

interface Sent {
  method?: string
  headers?: Record<string, string>
  body?: string
}

interface Heard {
  status: number | undefined
  headers: IncomingHttpHeaders
  body: string
}

let folder: string
let router: OverlayRouter
let server: LocalOverlayServer

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-overlay-'))
})
afterAll(() => rm(folder, { recursive: true }))
beforeEach(() => {
  router = new OverlayRouter()
  router.provide(title, () => 'live')
})
afterEach(() => server?.close())

async function serve(options: OverlayServerOptions = {}): Promise<void> {
  server = new LocalOverlayServer(createRequestHandler(createDispatch(router, options), [service]))
  await server.start(0)
}

async function ask(path: string, { body, ...sent }: Sent = {}): Promise<Heard> {
  const outgoing = request({ port: server.port, host: '127.0.0.1', path, agent: false, ...sent })
  outgoing.end(body)
  const [answer] = await once(outgoing, 'response')
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) }
}

describe('a request', () => {
  test('is refused before any route hears of it, and allowed ones carry the grants', async () => {
    const heard: string[] = []
    router.any('/events', ({ method }) => json(heard.push(method)))
    await serve()
    expect(await ask('/events', { headers: { host: 'attacker.example' } })).toMatchObject({ status: 421 })
    expect(await ask('/events', { headers: { origin: 'null' } })).toMatchObject({ status: 403 })
    expect(heard).toEqual([])

    const preflight = await ask('/events', { method: 'OPTIONS', headers: { origin: service } })
    expect(preflight).toMatchObject({ status: 204, headers: { 'access-control-allow-private-network': 'true' } })
    const granted = await ask('/events', { method: 'POST', headers: { origin: service } })
    expect(granted).toMatchObject({
      status: 200,
      headers: { 'access-control-allow-origin': service },
      body: '1',
    })
  })

  test.each([
    ['GET', '/events', 200],
    ['HEAD', '/events', 200],
    ['POST', '/events', 405],
    ['GET', '/unknown', 404],
    ['GET', '/asset/', 404],
    ['GET', '/asset/%E0%A4%A', 400],
  ])('%s %s is answered with %i', async (method, path, status) => {
    router.get('/events', () => json({}))
    router.get('/asset/', ({ rest }) => json(rest))
    await serve()
    const answer = await ask(path, { method })
    expect(answer.status).toBe(status)
    if (method === 'HEAD') expect(answer).toMatchObject({ body: '', headers: { 'content-length': '2' } })
  })

  test('for data from an image on any website reaches no route; media and pages are as free as ever', async () => {
    const heard: string[] = []
    router.get('/events', () => json(heard.push('events')))
    router.get('/asset/', ({ rest }) => json(rest))
    await serve()
    const image = { 'sec-fetch-site': 'cross-site', 'sec-fetch-mode': 'no-cors' }
    expect(await ask('/events?after=9007199254740990', { headers: image })).toMatchObject({ status: 403 })
    expect(heard).toEqual([])
    expect(await ask('/asset/a', { headers: image })).toMatchObject({ status: 200 })
    expect(await ask('/events', { headers: { ...image, 'sec-fetch-site': 'same-origin' } })).toMatchObject({
      status: 200,
    })
  })

  test('reaches its handler with what it asks for', async () => {
    router.get('/asset/', ({ rest, query }) => json([rest, query.get('link')]))
    await serve()
    expect(await ask('/asset/a%20b?after=1&link=/x?y')).toMatchObject({ body: '["a b","/x?y"]' })
  })

  test('opens a guarded route only with the token of that route', async () => {
    router.post('/wheel-event', () => json('spun'), { token: router.controlToken })
    router.post('/countdown', () => json('started'), { token: 'for the countdown page alone' })
    await serve()
    const post = async (path: string, token?: string) =>
      (await ask(path, { method: 'POST', headers: token ? { 'x-qiv-local-token': token } : {} })).status
    expect(await post('/wheel-event')).toBe(403)
    expect(await post('/wheel-event', 'for the countdown page alone')).toBe(403)
    expect(await post('/wheel-event', router.controlToken)).toBe(200)
    expect(await post('/countdown', 'for the countdown page alone')).toBe(200)
  })

  test('brings its body within the bound that the route sets', async () => {
    router.post('/report', async (asked) => json(await asked.record(20)))
    await serve()
    const post = (body: string) => ask('/report', { method: 'POST', body })
    expect(await post('{"id":"ä"}')).toMatchObject({ status: 200, body: '{"id":"ä"}' })
    expect(await post(`{"id":"${'x'.repeat(1_000_000)}"}`)).toMatchObject({ status: 413 })
    expect(await post('not JSON')).toMatchObject({ status: 400 })
    expect(await post('[1]')).toMatchObject({ status: 400 })
  })

  test('that fails says why and leaves the server up', async () => {
    router.get('/broken', () => {
      throw new Error('The goal could not be read.')
    })
    router.get('/mute', () => Promise.reject(undefined))
    await serve()
    expect(await ask('/broken')).toMatchObject({ status: 500, body: '{"error":"The goal could not be read."}' })
    expect(await ask('/mute')).toMatchObject({ status: 500, body: '{"error":"Local overlay error."}' })
  })
})

describe('a file', () => {
  beforeEach(async () => {
    const file = join(folder, 'cheer.mp4')
    await writeFile(file, '0123456789')
    router.get('/asset/', ({ rest }) => ({ file: rest === 'cheer' ? file : join(folder, rest) }))
    await serve()
  })

  test('can be sought in', async () => {
    const part = await ask('/asset/cheer', { headers: { range: 'bytes=2-4' } })
    expect(part).toMatchObject({ status: 206, body: '234' })
    expect(part.headers).toMatchObject({ 'content-range': 'bytes 2-4/10', 'content-type': 'video/mp4' })
    expect(await ask('/asset/cheer', { headers: { range: 'bytes=10-' } })).toMatchObject({
      status: 416,
      headers: { 'content-range': 'bytes */10' },
    })
    const stale = { range: 'bytes=2-4', 'if-range': '"another file"' }
    expect(await ask('/asset/cheer', { headers: stale })).toMatchObject({ status: 200, body: '0123456789' })
  })

  test('is sent once to a browser that keeps it', async () => {
    const { headers } = await ask('/asset/cheer')
    const again = await ask('/asset/cheer', { headers: { 'if-none-match': headers.etag ?? '' } })
    expect(again).toMatchObject({ status: 304, body: '' })
  })

  test('that is gone, or a folder, is not found', async () => {
    expect(await ask('/asset/gone.png')).toMatchObject({ status: 404 })
    expect(await ask('/asset/.')).toMatchObject({ status: 404 })
  })
})

describe('a page', () => {
  test('carries its data where nothing in it can become markup', async () => {
    const data = { name: '</script><script>alert(1)</script><!--' }
    router.get('/browser/credits/', () => overlayPage({ title: 'A & <b>', script: 'credits-page', data }))
    await serve()
    const page = await ask('/browser/credits/live')
    expect(page.headers['content-security-policy']).toContain("default-src 'self'")
    expect(page.body.match(/<script/g)).toHaveLength(2)
    expect(page.body).toContain('<title>A &amp; &lt;b></title>')
    const [, written = ''] = /<script type="application\/json"[^>]*>(.*)<\/script>/.exec(page.body) ?? []
    expect(JSON.parse(written)).toEqual(data)
  })

  test('gets its built files, which a browser keeps until they change', async () => {
    await writeFile(join(folder, 'credits-page.js'), 'roll()')
    servePageFiles(router, folder)
    await serve()
    const script = await ask('/page/credits-page.js')
    expect(script).toMatchObject({ status: 200, body: 'roll()' })
    expect(script.headers['content-type']).toContain('text/javascript')
    const again = await ask('/page/credits-page.js', { headers: { 'if-none-match': script.headers.etag ?? '' } })
    expect(again.status).toBe(304)
    expect(await ask('/page/credits-page.css')).toMatchObject({ status: 200, body: '' })
    expect(await ask('/page/..%2Fsecret.js')).toMatchObject({ status: 404 })
  })

  test('is found under its readable name', async () => {
    router.get('/browser/foreground/', ({ rest }) => json(rest))
    await serve({
      projectBrowserRedirect: ({ pathname, search }) =>
        pathname.endsWith('/face-cam') ? `/browser/foreground/custom-12345678${search}` : undefined,
    })
    expect(await ask('/browser/foreground/face-cam?format=portrait')).toMatchObject({
      status: 302,
      headers: { location: '/browser/foreground/custom-12345678?format=portrait' },
    })
    expect(await ask('/browser/foreground/custom-12345678')).toMatchObject({ status: 200, body: '"custom-12345678"' })
  })
})

test('a prepared broadcast is answered from its frozen copy, and from nothing once it is gone', async () => {
  const frozen = { run, read: async () => 'frozen' } as unknown as OverlaySource
  router.get('/studio-state', async ({ source }) => json(await source.read(title)))
  router.get('/page', () => ({ type: 'text/html', body: '<head></head>' }))
  await serve({
    frozenSource: (asked) => (asked === run ? frozen : undefined),
    preparedPage: (page, id) => page.replace('</head>', `${id}</head>`),
  })
  const prepared = (path: string, id = run) => ask(path, { headers: { 'x-qiv-broadcast-run': id } })
  expect(await ask('/studio-state')).toMatchObject({ status: 200, body: '"live"' })
  expect(await prepared('/studio-state')).toMatchObject({ status: 200, body: '"frozen"' })
  expect(await prepared('/page')).toMatchObject({ body: `<head>${run}</head>` })
  expect(await prepared('/studio-state', run.replace('0', '1'))).toMatchObject({ status: 410 })
})

test('a second start changes nothing; after closing, it starts anew', async () => {
  router.get('/events', () => json({}))
  await serve()
  const { port } = server
  await server.start(0)
  expect(server.port).toBe(port)
  server.close()
  await server.start(0)
  expect(await ask('/events')).toMatchObject({ status: 200 })
})

test('a port that another program holds is told as long as it lasts, and the pages come by themselves', async () => {
  const other = createServer()
  await once(other.listen(0, '127.0.0.1'), 'listening')
  const { port } = other.address() as AddressInfo
  const core = await createFakeCore()
  core.profile.overlayPort = port
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  try {
    await startLocalOverlayServer(core)
    const trouble = `Your overlays can't be shown because another program uses port ${port}.`
    expect(core.status.detail).toContain(trouble)
    core.status.say('Twitch chat is on.')
    await vi.advanceTimersByTimeAsync(5000)
    expect(core.status.status()).toMatchObject({
      detail: 'Twitch chat is on.',
      overlayTrouble: expect.stringContaining(trouble),
    })
    await new Promise((closed) => other.close(closed))
    await vi.advanceTimersByTimeAsync(5000)
    await vi.waitFor(() => expect(core.status.status().overlayTrouble).toBe(''))
  } finally {
    vi.useRealTimers()
    core.quit.end()
  }
})
