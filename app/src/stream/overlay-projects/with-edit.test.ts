/*
 * Merges edits into a saved config that has moved on since, and checks which side holds for
 * fields, widgets and whole projects. The cases differ in what `withEdit` gets as the common
 * state, because only a comparison with that tells an edit from something merely out of date.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { withLayoutFields } from './project-layout.ts'
import { withEdit } from './with-edit.ts'

const base = normalizeOverlayStudioConfig({ scenes: [{ id: 'custom-1' }, { id: 'custom-2' }, { id: 'custom-3' }] })
const labelled = (config: OverlayStudioConfig, project: string, creatorLabel: string) => ({
  ...config,
  ...withLayoutFields(config, project, 'landscape', { creatorLabel }),
})
const without = ({ scenes }: OverlayStudioConfig, id: string) => scenes.filter((scene) => scene.id !== id)
const labels = ({ scenes }: OverlayStudioConfig) =>
  Object.fromEntries(scenes.map(({ id, formatLayouts }) => [id, formatLayouts.landscape.creatorLabel]))

test('two edits of the same state both hold, whichever comes first', () => {
  const move = (config: OverlayStudioConfig, id: string) =>
    withLayoutFields(config, 'live', 'landscape', {
      widgets: config.scenes
        .find((scene) => scene.id === 'live')!
        .formatLayouts.landscape.widgets.map((widget) => (widget.id === id ? { ...widget, xPercent: 7 } : widget)),
    })
  const one = { ...move(base, 'alert'), theme: 'neon' } as const
  // The second move starts from the labelled config, because its `scenes` replace those spread
  // before it and would otherwise lose the label.
  const other = { ...labelled(base, 'live', 'Robin'), ...move(labelled(base, 'live', 'Robin'), 'wheel') }
  const edits = [one, { scenes: other.scenes }]
  for (const [first, second] of [edits, edits.toReversed()]) {
    // Both edits are compared with `base`, so the second one's old place for a widget counts as
    // unchanged and doesn't take back the first one's move.
    const config = withEdit(withEdit(base, first!, base), second!, base)
    const live = config.scenes.find(({ id }) => id === 'live')!
    expect([config.theme, live.creatorLabel]).toEqual(['neon', 'Robin'])
    expect(live.widgets.filter(({ xPercent }) => xPercent === 7).map(({ id }) => id)).toEqual(['alert', 'wheel'])
    // The open format's fields stand in the project too, and both copies must agree after a merge.
    expect(live.formatLayouts.landscape.widgets).toEqual(live.widgets)
  }
})

test('a project that was deleted on one side stays away unless the other has edited it', () => {
  const saved = { ...base, scenes: without(labelled(base, 'live', 'saved'), 'custom-1') }
  const edited = labelled({ ...base, scenes: without(base, 'custom-3') }, 'custom-2', 'edited')
  // The edit still lists custom-1 just as it was in `base`, so its removal from the saved side
  // holds.
  expect(labels(withEdit(saved, { scenes: edited.scenes }, base))).not.toHaveProperty('custom-1')
  expect(labels(withEdit(saved, { scenes: edited.scenes }, base))).not.toHaveProperty('custom-3')
  expect(labels(withEdit(saved, { scenes: edited.scenes }, base))).toMatchObject({
    'custom-2': 'edited',
    live: 'saved',
  })
  // Now custom-1 differs from `base`, which outweighs its removal: the edited project comes back
  // whole.
  const back = labelled(base, 'custom-1', 'edited')
  expect(labels(withEdit(saved, { scenes: back.scenes }, base))).toMatchObject({ 'custom-1': 'edited' })
})

test('without a common state the edit holds, and a project that was added meanwhile stays', () => {
  const saved = labelled(base, 'live', 'saved')
  // With no base given, the saved state serves as one, so the empty label counts as an edit and
  // replaces "saved".
  expect(labels(withEdit(saved, { scenes: base.scenes })).live).toBe('')
  const earlier = { ...base, scenes: without(base, 'custom-1') }
  // The edit equals its base and so changes nothing; custom-1 is in neither, which marks it as
  // added since.
  expect(labels(withEdit(saved, { scenes: earlier.scenes }, earlier))).toMatchObject({ 'custom-1': '', live: 'saved' })
})
