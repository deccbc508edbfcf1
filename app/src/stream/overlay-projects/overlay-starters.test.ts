/*
 * Checks the starter projects and the clearing of a canvas, partly on what comes back after a
 * project was saved and read again. The geometry tests turn placements in percent into areas and
 * compare those, so moving a number in a starter's positions can fail them with no code changed.
 * The later tests look at what hiding does: opacity, switches and hidden ids change, while places,
 * styles and counts have to survive.
 */
import { expect, test } from 'vitest'
import { shared } from '../widget-places/area.ts'
import { areaOf, hides, seenOf } from '../widget-places/boxes.ts'
import { withWidgetShown } from './layout-items.ts'
import type { OverlayStudioFormatLayout } from './overlay-project.ts'
import {
  clearOverlayProjectCanvas,
  completeOverlayWidgets,
  createBlankOverlayProject,
  createOverlayStarterProject,
  overlayStarters,
} from './overlay-starters.ts'
import { activateOverlayStudioScene, normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { canvasSizes, defaultOverlayWidgetPlacement, overlayWidgetIds } from './widget-placement.ts'
import { firstPlacement } from './widget-places.ts'

/**
 * Puts a project through what a stored file goes through. The first pass supplies the built-in
 * projects, the new one goes after them, and the copy through JSON drops whatever JSON can't hold
 * before the second pass.
 */
const saved = (config: object, scene: object) => {
  const { scenes } = normalizeOverlayStudioConfig(config)
  return normalizeOverlayStudioConfig(JSON.parse(JSON.stringify({ ...config, scenes: [...scenes, scene] })))
}

test.each(overlayStarters)('$id opens as it was designed, inside the canvas', (starter) => {
  const config = saved({ creatorLabel: 'Existing creator' }, createOverlayStarterProject(starter, 'custom-1'))
  const open = activateOverlayStudioScene(config, 'custom-1')
  expect(open).toMatchObject({ canvasFormat: starter.format, creatorLabel: starter.blank ? '' : 'Your stream' })
  // The starter's label belongs to its own project. The one that stood at the top level has to
  // stay with Live.
  expect(activateOverlayStudioScene(config, 'live').creatorLabel).toBe('Existing creator')

  const { width, height } = canvasSizes[starter.format]
  const shapes: Record<string, number> = { gameplay: 16 / 9, camera: 4 / 3, sponsor: 8 }
  for (const [id, x, y, wide] of starter.positions) {
    if (!shapes[id]) continue
    // The height in percent of the canvas height, from a width in percent of its width. On a 16:9
    // canvas a camera 20 wide gets 20 × 16/9 ÷ 4/3, about 26.7.
    const high = (wide * width) / height / shapes[id]
    const edges = [x - wide / 2, y - high / 2, 100 - x - wide / 2, 100 - y - high / 2]
    // On a 16:9 canvas gameplay that is 90 wide is also 90 high, so with its centre at 45 its top
    // edge is exactly 0. The tiny tolerance keeps rounding from failing such a fit.
    expect(Math.min(...edges)).toBeGreaterThanOrEqual(-1e-9)
  }
})

const goalOf = (layout: OverlayStudioFormatLayout) => withWidgetShown(layout, 'goal', true).widgets!

test.each(overlayStarters.filter(({ blank }) => !blank))(
  'on the tall picture of $id, neither a giveaway nor chat hides a goal that joins',
  (starter) => {
    const { portrait } = createOverlayStarterProject(starter, 'custom-1').formatLayouts
    // The goal joins first, and chat is then shown in a layout that already has it.
    const { widgets } = { ...portrait, ...withWidgetShown({ ...portrait, widgets: goalOf(portrait) }, 'chat', true) }
    const [goal, ...others] = ['goal', 'entry', 'chat'].map((id) =>
      areaOf(widgets.find((widget) => widget.id === id)!, 'portrait'),
    )
    expect(others.map((other) => shared(other, goal!))).toEqual([0, 0])
  },
)

test.each(overlayStarters.filter(({ blank }) => !blank))(
  'on the $format picture of $id, an alert hides neither the face nor a fundraiser that joins',
  (starter) => {
    const layout = createOverlayStarterProject(starter, 'custom-1').formatLayouts[starter.format]
    const { widgets } = { ...layout, ...withWidgetShown(layout, 'charity', true) }
    const boxOf = (id: string) => widgets.find((widget) => widget.id === id)!
    const alert = areaOf(boxOf('alert'), starter.format)
    const seen = (['camera', 'charity'] as const).flatMap((id) => seenOf({ ...boxOf(id), id }, starter.format))
    // Comparing ids instead of a yes or no makes a failure name the widget that the alert covers.
    expect(seen.filter(({ area }) => hides(alert, area)).map(({ id }) => id)).toEqual([])
  },
)

test('a ticker that finds the lower edge taken runs along the upper one, and not across the game', () => {
  const starter = overlayStarters.find(({ id }) => id === 'gameplay-focus')!
  const { landscape } = createOverlayStarterProject(starter, 'custom-1').formatLayouts
  const layers = [{ id: 'sponsor-picture', sponsor: true, visible: true }] as OverlayStudioFormatLayout['layers']
  expect(firstPlacement({ ...landscape, layers }, 'ticker').yPercent).toBeLessThan(10)
})

test('a blank project shows nothing in either format', () => {
  const config = saved({}, createBlankOverlayProject('custom-1', 'Mine', 'landscape'))
  for (const format of ['landscape', 'portrait'] as const) {
    const open = activateOverlayStudioScene(config, 'custom-1', format)
    expect(open.hiddenWidgetIds).toEqual(overlayWidgetIds)
    // Zero has to survive the save. A lower bound above it, such as pictures and videos have,
    // would bring the boxes back faintly.
    expect(open.widgets.every(({ opacity }) => opacity === 0)).toBe(true)
    expect(open).toMatchObject({ chatEnabled: false, goalEnabled: false })
  }
})

test('clearing one format hides it, and keeps places, looks, numbers and the other format', () => {
  const dressed = { ...defaultOverlayWidgetPlacement('alert', 'landscape'), borderStyle: 'neon' }
  const widgets = [{ id: 'creator', xPercent: 22, yPercent: 20, widthPercent: 24 }, dressed]
  const goal = { goalEnabled: true, goalMetric: 'subscriptions', goalCurrent: 42, goalTarget: 80 }
  const config = normalizeOverlayStudioConfig({ scenes: [{ id: 'live', widgets, ...goal }] })
  const live = config.scenes[0]!
  const before = structuredClone(live)
  const cleared = clearOverlayProjectCanvas(live, 'landscape')
  expect(live).toEqual(before)
  expect(cleared).toMatchObject({ ...goal, goalEnabled: false, hiddenWidgetIds: overlayWidgetIds })
  expect(cleared.widgets.find(({ id }) => id === 'creator')).toMatchObject({ xPercent: 22, opacity: 0 })
  const again = normalizeOverlayStudioConfig({ ...config, scenes: [cleared] }).scenes[0]!
  expect(again.formatLayouts.landscape).toMatchObject({ goalCurrent: 42, goalEnabled: false })
  expect(again.formatLayouts.portrait).toEqual(live.formatLayouts.portrait)
  // Showing the alert again gives back the whole box, neon border and former opacity included,
  // although clearing had set that to 0.
  expect(withWidgetShown(again.formatLayouts.landscape, 'alert', true).widgets).toContainEqual(dressed)
})

test('the editor has a box for each guide and each widget that is on', () => {
  const { scenes } = normalizeOverlayStudioConfig({ eventFeedEnabled: false, creatorBannerEnabled: false })
  // The second project is Starting Soon, whose countdown is on, so a box for it joins those of the
  // guides and chat.
  const ids = completeOverlayWidgets(scenes[1]!).widgets.map(({ id }) => id)
  expect(ids).toEqual(['gameplay', 'camera', 'sponsor', 'chat', 'countdown'])
})
