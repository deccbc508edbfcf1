import type { UtilityProcess } from 'electron'
import type { BroadcastIngestContext, BroadcastIngestOpener } from '../../shared/ingest.ts'
import {
  type BroadcastTransportObservationV1,
  broadcastTransportObservation,
} from '../../shared/transport-observation.ts'
import { broadcastConnectionUrl } from '../destination.ts'
import { broadcastIngestPlan } from '../ingest-plan.ts'
import type { RelayNews, RelayRequest } from '../relay-messages.ts'

/** Longer than any output waits before it connects anew. */
const IDLE_MS = 30_000
/** Far longer than a busy computer needs to start it. An output's first connection waits a little longer still. */
const HUNG_MS = 15_000

export type RelayWorker = Pick<UtilityProcess, 'postMessage' | 'kill' | 'on'>

interface Relay {
  readonly context: BroadcastIngestContext
  readonly opened: PromiseWithResolvers<readonly string[]>
  transport: BroadcastTransportObservationV1 | null
}

/**
 * All relays run in one process of their own, from the first stream until a while after the last: what leaves for the
 * platforms doesn't pass through the process that answers the creator's clicks. When it dies, or is ended because it hangs,
 * each output's connection closes, and is made anew like any other.
 */
export class RelayProcess {
  readonly #launch: () => RelayWorker
  readonly #relays = new Map<number, Relay>()
  #worker: RelayWorker | undefined
  #serial = 0
  #idle: NodeJS.Timeout | undefined

  constructor(launch: () => RelayWorker) {
    this.#launch = launch
  }

  readonly open: BroadcastIngestOpener = async (destination, context) => {
    const { secure } = broadcastIngestPlan(destination)
    const target = broadcastConnectionUrl(destination)
    const relay: Relay = { context, opened: Promise.withResolvers(), transport: null }
    this.#serial += 1
    const id = this.#serial
    this.#relays.set(id, relay)
    clearTimeout(this.#idle)
    this.#ask({ type: 'open', id, destination, elapsedMs: context.elapsedMs() })
    const hung = setTimeout(() => this.#end(), HUNG_MS)
    const args = await relay.opened.promise.finally(() => clearTimeout(hung))
    return {
      args,
      target,
      secure,
      get transport() {
        return relay.transport
      },
      close: (lost) => this.#close(id, lost),
    }
  }

  #ask(request: RelayRequest): void {
    this.#worker ??= this.#start()
    this.#worker.postMessage(request)
  }

  #start(): RelayWorker {
    const worker = this.#launch()
    const lose = () => {
      if (this.#worker === worker) this.#lose()
    }
    worker.on('message', (news) => this.#hear(news as RelayNews))
    worker.on('exit', lose)
    worker.on('error', lose)
    return worker
  }

  #hear(news: RelayNews): void {
    const relay = this.#relays.get(news.id)
    if (!relay) return
    if (news.type === 'opened') relay.opened.resolve(Object.freeze(news.args))
    else if (news.type === 'refused') this.#refuse(news.id)
    else {
      relay.transport = broadcastTransportObservation(news.transport)
      relay.context.onTransport?.()
    }
  }

  #refuse(id: number): void {
    this.#relays.get(id)?.opened.reject(new Error('Stream relay could not open.'))
    this.#relays.delete(id)
  }

  #end(): void {
    this.#worker?.kill()
    this.#lose()
  }

  #lose(): void {
    this.#worker = undefined
    for (const id of this.#relays.keys()) this.#refuse(id)
  }

  #close(id: number, lost = false): void {
    if (!this.#relays.delete(id)) return
    this.#ask({ type: 'close', id, lost })
    if (this.#relays.size > 0) return
    this.#idle = setTimeout(() => this.#end(), IDLE_MS).unref()
  }
}
