/*
 * Runs `askService` against a real https server on this computer, whose path decides how it
 * answers or fails. The server's certificate is added to the process's trusted ones before the
 * tests and taken out afterwards.
 */
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { getCACertificates, setDefaultCACertificates } from 'node:tls'
import { gzipSync } from 'node:zlib'
import { certificateIn } from '@qiv/control-center/certificate'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { askService } from './service-request.ts'

const trusted = getCACertificates()
let folder = ''
let server: Server
let connections = 0

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-service-'))
  const { certificatePem: cert, keyPem: key } = await certificateIn(folder)
  setDefaultCACertificates([...trusted, cert])
  server = createServer({ cert, key }, async (request, response) => {
    // Points to a path that does answer, so a redirect that was followed would show as a success.
    if (request.url === '/elsewhere') response.writeHead(302, { location: '/said' }).end()
    // Waits for each piece to be taken before it writes the next, and stops once the asker has
    // hung up.
    if (request.url === '/endless') while (!response.destroyed) await new Promise((next) => response.write('x', next))
    if (request.url === '/cut') request.socket.destroy()
    if (request.url === '/packed') response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync('“Ada”'))
    // Any other path, such as `/silent`, never gets an answer.
    if (request.url !== '/said') return
    const parts = await request.toArray()
    // Sends back method and body. The curly quotes take three bytes each, so the text is 9 bytes
    // long but 5 characters, and a length counted in characters would cut it short.
    response.writeHead(409, { date: 'Fri, 01 Jan 2027 20:00:00 GMT' }).end(`${request.method} ${Buffer.concat(parts)}`)
  }).on('secureConnection', () => {
    connections += 1
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
})
afterAll(async () => {
  setDefaultCACertificates(trusted)
  // The agent keeps idle connections open, and `close` alone would wait for them.
  server.closeAllConnections()
  server.close()
  await rm(folder, { recursive: true })
})

const ask = (path: string, limit = 60_000) =>
  askService(`https://127.0.0.1:${(server.address() as AddressInfo).port}${path}`, {
    method: 'POST',
    headers: {},
    body: '“Ada”',
    limit,
    largest: 1000,
    tooLarge: () => new Error('Too large.'),
  })

test('asks again and again over one connection', async () => {
  const reply = { status: 409, date: 'Fri, 01 Jan 2027 20:00:00 GMT', text: 'POST “Ada”' }
  expect([await ask('/said'), await ask('/said')]).toEqual([reply, reply])
  // Counts from the start of the file, so this test must stay the first that connects.
  expect(connections).toBe(1)
})

test('reads an answer that a filter on the way has packed', async () => {
  expect((await ask('/packed')).text).toBe('“Ada”')
})

// A lost connection and a redirect get the words of `fetch`; the error from `tooLarge` has no code
// and comes through as it is.
test.each([
  ['is sent elsewhere', '/elsewhere', /^fetch failed$/],
  ['is cut off', '/cut', /^fetch failed$/],
  ['gets an answer that doesn’t end', '/endless', /Too large/],
])('fails when it %s', async (_, path, fault) => {
  await expect(ask(path)).rejects.toThrow(fault)
})

test('says of a service that never answers that its time is over', async () => {
  await expect(ask('/silent', 50)).rejects.toMatchObject({ name: 'TimeoutError' })
})
