/*
 * Takes a creator's choice of encoder from raw input to a runtime that is staged and committed.
 * `configure` claims the broadcaster's activity, lets `#find` try the named encoder or detect one,
 * saves the settings and then stages what was tried. Other callers can take the same path in
 * parts, through `manifest`, `verify` and `stage`. `stageWith` has to be called before anything is
 * staged. A failed check is remembered until the owner changes or another failure replaces it.
 */
import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastAuthority, Broadcaster } from '../../shared/main/index.ts'
import { type BroadcastSetupStage, broadcastSetupError, broadcastSetupStage } from '../../shared/setup-error.ts'
import type { BroadcastOutputReady } from '../bridge.ts'
import { type BroadcastVideoEncoder, isBroadcastVideoEncoder } from '../encoders.ts'
import type { LocalEncoderDiagnostic } from '../local-diagnostic.ts'
import {
  type BroadcastVideoSettings,
  broadcastEncoderProbeSettings,
  validateBroadcastVideoSettings,
} from '../video-settings.ts'
import { detectBroadcastEncoder } from './encoder-detection.ts'
import { encoderPlace } from './encoder-place.ts'
import {
  BroadcastLocalDiagnosticError,
  localDiagnosticFromError,
  preflightBroadcastRuntime,
  programRunner,
  unsupportedPlatform,
} from './preflight.ts'
import { commit, type StagedRuntime } from './runtime-initialization.ts'
import { type BroadcastRuntimeManifest, bundledBroadcastRuntime } from './runtime-manifest.ts'
import type { VerifiedBroadcastRuntime } from './services.ts'
import { BroadcastVideoSettingsStore } from './video-settings-store.ts'

/** Takes a verified encoder over for whatever streams and records. `guard` throws once it is no longer wanted. */
export type StageRuntime = (
  manifest: BroadcastRuntimeManifest,
  verified: VerifiedBroadcastRuntime,
  owner: BroadcastAuthority,
  guard: () => void,
) => Promise<StagedRuntime>

/**
 * `verified` comes from checking `manifest`, and both carry the video settings, so whoever
 * replaces these must do it in both.
 */
interface Tried {
  manifest: BroadcastRuntimeManifest
  verified: VerifiedBroadcastRuntime
}

/** Finds out which encoder works on this computer, and hands it to those who need one. */
export class EncoderSetup {
  readonly #core: Core
  readonly #broadcaster: Broadcaster
  readonly #place: ReturnType<typeof encoderPlace>
  /**
   * By creator id, so that later calls for the same creator share one store.
   */
  readonly #stores = new Map<string, BroadcastVideoSettingsStore>()
  #stage: StageRuntime | undefined
  #lastCheck: LocalEncoderDiagnostic | null = null
  #configuring: AbortController | undefined

  constructor(core: Core, broadcaster: Broadcaster) {
    this.#core = core
    this.#broadcaster = broadcaster
    this.#place = encoderPlace(core)
    // What was found out under one owner is dropped with it, so `localCheck` gives null until a
    // check fails again.
    broadcaster.owner.changed.add(() => {
      this.#lastCheck = null
    })
  }

  /** In development, another program does the encoder's work. */
  get standIn(): boolean {
    return this.#place.standIn
  }

  /** Why the last check of this session failed. */
  get localCheck(): LocalEncoderDiagnostic | null {
    return this.#lastCheck
  }

  stageWith(stage: StageRuntime): void {
    this.#stage = stage
  }

  videoSettings(creatorId: string): BroadcastVideoSettingsStore {
    const known = this.#stores.get(creatorId) ?? new BroadcastVideoSettingsStore(this.#core, creatorId)
    this.#stores.set(creatorId, known)
    return known
  }

