/*
 * Checks the measurements of computer, encoder and picture, and the sentences made of them, with
 * times and readings set by hand, so nothing waits or depends on the machine. `computer` keeps one
 * mutable state that its sampler reads through closures, and `after` moves that state forward
 * before it looks. Within a test the order of calls matters, since the sampler and the counters
 * carry what they saw from one line to the next.
 */
import { expect, test } from 'vitest'
import { BroadcastPaintProgress } from '../paint-progress.ts'
import {
  broadcastEncoderPerformanceWarning,
  broadcastPerformanceLabel,
  broadcastSystemPerformanceLabel,
  broadcastSystemPerformanceWarning,
} from '../performance-labels.ts'
import { BroadcastPreviewLoad } from '../preview-load.ts'
import { SystemPerformanceSampler } from './system-performance-sampler.ts'

const GIB = 1024 ** 3

/** A computer whose processors were busy for this share since the last look. */
function computer({ free = 2 * GIB } = {}) {
  const state = { now: 0, idle: 0, total: 0, free }
  const sampler = new SystemPerformanceSampler({
    processors: () => ({ idle: state.idle, total: state.total }),
    freeMemory: () => state.free,
    totalMemory: () => 8 * GIB,
    now: () => state.now,
    epoch: () => 1_000_000 + state.now,
  })
  return {
    sampler,
    state,
    // `busy` is a percentage, because the counters grow by 100 however much time passes. A look
    // that comes too early leaves its counts to be measured by the next one.
    after(ms: number, busy: number) {
      state.now += ms
      state.total += 100
      state.idle += 100 - busy
      return sampler.read(true)
    },
  }
}

test('knows the share of the processors only since its last look, and looks once a second', () => {
  const { sampler, after } = computer()
  expect(sampler.read(false)).toBeNull()
  const first = sampler.read(true)
  expect(first).toMatchObject({ cpuPercent: null, availableMemoryBytes: 2 * GIB, memoryPressure: false })
  expect(after(500, 100)).toBe(first)
  // The look at 500 ms was answered from the old sample, so this one covers both steps: 50 idle of
  // 200 makes 75, not 50.
  expect(after(1000, 50)).toMatchObject({ cpuPercent: 75 })
  // After 11 seconds the counters are too far apart for a share, though memory would still be
  // told.
  expect(after(11_000, 50)).toMatchObject({ cpuPercent: null })
  // 128 MiB is below the fixed least of 512 MiB, which is more than 5% of these 8 GiB.
  expect(computer({ free: GIB / 8 }).sampler.read(true)).toMatchObject({ memoryPressure: true })
})

test('speaks of pressure after three busy looks, and no more after three calm ones', () => {
  const { sampler, after } = computer()
  // Sets the baseline. Without it the first of the six looks would have no share, and pressure
  // would come one look later.
  sampler.read(true)
  const pressure = [100, 100, 100, 10, 10, 10].map((busy) => after(1000, busy)?.cpuPressure)
  expect(pressure).toEqual([false, false, true, true, true, false])
})

test('says how the computer does, and never takes an old measurement for a new one', () => {
  const sample = {
    sampleAtEpochMs: 1000,
    cpuPercent: 100,
    availableMemoryBytes: 2 * GIB,
    totalMemoryBytes: 8 * GIB,
    cpuPressure: true,
    memoryPressure: true,
    gpuPercent: null,
  }
  expect(broadcastSystemPerformanceLabel(sample, 1000)).toBe(
    'System CPU 100% · 2.0 GiB memory available · GPU usage unavailable',
  )
  // An age of exactly 5000 ms still counts as current.
  expect(broadcastSystemPerformanceWarning(sample, 6000)).toMatch(
    /^Sustained high system CPU usage.* Available system memory is low/,
  )
  // One is a millisecond before the sample was taken, the other a millisecond too late.
  for (const now of [999, 6001]) {
    expect(broadcastSystemPerformanceLabel(sample, now)).toBe('System statistics awaiting a current sample')
    expect(broadcastSystemPerformanceWarning(sample, now)).toBe('')
  }
})

const performance = { sampleAtMs: 5500, fps: 30, speed: 1, droppedFrames: 0, duplicatedFrames: 2, encodedMbps: 4.5 }

test('says how the encoder does, and warns only of one that has settled', () => {
  expect(broadcastPerformanceLabel({ elapsedMs: 6000, performance, maxLatenessMs: 170 })).toBe(
    '30.0 encoder fps · 1.00× encoding throughput · 0 encoder-dropped frames · 170 ms maximum frame-delivery lateness · 4.50 Mbps encoded feed',
  )
  expect(broadcastPerformanceLabel({ elapsedMs: 11_000, performance })).toBe(
    'Encoder statistics awaiting a current sample',
  )
  const slow = (elapsedMs: number, speed: number) =>
    broadcastEncoderPerformanceWarning({ elapsedMs, performance: { ...performance, sampleAtMs: 9000, speed } })
  // In turn: a millisecond before the encoder counts as settled, a speed just at the limit, and a
  // sample 5001 ms old.
  expect([slow(9999, 0.5), slow(10_000, 0.95), slow(14_001, 0.5)]).toEqual(['', '', ''])
  expect(slow(10_000, 0.94)).toContain('slower than real time')
})

test('counts pictures over whole seconds', () => {
  const progress = new BroadcastPaintProgress()
  expect(progress.snapshot(0)).toEqual({ paintFps: null, frameAgeMs: null, bitmapTransferMaxMs: null })
  for (let at = 0; at < 1000; at += 100) progress.paint(at)
  // Ignored, because it lies before the last picture at 900.
  progress.paint(50)
  for (const ms of [3, 7]) progress.conversion(ms)
  expect(progress.snapshot(950)).toMatchObject({ paintFps: null, frameAgeMs: 50 })
  // Ten pictures were taken in, but the first only opens the window, which leaves 9 in 1000 ms.
  expect(progress.snapshot(1000)).toEqual({ paintFps: 9, frameAgeMs: 100, bitmapTransferMaxMs: 7 })
  // The window from 1000 is 11 seconds long, too long for a rate, and no conversion was reported
  // in it.
  expect(progress.snapshot(12_000)).toMatchObject({ paintFps: null, bitmapTransferMaxMs: null })
})

test('shows the studio less often after three slow pictures, until ten were quick again', () => {
  const load = new BroadcastPreviewLoad()
  const after = (times: number, ms: number) => {
    for (let time = 0; time < times; time += 1) load.observe(ms)
    return load.delayMs
  }
  // The entries run in order on the same load. The quick picture of 50 ms stands between the slow
  // ones, so there are never three in a row.
  expect([after(2, 90), after(1, 50), after(1, 90)]).toEqual([80, 80, 80])
  // The 90 before and these two of 80 make three slow ones. Nine quick ones change nothing yet,
  // the tenth does.
  expect([after(2, 80), after(9, 10), after(1, 10)]).toEqual([250, 250, 80])
  load.systemPressure(true)
  expect(load.delayMs).toBe(250)
  load.reset()
  expect(load.delayMs).toBe(80)
})
