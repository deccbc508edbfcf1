/*
 * Runs the plain and the buffered frame pump against painted pictures and slow or broken pipes, on
 * a clock that the tests move themselves. `recording` builds runs of a fixed length, whose end
 * `outcome` reports. `live` has no last frame: it stops its pump after a given time and returns
 * the last timing along with the timeline. A painted picture's bytes hold its number, so what the
 * pipe took shows which pictures were repeated or skipped.
 */
import { Writable } from 'node:stream'
import { expect, test, vi } from 'vitest'
import { BroadcastBufferedFramePump, type BufferedFramePumpOptions } from './buffered-pumps.ts'
import { fakeBusyClock } from './fake-busy-clock.ts'
import { type FakePipe, fakePipe } from './fake-pipe.ts'
import { BroadcastFramePump, type FramePumpOptions } from './frame-pump.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'

const size = { width: 2, height: 2 }

/**
 * Registers its hooks for the whole file, so it must be called out here and not within a test.
 * Blocking moves `performance.now` but fires no timer, as a busy thread would.
 */
const block = fakeBusyClock()

/** Paints a new picture for every look, all its bytes being its number. The first look may take long. */
function painter(firstLook = 0) {
  let sequence = -1
  return () => {
    sequence += 1
    // Blocks before the picture is returned, so the time is lost between the first slot and the
    // second.
    if (sequence === 0) block(firstLook)
    return { sequence, pixels: Buffer.alloc(16, sequence) }
  }
}

const still = () => ({ sequence: 0, pixels: Buffer.alloc(16, 9) })
/**
 * A byte wraps at 256, so picture 256 reads as 0 again. Long runs can show at most 256 different
 * numbers.
 */
const numbers = (pipe: FakePipe) => pipe.taken.map((frame) => frame[0])

/** What becomes of a run within this time. */
async function outcome<Result>(run: Promise<Result>, time = 2000): Promise<Result | Error> {
  // The catch is attached before time moves, or a run that fails meanwhile would count as an
  // unhandled rejection.
  const settled = run.catch((error: Error) => error)
  await vi.advanceTimersByTimeAsync(time)
  // A settled run wins because it stands first; otherwise the second promise, which is already
  // resolved, does.
  return Promise.race([settled, Promise.resolve(new Error('It still runs.'))])
}

const recording = (options: Partial<FramePumpOptions> = {}) =>
  new BroadcastFramePump({ ...size, fps: 30, frames: 30, sample: painter(), sink: fakePipe(), ...options })

test('writes one picture for every moment, one at a time, and shows a source again that has stopped painting', async () => {
  const sink = fakePipe(() => 2)
  const progress: number[] = []
  const pump = recording({ sink, sample: still, onProgress: (frames) => progress.push(frames) })
  const run = pump.start()
  expect(pump.start()).toBe(run)
  // Picture 0 is new once and then written 29 more times. The last slot is due at 29 × 33.3 = 967
  // ms, within the 1100.
  expect(await outcome(run, 1100)).toMatchObject({ frames: 30, repeated: 29, skipped: 0 })
  expect([sink.taken.length, sink.mostAtOnce, progress.at(-1), sink.writableFinished]).toEqual([30, 1, 30, true])
})

/** Paints as often as pictures are due, a little unevenly, and this long after them. */
function unevenPainter(after: number) {
  const from = performance.now()
  const unevenness = [0, 4, -5, 2, 5, -3, -4, 1]
  let sequence = 0
  return () => {
    // Catches up on all that was painted since the last look. With `after` at 16, the number
    // becomes 1 at 16 ms and 2 at 33.3 + 16 + 4 = 53.3 ms.
    while (performance.now() - from >= (sequence * 1000) / 30 + after + unevenness[sequence % 8]!) sequence += 1
    return { sequence, pixels: Buffer.alloc(16, sequence) }
  }
}

test.each([0, 16, 30])('misses no picture that is always painted %i ms after one is due', async (after) => {
  const sink = fakePipe()
  expect(await outcome(recording({ frames: 150, sink, sample: unevenPainter(after) }).start(), 6000)).toMatchObject({
    frames: 150,
  })
  expect(new Set(numbers(sink)).size).toBeGreaterThanOrEqual(149)
})

test('makes up for a short pause by showing the last picture again, and keeps its length', async () => {
  const sink = fakePipe()
  // After 80 ms, slot 1 is 47 ms late, more than a period of 33, so picture 0 is written again.
  // Slot 2 is 13 ms late and gets a new one.
  expect(await outcome(recording({ sink, sample: painter(80), catchUpFrames: 3 }).start(), 1100)).toMatchObject({
    frames: 30,
    repeated: 1,
  })
  expect(numbers(sink).slice(0, 4)).toEqual([0, 0, 1, 2])
})

