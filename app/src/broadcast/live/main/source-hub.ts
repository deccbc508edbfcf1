import { type BroadcastCanvas, canvasSizes, holdsBothCanvases } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource, BroadcastFrameSample } from '../../shared/canvas-source.ts'
import {
  BroadcastAudioDiagnosticError,
  type BroadcastPcmGap,
  type BroadcastPcmPacket,
  PACKET_FRAMES,
} from '../../shared/sound.ts'

/** About a second of sound for an encoder that is slow. */
const MOST_WAITING = 24
const noGap = { sourceLoss: 0, backlog: 0 }

/** What one encoder has still to be given. */
class Lease {
  closed = false
  /** Its encoder is ready to take sound. */
  ready = false
  readonly queue: BroadcastPcmPacket[] = []
  #next = 0
  /** Packets that the source itself lost, which this encoder must still learn of. */
  #missing = 0
  #gap = noGap

  /** Its picture begins now, so nothing that was heard before belongs to it. */
  begin(): void {
    this.queue.length = 0
    this.#missing = 0
    this.#gap = noGap
  }

  missed(packets: number): void {
    this.#missing += packets
  }

  push(packet: BroadcastPcmPacket): void {
    if (this.queue.length >= MOST_WAITING) {
      const { gap = noGap } = this.queue.shift()!
      this.#add({ sourceLoss: gap.sourceLoss, backlog: gap.backlog + PACKET_FRAMES })
    }
    this.queue.push(packet)
  }

  /** The oldest packet, numbered as this encoder counts them. */
  take(): BroadcastPcmPacket | null {
    const packet = this.queue.shift()
    if (!packet) return null
    const sequence = this.#next + this.#missing
    this.#next = sequence + 1
    this.#missing = 0
    const { sourceLoss, backlog } = this.#gap
    this.#gap = noGap
    if (sequence === packet.sequence && !sourceLoss && !backlog) return packet
    const gap = {
      sourceLoss: sourceLoss + (packet.gap?.sourceLoss ?? 0),
      backlog: backlog + (packet.gap?.backlog ?? 0),
    }
    return { sequence, samples: packet.samples, ...((gap.sourceLoss || gap.backlog) && { gap }) }
  }

  close(): void {
    this.closed = true
    this.queue.length = 0
  }

  #add({ sourceLoss, backlog }: BroadcastPcmGap): void {
    this.#gap = { sourceLoss: this.#gap.sourceLoss + sourceLoss, backlog: this.#gap.backlog + backlog }
  }
}

/**
 * Shares one source among the encoders of a stream. Each sees a source of its own: pictures are the same objects for all,
 * and one that is slow with its sound loses only its own.
 */
export class BroadcastSourceHub {
  readonly source: BroadcastCanvasSource
  readonly #leases: Map<string, Lease>
  readonly #frames = new Map<BroadcastCanvas, BroadcastFrameSample>()
  readonly #allReady = Promise.withResolvers<void>()
  #closed = false
  #lastSequence: number | undefined
  #reading: Promise<boolean> | undefined
  #starting: Promise<void> | undefined

  constructor(source: BroadcastCanvasSource, ids: readonly string[]) {
    this.source = source
    this.#leases = new Map(ids.map((id) => [id, new Lease()]))
  }

