/*
 * Checks how projects with a landscape and a portrait layout are turned, extended and filled from
 * their other side. Scenes come mostly from `project`, which normalizes hand-written fields, or
 * from `live`, which reads an empty store. A scene holds its open format twice, in the record
 * itself and under `formatLayouts`, so the tests look at the record for what is open and at
 * `formatLayouts` for each side.
 */
import { expect, test } from 'vitest'
import { shared, sizeOf } from '../widget-places/area.ts'
import { areaOf } from '../widget-places/boxes.ts'
import { withWidgetShown } from './layout-items.ts'
import {
  addMediaToOverlayFormats,
  addOtherFormatItems,
  addWidgetToOverlayFormats,
  selectOverlayFormat,
} from './overlay-formats.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import { createOverlayStarterProject, overlayStarters } from './overlay-starters.ts'
import { layerOf } from './overlay-studio-asset.ts'
import { activateOverlayStudioScene, normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { readProjects } from './placed-projects.ts'
import { lastingWidgets, showsWidget } from './present-widgets.ts'
import { withFields } from './project-layout.ts'
import { canvasFormats, defaultOverlayWidgetPlacement } from './widget-placement.ts'
import { homePlacement } from './widget-places.ts'

const id = '6f0c1c8e-0000-4000-8000-000000000001'
const assets = [{ id, fileName: `${id}.png`, mimeType: 'image/png' }]
/**
 * What the fields leave out is filled in by the normalizer, and a format that isn't given starts
 * as a copy of the open one.
 */
const project = (fields: object): OverlayStudioScene =>
  normalizeOverlayStudioConfig({ assets, scenes: [{ id: 'brb', ...fields }], livePlacementDefaults: 1 }).scenes[0]!
const live = () => readProjects({}).scenes[0]!

test('turning a project over and over keeps both sides apart', () => {
  let scene = project({ creatorLabel: 'Wide' })
  scene = selectOverlayFormat(scene, 'portrait')
  // The label goes into the record and into `formatLayouts.portrait`, as `selectOverlayFormat`
  // builds its result from `formatLayouts` and would drop a label that stood in the record alone.
  scene = { ...scene, creatorLabel: 'Tall', formatLayouts: { ...scene.formatLayouts } }
  scene.formatLayouts.portrait = { ...scene.formatLayouts.portrait, creatorLabel: 'Tall' }
  // The last turn is 29, which is odd, so the scene ends in portrait and has to say 'Tall'.
  for (let turn = 0; turn < 30; turn += 1) scene = selectOverlayFormat(scene, turn % 2 ? 'portrait' : 'landscape')
  expect(scene.creatorLabel).toBe('Tall')
  expect(selectOverlayFormat(scene, 'landscape').creatorLabel).toBe('Wide')
  // Were the record's own `formatLayouts` carried into a layout, each turn would nest them deeper
  // and the word would be found more than once.
  expect(JSON.stringify(scene).match(/formatLayouts/g)).toHaveLength(1)
})

test('new media stand in each format that they are meant for', () => {
  const { assets: known } = normalizeOverlayStudioConfig({ assets })
  const empty = project({ layers: [] })
  const both = addMediaToOverlayFormats(empty, layerOf(known[0]!))
  expect([both.layers, both.formatLayouts.landscape.layers, both.formatLayouts.portrait.layers]).toMatchObject(
    Array(3).fill([{ id, visible: true }]),
  )
  // Landscape is the open format and gets the picture whatever its flags say; portrait gets it
  // only if `showPortrait` is set.
  const wide = addMediaToOverlayFormats(empty, { ...layerOf(known[0]!), showPortrait: false })
  expect(wide.formatLayouts.portrait.layers).toEqual([])
  const config = normalizeOverlayStudioConfig({ assets, scenes: [wide] })
  expect(activateOverlayStudioScene(config, 'brb', 'portrait').assets[0]?.visible).toBe(false)
})

test.each(overlayStarters.filter(({ blank }) => blank))('a widget joins both formats of $id', (starter) => {
  const scene = addWidgetToOverlayFormats(createOverlayStarterProject(starter, 'custom-1'), 'goal', canvasFormats)
  expect(canvasFormats.filter((format) => showsWidget(scene.formatLayouts[format], 'goal'))).toEqual(canvasFormats)
})

test('what only the other format shows comes over once, and nothing that was arranged here moves', () => {
  // Portrait is open. Its subathon has a box but an opacity of 0, so it counts as not shown; the
  // wheel on the other side is hidden and must not come over.
  const scene = project({
    canvasFormat: 'portrait',
    goalEnabled: false,
    widgets: [{ id: 'subathon', xPercent: 35, yPercent: 75, widthPercent: 60, opacity: 0, locked: true }],
    layers: [],
    formatLayouts: {
      landscape: {
        design: { collection: 'fire-ice', primary: '#ff852b' },
        goalEnabled: true,
        goalCurrent: 42,
        chatEnabled: false,
        hiddenWidgetIds: ['wheel'],
        widgets: [{ id: 'subathon', xPercent: 75, yPercent: 65, widthPercent: 24 }, { id: 'wheel' }, { id: 'alert' }],
        layers: [{ id }],
      },
    },
  })
  const before = structuredClone(scene)
  const { scene: filled, added, otherFormat } = addOtherFormatItems(scene)
  expect(scene).toEqual(before)
  // The design, the subathon, the goal, the alert and the picture.
  expect([added, otherFormat]).toEqual([5, 'landscape'])
  expect(filled).toMatchObject({ design: { primary: '#ff852b' }, goalEnabled: true, goalCurrent: 42 })
  expect(filled.layers).toMatchObject([{ id, visible: true }])
  const widget = (name: string) => filled.widgets.find((placed) => placed.id === name)
  // The box existed here already, so it keeps its place, width and lock and merely becomes visible
  // again. Landscape's 75, 65 and 24 aren't taken over.
  expect(widget('subathon')).toMatchObject({ xPercent: 35, yPercent: 75, widthPercent: 60, opacity: 1, locked: true })
  expect(widget('alert')).toMatchObject({ xPercent: 50, yPercent: 14 })
  // Its usual place is taken.
  expect(widget('goal')?.yPercent).not.toBe(84)
  expect(addOtherFormatItems(filled).added).toBe(0)
})

test('what was hidden here, with a box or without, counts as missing, and a second look finds nothing more', () => {
  const scene = withFields(live(), 'landscape', { hiddenWidgetIds: ['chat', 'gameplay'], widgets: [] })
  const { added, scene: filled } = addOtherFormatItems(scene)
  expect(filled.hiddenWidgetIds).toEqual([])
  // The exact number depends on what the usual Live project shows in portrait, so just more than
  // one is asked for.
  expect([added > 1, addOtherFormatItems(filled).added]).toEqual([true, 0])
})

test('what comes over to a wide picture hides nothing there, even if it is a whole evening', () => {
  const names = ['goal', 'subathon', 'charity', 'monthly'] as const
  const widgets = names.map((name) => defaultOverlayWidgetPlacement(name, 'portrait'))
  const evening = withFields(live(), 'portrait', { goalEnabled: true, charityEnabled: true, widgets })
  const { scene } = addOtherFormatItems(evening)
  const areas = lastingWidgets(scene).map((box) => areaOf(box, 'landscape'))
  // Without this, a result that dropped widgets could still pass the overlap check.
  expect(areas.length).toBeGreaterThan(names.length)
  // Each pair is compared once, as the shared area over the smaller of the two: 1 would mean that
  // one is wholly covered, and a small box of 100 with 19 shared gives 0.19, which passes.
  const hidden = areas.flatMap((one, at) =>
    areas.slice(at + 1).map((other) => shared(one, other) / Math.min(sizeOf(one), sizeOf(other))),
  )
  expect(Math.max(...hidden)).toBeLessThan(0.2)
})

test('a widget that is put on a project joins the formats that viewers see, with the same words, and stays where it was', () => {
  const scene = project({
    goalLabel: 'New camera',
    formatLayouts: { portrait: { widgets: [{ id: 'poll', xPercent: 35 }] } },
  })
  const both = (['goal', 'poll'] as const).reduce(
    (project, widget) => addWidgetToOverlayFormats(project, widget, canvasFormats),
    scene,
  )
  const shown = both.formatLayouts
  for (const { goalEnabled, goalLabel, widgets } of [shown.landscape, shown.portrait]) {
    expect([goalEnabled, goalLabel]).toEqual([true, 'New camera'])
    expect(widgets.map(({ id: widget }) => widget)).toEqual(expect.arrayContaining(['goal', 'poll']))
  }
  expect(shown.portrait.widgets.find(({ id: widget }) => widget === 'poll')).toMatchObject({ xPercent: 35 })
})

test('what its creator took off one format stays off there, unless it is wanted back in that one alone', () => {
  const on = addWidgetToOverlayFormats(live(), 'poll', canvasFormats)
  const off = canvasFormats.reduce(
    (scene, format) => withFields(scene, format, withWidgetShown(scene.formatLayouts[format], 'poll', false)),
    on,
  )
  // The poll was taken off both formats, so no wanted format is left and the function falls back
  // to the list it was given, here landscape alone.
  const half = addWidgetToOverlayFormats(off, 'poll', ['landscape'])
  const shows = (scene: OverlayStudioScene) =>
    canvasFormats.map((format) => showsWidget(scene.formatLayouts[format], 'poll'))
  expect([shows(on), shows(off), shows(half)]).toEqual([
    [true, true],
    [false, false],
    [true, false],
  ])
  // Now landscape shows it and only portrait counts as taken off, so the fallback isn't used and
  // portrait stays off.
  expect(shows(addWidgetToOverlayFormats(half, 'poll', canvasFormats))).toEqual([true, false])
})

test('a widget that joins both formats at once has its own shape in each', () => {
  const both = addWidgetToOverlayFormats(createOverlayStarterProject(overlayStarters[0]!, 'new'), 'chat', canvasFormats)
  for (const format of canvasFormats) {
    // The whole box is compared, so a place, width or height brought over from the other format
    // along with the look would fail.
    expect(both.formatLayouts[format].widgets).toContainEqual(homePlacement('chat', format))
  }
})
