/*
 * Answers the requests of a recording backend and lets at most one recording run at a time. A
 * runtime must be initialized first, which checks its paths and tries the encoder; after that each
 * record request is validated, numbered and handed to a new recording that works in the background
 * and reports through onEvent. Stop, take and close act on that latest recording. Until its
 * encoder is known to have ended it counts as running, and no other can start.
 */
import { isAbsolute } from 'node:path'
import type { ChildPrograms } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { isBroadcastVideoEncoder } from '../../encoding/encoders.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { CanvasRecording, type CanvasRecordingOptions } from './canvas-recording.ts'
import type {
  BroadcastWorkerEvent,
  BroadcastWorkerRequestType,
  NativeWorkerRuntime,
  RecordingBackend,
} from './recording-backend.ts'

const SHUTDOWN_MS = 10_000
const LONGEST_RECORDING = 300

export interface CanvasRecorderOptions {
  programs: Pick<ChildPrograms, 'start' | 'run'>
  openOutput(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
  onEvent(event: BroadcastWorkerEvent): void
  /** Tries the encoder on this computer. */
  verifyRuntime(runtime: NativeWorkerRuntime, signal: AbortSignal): Promise<unknown>
  /** How long an encoder may take to finish its file: 10 to 10000 ms. */
  shutdownTimeoutMs?: number
}

/**
 * Control characters are refused along with relative paths.
 */
const isProgramPath = (path: unknown) => typeof path === 'string' && isAbsolute(path) && !/[\u0000-\u001f]/.test(path)
const isSceneId = (id: unknown) => typeof id === 'string' && id !== ''

function checkedRuntime(payload: unknown): CanvasRecordingOptions['runtime'] {
  const { ffmpeg, ffprobe, outputRoot, encoder, videoSettings } = record(payload) as unknown as NativeWorkerRuntime
  if (![ffmpeg, ffprobe, outputRoot].every(isProgramPath))
    throw new Error('Use an approved absolute recording runtime.')
  if (!isBroadcastVideoEncoder(encoder)) throw new Error('Choose a supported encoder.')
  // Only the known fields go on, and videoSettings is left out when absent so that the defaults
  // apply later.
  return { ffmpeg, ffprobe, outputRoot, encoder, ...(videoSettings && { videoSettings }) }
}

function checkedJob(payload: unknown): Pick<CanvasRecordingOptions, 'planId' | 'seconds' | 'sceneIds'> {
  const { planId, seconds, sceneIds } = record(payload) as { planId: string; seconds: number; sceneIds: string[] }
  const length = Number.isInteger(seconds) && seconds >= 1 && seconds <= LONGEST_RECORDING
  // One or two different scenes are accepted. ['live', 'live'] passes this line with a set of size
  // 1, but the next one refuses it because 1 is less than 2.
  const scenes = Array.isArray(sceneIds) && sceneIds.every(isSceneId) && [1, 2].includes(new Set(sceneIds).size)
  if (!isSceneId(planId) || !length || !scenes || new Set(sceneIds).size < sceneIds.length)
    throw new Error('Use a prepared recording plan.')
  // The list is copied: a take looks scenes up by index during the recording, and later changes by
  // the caller must not shift them.
  return { planId, seconds, sceneIds: [...sceneIds] }
}

/** Records what would be streamed: the composed output of a prepared plan, with the same encoder. */
export class BroadcastCanvasRecorder implements RecordingBackend {
  readonly #options: CanvasRecorderOptions
  /**
   * Aborted by close, so that an encoder trial still under way can end early.
   */
  readonly #lifetime = new AbortController()
  readonly #shutdownMs: number
  #runtime: CanvasRecordingOptions['runtime'] | undefined
  #initializing = false
  #closed = false
  #serial = 0
  /**
   * Stays set after a recording has ended; its running flag tells whether the recorder is free.
   */
  #active: CanvasRecording | undefined

  constructor(options: CanvasRecorderOptions) {
    const { shutdownTimeoutMs = SHUTDOWN_MS } = options
    // Written as a negated range so that NaN is refused too.
    if (!(shutdownTimeoutMs >= 10 && shutdownTimeoutMs <= SHUTDOWN_MS))
      throw new Error('Invalid encoder shutdown timeout.')
    this.#options = options
    this.#shutdownMs = shutdownTimeoutMs
  }

  async request(type: BroadcastWorkerRequestType, payload: object = {}): Promise<unknown> {
    if (this.#closed) throw new Error('Recording backend is closed.')
    if (type === 'initialize') return this.#initialize(payload)
    // Stop and close come before the runtime check, so they also work on a backend that was never
    // initialized.
    if (type === 'stop') {
      await this.#stop()
      return { stopped: true }
    }
    if (type === 'close') {
      await this.close()
      return { closed: true }
    }
    const runtime = this.#runtime
    if (!runtime) throw new Error('Initialize the recording runtime first.')
    if (type === 'take') return this.#take(record(payload).index)
    if (type !== 'record' || this.#active?.running) throw new Error('Recording is unavailable or already active.')
    return this.#record(runtime, payload)
  }

  /**
   * Marks the backend closed only after the stop has succeeded. If the encoder's end can't be
   * confirmed this rejects, and close can be called again.
   */
  async close(): Promise<void> {
    this.#lifetime.abort()
    await this.#stop()
    this.#closed = true
  }

  async #initialize(payload: object): Promise<{ ready: true }> {
    // The second flag covers the time while the encoder is tried, when no runtime is stored yet.
    // After a failed trial both are unset, so initialize may be repeated.
    if (this.#runtime || this.#initializing) throw new Error('Recording runtime is already initialized.')
    const runtime = checkedRuntime(payload)
    this.#initializing = true
    try {
      await this.#options.verifyRuntime(runtime, this.#lifetime.signal)
      // The trial may succeed although close was called meanwhile; the runtime must not be stored
      // then.
      if (this.#lifetime.signal.aborted) throw new Error('Recording backend closed during preflight.')
      this.#runtime = runtime
      return { ready: true }
    } finally {
      this.#initializing = false
    }
  }

  #record(runtime: CanvasRecordingOptions['runtime'], payload: object): { recordingId: number } {
    // Checked before the number is raised, so a refused job uses up no id. The first recording
    // gets 1, which leaves 0 free for events that belong to none.
    const job = checkedJob(payload)
    this.#serial += 1
    const { programs, openOutput, onEvent } = this.#options
    const given = { programs, openOutput, onEvent, shutdownMs: this.#shutdownMs }
    this.#active = new CanvasRecording({ id: this.#serial, ...job, runtime, ...given })
    this.#active.begin()
    return { recordingId: this.#serial }
  }

  async #take(index: unknown): Promise<{ acknowledged: true }> {
    // Without a recording this is undefined, which is refused in the same way as false.
    if (!(await this.#active?.take(index))) throw new Error('No prepared Take is available.')
    return { acknowledged: true }
  }

  async #stop(): Promise<void> {
    if (this.#active?.running) await this.#active.stop()
  }
}
