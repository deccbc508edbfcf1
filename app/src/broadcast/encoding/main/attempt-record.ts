/*
 * Gathers what one attempt learns into one mutable set of fields, with a timeline of events beside
 * it. A change of stage or phase, progress and the end put an event on the timeline, stamped with
 * the time since construction and the stage of that moment; a plain note, a stop or a failure
 * changes fields alone. A snapshot joins both into a new object, so its reader can add keys
 * without touching the record.
 */
import { BroadcastDiagnosticTimeline } from '../../shared/diagnostic-timeline.ts'
import type { BroadcastLiveDiagnostic } from '../../shared/live-state.ts'
import type { BroadcastLiveFailure, BroadcastLivePhase, BroadcastLiveStage } from '../../shared/live-words.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'

const endings: readonly BroadcastLivePhase[] = ['idle', 'failed', 'unconfirmed']

/** What is known of one attempt to go live, from its first moment on. Of failures and reasons, the first one stays. */
export class AttemptRecord {
  readonly #begun = performance.now()
  readonly #events = new BroadcastDiagnosticTimeline()
  readonly #fields: BroadcastLiveDiagnostic
  #ended = false

  constructor(stage: BroadcastLiveStage, bandwidthTest = false) {
    this.#fields = {
      stage,
      failure: null,
      progressEvents: 0,
      videoFrames: 0,
      muxBytes: null,
      elapsedMs: 0,
      bandwidthTest,
    }
  }

  get elapsedMs(): number {
    return Math.max(0, Math.round(performance.now() - this.#begun))
  }

  get stage(): BroadcastLiveStage {
    return this.#fields.stage
  }

  get failure(): BroadcastLiveFailure | null {
    return this.#fields.failure
  }

  get stopReason(): BroadcastStopReason | undefined {
    return this.#fields.stopReason
  }

  get snapshot(): BroadcastLiveDiagnostic {
    // Once ended, the stored time is given in place of the running clock. The timeline's keys are
    // spread last and win over fields of the same name.
    const elapsedMs = this.#ended ? this.#fields.elapsedMs : this.elapsedMs
    return { ...this.#fields, elapsedMs, ...this.#events.snapshot }
  }

  note(fields: Partial<BroadcastLiveDiagnostic>): void {
    Object.assign(this.#fields, fields)
  }

  enter(stage: BroadcastLiveStage): void {
    this.#fields.stage = stage
    this.#observe('stage')
  }

  phase(phase: BroadcastLivePhase): void {
    this.#observe(endings.includes(phase) ? 'terminal' : 'stage', phase)
  }

  stop(reason: BroadcastStopReason): void {
    this.#fields.stopReason ??= reason
  }

  fail(failure: BroadcastLiveFailure): void {
    this.#fields.failure ??= failure
    // A reason given earlier stays, so a caller that wants its own beside the failure has to call
    // stop first.
    this.stop('failure')
  }

  progressed(frames: number | undefined, bytes: number | undefined): void {
    // Missing frames count as 0, while missing bytes stay null.
    this.note({
      progressEvents: this.#fields.progressEvents + 1,
      videoFrames: frames ?? 0,
      muxBytes: bytes ?? null,
    })
    this.#observe('progress')
  }

  /** The program has ended. Time stands still from here on. */
  end(exitCode: number | undefined): void {
    this.#observe('shutdown')
    // An unknown exit code adds no key at all.
    this.note({ elapsedMs: this.elapsedMs, ...(exitCode !== undefined && { exitCode }) })
    this.#ended = true
  }

  #observe(kind: 'stage' | 'progress' | 'terminal' | 'shutdown', phase?: BroadcastLivePhase): void {
    this.#events.observe({ kind, atMs: this.elapsedMs, stage: this.#fields.stage, ...(phase && { phase }) })
  }
}
