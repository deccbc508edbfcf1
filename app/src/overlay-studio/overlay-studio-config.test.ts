import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'

const picture = {
  id: '6f0c1c8e-0000-4000-8000-000000000001',
  fileName: '6f0c1c8e-0000-4000-8000-000000000001.png',
  mimeType: 'image/png',
}

test('nothing gives the default design with its four projects', () => {
  const config = normalizeOverlayStudioConfig(undefined)
  expect(config).toMatchObject({ accentColor: '#a855f7', autoAccentColor: true, theme: 'qiv-purple', assets: [] })
  expect(config.scenes.map(({ id, name }) => [id, name])).toEqual([
    ['live', 'Live'],
    ['starting', 'Starting Soon'],
    ['brb', 'Be Right Back'],
    ['ending', 'Ending'],
  ])
})

test('damaged and hostile values are replaced, everything else stays', () => {
  const config = normalizeOverlayStudioConfig({
    accentColor: 'red;display:none',
    theme: 'glass',
    futureField: { kept: true },
    creatorImageAssetId: picture.id,
    wheelCenterImageAssetId: 'missing',
    scenes: [{ id: 'custom-1', theme: 'nope', chatEnabled: true }, 7],
    assets: [
      {
        ...picture,
        xPercent: 120,
        yPercent: -5,
        widthPercent: 0,
        opacity: 3,
        zIndex: 500,
        visible: false,
        name: ' \u0000 ',
      },
      { ...picture, fileName: '../../unsafe.svg', mimeType: 'image/svg+xml' },
    ],
  })
  expect(config).toMatchObject({
    accentColor: '#a855f7',
    theme: 'glass',
    futureField: { kept: true },
    creatorImageAssetId: picture.id,
    wheelCenterImageAssetId: '',
  })
  expect(config.scenes).toHaveLength(5)
  expect(config.scenes[0]).toMatchObject({ name: 'Custom Scene', theme: 'glass', chatEnabled: true })
  expect(config.assets).toHaveLength(1)
  expect(config.assets[0]).toMatchObject({
    name: 'Overlay image',
    xPercent: 100,
    yPercent: 0,
    widthPercent: 2,
    opacity: 1,
    zIndex: 100,
    visible: false,
  })
  expect(normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(config)))).toEqual(config)
})
