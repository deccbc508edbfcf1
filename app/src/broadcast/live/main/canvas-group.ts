import { randomBytes } from 'node:crypto'
import type { BroadcastLiveRoute } from '../../destinations/routes.ts'
import { BroadcastEncodedFanout, BroadcastLiveOutput, LARGEST_CHUNK } from '../../encoding/main/index.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastLiveDiagnostic, BroadcastLiveOutputState } from '../../shared/live-state.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import type { BroadcastPlanGroup } from '../shared-plan.ts'
import type { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import type { BroadcastLiveSessionOptions } from './services.ts'
import { BroadcastSharedSender } from './shared-sender.ts'
import type { BroadcastSourceHub } from './source-hub.ts'

/** The encoder never hears of a real platform: its stream goes to the outputs' own senders. */
const NOWHERE = { server: 'rtmp://127.0.0.1/unused', key: 'unused' }

export interface CanvasGroupOptions {
  readonly id: string
  readonly plan: BroadcastPlanGroup
  readonly routes: readonly BroadcastLiveRoute[]
  readonly session: BroadcastLiveSessionOptions
  readonly hub: BroadcastSourceHub
  /** The other canvas is on air already. */
  readonly joins: boolean
  readonly delivery?: BroadcastDeliveryAttempt
  /** Something of it changed. */
  changed(): void
}

interface Output {
  readonly route: BroadcastLiveRoute
  readonly sender: BroadcastSharedSender
}

/** One canvas of a stream: its encoder, and every output that the encoder feeds. */
export class CanvasGroup {
  readonly id: string
  readonly canvas: BroadcastCanvas
  readonly outputs: readonly Output[]
  readonly #options: CanvasGroupOptions
  readonly #encoder: BroadcastLiveOutput
  #stopping: Promise<void> | undefined
  #feedEnded = false
  #draining = false
  #released = false

  constructor(options: CanvasGroupOptions) {
    const { id, plan, routes, session, delivery, changed } = options
    const groupKey = randomBytes(32).toString('hex')
    const feed = new BroadcastEncodedFanout(groupKey)
    this.id = id
    this.canvas = plan.canvas
    this.#options = options
    const { runtime, programs, check, onLive, openIngest, reconnect } = session
    this.outputs = routes
      .filter((route) => plan.routeIds.includes(route.id))
      .map((route) => {
        const sender = new BroadcastSharedSender(route.id, groupKey, {
          ffmpeg: runtime.ffmpeg,
          programs,
          profile: plan.profile,
          check,
          onState: changed,
          onLive,
          openIngest,
          ...(reconnect !== undefined && { reconnect }),
        })
        feed.attach(sender.queue)
        sender.start(route.destination, delivery?.observerFor(route.id))
        return { route, sender }
      })
    feed.seal()
    this.#encoder = this.#createEncoder(feed)
  }

  /** Once every output of every new canvas waits for it. */
  start(planId: string): void {
    this.#encoder.start(planId, NOWHERE, true)
  }

  get encoder(): BroadcastLiveOutput {
    return this.#encoder
  }

  get needsClose(): boolean {
    return this.#encoder.needsClose || this.outputs.some(({ sender }) => sender.needsClose)
  }

  /** It gave its share of the source back, and nothing of it runs. */
  get over(): boolean {
    return this.#released && !this.needsClose
  }

  /** Carries what happened to one part over to the others. */
  evaluate(): void {
    const { phase, diagnostic } = this.#encoder.state
    const ended = !this.#encoder.needsClose
    const { failure } = diagnostic
    if (phase === 'live') for (const { sender } of this.outputs) sender.mediaReady()
    if (ended && this.#feedEnded && !failure && !this.#draining) {
      this.#draining = true
      for (const { sender } of this.outputs) void sender.queue.finish()
    }
    if (failure) {
      for (const { sender } of this.outputs) if (sender.needsClose) sender.failFromEncoder(diagnostic)
    }
    const wanted = this.outputs.some(({ sender }) => ['starting', 'live'].includes(sender.state.phase))
    if (!this.#stopping && (!wanted || (ended && (failure || !this.#feedEnded)))) void this.stop(this.#endedBy)
    if (!this.#released && !this.needsClose) {
      this.#released = true
      this.#options.hub.release(this.id)
    }
  }

  /** Ends the encoder and every output. Resolves when each of them has ended, or is in doubt. */
  stop(reason: BroadcastStopReason): Promise<void> {
    this.#stopping ??= (async () => {
      await Promise.resolve()
      const parts = [...this.outputs.map(({ sender }) => sender), this.#encoder]
      await Promise.allSettled(parts.map((part) => part.stop(reason)))
      this.#options.changed()
    })()
    return this.#stopping
  }

  /** What the creator is told of each output: its own way, and how the encoder fares. */
  get rows(): BroadcastLiveOutputState[] {
    const { diagnostic } = this.#encoder.state
    return this.outputs.map(({ route, sender }) => {
      const { id, name, platform, canvas } = route
      const state = sender.state
      return {
        id,
        name,
        ...(platform && { platform }),
        canvas,
        videoProfile: this.#options.plan.profile,
        ...state,
        diagnostic: { ...state.diagnostic, ...encoderReport(diagnostic) },
      }
    })
  }

  get #endedBy(): BroadcastStopReason {
    const reasons = [this.#encoder.state, ...this.outputs.map(({ sender }) => sender.state)]
    return reasons.find(({ diagnostic }) => diagnostic.stopReason)?.diagnostic.stopReason ?? 'duration-limit'
  }

  #createEncoder(feed: BroadcastEncodedFanout): BroadcastLiveOutput {
    const { session, hub, joins, changed } = this.#options
    const { runtime, programs, check } = session
    return new BroadcastLiveOutput({
      runtime,
      programs,
      check,
      joins,
      // All canvases of a start were checked at once. What is left is that no packet comes before somebody can take it.
      verify: () => Promise.all(this.outputs.map(({ sender }) => sender.opened)),
      // The share is given back here, once the outputs have ended too.
      openOutput: async () => hub.lease(this.id, this.canvas, () => hub.excuse(this.id)),
      encodedOutput: {
        write: (chunk) => {
          for (let at = 0; at < chunk.length; at += LARGEST_CHUNK) feed.write(chunk.subarray(at, at + LARGEST_CHUNK))
        },
        end: () => {
          feed.finish()
          this.#feedEnded = true
        },
      },
      onState: changed,
      onLive: changed,
    })
  }
}

function encoderReport(encoder: BroadcastLiveDiagnostic): Partial<BroadcastLiveDiagnostic> {
  const { performance, maxLatenessMs, producerFrames, repeatedFrames, overload } = encoder
  return {
    ...(performance && { performance }),
    ...(maxLatenessMs !== undefined && { maxLatenessMs }),
    ...(maxLatenessMs !== undefined && producerFrames !== undefined && { producerFrames }),
    ...(maxLatenessMs !== undefined && repeatedFrames !== undefined && { repeatedFrames }),
    ...(overload && { overload }),
  }
}
