/*
 * Sends commands to the recording worker process and gives each caller the answer that carries its
 * request's id. A request launches the worker if none is running, then waits in a map until an
 * answer, a timeout or the worker's end takes it out. Messages about a recording go to `onEvent`
 * instead. Closing asks the worker first and kills it if that fails; after a successful close no
 * request is accepted.
 */
import { randomUUID } from 'node:crypto'
import type { UtilityProcess } from 'electron'
import { isRecord } from '../../../base/core/normalize.ts'
import {
  type BroadcastWorkerEvent,
  type BroadcastWorkerRequest,
  type BroadcastWorkerRequestType,
  type RecordingBackend,
  UnconfirmedRequest,
} from './recording-backend.ts'

const MOST_PENDING = 8
const REQUEST_MS = 10_000
const CLOSE_MS = 30_000
const KILL_MS = 5000

export type WorkerProcess = Pick<UtilityProcess, 'postMessage' | 'kill' | 'on'>

export interface WorkerHostOptions {
  /** Starts the recording worker. */
  launch(): WorkerProcess
  onEvent(event: BroadcastWorkerEvent): void
  timeoutMs?: number
}

interface Pending {
  resolve(value: unknown): void
  reject(error: Error): void
  timer: ReturnType<typeof setTimeout>
}

/**
 * Typed as unknown so that `includes` can be asked about the unchecked type of a message.
 */
const eventTypes: readonly unknown[] = ['progress', 'finalizing', 'finished', 'failed']

/** The main process's end of the recording worker: a process of its own, started when it is first needed. */
export class BroadcastWorkerHost implements RecordingBackend {
  readonly #options: WorkerHostOptions
  readonly #pending = new Map<string, Pending>()
  #process: WorkerProcess | undefined
  /**
   * Resolved when the current worker is lost, and replaced at each launch, so that a wait can't be
   * satisfied by the end of an earlier worker.
   */
  #gone = Promise.withResolvers<void>()
  #closed = false
  #closing = false

  constructor(options: WorkerHostOptions) {
    this.#options = options
  }

  async request(
    type: BroadcastWorkerRequestType,
    payload: object = {},
    timeoutMs = this.#options.timeoutMs ?? REQUEST_MS,
  ): Promise<unknown> {
    // Checked before `#current`, so a refused request doesn't launch a worker.
    if (this.#pending.size >= MOST_PENDING) throw new Error('Wait for pending recording operations.')
    const worker = this.#current()
    const request: BroadcastWorkerRequest = { version: 1, id: randomUUID(), type, payload }
    return new Promise((resolve, reject) => {
      const late = 'Recording worker did not confirm the operation. No command was retried.'
      // Whoever takes the entry out of the map settles it. An answer, this timer and the worker's
      // end can therefore compete, and only the first of them has an effect.
      const timer = setTimeout(() => this.#take(request.id)?.reject(new UnconfirmedRequest(late)), timeoutMs)
      this.#pending.set(request.id, { resolve, reject, timer })
      try {
        worker.postMessage(request)
      } catch {
        this.#take(request.id)?.reject(new UnconfirmedRequest('Recording command could not be confirmed.'))
      }
    })
  }

  /** A worker that doesn't answer is ended all the same: it must not keep the app open. */
  async close(): Promise<void> {
    if (this.#closed) return
    // Set before the request goes out, because `#lose` reads it to tell an expected exit from a
    // failure worth reporting.
    this.#closing = true
    try {
      if (this.#process) await this.request('close', {}, CLOSE_MS).catch((error) => this.#endSilentWorker(error))
      this.#closed = true
    } catch (error) {
      // The worker is still there after a kill that had no effect, so its later end is reported
      // again and `close` can be called once more.
      this.#closing = false
      throw error
    }
  }

  async #endSilentWorker(error: unknown): Promise<void> {
    // The close request also fails when the worker exits before answering. Then the goal is
    // reached and the error is dropped.
    if (!this.#process) return
    this.#process.kill()
    const late = new Promise<'late'>((resolve) => setTimeout(resolve, KILL_MS, 'late'))
    // If the exit isn't seen within 5 seconds, the caller gets the error of the close request, not
    // one about the kill.
    if ((await Promise.race([this.#gone.promise, late])) === 'late') throw error
  }

  #current(): WorkerProcess {
    if (this.#closed) throw new Error('Recording worker is closed.')
    if (this.#process) return this.#process
    const worker = this.#options.launch()
    this.#process = worker
    this.#gone = Promise.withResolvers()
    worker.on('message', (message) => this.#hear(message))
    worker.on('exit', () => this.#lose(worker))
    worker.on('error', () => this.#lose(worker))
    return worker
  }

  #hear(message: unknown): void {
    // What arrives from the other process is unchecked: anything but a version 1 record is
    // dropped, and an event also needs a whole number as its `recordingId`.
    if (!isRecord(message) || message.version !== 1) return
    const { type, id, value, recordingId } = message
    if (type === 'reply') this.#take(id)?.resolve(value)
    else if (type === 'error') this.#take(id)?.reject(new UnconfirmedRequest(refused))
    else if (eventTypes.includes(type) && Number.isSafeInteger(recordingId))
      this.#options.onEvent(structuredClone(message) as unknown as BroadcastWorkerEvent)
  }

  #lose(worker: WorkerProcess): void {
    // One worker can send both 'error' and 'exit', and an old one may do so after its successor
    // has started. Only the first signal of the current worker counts.
    if (this.#process !== worker) return
    // Cleared before anyone is told, so a request made from within `onEvent` launches a new worker
    // and isn't posted to the dead one.
    this.#process = undefined
    this.#gone.resolve()
    const error = new UnconfirmedRequest('Recording worker stopped before confirmation.')
    for (const id of [...this.#pending.keys()]) this.#take(id)?.reject(error)
    if (this.#closing) return
    const message = 'Recording worker stopped. Review the local recording before restarting.'
    this.#options.onEvent({ version: 1, type: 'failed', recordingId: 0, message, backendEnded: true })
  }

  /** An answer that comes too late finds nobody. */
  #take(id: unknown): Pending | undefined {
    const pending = this.#pending.get(id as string)
    if (!pending) return undefined
    clearTimeout(pending.timer)
    this.#pending.delete(id as string)
    return pending
  }
}

const refused = 'Native worker rejected the operation. Review current output state before another action.'
