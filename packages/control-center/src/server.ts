/*
 * Runs an HTTPS server on the loopback address and answers its requests from one saved state.
 * Starting takes the port, opens the state, then builds the API areas and pages around the same
 * service object. A request goes from `handle`, which reads the body, to `reply`, which picks an
 * area by path, and for `/api/` on to `apiReply`, which looks up the caller by key. Errors thrown
 * on the way become replies too.
 */
import { once } from 'node:events'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import { alertAnswers } from './api/alerts.ts'
import { assistantAnswers } from './api/assistant.ts'
import { chatAnswers } from './api/chat.ts'
import { checkInAnswers } from './api/check-in.ts'
import { directEventAnswers, giveawayAnswers } from './api/giveaways.ts'
import { moduleAnswers } from './api/modules.ts'
import { bearerKey, createPairing } from './api/pairing.ts'
import { profileAnswers } from './api/profile.ts'
import { raidAnswers } from './api/raids.ts'
import { downloadReply, publishFirst, releaseAnswers } from './api/releases.ts'
import { rewardAnswers } from './api/rewards.ts'
import { shopAnswers } from './api/shops.ts'
import { streamAnswers } from './api/stream.ts'
import { certificateIn } from './certificate.ts'
import { DEVICE_API, SERVICE_SENTENCES, type ServicePath, type UnknownRecord } from './contract.ts'
import type { Creator } from './creator.ts'
import { createFaults } from './faults.ts'
import { createHand } from './hand/hand.ts'
import { HEARD, Microphone } from './hand/microphone.ts'
import { openIngest } from './ingest/ingest.ts'
import { createLivePages } from './live-page/live-pages.ts'
import { createPages } from './pages/pages.ts'
import { Refusal } from './refusal.ts'
import { json, type Reply, readJson, refusalReply, send } from './reply.ts'
import { createRequestLog } from './request-log.ts'
import { type Answers, type Caller, hashOf, OPEN_PATHS, type OpenPath, openService, type Service } from './service.ts'
import { withSetFields } from './set-fields.ts'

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
  // The port comes from the listening socket, because with port 0 the real number exists only now.
  // `handle` resolves request addresses against this origin, which is empty until here.
  service.origin = `https://127.0.0.1:${(server.address() as AddressInfo).port}`
  await publishFirst(service)
  // The ingest takes the next port up, 9000 giving 9001, but 0 stays 0 instead of becoming port 1.
  const ingest = await openIngest(options.port && options.port + 1)
  const log = createRequestLog()
  const faults = createFaults()
  const pairing = createPairing(service)
  // The type demands an answer for every path of the contract. If two areas name the same path,
  // the later spread wins.
  const answers: Answers<ServicePath> = {
    ...pairing.answers,
    ...checkInAnswers(service),
    ...profileAnswers(service),
    ...chatAnswers(service),
    ...alertAnswers(service),
    ...moduleAnswers(service),
    ...rewardAnswers(service),
    ...shopAnswers(service),
    ...giveawayAnswers(service),
    ...directEventAnswers(service),
    ...streamAnswers(service),
    ...raidAnswers(service),
    ...assistantAnswers(service),
    ...releaseAnswers(service),
  }
  const repeated = rememberedAnswers()
  // Shared on purpose: `handle` passes waiting responses to the same microphone that the hand
  // works with.
  const microphone = new Microphone()
  const hand = createHand({ service, pairing, log, faults, ingest, microphone })
  const pages = createPages({ service, pairing })
  const livePages = createLivePages(service)

  async function apiReply(request: IncomingMessage, path: string, asked: UnknownRecord): Promise<Reply> {
    const call = callOf(request.method ?? 'GET', path)
    // Looks at own keys only, so a call named `toString` gets a 404 and not an inherited function.
    if (!Object.hasOwn(answers, call)) throw new Refusal(404, SERVICE_SENTENCES.failed)
    const answer = answers[call as ServicePath] as (asked: UnknownRecord, caller?: Caller) => unknown
    if (OPEN_PATHS.includes(call as OpenPath)) return json(await answer(asked))
    const caller = callerOf(service, bearerKey(request.headers.authorization))
    // Logging out with a key that is no longer known succeeds with an empty answer, so this check
    // must stay ahead of the 401.
    if (!caller && call === 'logout') return json({})
    if (!caller) throw new Refusal(401, SERVICE_SENTENCES.notPaired)
    // The answer is remembered before set fields are merged in, so a repeated request gets the
    // first answer with the fields as they are now. The split drops the method: `GET alerts` looks
    // up `alerts`.
    const said = await repeated(caller.creator, call, asked, () => answer(asked, caller))
    return json(withSetFields(caller.creator, call.split(' ').at(-1)!, said))
  }

  async function reply(request: IncomingMessage, address: URL, asked: UnknownRecord): Promise<Reply> {
    const { pathname } = address
    if (pathname.startsWith('/api/')) return apiReply(request, pathname, asked)
    if (pathname.startsWith('/downloads/')) return downloadReply(service, pathname, request.headers.range)
    // The order decides: fundraisers may claim an address first, then live pages, and `pages` gets
    // whatever both leave.
    const fundraiser = service.fundraisers.reply(address)
    if (fundraiser) return fundraiser
    return (await livePages.reply(request, address, asked)) ?? pages.reply(request, address, asked)
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const address = new URL(request.url ?? '/', service.origin)
    const body = await readJson(request)
    // This path and `/hand` leave before the log and the faults, so steering the control center
    // neither shows up in the log nor meets a fault.
    if (address.pathname === HEARD) return send(response, json({ words: await microphone.hear(response) }))
    if (address.pathname === '/hand') return send(response, await hand.reply(request, body))
    // GET and DELETE carry their fields in the query, where the last of several equal names wins;
    // other methods use the body.
    const asked =
      request.method === 'GET' || request.method === 'DELETE' ? Object.fromEntries(address.searchParams) : body
    const entry = log.add(request.method ?? 'GET', address.pathname, asked)
    // Refusals turn into replies inside the faults, so they are logged with their status as well.
    // Without an answer nothing is sent.
    const answered = await faults.around(
      address.pathname,
      () => reply(request, address, asked).catch(refusalReply),
      () => request.socket.destroy(),
    )
    if (!answered) return
    entry.status = answered.status
    send(response, answered)
  }

  // Catches what fails outside the inner catch, such as reading the body or the hand's reply.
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
      // `close` only stops new connections, so the open ones are ended explicitly. The saved state
      // closes last, after its users.
      server.close()
      server.closeAllConnections()
      ingest.close()
      await service.close()
    },
  }
}

