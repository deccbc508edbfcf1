/*
 * Checks how BroadcastLiveTimeline settles picture against sound: skipped pictures make sound to
 * be dropped, and missing sound makes pictures to be skipped or silence to be filled in. The sums
 * use 48,000 samples a second, so a picture is worth 1600 at 30 fps and 800 at 60. Time is handed
 * in, so overloads of a minute need no waiting.
 */
import { expect, test } from 'vitest'
import type { BroadcastTransportError } from '../../shared/transport-error.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'

const loss = (sourceLoss: number) => ({ sourceLoss, backlog: 0 })
const behind = (backlog: number) => ({ sourceLoss: 0, backlog })

test.each([30, 60] as const)('drops as much sound as picture was skipped, and no more, at %i fps', (fps) => {
  const timeline = new BroadcastLiveTimeline({ fps })
  timeline.videoSkipped(45)
  // 72,000 samples at 30 fps and 36,000 at 60.
  const owed = (45 * 48_000) / fps
  expect(timeline.pendingAudioDrop).toBe(owed)
  while (timeline.pendingAudioDrop > 0) timeline.audioDropped(Math.min(2048, timeline.pendingAudioDrop))
  // Nothing is owed any more, so these 5000 must not be counted.
  timeline.audioDropped(5000)
  expect(timeline.syncDroppedAudioFrames).toBe(owed)
})

test('skips whole pictures for sound that an encoder was too slow for, and drops the rest of them from the sound', () => {
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  // A backlog of 1000 samples is less than a picture, but only whole ones can be skipped: one
  // goes, worth 1600, and the other 600 are dropped from the sound.
  expect(timeline.audioGap(behind(1000))).toBe(0)
  expect(timeline.pendingVideoSkip).toBe(1)
  expect(timeline.takeVideoSkip()).toBe(1)
  expect(timeline.pendingAudioDrop).toBe(600)
  timeline.audioDropped(600)
  expect(timeline.syncDroppedAudioFrames).toBe(timeline.skippedVideoFrames * 1600)
  expect(timeline.silenceFilledFrames).toBe(0)
})

test('fills lost sound with silence only where the picture has not skipped it, and only when there is room', () => {
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  // 90 pictures owe 144,000 samples. The first loss pays 100,000 of them; the second pays the last
  // 44,000 and leaves 6000 for silence. Without room to fill, 3200 lost samples become two skipped
  // pictures.
  timeline.videoSkipped(90)
  expect(timeline.audioGap(loss(100_000))).toBe(0)
  expect(timeline.pendingAudioDrop).toBe(44_000)
  expect(timeline.audioGap(loss(50_000))).toBe(6000)
  expect(timeline.pendingAudioDrop).toBe(0)
  expect(timeline.audioGap(loss(3200), { canFill: false })).toBe(0)
  expect(timeline.pendingVideoSkip).toBe(2)
})

test('stops when the sound is gone for more than ten seconds, or makes no sense', () => {
  const timeline = new BroadcastLiveTimeline({ fps: 30 })
  // One sample more than ten seconds, which are 480,000.
  expect(() => timeline.audioGap(loss(480_001))).toThrow('more than 10 seconds')
  expect(() => timeline.audioGap(loss(-1))).toThrow('invalid or missing samples')
})

test('warns while it skips, says when it has recovered, and begins anew with the next overload', () => {
  let now = 0
  const told: string[] = []
  const timeline = new BroadcastLiveTimeline({ fps: 30, now: () => now, onState: ({ state }) => told.push(state) })
  const at = (ms: number, act: () => void) => {
    now = ms
    act()
    timeline.tick()
  }
  // Strain shows in the state but isn't told to onState.
  at(1000, () => timeline.strained())
  expect(timeline.state).toBe('strained')
  at(1000, () => timeline.settled())
  at(2000, () => timeline.videoSkipped(30))
  expect(timeline.halfRate).toBe(true)
  // This later skip starts the quiet time again, so recovery comes at 15,000, ten seconds after
  // it, and the overload has lasted 13,000 ms since 2000.
  at(5000, () => timeline.videoSkipped(3))
  at(14_999, () => {})
  expect(told).toEqual(['overloaded'])
  at(15_000, () => {})
  expect(timeline.snapshot).toMatchObject({
    state: 'recovering',
    events: 1,
    recoveries: 1,
    skippedVideoFrames: 33,
    longestOverloadMs: 13_000,
    halfRateMs: 13_000,
    maxDebtMs: 1000,
  })
  at(44_999, () => {})
  expect(timeline.state).toBe('recovering')
  // Normal again after 30 seconds of recovering.
  at(45_000, () => {})
  // The 33 skipped pictures still owe 52,800 samples, so this loss needs no silence.
  at(60_000, () => timeline.audioGap(loss(4800)))
  expect(told).toEqual(['overloaded', 'recovering', 'normal', 'overloaded'])
  expect(timeline.snapshot).toMatchObject({ events: 2, silenceFilledAudioMs: 0 })
})

// Half a minute's pictures are 900 of 1800: 16 a second make 960, and 12 make 720. In the third
// case the 1500 lie at the very start.
test.each([
  ['more than half of the last minute', 16, 0, true],
  ['less than half of it', 12, 0, false],
  ['much at first, and little since', 1, 1500, false],
])('judges a long overload that skips %s', (_, everySecond, atFirst, ends) => {
  const timeline = new BroadcastLiveTimeline({ fps: 30, now: () => 0 })
  timeline.videoSkipped(atFirst, 0)
  let error: BroadcastTransportError | undefined
  // Runs past 60 seconds, so that a whole minute can be judged and the first skips drop out of it.
  for (let second = 0; second < 70 && !error; second += 1) {
    timeline.videoSkipped(everySecond, second * 1000)
    try {
      timeline.tick(second * 1000)
    } catch (thrown) {
      error = thrown as BroadcastTransportError
    }
  }
  expect(error?.transportCause).toBe(ends ? 'video-clock-late' : undefined)
})
