import { once } from 'node:events'
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net'
import { ArrivedStream } from './arrived-stream.ts'
import { receiveStream } from './receive-stream.ts'
import type { SeenStream, StreamLook } from './seen-stream.ts'
import { lookAt } from './stream-look.ts'

/** As many as the assistant can send at once. */
const KEYS = ['tavrin-1', 'tavrin-2', 'tavrin-3', 'tavrin-4', 'tavrin-5', 'tavrin-6'] as const

const LOOKS_AT_ONCE = 2

/** Takes streams as a platform does, for whoever has no account on one. */
export interface Ingest {
  readonly server: string
  /** With the last look at each. Only while somebody asks does anybody look. */
  streams(): SeenStream[]
  close(): void
}

export async function openIngest(port: number): Promise<Ingest> {
  const streams = KEYS.map((key) => new ArrivedStream(key))
  const looks = new Map<ArrivedStream, { at: number; look: StreamLook | undefined }>()
  const sockets = new Set<Socket>()
  let looking = false
  const server = createServer((socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    receiveStream(socket, (key) => {
      const stream = streams.find((known) => known.key === key && !known.live)
      stream?.begin()
      return stream
    })
  })
  await listen(server, port)

  /** At those that were seen longest ago: a game or an encoder may need the computer more. */
  async function lookAround(): Promise<void> {
    if (looking) return
    looking = true
    const due = streams.filter(({ live, sample }) => live && sample)
    due.sort((one, other) => (looks.get(one)?.at ?? 0) - (looks.get(other)?.at ?? 0))
    for (const stream of due.slice(0, LOOKS_AT_ONCE)) {
      looks.set(stream, { at: performance.now(), look: await lookAt(stream.sample!) })
    }
    looking = false
  }

  return {
    server: `rtmp://127.0.0.1:${(server.address() as AddressInfo).port}/live`,
    streams() {
      void lookAround()
      return streams.map((stream) => {
        const look = stream.live ? looks.get(stream)?.look : undefined
        return { ...stream.state, ...(look && { look }) }
      })
    },
    close() {
      server.close()
      for (const socket of sockets) socket.destroy()
    },
  }
}

/** Another port serves as well when this one is taken: the page names the one that it is. */
async function listen(server: Server, port: number): Promise<void> {
  server.listen(port, '127.0.0.1')
  try {
    await once(server, 'listening')
  } catch {
    server.listen(0, '127.0.0.1')
    await once(server, 'listening')
  }
}
