/*
 * Carries what every kind of live stream shares: opening one source, wrapping it in a hub with a
 * lease for each encoder, and closing it again. A subclass hands its steps to prepareLater, which
 * runs them on a later turn: routes are verified, the source is opened, the canvases are validated
 * and the encoders are built. A failure at one of these steps is recorded with its stage and
 * undone. The abort signal and stopReason are shared with the subclass, whose stop can end a
 * preparation through them. Scene changes go through take, which stops the whole stream when a
 * change isn't confirmed.
 */
import type { BroadcastLiveRoute } from '../../destinations/routes.ts'
import { type BroadcastVideoSettings, defaultBroadcastVideoSettings } from '../../encoding/video-settings.ts'
import { abortable } from '../../shared/abortable.ts'
import { type BroadcastCanvas, isBroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastLiveState, BroadcastPreparation } from '../../shared/live-state.ts'
import { isSceneMediaBroken } from '../../shared/scene-media-error.ts'
import { isDesktopSoundUnavailable } from '../../shared/sound.ts'
import type { SoundObservationV1 } from '../../shared/sound-observation.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import type { BroadcastDeliveryAttempt } from './delivery-attempt.ts'
import type { BroadcastLiveSessionOptions } from './services.ts'
import { BroadcastSourceHub } from './source-hub.ts'

const LONGEST_SCENE_ID = 100

interface PreparationSteps {
  readonly planId: string
  readonly canvases: readonly BroadcastCanvas[]
  /** One for each encoder. */
  readonly leases: readonly string[]
  readonly delivery: BroadcastDeliveryAttempt | undefined
  /** Makes the encoders. */
  build(hub: BroadcastSourceHub): void
  /** Ends whatever `build` has made, and answers whether all of it has surely ended. */
  undo(reason: BroadcastStopReason): Promise<boolean>
}

/** One start of a stream, until all of it has ended: it opens one source for all of its encoders, and closes it last. */
export abstract class LiveStream {
  protected readonly options: BroadcastLiveSessionOptions
  protected readonly attempt: number
  protected readonly abort = new AbortController()
  protected opening: Promise<unknown> | undefined
  protected source: BroadcastCanvasSource | undefined
  protected hub: BroadcastSourceHub | undefined
  protected preparation: BroadcastPreparation | undefined
  protected stopReason: BroadcastStopReason | undefined
  protected taking = false
  protected liveSince: number | null = null
  readonly #begun = performance.now()
  #sound: SoundObservationV1 | null = null

  constructor(options: BroadcastLiveSessionOptions, attempt: number) {
    this.options = {
      ...options,
      // Several outputs may go live one after another. The first sets liveSince and later ones
      // leave it, while the caller's onLive still hears of each.
      onLive: () => {
        this.liveSince ??= Date.now()
        options.onLive()
      },
    }
    this.attempt = attempt
  }

  abstract get state(): BroadcastLiveState
  /** Something of it runs, or nobody knows whether it still does. */
  abstract get needsClose(): boolean
  /** Answers at once; the stream is prepared on later turns. Throws before anything is opened. */
  abstract start(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): BroadcastLiveState
  /** Adds one canvas to the stream that runs, from the same source. */
  abstract startCanvas(
    planId: string,
    routes: readonly BroadcastLiveRoute[],
    delivery?: BroadcastDeliveryAttempt,
  ): Promise<BroadcastLiveState>
  abstract stopCanvas(canvas: BroadcastCanvas): Promise<void>
  /** One output, or everything. Rejects when nobody knows whether its programs have ended. */
  abstract stop(id?: string, reason?: BroadcastStopReason): Promise<void>
  /** Carries what happened to one part over to the others. */
  protected abstract evaluate(): void