test('a recording whose encoder never makes up for lost time moves on all the same', async () => {
  // At 33 ms a write against a period of 33.3, the lost 500 ms are hardly ever regained. The
  // recovery limit of 1000 lets the recording go on so late.
  const sink = fakePipe((write) => (write === 0 ? 500 : 33))
  await outcome(recording({ sink, frames: 150, liveRecoveryMs: 1000, catchUpFrames: 3 }).start(), 6000)
  expect(sink.taken).toHaveLength(150)
  const shown = numbers(sink)
  // `StrictPace` asks for a new picture after 250 ms, which is about 8 writes of 33 ms, so 10 of
  // the same would be too many.
  const longest = Math.max(...shown.map((picture) => shown.filter((other) => other === picture).length))
  expect(longest).toBeLessThan(10)
})

// The pause of 200 ms leaves slots 1 to 4 late by 167, 133, 100 and 67 ms. The fourth miss in a
// row exceeds `catchUpFrames`, whereas the 80 ms above cost a single one.
test.each<[string, Partial<FramePumpOptions>, string]>([
  ['a long pause', { sample: painter(200), catchUpFrames: 3 }, 'cannot keep up'],
  ['a slow pipe', { sink: fakePipe(() => 100) }, 'cannot keep up'],
  ['a picture of another size', { sample: () => ({ sequence: 0, pixels: Buffer.alloc(1) }) }, 'wrong size'],
  ['an older picture', { sample: () => ({ sequence: -performance.now(), pixels: Buffer.alloc(16) }) }, 'stale'],
  ['a pipe that takes nothing', { sink: fakePipe(() => 9999), writeTimeoutMs: 50 }, 'timed out'],
  ['a pipe that never closes', { sink: new Writable({ write: (_, __, done) => done(), final() {} }) }, 'not finalize'],
])('ends a recording at %s', async (_, options, words) => {
  const pump = recording(options)
  // Rows without a sink of their own use the default of `recording`, which can't be reached from
  // here.
  const { sink = undefined } = options
  expect(await outcome(pump.start(), 4000)).toMatchObject({ message: expect.stringContaining(words) })
  if (sink) expect(sink.destroyed).toBe(true)
})

test('ends with its pipe', async () => {
  const sink = new Writable({ write: (_, __, done) => done(new Error('EPIPE')) })
  expect(await outcome(recording({ sink }).start())).toMatchObject({ message: 'EPIPE' })
})

test('writes a picture as it was when it looked, and ends at once when it is stopped', async () => {
  // The second write hangs, so that the pump is stopped in the middle of it.
  const sink = fakePipe((write) => (write === 1 ? 9999 : 0))
  const pixels = Buffer.alloc(16, 1)
  let sequence = 0
  const pump = recording({ sink, sample: () => ({ sequence: sequence++, pixels }) })
  const run = pump.start()
  await vi.advanceTimersByTimeAsync(1)
  // The same buffer is painted over after the first look and before the second, which is due at 33
  // ms.
  pixels.fill(2)
  await vi.advanceTimersByTimeAsync(50)
  expect(numbers(sink)).toEqual([1, 2])
  // No time passes after this, so the run can't be waiting for the hanging write to end.
  void pump.stop()
  await expect(run).rejects.toThrow()
  expect(sink.destroyed).toBe(true)
})

// `start` is never called: the constructor itself must refuse. A null length is fine for live
// output, but not for a recording.
test.each<[Partial<FramePumpOptions>, string]>([
  [{ width: 999_999 }, 'Invalid recording frame limits.'],
  [{ frames: 30 * 301 }, 'Invalid recording frame limits.'],
  [{ frames: null }, 'Invalid recording frame limits.'],
  [{ writeTimeoutMs: 0 }, 'Invalid frame write timeout.'],
  [{ liveRecoveryMs: 500 }, 'Invalid live recovery limit.'],
  [{ catchUpFrames: 4 }, 'Invalid frame recovery limit.'],
])('refuses %o', (options, sentence) => {
  expect(() => recording(options)).toThrow(sentence)
})

