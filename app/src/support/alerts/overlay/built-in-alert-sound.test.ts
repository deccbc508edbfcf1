/*
 * Checks which built-in sounds play, that their files are released and how saved volumes are read,
 * without any real audio. The fake context counts oscillators in `notes`, and each fake element
 * adds itself to `players`. Both are shared by the tests and emptied before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { builtInAlertVolume, createBuiltInAlertSounds } from './built-in-alert-sound.ts'

let notes = 0
const players: FakePlayer[] = []

/** Takes every call that a graph of sounds is made with. */
const part: unknown = new Proxy(() => part, { get: (_, name) => (name === 'then' ? undefined : part), set: () => true })

class FakeContext {
  currentTime = 0
  createPeriodicWave = () => part
  createGain = () => part
  createOscillator = () => {
    notes += 1
    return part
  }
  startRendering = async () => ({ getChannelData: () => new Float32Array(4) })
}

class FakePlayer {
  src = ''
  onended = () => {}
  play = vi.fn(async () => {})
  pause = vi.fn()
  constructor() {
    players.push(this)
  }
}

beforeEach(() => {
  notes = 0
  players.length = 0
  vi.stubGlobal('OfflineAudioContext', FakeContext)
  vi.stubGlobal('Audio', FakePlayer)
})
afterEach(() => vi.unstubAllGlobals())

test('a sound plays its notes as a file, and lets go of it', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL')
  expect(createBuiltInAlertSounds().playBuiltInAlertSound('celebrate', 0.8)).toBe(true)
  // The notes are scheduled before the first wait in rendering, so they can be counted at once.
  // Playing comes later and has to be waited for.
  expect(notes).toBe(5)
  const [player] = players
  await vi.waitFor(() => expect(player!.play).toHaveBeenCalledOnce())
  player!.onended()
  expect(revoke).toHaveBeenCalledExactlyOnceWith(player!.src)
})

test('silence needs no speaker', () => {
  const { playBuiltInAlertSound } = createBuiltInAlertSounds()
  // 'toString' exists on every plain object but is not a pattern of its own, so it must not count
  // as a sound. A missing name falls back to silence, and a known sound at volume 0 needs no
  // player either.
  const asked: [string | undefined, number][] = [
    ['silent', 0.8],
    ['toString', 1],
    [undefined, 1],
    ['chime', 0],
  ]
  expect(asked.map((sound) => playBuiltInAlertSound(...sound))).toEqual([false, false, false, false])
  expect(players).toEqual([])
})

test('a sound can be cut short, also before it has begun', async () => {
  const sounds = createBuiltInAlertSounds()
  sounds.playBuiltInAlertSound('chime', 1)
  sounds.stop()
  const [player] = players
  // Rendering still finishes after the stop and sets the address; only then does it mean something
  // that `play` was not called.
  await vi.waitFor(() => expect(player!.src).not.toBe(''))
  expect(player!.pause).toHaveBeenCalledOnce()
  expect(player!.play).not.toHaveBeenCalled()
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
