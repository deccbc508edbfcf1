/*
 * Checks what the brand functions answer: a partial configuration with just the fields that
 * change. The tests start from a normalized configuration with two pictures and look at that
 * answer alone; nothing is merged back or saved. `toEqual` is used where an extra field would be a
 * mistake, `toMatchObject` where more fields may come along.
 */
import { expect, test } from 'vitest'
import { withAutomaticColours, withBrandPicture, withoutCreatorPicture } from './creator-brand.ts'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'

/**
 * Takes a single digit, which completes the twelve digits of the last group.
 */
const id = (number: number) => `6f0c1c8e-0000-4000-8000-00000000000${number}`
const config = (fields: object = {}) =>
  normalizeOverlayStudioConfig({
    activeScene: 'brb',
    assets: [1, 2].map((number) => ({
      id: id(number),
      fileName: `${id(number)}.png`,
      mimeType: 'image/png',
      suggestedAccentColor: '#00b4d8',
    })),
    ...fields,
  })
const [first, second] = config().assets

test('a creator picture brings its colour to the window and to both formats of the open project', () => {
  const scenes = [{ id: 'brb', canvasFormat: 'portrait', design: { collection: 'aurora' } }]
  const change = withBrandPicture(config({ scenes }), first!, 'creator')
  expect(change).toMatchObject({ creatorImageAssetId: id(1), accentColor: '#00b4d8', theme: 'brand-match' })
  // The theme of the other projects has to stay, so the filter may find the open one alone.
  expect(change.scenes?.filter(({ theme }) => theme === 'brand-match').map((scene) => scene.id)).toEqual(['brb'])
  const { landscape, portrait } = change.scenes!.find((scene) => scene.id === 'brb')!.formatLayouts
  expect([landscape, portrait].map(({ theme }) => theme)).toEqual(['brand-match', 'brand-match'])
  // Changing the picture keeps the design, unlike switching automatic colours on, which the last
  // test expects to clear it.
  expect(portrait.design).toMatchObject({ collection: 'aurora' })
})

test('with automatic colours off only the pictures change', () => {
  expect(withBrandPicture(config({ autoAccentColor: false }), first!, 'creator')).toEqual({
    creatorImageAssetId: id(1),
    wheelCenterImageAssetId: id(1),
  })
})

test("a wheel picture of its own outlives the creator picture's changes", () => {
  // The wheel shows picture 2 and the creator picture 1. Because the ids differ, neither replacing
  // nor removing picture 1 may touch the wheel.
  const chosen = config({ creatorImageAssetId: id(1), wheelCenterImageAssetId: id(2) })
  expect(withBrandPicture(chosen, first!, 'creator').wheelCenterImageAssetId).toBe(id(2))
  expect(withBrandPicture(chosen, second!, 'wheel')).toEqual({ wheelCenterImageAssetId: id(2) })
  expect(withoutCreatorPicture(chosen)).toEqual({ creatorImageAssetId: '' })
  const shared = config({ creatorImageAssetId: id(1), wheelCenterImageAssetId: id(1) })
  expect(withoutCreatorPicture(shared)).toEqual({ creatorImageAssetId: '', wheelCenterImageAssetId: '' })
})

test('automatic colours take effect at once when there is a picture', () => {
  const chosen = config({ creatorImageAssetId: id(1), autoAccentColor: false })
  expect(withAutomaticColours(chosen, true)).toMatchObject({ autoAccentColor: true, accentColor: '#00b4d8' })
  // Gives the open project a design first, so that its removal from both formats can be seen.
  const dressed = config({ ...chosen, scenes: [{ id: 'brb', design: { collection: 'aurora' } }] })
  const { landscape, portrait } = withAutomaticColours(dressed, true).scenes!.find(
    ({ id }) => id === 'brb',
  )!.formatLayouts
  for (const layout of [landscape, portrait]) expect([layout.theme, layout.design]).toEqual(['brand-match', undefined])
  expect(withAutomaticColours(chosen, false)).toEqual({ autoAccentColor: false })
  // No asset has the chosen id here, so there is no colour to take and the switch alone changes.
  expect(withAutomaticColours(config(), true)).toEqual({ autoAccentColor: true })
})
