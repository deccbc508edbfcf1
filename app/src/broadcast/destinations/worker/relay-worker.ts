/*
 * Runs stream relays for the parent process, keyed by the id that each request carries. An `open`
 * answers `opened` with the program's arguments, or `refused`; a `failed` may follow later. A
 * `close` gets no answer.
 */
import type { BroadcastIngestConnection } from '../../shared/ingest.ts'
import type { RelayNews, RelayRequest } from '../relay-messages.ts'
import { openBroadcastIngestRelay } from './ingest-relay.ts'

const { parentPort } = process
const relays = new Map<number, BroadcastIngestConnection>()
const tell = (news: RelayNews) => parentPort.postMessage(news)

async function open({ id, destination, elapsedMs }: Extract<RelayRequest, { type: 'open' }>): Promise<void> {
  // Carries on the sender's clock: with 5000 ms elapsed on arrival, a failure 200 ms later is told
  // at 5200.
  const begun = performance.now() - elapsedMs
  try {
    const relay = await openBroadcastIngestRelay(destination, {
      elapsedMs: () => Math.round(performance.now() - begun),
      onTransport: () => tell({ type: 'failed', id, transport: relay.transport }),
    })
    relays.set(id, relay)
    tell({ type: 'opened', id, args: relay.args })
  } catch {
    tell({ type: 'refused', id })
  }
}

parentPort.on('message', ({ data }) => {
  const request = data as RelayRequest
  if (request.type === 'open') return void open(request)
  const relay = relays.get(request.id)
  relays.delete(request.id)
  // What its program wrote before it ended has come too, and is read first.
  setImmediate(() => relay?.close(request.lost))
})
