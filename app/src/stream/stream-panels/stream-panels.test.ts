/*
 * Covers the stream panels from saved settings to presets: how settings are normalized, which
 * member of the community panel is selected, in whose box a widget stands, what a panel is called,
 * and where a preset puts things. Most tests start from `layout`, a normalized project with the
 * 'clean' style, and change one thing about it. The preset tests also use the live project and a
 * starter, to see that panels don't cover what is already placed.
 */
import { expect, test } from 'vitest'
import type { ModuleId } from '../../base/core/service-contract.ts'
import { withWidgetShown } from '../overlay-projects/layout-items.ts'
import { normalizeProjectLayout, type ProjectLayout } from '../overlay-projects/layout-record.ts'
import { overlayStarters } from '../overlay-projects/overlay-starters.ts'
import { readProjects } from '../overlay-projects/placed-projects.ts'
import { projectOf, withEachLayout } from '../overlay-projects/project-layout.ts'
import { restartedFrom } from '../overlay-projects/project-list.ts'
import { sharersOfPlace } from '../overlay-projects/widget-places.ts'
import {
  applyStreamPanelPreset,
  normalizeStreamPanels,
  panelStyles,
  panelWidgetLabel,
  streamPanelHost,
  streamPanelPolicy,
} from './stream-panels.ts'

/**
 * With all of these on, what a test sees depends on its layout alone; one test passes an empty
 * list to show the opposite.
 */
const modules = (['chat', 'supporters', 'rewards', 'goal', 'subathon', 'charity'] satisfies ModuleId[]).map((id) => ({
  id,
  enabled: true,
}))

function layout(change: Partial<ProjectLayout> = {}): ProjectLayout {
  const placed = ['chat', 'events', 'monthly', 'goal', 'subathon', 'charity'].map((id) => ({ id }))
  const switches = { chatEnabled: true, eventFeedEnabled: true, goalEnabled: true, charityEnabled: true }
  // `change` comes last, so even `streamPanels: undefined` replaces the default style and gives a
  // project without panels.
  return normalizeProjectLayout({ ...switches, widgets: placed, streamPanels: { style: 'clean' }, ...change })
}

// Seconds are held between 8 and 60, and a number in text is accepted. A 0 doesn't become 8 but
// the usual 15, as if nothing were saved. An unknown `community` becomes 'rotate', whereas an
// unknown style loses the whole setting.
test.each([
  [{ style: 'clean' }, { style: 'clean', community: 'rotate', seconds: 15 }],
  [
    { style: 'balanced', community: 'polls', seconds: 7.4 },
    { style: 'balanced', community: 'rotate', seconds: 8 },
  ],
  [
    { style: 'detailed', community: 'off', seconds: 61 },
    { style: 'detailed', community: 'off', seconds: 60 },
  ],
  [
    { style: 'clean', seconds: '20' },
    { style: 'clean', community: 'rotate', seconds: 20 },
  ],
  [
    { style: 'clean', seconds: 0 },
    { style: 'clean', community: 'rotate', seconds: 15 },
  ],
  [{ style: 'wide' }, undefined],
  ['clean', undefined],
])('takes %j as %j', (saved, expected) => {
  expect(normalizeStreamPanels(saved)).toEqual(expected)
})

test('the clock alone says whose turn it is', () => {
  const turnAt = (now: number) => streamPanelPolicy(layout(), modules, false, now).selected
  // Three members × 15 seconds make a round of 45 seconds, and a turn begins exactly on its
  // boundary. The -5 stands for a clock before zero: rounding down and taking a plain remainder
  // would give -1, which is no member.
  expect([-5, 0, 14_999, 15_000, 30_000, 45_000].map(turnAt)).toEqual([
    'chat',
    'chat',
    'chat',
    'events',
    'monthly',
    'chat',
  ])
})

// An empty string means that no member is selected. A fixed choice that is hidden isn't replaced
// by another member, and hiding chat selects nothing although the events and standings remain. In
// a preview, the item asked for is shown even with the community panel off.
test.each<[string, Partial<Parameters<typeof streamPanelPolicy>[0]>, boolean?]>([
  ['', { streamPanels: { style: 'clean', community: 'events' }, hiddenWidgetIds: ['events'] }],
  ['', { hiddenWidgetIds: ['chat'] }],
  ['', { streamPanels: { style: 'clean', community: 'off' } }],
  ['monthly', { streamPanels: { style: 'clean', community: 'off' }, panelPreviewItem: 'monthly' }, true],
  ['', { streamPanels: undefined }],
])('shows "%s" with %j', (selected, change, preview) => {
  expect(streamPanelPolicy(layout(change), modules, preview, 0).selected).toBe(selected)
})

