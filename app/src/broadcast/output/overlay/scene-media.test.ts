/*
 * Drives SceneMedia through changes of scene and reads back which elements play, where they stand
 * and which channel is heard. play() builds two scenes in two formats and picks the two video
 * elements of the first scene, one for each format. Playback is faked on the prototype, so
 * `paused` follows the calls of play and pause while `ended` changes only when a test calls end().
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { songLayer } from '../../../stream/overlay-projects/fake-layers.ts'
import type { ResolvedMediaLayer } from '../../../stream/overlay-projects/media-layer.ts'
import type { BroadcastCompositionInput } from '../../devices/composition-input.ts'
import { SceneMedia } from './scene-media.ts'

const film = {
  ...songLayer,
  id: 'media-film',
  assetId: 'film',
  kind: 'video',
  url: '/asset/film',
  loop: false,
} as const

/** Elements that play without a file; `ended` is set by a test. */
beforeEach(() => {
  // The property set on the element hides the getter of the prototype, so SceneMedia and the tests
  // read the same faked state. It has to be configurable, or the next play or pause couldn't
  // define it again.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function play(this: HTMLMediaElement) {
    Object.defineProperty(this, 'paused', { configurable: true, value: false })
  })
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(function pause(this: HTMLMediaElement) {
    Object.defineProperty(this, 'paused', { configurable: true, value: true })
  })
})
afterEach(() => void vi.restoreAllMocks())

/** Two scenes in both formats; only the first one has media. */
function play(...media: ResolvedMediaLayer[]) {
  // Both formats get the same layers, so they are grouped by library and asset into one player
  // with two views.
  const canvases = (layers: ResolvedMediaLayer[]) =>
    (['landscape', 'portrait'] as const).map((format) => ({ format, media: layers }))
  const scenes = [
    { id: 'live', canvases: canvases(media) },
    { id: 'pause', canvases: canvases([]) },
  ]
  // Holds the latest routing decision for each channel, not a history.
  const heard = new Map<string, boolean>()
  const files = new SceneMedia(
    { scenes } as unknown as BroadcastCompositionInput,
    (_media, audible, channel) => void heard.set(channel, audible),
  )
  const [landscape] = files.videos('live', 'landscape', 'under-capture')
  const [portrait] = files.videos('live', 'portrait', 'under-capture')
  const end = () => Object.defineProperty(landscape, 'ended', { configurable: true, value: true })
  const playing = () => [landscape, portrait].map((view) => view && !view.paused)
  return { files, heard, landscape: landscape!, portrait: portrait!, end, playing }
}

test('a film plays only on air, once for both formats, and follows the scene of each', async () => {
  const { files, heard, playing } = play(film)
  await expect(files.control('media-film', 'play')).rejects.toThrow('Scene media is not active.')
  // Before activate(), a scene is only remembered. activate() then finds no canvas changed, yet
  // starts both views because neither was on before.
  await files.take('live')
  expect(playing()).not.toContain(true)
  await files.activate('live')
  expect([playing(), heard.get('media:alert:film')]).toEqual([[true, true], true])
  // Landscape is the first canvas and decides what is heard, so the sound stays when portrait
  // leaves.
  await files.take('pause', 'portrait')
  expect([playing(), heard.get('media:alert:film')]).toEqual([[true, false], true])
  await files.take('pause')
  expect([playing(), heard.get('media:alert:film')]).toEqual([[false, false], false])
  await expect(files.take('another')).rejects.toThrow('Choose a prepared scene.')
})

test('what was paused or has ended stays so while its scene stays on air', async () => {
  const { files, landscape, end, playing } = play(film)
  await files.activate('live')
  // This pauses the elements but leaves their views on. take() starts only what was off before, so
  // the pause outlasts both following calls.
  await files.control('media-film', 'pause')
  await files.take('live')
  await files.take('pause', 'portrait')
  expect(playing()[0]).toBe(false)
  await files.control('media-film', 'play')
  // Leaving the scene turns the view off, and coming back would start it, but an ended file is
  // passed over and keeps its position of 9.
  end()
  landscape.currentTime = 9
  await files.take('pause')
  await files.take('live')
  expect([landscape.currentTime, playing()[0]]).toEqual([9, false])
})

test('a film begins anew with its scene where the creator wants that', async () => {
  const { files, landscape, portrait, playing } = play({ ...film, restartOnScene: true })
  await files.activate('live')
  landscape.currentTime = portrait.currentTime = 5
  await files.take('live')
  await files.take('pause', 'portrait')
  expect(landscape.currentTime).toBe(5)
  // Only portrait changes its scene here, so it goes from 5 back to 0, while landscape was on air
  // all along and stays at 5.
  await files.take('live')
  expect([landscape.currentTime, portrait.currentTime, playing()]).toEqual([5, 0, [true, true]])
})

test('two quick changes of scene are no failure, and a film that can not play is one', async () => {
  const { files } = play(film)
  const start = vi.spyOn(HTMLMediaElement.prototype, 'play')
  // The first view to start meets this error, which is swallowed as an interrupted start. Any
  // other error, like the one below, makes take() reject.
  start.mockRejectedValueOnce(new DOMException('interrupted by a call to pause()', 'AbortError'))
  await files.activate('live')
  await files.take('pause')
  start.mockRejectedValueOnce(new DOMException('no decoder', 'NotSupportedError'))
  await expect(files.take('live')).rejects.toThrow('no decoder')
})