  async take(sceneId: string, canvas?: BroadcastCanvas): Promise<void> {
    const named = typeof sceneId === 'string' && sceneId !== '' && sceneId.length <= LONGEST_SCENE_ID
    if (!named || (canvas !== undefined && !isBroadcastCanvas(canvas))) {
      throw new Error('Choose a prepared scene and canvas.')
    }
    this.options.check()
    const { source } = this
    const { live, phase } = this.state
    // Refused while another change is pending, before the source is open, when no output is live,
    // and when nobody knows whether a program has ended.
    if (this.taking || !source || !live || phase === 'unconfirmed') {
      throw new Error('Wait for the previous scene change.')
    }
    // This stands before the try on purpose: a canvas that the hub rejects is only refused,
    // whereas an error inside the try stops the outputs.
    if (canvas) this.hub?.validateCanvas(canvas)
    this.taking = true
    try {
      await source.take(sceneId, canvas)
      // The stream may have changed hands while the source was switching, so the check is
      // repeated, and its failure counts as an unconfirmed change.
      this.options.check()
    } catch {
      // Cleared before stop, which evaluates the stream in BroadcastSeparateSession and would
      // otherwise do so with the change still marked as pending.
      this.taking = false
      await this.stop(undefined, 'scene-change-failed').catch(() => {})
      throw new Error('Scene change was not confirmed. Outputs were stopped.')
    } finally {
      this.taking = false
      this.evaluate()
    }
  }

  clearSoundObservations(): void {
    this.#sound = null
  }

  protected get soundObservation(): SoundObservationV1 | null {
    return this.source?.soundObservation ?? this.#sound
  }

  protected get settings(): BroadcastVideoSettings {
    return this.options.runtime.videoSettings ?? defaultBroadcastVideoSettings()
  }

  protected prepareLater(steps: PreparationSteps): void {
    // The immediate lets start return first. Because opening is set at once, the state that start
    // returns already tells of a preparation.
    this.opening = new Promise((later) => setImmediate(later))
      .then(() => this.#prepare(steps))
      .finally(() => this.opened())
    this.options.onState()
  }

  protected opened(): void {
    this.opening = undefined
    this.evaluate()
  }

  protected closeSource(): void {
    const { source } = this
    if (!source) return
    // Keeps the last observation, because soundObservation can't ask the source any more once it
    // is let go below.
    this.#sound = source.soundObservation ?? this.#sound
    // With a hub, the close goes through it. Only a source whose hub could not be made is closed
    // directly. A second call finds no source and does nothing.
    if (this.hub) this.hub.close()
    else source.close()
    this.source = undefined
    this.hub = undefined
  }

  async #prepare({ planId, canvases, leases, delivery, build, undo }: PreparationSteps): Promise<void> {
    const { verifyRoutes, check, openOutput } = this.options
    const { signal } = this.abort
    let stage: BroadcastPreparation['stage'] = 'readiness'
    try {
      signal.throwIfAborted()
      await abortable(signal, verifyRoutes(signal, canvases))
      check()
      stage = 'sources'
      // The last argument closes a source that arrives after the abort, since this.source would
      // not hold it then.
      this.source = await abortable(signal, openOutput(planId, signal), (late) => late.close())
      this.hub = new BroadcastSourceHub(this.source, leases)
      for (const canvas of canvases) this.hub.validateCanvas(canvas)
      build(this.hub)
    } catch (error) {
      delivery?.invalidate()
      // A stop reason counts only when the signal was aborted. Any other error is a failure of the
      // preparation itself, and undo is told 'failure'.
      const reason = signal.aborted ? this.stopReason : undefined
      this.preparation = this.#preparationOf(stage, error, reason)
      // When undo can't confirm that all encoders ended, the source stays open, so that none loses
      // its pictures while it may still run, and needsClose can go on reporting it.
      if (await undo(reason ?? 'failure')) this.closeSource()
    }
  }

  #preparationOf(
    stage: BroadcastPreparation['stage'],
    error: unknown,
    reason: BroadcastStopReason | undefined,
  ): BroadcastPreparation {
    // A 'user-stop' during preparation gives failure null with that stopReason, a lost access
    // check gives 'access-check-failed', and an error without a stop gives 'preparation'.
    const ownerLeft = reason === 'access-check-failed'
    const startReason = reason ? undefined : startReasonOf(error)
    return {
      stage,
      failure: ownerLeft ? 'access-check-failed' : reason ? null : 'preparation',
      ...(reason && { stopReason: reason }),
      ...(startReason && { startReason }),
      elapsedMs: Math.round(performance.now() - this.#begun),
      progressEvents: 0,
      videoFrames: 0,
      muxBytes: null,
    }
  }
}

function startReasonOf(error: unknown): BroadcastPreparation['startReason'] {
  if (isDesktopSoundUnavailable(error)) return 'sound-display'
  return isSceneMediaBroken(error) ? 'media-broken' : undefined
}
