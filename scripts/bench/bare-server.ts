import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

/** What Node.js alone needs for answers as long as those of the overlay server. It prints its port. */
const body = JSON.stringify({ events: [], nextAfter: 0, testAfter: 0, directAfter: 0, settings: ' '.repeat(2000) })
const headers = { 'content-type': 'application/json', 'content-length': Buffer.byteLength(body) }

const server = createServer((_request, response) => void response.writeHead(200, headers).end(body))
server.listen(0, '127.0.0.1', () => console.log((server.address() as AddressInfo).port))
