/*
 * Carries out recording commands and follows what the backend reports, keeping both in step
 * through one shared attempt and one phase. Commands pass the router and reach `#perform`; events
 * reach `#hear`, which ignores those of other recordings. A start opens the attempt before its
 * first wait, and the attempt stays until a final event or a confirmed stop ends it. If neither
 * comes, the phase is `unconfirmed` and the attempt blocks further starts until a stop succeeds.
 */
import { Listeners } from '../../../base/core/listeners.ts'
import { record } from '../../../base/core/normalize.ts'
import type { BroadcastPlan } from '../../devices/broadcast-plan.ts'
import type { BroadcastPlans } from '../../devices/main/index.ts'
import type { BroadcastOwner } from '../../shared/main/index.ts'
import {
  type BroadcastLastRecording,
  type BroadcastRecordingPhase,
  type BroadcastRecordingState,
  isRecording,
  recordedSeconds,
} from '../../shared/recording-state.ts'
import type { BroadcastCommand, BroadcastCommandResult } from '../command.ts'
import { BackendHolder, type CreateWorker } from './backend-holder.ts'
import { BroadcastCommandRouter } from './command-router.ts'
import { RecordingAttempt } from './recording-attempt.ts'
import {
  type BroadcastWorkerEvent,
  type NativeWorkerRuntime,
  type RecordingResult,
  RejectedRequest,
} from './recording-backend.ts'

/**
 * Longest wait for a scene change. Without an answer nobody knows which scene is shown, and the
 * phase becomes `unconfirmed`.
 */
const TAKE_MS = 4000
/** A stopped recording is still completed and looked through. */
const STOP_MS = 210_000
/** So close to its end, a scene might change only in name. */
const LAST_SECONDS = 4

export interface RecordingServiceOptions {
  owner: BroadcastOwner
  plans: Pick<BroadcastPlans, 'list' | 'get' | 'prepared'>
  /** What the backend needs to know of a plan, or nothing while nobody can tell. */
  nativeJob?(plan: BroadcastPlan, signal: AbortSignal): Promise<object>
  createWorker: CreateWorker
}

/** Starts, changes and stops recordings, one at a time, and knows how each came out, or says that it doesn't. */
export class BroadcastRecordingService {
  /** It has come to another phase. */
  readonly changed = new Listeners<BroadcastRecordingPhase>()
  readonly #options: RecordingServiceOptions
  readonly #router: BroadcastCommandRouter
  readonly #backend: BackendHolder
  #runtime: NativeWorkerRuntime | undefined
  /**
   * Set from the start until `#end`. It remains through `unconfirmed`, since the backend may still
   * be recording.
   */
  #attempt: RecordingAttempt | undefined
  /**
   * The stop under way, if there is one. It is cleared even when it fails, so that a later stop
   * tries anew.
   */
  #stop: Promise<void> | undefined
  #currentPhase: BroadcastRecordingPhase = 'idle'
  /**
   * The scene that the backend has confirmed, not the one last asked for.
   */
  #activeScene = ''
  #progress: Readonly<Record<string, string>> = {}
  #last: BroadcastLastRecording | null = null

