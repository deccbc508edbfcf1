import type { BroadcastLiveRoute } from '../../destinations/routes.ts'
import { type BroadcastCanvas, MAX_BROADCAST_OUTPUTS } from '../../shared/canvas.ts'
import type { BroadcastDestination } from '../../shared/ingest.ts'
import { type BroadcastLiveState, neverLive } from '../../shared/live-state.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import type { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import type { LiveStream } from './live-stream.ts'
import { BroadcastSeparateSession } from './separate-session.ts'
import type { BroadcastLiveSessionOptions } from './services.ts'
import { BroadcastSharedSession } from './shared-session.ts'

/** The one way to go live with one encoder: start, add, change and stop, one stream after the other. */
export class BroadcastLiveSession {
  readonly #options: BroadcastLiveSessionOptions
  #attempt = 0
  #stream: LiveStream | undefined

  constructor(options: BroadcastLiveSessionOptions) {
    this.#options = options
  }

  /** Something runs, or nobody knows whether it still does: neither encoder nor outputs may change. */
  get needsClose(): boolean {
    return this.#stream?.needsClose ?? false
  }

  get state(): BroadcastLiveState {
    return this.#stream?.state ?? structuredClone(neverLive)
  }

  /** One output, whose encoder publishes by itself. */
  start(planId: string, destination: BroadcastDestination, consent: boolean): BroadcastLiveState {
    const only = { id: 'primary', name: 'Stream', canvas: 'landscape', enabled: true, platform: 'custom' } as const
    return this.startRoutes(planId, [{ ...only, destination }], consent)
  }

  /** `shared`: one encoder feeds all outputs of a canvas. Without it, each output has its own. */
  startRoutes(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    consent: boolean,
    delivery?: BroadcastDeliveryAttempt,
    shared = false,
  ): BroadcastLiveState {
    this.#options.check()
    if (consent !== true) throw new Error('Confirm your prepared stream before going live.')
    if (this.needsClose) throw new Error('Stop active output before starting a new broadcast.')
    if (routes.length === 0 || routes.length > MAX_BROADCAST_OUTPUTS) throw new Error('Choose one to six outputs.')
    if (new Set(routes.map(({ id }) => id)).size < routes.length) throw new Error('Choose distinct outputs.')
    this.#attempt += 1
    const Stream = shared ? BroadcastSharedSession : BroadcastSeparateSession
    const stream = new Stream(this.#options, this.#attempt)
    this.#stream = stream
    return stream.start(planId, routes, delivery)
  }

  /** Starts with one canvas, or adds it to the stream that runs. */
  async startCanvas(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    consent: boolean,
    delivery?: BroadcastDeliveryAttempt,
  ): Promise<BroadcastLiveState> {
    this.#options.check()
    const canvases = new Set(routes.map(({ canvas }) => canvas))
    if (consent !== true || canvases.size !== 1) throw new Error('Choose one canvas to start.')
    if (this.#stream?.needsClose) return this.#stream.startCanvas(planId, routes, delivery)
    return this.startRoutes(planId, routes, consent, delivery, true)
  }

  async stopCanvas(canvas: BroadcastCanvas): Promise<void> {
    await this.#stream?.stopCanvas(canvas)
  }

  async stop(id?: string, reason: BroadcastStopReason = 'user-stop'): Promise<void> {
    if (id !== undefined && !this.#stream) throw new Error('Choose an active output.')
    await this.#stream?.stop(id, reason)
  }

  async take(sceneId: string, canvas?: BroadcastCanvas): Promise<void> {
    if (!this.#stream) throw new Error('Wait for the previous scene change.')
    await this.#stream.take(sceneId, canvas)
  }

  /** Stops everything once the stream belongs to nobody any more. */
  enforceAccess(): void {
    if (!this.needsClose) return
    try {
      this.#options.check()
    } catch {
      this.stop(undefined, 'access-check-failed').catch(() => {})
    }
  }

  close(): Promise<void> {
    return this.stop(undefined, 'session-close')
  }

  clearSoundObservations(): void {
    this.#stream?.clearSoundObservations()
  }
}
