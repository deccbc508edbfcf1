/*
 * Keeps one encoder attempt at a time and decides when the next may begin. start makes a fresh
 * EncoderAttempt and returns its state at once; take, stop and the getters then work on that
 * attempt. needsClose ties them together: while it is true, start refuses and stop has something
 * to do.
 */
import type { BroadcastDestination } from '../../shared/ingest.ts'
import type { BroadcastRunState } from '../../shared/live-state.ts'
import type { BroadcastStopReason } from '../../shared/stop-reason.ts'
import { EncoderAttempt } from './encoder-attempt.ts'
import type { BroadcastLiveOutputOptions } from './services.ts'

const unconfirmedShutdown = 'Encoder shutdown is unconfirmed. Keep Tavrin open.'
const LONGEST_SCENE_ID = 100

export interface SoundReference {
  source: 1
  generation: number
  attempt: number
}

const neverStarted: BroadcastRunState = {
  phase: 'idle',
  live: false,
  liveStartedAt: null,
  maximumSeconds: null,
  attempt: 0,
  diagnostic: { stage: 'readiness', failure: null, progressEvents: 0, videoFrames: 0, muxBytes: null, elapsedMs: 0 },
}

/** One encoder for one canvas. It can be started again once its last program has surely ended. */
export class BroadcastLiveOutput {
  readonly #options: BroadcastLiveOutputOptions
  #attempt: EncoderAttempt | undefined
  #serial = 0
  #sound: SoundReference | null = null

  constructor(options: BroadcastLiveOutputOptions) {
    this.#options = options
  }

  get state(): BroadcastRunState {
    // A copy, so that no caller can change the constant that is shared by all outputs.
    return this.#attempt?.state ?? structuredClone(neverStarted)
  }

  /** It runs, or nobody knows whether its program still does. */
  get needsClose(): boolean {
    return this.#attempt?.needsClose ?? false
  }

  /** The sound that this attempt was fed with. */
  get soundReference(): SoundReference | null {
    // The last sound seen is remembered, so it can still be told when the source no longer gives
    // one. A generation of 0 doesn't count, and the next start clears it.
    const observed = this.#attempt?.source?.soundObservation
    if (observed?.source === 1 && observed.generation) {
      this.#sound = { source: 1, generation: observed.generation, attempt: this.#serial }
    }
    return this.#sound && { ...this.#sound }
  }

  /** Answers at once; the attempt goes on by itself. */
  start(planId: string, destination: BroadcastDestination, consent: boolean): BroadcastRunState {
    const { check, encodedOutput, ingest } = this.#options
    // All refusals come before the serial is raised, so a refused start leaves the previous
    // attempt and its state in place.
    check()
    if (consent !== true || !planId || this.needsClose) {
      throw new Error('Confirm your prepared stream before going live.')
    }
    if (!encodedOutput) ingest?.check(destination)
    this.#serial += 1
    this.#sound = null
    this.#attempt = new EncoderAttempt({ ...this.#options, serial: this.#serial, planId, destination })
    this.#attempt.begin()
    return this.state
  }

  async take(sceneId: string): Promise<void> {
    // Held across the wait, so a failure marks the attempt that was asked, whichever is current by
    // then.
    const attempt = this.#attempt
    this.#options.check()
    const named = typeof sceneId === 'string' && sceneId.length > 0 && sceneId.length <= LONGEST_SCENE_ID
    if (attempt?.phase !== 'live' || !attempt.source || !named) {
      throw new Error('Choose a prepared scene during a live output.')
    }
    try {
      await attempt.source.take(sceneId)
      // Access may have changed during the wait; failing here also leaves the scene unconfirmed.
      this.#options.check()
    } catch (error) {
      attempt.sceneUnconfirmed()
      throw error
    }
  }

  /** Rejects when its program can't be seen to end. */
  async stop(reason: BroadcastStopReason = 'user-stop'): Promise<void> {
    const attempt = this.#attempt
    // Nothing to end is no error, so repeated stops are harmless.
    if (!attempt?.needsClose) return
    await attempt.stop(reason)
    if (attempt.needsClose) throw new Error(unconfirmedShutdown)
  }

  /** Stops it when it belongs to nobody any more. */
  enforceAccess(): void {
    try {
      this.#options.check()
    } catch {
      // The caller gets no promise, so a rejection would go unhandled; needsClose still tells that
      // the end is unconfirmed.
      this.stop('access-check-failed').catch(() => {})
    }
  }

  close(): Promise<void> {
    return this.stop('session-close')
  }
}
