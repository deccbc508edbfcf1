import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { builtInAlertVolume, createBuiltInAlertSounds } from './built-in-alert-sound.ts'

let notes = 0
const close = vi.fn()

/** Takes every call that a graph of sounds is made with. */
const part: unknown = new Proxy(() => part, { get: (_, name) => (name === 'then' ? undefined : part), set: () => true })

class FakeContext {
  currentTime = 0
  close = close
  createPeriodicWave = () => part
  createGain = () => part
  createOscillator = () => {
    notes += 1
    return part
  }
}

beforeEach(() => {
  notes = 0
  close.mockClear()
  vi.useFakeTimers()
  vi.stubGlobal('AudioContext', FakeContext)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a sound plays its notes and lets go of the speaker', () => {
  expect(createBuiltInAlertSounds().playBuiltInAlertSound('celebrate', 0.8)).toBe(true)
  expect(notes).toBe(5)
  vi.runAllTimers()
  expect(close).toHaveBeenCalledOnce()
})

test('silence needs no speaker', () => {
  const { playBuiltInAlertSound } = createBuiltInAlertSounds()
  const asked: [string | undefined, number][] = [
    ['silent', 0.8],
    ['toString', 1],
    [undefined, 1],
    ['chime', 0],
  ]
  expect(asked.map((sound) => playBuiltInAlertSound(...sound))).toEqual([false, false, false, false])
  vi.stubGlobal('AudioContext', undefined)
  expect(playBuiltInAlertSound('chime', 1)).toBe(false)
  expect(notes).toBe(0)
})

test('a sound can be cut short', () => {
  const sounds = createBuiltInAlertSounds()
  sounds.playBuiltInAlertSound('chime', 1)
  sounds.stop()
  vi.runAllTimers()
  expect(close).toHaveBeenCalledOnce()
})

test.each([
  [0, 0],
  ['0', 0],
  [0.4, 0.4],
  [5, 1],
  [undefined, 0.8],
  ['', 0.8],
  ['x', 0.8],
])('volume %o is played at %d', (saved, played) => expect(builtInAlertVolume(saved)).toBe(played))
