/*
 * Plays numbered packets through the sound pumps into a fake pipe and reads back from the written
 * samples which packets arrived, in what order and how much of each. The helper play starts a
 * pump, moves time on, aborts it and hands back the sink with either the report or the error.
 * Recordings have a number of frames and end by themselves; live outputs run until the abort, so
 * their outcome is an error even when all went well.
 */
import { expect, test, vi } from 'vitest'
import type { BroadcastPcmGap, BroadcastPcmPacket } from '../../shared/sound.ts'
import { pumpBufferedBroadcastPcm } from './buffered-pumps.ts'
import { fakeBusyClock } from './fake-busy-clock.ts'
import { type FakePipe, fakePipe } from './fake-pipe.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'
import { type PcmPumpOptions, pumpBroadcastPcm } from './pcm-pump.ts'

const block = fakeBusyClock()

/**
 * 2048 frames at 48 frames a millisecond, about 42.7 ms.
 */
const PACKET_MS = 2048 / 48

/** Every sample of a packet is its number plus one; zero is silence. Packets come as they are heard. */
function microphone({
  gaps = {},
  until = Infinity,
  first = 0,
}: {
  gaps?: Record<number, BroadcastPcmGap>
  until?: number
  first?: number
} = {}) {
  const begun = performance.now()
  let next = first
  return async (): Promise<BroadcastPcmPacket | null> => {
    // A packet is ready once its last frame has been heard: the first after 42.7 ms, the second
    // after 85.3 ms. After a stall the waiting ones come one per call, none lost.
    if (next >= until || performance.now() - begun < (next - first + 1) * PACKET_MS) return null
    const sequence = next++
    const gap = gaps[sequence]
    // 4096 samples are 2048 frames of two channels. Small whole numbers are exact in 32-bit
    // floats, so the tests can compare them for equality.
    return { sequence, samples: new Float32Array(4096).fill(sequence + 1), ...(gap && { gap }) }
  }
}

function heard({ taken }: FakePipe): Float32Array {
  const bytes = Buffer.concat(taken)
  return new Float32Array(bytes.buffer, bytes.byteOffset, bytes.length / 4)
}

/** How many frames of each value were written, in order. */
function runs(pipe: FakePipe): [value: number, frames: number][] {
  const found: [number, number][] = []
  // Even indexes are the first of the two channels, which leaves one value per frame.
  for (const value of heard(pipe).filter((_, index) => index % 2 === 0)) {
    const last = found.at(-1)
    if (last?.[0] === value) last[1] += 1
    else found.push([value, 1])
  }
  return found
}

async function play(
  time: number,
  options: Partial<PcmPumpOptions>,
  pump: typeof pumpBroadcastPcm = pumpBufferedBroadcastPcm,
) {
  const sink = (options.sink ?? fakePipe()) as FakePipe
  const stop = new AbortController()
  // The sink comes last, so the pump writes into the very pipe that is inspected afterwards.
  const run = pump({ frames: null, read: microphone(), signal: stop.signal, ...options, sink })
  // Caught before time moves, so an early failure becomes a value to compare and no unhandled
  // rejection.
  const outcome = run.catch((error: Error) => error)
  await vi.advanceTimersByTimeAsync(time)
  stop.abort()
  return { sink, outcome: await outcome }
}

test('writes exactly as much sound as was asked for, and closes the pipe', async () => {
  const { sink, outcome } = await play(9000, { frames: 48_000 * 8, read: microphone() }, pumpBroadcastPcm)
  // 384,000 / 2048 is 187.5, so the 188th packet is read but only half of it is written.
  expect(outcome).toEqual({ frames: 384_000, packets: 188 })
  expect(heard(sink)).toHaveLength(384_000 * 2)
  expect([sink.mostAtOnce, sink.writableFinished]).toEqual([1, true])
})

