import type { BroadcastEncodedPacket, EncodedDestination, EncodedPacketInfo } from '../../shared/encoded-packet.ts'

export interface BroadcastSenderLimits {
  /** What may wait, with the packet that is being written. */
  readonly maxBytes: number
  /** From a packet's arrival until it is written. */
  readonly maxAgeMs: number
  readonly writeTimeoutMs: number
  /** How long the sink may take to say that its program has ended. */
  readonly closeTimeoutMs: number
}

export interface PrototypeCloseResult {
  /** The program is known to have ended. */
  readonly confirmed: boolean
  readonly exitCode?: number
}

export interface BroadcastSink {
  write(bytes: Uint8Array, signal: AbortSignal, info: EncodedPacketInfo): Promise<unknown>
  close(): Promise<PrototypeCloseResult>
  /** A bound is reached. True: the sink finds its way back by itself, and soon takes packets again. */
  recover?(): boolean
}

export interface BroadcastSenderOptions {
  onState?(): void
  now?(): number
}

export type BroadcastSenderPhase = 'running' | 'stopping' | 'stopped' | 'failed' | 'unconfirmed'

export type BroadcastSenderFailure =
  | 'packet-order'
  | 'clock-invalid'
  | 'buffer-limit'
  | 'age-limit'
  | 'write-timeout'
  | 'write-failed'
  | 'process-exit'
  | 'group-failure'

export interface BroadcastDestinationSenderState {
  readonly id: string
  readonly groupKey: string
  readonly phase: BroadcastSenderPhase
  readonly failure: BroadcastSenderFailure | null
  readonly stopReason: string | null
  readonly queuedBytes: number
  readonly peakBytes: number
  /** The longest that a packet has waited. */
  readonly maxAgeMs: number
  readonly deliveredBytes: number
  readonly videoPackets: number
  readonly audioPackets: number
  readonly lastPtsMs: number | null
  readonly exitCode?: number
}

const MOST_BYTES = 16 * 1024 * 1024
const LONGEST_MS = 10_000
/** An encoder's packets come in bunches. What arrived within this time of the first is written together with it. */
const BUNCH_MS = 50

class SenderFault extends Error {
  readonly failure: BroadcastSenderFailure

  constructor(failure: BroadcastSenderFailure) {
    super(failure)
    this.failure = failure
  }
}

interface Waiting {
  readonly packet: BroadcastEncodedPacket
  readonly arrivedAt: number
}

/**
 * The queue before one output. It takes packets without ever waiting and writes them one after the other. An output that
 * can't keep up fails alone: the encoder and the others never notice.
 */
export class BroadcastDestinationSender implements EncodedDestination {
  readonly id: string
  readonly groupKey: string
  readonly #sink: BroadcastSink
  readonly #limits: BroadcastSenderLimits
  readonly #options: BroadcastSenderOptions
  readonly #abort = new AbortController()
  readonly #counts = { deliveredBytes: 0, videoPackets: 0, audioPackets: 0, peakBytes: 0, maxAgeMs: 0 }
  #phase: BroadcastSenderPhase = 'running'
  #failure: BroadcastSenderFailure | null = null
  #stopReason: string | null = null
  /** Its program hasn't surely ended. */
  #owned = true
  #accepting = true
  #queue: Waiting[] = []
  #queuedBytes = 0
  #nextSequence = 0
  #lastPtsMs: number | null = null
  #exitCode: number | undefined
  #lastNow = Number.NEGATIVE_INFINITY
  #ageTimer: NodeJS.Timeout | undefined
  #draining: Promise<void> | undefined
  #closing: Promise<void> | undefined
  #finishing: Promise<void> | undefined

