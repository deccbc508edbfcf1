/*
 * Collects what is known of each output during one live start. An attempt holds one observer per
 * route; whoever sends the stream begins a numbered run on it and reports under that number.
 * Reports of another run are dropped, and a snapshot is given only for the current run of an
 * attempt that is still valid.
 */
import { broadcastConnectionUrl } from '../../destinations/destination.ts'
import type { BroadcastDeliveryObserver, BroadcastDestination } from '../../shared/ingest.ts'
import type { BroadcastDeliveryObservationV1 } from '../../shared/live-state.ts'
import { broadcastTransportObservation } from '../../shared/transport-observation.ts'

const nothingKnown: BroadcastDeliveryObservationV1 = Object.freeze({
  version: 1,
  targetAgreement: 'unknown',
  scheme: null,
  portClass: null,
  processSpawned: null,
  muxProgress: 'unknown',
  publicationEvidence: 'unknown',
  transport: null,
})

/** Notes in fixed words how far one output got. It holds the address, key and all, only to compare it. */
class DeliveryObserver implements BroadcastDeliveryObserver {
  readonly #expected: string
  #valid = true
  #run: number | undefined
  #record = nothingKnown

  constructor(destination: BroadcastDestination) {
    this.#expected = broadcastConnectionUrl(destination)
  }

  begin(run: number): void {
    if (!Number.isSafeInteger(run) || run < 1) return
    this.#run = run
    // The frozen blank record can be shared by all runs, since notes replace the record instead of
    // changing it.
    this.#record = nothingKnown
  }

  compareSpawnTarget(run: number, target: string): void {
    const address = URL.parse(target)
    this.#note(run, {
      targetAgreement: target === this.#expected ? 'matched' : 'mismatched',
      scheme: address?.protocol === 'rtmps:' ? 'rtmps' : 'rtmp',
      portClass: address?.port ? 'explicit' : 'default',
    })
  }

  spawned(run: number): void {
    this.#note(run, { processSpawned: true })
  }

  progress(run: number): void {
    this.#note(run, { muxProgress: 'observed' })
  }

  transport(run: number, failure: unknown): void {
    const transport = broadcastTransportObservation(failure)
    // A failure that yields no observation is passed over, so it can't wipe an earlier one.
    if (transport) this.#note(run, { transport })
  }

  closed(run: number): void {
    // The close settles what was still open: no spawn noted becomes false, and unknown progress
    // becomes absent. Progress already observed stays.
    const { processSpawned, muxProgress } = this.#record
    this.#note(run, {
      processSpawned: processSpawned ?? false,
      muxProgress: muxProgress === 'unknown' ? 'absent' : muxProgress,
    })
  }

  snapshot(run: number): BroadcastDeliveryObservationV1 | null {
    return this.#valid && run === this.#run ? { ...this.#record } : null
  }

  invalidate(): void {
    this.#valid = false
  }

  #note(run: number, news: Partial<BroadcastDeliveryObservationV1>): void {
    if (run === this.#run) this.#record = { ...this.#record, ...news }
  }
}

export interface DeliveredRoute {
  readonly id: string
  readonly destination: BroadcastDestination
}

/** What became of each output of one live start. */
export class BroadcastDeliveryAttempt {
  readonly #observers: Map<string, DeliveryObserver>

  constructor(routes: readonly DeliveredRoute[]) {
    this.#observers = new Map(routes.map(({ id, destination }) => [id, new DeliveryObserver(destination)]))
  }

  observerFor(routeId: string): BroadcastDeliveryObserver | null {
    return this.#observers.get(routeId) ?? null
  }

  /** Another start, another creator, or a start that came to nothing: its outputs tell nothing more. */
  invalidate(): void {
    // Senders may still hold their observers, so each is made invalid before the map forgets it.
    for (const observer of this.#observers.values()) observer.invalidate()
    this.#observers.clear()
  }
}
