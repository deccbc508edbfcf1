/*
 * Checks the rules for capture and media layers: which lists are refused and with what words, what
 * is kept at the limits, and how layers and devices come through a save. The refused lists are
 * made from ready layers with one thing wrong, so the message shows which rule was broken.
 */
import { expect, test } from 'vitest'
import { normalizeBroadcastLayers } from './capture-layer.ts'
import { normalizeBroadcastCaptureSources } from './capture-sources.ts'
import { cameraLayer as camera, songLayer as song } from './fake-layers.ts'
import { type BroadcastMediaAsset, normalizeBroadcastMedia, resolveBroadcastMedia } from './media-layer.ts'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { withLayoutFields } from './project-layout.ts'

/**
 * Numbers the ids, since `normalizeBroadcastLayers` refuses an id that it has met before. The
 * fields in `more` go over the layer's own.
 */
const many = (layer: { id: string }, count: number, more = {}) =>
  Array.from({ length: count }, (_, place) => ({ ...layer, ...more, id: `${layer.id}${place}` }))

// The name has 59 letters and two spaces: trimmed it would fit into 60, so the length must be
// measured before. At 9.99 the layer is refused, while the test of the limits keeps it at 10.
test.each([
  ['seventeen', many(camera, 17), 'Choose no more than 16 custom capture layers.'],
  ['one twice', [camera, camera], 'Invalid broadcast layer.'],
  ['a device with a line break', [{ ...camera, deviceId: 'a\nb' }], 'Invalid capture device.'],
  ['61 characters before they are trimmed', [{ ...camera, name: `${'x'.repeat(59)}  ` }], 'Choose a layer name'],
  ['no number', [{ ...camera, opacity: '1' }], 'Invalid layer placement.'],
  ['a hair outside', [{ ...camera, xPercent: 9.99 }], 'Keep the layer inside the canvas.'],
  ['no width', [{ ...camera, widthPercent: 0 }], 'Keep the layer inside the canvas.'],
])('capture layers are refused: %s', (_, layers, words) => {
  expect(() => normalizeBroadcastLayers(layers)).toThrow(words)
})

// Five layers are within the eight allowed, so it is the separate limit for videos that refuses
// them.
test.each([
  ['nine', many(song, 9), 'Choose no more than eight scene media layers.'],
  ['five videos', many(song, 5, { kind: 'video' }), 'Choose no more than four scene videos per canvas.'],
  ['a path', [{ ...song, assetId: '../../../secret.mp3' }], 'Choose a saved audio or video file.'],
  ['twice as loud', [{ ...song, volume: 2 }], 'Keep media inside the canvas and volume between 0 and 100%.'],
  ['a switch that is none', [{ ...song, loop: 1 }], 'Check the media playback settings.'],
])('scene media are refused: %s', (_, layers, words) => {
  expect(() => normalizeBroadcastMedia(layers)).toThrow(words)
})

test('layers at their limits are kept, without what does not belong to them', () => {
  const edge = { ...camera, xPercent: 10, name: ' Face ', deviceId: null, command: 'x' }
  // The name is trimmed and `command` is gone, because each layer is built anew from the fields
  // that are known. A device of null stays, as none has been chosen yet.
  expect(normalizeBroadcastLayers([edge])).toEqual([{ ...camera, xPercent: 10, deviceId: null }])
  expect(normalizeBroadcastLayers(many(camera, 16))).toHaveLength(16)
  // Four songs and four videos reach both limits at once; the videos get an id of their own so
  // that none appears twice.
  expect(
    normalizeBroadcastMedia([...many(song, 4), ...many({ ...song, id: 'media-v' }, 4, { kind: 'video' })]),
  ).toHaveLength(8)
})

test('media are played from the library that they were chosen from, whatever address they carry', () => {
  const asset: BroadcastMediaAsset = { id: song.assetId, library: 'alert', name: 'Song', kind: 'audio' }
  const [resolved] = resolveBroadcastMedia([{ ...song, url: 'https://example.org' }], [asset])
  // The address is made from the asset's id, and the one that the layer brought is thrown away.
  expect(resolved).toEqual({ ...song, url: `/asset/${song.assetId}` })
  // The same id isn't enough: the library and the kind have to match as well.
  for (const other of [{ library: 'studio' }, { kind: 'video' }] as const)
    expect(() => resolveBroadcastMedia([song], [{ ...asset, ...other }])).toThrow('Choose it again.')
})

test('each format keeps its own layers and devices through a save, and a choice of tomorrow is not replaced', () => {
  const config = normalizeOverlayStudioConfig(undefined)
  const own = {
    captureLayers: [camera],
    mediaLayers: [song],
    captureSources: { version: 1, cameraId: 'cam', displayId: null },
  }
  const edited = { ...config, ...withLayoutFields(config, 'live', 'portrait', own) }
  // Goes through JSON, as a save would, so nothing can pass merely by being the same object.
  const saved = normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(edited)))
  const { portrait, landscape } = saved.scenes[0]!.formatLayouts
  expect(portrait).toMatchObject(own)
  // The other format doesn't even get an empty list, which `withCapturedPlaces` would take for an
  // arrangement of its own.
  expect(landscape).not.toHaveProperty('captureLayers')
  expect(landscape).not.toHaveProperty('captureSources')
  // Laying the fields in doesn't check the version; the refusal comes when the whole configuration
  // is normalised.
  const tomorrow = withLayoutFields(config, 'live', 'portrait', { captureSources: { version: 99 } })
  expect(() => normalizeOverlayStudioConfig({ ...config, ...tomorrow })).toThrow('Unsupported capture source settings.')
  expect(() => normalizeBroadcastCaptureSources({ version: 1, cameraId: 5 })).toThrow(
    'Invalid capture source selection.',
  )
})
