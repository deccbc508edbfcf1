/*
 * Runs the changes a creator makes to the list of projects, and to the widgets and pictures inside
 * one, mostly as pure steps from one configuration or layout to the next. The list and item
 * functions answer partial fields, so each result is spread over the state it came from before the
 * next step. Where a test calls saved in between, the outcome must also survive being written as
 * JSON and normalized again.
 */
import { expect, test } from 'vitest'
import { layerOfPlace, studioCaptureLayers } from '../../broadcast/devices/capture-layers.ts'
import { shared } from '../widget-places/area.ts'
import { areaOf } from '../widget-places/boxes.ts'
import { shownMedia, withItemFields, withMediaShown, withWidgetShown } from './layout-items.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import { overlayStarters } from './overlay-starters.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { readProjects } from './placed-projects.ts'
import { lastingWidgets, showsWidget } from './present-widgets.ts'
import { projectOf, withFields, withLayoutFields } from './project-layout.ts'
import {
  copyOfProject,
  nameOfCopy,
  projectFromStarter,
  restartedFrom,
  withNewProject,
  withoutProject,
} from './project-list.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioWidgetId } from './widget-placement.ts'

const ID = '6f0c1c8e-0000-4000-8000-000000000001'
const logo = { id: ID, fileName: `${ID}.png`, mimeType: 'image/png' }
/**
 * Accepts a partial configuration, since the normalizer fills in the rest: an empty list of scenes
 * comes back with the built-in projects.
 */
const saved = (config: Partial<OverlayStudioConfig>) => normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(config)))

test('a copy looks like the open format and takes nothing along that belongs to the first project', () => {
  const config = saved({ scenes: [], assets: [logo] as never })
  const live = { browserSlug: 'live-now', countdownEndsAt: '2030-01-01T00:00:00.000Z', theme: 'neon' } as const
  // The theme changes in landscape alone. That the copy is neon in both formats shows that it is
  // made from the open layout and not format by format.
  const edited = saved({ ...config, ...withLayoutFields(config, 'live', 'landscape', live) })
  const copy = copyOfProject(projectOf(edited, 'live'), 'custom-1', 'Second')
  const kept = saved({ ...edited, ...withNewProject(edited, copy) })
  const { landscape, portrait } = projectOf(kept, 'custom-1').formatLayouts
  expect([landscape.theme, portrait.theme, landscape.countdownEndsAt, landscape.browserSlug]).toEqual([
    'neon',
    'neon',
    '',
    undefined,
  ])
  expect([portrait.canvasFormat, kept.activeScene]).toEqual(['portrait', 'custom-1'])
  expect(withoutProject(kept, 'custom-1').activeScene).toBe('live')
  // Live is built in, so the filter keeps it: the four projects from the start and the copy
  // remain.
  expect(withoutProject(kept, 'live').scenes).toHaveLength(5)
})

test('a copy has the camera that was chosen in the editor, unless the studio has replaced that choice', () => {
  const live = projectOf(readProjects({}), 'live')
  const captureSources = { version: 1, cameraId: 'cam', displayId: null }
  const camerasOf = (fields: object) => {
    const copy = copyOfProject(withFields(live, 'landscape', { captureSources, ...fields }), 'custom-1', 'Second')
    return Object.values(copy.formatLayouts).map((layout) => studioCaptureLayers(layout).map((layer) => layer.deviceId))
  }
  // An empty captureLayers is an answer too: it outranks the camera that captureSources names, so
  // the copy shows none in either format.
  expect([camerasOf({}), camerasOf({ captureLayers: [] })]).toEqual([
    [['cam'], ['cam']],
    [[], []],
  ])
})

