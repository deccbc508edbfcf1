/*
 * Runs the relay against real sockets on loopback: a local server plays the platform, and a plain
 * socket plays the program. Each test opens a relay, connects to the address in its last argument,
 * since only that makes the relay dial out, and then checks what the platform got or what
 * `transport` holds.
 */
import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { fakePublish, readMessages, writeMessages } from '../fake-publish.ts'
import { createBroadcastIngestOpener } from './ingest-relay.ts'
import { BroadcastRtmpRewriter } from './rtmp-rewriter.ts'

const key = 'live_secret'
const servers: Server[] = []
afterEach(() => {
  for (const server of servers.splice(0)) server.close()
})

async function listen(answer: (socket: Socket) => void): Promise<number> {
  const server = createServer(answer)
  servers.push(server)
  // Port 0 lets the system pick a free one, which can be read only once the server listens.
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}

/** An encoder that connects where its arguments say. */
function encoder(args: readonly string[]): Socket {
  const { hostname, port } = new URL(args.at(-1)!)
  // The relay may reset this socket, and an error event without a listener would be thrown.
  return connect({ host: hostname, port: Number(port) }).on('error', () => {})
}

const closed = (socket: Socket) => new Promise((resolve) => socket.on('close', resolve))

test('the platform hears the key, and nothing else on this computer does', async () => {
  const received: Buffer[] = []
  const ended = Promise.withResolvers<void>()
  const port = await listen((socket) => {
    socket.on('data', (bytes) => received.push(bytes))
    socket.on('end', () => ended.resolve())
  })
  const relay = await createBroadcastIngestOpener()(
    { server: `rtmp://127.0.0.1:${port}/app`, key },
    { elapsedMs: () => 0 },
  )
  expect(relay.args.slice(0, 5)).toEqual([
    '-rtmp_app',
    'app',
    '-rtmp_tcurl',
    `rtmp://127.0.0.1:${port}/app`,
    '-rtmp_playpath',
  ])
  expect(relay.args.join(' ')).not.toContain(key)

  const placeholder = relay.args[5]!
  const { handshake, messages } = fakePublish(placeholder)
  const program = encoder(relay.args)
  await once(program, 'connect')
  // The relay takes one client for its whole life, so this one is refused or dropped; the first
  // must be connected before it.
  const second = encoder(relay.args)
  await closed(second)
  program.end(Buffer.concat([handshake, writeMessages(messages)]))
  await ended.promise

  const sent = Buffer.concat(received).subarray(BroadcastRtmpRewriter.handshakeBytes)
  expect(readMessages(sent)).toHaveLength(messages.length)
  // Four pieces mean that the key stands three times in what was sent.
  expect(sent.toString('latin1').split(key)).toHaveLength(4)
  expect(relay.transport).toBeNull()
})

test('a connection that is given up takes nothing more of the uplink', async () => {
  const ended = Promise.withResolvers<unknown>()
  const arrived = Promise.withResolvers<Socket>()
  const port = await listen((socket) => {
    socket.on('error', ended.resolve).on('end', ended.resolve)
    arrived.resolve(socket)
  })
  const relay = await createBroadcastIngestOpener()(
    { server: `rtmp://127.0.0.1:${port}/app`, key },
    { elapsedMs: () => 0 },
  )
  encoder(relay.args).write(Buffer.alloc(BroadcastRtmpRewriter.handshakeBytes))
  const platform = await arrived.promise
  // Bytes at the platform prove that the relay's connection stands, so `close(true)` resets it. A
  // gentle end would resolve `ended` with nothing, and the match would fail.
  await once(platform, 'readable')
  relay.close(true)
  platform.resume()
  expect(await ended.promise).toMatchObject({ code: 'ECONNRESET' })
})

test('a platform that can’t be reached is told as one word and a time', async () => {
  const talksPlainly = await listen((socket) => void socket.end('HTTP/1.1 400 Bad Request\r\n\r\n'))
  const silent = await listen(() => {})
  const gone = await listen(() => {})
  // `gone` was opened last, so it is the one popped, and its port then refuses.
  servers.pop()!.close()
  const cases = [
    [`rtmp://127.0.0.1:${gone}/app`, 'connect-refused'],
    [`rtmps://127.0.0.1:${talksPlainly}/app`, 'tls-handshake'],
    [`rtmps://127.0.0.1:${silent}/app`, 'connect-timeout'],
  ] as const
  for (const [server, cause] of cases) {
    let told = 0
    const open = createBroadcastIngestOpener({ connectTimeoutMs: 500 })
    const relay = await open({ server, key }, { elapsedMs: () => 42, onTransport: () => told++ })
    await closed(encoder(relay.args))
    expect(relay.transport).toEqual({ stage: 'opening', cause, atMs: 42 })
    // Closing sets off further events on the same sockets, but only the first failure is told.
    expect(told).toBe(1)
  }
})
