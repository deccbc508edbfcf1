/*
 * Answers the messages that reach the recording worker and runs its recordings. Every well-formed
 * message gets one reply, while the events of a recording carry its number instead of a message
 * id. A recording goes on after its request was answered, and the active record is what ties later
 * messages to it: take reaches into it, stop aborts it and waits for it. Paths must have been set
 * by initialize before devices can be listed or a recording started.
 */
import { isRecord, record } from '../../../base/core/normalize.ts'
import type { BroadcastWorkerReply } from '../main/recording-backend.ts'
import { type CameraMode, type DirectShowDevice, discoverCameraMode, discoverDevices } from './capture-devices.ts'
import { type CaptureResult, type CaptureRun, runAvCapture, type WorkerRuntime } from './capture-run.ts'

export interface WorkerLoopOptions {
  send(message: object): void
  /** Leaves the message channel, which ends the process. */
  leave(): void
  host?: NodeJS.Platform
  /**
   * Can be replaced, so that the loop runs without FFmpeg.
   */
  capture?(runtime: WorkerRuntime, run: CaptureRun): Promise<CaptureResult>
}

/**
 * take is there only while scenes can be changed: it is set once FFmpeg has been started and
 * cleared when the capture ends. done settles later, after the file has been inspected too.
 */
interface ActiveRecording {
  readonly id: number
  readonly abort: AbortController
  done: Promise<void>
  take: ((index: unknown) => Promise<void>) | undefined
}

/** Never the cause: it may name a device or a folder. */
const refused = 'Native worker operation failed. Review source availability and saved diagnostics.'
const failed = 'Native recording failed. Existing recordings are preserved.'

/** What the recording worker does with each message. One recording runs at a time. */
export class RecordingWorkerLoop {
  readonly #options: Required<WorkerLoopOptions>
  #runtime: WorkerRuntime | undefined
  #active: ActiveRecording | undefined
  #serial = 0

  constructor(options: WorkerLoopOptions) {
    this.#options = { host: process.platform, capture: runAvCapture, ...options }
  }

  /**
   * A message without the right version or a text id is dropped silently, as there is no id to
   * answer to. Any error becomes the same refusal, and the process is left only after the reply to
   * close was sent.
   */
  async hear(message: unknown): Promise<void> {
    if (!isRecord(message) || message.version !== 1 || typeof message.id !== 'string') return
    const { id, type } = message
    const reply = await this.#answer(type, record(message.payload)).then(
      (value): BroadcastWorkerReply => ({ version: 1, id, type: 'reply', value }),
      (): BroadcastWorkerReply => ({ version: 1, id, type: 'error', message: refused }),
    )
    this.#options.send(reply)
    if (type === 'close' && reply.type === 'reply') this.#options.leave()
  }

  /** Resolves once the running recording has told how it came out. */
  async stop(): Promise<void> {
    // Without a recording both lines do nothing. The wait can not fail on a failed recording,
    // since #run turns that into an event.
    this.#active?.abort.abort()
    await this.#active?.done
  }

  async #answer(type: unknown, payload: Record<string, unknown>): Promise<unknown> {
    if (type === 'initialize') return this.#initialize(payload)
    // Both work in every state: a worker that never got ready must not keep the app open.
    if (type === 'stop' || type === 'close') {
      await this.stop()
      return type === 'stop' ? { stopped: true } : { closed: true }
    }
    if (type === 'take') {
      // This also refuses a take before FFmpeg has started and while the file is being inspected.
      if (!this.#active?.take) throw new Error('Nothing is being recorded.')
      await this.#active.take(payload.index)
      return { acknowledged: true }
    }
    // Stands behind stop, close and take because those must work during a recording. A worker that
    // is still inspecting its last file is not free either.
    if (!this.#runtime || this.#active) throw new Error('The worker is not free.')
    if (type === 'devices') return discoverDevices(this.#runtime.ffmpeg)
    if (type === 'record') return this.#record(this.#runtime, payload)
    throw new Error('Unknown request.')
  }

  #initialize({ ffmpeg, ffprobe, outputRoot }: Record<string, unknown>): { ready: true } {
    const paths = [ffmpeg, ffprobe, outputRoot].every((path) => typeof path === 'string')
    // The paths can be set once; a second initialize is refused, even with the same paths.
    if (this.#runtime || this.#options.host !== 'win32' || !paths) throw new Error('The worker can not be initialized.')
    this.#runtime = { ffmpeg, ffprobe, outputRoot } as WorkerRuntime
    return { ready: true }
  }

  #record(runtime: WorkerRuntime, payload: Record<string, unknown>): { recordingId: number } {
    this.#serial += 1
    const id = this.#serial
    const active: ActiveRecording = { id, abort: new AbortController(), done: Promise.resolve(), take: undefined }
    // Set before anything is awaited, so that a second record message already finds the worker
    // taken.
    this.#active = active
    // The answer leaves before the recording can tell anything.
    active.done = new Promise((later) => setImmediate(later)).then(() => this.#run(runtime, active, payload))
    return { recordingId: id }
  }

  async #run(runtime: WorkerRuntime, active: ActiveRecording, payload: Record<string, unknown>): Promise<void> {
    const tell = (event: object) => this.#options.send({ version: 1, recordingId: active.id, ...event })
    try {
      const job = payload as unknown as Pick<CaptureRun, 'camera' | 'audio' | 'scenes' | 'seconds' | 'recordingContext'>
      // The camera mode is looked up before the capture begins. As this happens inside the try, a
      // camera that can not be asked ends in a failed event.
      const result = await this.#options.capture(runtime, {
        ...job,
        camera: job.camera ?? null,
        audio: job.audio ?? [],
        cameraMode: await this.#cameraMode(job.camera, runtime),
        host: this.#options.host,
        signal: active.abort.signal,
        onProgress: (progress) => tell({ type: 'progress', progress }),
        onReady(take) {
          active.take = take
        },
        // Runs when the capture fails as well, so finalizing may be followed by failed instead of
        // finished.
        onCaptureEnd() {
          active.take = undefined
          tell({ type: 'finalizing' })
        },
      })
      tell({ type: 'finished', result })
    } catch {
      tell({ type: 'failed', message: failed })
    } finally {
      // No await lies between the closing event and this line, so whoever hears finished or failed
      // can record again with the next message.
      if (this.#active === active) this.#active = undefined
    }
  }

  async #cameraMode(
    camera: DirectShowDevice | null | undefined,
    { ffmpeg }: WorkerRuntime,
  ): Promise<CameraMode | null> {
    return camera ? discoverCameraMode(camera, ffmpeg) : null
  }
}
