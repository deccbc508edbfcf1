import { once } from 'node:events'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { json, OverlayRouter } from '../../app/src/base/core/main/index.ts'
import { createDispatch } from '../../app/src/base/overlay-server/main/dispatch.ts'
import { LocalOverlayServer } from '../../app/src/base/overlay-server/main/local-overlay-server.ts'
import { createRequestHandler } from '../../app/src/base/overlay-server/main/request-handler.ts'
import { middle } from './middle.ts'

const ANSWER = { events: [], nextAfter: 0, hiddenThrough: 0 }
const REQUESTS = 5000
const ROUNDS = 25
/** Both servers are still being compiled in these, which happens once in an evening. */
const FIRST_ROUNDS = 5

/** Sends all requests in one go, so that the client costs next to nothing, and answers in how many milliseconds they were served. */
async function timeOf(port: number): Promise<number> {
  const request = `GET /wheel-events?after=0 HTTP/1.1\r\nhost: 127.0.0.1:${port}\r\n`
  const began = performance.now()
  const socket = connect(port, '127.0.0.1').resume()
  socket.write(`${`${request}\r\n`.repeat(REQUESTS - 1)}${request}connection: close\r\n\r\n`)
  await once(socket, 'end')
  return performance.now() - began
}

/** What a small answer of the overlay server costs, as a multiple of the same answer from a bare Node.js server. */
export async function overlayServerRatio(): Promise<number> {
  const bare = createServer((_request, response) => {
    const body = JSON.stringify(ANSWER)
    response.writeHead(200, { 'content-type': 'application/json', 'content-length': Buffer.byteLength(body) }).end(body)
  })
  await once(bare.listen(0, '127.0.0.1'), 'listening')
  const router = new OverlayRouter()
  router.get('/wheel-events', () => json(ANSWER))
  const ours = new LocalOverlayServer(createRequestHandler(createDispatch(router, {}), ['https://control.example']))
  await ours.start(0)

  const ratios: number[] = []
  for (let round = 0; round < FIRST_ROUNDS + ROUNDS; round += 1) {
    const plain = await timeOf((bare.address() as AddressInfo).port)
    const ratio = (await timeOf(ours.port)) / plain
    if (round >= FIRST_ROUNDS) ratios.push(ratio)
  }
  bare.close()
  ours.close()
  return middle(ratios)
}

if (process.argv[1] === import.meta.filename) console.log((await overlayServerRatio()).toFixed(2))
