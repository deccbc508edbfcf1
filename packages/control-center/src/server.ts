import { once } from 'node:events'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import { checkInAnswers } from './api/check-in.ts'
import { bearerKey, createPairing } from './api/pairing.ts'
import { certificateIn } from './certificate.ts'
import { DEVICE_API, SERVICE_SENTENCES, type ServicePath, type UnknownRecord } from './contract.ts'
import { createFaults } from './faults.ts'
import { createHand } from './hand.ts'
import { createPages } from './pages/pages.ts'
import { Refusal } from './refusal.ts'
import { json, type Reply, readJson, refusalReply, send } from './reply.ts'
import { createRequestLog } from './request-log.ts'
import { type Answers, type Caller, hashOf, openService, type Service } from './service.ts'

export interface ControlCenter {
  origin: string
  certificatePem: string
  /** Where `cert.pem` lies. */
  certificate: string
  spki: string
  /** What a POST to `/hand` does, without the detour. */
  hand(action: UnknownRecord): Promise<UnknownRecord>
  close(): Promise<void>
}

/** Starts the control center for this computer; port 0 takes a free one. */
export async function startControlCenter(options: { port: number; data: string }): Promise<ControlCenter> {
  const certificate = await certificateIn(options.data)
  const server = createServer({ cert: certificate.certificatePem, key: certificate.keyPem })
  // Only whoever has the port may touch the saved state.
  await listen(server, options.port)
  const service = await openService(options.data)
  service.origin = `https://127.0.0.1:${(server.address() as AddressInfo).port}`
  const log = createRequestLog()
  const faults = createFaults()
  const pairing = createPairing(service)
  const answers: Partial<Answers<ServicePath>> = {
    ...pairing.answers,
    ...checkInAnswers(service),
  }
  const hand = createHand({ service, pairing, log, faults })
  const pages = createPages({ service, pairing })

  async function reply(request: IncomingMessage, address: URL, asked: UnknownRecord): Promise<Reply> {
    if (!address.pathname.startsWith('/api/')) return pages.reply(request, address, asked)
    const call = callOf(request.method ?? 'GET', address.pathname)
    if (!Object.hasOwn(answers, call)) throw new Refusal(404, SERVICE_SENTENCES.failed)
    const answer = answers[call as ServicePath] as (asked: UnknownRecord, caller?: Caller) => unknown
    if (!address.pathname.startsWith(DEVICE_API) && call !== '/api/bridge/heartbeat') return json(await answer(asked))
    const caller = callerOf(service, bearerKey(request.headers.authorization))
    if (!caller && call === 'logout') return json({})
    if (!caller) throw new Refusal(401, SERVICE_SENTENCES.notPaired)
    return json(await answer(asked, caller))
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const address = new URL(request.url ?? '/', service.origin)
    const body = await readJson(request)
    if (address.pathname === '/hand') return send(response, await hand.reply(request, body))
    const asked =
      request.method === 'GET' || request.method === 'DELETE' ? Object.fromEntries(address.searchParams) : body
    const entry = log.add(request.method ?? 'GET', address.pathname, asked)
    const answered = await faults.around(
      address.pathname,
      () => reply(request, address, asked).catch(refusalReply),
      () => request.socket.destroy(),
    )
    if (!answered) return
    entry.status = answered.status
    send(response, answered)
  }

  server.on('request', (request: IncomingMessage, response: ServerResponse) => {
    handle(request, response).catch((error) => send(response, refusalReply(error)))
  })

  return {
    origin: service.origin,
    certificate: certificate.file,
    certificatePem: certificate.certificatePem,
    spki: certificate.spki,
    hand: hand.act,
    async close() {
      server.close()
      server.closeAllConnections()
      await service.close()
    },
  }
}

async function listen(server: Server, port: number): Promise<void> {
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')
}

/** The contract's name for a call: the method unless it is POST, and the path within the device API. */
function callOf(method: string, path: string): string {
  const named = path.startsWith(DEVICE_API) ? path.slice(DEVICE_API.length) : path
  return method === 'POST' ? named : `${method} ${named}`
}

function callerOf(service: Service, key: string): Caller | undefined {
  const hash = key && hashOf(key)
  const device = service.saved.devices.find(({ keyHash }) => keyHash === hash)
  const creator = service.saved.creators.find(({ id }) => id === device?.creatorId)
  if (!device || !creator) return undefined
  device.lastSeenAt = new Date().toISOString()
  return { device, creator, feeds: service.feeds(creator) }
}