  /** The installed encoder, as these settings want it. */
  async manifest(videoSettings: BroadcastVideoSettings): Promise<BroadcastRuntimeManifest> {
    const recordings = join(this.#core.host.folders.videos, 'QIV Tavrin')
    // `videoSettings` comes last, so it wins over a field of that name in the bundled manifest.
    return { ...(await bundledBroadcastRuntime(this.#place, recordings, videoSettings.encoder)), videoSettings }
  }

  /** `onAir`: a stream runs meanwhile, and comes before what is tried here. */
  async verify(
    manifest: BroadcastRuntimeManifest,
    signal: AbortSignal,
    { canvases, onAir }: { canvases?: readonly BroadcastCanvas[]; onAir?: boolean } = {},
  ): Promise<VerifiedBroadcastRuntime> {
    const { platform } = this.#place
    const execute = programRunner(this.#core.programs, onAir)
    try {
      // The `await` has to stay: without it a rejection would bypass the catch, and `#lastCheck`
      // would not learn of it.
      return await preflightBroadcastRuntime(manifest, { platform, execute, signal, ...(canvases && { canvases }) })
    } catch (error) {
      this.#lastCheck = localDiagnosticFromError(error)
      throw error
    }
  }

  async stage({ manifest, verified }: Tried, guard: () => void): Promise<StagedRuntime> {
    if (!this.#stage) throw new Error('Nothing here needs an encoder.')
    return this.#stage(manifest, verified, this.#broadcaster.owner.authority, guard)
  }

  /** Whoever chose an encoder has left the page, and would never hear what became of it. */
  cancel(): void {
    // Aborts the signal that the probes were given and makes `guard` throw from then on. Before
    // the first `configure` there is nothing to abort.
    this.#configuring?.abort()
  }

  /** Tries what the creator chose, and saves it only once it works. */
  async configure(input: unknown): Promise<BroadcastOutputReady> {
    const { owner, activity } = this.#broadcaster
    const sender = owner.sender()
    // While one of these runs, no claim is even tried. Both ways of having no lock end in the same
    // error, before the `try`, so there is nothing to release.
    const lock = activity.runs('preview', 'live', 'recording') ? undefined : activity.claim()
    if (!lock) throw broadcastSetupError('configuration')
    const check = owner.checkOf(sender)
    // An aborted controller stays aborted, so each call needs a new one.
    this.#configuring = new AbortController()
    const signal = AbortSignal.any([lock.signal, this.#configuring.signal])
    const guard = () => {
      signal.throwIfAborted()
      check()
    }
    // Names the step to blame for an error that doesn't say so itself: "encoder" until `#find` has
    // returned, "configuration" after that.
    let stage: BroadcastSetupStage = 'encoder'
    try {
      const { manifest, verified } = await this.#find(input, signal)
      // Whatever fails now, such as a full disk, is no fault of the encoder.
      stage = 'configuration'
      guard()
      const videoSettings = await this.videoSettings(sender.creatorId).save(verified.videoSettings, guard)
      // `save` may return other settings than it was given, so both halves take over what it
      // returned.
      const tried = { manifest: { ...manifest, videoSettings }, verified: { ...verified, videoSettings } }
      commit(await this.stage(tried, guard))
      return { ready: true, encoder: verified.encoder, videoSettings }
    } catch (error) {
      // An error that already carries a diagnostic or a setup stage passes unchanged, since
      // wrapping it would hide the more exact reason.
      if (localDiagnosticFromError(error) || broadcastSetupStage(error)) throw error
      throw broadcastSetupError(stage)
    } finally {
      lock.release()
    }
  }

  async #find(input: unknown, signal: AbortSignal): Promise<Tried> {
    const { encoder: choice, settings: wanted } = record(input)
    // An encoder named inside the settings is dropped here; `choice` alone decides, and `#try`
    // puts the encoder back in.
    const settings = validateBroadcastVideoSettings({ ...record(wanted), encoder: undefined })
    if (isBroadcastVideoEncoder(choice)) return this.#try(choice, settings, 'explicit', signal)
    if (choice !== 'auto') throw broadcastSetupError('encoder')
    const probe = (encoder: BroadcastVideoEncoder, until: AbortSignal) => this.#try(encoder, settings, 'auto', until)
    try {
      // What the probe returned comes back under `verified`, so this is the whole pair of manifest
      // and result.
      return (await detectBroadcastEncoder(probe, signal, { software: true })).verified
    } catch (error) {
      // Only a timeout becomes a diagnostic. It names no encoder, since the time ran out for the
      // search as a whole. An abort by `cancel` is no TimeoutError and passes through.
      if (!isTimeout(error)) throw error
      const late = new BroadcastLocalDiagnosticError(detectionTimedOut)
      this.#lastCheck = late.diagnostic
      throw late
    }
  }

  async #try(
    encoder: BroadcastVideoEncoder,
    settings: BroadcastVideoSettings,
    choice: 'auto' | 'explicit',
    signal: AbortSignal,
  ): Promise<Tried> {
    // The catch covers the manifest alone; what `verify` throws below keeps its own diagnostic. An
    // unsupported platform is named first, and anything else counts as a faulty installation.
    const manifest = await this.manifest(broadcastEncoderProbeSettings(settings, encoder, choice)).catch(() => {
      // Where the encoder can't work, none is installed either.
      throw unsupportedPlatform(this.#place.platform, encoder) ?? broadcastSetupError('installation')
    })
    return { manifest, verified: await this.verify(manifest, signal) }
  }
}

const detectionTimedOut = { version: 1, stage: 'generated-probe', reason: 'process-timeout', encoder: null } as const
const isTimeout = (error: unknown) => error instanceof DOMException && error.name === 'TimeoutError'
