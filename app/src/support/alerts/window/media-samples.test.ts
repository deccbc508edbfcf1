/*
 * Checks the sound sample against a fake player whose time moves only when the test says so.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createSoundSample } from './media-samples.ts'

/**
 * The sample creates its own player, so the constructor keeps the newest one in `last` for the
 * test to reach.
 */
class FakeAudio extends EventTarget {
  static last: FakeAudio
  paused = true
  constructor() {
    super()
    FakeAudio.last = this
  }
  async play() {
    this.paused = false
  }
  pause() {
    this.paused = true
  }
}

afterEach(() => {
  vi.unstubAllGlobals()
  document.body.replaceChildren()
})

test('a sound that the creator listens to ends with the page that could stop it', () => {
  vi.stubGlobal('Audio', FakeAudio)
  const { root, show } = createSoundSample('http://127.0.0.1', () => 1)
  document.body.append(root)
  // Without a chosen asset the button stays hidden, and the first tick would already pause the
  // sound.
  show({ id: 'song', kind: 'sound', name: 'song.mp3', fileName: 'song.mp3', mimeType: 'audio/mpeg' })
  root.click()
  const goesOn = () => {
    FakeAudio.last.dispatchEvent(new Event('timeupdate'))
    return !FakeAudio.last.paused
  }
  expect(goesOn()).toBe(true)
  document.body.style.display = 'none'
  expect(goesOn()).toBe(false)
  // The cleanup above empties the body but leaves its style, so it is put back here.
  document.body.style.display = ''
})