/** A live output with the queue that it really has. It is stopped after this time. */
async function live(
  time: number,
  options: Partial<BufferedFramePumpOptions> & { owes?: number; overloaded?: boolean } = {},
) {
  const { fps = 30, owes = 0, overloaded, ...rest } = options
  const timeline = new BroadcastLiveTimeline({ fps })
  // Both gaps are reported before the pump exists, so it meets the debt or the overload at its
  // first slot.
  if (owes) timeline.audioGap({ sourceLoss: 0, backlog: owes })
  if (overloaded) timeline.audioGap({ sourceLoss: 1, backlog: 0 })
  const stop = new AbortController()
  const sink = fakePipe()
  let report: { frames: number; repeated: number; skipped: number; maxLatenessMs: number } | undefined
  const pump = new BroadcastBufferedFramePump({
    ...size,
    fps,
    frames: null,
    sample: painter(),
    sink,
    signal: stop.signal,
    bufferFrames: 4,
    liveRecoveryMs: 1000,
    timeline,
    // Overwritten by each call, so the caller gets the state as of the last one.
    onTiming: (timing) => {
      report = timing
    },
    ...rest,
  })
  const run = pump.start().catch((error: Error) => error)
  await vi.advanceTimersByTimeAsync(time)
  stop.abort()
  const error = await run
  return { error, timeline, report: report!, sink: rest.sink ?? sink }
}

test.each([30, 60] as const)('a live output of %i fps makes up for a second, and skips nothing', async (fps) => {
  // The added period makes slot 1 late by 1131 ms at either rate: beyond the recovery limit of
  // 1000, but within its 1.5-fold leniency. Slots 1 to 33 are then a period late or more at 30
  // fps, and 1 to 67 at 60.
  const { report } = await live(3000, { fps, sample: painter(1131 + 1000 / fps) })
  expect(report).toMatchObject({ skipped: 0 })
  expect(report.repeated).toBeGreaterThan(fps)
  expect(report.maxLatenessMs).toBeGreaterThan(1000)
})

test('a live output skips what a long pause has cost, and asks the sound to do the same', async () => {
  const { report, timeline } = await live(2000, { sample: painter(2500) })
  // Slot 1 is 2467 ms late, beyond 1500, so the pace jumps to the current slot, 2500 / 33.3 = 75.
  // From slot 1 that skips 74; the range leaves room for rounding.
  expect(report.skipped).toBeGreaterThanOrEqual(74)
  expect(report.skipped).toBeLessThanOrEqual(76)
  // One picture at 30 fps stands for 1600 units of sound.
  expect(timeline.pendingAudioDrop).toBe(report.skipped * 1600)
  expect(timeline.state).toBe('overloaded')
})

test('a live output rides out an encoder that takes nothing for a while', async () => {
  // The queue absorbs the first pictures of the 1400 ms, so lateness passes 1000 but stays below
  // 1500, where skipping would begin.
  const { report } = await live(4000, { sink: fakePipe((write) => (write === 10 ? 1400 : 0)) })
  expect(report.skipped).toBe(0)
  expect(report.maxLatenessMs).toBeGreaterThan(1000)
})

test('skips what an encoder would take long to make up for, so that the picture never stands still for long', async () => {
  // Each write gains 1.3 ms, so half a second of pictures gains about 20 ms. `LivePace` wants 200,
  // and therefore skips the rest.
  const { report, timeline, sink } = await live(6000, { sink: fakePipe((write) => (write === 10 ? 500 : 32)) })
  expect(report.skipped).toBeGreaterThan(5)
  expect(timeline.pendingAudioDrop).toBe(report.skipped * 1600)
  const shown = numbers(sink as FakePipe)
  // Counts pictures that equal the one four places before, which means at least five alike in a
  // row.
  const stills = shown.filter((picture, index) => index >= 4 && picture === shown[index - 4])
  expect(stills.length).toBeLessThan(30)
})

test('an encoder that is too slow gets as many pictures as it can take, and new ones', async () => {
  // At 50 ms a write, the pipe takes 600 of the 900 pictures due in 30 seconds, so about 300 must
  // be skipped.
  const sink = fakePipe(() => 50)
  const { report, timeline } = await live(30_000, { sink })
  expect(report.skipped).toBe(timeline.skippedVideoFrames)
  expect(report.skipped).toBeGreaterThan(150)
  expect(report.skipped).toBeLessThan(450)
  expect(timeline.snapshot.events).toBe(1)
  expect(sink.taken.length).toBeGreaterThan(590)
  // Leaves out the first 100 writes, while the pump still finds out how slow the encoder is.
  const freshest = new Set(numbers(sink).slice(100))
  expect(freshest.size).toBeGreaterThan(200)
})

test('an encoder that skips most of the picture for a minute ends the output', async () => {
  // The pipe takes 10 of 30 pictures a second, so two thirds are skipped. The run is longer than a
  // minute to let the limit strike.
  const { error, sink } = await live(75_000, { sink: fakePipe(() => 100) })
  expect(error).toMatchObject({ transportCause: 'video-clock-late' })
  expect(sink.destroyed).toBe(true)
})