  constructor(
    id: string,
    groupKey: string,
    sink: BroadcastSink,
    limits: BroadcastSenderLimits,
    options: BroadcastSenderOptions = {},
  ) {
    const { maxBytes, maxAgeMs, writeTimeoutMs, closeTimeoutMs } = limits
    const times = [maxAgeMs, writeTimeoutMs, closeTimeoutMs]
    const bounded =
      [maxBytes, ...times].every((value) => Number.isSafeInteger(value) && value > 0) &&
      maxBytes <= MOST_BYTES &&
      Math.max(...times) <= LONGEST_MS
    if (!/^[\w-]{1,64}$/.test(id) || !/^[0-9a-f]{64}$/.test(groupKey) || !bounded) {
      throw new Error('Invalid isolated sender bounds.')
    }
    this.id = id
    this.groupKey = groupKey
    this.#sink = sink
    this.#limits = limits
    this.#options = options
  }

  /** Its program may still run: whoever quits the app waits for it. */
  get needsClose(): boolean {
    return this.#owned
  }

  get state(): BroadcastDestinationSenderState {
    const { deliveredBytes, videoPackets, audioPackets, peakBytes, maxAgeMs } = this.#counts
    return Object.freeze({
      id: this.id,
      groupKey: this.groupKey,
      phase: this.#phase,
      failure: this.#failure,
      stopReason: this.#stopReason,
      queuedBytes: this.#queuedBytes,
      peakBytes,
      maxAgeMs,
      deliveredBytes,
      videoPackets,
      audioPackets,
      lastPtsMs: this.#lastPtsMs,
      ...(this.#exitCode !== undefined && { exitCode: this.#exitCode }),
    })
  }

  enqueue(packet: BroadcastEncodedPacket): boolean {
    if (this.#phase !== 'running' || !this.#accepting) return false
    const { groupKey, sequence, kind } = packet.info
    if (groupKey !== this.groupKey) throw new Error('Encoded group ownership mismatch.')
    try {
      if (sequence !== this.#nextSequence || (sequence === 0 && kind !== 'header'))
        throw new SenderFault('packet-order')
      this.#nextSequence += 1
      const arrivedAt = this.#now()
      if (this.#queuedBytes + packet.byteLength > this.#limits.maxBytes) this.#reached('buffer-limit')
      this.#queue.push({ packet, arrivedAt })
      this.#queuedBytes += packet.byteLength
      this.#counts.peakBytes = Math.max(this.#counts.peakBytes, this.#queuedBytes)
      this.#watchAge()
      this.#draining ??= this.#drain()
      return true
    } catch (error) {
      this.#fail(error)
      return false
    }
  }

  /** The stream has ended: what waits is still written, then the program ends. */
  finish(): Promise<void> {
    this.#accepting = false
    this.#finishing ??= (async () => {
      await this.#draining
      await this.stop('source-end')
    })()
    return this.#finishing
  }

  stop(reason = 'user-stop'): Promise<void> {
    if (this.#closing) return this.#closing
    if (!this.#owned) return Promise.resolve()
    if (reason === 'group-failure') this.#failure ??= 'group-failure'
    this.#stopReason ??= reason
    this.#phase = 'stopping'
    this.#letGo()
    this.#tell()
    this.#closing = this.#close()
    return this.#closing
  }

  /** The program has ended. Refused unless it was this output's own. */
  confirmExit(groupKey: string, exitCode: number): boolean {
    if (groupKey !== this.groupKey || !Number.isSafeInteger(exitCode) || !this.#owned) return false
    const unasked = this.#phase === 'running'
    if (unasked || (this.#stopReason === 'source-end' && exitCode !== 0)) this.#failure ??= 'process-exit'
    if (unasked) {
      this.#stopReason ??= 'failure'
      this.#letGo()
    }
    this.#owned = false
    this.#exitCode = exitCode
    this.#phase = this.#failure ? 'failed' : 'stopped'
    this.#tell()
    return true
  }

  #now(): number {
    const now = (this.#options.now ?? (() => performance.now()))()
    if (!Number.isFinite(now) || now < this.#lastNow) throw new SenderFault('clock-invalid')
    this.#lastNow = now
    return now
  }

  #ageOf({ arrivedAt }: Waiting): number {
    const age = this.#now() - arrivedAt
    this.#counts.maxAgeMs = Math.max(this.#counts.maxAgeMs, age)
    return age
  }

  /** Also while a packet is being written, so that a write that hangs is found. */
  #watchAge(): void {
    clearTimeout(this.#ageTimer)
    const head = this.#queue[0]
    if (!head || this.#phase !== 'running') return
    const left = this.#limits.maxAgeMs - this.#ageOf(head)
    this.#ageTimer = setTimeout(
      () => {
        try {
          this.#ageOf(head)
          this.#reached('age-limit')
        } catch (error) {
          this.#fail(error)
        }
      },
      Math.max(0, left),
    )
  }

  async #drain(): Promise<void> {
    const { signal } = this.#abort
    try {
      // Never from inside `enqueue`: the encoder's other outputs wait behind it.
      await Promise.resolve()
      for (let head = this.#queue[0]; head && !signal.aborted; head = this.#queue[0]) {
        if (this.#ageOf(head) >= this.#limits.maxAgeMs) this.#reached('age-limit')
        const { arrivedAt } = head
        const bunch = this.#queue.filter((other) => other.arrivedAt - arrivedAt < BUNCH_MS).map(({ packet }) => packet)
        await this.#write(bunch)
        if (signal.aborted) return
        this.#delivered(bunch)
      }
    } catch (error) {
      if (!signal.aborted) this.#fail(error)
    } finally {
      this.#draining = undefined
    }
  }

  async #write(bunch: readonly BroadcastEncodedPacket[]): Promise<void> {
    const { signal } = this.#abort
    const { promise, resolve, reject } = Promise.withResolvers<void>()
    const timer = setTimeout(() => reject(new SenderFault('write-timeout')), this.#limits.writeTimeoutMs)
    const stopped = () => reject(new Error('Sender stopped.'))
    signal.addEventListener('abort', stopped)
    try {
      Promise.all(bunch.map((packet) => this.#sink.write(packet.copy(), signal, packet.info))).then(
        () => resolve(),
        () => reject(new SenderFault('write-failed')),
      )
      await promise
    } finally {
      clearTimeout(timer)
      signal.removeEventListener('abort', stopped)
    }
  }

  #delivered(bunch: readonly BroadcastEncodedPacket[]): void {
    this.#queue.splice(0, bunch.length)
    for (const { byteLength, info } of bunch) {
      this.#queuedBytes -= byteLength
      this.#counts.deliveredBytes += byteLength
      if (info.kind === 'video') this.#counts.videoPackets += 1
      if (info.kind === 'audio') this.#counts.audioPackets += 1
      if (info.kind === 'video' || info.kind === 'audio') this.#lastPtsMs = info.ptsMs
    }
    this.#watchAge()
    this.#tell()
  }

  #reached(failure: BroadcastSenderFailure): void {
    if (!this.#sink.recover?.()) throw new SenderFault(failure)
  }

  #fail(error: unknown): void {
    this.#failure ??= error instanceof SenderFault ? error.failure : 'write-failed'
    void this.stop('failure')
  }

  #letGo(): void {
    this.#abort.abort()
    clearTimeout(this.#ageTimer)
    this.#queue = []
    this.#queuedBytes = 0
  }

  async #close(): Promise<void> {
    const { promise: over, resolve } = Promise.withResolvers<void>()
    const doubt = () => {
      if (this.#owned) {
        this.#phase = 'unconfirmed'
        this.#tell()
      }
      resolve()
    }
    const timer = setTimeout(doubt, this.#limits.closeTimeoutMs)
    await Promise.resolve()
    // An answer after that time still tells that the program is gone.
    this.#sink
      .close()
      .then(({ confirmed, exitCode = 0 }) => {
        if (!confirmed) return doubt()
        this.confirmExit(this.groupKey, exitCode)
        resolve()
      }, doubt)
      .finally(() => clearTimeout(timer))
    await over
  }

  #tell(): void {
    try {
      this.#options.onState?.()
    } catch {
      // Whoever watches one output never disturbs it or the others.
    }
  }
}
