/** RTMP sends each message in chunks, whose headers leave out what hasn't changed since the last one. */
export interface RtmpMessage {
  type: number
  /** In milliseconds, as the sender counts them. */
  timestamp: number
  streamId: number
  payload: Buffer
}

export const MessageType = {
  setChunkSize: 1,
  windowSize: 5,
  peerBandwidth: 6,
  audio: 8,
  video: 9,
  data: 18,
  command: 20,
} as const

const FIRST_CHUNK_SIZE = 128
const LARGEST_MESSAGE = 4 * 1024 * 1024
const MOST_STREAMS = 64
const HEADER_LENGTHS = [11, 7, 3, 0] as const
/** A time that doesn't fit in its three bytes follows in four of its own. */
const LATE = 0xffffff

interface ChunkStream extends Omit<RtmpMessage, 'payload'> {
  /** The time field of its last header. */
  field: number
  length: number
  parts: Buffer[]
  received: number
}

export class ChunkReader {
  readonly #streams = new Map<number, ChunkStream>()
  #chunkSize = FIRST_CHUNK_SIZE
  #rest: Buffer = Buffer.alloc(0)

  /** The messages that are whole now. Throws on what is no RTMP. */
  push(bytes: Buffer): RtmpMessage[] {
    const input = this.#rest.length > 0 ? Buffer.concat([this.#rest, bytes]) : bytes
    const messages: RtmpMessage[] = []
    let at = 0
    for (let end = this.#take(input, at, messages); end > 0; end = this.#take(input, at, messages)) at = end
    // A copy, so that a few bytes never keep a large buffer alive.
    this.#rest = Buffer.from(input.subarray(at))
    return messages
  }

  /** Reads the chunk that begins there, and answers where it ends; 0 while it hasn't come whole. */
  #take(input: Buffer, from: number, messages: RtmpMessage[]): number {
    const header = this.#readHeader(input, from)
    if (!header) return 0
    const { id, at, stream } = header
    const size = Math.min(this.#chunkSize, stream.length - stream.received)
    if (input.length < at + size) return 0
    this.#streams.set(id, stream)
    stream.parts.push(Buffer.from(input.subarray(at, at + size)))
    stream.received += size
    if (stream.received === stream.length) {
      const { type, timestamp, streamId, parts } = stream
      const payload = Buffer.concat(parts)
      stream.parts = []
      stream.received = 0
      if (type === MessageType.setChunkSize) this.#chunkSize = Math.max(1, payload.readUInt32BE() & 0x7fffffff)
      messages.push({ type, timestamp, streamId, payload })
    }
    return at + size
  }

  #readHeader(input: Buffer, from: number): { id: number; at: number; stream: ChunkStream } | undefined {
    if (input.length < from + 3) return undefined
    const format = (input[from]! >> 6) as 0 | 1 | 2 | 3
    const short = input[from]! & 63
    const id = short > 1 ? short : 64 + input[from + 1]! + (short === 1 ? 256 * input[from + 2]! : 0)
    let at = from + (short > 1 ? 1 : short + 2)
    const last = this.#streams.get(id)
    if ((!last && format > 0) || this.#streams.size > MOST_STREAMS) throw new Error('This is no RTMP.')
    const fields = at
    at += HEADER_LENGTHS[format]
    if (input.length < at) return undefined

    const field = format < 3 ? input.readUIntBE(fields, 3) : last!.field
    const length = format < 2 ? input.readUIntBE(fields + 3, 3) : last!.length
    const type = format < 2 ? input[fields + 6]! : last!.type
    const streamId = format === 0 ? input.readUInt32LE(fields + 7) : last!.streamId
    if (length > LARGEST_MESSAGE) throw new Error('This message is too large.')
    let time = field
    if (field === LATE) {
      if (input.length < at + 4) return undefined
      time = input.readUInt32BE(at)
      at += 4
    }
    if (last && last.received > 0) return { id, at, stream: last }
    const timestamp = format === 0 ? time : (last!.timestamp + time) >>> 0
    return { id, at, stream: { field, length, type, streamId, timestamp, parts: [], received: 0 } }
  }
}

/** A message as one chunk. The program must have been told how long chunks may be. */
export function chunkOf(type: number, payload: Buffer, streamId = 0): Buffer {
  const header = Buffer.alloc(12)
  header[0] = 3
  header.writeUIntBE(payload.length, 4, 3)
  header[7] = type
  header.writeUInt32LE(streamId, 8)
  return Buffer.concat([header, payload])
}
