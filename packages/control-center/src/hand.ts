/*
 * Changes the service's state by hand: it pairs computers, alters links and streams, sends
 * messages, asks for faults and resets. `reply` checks a request and passes its JSON to `act`,
 * which finds the action by `do`, picks the creator, runs the action and then calls
 * `service.keep()`. Actions reach everything else through `Reach`, and the fields they return are
 * merged into the answer.
 */
import { randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Pairing } from './api/pairing.ts'
import { askedChoice, askedFlag, askedText, askedWhole, askedWords } from './asked.ts'
import { isRecord, type Message, PLATFORMS, type UnknownRecord } from './contract.ts'
import { type Creator, newLink } from './creator.ts'
import { FAULT_KINDS, type Faults } from './faults.ts'
import { newStream } from './feeds.ts'
import { handPage } from './pages/hand-page.ts'
import { Refusal } from './refusal.ts'
import { json, type Reply } from './reply.ts'
import type { RequestLog } from './request-log.ts'
import type { Service } from './service.ts'

/** What the hand can reach. */
export interface Reach {
  service: Service
  pairing: Pairing
  log: RequestLog
  faults: Faults
}

/**
 * An action reports failure by throwing a `Refusal`. It needn't save, as `act` does so once it has
 * returned.
 */
export type HandAction = (asked: UnknownRecord, creator: Creator, reach: Reach) => UnknownRecord

export interface Hand {
  /**
   * Rejects with the `Refusal` itself; only `reply` turns that into an answer.
   */
  act(asked: UnknownRecord): Promise<UnknownRecord>
  reply(request: IncomingMessage, asked: UnknownRecord): Promise<Reply>
}

const MOST_MESSAGES = 10

