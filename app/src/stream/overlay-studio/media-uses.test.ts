import { expect, test } from 'vitest'
import { withMediaShown } from '../overlay-projects/layout-items.ts'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { mediaNote, mediaRoles } from './media-uses.ts'

const [logo, art] = [1, 2].map((count) => `6f0c1c8e-0000-4000-8000-00000000000${count}`) as [string, string]
const assets = [logo, art].map((id) => ({ id, fileName: `${id}.png`, mimeType: 'image/png', visible: false }))

test('a list of media says what each is for, so that nobody tidies up what viewers see', () => {
  const wheel = { creatorImageAssetId: logo, wheelCenterImageAssetId: logo }
  const config = normalizeOverlayStudioConfig({ assets, ...wheel })
  expect(mediaNote(config, logo)).toBe('Your profile picture · The center of your giveaway wheel')
  expect(mediaRoles(config, logo)).toHaveLength(2)
  expect(mediaNote(config, art)).toBe('Not used')
  const shown = { ...config, ...withMediaShown(config, art, 'portrait', true) }
  expect(mediaNote(shown, art)).toBe('Portrait')
  expect(mediaNote({ ...shown, activeScene: 'brb' }, art)).toBe('Not in this project, but in Live')
})
