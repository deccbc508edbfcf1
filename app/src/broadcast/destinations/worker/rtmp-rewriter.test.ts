/*
 * Feeds hand-made RTMP chunks to the rewriter, without sockets. `rewriter` gets past the handshake
 * first, and `partOf` announces more bytes than it carries, so that a message stays pending while
 * the refusals and memory bounds are tried.
 */
import { expect, test } from 'vitest'
import { commandWith, fakePublish, fullChunk, readMessages, writeMessages } from '../fake-publish.ts'
import { BroadcastRtmpRewriter, type RewriterLimits } from './rtmp-rewriter.ts'

const placeholder = `qiv${'0123456789abcdef'.repeat(2)}`
/**
 * At 87 characters it is longer than the placeholder's 35, so a replacement also changes the
 * message's length.
 */
const name = `live_42_${'x'.repeat(60)}?bandwidthtest=true`

function rewriter(limits?: Partial<RewriterLimits>): BroadcastRtmpRewriter {
  const made = new BroadcastRtmpRewriter(placeholder, name, limits)
  made.push(new Uint8Array(BroadcastRtmpRewriter.handshakeBytes))
  return made
}

/**
 * By default 128 bytes follow the header, one full chunk at the starting size; any longer `length`
 * leaves the message unfinished.
 */
const partOf = (id: number, length: number, sent = 128) =>
  Uint8Array.from(fullChunk({ id, timestamp: 0, type: 18, streamId: 1, payload: new Uint8Array(sent) }, length))

test.each([1, 7, 128, 1500, 65_536])('a stream that comes in pieces of %i bytes leaves under its own name', (size) => {
  const { handshake, messages } = fakePublish(placeholder)
  const made = new BroadcastRtmpRewriter(placeholder, name)
  const input = Uint8Array.from([...handshake, ...writeMessages(messages)])
  const out: Uint8Array[] = []
  for (let at = 0; at < input.length; at += size) out.push(...made.push(input.subarray(at, at + size)))
  const sent = Buffer.concat(out)

  expect(sent.subarray(0, handshake.length).equals(handshake)).toBe(true)
  // Only commands name the stream; the data that travels with it stays as it is.
  const expected = fakePublish(name).messages.map((message, index) =>
    message.type === 18 ? messages[index]! : message,
  )
  expect(readMessages(sent.subarray(handshake.length))).toEqual(expected)
  expect(made.replaced).toBe(3)
  expect(made.media).toBe(true)
})

test('what is no stream, or too much of one, is refused with a sentence that repeats nothing of it', () => {
  const video = fullChunk({ id: 6, timestamp: 0, type: 9, streamId: 1, payload: new Uint8Array(10) })
  const cases: [string, () => unknown][] = [
    ['before the stream name was set', () => rewriter().push(Uint8Array.from(video))],
    ['without history', () => rewriter().push(Uint8Array.of(0x46, 0, 0, 0, 0, 0, 1, 9, 0))],
    ['message exceeded its bound', () => rewriter().push(partOf(6, 0xfffff0))],
    ['invalid chunk size', () => rewriter().push(Uint8Array.from(fullChunk(chunkSize(0))))],
    ['interleaved', () => rewriter().push(Uint8Array.from([...partOf(6, 1000), ...partOf(6, 1000)]))],
    ['Invalid relay stream name', () => new BroadcastRtmpRewriter('short', name)],
  ]
  for (const [sentence, push] of cases) expect(push).toThrow(sentence)
})

const chunkSize = (size: number) => ({
  id: 2,
  timestamp: 0,
  type: 1,
  streamId: 0,
  payload: Uint8Array.of(0, 0, size >> 8, size & 255),
})

test('a client costs no more memory than its bound, however it cuts its messages', () => {
  const many = rewriter()
  // Ids 320 to 335 use up the sixteen streams allowed by default, so 336 is one too many.
  for (let id = 320; id < 336; id++) many.push(partOf(id, 1000))
  expect(() => many.push(partOf(336, 1000))).toThrow('too many chunk streams')

  // Each part holds 128 bytes. After 31 of them 3968 are held, and the next 140, header included,
  // would pass 4096. `maxStreams` is raised so that it isn't the first bound met.
  const held = rewriter({ maxPending: 4096, maxStreams: 64 })
  expect(() => {
    for (let id = 4; id < 60; id++) held.push(partOf(id, 1000))
  }).toThrow('input exceeded its bound')

  // Whole messages give their room back, and so do those that are called off.
  const busy = rewriter({ maxPending: 4096 })
  for (let round = 0; round < 3200; round++) {
    const id = 10 + (round % 16)
    busy.push(partOf(id, 256))
    // This continuation completes the 256 bytes, so the held 128 are freed; if they were kept,
    // 4096 would be passed within 32 rounds.
    busy.push(Uint8Array.from([0xc0 | id, ...new Uint8Array(128)]))
  }
  const fickle = rewriter({ maxPending: 512 })
  // The payload names chunk stream 5. Dropping its part also lets the next round start there with
  // a full header, which is refused while a message is under way.
  const abort = fullChunk({ id: 2, timestamp: 0, type: 2, streamId: 0, payload: Uint8Array.of(0, 0, 0, 5) })
  for (let round = 0; round < 200; round++) {
    fickle.push(partOf(5, 3000))
    fickle.push(Uint8Array.from(abort))
  }
})

test('a name that stands twice in a command is replaced twice', () => {
  const made = rewriter()
  const payload = commandWith(placeholder, 'x', placeholder)
  const sent = made.push(
    Uint8Array.from(fullChunk({ id: 3, timestamp: 0, type: 20, streamId: 0, payload }, payload.length)),
  )
  // Two encoded names of 90 bytes exceed one 128-byte chunk, so what leaves has a continuation
  // header that the input lacked.
  expect(readMessages(Buffer.concat(sent))[0]?.payload).toEqual(commandWith(name, 'x', name))
})
