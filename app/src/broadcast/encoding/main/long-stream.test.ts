/*
 * Runs the picture and sound pumps against a made-up source to prove that a live stream stays in
 * step when its encoder or its sound falls behind. Both pumps share one BroadcastLiveTimeline:
 * pictures that are skipped become sound to drop, and so does silence played in place of late
 * sound. The position in each stream is counted from what the sinks were given, not read from a
 * clock. The pumps have no end of their own, so each test aborts before it awaits them.
 */
import { Writable } from 'node:stream'
import { expect, test, vi } from 'vitest'
import type { BroadcastPcmPacket } from '../../shared/sound.ts'
import { BroadcastBufferedFramePump, pumpBufferedBroadcastPcm } from './buffered-pumps.ts'
import { fakeBusyClock } from './fake-busy-clock.ts'
import { fakePipe } from './fake-pipe.ts'
import { runLivePumps } from './live-pumps.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'
import { createTestSource } from './test-source.ts'

const block = fakeBusyClock()

const STEP = 15_000

test('flash and tone stay together through long pauses and an encoder that is too slow for a while', async () => {
  const source = createTestSource({ size: { width: 20, height: 20 } })
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  const stop = new AbortController()
  let encoderTakes = 0
  let flashedAt = 0
  let beepedAt = 0
  let pictures = 0
  let sounds = 0
  const video = fakePipe(
    () => encoderTakes,
    (picture) => {
      const lit = picture.at(-3)! > 127
      // Taken before the count goes up, so the first picture stands at 0 s and the 31st at 1 s.
      if (lit) flashedAt = pictures / 30
      pictures += 1
    },
  )
  const audio = fakePipe(
    () => 0,
    (bytes) => {
      const samples = new Float32Array(bytes.buffer, bytes.byteOffset, bytes.length / 4)
      const last = samples.findLastIndex((sample) => Math.abs(sample) > 0.05)
      // The samples of two channels alternate, so half the index is the frame: index 4094 is frame
      // 2047, about 43 ms into these bytes.
      if (last >= 0) beepedAt = (sounds + last / 2) / 48_000
      sounds += samples.length / 2
    },
  )
  const runs = [
    new BroadcastBufferedFramePump({
      width: 20,
      height: 20,
      fps: 30,
      frames: null,
      sample: () => source.sample(),
      sink: video,
      signal: stop.signal,
      bufferFrames: 4,
      immutableSamples: true,
      liveRecoveryMs: 1000,
      timeline,
    }).start(),
    pumpBufferedBroadcastPcm({
      sink: audio,
      frames: null,
      signal: stop.signal,
      read: () => source.pullAudio(),
      timeline,
    }),
  ]
  // Settled promises are gathered before time moves, so a pump that fails midway or at the abort
  // leaves no unhandled rejection.
  const ended = Promise.allSettled(runs)
  await source.startAudio()
  for (let step = 0; step < 32; step += 1) {
    // Steps 3, 7, 11, 15 and 19 stall for 2100, 1400, 700, 0 and 2800 ms.
    if (step % 4 === 3) block(700 * (step % 5))
    // A picture is due every 33 ms. At 50 ms apiece about 10 a second are too many, some 150 in a
    // step, and four of the 32 steps are slow.
    encoderTakes = step % 8 === 5 ? 50 : 0
    await vi.advanceTimersByTimeAsync(STEP)
  }
  expect(timeline.skippedVideoFrames).toBeGreaterThan(500)
  expect(flashedAt).toBeGreaterThan(400)
  expect(Math.abs(flashedAt - beepedAt)).toBeLessThan(0.1)
  stop.abort()
  await ended
})

test.each<[string, (heard: number) => number]>([
  ['is always late', (heard) => heard + 1500],
  ['stays away for eight seconds', (heard) => (heard > 10_000 && heard < 18_000 ? 18_000 : heard)],
])('a stream goes on when its sound %s: an encoder takes no picture without', async (_, arrival) => {
  const source = createTestSource({ size: { width: 20, height: 20 } })
  const stop = new AbortController()
  let pictures = 0
  let sounds = 0
  // FFmpeg keeps eight pictures for which there is no sound yet, and takes no more.
  const video = new Writable({
    write(_picture, _, taken) {
      pictures += 1
      // The ninth picture needs (9 - 8) / 30 s of sound, which is 1600 frames. Until they are
      // written the pipe stays busy, so pumps that wait for each other would stand still here.
      const take = () => void (sounds / 48_000 < (pictures - 8) / 30 ? setTimeout(take, 5) : taken())
      take()
    },
  })
  const audio = fakePipe(
    () => 0,
    (bytes) => {
      sounds += bytes.length / 8
    },
  )
  const begun = performance.now()
  const passed = () => performance.now() - begun
  const late: { packet: BroadcastPcmPacket; at: number }[] = []
  const pullAudio = async () => {
    const packet = await source.pullAudio()
    // The arrival is fixed when a packet is pulled and never lies before that of the packet ahead,
    // so looking at the head of the queue keeps the order.
    if (packet) late.push({ packet, at: arrival(passed()) })
    return late[0] && late[0].at <= passed() ? late.shift()!.packet : null
  }
  await source.startAudio()
  const onFailure = vi.fn()
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  const { signal } = stop
  const ended = runLivePumps({
    source: { ...source, pullAudio },
    video,
    audio,
    timeline,
    signal,
    onTiming() {},
    onFailure,
  })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(onFailure).not.toHaveBeenCalled()
  expect(pictures).toBeGreaterThan(57 * 30)
  // Eight pictures held back are already 0.27 s, so the tolerance has to be wider than in the test
  // above.
  expect(Math.abs(pictures / 30 - sounds / 48_000)).toBeLessThan(0.3)
  stop.abort()
  await ended
})