test('skips the pictures whose sound was lost, and none besides', async () => {
  const { report, timeline } = await live(1990, { owes: 16_000 })
  // 16,000 / 1600 = 10 pictures. Of the 60 slots due within 1990 ms, about 50 remain to be
  // written.
  expect(report.skipped).toBe(10)
  expect(report.frames).toBeGreaterThanOrEqual(49)
  expect(report.frames).toBeLessThanOrEqual(51)
  // Skipping to repay lost sound must not ask the sound to drop anything in return, or the two
  // would chase each other.
  expect([timeline.pendingVideoSkip, timeline.pendingAudioDrop]).toEqual([0, 0])
})

test('looks at its source half as often while the computer is overloaded, and keeps the frame rate', async () => {
  const looks: number[] = []
  const paint = painter()
  const sample = () => {
    looks.push(performance.now())
    return paint()
  }
  const from = performance.now()
  const { report, timeline } = await live(12_000, { overloaded: true, sample })
  const between = (start: number, end: number) => looks.filter((at) => at - from >= start && at - from < end).length
  // Nine seconds have 270 slots, and every second one gets a look. By the last second the rate
  // must be back to nearly 30.
  expect(Math.abs(between(0, 9000) - 135)).toBeLessThanOrEqual(1)
  expect(between(11_000, 12_000)).toBeGreaterThanOrEqual(29)
  expect(report.frames).toBeGreaterThanOrEqual(359)
  expect(report.skipped).toBe(0)
  expect(timeline.snapshot).toMatchObject({ state: 'recovering', recoveries: 1 })
})

test.each([30, 60] as const)(
  'a recording of %i fps keeps its length over a late start, with little memory',
  async (fps) => {
    const sink = fakePipe()
    // A start 200 ms late stays below the limit of 250 × 1.5 = 375, so the gap is filled with
    // picture 0 instead of ending the recording.
    const options = { ...size, fps, frames: fps, sink, sample: painter(200), bufferFrames: 4, liveRecoveryMs: 250 }
    const report = await outcome(new BroadcastBufferedFramePump(options).start(), 1100)
    expect(report).toMatchObject({ frames: fps })
    const { repeated, maxBufferedFrames, allocatedFrameBuffers } = report as Awaited<
      ReturnType<BroadcastBufferedFramePump['start']>
    >
    expect(repeated).toBeGreaterThan(3)
    expect(maxBufferedFrames).toBeLessThanOrEqual(4)
    expect(allocatedFrameBuffers).toBeLessThanOrEqual(5)
    expect(numbers(sink).slice(0, 4)).toEqual([0, 0, 0, 0])
  },
)

test('a recording waits in memory for an encoder that hesitates, and loses nothing', async () => {
  // The third write blocks for 700 ms, about 21 periods, so more than 15 pictures have to wait in
  // the queue.
  const sink = fakePipe((write) => (write === 2 ? 700 : 0))
  const pump = new BroadcastBufferedFramePump({ ...size, fps: 30, frames: 60, sample: painter(), sink })
  const report = await outcome(pump.start(), 3000)
  expect(numbers(sink)).toEqual(Array.from({ length: 60 }, (_, index) => index))
  const { maxBufferedFrames, maxBufferedBytes, maxWriteMs } = report as Awaited<ReturnType<typeof pump.start>>
  expect(maxBufferedFrames).toBeGreaterThan(15)
  expect(maxBufferedBytes).toBe(maxBufferedFrames * 16)
  expect(maxWriteMs).toBeGreaterThanOrEqual(700)
})

// The limit lies at 250 × 1.5 = 375 ms. After 300 ms the next slot is 267 late and can be made
// good. After 600 the next four are late by 567, 533, 500 and 467, which is too much.
test.each([
  [300, 'good'],
  [600, 'bad'],
] as const)('a pause of %i ms ends as %s for two recordings at once', async (length, expected) => {
  const looks = painter()
  const runs = [0, 1].map((which) => {
    const paint = painter()
    const sample = () => {
      // `looks` counts the first recording's looks apart from its pictures. One block is enough
      // for both, since they share the clock.
      if (which === 0 && looks().sequence === 20) block(length)
      return paint()
    }
    const options = {
      ...size,
      fps: 30,
      frames: 60,
      sample,
      sink: fakePipe(),
      bufferFrames: 4,
      liveRecoveryMs: 250,
    } as const
    return new BroadcastBufferedFramePump(options).start()
  })
  // `allSettled` keeps both results even when both recordings fail, so each can be compared.
  const results = await outcome(Promise.allSettled(runs), 3000)
  const each = {
    good: { value: { frames: 60 } },
    bad: { reason: { message: expect.stringContaining('cannot keep up') } },
  }
  expect(results).toMatchObject([each[expected], each[expected]])
})
