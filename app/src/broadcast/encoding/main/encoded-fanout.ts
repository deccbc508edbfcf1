/*
 * Turns chunks of any cut into whole FLV pieces and hands each one to all attached outputs. Bytes
 * collect in one pending buffer; as soon as a piece is complete, its length, order and times are
 * checked, it is copied into a frozen packet, and the packet is enqueued everywhere. Outputs are
 * attached first, then the fanout is sealed, and from then on it takes bytes until it is finished.
 * Any error on the way ends it, and no later call brings it back.
 */
import { MAX_BROADCAST_OUTPUTS } from '../../shared/canvas.ts'
import type { BroadcastEncodedPacket, EncodedDestination, EncodedPacketInfo } from '../../shared/encoded-packet.ts'

/** An encoder's rate buffer keeps key frames below it at every bit rate that can be set. */
const LARGEST_TAG = 2 * 1024 * 1024
export const LARGEST_CHUNK = 64 * 1024
/**
 * A caller may raise the chunk limit up to this, while the tag and time limits can only be lowered
 * from their defaults.
 */
const LARGEST_CHUNK_ALLOWED = 1024 * 1024
const LATEST_TIMESTAMP = 0xffffffff

const SOUND = 8
const PICTURE = 9
const SCRIPT = 18
const AVC = 7
const AAC = 10

/**
 * One byte of type, three of payload size, three and one of time, and three of stream number.
 */
const TAG_HEADER = 11
/** After the file's header and after every tag stands how long that was. */
const BACK_POINTER = 4
const FILE_HEADER = 9
const LONGEST_FILE_HEADER = 1024

export interface FanoutLimits {
  maxTagBytes: number
  maxChunkBytes: number
  maxTimestampMs: number
}

const DEFAULT_LIMITS: FanoutLimits = {
  maxTagBytes: LARGEST_TAG,
  maxChunkBytes: LARGEST_CHUNK,
  maxTimestampMs: LATEST_TIMESTAMP,
}

export class BroadcastEncodedFormatError extends Error {
  constructor() {
    super('Generated encoded feed is invalid or exceeds its bound.')
  }
}

function expect(holds: boolean): asserts holds {
  if (!holds) throw new BroadcastEncodedFormatError()
}

class OwnedPacket implements BroadcastEncodedPacket {
  readonly info: EncodedPacketInfo
  readonly byteLength: number
  readonly #bytes: Buffer

  /**
   * The bytes come in as a view of the fanout's pending buffer, and all outputs share this one
   * packet. So they are copied here, and again for whoever asks for them; a writable view given
   * out would let one output change another's stream.
   */
  constructor(info: EncodedPacketInfo, bytes: Buffer) {
    this.info = Object.freeze({ ...info })
    this.#bytes = Buffer.from(bytes)
    this.byteLength = bytes.length
    Object.freeze(this)
  }

  copy(): Buffer {
    return Buffer.from(this.#bytes)
  }
}

type Described = Pick<EncodedPacketInfo, 'kind' | 'dtsMs' | 'ptsMs' | 'keyframe'>

/** Checks each tag against what came before it in the stream. */
class TagReader {
  readonly #latest: number
  #lastPicture = 0
  #lastSound = 0
  #pictureConfigured = false
  #soundConfigured = false

  constructor(latest: number) {
    this.#latest = latest
  }

  /**
   * True once both a picture and a sound configuration have come, so a stream without sound never
   * gets there.
   */
  get complete(): boolean {
    return this.#pictureConfigured && this.#soundConfigured
  }