test('a camera of the studio goes where a starter has its place, unless its creator has put it elsewhere', () => {
  const live = projectOf(readProjects({}), 'live')
  const captureSources = { version: 1, cameraId: 'cam', displayId: null }
  const starter = overlayStarters.find(({ id }) => id === 'camera-focus')!
  // Works out the layer that a camera gets at the camera place of each layout, landscape first, so
  // the expected positions come from the layouts and not from fixed numbers.
  const inPlace = ({ formatLayouts }: OverlayStudioScene) =>
    Object.values(formatLayouts).map((layout) => layerOfPlace({ ...layout, captureSources }, 'camera')!)
  const [wide, tall] = inPlace(live)
  const arranged = { ...tall!, xPercent: 40 }
  // The landscape camera stands exactly at its place in Live, the portrait one was moved to 40
  // percent. Only the first may follow the starter.
  const filmed = withFields(withFields(live, 'landscape', { captureLayers: [wide] }), 'portrait', {
    captureLayers: [arranged],
  })
  const after = restartedFrom(starter, filmed)
  expect(after.formatLayouts.landscape.captureLayers).toEqual([inPlace(after)[0]])
  // Guards the check before it: if the starter had its camera place where Live has it, a camera
  // that never moved would pass as well.
  expect(after.formatLayouts.landscape.captureLayers).not.toEqual([wide])
  expect(after.formatLayouts.portrait.captureLayers).toEqual([arranged])
})

test.each([
  ['brb', true],
  ['live', false],
])('a copy of %s is for the time between games: %s', (project, expected) => {
  const config = saved({ scenes: [] })
  const copy = copyOfProject(projectOf(config, project), 'custom-1', 'Second')
  const kept = projectOf(saved({ ...config, ...withNewProject(config, copy) }), 'custom-1')
  // The second copy starts from a project whose id is not built in, so the answer can only come
  // from the betweenGames field that the first copy stored.
  const again = copyOfProject(kept, 'custom-2', 'Third')
  expect(again.formatLayouts.portrait.betweenGames === true).toBe(expected)
})

test('a copy of a wide project shows everything as large as a tall picture needs it, wherever it stood', () => {
  const config = saved({ scenes: [] })
  const wide = { xPercent: 85, yPercent: 80, widthPercent: 24, borderStyle: 'neon' } as const
  const names = ['alert', 'entry', 'chat', 'goal', 'subathon'] as const
  const usual = names.map((id) => defaultOverlayWidgetPlacement(id, 'landscape'))
  // All but the alert are pushed into the same corner at 24 percent width, so a portrait box that
  // merely took over the landscape numbers would be noticed.
  const widgets = usual.map((widget) => (widget.id === 'alert' ? widget : { ...widget, ...wide }))
  const edited = saved({ ...config, ...withLayoutFields(config, 'live', 'landscape', { widgets, goalEnabled: true }) })
  const { landscape, portrait } = copyOfProject(projectOf(edited, 'live'), 'custom-1', 'Second').formatLayouts
  expect(landscape.widgets).toMatchObject(widgets)
  expect(portrait.widgets.map(({ id }) => id)).toEqual(names)
  // Position and size come from the portrait placement, while the look, such as the border,
  // travels with the widget. The alert is skipped below because it never got that border.
  expect(portrait.widgets.map(({ widthPercent }) => widthPercent)).toEqual([62, 88, 50, 30, 42])
  expect(portrait.widgets.slice(1).every(({ borderStyle }) => borderStyle === 'neon')).toBe(true)
})

test('each copy has a name of its own, however often copies are copied', () => {
  // One list for the whole test: each name given is pushed, so the later calls find the earlier
  // copies taken.
  const scenes: OverlayStudioConfig['scenes'] = []
  const copy = (name: string) => {
    const given = nameOfCopy(name, { scenes })
    scenes.push({ name: given } as OverlayStudioConfig['scenes'][number])
    return given
  }
  expect([copy('Live'), copy('Live'), copy('Copy of Live'), copy('Copy of Live 2')]).toEqual([
    'Copy of Live',
    'Copy of Live 2',
    'Copy of Live 3',
    'Copy of Live 4',
  ])
  // "Act 2" keeps its number because no "Copy of Act" exists; the 2 belongs to the name. "Copy of
  // Live 2" lost its number above because "Copy of Live" was there.
  expect([copy('Copy of Copy of Act 2'), copy('Act 3')]).toEqual(['Copy of Act 2', 'Copy of Act 3'])
  const long = 'x'.repeat(60)
  // The first copy is cut to 60 characters, 8 of "Copy of " and 52 of the name. The second gives
  // up two more for " 2", which leaves 50.
  expect(copy(copy(long))).toMatch(/^Copy of x{50} 2$/)
})

