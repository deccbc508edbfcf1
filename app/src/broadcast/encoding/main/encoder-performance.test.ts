import { expect, test } from 'vitest'
import { BroadcastPerformanceProgress } from './encoder-performance.ts'

test('measures an encoder by each of its reports, and leaves open what that leaves out', () => {
  const progress = new BroadcastPerformanceProgress()
  const block = (atMs: number, values: Record<string, string>) => {
    for (const [key, value] of Object.entries(values)) progress.line(key, value, atMs)
    return progress.line('progress', 'continue', atMs)
  }
  const first = { fps: '30.0', speed: '1.01x', drop_frames: '0', dup_frames: '2', total_size: '1000' }
  expect(block(500, first)).toEqual({
    sampleAtMs: 500,
    fps: 30,
    speed: 1.01,
    droppedFrames: 0,
    duplicatedFrames: 2,
    encodedMbps: null,
  })
  expect(block(1500, { total_size: '626000' })).toMatchObject({ encodedMbps: 5, fps: null })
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
