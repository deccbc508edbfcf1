import { randomUUID } from 'node:crypto'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { BroadcastDestinations } from '../../destinations/main/index.ts'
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
import { type BroadcastLiveStateEvent, liveBridge } from '../bridge.ts'
import { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import { BroadcastLiveSession } from './live-session.ts'

export type { BroadcastLiveSession }

/** What can be streamed, from whoever prepares it. */
export interface PreparedOutputs {
  /** The canvases of a prepared plan. Throws the creator's sentence for one that isn't ready. */
  modeOf(planId: string): BroadcastCanvas | 'dual'
  open(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
}

/** Whoever records takes over the encoder that streams, and gives it back when that comes to nothing. */
export interface RuntimeUser {
  configure(runtime: VerifiedBroadcastRuntime): Promise<void>
  restore(): void
}

export interface BroadcastLive {
  /** Of the encoder that was made ready last. */
  readonly session: BroadcastLiveSession | undefined
  /** The encoder is ready for whoever broadcasts now. */
  readonly ready: VerifiedBroadcastRuntime | undefined
  readonly changed: Listeners<BroadcastLiveStateEvent>
  /** An output is live for the first time: whoever must be ready for a live stream hears its lifecycle's id. */
  readonly connected: Listeners<string>
  provideOutputs(outputs: PreparedOutputs): void
  provideRuntimeUser(user: RuntimeUser): void
}

interface Committed {
  readonly session: BroadcastLiveSession
  readonly runtime: VerifiedBroadcastRuntime
  readonly owner: BroadcastAuthority
}

export function startLive(
  core: Core,
  { owner, activity }: Broadcaster,
  { encoding, destinations }: { encoding: BroadcastEncoding; destinations: BroadcastDestinations },
): BroadcastLive {
  const changed = new Listeners<BroadcastLiveStateEvent>()
  const connected = new Listeners<string>()
  const attempts = new Map<string, BroadcastDeliveryAttempt>()
  let outputs: PreparedOutputs | undefined
  let runtimeUser: RuntimeUser | undefined
  let committed: Committed | undefined
  /** The session for which that encoder counts as ready. */
  let readyFor = ''

  const session = () => committed?.session
  const ready = () => (readyFor !== '' && readyFor === owner.authority.sessionId ? committed?.runtime : undefined)
  activity.provide('live', () => session()?.needsClose ?? false)

  function forgetAttempts(): void {
    for (const attempt of attempts.values()) attempt.invalidate()
    attempts.clear()
  }

  owner.changed.add(() => {
    forgetAttempts()
    readyFor = ''
    session()?.clearSoundObservations()
    session()?.enforceAccess()
  })
  core.status.changed.add(() => session()?.enforceAccess())
  core.quit.beforeQuitClose('live session', {
    needed: () => session()?.needsClose ?? false,
    close: async () => session()?.close(),
  })

  function openSession(
    manifest: BroadcastRuntimeManifest,
    runtime: VerifiedBroadcastRuntime,
    of: BroadcastAuthority,
  ): BroadcastLiveSession {
    const lifecycleId = randomUUID()
    const check = owner.checkOf(of)
    const { creatorId, sessionId } = of
    const made: BroadcastLiveSession = new BroadcastLiveSession({
      runtime,
      programs: core.programs,
      check,
      async verifyRoutes(signal, canvases) {
        await encoding.verify(manifest, signal, canvases)
        check()
      },
      openOutput: (planId, signal) => outputs!.open(planId, signal),
      onState() {
        const { attempt, phase, live } = made.state
        const ended = !made.needsClose && (phase === 'idle' || phase === 'failed')
        const event = { creatorId, sessionId, lifecycleId, attempt, phase, live, ended }
        core.bridge.push(liveBridge.onBroadcastLiveState, event)
        void changed.tell(event)
      },
      onLive() {
        check()
        void connected.tell(lifecycleId)
        core.bridge.push(liveBridge.onBroadcastLiveConnected, { creatorId, sessionId })
      },
    })
    return made
  }

  encoding.stageWith(async (manifest, verified, of, guard): Promise<StagedRuntime> => {
    guard()
    const refuse = () => {
      if (activity.runs('preview', 'live', 'recording')) throw new Error('Stop output first.')
    }
    refuse()
    const before = committed
    readyFor = ''
    const rollback = () => {
      committed = before
      runtimeUser?.restore()
    }
    try {
      await runtimeUser?.configure(verified)
      guard()
      owner.checkOf(of)()
    } catch (error) {
      rollback()
      throw error
    }
    return {
      rollback,
      commit() {
        guard()
        // A stream may have begun while the recorder took the encoder over.
        refuse()
        committed = { session: openSession(manifest, verified, of), runtime: verified, owner: of }
        readyFor = of.sessionId
      },
    }
  })

  async function start(input: unknown): Promise<BroadcastLiveState> {
    owner.sender()
    const { planId, consent, canvas } = record(input)
    const live = readySession()
    if (!outputs || typeof planId !== 'string') throw new Error('Prepare the saved output scenes first.')
    const mode = outputs.modeOf(planId)
    if (canvas !== undefined && !isBroadcastCanvas(canvas)) throw new Error('Choose Landscape or Portrait.')
    const enabled = await destinations.routes().resolve()
    const routes = canvas ? enabled.filter((route) => route.canvas === canvas) : enabled
    if (mode !== 'dual' && routes.some((route) => route.canvas !== mode)) {
      throw new Error('Select Dual canvas to use outputs with different orientations.')
    }
    owner.sender()
    // While the outputs were read, another encoder may have taken this one's place, or a recording may have begun.
    if (readySession() !== live) throw new Error(notReady)
    if (routes.length === 0) throw new Error('Enable at least one destination for this canvas.')
    if (!canvas && live.needsClose) throw new Error('Stop active output before starting a new broadcast.')

    if (!canvas || !live.needsClose) forgetAttempts()
    const attempt = new BroadcastDeliveryAttempt(routes)
    try {
      const agreed = consent === true
      const state = canvas
        ? await live.startCanvas(planId, routes, agreed, attempt)
        : live.startRoutes(planId, routes, agreed, attempt)
      const key = canvas ?? 'all'
      attempts.get(key)?.invalidate()
      attempts.set(key, attempt)
      return state
    } catch (error) {
      attempt.invalidate()
      throw error
    }
  }

  function readySession(): BroadcastLiveSession {
    const live = ready() && session()
    if (!live || activity.settingUp || activity.runs('preview', 'recording')) throw new Error(notReady)
    return live
  }

  core.bridge.handle(liveBridge.startBroadcastLive, start)
  core.bridge.handle(liveBridge.stopBroadcastLive, async () => {
    owner.sender()
    await session()?.stop()
  })
  core.bridge.handle(liveBridge.stopBroadcastCanvas, async (canvas) => {
    owner.sender()
    await session()?.stopCanvas(canvas)
  })
  core.bridge.handle(liveBridge.takeBroadcastLive, async (sceneId, canvas) => {
    owner.sender()
    await session()?.take(sceneId, canvas)
  })

  return {
    get session() {
      return session()
    },
    get ready() {
      return ready()
    },
    changed,
    connected,
    provideOutputs(provided) {
      outputs = provided
    },
    provideRuntimeUser(user) {
      runtimeUser = user
    },
  }
}

const notReady = 'Verify output settings and stop any separate recording first.'
