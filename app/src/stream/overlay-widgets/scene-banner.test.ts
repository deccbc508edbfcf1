/*
 * Runs one table of layouts, feature preferences and private-sample flags through
 * `sceneBannerVisible`.
 */
import { expect, test } from 'vitest'
import { sceneBannerVisible } from './scene-banner.ts'

const banner = { creatorBannerEnabled: true, creatorLabel: 'Starting soon', creatorImageAssetId: 'picture' }
const on = { enabled: true }
const off = { enabled: false }

// The last two rows leave out `creatorBannerEnabled`, which counts as on, since only an explicit
// false hides the banner. The three blanks trim to nothing, and no picture stands in for them.
test.each([
  ['its feature is on', banner, on, false, true],
  ['its feature is off', banner, off, false, false],
  ['nobody knows of its feature', banner, undefined, false, false],
  ['a private sample is drawn while its feature is off', banner, off, true, true],
  ['the project has it off, in a private sample', { ...banner, creatorBannerEnabled: false }, on, true, false],
  ['it has blanks to say', { creatorLabel: '   ' }, on, false, false],
  ['it has a picture alone', { creatorImageAssetId: 'picture' }, on, false, true],
])('the banner is seen or not when %s', (_, layout, preference, privateSample, seen) => {
  expect(sceneBannerVisible(layout, preference, privateSample)).toBe(seen)
})
