import { createHash } from 'node:crypto'
import { join } from 'node:path'
import type { BroadcastAuthority } from '../../shared/main/index.ts'
import type { BroadcastWorkerEvent, NativeWorkerRuntime, RecordingBackend } from './recording-backend.ts'

export type CreateWorker = (onEvent: (event: BroadcastWorkerEvent) => void) => RecordingBackend

interface Held {
  readonly backend: RecordingBackend
  readonly sessionId: string
  ready: Promise<unknown>
  /** It couldn't be made ready, or its process has ended. */
  broken: boolean
}

/** Recordings of each creator lie in a folder of their own. */
export function recordingsFolder({ outputRoot }: Pick<NativeWorkerRuntime, 'outputRoot'>, creatorId: string): string {
  return join(outputRoot, createHash('sha256').update(creatorId).digest('hex').slice(0, 32))
}

/** Keeps one backend ready for whoever records now, and makes a new one in place of one that has failed. */
export class BackendHolder {
  readonly #create: CreateWorker
  readonly #onEvent: (event: BroadcastWorkerEvent) => void
  #held: Held | undefined

  constructor(create: CreateWorker, onEvent: (event: BroadcastWorkerEvent) => void) {
    this.#create = create
    this.#onEvent = onEvent
  }

  get current(): RecordingBackend | undefined {
    return this.#held?.backend
  }

  async ready({ sessionId, creatorId }: BroadcastAuthority, runtime: NativeWorkerRuntime): Promise<RecordingBackend> {
    if (this.#held && (this.#held.broken || this.#held.sessionId !== sessionId)) await this.close()
    this.#held ??= this.#start(sessionId, { ...runtime, outputRoot: recordingsFolder(runtime, creatorId) })
    const held = this.#held
    await held.ready
    return held.backend
  }

  /** Resolves once the backend has answered whether it can record. */
  async settled(): Promise<void> {
    await this.#held?.ready.catch(() => {})
  }

  async close(): Promise<void> {
    const held = this.#held
    await held?.backend.close()
    if (this.#held === held) this.#held = undefined
  }

  #start(sessionId: string, runtime: NativeWorkerRuntime): Held {
    const backend = this.#create((event) => {
      // Another process takes its place, which knows nothing yet.
      if (event.type === 'failed' && event.backendEnded) held.broken = true
      this.#onEvent(event)
    })
    const ready = backend.request('initialize', runtime)
    const held: Held = { backend, sessionId, ready, broken: false }
    ready.catch(() => {
      held.broken = true
    })
    return held
  }
}