test('a project that starts over keeps its name and its addresses', () => {
  const blank = overlayStarters.find(({ id }) => id === 'blank-portrait')!
  const fresh = projectFromStarter(overlayStarters[0]!, 'custom-1', 'Friday')
  const before = withFields(fresh, 'landscape', { browserSlug: 'friday' })
  const after = restartedFrom(blank, before)
  expect(after).toMatchObject({ id: 'custom-1', name: 'Friday', browserSlug: 'friday', canvasFormat: 'portrait' })
  // The landscape is checked although the starter opens the portrait: name and address are kept in
  // each layout, not just on the project.
  expect(after.formatLayouts.landscape).toMatchObject({ name: 'Friday', browserSlug: 'friday' })
})

test('a widget of a blank project shows once it is switched on, in its usual place', () => {
  const layout = projectFromStarter(overlayStarters[4]!, 'custom-1', 'Blank').formatLayouts.landscape
  for (const id of ['chat', 'alert', 'credits', 'donor-scroller'] as const) {
    // Each widget is switched on from the same blank layout, so none depends on another being
    // there.
    const shown = { ...layout, ...withWidgetShown(layout, id, true) }
    expect([showsWidget(layout, id), showsWidget(shown, id)]).toEqual([false, true])
    expect(showsWidget({ ...shown, ...withWidgetShown(shown, id, false) }, id)).toBe(false)
  }
})

test.each(['landscape', 'portrait'] as const)(
  'on a blank %s canvas, widgets with the same home don’t lie on each other, and come back to where they stood',
  (format) => {
    let layout = projectFromStarter(overlayStarters[4]!, 'custom-1', 'Blank').formatLayouts[format]
    const turn = (id: OverlayStudioWidgetId, shown: boolean) => {
      layout = { ...layout, ...withWidgetShown(layout, id, shown) }
    }
    for (const id of ['subathon', 'poll', 'chat'] as const) turn(id, true)
    const { widgets } = layout
    const areas = lastingWidgets(layout).map((box) => areaOf(box, format))
    // Pairs each box with those after it. Three boxes give three pairs, so the expected array also
    // proves that all three widgets are shown.
    const pairs = areas.flatMap((one, at) => areas.slice(at + 1).map((other) => shared(one, other)))
    expect(pairs).toEqual(Array(3).fill(0))
    // An opacity of 0 stays 0 and any other becomes 0.4, a mark that a widget placed anew would
    // not carry.
    const faint = widgets.map((widget) => ({ ...widget, opacity: widget.opacity && 0.4 }))
    layout = { ...layout, widgets: faint }
    for (const id of ['poll', 'subathon'] as const) turn(id, false)
    // They return in the opposite order, so each must remember its own place instead of taking the
    // next free one.
    for (const id of ['subathon', 'poll'] as const) turn(id, true)
    expect(layout.widgets).toEqual(faint)
  },
)

test('a picture is placed in each format by itself, and comes back where it was', () => {
  const config = saved({ scenes: [], assets: [logo] as never })
  const moved = saved({ ...config, ...withItemFields(config, `asset:${ID}`, { xPercent: 12 }) })
  const off = saved({ ...moved, ...withMediaShown(moved, ID, 'landscape', false) })
  expect([shownMedia(off, 'landscape').has(ID), shownMedia(off, 'portrait').has(ID)]).toEqual([false, true])
  const on = saved({ ...off, ...withMediaShown(off, ID, 'landscape', true) })
  const { landscape, portrait } = projectOf(on, 'live').formatLayouts
  // The 12 outlasted being hidden and saved; the portrait, which was never moved, still has 50.
  expect([landscape.layers[0]?.xPercent, portrait.layers[0]?.xPercent]).toEqual([12, 50])
})
