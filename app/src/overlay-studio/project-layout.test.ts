/*
 * Checks whether a project shows the alerts output, from a raw stored configuration to the final
 * yes or no. `placed` normalizes the configuration, resolves the layout of one format and asks
 * with preview off, since a preview answers true for any layout.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { projectLayout, sharedOutputPlaced } from './project-layout.ts'
import { type CanvasFormat, defaultOverlayWidgetPlacement } from './widget-placement.ts'

const alert = defaultOverlayWidgetPlacement('alert', 'landscape')
const placed = (config: object, project: string, format: CanvasFormat = 'landscape') =>
  sharedOutputPlaced(projectLayout(normalizeOverlayStudioConfig(config), project, format), 'alerts', false)

// With `{}` the normalizer adds the built-in scenes without widgets. `live` then gets its default
// alert, `starting` gets nothing, and an empty project id matches no scene, so it falls back to
// the active one, `live`.
test.each([
  ['a new creator’s Live project shows alerts', {}, 'live', true],
  ['no other project does of its own accord', {}, 'starting', false],
  ['an address without a project means the open one', {}, '', true],
  ['a placed box shows them', { scenes: [{ id: 'brb', widgets: [alert] }] }, 'brb', true],
  ['a transparent one doesn’t', { scenes: [{ id: 'brb', widgets: [{ ...alert, opacity: 0 }] }] }, 'brb', false],
  ['a hidden one doesn’t', { scenes: [{ id: 'live', widgets: [alert], hiddenWidgetIds: ['alert'] }] }, 'live', false],
  ['what the creator took out of Live stays out', { livePlacementDefaults: 1 }, 'live', false],
])('%s', (_, config, project, shown) => {
  expect(placed(config, project)).toBe(shown)
})

test('each format has a layout of its own', () => {
  const scenes = [{ id: 'brb', widgets: [alert], formatLayouts: { portrait: { widgets: [] } } }]
  expect([placed({ scenes }, 'brb'), placed({ scenes }, 'brb', 'portrait')]).toEqual([true, false])
  // Portrait takes over theme and chat from the landscape layout but not its widgets, so the alert
  // is absent there.
  expect(placed({ scenes: [{ id: 'brb', widgets: [alert] }] }, 'brb', 'portrait')).toBe(false)
})
