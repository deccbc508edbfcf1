/*
 * Checks when media get their source, play, rest or let go of their file, depending on whether
 * they are shown, whether the page is hidden and whether it is being prepared. The video's methods
 * are replaced by ones that write down each call, so that the tests can compare the order of calls
 * as well.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { syncOverlayMedia } from './sync-overlay-media.ts'

// The root element is shared by the tests, so the mark of a prepared page would otherwise carry
// over.
afterEach(() => document.documentElement.removeAttribute('data-qiv-prepared-graphics'))

/** A video that can be asked what was done with it. */
function createVideo(source = '') {
  const video = document.createElement('video')
  let paused = true
  const done: string[] = []
  vi.spyOn(video, 'paused', 'get').mockImplementation(() => paused)
  vi.spyOn(video, 'play').mockImplementation(async () => {
    done.push('play')
    paused = false
  })
  vi.spyOn(video, 'pause').mockImplementation(() => {
    done.push('pause')
    paused = true
  })
  vi.spyOn(video, 'load').mockImplementation(() => void done.push('load'))
  if (source) video.setAttribute('src', source)
  return { video, done }
}

test('a video that is shown is never started anew, and lets go of its file once it is hidden', () => {
  const { video, done } = createVideo()
  // The second `true` finds the video playing and the second `false` finds no source, so neither
  // adds a call. The last `true` sets the source again and plays.
  for (const visible of [true, true, false, false, true]) syncOverlayMedia(video, '/studio-asset/movie', visible)
  expect(done).toEqual(['play', 'pause', 'load', 'play'])
  expect(video.getAttribute('src')).toBe('/studio-asset/movie')
})

test('a video rests while its page is hidden, and goes on where it was', () => {
  const hidden = vi.spyOn(document, 'hidden', 'get')
  const { video, done } = createVideo()
  // A hidden page only pauses: there is no `load` in the list, since the source stays and with it
  // the position.
  for (const now of [false, true, false]) {
    hidden.mockReturnValue(now)
    syncOverlayMedia(video, '/studio-asset/movie', true)
  }
  hidden.mockRestore()
  expect(done).toEqual(['play', 'pause', 'play'])
})

test('a page that is being prepared keeps what is hidden ready', () => {
  document.documentElement.setAttribute('data-qiv-prepared-graphics', '1')
  const { video, done } = createVideo()
  syncOverlayMedia(video, '/studio-asset/movie', false)
  expect([video.getAttribute('src'), video.preload, ...done]).toEqual(['/studio-asset/movie', 'auto', 'pause'])
  const picture = document.createElement('img')
  // An address that ends in a slash names no file, so even a prepared page doesn't load it.
  syncOverlayMedia(picture, '/studio-asset/', false)
  expect(picture.getAttribute('src')).toBeNull()
})