test('keeps the sound of a second for an encoder that hesitates, and ends a recording that has no more room', async () => {
  // While the first write hangs for 700 ms, about 16 more packets come from the microphone.
  const hesitating = await play(2500, { frames: 48_000, sink: fakePipe((write) => (write === 0 ? 700 : 0)) })
  expect(hesitating.outcome).toMatchObject({ frames: 48_000, packets: 24 })
  const { maxBufferedPackets } = hesitating.outcome as Awaited<ReturnType<typeof pumpBufferedBroadcastPcm>>
  expect(maxBufferedPackets).toBeGreaterThan(4)
  // With 500 ms for a write, some twelve packets arrive for each one taken, so the queue must
  // overflow.
  const stuck = await play(4000, { frames: 48_000 * 3, sink: fakePipe(() => 500) })
  expect(stuck.outcome).toMatchObject({ transportCause: 'audio-buffer-full' })
  expect(stuck.sink.destroyed).toBe(true)
})

test('a live output plays silence for what was lost, and drops what the picture has skipped', async () => {
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  const gaps = { 1: { sourceLoss: 2048, backlog: 0 } }
  const read = microphone({ gaps })
  const skipping = async () => {
    const packet = await read()
    // Two pictures at 30 fps are 3200 frames of sound. Packet 3, whose value is 4, goes as a whole
    // (2048), and the remaining 1152 are cut from the start of packet 4, which keeps 896. The
    // timeline is told of no picture taken, so the sound isn't awaited and may be dropped at once.
    if (packet?.sequence === 3) timeline.videoSkipped(2)
    return packet
  }
  const { sink } = await play(PACKET_MS * 6.5, { timeline, read: skipping })
  expect(runs(sink)).toEqual([
    [1, 2048],
    [0, 2048],
    [2, 2048],
    [3, 2048],
    [5, 2048 - (3200 - 2048)],
    [6, 2048],
  ])
  expect(timeline.pendingAudioDrop).toBe(0)
})

test('a live output whose encoder is stuck leaves the sound with its source, and loses none of it', async () => {
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  const sink = fakePipe((write) => (write === 5 ? 2500 : 0))
  await play(4000, { timeline, sink })
  // 4000 / 42.7 gives 93 whole packets. Each value must appear once and in order, although one
  // write hung for 2500 ms.
  expect(runs(sink).map(([value]) => value)).toEqual(Array.from({ length: 93 }, (_, index) => index + 1))
  expect(timeline.state).toBe('normal')
})

test('a computer that stood still has lost no sound: its microphone stood still, too', async () => {
  const microphoneReads = microphone()
  let looks = 0
  const read = async () => {
    looks += 1
    // One look counts for at most 1000 ms, so these 20 s stay below the 10 s after which sound is
    // held to have stopped.
    if (looks === 20) block(20_000)
    return looks < 20 || looks > 40 ? microphoneReads() : null
  }
  const { sink, outcome } = await play(2000, { timeline: new BroadcastLiveTimeline({ fps: 30 }), read })
  expect(outcome).not.toHaveProperty('transportCause')
  expect(heard(sink).at(-1)).toBeGreaterThan(10)
})

const silent = new Float32Array(4096)
const lost = { sourceLoss: 1, backlog: 0 }
const missing = 'Selected audio delivered invalid or missing samples.'
/**
 * Sequences 0, 2, 4: the second packet already breaks the rule that each number follows the last.
 */
const everyOther = Array.from({ length: 9 }, (_, index) => ({ sequence: index * 2, samples: silent }))

test.each<[string, Partial<PcmPumpOptions>, object]>([
  ['sound that stops', { read: async () => null }, { transportCause: 'source-stalled' }],
  ['a packet that is missing', { read: async () => everyOther.shift()! }, { message: missing }],
  [
    'lost sound in a recording',
    { frames: 48_000, read: async () => ({ sequence: 0, samples: silent, gap: lost }) },
    { message: missing },
  ],
  [
    'a length that no recording has',
    { frames: 48_000 * 301 },
    { message: expect.stringContaining('recording limits') },
  ],
])('ends at %s', async (_, options, error) => {
  // 11 s is just longer than the 10 s of silence that the first case needs before it fails.
  const { outcome, sink } = await play(11_000, options)
  expect(outcome).toMatchObject(error)
  expect(sink.destroyed).toBe(true)
})
