/*
 * Checks what choosing a clip writes into a project: the settings with which it thanks donors, and
 * the layer that puts it on the canvas. Both functions return parts of a config, which the tests
 * spread over the old one and normalize again, so the expected values are those that survive
 * normalizing.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from '../../stream/overlay-projects/project-layout.ts'
import { charityFields, charitySettings } from '../charity/charity-settings.ts'
import { withClipShown, withDonationClip } from './clip-choice.ts'
import { extraLifeClip } from './extra-life-media.ts'

const ID = '0123456789abcdef0123'
/**
 * Defaults plus one video. No layer refers to it yet, and its id is the one that both functions
 * are given.
 */
const empty = normalizeOverlayStudioConfig({
  ...normalizeOverlayStudioConfig({}),
  assets: [{ id: ID, fileName: `${ID}.mp4`, mimeType: 'video/mp4', visible: false }],
})

// Both rows start with the sound on. Only `wings` may keep it, while `donation-5` has to switch it
// off; the seconds differ with the clip.
test.each([
  ['donation-5', { alertImage: ID, alertSeconds: 6, alertVideoSound: false, celebrates: true }],
  ['wings', { alertImage: ID, alertSeconds: 3, alertVideoSound: true, celebrates: true }],
])('%s thanks donors for as long as it plays, with a sound only if it has one', (id, wanted) => {
  const settings = { ...charitySettings(empty), celebrates: true, alertVideoSound: true }
  const before = { ...empty, ...withLayoutFields(empty, 'live', 'landscape', charityFields(settings)) }
  const config = normalizeOverlayStudioConfig({ ...before, ...withDonationClip(before, ID, extraLifeClip(id)!) })
  expect(charitySettings(projectLayout(config, 'live', 'landscape'))).toMatchObject(wanted)
})

test('a clip joins the open format once, and comes back where the creator has put it', () => {
  const layers = (config: typeof empty) =>
    projectLayout(config, 'live', 'landscape').layers.map(({ visible, widthPercent }) => ({ visible, widthPercent }))
  const shown = normalizeOverlayStudioConfig({ ...empty, ...withClipShown(empty, ID) })
  expect(layers(shown)).toEqual([{ visible: true, widthPercent: 64 }])
  // Only the open landscape format gains the layer; portrait stays without one.
  expect(projectLayout(shown, 'live', 'portrait').layers).toEqual([])
  // Plays the creator, who hides the layer and narrows it from 64 to 30 percent.
  const moved = projectLayout(shown, 'live', 'landscape').layers.map((layer) => ({
    ...layer,
    visible: false,
    widthPercent: 30,
  }))
  const hidden = normalizeOverlayStudioConfig({
    ...shown,
    ...withLayoutFields(shown, 'live', 'landscape', { layers: moved }),
  })
  // A single layer at 30 proves that the existing one was made visible again, not reset to 64 or
  // joined by a second.
  expect(layers(normalizeOverlayStudioConfig({ ...hidden, ...withClipShown(hidden, ID) }))).toEqual([
    { visible: true, widthPercent: 30 },
  ])
})
