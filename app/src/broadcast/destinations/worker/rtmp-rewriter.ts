/** How much one client may cost, whatever it sends. */
export interface RewriterLimits {
  /** The longest message. */
  readonly maxMessage: number
  /** Input that can't be read yet, and messages that have come in part, together. */
  readonly maxPending: number
  /** Chunk streams in the whole life of a connection. */
  readonly maxStreams: number
}

const MIB = 1024 * 1024
const LIMITS: RewriterLimits = { maxMessage: 2 * MIB, maxPending: 4 * MIB, maxStreams: 16 }

const FIRST_CHUNK_SIZE = 128
const LARGEST_24_BITS = 0xffffff
/** Beyond the header's first byte or bytes, by its format. */
const HEADER_LENGTHS = [11, 7, 3, 0] as const
/** A chunk's first three bytes, the longest of those, and a late timestamp. */
const LONGEST_HEADER = 3 + 11 + 4

const MessageType = { setChunkSize: 1, abort: 2, audio: 8, video: 9, command: 20 } as const

const inputBound = 'RTMP relay input exceeded its bound.'
const messageBound = 'RTMP relay message exceeded its bound.'

/** One chunk stream: what its last header said, which later headers leave out, and the message that is under way. */
interface ChunkStream {
  field: number
  timestamp: number
  length: number
  type: number
  streamId: number
  /** Nothing between two messages. The first `owned` of them are copies, the others still lie in the input. */
  parts: Uint8Array[] | undefined
  owned: number
  received: number
}

interface ChunkHeader extends Pick<ChunkStream, 'timestamp' | 'field' | 'length' | 'type' | 'streamId'> {
  readonly id: number
  readonly bytes: number
}

const encoder = new TextEncoder()

const lengthOf = (parts: readonly Uint8Array[]) => parts.reduce((length, part) => length + part.length, 0)

function join(parts: readonly Uint8Array[]): Uint8Array {
  const whole = Buffer.allocUnsafe(lengthOf(parts))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

/** Copies what still lies in the input, so that a few bytes never keep a large buffer alive. */
function own(stream: ChunkStream): void {
  const { parts, owned } = stream
  if (!parts || parts.length === owned) return
  parts.push(join(parts.splice(owned)))
  stream.owned = parts.length
}

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)

/** A text as commands hold it. */
function commandText(words: string): Uint8Array {
  const bytes = encoder.encode(words)
  return join([Uint8Array.of(2, bytes.length >> 8, bytes.length & 255), bytes])
}

function indexOf(bytes: Uint8Array, wanted: Uint8Array, from: number): number {
  for (let at = bytes.indexOf(wanted[0]!, from); at >= 0; at = bytes.indexOf(wanted[0]!, at + 1)) {
    if (at + wanted.length > bytes.length) return -1
    if (wanted.every((byte, index) => bytes[at + index] === byte)) return at
  }
  return -1
}

/** The first bytes of a chunk: its format and the chunk stream that it belongs to. */
function basicHeader(format: number, id: number): number[] {
  const bits = format << 6
  if (id < 64) return [bits | id]
  if (id < 320) return [bits, id - 64]
  return [bits | 1, (id - 64) & 255, (id - 64) >> 8]
}

/**
 * Puts the private stream name in the place of the one that an encoder was given. It reads what the encoder sends as the
 * platform would, changes only commands, and writes each message anew with a full header, since later headers lean on the
 * lengths of earlier ones. It never needs to hear the platform.
 */
export class BroadcastRtmpRewriter {
  /** The client's half of the handshake, which passes as it is. */
  static readonly handshakeBytes = 1 + 1536 + 1536

  readonly #limits: RewriterLimits
  readonly #placeholder: Uint8Array
  readonly #playpath: Uint8Array
  readonly #streams = new Map<number, ChunkStream>()
  #handshake = BroadcastRtmpRewriter.handshakeBytes
  #rest: Uint8Array = new Uint8Array()
  #retained = 0
  #chunkIn = FIRST_CHUNK_SIZE
  #chunkOut = FIRST_CHUNK_SIZE
  #replaced = 0
  #media = false

