/** What an encoder sends to a platform, byte by byte, and a reader that takes it as the platform would. */

export interface FakeMessage {
  /**
   * The chunk stream that carries the message. It doesn't identify the message: many share one id,
   * and short headers build on the last message with the same id.
   */
  id: number
  /**
   * Absolute, even where the writer sends only the difference.
   */
  timestamp: number
  /**
   * Type 1 also changes the chunk size for what follows, in the writer and the reader alike.
   */
  type: number
  streamId: number
  payload: Uint8Array
}

const text = new TextEncoder()

/**
 * Writes strings only, each as the marker 2, a length in two bytes and its UTF-8 bytes: `app`
 * becomes 2, 0, 3, 97, 112, 112. A word must stay below 65,536 bytes.
 */
export function commandWith(...words: string[]): Uint8Array {
  return Uint8Array.from(
    words.flatMap((word) => {
      const bytes = text.encode(word)
      return [2, bytes.length >> 8, bytes.length & 255, ...bytes]
    }),
  )
}

/**
 * Highest byte first: 4096 in three bytes is 0, 16, 0.
 */
const bytes = (value: number, count: number) =>
  Array.from({ length: count }, (_, index) => Math.floor(value / 256 ** (count - 1 - index)) & 255)

export function basicHeader(format: number, id: number): number[] {
  if (id < 64) return [(format << 6) | id]
  // Up to 319 one more byte is enough. Above that two follow, the low one first: 400 leaves 336,
  // written as 80 and 1.
  return id < 320 ? [format << 6, id - 64] : [(format << 6) | 1, (id - 64) & 255, (id - 64) >> 8]
}

/** One chunk with a full header, whose payload may be the beginning of a longer message. */
export function fullChunk({ id, timestamp, type, streamId, payload }: FakeMessage, length = payload.length): number[] {
  // The largest value of the three-byte field is the mark for a longer timestamp, so that exact
  // time needs the four extra bytes too.
  const late = timestamp >= 0xffffff
  return [
    ...basicHeader(0, id),
    ...bytes(late ? 0xffffff : timestamp, 3),
    ...bytes(length, 3),
    type,
    ...bytes(streamId, 4).reverse(),
    ...(late ? bytes(timestamp, 4) : []),
    ...payload,
  ]
}

/** Writes messages with the shortest headers that they allow, as encoders do. */
export function writeMessages(messages: readonly FakeMessage[]): Uint8Array {
  const last = new Map<number, FakeMessage>()
  let chunk = 128
  const out = messages.flatMap((message) => {
    const { id, timestamp, type, streamId, payload } = message
    const before = last.get(id)
    last.set(id, message)
    const delta = before ? timestamp - before.timestamp : timestamp
    // A short header leaves out the stream id and carries a difference, so it needs an earlier
    // message on the same id and stream. Times on one id must not run backwards, as the difference
    // has no sign.
    const short = before?.streamId === streamId && delta < 0xffffff
    const late = !short && timestamp >= 0xffffff
    const header = short
      ? [...basicHeader(1, id), ...bytes(delta, 3), ...bytes(payload.length, 3), type]
      : fullChunk({ ...message, payload: new Uint8Array() }, payload.length)
    const sent: number[] = [...header]
    for (let at = 0; at < payload.length; at += chunk) {
      // Every further chunk repeats the long timestamp if the header had one. At a chunk size of
      // 4096, a payload of 9000 bytes goes out as 4096, 4096 and 808.
      if (at > 0) sent.push(...basicHeader(3, id), ...(late ? bytes(timestamp, 4) : []))
      sent.push(...payload.subarray(at, at + chunk))
    }
    // Comes after the message itself has been cut, so the new size holds from the next one. It
    // reads from the start of the buffer, which the payload must therefore have to itself.
    if (type === 1) chunk = new DataView(payload.buffer).getUint32(0)
    return sent
  })
  return Uint8Array.from(out)
}

/** Reads only what a rewriter may write: messages with full headers. */
export function readMessages(input: Uint8Array): FakeMessage[] {
  const view = new DataView(input.buffer, input.byteOffset, input.length)
  const messages: FakeMessage[] = []
  let chunk = 128
  let at = 0
  const basic = () => {
    const first = view.getUint8(at++)
    const short = first & 63
    if (short > 1) return { format: first >> 6, id: short }
    // The two reads run from left to right, so the low byte is taken first, as `basicHeader`
    // writes it.
    const id = 64 + view.getUint8(at++) + (short === 1 ? 256 * view.getUint8(at++) : 0)
    return { format: first >> 6, id }
  }
  while (at < input.length) {
    const { format, id } = basic()
    if (format !== 0) throw new Error(`A message begins with a header of format ${format}.`)
    const field = view.getUint32(at) >>> 8
    // Reads from one byte before the length and masks that byte away, since there is no read of
    // three bytes.
    const length = view.getUint32(at + 2) & 0xffffff
    const type = view.getUint8(at + 6)
    const streamId = view.getUint32(at + 7, true)
    at += 11
    const late = field === 0xffffff
    const timestamp = late ? view.getUint32(at) : field
    if (late) at += 4
    const payload = new Uint8Array(length)
    for (let from = 0; from < length; from += chunk) {
      if (from > 0) {
        // Chunks of different messages may not alternate here: anything but a continuation inside
        // a message is an error.
        if (basic().format !== 3) throw new Error('A message was cut by another.')
        if (late) at += 4
      }
      const size = Math.min(chunk, length - from)
      payload.set(input.subarray(at, at + size), from)
      at += size
    }
    if (type === 1) chunk = new DataView(payload.buffer).getUint32(0)
    messages.push({ id, timestamp, type, streamId, payload })
  }
  return messages
}

/** A whole stream: the greeting, the three commands that name it, and pictures and sound over a clock that runs full. */
export function fakePublish(name: string): { handshake: Uint8Array; messages: FakeMessage[] } {
  // Repeatable bytes that differ by seed, so a payload that is swapped or shifted shows up in a
  // comparison.
  const filled = (length: number, seed: number) => Uint8Array.from({ length }, (_, index) => (index * 7 + seed) & 255)
  const media = Array.from({ length: 40 }, (_, index): FakeMessage[] => {
    // Passes the three-byte limit at index 18, where 18 × 23 is 414. From there full headers need
    // the long timestamp, while the writer's short ones still carry only 23.
    const timestamp = 0xffffff - 400 + index * 23
    return [
      { id: 6, timestamp, type: 9, streamId: 1, payload: filled(index % 5 === 0 ? 9000 : 700, index) },
      { id: 4, timestamp, type: 8, streamId: 1, payload: filled(300, index) },
    ]
  }).flat()
  const command = (...words: string[]): FakeMessage => ({
    id: 3,
    timestamp: 0,
    type: 20,
    streamId: 0,
    payload: commandWith(...words),
  })
  return {
    handshake: filled(3073, 1),
    messages: [
      command('connect', 'app'),
      { id: 2, timestamp: 0, type: 1, streamId: 0, payload: Uint8Array.of(0, 0, 16, 0) },
      command('releaseStream', name),
      command('FCPublish', name),
      command('createStream'),
      { id: 8, timestamp: 0, type: 20, streamId: 1, payload: commandWith('publish', name, 'live') },
      { id: 4, timestamp: 0, type: 18, streamId: 1, payload: commandWith('@setDataFrame', 'onMetaData', name) },
      ...media,
    ],
  }
}
