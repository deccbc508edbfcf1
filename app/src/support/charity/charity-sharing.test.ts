import { expect, test } from 'vitest'
import { selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import {
  normalizeOverlayStudioConfig,
  type OverlayStudioConfig,
} from '../../stream/overlay-projects/overlay-studio-config.ts'
import { withAllPlaced } from '../../stream/overlay-projects/present-widgets.ts'
import { projectLayout } from '../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../stream/overlay-projects/widget-placement.ts'
import { type CharitySettings, charityFields, charitySettings } from './charity-settings.ts'
import { withCharity } from './charity-sharing.ts'

function edit(config: OverlayStudioConfig, edits: Partial<CharitySettings>): OverlayStudioConfig {
  const open = projectLayout(config, config.activeScene, config.canvasFormat)
  const fields = charityFields({ ...charitySettings(open), ...edits })
  return normalizeOverlayStudioConfig({ ...config, ...withCharity(config, fields) })
}
const settings = (config: OverlayStudioConfig, project: string, format: 'landscape' | 'portrait') =>
  charitySettings(projectLayout(config, project, format))

test('both formats show the same fundraiser, each in its own way, and other projects keep theirs', () => {
  const begun = edit(normalizeOverlayStudioConfig({}), {
    kind: 'team',
    reference: '7',
    shown: true,
    layout: 'hospital',
  })
  const changed = edit(begun, { reference: '8', message: 'Go', layout: 'team', showQr: false })
  expect(settings(changed, 'live', 'landscape')).toMatchObject({ reference: '8', layout: 'team', showQr: false })
  expect(settings(changed, 'live', 'portrait')).toMatchObject({
    kind: 'team',
    reference: '8',
    message: 'Go',
    layout: 'hospital',
    showQr: true,
    shown: false,
  })
  expect(settings(changed, 'brb', 'landscape').reference).toBe('')
  // Another kind of fundraiser has no hospital.
  expect(settings(edit(changed, { kind: 'manual' }), 'live', 'portrait')).toMatchObject({
    kind: 'manual',
    layout: 'progress',
  })
})

test('a look of one format stays in it', () => {
  const begun = edit(normalizeOverlayStudioConfig({}), { kind: 'team', reference: '7' })
  const changed = edit(begun, { layout: 'campaign', showStats: true })
  expect(settings(changed, 'live', 'portrait')).toMatchObject({ layout: 'progress', showStats: false })
})

test.each(canvasFormats)('the fundraiser stays where viewers see it when its donors join, in %s', (format) => {
  const placeIn = (config: OverlayStudioConfig) =>
    withAllPlaced(projectLayout(config, 'live', format)).widgets.find(({ id }) => id === 'charity')
  const begun = normalizeOverlayStudioConfig({})
  const scenes = begun.scenes.map((scene) => selectOverlayFormat(scene, format))
  const shown = edit(normalizeOverlayStudioConfig({ ...begun, canvasFormat: format, scenes }), {
    kind: 'team',
    reference: '7',
    shown: true,
  })
  expect(placeIn(shown)).toBeDefined()
  expect(placeIn(edit(shown, { donorsShown: true }))).toEqual(placeIn(shown))
})