  constructor(options: RecordingServiceOptions) {
    this.#options = options
    const { owner, plans, createWorker } = options
    this.#backend = new BackendHolder(createWorker, (event) => this.#hear(event))
    this.#router = new BroadcastCommandRouter({ owner, perform: (command, check) => this.#perform(command, check) })
    owner.changed.add(() => this.#leaveOwner())
    plans.prepared.add(() => {
      // During a recording, newly prepared scenes must not overwrite its phase.
      if (!this.#attempt) this.#phase = 'prepared'
    })
  }

  get #phase(): BroadcastRecordingPhase {
    return this.#currentPhase
  }

  set #phase(phase: BroadcastRecordingPhase) {
    // Progress sets `recording` again and again; only the first time is a change that listeners
    // hear of.
    if (phase === this.#currentPhase) return
    this.#currentPhase = phase
    void this.changed.tell(phase)
  }

  get runtime(): NativeWorkerRuntime | undefined {
    return this.#runtime
  }

  /** The encoder of before, when a new one couldn't be taken over after all. */
  set runtime(runtime: NativeWorkerRuntime | undefined) {
    this.#runtime = runtime
  }

  get running(): boolean {
    return isRecording(this.#phase)
  }

  get needsClose(): boolean {
    // A backend outlives its recording, so this can be true while nothing runs.
    return this.#attempt !== undefined || this.#backend.current !== undefined
  }

  get state(): BroadcastRecordingState {
    const { owner, plans, nativeJob } = this.#options
    const { sessionId, creatorId } = owner.authority
    // After a change of creator the old attempt may take a while to stop. Its scene and progress
    // are hidden meanwhile, and also when there is no attempt.
    const own = this.#attempt?.owner.sessionId === sessionId
    return structuredClone({
      sessionId,
      creatorId,
      revision: this.#router.revision,
      phase: this.#phase,
      recordingAvailable: Boolean(this.#runtime && nativeJob),
      prepared: plans.list.map(({ id, mode, scenes }) => ({
        id,
        mode,
        scenes: scenes.map((scene) => ({ id: scene.id, name: scene.name })),
      })),
      activeScene: own ? this.#activeScene : '',
      progress: own ? { ...this.#progress } : {},
      lastRecording: this.#last,
    })
  }

  command(input: unknown): Promise<BroadcastCommandResult> {
    return this.#router.execute(input)
  }

  /** Later recordings use this encoder. */
  async configureRuntime(runtime: NativeWorkerRuntime): Promise<void> {
    this.#options.owner.sender()
    if (this.#attempt) throw new RejectedRequest('Stop recording before changing the encoder.')
    // The old backend goes before the new runtime is set. If closing fails, the former runtime
    // stays.
    await this.#backend.close()
    this.#runtime = runtime
  }

  async close(): Promise<void> {
    // If the stop fails, the backend is left open and the caller gets the error; the attempt is
    // kept, so closing can be tried again.
    await this.#stopAttempt()
    await this.#backend.close()
  }

  /** Whoever comes next sees nothing of the last creator, and their recording ends. */
  #leaveOwner(): void {
    this.#last = null
    this.#activeScene = ''
    this.#progress = {}
    // The attempt can't simply be dropped, as its backend may go on recording. Nobody waits for
    // this stop; a failure shows in the phase.
    if (this.#attempt) this.#stopAttempt().catch(() => {})
    else this.#phase = 'idle'
  }

  async #perform(command: BroadcastCommand, check: () => void): Promise<void> {
    // A stop skips `check`, so nothing that it objects to can hold a stop back.
    if (command.action === 'record.stop') return this.#stopAttempt()
    if (command.action === 'scene.take') return this.#take(command.payload.sceneId, check)
    return this.#start(command.payload, check)
  }

  async #start({ planId, seconds }: StartPayload, check: () => void): Promise<void> {
    const { owner, plans, nativeJob } = this.#options
    const runtime = this.#runtime
    if (this.#attempt) throw new RejectedRequest('A recording is already running or finalizing.')
    if (!runtime || !nativeJob) throw new RejectedRequest('Native recording integration is not ready.')
    if (!plans.list.some(({ id }) => id === planId)) throw new RejectedRequest('Prepare saved scenes before recording.')
    const attempt = new RecordingAttempt(owner.sender(), plans.get(planId), seconds)
    // Nothing is awaited between the look at `#attempt` and this line, so two starts can't both
    // get through.
    this.#attempt = attempt
    this.#progress = {}
    this.#phase = 'starting'
    this.#activeScene = attempt.plan.scenes[0]!.id
    try {
      await this.#submit(attempt, runtime, nativeJob, check)
    } catch (error) {
      await this.#giveUp(attempt)
      throw error
    }
  }

  async #submit(
    attempt: RecordingAttempt,
    runtime: NativeWorkerRuntime,
    nativeJob: NonNullable<RecordingServiceOptions['nativeJob']>,
    check: () => void,
  ): Promise<void> {
    const { owner, plan, seconds } = attempt
    // Called after each wait before `record` is sent, because a stop may have come in meanwhile.
    // Up to there it is enough to throw.
    const goOn = () => {
      check()
      if (attempt.stopping) throw new RejectedRequest('Recording canceled before capture.')
    }
    const backend = await this.#backend.ready(owner, runtime)
    goOn()
    const job = await nativeJob(structuredClone(plan), attempt.released.signal)
    goOn()
    // Set before the request, not after its reply: if the reply is lost, the backend may be
    // recording, and `#giveUp` has to stop it.
    attempt.submitted = true
    const recordingContext = { entryPoint: 'tavrin-broadcast', sessionId: owner.sessionId, planId: plan.id }
    const { recordingId } = record(await backend.request('record', { ...job, seconds, recordingContext }))
    // 0 is taken: in a `failed` event it means the backend itself.
    if (!Number.isSafeInteger(recordingId) || (recordingId as number) < 1)
      throw new Error('Unconfirmed native recording')
    // From here on `#hear` recognises this recording's events.
    attempt.id = recordingId as number
    // The stop came while `record` was on its way. If it is still under way, this waits for it
    // instead of sending another.
    if (attempt.stopping) {
      await this.#stopAttempt()
      throw new RejectedRequest('Recording was stopped during startup.')
    }
    // If this throws, `#giveUp` stops the recording that has just begun.
    check()
  }

  /** What the backend was asked for may run all the same. */
  async #giveUp(attempt: RecordingAttempt): Promise<void> {
    // An attempt that is stopping or has ended is already taken care of by the stop or the event
    // that did it.
    if (this.#attempt !== attempt || attempt.stopping) return
    if (attempt.submitted) await this.#stopAttempt().catch(() => {})
    else this.#end(attempt, 'failed')
  }

  async #take(sceneId: string, check: () => void): Promise<void> {
    const attempt = this.#attempt
    const backend = this.#backend.current
    // Asked again after the request, since the recording may have ended or given way to another
    // while it was out.
    const records = () => this.#attempt === attempt && this.#phase === 'recording' && !attempt?.stopping
    if (!attempt || !backend || !records()) throw new RejectedRequest('No recording is ready for a scene change.')
    const index = attempt.sceneIndex(sceneId)
    if (index < 0) throw new RejectedRequest('Choose a scene frozen before recording started.')
    // With 30 seconds, changes are refused from 26 on. No progress yet counts as 0.
    if ((recordedSeconds(this.#progress) ?? 0) >= attempt.seconds - LAST_SECONDS)
      throw new RejectedRequest('Recording is finishing. Wait for finalization before changing scenes.')
    if (sceneId === this.#activeScene) return
    try {
      await backend.request('take', { index }, TAKE_MS)
      check()
      if (!records()) throw new RejectedRequest('Recording ended before the scene change was confirmed.')
      this.#activeScene = sceneId
    } catch (error) {
      // Either scene may be showing now. Progress doesn't lift this phase, so further changes are
      // refused until the recording ends.
      if (records()) this.#phase = 'unconfirmed'
      throw error
    }
  }

  /** Everybody who asks meanwhile waits for the same stop. */
  #stopAttempt(): Promise<void> {
    const attempt = this.#attempt
    if (this.#stop || !attempt) return this.#stop ?? Promise.resolve()
    // Set before anything is awaited: `goOn` reads it to call off a start, and `#follow` to keep
    // late progress from bringing back `recording`.
    attempt.stopping = true
    attempt.release()
    this.#phase = 'finalizing'
    this.#stop = this.#confirmStop(attempt).finally(() => {
      this.#stop = undefined
    })
    return this.#stop
  }

  async #confirmStop(attempt: RecordingAttempt): Promise<void> {
    try {
      // A backend may still be starting. Only after that is it clear whether there is one to ask;
      // without one, the attempt simply ends.
      await this.#backend.settled()
      await this.#backend.current?.request('stop', {}, STOP_MS)
      // Its own last event may have told before how it came out.
      if (this.#attempt === attempt) this.#end(attempt, 'idle')
    } catch (error) {
      // The attempt is kept, so the next stop asks the backend again.
      if (this.#attempt === attempt) this.#phase = 'unconfirmed'
      throw error
    }
  }

  #end(attempt: RecordingAttempt, phase: BroadcastRecordingPhase): void {
    attempt.release()
    // Cleared before the phase changes, so whoever hears of the new phase finds no attempt in the
    // way.
    this.#attempt = undefined
    this.#activeScene = ''
    this.#phase = phase
  }

  #hear(event: BroadcastWorkerEvent): void {
    const attempt = this.#attempt
    if (!attempt) return
    // The backend can't vouch for the recording any more. What was prepared is released, but only
    // a stop ends the attempt.
    if (event.type === 'failed' && event.recordingId === 0) {
      attempt.release()
      this.#phase = 'unconfirmed'
    } else if (event.recordingId === attempt.id) {
      this.#follow(attempt, event)
    }
  }

  #follow(attempt: RecordingAttempt, event: BroadcastWorkerEvent): void {
    if (event.type === 'progress') {
      this.#progress = event.progress
      // Late progress must not hide that a stop is under way or that the state is in doubt.
      if (!attempt.stopping && this.#phase !== 'unconfirmed') this.#phase = 'recording'
    } else if (event.type === 'finalizing') {
      this.#phase = 'finalizing'
    } else if (event.type === 'failed') {
      const { failure, output } = event
      this.#conclude(attempt, { valid: false, ...(failure && { failure }), ...(output && { output }) }, 'failed')
    } else {
      const { valid, canceled } = outcomeOf(event.result)
      // Without a valid file this is `false`, and spreading it below adds nothing.
      const output = valid && typeof event.result.output === 'string' && { output: event.result.output }
      // Used only for a recording that isn't valid. One that was canceled but left a valid file
      // still counts as `completed`.
      const phase = canceled ? 'idle' : 'failed'
      this.#conclude(attempt, { valid, ...output }, valid ? 'completed' : phase)
    }
  }

  #conclude(attempt: RecordingAttempt, last: BroadcastLastRecording, phase: BroadcastRecordingPhase): void {
    // A recording of whoever was here before is no news for the present creator.
    const own = attempt.owner.sessionId === this.#options.owner.authority.sessionId
    this.#end(attempt, own ? phase : 'idle')
    if (own) this.#last = last
  }
}

type StartPayload = Extract<BroadcastCommand, { action: 'record.start' }>['payload']

function outcomeOf({ report }: RecordingResult): { valid: boolean; canceled: boolean } {
  const { exitCode, validation, canceled } = record(report)
  // Both must hold: exit code 0 alone doesn't make a recording valid, nor does a good validation
  // after another exit code.
  return {
    valid: exitCode === 0 && record(validation).valid === true,
    canceled: canceled === true,
  }
}
