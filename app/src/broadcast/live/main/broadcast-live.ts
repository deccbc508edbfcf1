import { randomUUID } from 'node:crypto'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { BroadcastDestinations } from '../../destinations/main/index.ts'
import { type BroadcastLiveRoute, broadcastRouteSummaries } from '../../destinations/routes.ts'
import type {
  BroadcastEncoding,
  BroadcastRuntimeManifest,
  StagedRuntime,
  VerifiedBroadcastRuntime,
} from '../../encoding/main/index.ts'
import { type BroadcastCanvas, isBroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastLiveState } from '../../shared/live-state.ts'
import type { BroadcastAuthority, Broadcaster } from '../../shared/main/index.ts'
import { type BroadcastLiveStateEvent, type BroadcastOnAir, liveBridge } from '../bridge.ts'
import { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import { BroadcastLiveSession } from './live-session.ts'

/** What can be streamed, from whoever prepares it. */
export interface PreparedOutputs {
  /** The canvases and the projects of a prepared plan. Throws the creator's sentence for one that isn't ready. */
  planOf(planId: string): { mode: BroadcastCanvas | 'dual'; snapshot: OverlayStudioConfig }
  open(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
}

/** Whoever records takes over the encoder that streams, and gives it back when that comes to nothing. */
export interface RuntimeUser {
  configure(runtime: VerifiedBroadcastRuntime): Promise<void>
  restore(): void
}

export interface BroadcastLiveParts {
  readonly encoding: BroadcastEncoding
  readonly destinations: BroadcastDestinations
}

interface Committed {
  readonly session: BroadcastLiveSession
  readonly creatorId: string
  readonly runtime: VerifiedBroadcastRuntime
}

const notReady = 'Verify output settings and stop any separate recording first.'

/** Who may go live now, with which encoder, and the session in which they do. */
export class BroadcastLive {
  readonly changed = new Listeners<BroadcastLiveStateEvent>()
  /** An output is live for the first time: whoever must be ready for a live stream hears its lifecycle's id. */
  readonly connected = new Listeners<string>()
  readonly #core: Core
  readonly #broadcaster: Broadcaster
  readonly #parts: BroadcastLiveParts
  readonly #attempts = new Map<string, BroadcastDeliveryAttempt>()
  #outputs: PreparedOutputs | undefined
  #runtimeUser: RuntimeUser | undefined
  #committed: Committed | undefined
  #onAir: BroadcastOnAir | undefined
  /** The session of the creator for whom that encoder counts as ready. */
  #readyFor = ''

  constructor(core: Core, broadcaster: Broadcaster, parts: BroadcastLiveParts) {
    this.#core = core
    this.#broadcaster = broadcaster
    this.#parts = parts
    broadcaster.owner.changed.add(() => this.#changeOwner())
    core.status.changed.add(() => this.session?.enforceAccess())
    parts.encoding.stageWith((...staged) => this.#stage(...staged))
  }

  /** Of the encoder that was made ready last. */
  get session(): BroadcastLiveSession | undefined {
    return this.#committed?.session
  }

  /** How the stream goes, or how the last one went. Once it has ended, that is no news for another creator. */
  get state(): BroadcastLiveState | undefined {
    if (!this.#committed) return undefined
    const { session, creatorId } = this.#committed
    const isOwn = creatorId === this.#broadcaster.owner.authority.creatorId
    return isOwn || session.needsClose ? session.state : undefined
  }

  /** The encoder is ready for whoever broadcasts now. */
  get ready(): VerifiedBroadcastRuntime | undefined {
    const { sessionId } = this.#broadcaster.owner.authority
    return this.#readyFor !== '' && this.#readyFor === sessionId ? this.#committed?.runtime : undefined
  }

  /** What its viewers see, for the creator in force. */
  get onAir(): BroadcastOnAir | undefined {
    const isOwn = this.#committed?.creatorId === this.#broadcaster.owner.authority.creatorId
    return isOwn && this.session?.needsClose ? this.#onAir : undefined
  }

  provideOutputs(outputs: PreparedOutputs): void {
    this.#outputs = outputs
  }

  provideRuntimeUser(user: RuntimeUser): void {
    this.#runtimeUser = user
  }

  /** Takes a plan on air as the window asks: all of it, or one canvas more. */
  async start(input: unknown): Promise<BroadcastLiveState> {
    const { owner } = this.#broadcaster
    owner.sender()
    const { planId, consent, canvas } = record(input)
    const session = this.#readySession()
    if (!this.#outputs || typeof planId !== 'string') throw new Error('Prepare the saved output scenes first.')
    const { mode, snapshot } = this.#outputs.planOf(planId)
    if (canvas !== undefined && !isBroadcastCanvas(canvas)) throw new Error('Choose Landscape or Portrait.')
    const routes = await this.#routesOf(mode, canvas)
    owner.sender()
    // While the outputs were read, another encoder may have taken this one's place, or a recording may have begun.
    if (this.#readySession() !== session) throw new Error(notReady)
    if (routes.length === 0) throw new Error('Enable at least one destination for this canvas.')
    if (!canvas && session.needsClose) throw new Error('Stop active output before starting a new broadcast.')

    if (!canvas || !session.needsClose) this.#forgetAttempts()
    const before = this.onAir
    const formats = new Set([...(before?.formats ?? []), ...routes.map((route) => route.canvas)])
    this.#onAir = { projects: snapshot, formats: [...formats] }
    const attempt = new BroadcastDeliveryAttempt(routes)
    try {
      const agreed = consent === true
      const state = canvas
        ? await session.startCanvas(planId, routes, agreed, attempt)
        : session.startRoutes(planId, routes, agreed, attempt, true)
      const key = canvas ?? 'all'
      this.#attempts.get(key)?.invalidate()
      this.#attempts.set(key, attempt)
      return state
    } catch (error) {
      attempt.invalidate()
      this.#onAir = before
      throw error
    }
  }

  async #routesOf(mode: BroadcastCanvas | 'dual', canvas?: BroadcastCanvas): Promise<BroadcastLiveRoute[]> {
    const enabled = await this.#parts.destinations.routes().resolve()
    const routes = canvas ? enabled.filter((route) => route.canvas === canvas) : enabled
    if (mode !== 'dual' && routes.some((route) => route.canvas !== mode)) {
      throw new Error('Select Dual canvas to use outputs with different orientations.')
    }
    if (broadcastRouteSummaries(routes).some(({ sameStreamAs }) => sameStreamAs !== undefined)) {
      throw new Error('Use a distinct stream endpoint for each output.')
    }
    return routes
  }

  #readySession(): BroadcastLiveSession {
    const { activity } = this.#broadcaster
    const session = this.ready && this.session
    if (!session || activity.settingUp || activity.runs('preview', 'recording')) throw new Error(notReady)
    return session
  }

  #forgetAttempts(): void {
    for (const attempt of this.#attempts.values()) attempt.invalidate()
    this.#attempts.clear()
  }

  #changeOwner(): void {
    this.#forgetAttempts()
    this.#readyFor = ''
    this.session?.clearSoundObservations()
    this.session?.enforceAccess()
  }

  /** Takes a new encoder, unless something still runs with the old one. */
  async #stage(
    manifest: BroadcastRuntimeManifest,
    runtime: VerifiedBroadcastRuntime,
    of: BroadcastAuthority,
    guard: () => void,
  ): Promise<StagedRuntime> {
    const { owner, activity } = this.#broadcaster
    const refuse = () => {
      if (activity.runs('preview', 'live', 'recording')) throw new Error('Stop output first.')
    }
    guard()
    refuse()
    const before = this.#committed
    this.#readyFor = ''
    const rollback = () => {
      this.#committed = before
      this.#runtimeUser?.restore()
    }
    try {
      await this.#runtimeUser?.configure(runtime)
      guard()
      owner.checkOf(of)()
    } catch (error) {
      rollback()
      throw error
    }
    return {
      rollback,
      commit: () => {
        guard()
        // A stream may have begun while the recorder took the encoder over.
        refuse()
        const session = this.#openSession(manifest, runtime, of)
        this.#committed = { session, creatorId: of.creatorId, runtime }
        this.#readyFor = of.sessionId
      },
    }
  }

  #openSession(
    manifest: BroadcastRuntimeManifest,
    runtime: VerifiedBroadcastRuntime,
    of: BroadcastAuthority,
  ): BroadcastLiveSession {
    const { programs, bridge } = this.#core
    const { creatorId, sessionId } = of
    const lifecycleId = randomUUID()
    const check = this.#broadcaster.owner.checkOf(of)
    const made: BroadcastLiveSession = new BroadcastLiveSession({
      runtime,
      programs,
      check,
      verifyRoutes: async (signal, canvases) => {
        await this.#parts.encoding.verify(manifest, signal, { canvases, onAir: made.state.live })
        check()
      },
      openOutput: (planId, signal) => this.#outputs!.open(planId, signal),
      openIngest: this.#parts.destinations.openIngest,
      onState: () => {
        const { attempt, phase, live } = made.state
        const ended = !made.needsClose && (phase === 'idle' || phase === 'failed')
        const event = { creatorId, sessionId, lifecycleId, attempt, phase, live, ended }
        bridge.push(liveBridge.onBroadcastLiveState, event)
        void this.changed.tell(event)
      },
      onLive: () => {
        check()
        void this.connected.tell(lifecycleId)
        bridge.push(liveBridge.onBroadcastLiveConnected, { creatorId, sessionId })
      },
    })
    return made
  }
}
