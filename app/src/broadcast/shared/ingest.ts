import type { BroadcastDeliveryObservationV1 } from './live-state.ts'
import type { BroadcastTransportObservationV1 } from './transport-observation.ts'

/**
 * Where an output is sent. The key is a secret: only the main process and that of the relays know it, and it stands in no
 * record but this.
 */
export interface BroadcastDestination {
  server: string
  key: string
}

/**
 * The way to one platform for one program. The program publishes to this computer under a name that was made up for it,
 * and the relay puts the key in its place on the way out.
 */
export interface BroadcastIngestConnection {
  /** The program's last arguments. They hold no key. */
  readonly args: readonly string[]
  /** The address that is dialled, key and all: only to be compared, never to be told. */
  readonly target: string
  readonly secure: boolean
  /** The first failure of the connection. */
  readonly transport: BroadcastTransportObservationV1 | null
  /** `lost`: what hasn't reached the platform yet never will. */
  close(lost?: boolean): void
}

export interface BroadcastIngestContext {
  /** Since the attempt began. */
  elapsedMs(): number
  onTransport?(): void
}

export type BroadcastIngestOpener = (
  destination: BroadcastDestination,
  context: BroadcastIngestContext,
) => Promise<BroadcastIngestConnection>

/**
 * Notes how far the stream of one output got. Each call names the attempt that it speaks of; one of an earlier attempt
 * changes nothing. What fails in here never disturbs the stream.
 */
export interface BroadcastDeliveryObserver {
  begin(attempt: number): void
  compareSpawnTarget(attempt: number, target: string): void
  spawned(attempt: number): void
  progress(attempt: number): void
  transport(attempt: number, failure: BroadcastTransportObservationV1 | null): void
  closed(attempt: number): void
  snapshot(attempt: number): BroadcastDeliveryObservationV1 | null
  invalidate(): void
}
