/*
 * Checks when playSpeechAudio settles, and with which error, by firing the element's events by
 * hand on a fake clock. The play helper starts one sound and records its outcome as text, which
 * the tests read after moving the time on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playSpeechAudio } from './speech-audio.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** An audio element whose events the test makes. */
function play({ duration = 2, refuses = false } = {}) {
  const audio = Object.assign(new EventTarget(), {
    duration,
    ended: false,
    pause: vi.fn(),
    // Left pending on purpose, so that just the events and the clock decide the outcome.
    play: () => (refuses ? Promise.reject(new Error('not allowed')) : new Promise<void>(() => {})),
  }) as unknown as HTMLMediaElement & { ended: boolean }
  const stop = new AbortController()
  const playing = vi.fn()
  // One object is changed in place, so tests that took it out of the result still see the latest
  // text.
  const outcome = { text: 'plays' }
  playSpeechAudio(audio, playing, stop.signal).then(
    () => Object.assign(outcome, { text: 'done' }),
    (error) => Object.assign(outcome, { text: error.message }),
  )
  // A plain EventTarget doesn't call on-properties, so the handler is called directly; one that
  // isn't set is skipped.
  const fire = (name: 'onplaying' | 'onended' | 'onpause' | 'onerror') => audio[name]?.(new Event(name) as never)
  return { audio, stop, playing, outcome, fire, pass: (time: number) => vi.advanceTimersByTimeAsync(time) }
}

test('a sound that doesn’t start within ten seconds is given up', async () => {
  const { outcome, pass } = play()
  await pass(9999)
  expect(outcome.text).toBe('plays')
  await pass(1)
  expect(outcome.text).toBe('Natural voice audio could not start.')
  expect(vi.getTimerCount()).toBe(0)
})

test.each([
  [2, 15],
  [30, 40],
  [200, 120],
  [Number.POSITIVE_INFINITY, 70],
])('a sound of %s seconds may take %s, however often it goes on playing', async (duration, seconds) => {
  const { outcome, playing, fire, pass } = play({ duration })
  fire('onplaying')
  await pass(10_000)
  fire('onplaying')
  // Stops 1 ms short of the limit: for the 2 second sound, 10,000 + 4,999 = 14,999. The second
  // onplaying must neither restart the clock nor report the start again.
  await pass(seconds * 1000 - 10_001)
  expect([outcome.text, playing.mock.calls.length]).toEqual(['plays', 1])
  await pass(1)
  expect(outcome.text).toBe('Natural voice audio stalled.')
})

test('the pause at the end of a sound is its end, one before it breaks it off', async () => {
  const [whole, broken] = [play(), play()]
  // Both sounds get the same events; ended alone tells a finished sound from a broken one.
  whole.audio.ended = true
  for (const { fire } of [whole, broken]) {
    fire('onplaying')
    fire('onpause')
  }
  await whole.pass(0)
  expect([whole.outcome.text, broken.outcome.text]).toEqual(['done', 'Natural voice audio was interrupted.'])
})

test('a stop silences the sound and is no failure', async () => {
  const { audio, stop, outcome, fire, pass } = play()
  fire('onplaying')
  stop.abort()
  // No time passes, but the promise's handlers get their turn to record the outcome.
  await pass(0)
  expect([outcome.text, vi.getTimerCount()]).toEqual(['done', 0])
  expect(audio.pause).toHaveBeenCalledOnce()
})

test('what the browser refuses to play fails', async () => {
  const { outcome, pass } = play({ refuses: true })
  await pass(0)
  expect(outcome.text).toBe('Natural voice audio could not play.')
})