/**
 * `once` rejects when the server emits `error` first, so a taken port fails the start before the
 * state is opened.
 */
async function listen(server: Server, port: number): Promise<void> {
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')
}

const REMEMBERED_ANSWERS = 200

/** The same `requestId` twice is one action: the second time gets the first one's answer. */
function rememberedAnswers() {
  // A map keeps insertion order, so the 201st answer pushes out the oldest; reading one does not
  // renew it. A call that throws is not remembered and runs again when repeated.
  const known = new Map<string, unknown>()
  return async (creator: Creator, call: string, asked: UnknownRecord, answer: () => unknown): Promise<unknown> => {
    if (typeof asked.requestId !== 'string') return answer()
    const key = `${creator.id} ${call} ${asked.requestId}`
    if (known.has(key)) return known.get(key)
    const said = await answer()
    known.set(key, said)
    if (known.size > REMEMBERED_ANSWERS) known.delete(known.keys().next().value!)
    return said
  }
}

/** The contract's name for a call: the method unless it is POST, and the path within the device API. */
function callOf(method: string, path: string): string {
  // A POST to the device API's `logout` is named `logout`; a GET outside that prefix keeps its
  // full path, as in `GET /api/desktop/latest`.
  const named = path.startsWith(DEVICE_API) ? path.slice(DEVICE_API.length) : path
  return method === 'POST' ? named : `${method} ${named}`
}

/**
 * Goes from the key's hash to the device and from there to its creator; if either is missing,
 * there is no caller. It notes the time on the device without calling `keep`.
 */
function callerOf(service: Service, key: string): Caller | undefined {
  const hash = key && hashOf(key)
  const device = service.saved.devices.find(({ keyHash }) => keyHash === hash)
  const creator = service.saved.creators.find(({ id }) => id === device?.creatorId)
  if (!device || !creator) return undefined
  device.lastSeenAt = new Date().toISOString()
  return { device, creator, feeds: service.feeds(creator) }
}
