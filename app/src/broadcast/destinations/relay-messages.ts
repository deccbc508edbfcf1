import type { BroadcastDestination } from '../shared/ingest.ts'
import type { BroadcastTransportObservationV1 } from '../shared/transport-observation.ts'

/** What the main process asks of the relays' own process. The key goes this way, and never back. */
export type RelayRequest =
  | { type: 'open'; id: number; destination: BroadcastDestination; elapsedMs: number }
  | { type: 'close'; id: number; lost: boolean }

export type RelayNews =
  /** It waits for the program that is given these arguments. */
  | { type: 'opened'; id: number; args: readonly string[] }
  | { type: 'refused'; id: number }
  | { type: 'failed'; id: number; transport: BroadcastTransportObservationV1 | null }
