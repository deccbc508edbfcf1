import { speechCancelled } from '../natural-chat-recovery.ts'
import type { NaturalTtsWorkerReply, WorkerAnswer, WorkerRequest } from '../worker-messages.ts'
import type { NaturalVoiceProcess } from './natural-voice-process.ts'

const MOST_LINES = 4
/** A line that waited so long is not worth hearing any more. */
const naturalTtsQueueMs = 45_000
/** After so long the caller is told that the line failed. The engine gets until `naturalTtsStuckMs` to answer. */
const naturalTtsLineMs = 30_000
const naturalTtsStuckMs = 120_000
/** Starts again with each piece of the model that arrives, so a slow download doesn't fail. */
const naturalTtsWarmMs = 120_000

const BUSY = 'Natural voice is busy.'

export type RequestKind = WorkerRequest['type']
export type RequestInput = Pick<WorkerRequest, 'text' | 'voice' | 'rate'>
export type Runtime = Pick<WorkerRequest, 'specifier' | 'transformersSpecifier' | 'cacheDir'>

interface PendingRequest {
  readonly kind: RequestKind
  readonly message: WorkerRequest
  succeed(bytes: Uint8Array | undefined): void
  fail(error: Error): void
  /** First for its wait in the queue, then for its run. */
  timer?: ReturnType<typeof setTimeout>
  /** Its caller was told that it failed, but the engine is still working on it. */
  abandoned: boolean
}

export interface NaturalTtsOptions {
  startProcess(): NaturalVoiceProcess
  runtime: Runtime
  /** Makes sure that the folder for the model's files is there. */
  prepareFolder(): Promise<unknown>
  onProgress(progress: number): void
  /** Everything that the engine had loaded is gone, and every request has failed. */
  onReset(): void
  /** The engine hung and was ended. */
  onStuck(): void
}

/** The one engine process and the requests that wait for it. It gets one at a time, in their order. */
export class NaturalTtsRequests {
  readonly #options: NaturalTtsOptions
  readonly #pendingNaturalTts = new Map<number, PendingRequest>()
  readonly #naturalTtsQueue: number[] = []
  #naturalTtsWorker: NaturalVoiceProcess | undefined
  #naturalTtsActive: number | undefined
  #naturalTtsRequestId = 0
  #naturalTtsGeneration = 0

  constructor(options: NaturalTtsOptions) {
    this.#options = options
  }

  /** Rises with every stop. A line that was asked for under an older number is cancelled. */
  get generation(): number {
    return this.#naturalTtsGeneration
  }

