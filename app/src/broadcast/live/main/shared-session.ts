/*
 * Runs one live stream that feeds several canvas groups from a single shared source. A start turns
 * the routes into a plan and hands the base class a build step and an undo step; the build creates
 * one group per planned canvas, each on its own numbered hub lease. A later canvas takes a shorter
 * path that checks the routes again and joins the hub already running. Groups report changes back
 * to one evaluation, which closes the source once every group is over, though never while
 * something is still opening. Stopping cancels what is opening first, then stops the groups, then
 * evaluates.
 */
import { broadcastConnectionUrl } from '../../destinations/destination.ts'
import { validateBroadcastPlatformProfiles } from '../../destinations/platforms.ts'
import type { BroadcastLiveRoute } from '../../destinations/routes.ts'
import { abortable } from '../../shared/abortable.ts'
import { type BroadcastCanvas, isBroadcastCanvas, MAX_BROADCAST_OUTPUTS } from '../../shared/canvas.ts'
import type { BroadcastLiveState } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import type { SoundAssociation, SoundObservationV1 } from '../../shared/sound-observation.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import { type BroadcastSharedPlan, broadcastSharedPlan } from '../shared-plan.ts'
import { CanvasGroup } from './canvas-group.ts'
import type { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import { LiveStream } from './live-stream.ts'
import type { BroadcastSourceHub } from './source-hub.ts'

/** Of several phases, the first of these is that of the whole. */
const WEIGHT: readonly BroadcastLivePhase[] = ['unconfirmed', 'live', 'starting', 'stopping', 'failed']

/**
 * The one canvas now joining a running stream. It has its own abort controller, so cancelling it
 * leaves the other canvas on air.
 */
interface Adding {
  readonly canvas: BroadcastCanvas
  readonly abort: AbortController
}

/**
 * A stream with one encoder for each canvas, and one sender for each output. A canvas can be added and stopped while the
 * other runs.
 */
export class BroadcastSharedSession extends LiveStream {
  #planId = ''
  /**
   * Counts the groups ever made and never goes back, so a restarted canvas gets a fresh lease id:
   * after group-0 and group-1 comes group-2.
   */
  #made = 0
  /**
   * Replaced by a new array on each change and never altered in place; the rollback in #add
   * compares against the array it held before.
   */
  #groups: CanvasGroup[] = []
  #adding: Adding | undefined
  #evaluating = false

  get needsClose(): boolean {
    // True while there is still something to shut down, be it a pending opening, a held source or
    // a group. Both stop paths rely on this kind of answer before they report success.
    return Boolean(this.opening || this.taking || this.source) || this.#groups.some(({ needsClose }) => needsClose)
  }

  get state(): BroadcastLiveState {
    const outputs = this.#groups.flatMap(({ rows }) => rows)
    // An output that is reconnecting still counts as live, so a brief loss of connection doesn't
    // end the live phase.
    const live = outputs.some((row) => row.live || row.reconnect)
    // The encoder phases matter for 'unconfirmed' alone; the other entries below look at outputs
    // or at the preparation.
    const phases = [...outputs.map(({ phase }) => phase), ...this.#groups.map(({ encoder }) => encoder.state.phase)]
    const has: Partial<Record<BroadcastLivePhase, boolean>> = {
      unconfirmed: phases.includes('unconfirmed'),
      live,
      starting: Boolean(this.opening) || outputs.some(({ phase }) => phase === 'starting'),
      stopping: outputs.some(({ phase }) => phase === 'stopping'),
      failed: Boolean(this.preparation?.failure) || outputs.some(({ phase }) => phase === 'failed'),
    }
    const { soundObservation } = this
    // With one output live and another failed the phase is 'live', since it stands earlier in
    // WEIGHT. Once the live one has ended, the same failed row makes it 'failed'. With no entry
    // true it is 'idle'.
    return {
      phase: WEIGHT.find((phase) => has[phase]) ?? 'idle',
      live,
      liveSince: this.liveSince,
      maximumSeconds: null,
      attempt: this.attempt,
      outputs,
      ...(this.preparation && { diagnostic: { ...this.preparation } }),
      soundObservation,
      soundAssociations: this.#soundAssociations(soundObservation),
    }
  }

  start(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): BroadcastLiveState {
    // Planned before anything is stored or opened, so invalid routes throw here and leave the
    // session as it was.
    const plan = this.#plan(routes)
    this.#planId = planId
    // The lease names must match the ids that #build derives from #made. Both count from 0, so the
    // first build finds its leases already there and adds none.
    this.prepareLater({
      planId,
      canvases: plan.groups.map(({ canvas }) => canvas),
      leases: plan.groups.map((_, index) => `group-${index}`),
      delivery,
      build: (hub) => this.#build(hub, plan, routes, delivery),
      // Answers true only when no group has anything left to close after the stop.
      undo: async (reason) => {
        await Promise.all(this.#groups.map((group) => group.stop(reason)))
        return !this.#groups.some(({ needsClose }) => needsClose)
      },
    })
    return this.state
  }

  async startCanvas(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): Promise<BroadcastLiveState> {
    this.options.check()
    const plan = this.#plan(routes)
    const [group, more] = plan.groups
    // The new canvas must belong to the plan already running, with a source in hand and no other
    // opening under way.
    const settled = planId === this.#planId && !this.opening && !this.taking && this.source
    // Exactly one group may be planned here: none gives no canvas to start, and a second would
    // need another lease.
    if (!group || more || !settled || this.state.phase !== 'live') {
      throw new Error('Use the current prepared scenes and wait for active output to settle.')
    }
    const { canvas } = group
    // A group of the same canvas that is over doesn't block a restart; #add drops it later.
    if (this.#groups.some((other) => other.canvas === canvas && !other.over)) {
      throw new Error('Stop this canvas and confirm shutdown before starting it again.')
    }
    this.#checkDistinct(routes)
    const adding: Adding = { canvas, abort: new AbortController() }
    this.#adding = adding
    // Deferred by one microtask so that this.opening is set before #add runs. Evaluations
    // triggered during the build then see the opening and leave the source alone.
    const opening = Promise.resolve().then(() => this.#add(adding, plan, routes, delivery))
    this.opening = opening
    this.options.onState()
    try {
      await opening
    } finally {
      if (this.#adding === adding) this.#adding = undefined
      this.opened()
    }
    return this.state
  }

  async stopCanvas(canvas: BroadcastCanvas): Promise<void> {
    if (!isBroadcastCanvas(canvas)) throw new Error('Choose Landscape or Portrait.')
    if (this.#adding?.canvas === canvas) {
      this.#adding.abort.abort()
      // The error is swallowed because startCanvas already gives it to its own caller.
      await this.opening?.catch(() => {})
    }
    // Gathered after the wait, so a group that the cancelled addition had already made is stopped
    // too.
    const groups = this.#groups.filter((group) => group.canvas === canvas)
    await Promise.all(groups.map((group) => group.stop('user-stop')))
    this.evaluate()
    if (groups.some(({ needsClose }) => needsClose)) {
      throw new Error('Canvas shutdown is unconfirmed. Keep Tavrin open.')
    }
  }

  /**
   * With an id this stops a single output; without one it ends the whole stream. The first reason
   * given for the whole is kept, whatever later calls say.
   */
  async stop(id?: string, reason: BroadcastStopReason = 'user-stop'): Promise<void> {
    if (id !== undefined) return this.#stopOutput(id, reason)
    this.stopReason ??= reason
    this.abort.abort()
    this.#adding?.abort.abort()
    // Waiting comes before stopping the groups, because the opening may still add to them.
    await this.opening?.catch(() => {})
    await Promise.all(this.#groups.map((group) => group.stop(reason)))
    // Must precede the check below: needsClose also counts the source, which evaluate closes when
    // all groups are over.
    this.evaluate()
    if (this.needsClose) throw new Error('Output shutdown is unconfirmed. Keep Tavrin open.')
  }

  #plan(routes: readonly BroadcastLiveRoute[]): BroadcastSharedPlan {
    validateBroadcastPlatformProfiles(routes, this.settings)
    return broadcastSharedPlan(routes, this.settings)
  }

  async #add(
    { canvas, abort }: Adding,
    plan: BroadcastSharedPlan,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): Promise<void> {
    const before = this.#groups
    try {
      await abortable(abort.signal, this.options.verifyRoutes(abort.signal, [canvas]))
      this.options.check()
      // Checked again because the stream may have ended while the routes were being verified.
      if (!this.hub || !this.state.live) throw new Error('The shared capture stopped before the canvas could start.')
      this.hub.validateCanvas(canvas)
      // Ended groups are dropped only after the checks, so a refused canvas keeps the rows of its
      // earlier run.
      this.#groups = this.#groups.filter(({ over }) => !over)
      this.#build(this.hub, plan, routes, delivery)
    } catch (error) {
      delivery?.invalidate()
      // Only groups made by this attempt are stopped; those in the earlier array go on
      // undisturbed.
      const made = this.#groups.filter((group) => !before.includes(group))
      await Promise.all(made.map((group) => group.stop('failure')))
      throw error
    }
  }

  /** Every output waits for its encoder before the first encoder starts. */
  #build(
    hub: BroadcastSourceHub,
    plan: BroadcastSharedPlan,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): void {
    // Worked out before the new groups are added, or they would count as running themselves.
    const joins = this.#groups.some(({ over }) => !over)
    const made = plan.groups.map((group) => {
      const id = `group-${this.#made}`
      if (!hub.ownsLease(id)) hub.addLease(id)
      this.#made += 1
      const canvasGroup = new CanvasGroup({
        id,
        plan: group,
        routes,
        session: this.options,
        hub,
        joins,
        ...(delivery && { delivery }),
        changed: () => this.evaluate(),
      })
      // Recorded one by one, so if a later group can't be made, the earlier ones are still found
      // and stopped.
      this.#groups = [...this.#groups, canvasGroup]
      return canvasGroup
    })
    for (const group of made) group.start(this.#planId)
  }

  #checkDistinct(routes: readonly BroadcastLiveRoute[]): void {
    // A sender counts as active until it needs no more closing, so one still shutting down keeps
    // its place, its id and its address.
    const active = this.#groups.flatMap(({ outputs }) => outputs.filter(({ sender }) => sender.needsClose))
    const ids = new Set(active.map(({ route }) => route.id))
    if (active.length + routes.length > MAX_BROADCAST_OUTPUTS || routes.some(({ id }) => ids.has(id))) {
      throw new Error('Choose up to six distinct active outputs.')
    }
    const addresses = new Set(active.map(({ route }) => broadcastConnectionUrl(route.destination)))
    for (const { destination } of routes) {
      const address = broadcastConnectionUrl(destination)
      if (addresses.has(address)) throw new Error('Use a distinct stream endpoint for each output.')
      // Adding each address also catches two new routes that share an endpoint, not just a clash
      // with an active one.
      addresses.add(address)
    }
  }

  async #stopOutput(id: string, reason: BroadcastStopReason): Promise<void> {
    for (const group of this.#groups) {
      const output = group.outputs.find(({ route }) => route.id === id)
      if (!output) continue
      await output.sender.stop(reason)
      // The encoder of a canvas ends with its last output.
      if (!group.outputs.some(({ sender }) => sender.needsClose)) await group.stop(reason)
      return this.evaluate()
    }
    throw new Error('Choose an active output.')
  }

  protected evaluate(): void {
    // A group may report a change while it is being evaluated. That nested call returns at once,
    // and the outer one notifies a single time at the end.
    if (this.#evaluating) return
    this.#evaluating = true
    try {
      if (!this.opening) {
        for (const group of this.#groups) group.evaluate()
        // This also holds for an empty list, so a source left without groups is closed as well.
        if (this.#groups.every(({ over }) => over)) this.closeSource()
      }
    } finally {
      this.#evaluating = false
    }
    this.options.onState()
  }

  #soundAssociations(observation: SoundObservationV1 | null): SoundAssociation[] {
    const outputs = this.#groups.flatMap((group) => group.outputs.map(({ sender }) => ({ group, sender })))
    // The index is taken before unfed outputs are left out, so numbers keep their place: if the
    // first of three isn't fed, the result names outputs 2 and 3.
    return outputs.flatMap(({ group, sender }, index) => {
      const heard = group.encoder.soundReference
      const fed = sender.needsClose && this.hub?.ownsLease(group.id) && heard?.generation === observation?.generation
      // The test for heard is needed because two missing generations would compare as equal.
      return heard && fed ? [{ output: index + 1, source: 1, generation: heard.generation, attempt: 1 }] : []
    })
  }
}
