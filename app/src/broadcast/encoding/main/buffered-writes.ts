import { Writable } from 'node:stream'
import { BroadcastTransportError } from '../../shared/transport-error.ts'
import { endWithin, watchPipe, writeWithin } from './pipe-writes.ts'

/** What whoever fills the queue is given. */
export interface BufferedProducer {
  /** Takes bytes at once, whatever the encoder does. */
  sink: Writable
  signal: AbortSignal
  hasCapacity(): boolean
  /** Whether these very bytes still wait in the queue. */
  holds(bytes: Uint8Array): boolean
}

export interface BufferedWritesOptions<Report> {
  sink: Writable
  signal: AbortSignal
  /** How many pieces may wait, with the one that is being written. */
  limit: number
  stream: 'video' | 'audio'
  timeoutMs: number
  /** A full queue makes its producer wait, in place of ending the run. */
  waitForCapacity?: boolean
  /** Told how many pieces the encoder has taken. */
  onProgress?(written: number): void
  produce(producer: BufferedProducer): Promise<Report>
}

export interface BufferedWritesResult<Report> {
  report: Report
  maxWriteMs: number
  maxBufferedPackets: number
  maxBufferedBytes: number
}

type Taken = (error?: Error | null) => void

/**
 * Stands between whoever keeps the clock and an encoder that is slow, or still starting. Nothing is dropped or changes its
 * order.
 */
class WriteQueue<Report> {
  readonly #options: BufferedWritesOptions<Report>
  readonly #stop = new AbortController()
  readonly #signal: AbortSignal
  readonly #waiting: Buffer[] = []
  /** What a full queue holds up. */
  #held: { bytes: Buffer; taken: Taken } | undefined
  #wake: (() => void) | undefined
  #ended = false
  #written = 0
  #fault: Error | undefined
  readonly #peaks = { maxWriteMs: 0, maxBufferedPackets: 0, maxBufferedBytes: 0 }

  constructor(options: BufferedWritesOptions<Report>) {
    this.#options = options
    this.#signal = AbortSignal.any([options.signal, this.#stop.signal])
    this.#signal.addEventListener('abort', () => this.#wake?.(), { once: true })
  }

  async run(): Promise<BufferedWritesResult<Report>> {
    const { sink, produce } = this.#options
    watchPipe(sink, (error) => this.#fail(error))
    const entry = this.#entry()
    watchPipe(entry, () => {})
    const producer = { sink: entry, signal: this.#signal, hasCapacity: () => this.#hasRoom, holds: this.#holds }
    // Whichever fails first stops the other, and both have ended before this does.
    const stopOther = (error: unknown) => this.#fail(error as Error)
    const producing = produce(producer)
    const draining = this.#drain()
    producing.catch(stopOther)
    draining.catch(stopOther)
    const [produced] = await Promise.allSettled([producing, draining])
    if (!this.#fault && produced.status === 'fulfilled') return { report: produced.value, ...this.#peaks }
    sink.destroy()
    entry.destroy()
    throw this.#fault
  }

  get #hasRoom(): boolean {
    return this.#waiting.length < this.#options.limit
  }

  readonly #holds = (bytes: Uint8Array): boolean => this.#waiting.includes(bytes as Buffer)

  #fail(error: Error): void {
    if (this.#fault) return
    this.#fault = error
    this.#stop.abort(error)
  }

  #entry(): Writable {
    return new Writable({
      write: (bytes: Buffer, _, taken) => this.#take(bytes, taken),
      final: (done) => {
        this.#ended = true
        this.#wake?.()
        done()
      },
    })
  }

  #take(bytes: Buffer, taken: Taken): void {
    if (this.#hasRoom) {
      this.#add(bytes)
      taken()
    } else if (this.#options.waitForCapacity) {
      this.#held = { bytes, taken }
    } else {
      const { stream } = this.#options
      const error = new BroadcastTransportError(`${stream}-buffer-full`, `The encoder's ${stream} buffer filled.`)
      this.#fail(error)
      taken(error)
    }
  }

  #add(bytes: Buffer): void {
    this.#waiting.push(bytes)
    const size = this.#waiting.reduce((sum, { length }) => sum + length, 0)
    this.#peaks.maxBufferedPackets = Math.max(this.#peaks.maxBufferedPackets, this.#waiting.length)
    this.#peaks.maxBufferedBytes = Math.max(this.#peaks.maxBufferedBytes, size)
    this.#wake?.()
  }

  /** Brings what waits to the encoder, until the producer has ended and nothing is left. */
  async #drain(): Promise<void> {
    const { sink, timeoutMs: limit, onProgress } = this.#options
    for (;;) {
      this.#signal.throwIfAborted()
      const next = this.#waiting[0]
      if (next) {
        await this.#write(next)
        this.#waiting.shift()
        this.#written += 1
        this.#letIn()
        onProgress?.(this.#written)
      } else if (this.#ended) {
        await endWithin(sink, { ...this.#step, limit })
        return
      } else {
        await new Promise<void>((wake) => {
          this.#wake = wake
        })
      }
    }
  }

  #letIn(): void {
    const held = this.#held
    this.#held = undefined
    if (held) this.#take(held.bytes, held.taken)
  }

  async #write(bytes: Buffer): Promise<void> {
    const begun = performance.now()
    await writeWithin(this.#options.sink, bytes, this.#step)
    this.#peaks.maxWriteMs = Math.max(this.#peaks.maxWriteMs, Math.round(performance.now() - begun))
  }

  get #step() {
    const { stream, timeoutMs: limit } = this.#options
    return {
      limit,
      signal: this.#signal,
      late: () => new BroadcastTransportError('write-timeout', `The encoder took no ${stream} for ${limit} ms.`),
      stopped: 'Recording stopped.',
      failed: `The encoder's ${stream} pipe failed.`,
    }
  }
}

export function bufferedWrites<Report>(options: BufferedWritesOptions<Report>): Promise<BufferedWritesResult<Report>> {
  return new WriteQueue(options).run()
}