// A widget that isn't grouped is its own host. That happens when it is hidden itself, when its
// host is hidden or switched off, or when the features are off.
test('a widget whose group is on stands in the box of its host', () => {
  const hostOf = (id: Parameters<typeof streamPanelHost>[0], change?: Partial<ProjectLayout>) =>
    streamPanelHost(id, layout(change), modules)
  expect([hostOf('donor-scroller'), hostOf('subathon'), hostOf('events'), hostOf('goal')]).toEqual([
    'charity',
    'goal',
    'chat',
    'goal',
  ])
  expect(hostOf('events', { hiddenWidgetIds: ['events'] })).toBe('events')
  expect(hostOf('subathon', { goalEnabled: false })).toBe('subathon')
  expect(hostOf('subathon', { hiddenWidgetIds: ['goal'] })).toBe('subathon')
  expect(streamPanelHost('donor-scroller', layout(), [])).toBe('donor-scroller')
})

// Only the host carries the panel's name. The events, a guest in chat's box, get undefined, and so
// does chat once the project has no panels.
test('a panel has a name of its own, and a widget that stands for itself keeps its', () => {
  const nameOf = (id: Parameters<typeof panelWidgetLabel>[0], change?: Partial<ProjectLayout>) =>
    panelWidgetLabel(id, streamPanelPolicy(layout(change), modules))
  expect((['charity', 'goal', 'chat', 'events'] as const).map((id) => nameOf(id))).toEqual([
    'Charity & donor recognition',
    'Event panel · timer & goal',
    'Community panel',
    undefined,
  ])
  expect(nameOf('chat', { streamPanels: undefined })).toBeUndefined()
})

// The second half moves the creator's words to 20 percent first, and expects the preset to leave
// them there.
test.each(panelStyles)('the panels of the %s preset leave the creator’s words in sight', (style) => {
  const live = projectOf(readProjects({}), 'live').formatLayouts.landscape
  const wordsIn = ({ widgets }: ProjectLayout) => widgets.find(({ id }) => id === 'creator')!
  const after = applyStreamPanelPreset(live, style)
  expect(sharersOfPlace(after, 'creator', wordsIn(after))).toEqual([])
  const widgets = live.widgets.map((box) => (box.id === 'creator' ? { ...box, yPercent: 20 } : box))
  expect(wordsIn(applyStreamPanelPreset({ ...live, widgets }, style)).yPercent).toBe(20)
})

test.each(panelStyles)('the panels of the %s preset hide nothing that a starter or the app has placed', (style) => {
  const id = '6f0c1c8e-0000-4000-8000-000000000001'
  const hats = { id, name: 'hats', fileName: `${id}.png`, mimeType: 'image/png' }
  // Makes the layouts as crowded as it can: every layer is a visible sponsor and a charity goal is
  // set, so that a preset has the most to collide with.
  const live = withEachLayout(projectOf(readProjects({ assets: [hats] }), 'live'), ({ layers }) => ({
    charityGoal: { kind: 'manual', reference: '', currency: 'USD', donationUrl: 'https://give.example.org' },
    layers: layers.map((layer) => ({ ...layer, sponsor: true, visible: true })),
  }))
  const focus = restartedFrom(overlayStarters.find((starter) => starter.id === 'camera-focus')!, live)
  let evening = live.formatLayouts.portrait
  // Each round builds on the layout of the one before, so all three widgets are shown together in
  // the end.
  for (const widget of ['charity', 'goal', 'countdown'] as const)
    evening = { ...evening, ...withWidgetShown(evening, widget, true) }
  // Lists what shares the widget's place once the preset is applied; an empty list means that
  // nothing covers it.
  const hiddenBy = (before: ProjectLayout, widget: 'creator' | 'countdown') => {
    const after = applyStreamPanelPreset(before, style)
    return sharersOfPlace(after, widget, after.widgets.find((box) => box.id === widget)!)
  }
  expect(hiddenBy(focus.formatLayouts.landscape, 'creator')).toEqual([])
  expect(hiddenBy(evening, 'countdown')).toEqual([])
})

// The goal stays because it is locked, and the events and standings aren't moved either. Chat is
// moved although it is switched off, so its place is ready when it comes on.
test('a preset moves what may be moved, and switches nothing on', () => {
  const before = layout({ chatEnabled: false })
  before.widgets.find(({ id }) => id === 'goal')!.locked = true
  const after = applyStreamPanelPreset(before, 'balanced')
  const of = ({ widgets }: ProjectLayout, wanted: string) => widgets.find(({ id }) => id === wanted)
  expect(of(after, 'charity')).toMatchObject({ xPercent: 16, yPercent: 79, widthPercent: 28 })
  expect(of(after, 'chat')).toMatchObject({ xPercent: 16, yPercent: 20, heightPercent: 22 })
  for (const id of ['goal', 'events', 'monthly']) expect(of(after, id)).toEqual(of(before, id))
  // Takes out the two fields that a preset may change. The rest must match the layout from before,
  // `chatEnabled: false` included.
  const { widgets: _widgets, streamPanels, ...others } = after
  expect(streamPanels).toEqual({ style: 'balanced', community: 'rotate', seconds: 15 })
  expect(before).toMatchObject(others)
})
