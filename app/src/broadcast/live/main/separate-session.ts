/*
 * Runs a stream in which each route has its own BroadcastLiveOutput, fed through a lease of the
 * shared hub under the route's id. start checks the platform profiles and hands build and undo to
 * the base class, which makes the encoders on a later turn. State changes of the encoders lead to
 * evaluate, which closes the source once the preparation is over and no encoder needs closing. The
 * state is computed from the encoders whenever it is read, so nothing has to be kept in step with
 * them.
 */
import { broadcastBandwidthTest } from '../../destinations/destination.ts'
import { broadcastIngestPlan } from '../../destinations/ingest-plan.ts'
import { validateBroadcastPlatformProfiles } from '../../destinations/platforms.ts'
import type { BroadcastLiveRoute } from '../../destinations/routes.ts'
import { BroadcastLiveOutput } from '../../encoding/main/index.ts'
import { broadcastVideoProfile } from '../../encoding/video-settings.ts'
import { type BroadcastCanvas, isBroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastLiveOutputState, BroadcastLiveState } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import type { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import { LiveStream } from './live-stream.ts'
import type { BroadcastSourceHub } from './source-hub.ts'

/** Of several phases, the first of these is that of the whole. */
const WEIGHT: readonly BroadcastLivePhase[] = ['unconfirmed', 'live', 'stopping', 'starting', 'failed']

interface Output {
  readonly route: BroadcastLiveRoute
  readonly encoder: BroadcastLiveOutput
}

/** A stream in which every output has an encoder of its own, which publishes by itself and never connects anew. */
export class BroadcastSeparateSession extends LiveStream {
  #outputs: Output[] = []
  #sceneFailed = false

  get needsClose(): boolean {
    // A source that is still open counts even without encoders, for instance while a preparation
    // is being undone.
    return Boolean(this.opening || this.source) || this.#outputs.some(({ encoder }) => encoder.needsClose)
  }

  get state(): BroadcastLiveState {
    const outputs = this.#outputs.map((output) => this.#row(output))
    const phases = outputs.map(({ phase }) => phase)
    // No encoders exist during most of the preparation, so without this the phase would read
    // 'idle'.
    if (this.opening) phases.push('starting')
    if (this.#sceneFailed || this.preparation?.failure) phases.push('failed')
    const { soundObservation } = this
    const soundAssociations = this.#outputs.flatMap(({ route, encoder }, index) => {
      const heard = encoder.soundReference
      // A sound reference is listed only while its lease is held and its generation matches the
      // current observation; one from an older generation would describe other sound.
      const fed = this.hub?.ownsLease(route.id) && heard?.generation === soundObservation?.generation
      return heard && fed ? [{ output: index + 1, ...heard }] : []
    })
    // Phases of 'failed' and 'live' together give 'live', which stands earlier in WEIGHT. 'idle'
    // isn't in the list, so it is what remains when nothing matches.
    return {
      phase: WEIGHT.find((phase) => phases.includes(phase)) ?? 'idle',
      live: outputs.some(({ live }) => live),
      liveSince: this.liveSince,
      maximumSeconds: null,
      attempt: this.attempt,
      outputs,
      ...(this.preparation && { diagnostic: { ...this.preparation } }),
      soundObservation,
      soundAssociations,
    }
  }

  start(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): BroadcastLiveState {
    // Comes first because it may throw, and at this point nothing has been opened that would need
    // undoing.
    validateBroadcastPlatformProfiles(routes, this.settings)
    this.prepareLater({
      planId,
      canvases: routes.map(({ canvas }) => canvas),
      leases: routes.map(({ id }) => id),
      delivery,
      build: (hub) => {
        // All encoders are made and stored before the first one starts. If a later start throws,
        // undo finds every one of them in the list.
        this.#outputs = routes.map((route) => ({ route, encoder: this.#createEncoder(hub, route, delivery) }))
        for (const { route, encoder } of this.#outputs) encoder.start(planId, route.destination, true)
      },
      undo: async (reason) => {
        // Rejections are ignored here; needsClose of each encoder gives the answer that decides
        // whether the source may be closed.
        await Promise.allSettled(this.#outputs.map(({ encoder }) => encoder.stop(reason)))
        return !this.#outputs.some(({ encoder }) => encoder.needsClose)
      },
    })
    return this.state
  }

  async startCanvas(): Promise<never> {
    throw new Error('Stop the current output before changing encoding mode.')
  }

  async stopCanvas(canvas: BroadcastCanvas): Promise<void> {
    if (!isBroadcastCanvas(canvas)) throw new Error('Choose Landscape or Portrait.')
    const outputs = this.#outputs.filter(({ route }) => route.canvas === canvas)
    await this.#end(outputs, 'user-stop', 'Canvas shutdown is unconfirmed. Keep Tavrin open.')
  }

  async stop(id?: string, reason: BroadcastStopReason = 'user-stop'): Promise<void> {
    if (id !== undefined) {
      // Ending one output leaves the abort signal and stopReason alone, so the others run on. If
      // it was the last, evaluate closes the source.
      const output = this.#outputs.find(({ route }) => route.id === id)
      if (!output) throw new Error('Choose an active output.')
      await output.encoder.stop(reason).finally(() => this.evaluate())
      return
    }
    if (reason === 'scene-change-failed') this.#sceneFailed = true
    this.stopReason ??= reason
    // The abort comes before the wait, so that a pending verification or opening is broken off.
    // The outputs are read after the wait, which includes encoders built in the meantime.
    this.abort.abort()
    await this.opening?.catch(() => {})
    await this.#end(this.#outputs, reason, 'An encoder shutdown is unconfirmed. Keep Tavrin open.')
  }

  /** An encoder gives its share of the source back by itself. */
  protected evaluate(): void {
    // During preparation the source may be open before any encoder exists, and without the first
    // condition it would be closed under the encoders about to be built.
    if (!this.opening && !this.#outputs.some(({ encoder }) => encoder.needsClose)) this.closeSource()
    this.options.onState()
  }

  async #end(outputs: readonly Output[], reason: BroadcastStopReason, doubt: string): Promise<void> {
    // Waits for all encoders even if one rejects, and evaluates before throwing, so that the state
    // is reported in either case.
    const ends = await Promise.allSettled(outputs.map(({ encoder }) => encoder.stop(reason)))
    this.evaluate()
    if (ends.some(({ status }) => status === 'rejected')) throw new Error(doubt)
  }

  #createEncoder(
    hub: BroadcastSourceHub,
    { id, canvas }: BroadcastLiveRoute,
    attempt?: BroadcastDeliveryAttempt,
  ): BroadcastLiveOutput {
    const { runtime, programs, check, onLive, openIngest } = this.options
    const delivery = attempt?.observerFor(id)
    return new BroadcastLiveOutput({
      runtime,
      programs,
      check,
      // All outputs of a start were checked at once.
      verify: async () => {},
      // The source is already open, so an encoder takes its lease from the hub. The id must be
      // among the leases that start named.
      openOutput: async () => hub.lease(id, canvas),
      ingest: { open: openIngest, check: broadcastIngestPlan, asksForTest: broadcastBandwidthTest },
      ...(delivery && { delivery }),
      onState: () => this.evaluate(),
      onLive,
    })
  }

  #row({ route, encoder }: Output): BroadcastLiveOutputState {
    const { id, name, platform, canvas } = route
    return {
      id,
      name,
      ...(platform && { platform }),
      canvas,
      videoProfile: broadcastVideoProfile(this.settings, canvas),
      ...encoder.state,
      reconnect: null,
    }
  }
}
