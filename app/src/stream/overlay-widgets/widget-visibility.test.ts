/*
 * Checks in which projects and formats a widget counts as shown, and which box hosts point games.
 * Configs are given in part and go through `normalizeOverlayStudioConfig`, so the defaults it
 * fills in are tested along with the visibility functions.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectLayout } from '../overlay-projects/project-layout.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { pointGameHost, projectsShowingWidget, sharedOutputPlaced } from './widget-visibility.ts'

const box = (id: 'alert' | 'monthly') => defaultOverlayWidgetPlacement(id, 'landscape')
/**
 * The last argument stays false: as a preview, `sharedOutputPlaced` would answer true for every
 * row.
 */
const placed = (config: object, project: string, format: OverlayStudioCanvasFormat = 'landscape') =>
  sharedOutputPlaced(projectLayout(normalizeOverlayStudioConfig(config), project, format), 'alerts', false)

test.each([
  ['a new creator’s Live project shows alerts', {}, 'live', true],
  ['no other project does of its own accord', {}, 'starting', false],
  ['an address without a project means the open one', {}, '', true],
  ['a placed box shows them', { scenes: [{ id: 'brb', widgets: [box('alert')] }] }, 'brb', true],
  ['a transparent one doesn’t', { scenes: [{ id: 'brb', widgets: [{ ...box('alert'), opacity: 0 }] }] }, 'brb', false],
  [
    'a hidden one doesn’t',
    { scenes: [{ id: 'live', widgets: [box('alert')], hiddenWidgetIds: ['alert'] }] },
    'live',
    false,
  ],
  ['what the creator took out of Live stays out', { livePlacementDefaults: 1 }, 'live', false],
])('%s', (_, config, project, shown) => {
  expect(placed(config, project)).toBe(shown)
})

test('each format decides for itself', () => {
  // Portrait has its own, empty list of widgets, so the alert box placed for landscape doesn't
  // carry over.
  const scenes = [{ id: 'brb', widgets: [box('alert')], formatLayouts: { portrait: { widgets: [] } } }]
  const config = normalizeOverlayStudioConfig({ scenes, livePlacementDefaults: 1 })
  expect([placed({ scenes }, 'brb'), placed({ scenes }, 'brb', 'portrait')]).toEqual([true, false])
  // The scene gives no name; this one comes from normalizing the id `brb`.
  expect(projectsShowingWidget(config, 'alert', 'landscape')).toEqual(['Be Right Back'])
  expect(projectsShowingWidget(config, 'alert', 'portrait')).toEqual([])
})

// Transparent standings still count as placed. In the second row they therefore keep the games
// from the alert box, although that is visible.
test.each([
  ['the standings host the games', { live: [box('monthly')] }, ['monthly', 'none']],
  [
    'hidden standings silence them everywhere',
    { live: [{ ...box('monthly'), opacity: 0 }, box('alert')] },
    ['none', 'none'],
  ],
  ['without standings the alerts’ box takes them', { live: [box('alert')] }, ['alert', 'none']],
])('%s', (_, { live }, hosts) => {
  const scenes = [
    { id: 'live', widgets: live },
    { id: 'brb', widgets: [] },
  ]
  const config = normalizeOverlayStudioConfig({ scenes, livePlacementDefaults: 1 })
  const hostOf = (id: string) => pointGameHost(config, projectLayout(config, id, 'landscape'), 'landscape')
  // The second project has no boxes, so it hosts nothing in any row, whether or not Live has
  // placed the standings.
  expect([hostOf('live'), hostOf('brb')]).toEqual(hosts)
})