  constructor(placeholder: string, playpath: string, limits: Partial<RewriterLimits> = {}) {
    if (!/^[A-Za-z0-9]{16,64}$/.test(placeholder) || !playpath || encoder.encode(playpath).length > 65_535) {
      throw new Error('Invalid relay stream name.')
    }
    this.#limits = { ...LIMITS, ...limits }
    this.#placeholder = commandText(placeholder)
    this.#playpath = commandText(playpath)
  }

  /** How often the name was put in. */
  get replaced(): number {
    return this.#replaced
  }

  /** Whether picture or sound has passed. */
  get media(): boolean {
    return this.#media
  }

  /** What goes on to the platform, in order. Throws on input that is none or too much; the rewriter is then useless. */
  push(bytes: Uint8Array): Uint8Array[] {
    const out: Uint8Array[] = []
    const greeting = Math.min(this.#handshake, bytes.length)
    if (greeting > 0) out.push(bytes.slice(0, greeting))
    this.#handshake -= greeting
    const fresh = bytes.subarray(greeting)
    if (fresh.length === 0) return out
    if (this.#rest.length + fresh.length + this.#retained > this.#limits.maxPending) throw new Error(inputBound)

    let at = this.#takeCutChunk(fresh, out)
    if (at === undefined) return out
    for (let taken = -1; taken !== 0; at += taken) taken = this.#takeChunk(fresh.subarray(at), out)
    this.#rest = join([fresh.subarray(at)])
    for (const stream of this.#streams.values()) own(stream)
    return out
  }

  /** Only the chunk that came in two is put together. Answers where the next one begins; nothing when it still isn't whole. */
  #takeCutChunk(fresh: Uint8Array, out: Uint8Array[]): number | undefined {
    const before = this.#rest.length
    if (before === 0) return 0
    const chunk = join([this.#rest, fresh.subarray(0, LONGEST_HEADER + this.#chunkIn)])
    const taken = this.#takeChunk(chunk, out)
    if (taken > 0) return taken - before
    this.#rest = chunk
    return undefined
  }

  /** Answers how many bytes the chunk took; 0 when it hasn't come whole. */
  #takeChunk(input: Uint8Array, out: Uint8Array[]): number {
    const header = this.#readHeader(input)
    if (!header) return 0
    const stream = this.#streams.get(header.id)
    const started = stream?.parts !== undefined
    const received = started ? stream.received : 0
    const size = Math.min(this.#chunkIn, header.length - received)
    const end = header.bytes + size
    if (input.length < end) return 0

    const message = stream ?? { ...header, parts: undefined, owned: 0, received: 0 }
    if (!started) {
      const { field, timestamp, length, type, streamId } = header
      Object.assign(message, { field, timestamp, length, type, streamId, parts: [], owned: 0, received: 0 })
      this.#streams.set(header.id, message)
    }
    const piece = input.subarray(header.bytes, end)
    message.received += size
    if (message.received < message.length) {
      if (this.#retained + input.length - header.bytes > this.#limits.maxPending) throw new Error(inputBound)
      message.parts!.push(piece)
      this.#retained += size
      return end
    }
    this.#retained -= received
    const parts = [...message.parts!, piece]
    message.parts = undefined
    this.#emit(header.id, message, parts, out)
    return end
  }

  #readHeader(input: Uint8Array): ChunkHeader | undefined {
    const first = input[0]
    if (first === undefined) return undefined
    const format = first >> 6
    const short = first & 63
    let at = short === 0 ? 2 : short === 1 ? 3 : 1
    if (input.length < at) return undefined
    const id = short === 0 ? 64 + input[1]! : short === 1 ? 64 + input[1]! + 256 * input[2]! : short

    const last = this.#streams.get(id)
    if (!last && format !== 0) throw new Error('RTMP relay saw a compressed header without history.')
    if (!last && this.#streams.size >= this.#limits.maxStreams)
      throw new Error('RTMP relay saw too many chunk streams.')
    if (last?.parts && format !== 3) throw new Error('RTMP relay saw an interleaved message header.')
    const fields = HEADER_LENGTHS[format as 0 | 1 | 2 | 3]
    if (input.length < at + fields) return undefined

    const view = viewOf(input)
    const number24 = (from: number) => (view.getUint16(from) << 8) | view.getUint8(from + 2)
    const field = format < 3 ? number24(at) : last!.field
    const length = format < 2 ? number24(at + 3) : last!.length
    const type = format < 2 ? view.getUint8(at + 6) : last!.type
    const streamId = format === 0 ? view.getUint32(at + 7, true) : last!.streamId
    at += fields
    let value = field
    if (field === LARGEST_24_BITS) {
      if (input.length < at + 4) return undefined
      value = view.getUint32(at)
      at += 4
    }
    if (length > this.#limits.maxMessage) throw new Error(messageBound)
    const timestamp = format === 0 ? value : (last!.timestamp + value) >>> 0
    return { id, bytes: at, field, length, type, streamId, timestamp }
  }

  #emit(id: number, message: ChunkStream, parts: readonly Uint8Array[], out: Uint8Array[]): void {
    const { type } = message
    if (type === MessageType.audio || type === MessageType.video) {
      if (this.#replaced === 0) throw new Error('RTMP relay saw media before the stream name was set.')
      this.#media = true
      this.#write(id, message, parts, out)
      return
    }
    const payload = join(parts)
    let chunkAfter = this.#chunkOut
    if (type === MessageType.setChunkSize) {
      chunkAfter = payload.length >= 4 ? viewOf(payload).getUint32(0) & 0x7fffffff : 0
      if (chunkAfter < 1) throw new Error('RTMP relay saw an invalid chunk size.')
      this.#chunkIn = chunkAfter
    } else if (type === MessageType.abort && payload.length >= 4) {
      this.#abort(viewOf(payload).getUint32(0))
    }
    this.#write(id, message, [type === MessageType.command ? this.#withName(payload) : payload], out)
    this.#chunkOut = chunkAfter
  }

  #abort(id: number): void {
    const stream = this.#streams.get(id)
    if (!stream?.parts) return
    this.#retained -= stream.received
    stream.parts = undefined
  }

  #withName(command: Uint8Array): Uint8Array {
    const parts: Uint8Array[] = []
    let from = 0
    for (let at = indexOf(command, this.#placeholder, 0); at >= 0; at = indexOf(command, this.#placeholder, from)) {
      parts.push(command.subarray(from, at), this.#playpath)
      from = at + this.#placeholder.length
      this.#replaced += 1
    }
    return from === 0 ? command : join([...parts, command.subarray(from)])
  }

  /** In one piece: each costs the system a call, and every byte that is copied costs memory that was never used before. */
  #write(
    id: number,
    { type, timestamp, streamId }: Pick<ChunkStream, 'type' | 'timestamp' | 'streamId'>,
    parts: readonly Uint8Array[],
    out: Uint8Array[],
  ): void {
    const length = lengthOf(parts)
    if (length > LARGEST_24_BITS) throw new Error(messageBound)
    const extended = timestamp >= LARGEST_24_BITS
    const late = extended ? [timestamp >>> 24, (timestamp >> 16) & 255, (timestamp >> 8) & 255, timestamp & 255] : []
    const field = extended ? LARGEST_24_BITS : timestamp
    const number24 = (value: number) => [value >> 16, (value >> 8) & 255, value & 255]
    const stream = [streamId & 255, (streamId >> 8) & 255, (streamId >> 16) & 255, streamId >>> 24]
    const header = [...basicHeader(0, id), ...number24(field), ...number24(length), type, ...stream, ...late]
    const continuation = [...basicHeader(3, id), ...late]
    const later = Math.max(0, Math.ceil(length / this.#chunkOut) - 1)
    const message = Buffer.allocUnsafe(header.length + length + later * continuation.length)
    let end = 0
    const add = (bytes: ArrayLike<number>) => {
      message.set(bytes, end)
      end += bytes.length
    }
    add(header)
    let room = this.#chunkOut
    for (const part of parts) {
      for (let at = 0; at < part.length; ) {
        if (room === 0) {
          add(continuation)
          room = this.#chunkOut
        }
        const piece = part.subarray(at, at + room)
        add(piece)
        at += piece.length
        room -= piece.length
      }
    }
    out.push(message)
  }
}
