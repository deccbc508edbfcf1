/*
 * Pins down which fields of a layout belong to one format and which both formats share. The tests
 * start from a normalized configuration and read layouts back with projectLayout. An edit is the
 * partial answer of withLayoutFields, which has to be spread over the whole configuration because
 * it holds no more than the scenes and, for the open layout, its top-level fields.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from './project-layout.ts'

test('a change of one layout leaves the other one and the other projects alone', () => {
  const start = normalizeOverlayStudioConfig({})
  const changed = { ...start, ...withLayoutFields(start, 'brb', 'portrait', { theme: 'neon', countdownMinutes: 7 }) }
  // The trip through JSON drops keys that are undefined, as saving would, so the checks see what
  // survives a save.
  const saved = normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(changed)))
  expect(projectLayout(saved, 'brb', 'portrait')).toMatchObject({ theme: 'neon', countdownMinutes: 7 })
  // A countdown is the whole project's.
  expect(projectLayout(saved, 'brb', 'landscape')).toMatchObject({ theme: 'qiv-purple', countdownMinutes: 7 })
  expect(projectLayout(saved, 'live', 'portrait')).toEqual(projectLayout(start, 'live', 'portrait'))
})

test('both formats say and count the same from the next change on, whatever an older file says', () => {
  const wide = { goalLabel: 'New chair', goalCurrent: 150, goalTarget: 200, creatorLabel: 'Ada plays' }
  const tall = { goalLabel: 'Community goal', goalCurrent: 40, goalTarget: 100, creatorLabel: '' }
  // The landscape fields stand on the scene itself here, and formatLayouts holds the portrait
  // alone.
  const older = normalizeOverlayStudioConfig({ scenes: [{ id: 'live', ...wide, formatLayouts: { portrait: tall } }] })
  // Only a text that was never typed there is taken over at once.
  expect(projectLayout(older, 'live', 'portrait')).toMatchObject({ ...tall, creatorLabel: 'Ada plays' })
  // The edit names goalCurrent alone, yet the portrait leaves its 40 of 100 for 160 of 200 and
  // takes the label along.
  const counted = { ...older, ...withLayoutFields(older, 'live', 'landscape', { goalCurrent: 160 }) }
  expect(projectLayout(counted, 'live', 'portrait')).toMatchObject({ ...wide, goalCurrent: 160 })
  const closing = { enabled: true, closing: 'Good night' }
  const said = {
    ...counted,
    ...withLayoutFields(counted, 'live', 'portrait', { credits: closing, creatorLabel: 'Hi' }),
  }
  expect(projectLayout(said, 'live', 'landscape')).toMatchObject({
    creatorLabel: 'Hi',
    credits: { closing: 'Good night' },
  })
  // Names roll only where they were switched on.
  expect(projectLayout(said, 'live', 'landscape').credits).not.toHaveProperty('enabled')
})

test('a greeting that an older file has in one format alone stays away from the other', () => {
  const portrait = { creatorLabel: '' }
  const scenes = [{ id: 'starting', creatorLabel: 'Starting soon', formatLayouts: { portrait } }]
  // Unlike the empty label of live above, this one is not filled from the landscape text.
  expect(projectLayout(normalizeOverlayStudioConfig({ scenes }), 'starting', 'portrait')).toMatchObject(portrait)
})

test('a countdown that is stopped stays stopped in both formats', () => {
  const run = { countdownStartedAt: '2030-01-01T00:00:00Z', countdownEndsAt: '2030-01-01T00:05:00Z' }
  const start = normalizeOverlayStudioConfig({ scenes: [{ id: 'live', ...run }] })
  // The start is named as undefined on purpose: left out of the edit, the old one would survive
  // the spread in withFields.
  const stop = { countdownStartedAt: undefined, countdownEndsAt: '' }
  const saved = normalizeOverlayStudioConfig({ ...start, ...withLayoutFields(start, 'live', 'portrait', stop) })
  expect(projectLayout(saved, 'live', 'landscape').countdownEndsAt).toBe('')
})