  /** Fails with one sentence for the creator. Only lines are refused when there are too many; warming up always waits. */
  async naturalTtsRequest(kind: RequestKind, input: RequestInput = {}): Promise<Uint8Array | undefined> {
    const { generation } = this
    this.#refuseWhenBusy(kind)
    await this.#options.prepareFolder()
    if (kind === 'speak' && generation !== this.generation) throw new Error(speechCancelled)
    this.#refuseWhenBusy(kind)
    this.#naturalTtsRequestId += 1
    const id = this.#naturalTtsRequestId
    return new Promise((succeed, fail) => {
      const message = { id, type: kind, ...this.#options.runtime, ...input }
      const request: PendingRequest = { kind, message, succeed, fail, abandoned: false }
      this.#pendingNaturalTts.set(id, request)
      this.#naturalTtsQueue.push(id)
      if (kind === 'speak') request.timer = setTimeout(() => this.#dropWaiting(id, BUSY), naturalTtsQueueMs)
      this.#pumpNaturalTts()
    })
  }

  /**
   * Cancels every line, and answers whether the engine had to go with them because it was at work on one. Loading goes
   * on: nothing of it is heard, and a model that is being fetched would have to be fetched from the start.
   */
  stopLines(): boolean {
    this.#naturalTtsGeneration += 1
    if (this.#naturalTtsActive !== undefined && this.#pendingNaturalTts.get(this.#naturalTtsActive)?.kind === 'speak') {
      this.end(speechCancelled)
      return true
    }
    for (const [id, { kind }] of this.#pendingNaturalTts) if (kind === 'speak') this.#dropWaiting(id, speechCancelled)
    return false
  }

  /** Ends the engine and everything that was asked of it. The next request starts a new one. */
  end(sentence: string): void {
    const process = this.#naturalTtsWorker
    this.#naturalTtsWorker = undefined
    this.#rejectNaturalTtsRequests(new Error(sentence))
    // If the process can't be ended, its messages are ignored from here on.
    process?.terminate().catch(() => {})
  }

  #refuseWhenBusy(kind: RequestKind): void {
    if (kind === 'warm') return
    const lines = [...this.#pendingNaturalTts.values()].filter(
      (request) => request.kind === 'speak' && !request.abandoned,
    )
    if (lines.length >= MOST_LINES) throw new Error(BUSY)
  }

  #naturalVoiceWorker(): NaturalVoiceProcess {
    if (this.#naturalTtsWorker) return this.#naturalTtsWorker
    const process = this.#options.startProcess()
    // Messages of a process that was replaced are ignored.
    const current = () => this.#naturalTtsWorker === process
    process.on('message', (reply) => current() && this.#hear(reply))
    process.on('error', ({ message }) => current() && this.end(message))
    process.on('exit', (code) => current() && this.end(`Natural voice worker stopped unexpectedly (${code}).`))
    this.#naturalTtsWorker = process
    return process
  }

  #dropWaiting(id: number, sentence: string): void {
    this.#naturalTtsQueue.splice(this.#naturalTtsQueue.indexOf(id), 1)
    this.#take(id)?.fail(new Error(sentence))
  }

  #pumpNaturalTts(): void {
    while (this.#naturalTtsActive === undefined) {
      const id = this.#naturalTtsQueue.shift()
      if (id === undefined) return
      const request = this.#pendingNaturalTts.get(id)
      if (request) this.#run(id, request)
    }
  }

  #run(id: number, request: PendingRequest): void {
    clearTimeout(request.timer)
    this.#naturalTtsActive = id
    if (request.kind === 'warm') this.#limitWarmUp(request)
    else request.timer = setTimeout(() => this.#abandon(request), naturalTtsLineMs)
    try {
      this.#naturalVoiceWorker().postMessage(request.message)
    } catch (error) {
      this.#take(id)?.fail(error as Error)
    }
  }

  #limitWarmUp(request: PendingRequest): void {
    clearTimeout(request.timer)
    request.timer = setTimeout(
      () => this.#restartStuckNaturalVoice('Natural voice timed out while getting ready.'),
      naturalTtsWarmMs,
    )
  }

  #abandon(request: PendingRequest): void {
    request.abandoned = true
    request.fail(new Error('Natural voice took too long for this message.'))
    request.timer = setTimeout(
      () => this.#restartStuckNaturalVoice('Natural voice stopped responding.'),
      naturalTtsStuckMs - naturalTtsLineMs,
    )
  }

  #restartStuckNaturalVoice(sentence: string): void {
    this.end(sentence)
    this.#options.onStuck()
  }

  #hear(reply: NaturalTtsWorkerReply): void {
    if ('type' in reply) this.#hearProgress(reply.progress)
    else this.#settle(reply)
  }

  #hearProgress(progress: number): void {
    const active =
      this.#naturalTtsActive === undefined ? undefined : this.#pendingNaturalTts.get(this.#naturalTtsActive)
    if (active?.kind === 'warm') this.#limitWarmUp(active)
    this.#options.onProgress(progress)
  }

  #settle(answer: WorkerAnswer): void {
    const request = this.#take(answer.id)
    if (!request) return
    if (answer.ok) request.succeed(answer.bytes && new Uint8Array(answer.bytes))
    else request.fail(new Error(answer.error || 'Natural voice generation failed.'))
    this.#pumpNaturalTts()
  }

  /** Takes a request off the list. Settling an abandoned one a second time has no effect. */
  #take(id: number): PendingRequest | undefined {
    const request = this.#pendingNaturalTts.get(id)
    clearTimeout(request?.timer)
    this.#pendingNaturalTts.delete(id)
    if (this.#naturalTtsActive === id) this.#naturalTtsActive = undefined
    return request
  }

  #rejectNaturalTtsRequests(error: Error): void {
    const requests = [...this.#pendingNaturalTts.values()]
    this.#pendingNaturalTts.clear()
    this.#naturalTtsQueue.length = 0
    this.#naturalTtsActive = undefined
    for (const request of requests) {
      clearTimeout(request.timer)
      request.fail(error)
    }
    this.#options.onReset()
  }
}
