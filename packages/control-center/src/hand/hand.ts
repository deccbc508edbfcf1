/*
 * Gathers the action tables into one and runs the action that a request names in its "do" field.
 * The HTTP side, reply, checks the origin, serves the page to requests that are not POST, and
 * hands JSON bodies to act. That one picks the creator, builds the scene from the service's feeds,
 * awaits the action and has the service keep the result. Scripts in the same process can call act
 * directly and then get a Refusal thrown instead of a 400 reply.
 */
import type { IncomingMessage } from 'node:http'
import type { Pairing } from '../api/pairing.ts'
import type { UnknownRecord } from '../contract.ts'
import type { Faults } from '../faults.ts'
import type { Ingest } from '../ingest/ingest.ts'
import { handPage } from '../pages/hand-page.ts'
import { Refusal } from '../refusal.ts'
import { json, type Reply } from '../reply.ts'
import type { RequestLog } from '../request-log.ts'
import { isOwnOrigin, type Service } from '../service.ts'
import type { Scene } from '../stream/audience.ts'
import { accountActions } from './account-actions.ts'
import { fundraiserActions } from './fundraiser-actions.ts'
import type { Microphone } from './microphone.ts'
import { serviceActions } from './service-actions.ts'
import { streamActions } from './stream-actions.ts'

/** What the hand can reach. */
interface Reach {
  service: Service
  pairing: Pairing
  log: RequestLog
  faults: Faults
  ingest: Ingest
  microphone: Microphone
}

/** Changes what it is asked to, and answers with what a script may want to know. */
export type HandAction = (asked: UnknownRecord, scene: Scene, reach: Reach) => UnknownRecord | Promise<UnknownRecord>

interface Hand {
  act(asked: UnknownRecord): Promise<UnknownRecord>
  reply(request: IncomingMessage, asked: UnknownRecord): Promise<Reply>
}

/**
 * On a name that occurs in two tables, the later spread would win without a warning, so action
 * names have to be unique across them.
 */
const ACTIONS: Record<string, HandAction> = {
  ...accountActions,
  ...streamActions,
  ...fundraiserActions,
  ...serviceActions,
}

export function createHand(reach: Reach): Hand {
  const { service } = reach

  async function act(asked: UnknownRecord): Promise<UnknownRecord> {
    const name = String(asked.do)
    // Object.hasOwn keeps inherited names such as "toString" from passing as actions, and makes
    // the non-null assertion below hold.
    if (!Object.hasOwn(ACTIONS, name)) throw new Refusal(400, `The hand knows no "${name}".`)
    const { creators } = service.saved
    // A creator may be given by id or by name; without one, the first saved creator is taken.
    const creator = asked.creator
      ? creators.find((known) => known.id === asked.creator || known.name === asked.creator)
      : creators[0]
    if (!creator) throw new Refusal(400, 'There is no such creator.')
    const answer = await ACTIONS[name]!(asked, { service, creator, feeds: service.feeds(creator) }, reach)
    // Reached only after the action has succeeded, because a thrown error skips it.
    service.keep()
    return { ok: true, ...answer }
  }

  return {
    act,
    async reply(request, asked) {
      const { origin } = request.headers
      // A request without an Origin header, as a script sends it, goes on; a foreign origin is
      // refused before the page is built or an action runs.
      if (origin !== undefined && !isOwnOrigin(service, origin))
        throw new Refusal(403, 'Only this computer has a hand in here.')
      if (request.method !== 'POST') {
        return handPage(service.saved.creators, service.saved.devices.at(-1)?.creatorId, reach.ingest.server)
      }
      if (!request.headers['content-type']?.startsWith('application/json')) {
        throw new Refusal(400, 'Send JSON to the hand.')
      }
      try {
        return json(await act(asked))
      } catch (error) {
        // A Refusal from an action is answered with 400 whatever status it carries. Other errors,
        // and the refusals thrown above this block, go to the caller.
        if (error instanceof Refusal) return json({ error: error.message, ...error.more }, 400)
        throw error
      }
    },
  }
}
