/*
 * Sends blocks of progress through ProgressLines into one BroadcastPerformanceProgress, so that
 * later byte counts are measured against earlier ones.
 */
import { expect, test } from 'vitest'
import { BroadcastPerformanceProgress } from './encoder-performance.ts'
import { ProgressLines } from './progress-lines.ts'

test('measures an encoder by each of its reports, and leaves open what that leaves out', () => {
  const progress = new BroadcastPerformanceProgress()
  const lines = new ProgressLines()
  const block = (atMs: number, values: Record<string, string>) => {
    const written = Object.entries(values).map(([key, value]) => `${key}=${value}\n`)
    lines.read(written.join(''), (key, value) => void progress.line(key, value, atMs))
    return progress.line('progress', 'continue', atMs)
  }
  const first = { fps: '30.0', speed: '   1x', drop_frames: '0', dup_frames: '2', total_size: '1000' }
  expect(block(500, first)).toEqual({
    sampleAtMs: 500,
    fps: 30,
    speed: 1,
    droppedFrames: 0,
    duplicatedFrames: 2,
    encodedMbps: null,
  })
  // 625,000 more bytes in 1000 ms are 5,000,000 bits in a second, so 5 Mbit/s. The frame rate of
  // the first block must not linger.
  expect(block(1500, { total_size: '626000' })).toMatchObject({ encodedMbps: 5, fps: null })
  // A byte count that fell gives no rate, and dropped frames with a fraction are no count.
  expect(block(2000, { fps: '-1', speed: 'N/A', drop_frames: '1.5', total_size: '1000' })).toEqual({
    sampleAtMs: 2000,
    fps: null,
    speed: null,
    droppedFrames: null,
    duplicatedFrames: null,
    encodedMbps: null,
  })
  expect(progress.line('progress', 'invalid', 2500)).toBeNull()
})