  describe(type: number, at: number, payload: Buffer): Described {
    expect(at <= this.#latest)
    if (type === PICTURE) return this.#picture(at, payload)
    if (type === SOUND) return this.#sound(at, payload)
    expect(type === SCRIPT)
    return { kind: 'metadata', dtsMs: at, ptsMs: at, keyframe: false }
  }

  #picture(at: number, payload: Buffer): Described {
    // Five bytes are read below: frame type with codec, packet type, and a three-byte offset. The
    // codec is in the low half of the first byte, so 0x17 is a key frame (1) in AVC (7).
    expect(payload.length >= 5 && (payload[0]! & 15) === AVC && at >= this.#lastPicture)
    const kind = (['video-config', 'video', 'video-end'] as const)[payload[1]!]
    // Set before the check below, so that the configuration itself passes it. An unknown packet
    // type leaves the kind undefined and fails there.
    if (kind === 'video-config') this.#pictureConfigured = true
    // The offset is signed: a picture at 33 with an offset of 2 is shown at 35, and a negative
    // offset is fine as long as the result isn't below zero.
    const shown = at + payload.readIntBE(2, 3)
    expect(kind !== undefined && this.#pictureConfigured && shown >= 0 && shown <= this.#latest)
    this.#lastPicture = at
    return { kind, dtsMs: at, ptsMs: shown, keyframe: payload[0]! >> 4 === 1 }
  }

  #sound(at: number, payload: Buffer): Described {
    // The codec is in the high half here: 0xaf gives 10. Times may repeat but not go back, and are
    // compared with earlier sound alone.
    expect(payload.length >= 2 && payload[0]! >> 4 === AAC && at >= this.#lastSound)
    const kind = (['audio-config', 'audio'] as const)[payload[1]!]
    if (kind === 'audio-config') this.#soundConfigured = true
    expect(kind !== undefined && this.#soundConfigured)
    this.#lastSound = at
    return { kind, dtsMs: at, ptsMs: at, keyframe: false }
  }
}

/**
 * Cuts one encoder's FLV stream into its tags, and hands each to every output of that canvas. Together, an output's
 * packets are the stream, byte for byte; none of them can change what another one gets, or hold it up.
 */
export class BroadcastEncodedFanout {
  readonly #groupKey: string
  readonly #limits: FanoutLimits
  readonly #tags: TagReader
  readonly #destinations: EncodedDestination[] = []
  #state: 'open' | 'sealed' | 'ended' = 'open'
  #pending = Buffer.alloc(0)
  #sequence = 0
  #bytes = 0

  constructor(groupKey: string, limits: Partial<FanoutLimits> = {}) {
    // A limit that is given as undefined replaces its default, and then fails the range check.
    const { maxTagBytes, maxChunkBytes, maxTimestampMs } = { ...DEFAULT_LIMITS, ...limits }
    const within = (value: number, most: number) => Number.isSafeInteger(value) && value > 0 && value <= most
    expect(/^[0-9a-f]{64}$/.test(groupKey) && within(maxTagBytes, LARGEST_TAG))
    expect(within(maxChunkBytes, LARGEST_CHUNK_ALLOWED) && within(maxTimestampMs, LATEST_TIMESTAMP))
    this.#groupKey = groupKey
    this.#limits = { maxTagBytes, maxChunkBytes, maxTimestampMs }
    this.#tags = new TagReader(maxTimestampMs)
  }

  get metrics(): { packets: number; bytes: number; pendingBytes: number; destinations: number } {
    return {
      packets: this.#sequence,
      bytes: this.#bytes,
      pendingBytes: this.#pending.length,
      destinations: this.#destinations.length,
    }
  }

  /** Before `seal` only. */
  attach(destination: EncodedDestination): void {
    const known = this.#destinations.some(({ id }) => id === destination.id)
    expect(this.#state === 'open' && destination.groupKey === this.#groupKey && destination.id !== '' && !known)
    expect(this.#destinations.length < MAX_BROADCAST_OUTPUTS)
    this.#destinations.push(destination)
  }

  seal(): void {
    expect(this.#state === 'open' && this.#destinations.length > 0)
    this.#state = 'sealed'
  }

  /** Takes the next bytes of the stream. Throws, here and from then on, when they are none of one. */
  write(chunk: Buffer): void {
    try {
      expect(this.#state === 'sealed' && chunk.length > 0 && chunk.length <= this.#limits.maxChunkBytes)
      this.#pending = Buffer.concat([this.#pending, chunk])
      // One chunk may complete several tags, or none; what is left over waits for the next chunk.
      while (this.#publishNext()) {}
    } catch (error) {
      // An output that throws while it takes a packet ends the fanout just as bad bytes do.
      this.#end()
      throw error
    }
  }

  /** The encoder has closed its stream. Throws when something is missing from it. */
  finish(): void {
    // Worked out before the end is marked, since that empties the pending bytes and changes the
    // state.
    const whole = this.#state === 'sealed' && this.#pending.length === 0 && this.#tags.complete
    this.#end()
    expect(whole)
  }

  #end(): void {
    this.#state = 'ended'
    this.#pending = Buffer.alloc(0)
  }

  #publishNext(): boolean {
    // Sequence 0 stands for the file header, which has to be published before any tag is read.
    const length = this.#sequence === 0 ? this.#headerLength() : this.#tagLength()
    if (length === undefined || this.#pending.length < length) return false
    const bytes = this.#pending.subarray(0, length)
    const backPointer = bytes.readUInt32BE(length - BACK_POINTER)
    // The length behind a tag counts its header and payload, but not itself: a payload of 20 makes
    // 35 bytes in all, and the last four say 31. Behind the file header they say 0.
    expect(backPointer === (this.#sequence === 0 ? 0 : length - BACK_POINTER))
    this.#publish(
      this.#sequence === 0 ? { kind: 'header', dtsMs: 0, ptsMs: 0, keyframe: false } : this.#tag(bytes),
      bytes,
    )
    // Cut off after publishing, because the packet was made from a view of these bytes.
    this.#pending = this.#pending.subarray(length)
    return true
  }

  #headerLength(): number | undefined {
    if (this.#pending.length < FILE_HEADER) return undefined
    // Version 1, with sound and picture.
    expect(this.#pending.subarray(0, 5).equals(Buffer.from('FLV\x01\x05', 'latin1')))
    const length = this.#pending.readUInt32BE(5)
    expect(length >= FILE_HEADER && length <= LONGEST_FILE_HEADER)
    return length + BACK_POINTER
  }

  #tagLength(): number | undefined {
    if (this.#pending.length < TAG_HEADER) return undefined
    const size = this.#pending.readUIntBE(1, 3)
    // Checked as soon as the 11 header bytes are there, so that a tag that claims too much is
    // refused before its payload is collected.
    expect(size <= this.#limits.maxTagBytes && this.#pending.readUIntBE(8, 3) === 0)
    return TAG_HEADER + size + BACK_POINTER
  }

  #tag(bytes: Buffer): Described {
    // The fourth time byte holds the highest bits. Multiplying keeps the sum positive, where a
    // shift of 0xff by 24 would turn negative: 0xff above 1 gives 0xff000001.
    const at = bytes.readUIntBE(4, 3) + bytes[7]! * 2 ** 24
    return this.#tags.describe(bytes[0]!, at, bytes.subarray(TAG_HEADER, -BACK_POINTER))
  }

  #publish(described: Described, bytes: Buffer): void {
    const packet = new OwnedPacket({ groupKey: this.#groupKey, sequence: this.#sequence, ...described }, bytes)
    // Counted before any output sees the packet, so the metrics already include it if an output
    // throws.
    this.#sequence += 1
    this.#bytes += bytes.length
    for (const destination of this.#destinations) destination.enqueue(packet)
  }
}
