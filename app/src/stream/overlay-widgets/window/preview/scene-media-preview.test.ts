/*
 * Sends drafts to a single installation of `installSceneMediaPreview` and reads the video elements
 * that it puts into the stage. Players outlive a draft, so an empty one after each test clears
 * them.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { installSceneMediaPreview } from './scene-media-preview.ts'

const ORIGIN = 'http://127.0.0.1:17841'
const box = { xPercent: 50, yPercent: 50, widthPercent: 40, heightPercent: 40, opacity: 1 }
const clip = (number: number, fields: object = {}) => ({
  ...{ id: `media-${number}`, kind: 'video', visible: true, library: 'studio', plane: 'over-capture' },
  ...{ assetId: `0123456789abcde${number}`, ...box, ...fields },
})

beforeAll(() => {
  document.body.innerHTML = '<main id="stage"><div id="gameplay"></div><div id="foreground"></div></main>'
  // Removing a player calls `load`, which does nothing here.
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockImplementation(() => {})
  installSceneMediaPreview(ORIGIN)
})
afterEach(() => draft([]))
afterAll(() => {
  dispatchEvent(new Event('pagehide'))
  vi.restoreAllMocks()
})

function draft(mediaLayers: unknown, source: unknown = window.parent): void {
  const data = { type: 'qiv-project-placements', mediaLayers }
  dispatchEvent(Object.assign(new MessageEvent('message', { data }), { source }))
}
const videos = () => [...document.querySelectorAll('video')]
const ids = () => videos().map(({ dataset }) => dataset.sceneFile)

test('a clip that is moved keeps its player, and one that is gone lets go of its file', () => {
  // The clip under the capture is placed before `gameplay`, so it comes first in the document
  // although it is second in the list.
  draft([clip(1), clip(2, { library: 'alert', plane: 'under-capture' })])
  const [under, over] = videos()
  expect(videos().map(({ src }) => src)).toEqual([
    `${ORIGIN}/asset/0123456789abcde2`,
    `${ORIGIN}/studio-asset/0123456789abcde1`,
  ])
  // Positions are centres: 30 − 40 / 2 gives a left edge of 10%.
  draft([clip(1, { xPercent: 30 })])
  expect(videos()).toEqual([over])
  expect([over!.style.left, under!.getAttribute('src')]).toEqual(['10%', null])
})

test('shows four of the first eight, the first of the list on top', () => {
  // The three empty entries use up places six to eight, so the ninth is never looked at. Counted
  // from the back, clips 5 to 2 fill the four players and clip 1 is left out.
  draft([...[1, 2, 3, 4, 5].map((number) => clip(number)), ...Array(3).fill({}), clip(9)])
  expect(ids()).toEqual(['media-5', 'media-4', 'media-3', 'media-2'])
})

test('shows nothing of what is no visible video, or said by anybody else', () => {
  // Each entry spoils one field of a clip that would otherwise show.
  const unfit = [{ kind: 'audio' }, { visible: false }, { id: 'media-"' }, { assetId: '../secret' }, { xPercent: '1' }]
  draft(unfit.map((fields, number) => clip(number, fields)))
  draft([clip(1)], {})
  expect(videos()).toEqual([])
})
