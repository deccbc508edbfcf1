/*
 * Checks how a sound starts, fades, fails and is cancelled, with a fake player and fake timers
 * instead of real audio. `playSound` starts one sound and returns its callbacks; the tests then
 * drive `player`, the element made last, through its handlers or its `play` mock. Time only moves
 * when a test advances it, so the limits are checked to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { boundedAlertAudio } from './bounded-alert-audio.ts'

let player: FakeAudio

class FakeAudio {
  onended: (() => void) | null = null
  onerror: (() => void) | null = null
  onloadedmetadata: (() => void) | null = null
  duration = Number.NaN
  currentTime = 0
  error = null
  volume = 1
  play = vi.fn(() => Promise.resolve())
  pause = vi.fn()
  load = vi.fn()
  removeAttribute = vi.fn()
  /**
   * The code under test makes its own `Audio`, so the instance has to hand itself to the tests.
   */
  constructor() {
    player = this
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Audio', FakeAudio)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function playSound(sound: object = {}) {
  const done = vi.fn()
  const started = vi.fn()
  const cancel = boundedAlertAudio({ soundUrl: '/asset/ding', ...sound }, done, started)
  return { done, started, cancel }
}

function expectReleased(): void {
  expect(player.pause).toHaveBeenCalled()
  expect(player.removeAttribute).toHaveBeenCalledWith('src')
  // No timer may outlive the sound, be it for the start, a retry, the end or the fade.
  expect(vi.getTimerCount()).toBe(0)
}

test('plays from where the creator said, for as long as they said', async () => {
  const { done, started } = playSound({ audioStartSeconds: 500, audioDurationSeconds: 60 })
  player.duration = 90
  player.onloadedmetadata!()
  // A start at 500 seconds lies beyond the 90-second file, so it is held to 0.1 seconds before the
  // end.
  expect(player.currentTime).toBeCloseTo(89.9)
  await vi.advanceTimersByTimeAsync(59_000)
  expect([started.mock.calls.length, done.mock.calls.length]).toEqual([1, 0])
  await vi.advanceTimersByTimeAsync(1000)
  expect(done.mock.calls).toEqual([['delivered', 'Sound playback completed.']])
  expectReleased()
})

test('a song that is longer than its alert dies away', async () => {
  const { done } = playSound({ volume: 0.5, audioDurationSeconds: 6 })
  player.onloadedmetadata!()
  // The fade takes the last 400 ms of 6 seconds, so it begins at 5600. At 5800 it is halfway, and
  // 0.5 has become 0.25; at 5990 almost nothing is left.
  await vi.advanceTimersByTimeAsync(5500)
  expect(player.volume).toBe(0.5)
  await vi.advanceTimersByTimeAsync(300)
  expect(player.volume).toBeCloseTo(0.25)
  await vi.advanceTimersByTimeAsync(190)
  expect([player.volume < 0.05, done.mock.calls.length]).toEqual([true, 0])
  await vi.advanceTimersByTimeAsync(10)
  expect(done).toHaveBeenCalledOnce()
  expectReleased()
})

test('gives a sound up that never starts', async () => {
  const { done } = playSound({ durationSeconds: 60 })
  player.play.mockReturnValue(new Promise(() => {}))
  await vi.advanceTimersByTimeAsync(4999)
  expect(done).not.toHaveBeenCalled()
  // Waiting far beyond the 5-second limit shows that `done` is not called again.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(done.mock.calls).toEqual([['failed', 'Alert sound timed out; the alert queue continued.']])
  expectReleased()
})

test('tries three times, however loudly each attempt fails', async () => {
  const { done, started } = playSound()
  player.play.mockImplementation(() => {
    // Each attempt fails twice, by the event and by the rejection, but counts once. Attempts fall
    // at 350, 600 and 1100 ms.
    player.onerror!()
    return Promise.reject(new Error('refused'))
  })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(player.play).toHaveBeenCalledTimes(3)
  expect(done.mock.calls).toEqual([['failed', 'Sound could not start after three attempts.']])
  expect(started).not.toHaveBeenCalled()
  expectReleased()
})

test('a sound that starts after its card has gone is silenced at once', async () => {
  const { done, started, cancel } = playSound()
  let start = () => {}
  player.play.mockReturnValue(
    new Promise((resolve) => {
      start = resolve
    }),
  )
  // Past the 350 ms wait for metadata, so `play` has been called and is still pending.
  await vi.advanceTimersByTimeAsync(400)
  cancel()
  // Cancelling pauses too; clearing that call leaves only the pause made by the late start.
  player.pause.mockClear()
  start()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(player.pause).toHaveBeenCalledOnce()
  expect([done.mock.calls, started.mock.calls]).toEqual([[], []])
})