  addLease(id: string): void {
    if (this.#closed || this.#leases.has(id)) throw new Error('Output source was closed or already leased.')
    for (const [other, { closed }] of this.#leases) if (closed) this.#leases.delete(other)
    if (this.#leases.size >= 2) throw new Error('Both canvas sources are already leased.')
    this.#leases.set(id, new Lease())
  }

  ownsLease(id: string): boolean {
    return !this.#closed && this.#leases.get(id)?.closed === false
  }

  validateCanvas(canvas: BroadcastCanvas): void {
    const { width, height } = this.source.dimensions
    const size = canvasSizes[canvas]
    if (!this.#drawsBoth && (width !== size.width || height !== size.height)) {
      throw new Error('Prepare the selected output canvases first.')
    }
  }

  /** The share of one encoder. Closing it gives it back, where nothing else is said. */
  lease(id: string, canvas: BroadcastCanvas, close = () => this.release(id)): BroadcastCanvasSource {
    const lease = this.#leases.get(id)
    if (!lease) throw new Error('Output source was closed or already leased.')
    const { source } = this
    const dimensions = this.#drawsBoth ? (source.canvasDimensions?.(canvas) ?? canvasSizes[canvas]) : source.dimensions
    return {
      dimensions,
      hasAudio: source.hasAudio,
      immutableVideoFrames: true,
      get soundObservation() {
        return source.soundObservation ?? null
      },
      get audioFailure() {
        return source.audioFailure ?? null
      },
      sample: () => {
        if (lease.closed) throw new Error('This output has given its picture back.')
        return this.#sample(canvas)
      },
      take: (sceneId) => source.take(sceneId, canvas),
      startAudio: () => this.#startAudio(lease),
      pullAudio: () => this.#pullAudio(lease),
      isClosed: () => lease.closed || source.isClosed?.() === true,
      close,
    }
  }

  /** This encoder wants no sound any more, so nobody waits for it. Its share stays until its programs have ended. */
  excuse(id: string): void {
    const lease = this.#leases.get(id)
    if (!lease) return
    lease.ready = true
    this.#checkReady()
  }

  release(id: string): void {
    const lease = this.#leases.get(id)
    if (!lease || lease.closed) return
    lease.close()
    this.#checkReady()
    if ([...this.#leases.values()].every(({ closed }) => closed)) this.close()
  }

  close(): void {
    if (this.#closed) return
    this.#closed = true
    this.#frames.clear()
    for (const lease of this.#leases.values()) lease.close()
    this.#allReady.resolve()
    this.source.close()
  }

  get #drawsBoth(): boolean {
    return holdsBothCanvases(this.source.dimensions)
  }

  /** One object for each paint, whoever asks. */
  #sample(canvas: BroadcastCanvas): BroadcastFrameSample {
    const { source } = this
    const frame = this.#drawsBoth && source.sampleCanvas ? source.sampleCanvas(canvas) : source.sample()
    const known = this.#frames.get(canvas)
    if (known?.sequence === frame.sequence) return known
    const kept = source.immutableVideoFrames ? frame : { sequence: frame.sequence, pixels: Buffer.from(frame.pixels) }
    this.#frames.set(canvas, kept)
    return kept
  }

  async #startAudio(lease: Lease): Promise<void> {
    lease.ready = true
    this.#checkReady()
    await this.#allReady.promise
    this.#starting ??= this.source.startAudio()
    await this.#starting
    lease.begin()
  }

  /** An encoder that failed while it started holds nobody up. */
  #checkReady(): void {
    if ([...this.#leases.values()].every(({ closed, ready }) => closed || ready)) this.#allReady.resolve()
  }

  async #pullAudio(lease: Lease): Promise<BroadcastPcmPacket | null> {
    if (lease.queue.length === 0 && !lease.closed) {
      this.#reading ??= this.#read().finally(() => {
        this.#reading = undefined
      })
      const { source } = this
      if (!(await this.#reading) && source.audioFailure) throw new BroadcastAudioDiagnosticError(source.audioFailure)
    }
    return lease.take()
  }

  /** Answers whether a packet came, for everybody who waits. */
  async #read(): Promise<boolean> {
    const packet = await this.source.pullAudio()
    if (!packet) return false
    const jump = this.#lastSequence === undefined ? 0 : packet.sequence - this.#lastSequence - 1
    this.#lastSequence = packet.sequence
    for (const lease of this.#leases.values()) {
      if (lease.closed) continue
      if (jump > 0) lease.missed(jump)
      lease.push(packet)
    }
    return true
  }
}