const ACTIONS: Record<string, HandAction> = {
  pair(asked, creator, { pairing }) {
    // Only a literal true approves a waiting computer; anything else makes a new code.
    if (asked.approve !== true) return { ...pairing.newCode(creator) }
    const waiting = pairing.waitingRequest()
    if (!waiting) throw new Refusal(400, 'No computer is waiting for an approval.')
    pairing.approve(waiting, creator)
    return { id: waiting }
  },

  revoke: (asked, creator, { pairing }) => ({
    removed: pairing.removeDevices(creator, asked.device === undefined ? undefined : askedWords(asked, 'device', 100)),
  }),

  platform(asked, creator, { service }) {
    const platform = askedChoice(asked, 'platform', PLATFORMS)
    // The order of these steps counts. Unlinking comes first, so `linked` false with
    // `authorization` "ready" yields a wholly new link; revoking comes last, so `linked` true with
    // "revoked" yields a link that is revoked at once.
    if (asked.linked === false) delete creator.links[platform]
    const ready = asked.linked === true || asked.authorization === 'ready'
    // Passing the present link keeps its login and channel ID, while `newLink` renews the end of
    // the grant and clears `revoked`.
    if (ready) creator.links[platform] = newLink(platform, creator.name, creator.links[platform])
    const link = creator.links[platform]
    if (asked.authorization === 'revoked' && link) link.revoked = true
    const feeds = service.feeds(creator)
    // For TikTok only the link can be changed; stream fields in the request are ignored.
    if (platform === 'tiktok') return {}
    const stream = feeds.streams[platform]
    // Only a change counts: `live` true on a live stream keeps its ID and start time. Ending a
    // stream keeps its details, while starting one carries over nothing but the title.
    if (asked.live !== undefined && askedFlag(asked, 'live') !== stream.live) {
      const now = new Date().toISOString()
      feeds.streams[platform] = stream.live
        ? { ...stream, live: false, endedAt: now }
        : { ...newStream(), title: stream.title, live: true, streamId: randomUUID().slice(0, 11), startedAt: now }
    }
    // Read again because the step above may have replaced the stream; writing to `stream` would
    // then change an object no longer in the feeds.
    const current = feeds.streams[platform]
    if (asked.viewers !== undefined) current.viewers = askedWhole(asked, 'viewers', 0, 10_000_000)
    if (asked.title !== undefined) current.title = askedText(asked, 'title', 200)
    if (asked.chat !== undefined) current.chat = askedChoice(asked, 'chat', ['open', 'ended', 'unavailable'])
    return {}
  },

  message(asked, creator) {
    // With neither title nor body, all messages are cleared. With just one of them, the other is
    // refused below.
    if (!asked.title && !asked.body) {
      creator.messages = []
      return {}
    }
    const message: Message = {
      id: randomUUID(),
      title: askedWords(asked, 'title', 80),
      body: askedWords(asked, 'body', 400),
      tone: askedChoice({ tone: 'info', ...asked }, 'tone', ['info', 'warning']),
      action: askedChoice({ action: '', ...asked }, 'action', ['', 'connections', 'account']),
    }
    // Newest first, so an eleventh message pushes out the oldest.
    creator.messages = [message, ...creator.messages].slice(0, MOST_MESSAGES)
    return { id: message.id }
  },

  fault(asked, _creator, { faults }) {
    // Zero `times` clears the faults of a path, so `kind` may be missing then; "late" merely fills
    // the field and is never queued.
    faults.ask({
      path: askedWords(asked, 'path', 200),
      kind: askedChoice(asked, 'kind', asked.times === 0 ? [...FAULT_KINDS, undefined] : FAULT_KINDS) ?? 'late',
      times: askedWhole({ times: 1, ...asked }, 'times', 0, 1_000_000),
      ...(typeof asked.seconds === 'number' && { seconds: asked.seconds }),
      ...(typeof asked.status === 'number' && { status: askedWhole(asked, 'status', 200, 599) }),
      ...(asked.body !== undefined && { body: asked.body }),
    })
    return {}
  },

  state: (_asked, _creator, { service, log, faults }) => ({
    creators: service.saved.creators.map((creator) => ({ ...creator, ...service.feeds(creator) })),
    devices: service.saved.devices.map(({ keyHash: _hash, ...device }) => device),
    releases: service.saved.releases,
    faults: faults.list,
    requests: log.requests,
  }),

  reset(_asked, _creator, { service, faults }) {
    service.forget()
    faults.clear()
    return {}
  },
}

export function createHand(reach: Reach): Hand {
  const { service } = reach

  async function act(asked: UnknownRecord): Promise<UnknownRecord> {
    const name = String(asked.do)
    // `Object.hasOwn` keeps inherited names such as "toString" from passing as actions. A missing
    // `do` becomes "undefined" and is refused too.
    if (!Object.hasOwn(ACTIONS, name)) throw new Refusal(400, `The hand knows no "${name}".`)
    const { creators } = service.saved
    const creator = asked.creator
      ? creators.find((known) => known.id === asked.creator || known.name === asked.creator)
      : creators[0]
    if (!creator) throw new Refusal(400, 'There is no such creator.')
    // If the action throws, the save below is skipped.
    const answer = await ACTIONS[name]!(asked, creator, reach)
    service.keep()
    return { ok: true, ...answer }
  }

  return {
    act,
    async reply(request, asked) {
      const { origin } = request.headers
      // A request without an `Origin` header passes, as programs other than browsers usually send
      // none. The check also covers the page served below.
      if (origin !== undefined && origin !== service.origin)
        throw new Refusal(403, 'Only this computer has a hand in here.')
      if (request.method !== 'POST') return handPage(service)
      if (!request.headers['content-type']?.startsWith('application/json') || !isRecord(asked)) {
        throw new Refusal(400, 'Send JSON to the hand.')
      }
      try {
        return json(await act(asked))
      } catch (error) {
        // Whatever its own status, a refusal from an action is answered with 400. Other errors,
        // and the refusals thrown above, go on to the caller.
        if (error instanceof Refusal) return json({ error: error.message, ...error.more }, 400)
        throw error
      }
    },
  }
}
