/*
 * Drives BroadcastDestinationSender with made-up packets and a sink that each test can replace.
 * The default sink notes the sequence of each write and confirms its close at once; others hang or
 * answer late, to reach the time limits and the state of doubt. Time is faked, so tests must
 * advance it before timed work happens.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BroadcastEncodedPacket, EncodedPacketInfo } from '../../shared/encoded-packet.ts'
import { BroadcastDestinationSender, type BroadcastSink, type PrototypeCloseResult } from './destination-sender.ts'

const groupKey = 'a'.repeat(64)
const limits = { maxBytes: 2_097_152, maxAgeMs: 2000, writeTimeoutMs: 2000, closeTimeoutMs: 7000 }

// Timers and the performance clock move together, so limits of 2000 and 7000 ms pass without real
// waiting.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }))
afterEach(() => void vi.useRealTimers())

function packet(sequence: number, bytes = 100, info: Partial<EncodedPacketInfo> = {}): BroadcastEncodedPacket {
  // A stream has to open with a header, so sequence 0 is one unless a test overrides the kind.
  const kind = sequence === 0 ? 'header' : 'video'
  return {
    info: { groupKey, sequence, kind, dtsMs: sequence, ptsMs: sequence, keyframe: false, ...info },
    byteLength: bytes,
    copy: () => new Uint8Array(bytes),
  }
}

function output(sink: Partial<BroadcastSink> = {}) {
  const written: number[] = []
  const sender = new BroadcastDestinationSender(
    'one',
    groupKey,
    {
      write: async (_bytes, _signal, { sequence }) => void written.push(sequence),
      close: async () => ({ confirmed: true, exitCode: 0 }),
      ...sink,
    },
    limits,
  )
  return { sender, written }
}

test('packets arrive in order, and what waits at the end is still written', async () => {
  const { sender, written } = output()
  for (let sequence = 0; sequence < 5; sequence++) expect(sender.enqueue(packet(sequence))).toBe(true)
  await sender.finish()
  expect(written).toEqual([0, 1, 2, 3, 4])
  expect(sender.state).toMatchObject({ phase: 'stopped', stopReason: 'source-end', deliveredBytes: 500, lastPtsMs: 4 })
  expect(sender.enqueue(packet(5))).toBe(false)
  expect(sender.needsClose).toBe(false)
})

test('a bunch of packets is written in one, and the next waits until it is taken', async () => {
  const written: number[] = []
  const taken = Promise.withResolvers<void>()
  const { sender } = output({
    write(_bytes, _signal, { sequence }) {
      written.push(sequence)
      return taken.promise
    },
  })
  for (const sequence of [0, 1, 2]) sender.enqueue(packet(sequence))
  // Nothing is written in the turn that enqueues, which lets the three packets gather first.
  expect(written).toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  for (const sequence of [3, 4]) sender.enqueue(packet(sequence))
  await vi.advanceTimersByTimeAsync(0)
  // The sink hasn't taken the first bunch yet, so 3 and 4 stay queued.
  expect(written).toEqual([0, 1, 2])
  taken.resolve()
  await vi.advanceTimersByTimeAsync(0)
  expect(written).toEqual([0, 1, 2, 3, 4])
})

test('an output that stops reading fails by itself, and never holds up whoever feeds it', async () => {
  const { sender } = output({ write: () => new Promise(() => {}) })
  sender.enqueue(packet(0))
  await vi.advanceTimersByTimeAsync(1999)
  expect(sender.state.phase).toBe('running')
  await vi.advanceTimersByTimeAsync(1)
  expect(sender.state).toMatchObject({ phase: 'failed', queuedBytes: 0 })
  // Age and write limits are both 2000 ms, so either may be the one that strikes first.
  expect(['age-limit', 'write-timeout']).toContain(sender.state.failure)
})

// The rows in turn: a first packet that is no header, a gap from 0 to 2, one byte beyond a queue
// already filled to 2,097,152, an exit nobody asked for even with code 0, and a stop whose reason
// is itself a failure.
test.each<[string, (sender: BroadcastDestinationSender) => unknown]>([
  ['packet-order', (sender) => sender.enqueue(packet(0, 100, { kind: 'video' }))],
  ['packet-order', (sender) => [0, 2].map((sequence) => sender.enqueue(packet(sequence)))],
  ['buffer-limit', (sender) => [sender.enqueue(packet(0, limits.maxBytes)), sender.enqueue(packet(1, 1))]],
  ['process-exit', (sender) => sender.confirmExit(groupKey, 0)],
  ['group-failure', (sender) => sender.stop('group-failure')],
])('it fails with %s', async (failure, deed) => {
  const { sender } = output()
  deed(sender)
  await vi.advanceTimersByTimeAsync(0)
  expect(sender.state).toMatchObject({ phase: 'failed', failure })
})

test('a program that nobody saw end stays in doubt until it is seen', async () => {
  const answer = Promise.withResolvers<PrototypeCloseResult>()
  const { sender } = output({ close: () => answer.promise })
  const stopped = sender.stop()
  // A second stop returns the same promise, and its reason is ignored: the end still reads
  // user-stop.
  expect(sender.stop('again')).toBe(stopped)
  await vi.advanceTimersByTimeAsync(7000)
  // Stopping resolves at the close limit even though the sink hasn't answered.
  await stopped
  expect([sender.state.phase, sender.needsClose]).toEqual(['unconfirmed', true])
  // An exit reported under another group's key is refused, and the doubt remains.
  expect(sender.confirmExit('b'.repeat(64), 0)).toBe(false)
  // The late answer still settles the state. Exit code 1 is no failure here, since the stop was
  // asked for.
  answer.resolve({ confirmed: true, exitCode: 1 })
  await vi.advanceTimersByTimeAsync(0)
  expect(sender.state).toMatchObject({ phase: 'stopped', stopReason: 'user-stop', exitCode: 1 })
})

test('a packet of another encoder is the caller’s mistake and changes nothing', () => {
  const { sender } = output()
  expect(() => sender.enqueue(packet(0, 1, { groupKey: 'b'.repeat(64) }))).toThrow('ownership mismatch')
  // Sequence 0 is still accepted, so the refused packet used up no place in the order.
  expect(sender.enqueue(packet(0))).toBe(true)
})
