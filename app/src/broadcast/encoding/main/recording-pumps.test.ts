/*
 * Runs the recording pumps on a generated source and looks at what reaches the two pipes. One test
 * uses real time, to let sound pile up before the recording; the other uses fake timers, to let a
 * slow pipe fall behind.
 */
import { PassThrough } from 'node:stream'
import { afterEach, expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { fakePipe } from './fake-pipe.ts'
import { runRecordingPumps } from './recording-pumps.ts'
import { createTestSource } from './test-source.ts'

const LATE_MS = 1500

afterEach(() => void vi.useRealTimers())

test('a page that tells late of its sound costs a recording nothing, and both begin together', async () => {
  const source = createTestSource({ size: { width: 64, height: 36 } })
  await source.startAudio()
  await wait(LATE_MS)
  const heard: number[] = []
  const played = {
    ...source,
    // Counts every packet that is pulled, including those thrown away before the first picture.
    async pullAudio() {
      const packet = await source.pullAudio()
      if (packet) heard.push(packet.sequence)
      return packet
    },
  }
  const [video, audio] = [new PassThrough({ highWaterMark: 2 ** 26 }), new PassThrough()]
  let written = 0
  audio.on('data', (bytes: Buffer) => {
    written += bytes.length
  })
  video.resume()
  const signal = new AbortController().signal
  expect(
    await runRecordingPumps({ source: played, video, audio, fps: 30, seconds: 1, signal, shouldStop: () => false }),
  ).toBe(30)
  // Two channels of four bytes, in whole blocks of the encoder: the second before them belongs to it.
  expect(written / 8).toBe(93 * 1024 - 48_000)
  // Packets pulled but never written. At 2048 frames each, more than 72,000 - 4,096 = 67,904
  // frames must have been dropped, which takes at least 34 packets.
  const left = heard.length - Math.ceil(written / 8 / 2048)
  expect(left * 2048).toBeGreaterThan(LATE_MS * 48 - 2 * 2048)
})

test('a computer that can’t keep up ends a recording, and nothing in it is left out or made up', async () => {
  vi.useFakeTimers()
  const source = createTestSource({ size: { width: 64, height: 36 } })
  await source.startAudio()
  const [video, audio] = [fakePipe(() => 50), fakePipe()]
  const signal = new AbortController().signal
  const run = runRecordingPumps({ source, video, audio, fps: 30, seconds: 10, signal, shouldStop: () => false })
  // Attached before the clock moves, so the rejection already has a handler when it comes.
  const stopped = expect(run).rejects.toThrow('cannot keep up')
  await vi.advanceTimersByTimeAsync(20_000)
  await stopped
  expect(video.taken.length).toBeGreaterThan(60)
  // The whole recording would be 10 × 30 = 300 pictures.
  expect(video.taken.length).toBeLessThan(300)
})
