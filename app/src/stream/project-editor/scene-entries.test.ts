/*
 * Covers the scene list in two parts. The first tests use hand-made entries to check grouping,
 * moves within a run and refused drops. The later ones build a real project once, with media, a
 * scene kit and widgets, and compare the list made from it with expected rows, with the canvas and
 * with the actions offered. The tests share that project and copy it before changing anything.
 */
import { describe, expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../overlay-projects/project-layout.ts'
import { defaultOverlayWidgetPlacement, overlayWidgetIds } from '../overlay-projects/widget-placement.ts'
import { createSceneKitStarter, withPieceShown } from '../scenes/scene-kit.ts'
import { canvasItems } from './canvas-items.ts'
import { dropRefusal, moveInRun, orderSceneEntries, type SceneListEntry } from './scene-entries.ts'
import { buildSceneListEntries, sceneEntryActions } from './scene-of-project.ts'

/**
 * The key serves as the label too, and the kind is a widget unless `fields` says otherwise.
 */
const entry = (key: SceneListEntry['key'], fields: Partial<SceneListEntry>): SceneListEntry => {
  return { key, label: key, kind: 'widget', ...fields }
}
/**
 * Mixed on purpose: groups are out of order and the two pieces stand apart, so sorting has
 * something to do. The drop test picks entries by their position here.
 */
const entries = [
  entry('kit:a', { kind: 'piece', group: 'foreground', run: 'pieces' }),
  entry('widget:gameplay', { kind: 'guide' }),
  entry('effect:snow', { kind: 'effect' }),
  entry('widget:alert', { group: 'alerts' }),
  entry('kit:b', { kind: 'piece', group: 'foreground', run: 'pieces' }),
  entry('widget:chat', { group: 'foreground' }),
]

// The guide and the effect have no group of their own and get one from their kind. Within a group
// the given order stays, so kit:a, kit:b and widget:chat follow each other.
test('lists what is in front first', () => {
  const keys = orderSceneEntries(entries).map(({ key }) => key)
  expect(keys).toEqual(['widget:alert', 'kit:a', 'kit:b', 'widget:chat', 'effect:snow', 'widget:gameplay'])
})

// The run is kit:a, kit:b. An index of 99 is held to 1 and -1 to 0. The chat has no run and
// kit:gone has no entry, so both the old and the new place come out as -1, which counts as no
// change.
test.each([
  ['kit:a', 1, ['kit:b', 'kit:a']],
  ['kit:a', 99, ['kit:b', 'kit:a']],
  ['kit:b', -1, ['kit:b', 'kit:a']],
  ['kit:a', 0, undefined],
  ['widget:chat', 0, undefined],
  ['kit:gone', 0, undefined],
] as const)('moves %s to %d', (key, index, order) => {
  expect(moveInRun(entries, key, index)).toEqual(order)
})

test('says why something can’t be dropped', () => {
  const behind = entry('asset:1', { kind: 'media', group: 'background', run: 'media-background' })
  const before = entry('asset:2', { kind: 'media', run: 'media-foreground' })
  // The holes skip three entries: `other` is kit:b, in the same run as `piece`, and `chat` is the
  // last entry.
  const [piece, , , , other, chat] = entries as [SceneListEntry, ...SceneListEntry[]]
  expect(dropRefusal(piece, other!)).toBeUndefined()
  expect(dropRefusal(behind, chat!)).toBe(
    'Items stay in their own group: Background draws behind Foreground & Sponsors.',
  )
  // Media without a group falls back to the foreground, where the piece is too. With the group
  // equal and the run different, the second reason applies.
  expect(dropRefusal(before, piece)).toBe('This item keeps its own layer; move it among items of the same kind.')
})

describe('the list of a project', () => {
  const media = (id: string, fields: object) => ({
    id: `${id}`.repeat(16),
    name: id,
    fileName: `${id.repeat(16)}.png`,
    mimeType: 'image/png',
    ...fields,
  })
  const kit = createSceneKitStarter()
  const [lights, presents, penguin] = kit.pieces
  // One piece for each state: shown, hidden in landscape only, and locked. They become the metas
  // "piece", "portrait only" and "locked" below.
  const pieces = [lights!, withPieceShown(presents!, 'landscape', false), { ...penguin!, locked: true as const }]
  // The higher zIndex of b puts it before a, c goes to the background run, and the invisible d is
  // absent from the expected rows.
  const plain = normalizeOverlayStudioConfig({
    assets: [
      media('a', { zIndex: 5 }),
      media('b', { zIndex: 9 }),
      media('c', { plane: 'backdrop' }),
      media('d', { visible: false }),
    ],
  })
  const { activeScene } = plain
  const config = normalizeOverlayStudioConfig({
    ...plain,
    ...withLayoutFields(plain, activeScene, 'landscape', { sceneKit: { ...kit, pieces } }),
  })
  const widgets = overlayWidgetIds.map((id) => defaultOverlayWidgetPlacement(id, 'landscape'))
  const list = buildSceneListEntries({
    config: { ...config, widgets },
    offered: overlayWidgetIds,
    nameOf: (id) => id,
  })

  // Pieces come out in reverse of the kit, because a later piece is drawn in front. The hidden one
  // keeps its row, marked as not shown.
  test('has each kind in its order', () => {
    const others = list.filter(({ kind }) => kind !== 'widget')
    expect(others.map(({ label, run, meta, notShown }) => [label, run, meta, notShown === true])).toEqual([
      ['b', 'media-foreground', 'media', false],
      ['a', 'media-foreground', 'media', false],
      ['c', 'media-background', 'media', false],
      ['Penguin', 'pieces', 'locked', false],
      ['Presents', 'pieces', 'portrait only', true],
      ['String lights', 'pieces', 'piece', false],
      ['Gameplay', undefined, 'guide', false],
      ['Camera', undefined, 'guide', false],
    ])
    expect(list.find(({ key }) => key === 'widget:alert')?.group).toBe('alerts')
    expect(list.find(({ key }) => key === 'widget:chat')?.group).toBe('foreground')
    // Also before there is a sponsor: how else would a creator find their place?
    expect(list.find(({ key }) => key === 'widget:sponsor')?.meta).toBe('sponsors')
  })

  // The broadcast keeps its topmost layer first, but a layer over the capture beats that order:
  // Title is last in the data and first in the list. Film stays before Sky, as given.
  test('has the videos of a broadcast as it draws them, and not its songs', () => {
    const mediaLayers = [
      { id: 'media-1', name: 'Song', kind: 'audio' },
      { id: 'media-2', name: 'Film', kind: 'video', plane: 'under-capture' },
      { id: 'media-3', name: 'Sky', kind: 'video', plane: 'under-capture' },
      { id: 'media-4', name: 'Title', kind: 'video', plane: 'over-capture' },
    ]
    const worn = { ...config, widgets, ...withLayoutFields(config, activeScene, 'landscape', { mediaLayers }) }
    const listed = buildSceneListEntries({ config: worn, offered: [], nameOf: String })
    const names = listed.filter(({ key }) => key.startsWith('layer:')).map(({ label }) => label)
    expect(names).toEqual(['Title', 'Film', 'Sky'])
  })

  test('tells a place that is only kept free from a frame that viewers see', () => {
    const design = { collection: 'aurora' }
    // Only the camera leaves its default place, and only its row changes to a frame on stream;
    // both rows keep the kind "guide".
    const moved = widgets.map((widget) => (widget.id === 'camera' ? { ...widget, xPercent: 80 } : widget))
    const worn = { config: { ...config, design, widgets: moved }, offered: overlayWidgetIds, nameOf: String }
    const guides = buildSceneListEntries(worn).filter(({ kind }) => kind === 'guide')
    expect(guides.map(({ label, meta }) => [label, meta])).toEqual([
      ['Gameplay', 'guide'],
      ['Camera', 'frame on stream'],
    ])
  })

  test('stands in the order in which the canvas draws', () => {
    // The canvas gives a higher `order` to what lies in front, so sorting it downwards makes it
    // comparable with the list.
    const drawn = canvasItems({ ...config, widgets }, overlayWidgetIds)
      .toSorted((one, other) => other.order - one.order)
      .map(({ key }) => key)
    // Pieces hidden in this format have no item on the canvas, so their rows are left out before
    // comparing.
    const listed = orderSceneEntries(list.filter(({ kind }) => kind === 'media' || kind === 'piece'))
      .filter(({ notShown }) => !notShown)
      .map(({ key }) => key)
    // Only the relative order counts here; other canvas items in between are filtered away.
    expect(drawn.filter((key) => listed.includes(key))).toEqual(listed)
    expect(drawn.indexOf('widget:chat')).toBeLessThan(drawn.indexOf(listed[0]!))
  })

  test('offers what can be done with each', () => {
    // Disabled actions are put in parentheses, so one list of strings shows both what is offered
    // and what is blocked.
    const labels = (key: string) => {
      const found = list.find((each) => each.key === key)!
      return sceneEntryActions(found, 'landscape').map(({ label, disabled }) => (disabled ? `(${label})` : label))
    }
    expect(labels('kit:presents-1')).toEqual(['Show in Landscape', 'Lock', 'Remove'])
    // A locked piece must be unlocked before it can be hidden or removed.
    expect(labels('kit:penguin-1')).toEqual(['(Hide in Landscape)', 'Unlock', '(Remove)'])
    expect(labels('widget:chat')).toEqual(['Lock', 'Remove from Landscape'])
    expect(labels('widget:camera')).toEqual([])
  })
})
