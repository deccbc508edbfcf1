/*
 * Checks the sentence that a list of media shows for each picture, in one test that grows a single
 * configuration step by step. The logo has only roles and the art has only places in projects, so
 * the two kinds of use are read apart before the open project is switched.
 */
import { expect, test } from 'vitest'
import { withMediaShown } from '../overlay-projects/layout-items.ts'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../overlay-projects/placed-projects.ts'
import { withFields } from '../overlay-projects/project-layout.ts'
import { mediaNote, mediaRoles } from './media-uses.ts'

const [logo, art] = [1, 2].map((count) => `6f0c1c8e-0000-4000-8000-00000000000${count}`) as [string, string]
const assets = [logo, art].map((id) => ({ id, fileName: `${id}.png`, mimeType: 'image/png', visible: false }))

test('a list of media says what each is for, so that nobody tidies up what viewers see', () => {
  const wheel = { creatorImageAssetId: logo, wheelCenterImageAssetId: logo }
  const config = normalizeOverlayStudioConfig({ assets, ...wheel })
  expect(mediaNote(config, logo)).toBe('Your profile picture · The center of your giveaway wheel')
  expect(mediaRoles(config, logo)).toHaveLength(2)
  expect(mediaNote(config, art)).toBe('Not used')
  // Only the portrait layout of the open project gets the art, so the note names one format.
  const shown = { ...config, ...withMediaShown(config, art, 'portrait', true) }
  expect(mediaNote(shown, art)).toBe('Portrait')
  const sponsors = readProjects({ assets: assets.map((asset) => ({ ...asset, sponsor: true })) })
  const seen = { ...sponsors, ...withMediaShown(sponsors, art, 'portrait', true) }
  expect(mediaNote(seen, art)).toBe('Portrait')
  const scenes = seen.scenes.map((scene) => withFields(scene, 'portrait', { hiddenWidgetIds: ['sponsor'] }))
  expect(mediaNote({ ...seen, scenes }, art)).toBe('Portrait, where the place for sponsors is hidden')
  // The art is still visible in the project named Live; with another project open, the note falls
  // through to the others.
  expect(mediaNote({ ...shown, activeScene: 'brb' }, art)).toBe('Not in this project, but in Live')
})
