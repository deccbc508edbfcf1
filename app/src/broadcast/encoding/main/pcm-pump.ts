import type { Writable } from 'node:stream'
import {
  BROADCAST_AUDIO_CHANNELS,
  BROADCAST_AUDIO_RATE,
  type BroadcastPcmPacket,
  PACKET_FRAMES,
} from '../../shared/sound.ts'
import { BroadcastTransportError } from '../../shared/transport-error.ts'
import { BROADCAST_MAX_SILENCE_FRAMES, type BroadcastLiveTimeline } from './live-timeline.ts'
import { endWithin, pause, watchPipe, writeWithin } from './pipe-writes.ts'

/** No packet at all for so long means that the sound has stopped. */
export const LIVE_SOURCE_STALL_MS = (BROADCAST_MAX_SILENCE_FRAMES * 1000) / BROADCAST_AUDIO_RATE
const RECORDING_WRITE_MS = 2000
const BYTES_PER_FRAME = BROADCAST_AUDIO_CHANNELS * Float32Array.BYTES_PER_ELEMENT
const LONGEST_RECORDING = 300 * BROADCAST_AUDIO_RATE
/** A packet comes every 43 ms; a full queue empties at the same pace. */
const AGAIN_MS = 8
/** So long an encoder may wait for sound before it gets silence. */
const LATE_MS = 1000
/** The most that one look at the source counts. A computer that stood still meanwhile wasn't waiting for sound. */
const LONGEST_LOOK_MS = 1000

export interface PcmPumpOptions {
  sink: Writable
  /** Null: until it is stopped. A recording that ends early finds out only then how long it becomes. */
  frames: number | null | (() => number)
  signal: AbortSignal
  /** Null while no packet is waiting. */
  read(): Promise<BroadcastPcmPacket | null>
  timeoutMs?: number
  timeline?: BroadcastLiveTimeline
  hasCapacity?(): boolean
}

export interface BroadcastPcmReport {
  frames: number
  packets: number
}

const MISSING = 'Selected audio delivered invalid or missing samples.'

/** One run of the sound, packet by packet, each taken by the pipe before the next is read. */
class PcmRun {
  readonly #options: PcmPumpOptions
  readonly report: BroadcastPcmReport = { frames: 0, packets: 0 }
  #next: number | undefined

  constructor(options: PcmPumpOptions) {
    this.#options = options
  }

  async pump(): Promise<void> {
    while (this.#left > 0) {
      const packet = await this.#read()
      if (packet) await this.#deliver(packet)
    }
  }

  get #left(): number {
    const { frames } = this.#options
    if (frames === null) return Infinity
    return (typeof frames === 'number' ? frames : frames()) - this.report.frames
  }

  /** Nothing when the run has become shorter meanwhile. */
  async #read(): Promise<BroadcastPcmPacket | undefined> {
    const { read, signal } = this.#options
    let lookedAt = performance.now()
    let silentMs = 0
    while (this.#left > 0) {
      signal.throwIfAborted()
      const packet = await read()
      signal.throwIfAborted()
      if (packet) return this.#checked(packet)
      const now = performance.now()
      silentMs += Math.min(now - lookedAt, LONGEST_LOOK_MS)
      lookedAt = now
      if (silentMs >= LIVE_SOURCE_STALL_MS) {
        const sentence = 'Selected Sound stopped for more than 10 seconds. The output was stopped.'
        throw new BroadcastTransportError('source-stalled', sentence)
      }
      if (silentMs >= LATE_MS) await this.#bridge()
      await pause(AGAIN_MS, signal)
    }
    return undefined
  }

  #checked(packet: BroadcastPcmPacket): BroadcastPcmPacket {
    const { sequence, samples } = packet
    const expected = this.#next ?? sequence
    if (sequence !== expected || samples.length !== PACKET_FRAMES * BROADCAST_AUDIO_CHANNELS) throw new Error(MISSING)
    this.#next = sequence + 1
    this.report.packets += 1
    return packet
  }

  async #deliver({ samples, gap }: BroadcastPcmPacket): Promise<void> {
    const { timeline, hasCapacity = () => true } = this.#options
    // A recording never makes up sound that it doesn't have. What is missing was lost while the computer was busy.
    if (gap && !timeline) throw new BroadcastTransportError('audio-buffer-full', MISSING)
    const silence = gap ? timeline!.audioGap(gap, { canFill: hasCapacity() }) : 0
    if (silence > 0) await this.#write(Buffer.alloc(silence * BYTES_PER_FRAME))
    const bytes = Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)
    await this.#room()
    const dropped = Math.min(this.#due, PACKET_FRAMES)
    timeline?.audioDropped(dropped)
    const kept = Math.min(PACKET_FRAMES - dropped, this.#left)
    if (kept > 0) await this.#write(bytes.subarray(dropped * BYTES_PER_FRAME, (dropped + kept) * BYTES_PER_FRAME))
  }

  /**
   * While the encoder's queue is full, packets wait at their source, which counts what it loses. A packet that the picture
   * has skipped needs no room.
   */
  async #room(): Promise<void> {
    const { hasCapacity = () => true, signal } = this.#options
    while (!hasCapacity() && this.#due < PACKET_FRAMES) await pause(AGAIN_MS, signal)
  }

  /**
   * What must be dropped of the sound that comes next. None while the encoder waits for it: more pictures would be skipped
   * meanwhile, their sound dropped too, and so for ever.
   */
  get #due(): number {
    return this.#isAwaited ? 0 : (this.#options.timeline?.pendingAudioDrop ?? 0)
  }

  get #isAwaited(): boolean {
    return this.#options.timeline?.awaitsSound(this.report.frames) ?? false
  }

  /** A stream whose sound pauses goes on with its picture. A recording never makes up sound. */
  async #bridge(): Promise<void> {
    if (this.#options.frames !== null || !this.#isAwaited) return
    await this.#write(Buffer.alloc(PACKET_FRAMES * BYTES_PER_FRAME))
    this.#options.timeline?.silenceAdded(PACKET_FRAMES)
  }

  async #write(bytes: Buffer): Promise<void> {
    const { sink, signal, timeoutMs: limit = RECORDING_WRITE_MS } = this.#options
    await writeWithin(sink, bytes, {
      limit,
      signal,
      late: () => new BroadcastTransportError('write-timeout', 'Encoder sound write timed out.'),
      stopped: 'Recording stopped.',
      failed: 'Encoder sound write failed.',
    })
    this.report.frames += bytes.length / BYTES_PER_FRAME
  }
}

/** Writes the sound of an output into its encoder. A live one goes on until it is stopped, and then fails. */
export async function pumpBroadcastPcm(options: PcmPumpOptions): Promise<BroadcastPcmReport> {
  const { sink, signal, timeoutMs: limit = RECORDING_WRITE_MS } = options
  const frames = typeof options.frames === 'function' ? options.frames() : options.frames
  if (frames !== null && !(Number.isSafeInteger(frames) && frames >= 1 && frames <= LONGEST_RECORDING)) {
    throw new Error('The sound is outside the recording limits.')
  }
  const run = new PcmRun(options)
  const fault = new AbortController()
  watchPipe(sink, (error) => fault.abort(error))
  try {
    await run.pump()
    const unfinished = 'Encoder sound pipe did not finalize.'
    const late = () => new Error(unfinished)
    await endWithin(sink, {
      limit,
      signal: AbortSignal.any([signal, fault.signal]),
      late,
      stopped: unfinished,
      failed: unfinished,
    })
    return run.report
  } catch (error) {
    sink.destroy()
    throw error
  }
}
