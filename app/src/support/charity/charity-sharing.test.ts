/*
 * Checks how a fundraiser spreads over the two formats of its project, where its widgets land on
 * the picture, and how another project takes it over. Most tests save through `edit`, which runs
 * the whole way from settings to fields to a normalized configuration, and then read one project
 * in one format. Each result keeps its own name, so that earlier and later configurations can be
 * compared.
 */
import { expect, test } from 'vitest'
import { withWidgetShown } from '../../stream/overlay-projects/layout-items.ts'
import { selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'
import {
  normalizeOverlayStudioConfig,
  type OverlayStudioConfig,
} from '../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../stream/overlay-projects/present-widgets.ts'
import { projectLayout, projectOf, withFields } from '../../stream/overlay-projects/project-layout.ts'
import { canvasFormats, overlayWidgetIds } from '../../stream/overlay-projects/widget-placement.ts'
import { withAllPlaced } from '../../stream/overlay-projects/widget-places.ts'
import { shared } from '../../stream/widget-places/area.ts'
import { areaOf } from '../../stream/widget-places/boxes.ts'
import { isEmptyFundraiser } from '../fundraiser/entered-fundraiser.ts'
import { type CharitySettings, charityFields, charitySettings } from './charity-settings.ts'
import { fundraiserFor, fundraisersBeside, withCharity, withFundraiserOf } from './charity-sharing.ts'

/**
 * Saves as if on the open project in the open format; the other format gets only what
 * `withCharity` passes on.
 */
function edit(config: OverlayStudioConfig, edits: Partial<CharitySettings>): OverlayStudioConfig {
  const open = projectLayout(config, config.activeScene, config.canvasFormat)
  // The open layout's settings come first, since `charityFields` needs them all and would
  // otherwise lose what isn't edited.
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
  // Portrait had no display of its own at the first edit, so it took over "hospital" as a whole.
  // Now it has one and keeps "hospital" and its QR code, while reference and message follow.
  // `shown` isn't passed on at all.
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

test('what donors are thanked with outlasts a look at another kind of fundraiser', () => {
  const begun = edit(normalizeOverlayStudioConfig({}), {
    kind: 'team',
    donorsShown: true,
    donorTemplate: '{name} is a hero',
    donorSeconds: 12,
  })
  // Only the kind changes. The donor settings stay enabled in the goal, but `widgetsOf` no longer
  // counts them, so `withPlaces` hides the widget in both formats.
  const elsewhere = edit(begun, { kind: 'tiltify' })
  // Not the kind it began with: participant and team both name donors, so the kept settings work
  // for either.
  const back = edit(elsewhere, { kind: 'participant' })
  for (const format of canvasFormats) {
    expect(settings(back, 'live', format)).toMatchObject({
      donorsShown: true,
      donorTemplate: '{name} is a hero',
      donorSeconds: 12,
    })
    // Nobody is named there, so nothing makes room for their names.
    const isThere = [begun, elsewhere, back].map((config) =>
      showsWidget(projectLayout(config, 'live', format), 'donor-scroller'),
    )
    expect(isThere).toEqual([true, false, true])
  }
})

test('a look of one format stays in it', () => {
  const begun = edit(normalizeOverlayStudioConfig({}), { kind: 'team', reference: '7' })
  // `charityInformationKey` leaves out layout and stats, so `withCharity` returns before it
  // touches portrait.
  const changed = edit(begun, { layout: 'campaign', showStats: true })
  expect(settings(changed, 'live', 'portrait')).toMatchObject({ layout: 'progress', showStats: false })
})

test.each(canvasFormats)('the fundraiser stays where viewers see it when its donors join, in %s', (format) => {
  const placeIn = (config: OverlayStudioConfig) =>
    withAllPlaced(projectLayout(config, 'live', format)).widgets.find(({ id }) => id === 'charity')
  const begun = normalizeOverlayStudioConfig({})
  // `edit` reads the format from the configuration and `withCharity` from the project, so both
  // have to be switched.
  const scenes = begun.scenes.map((scene) => selectOverlayFormat(scene, format))
  const shown = edit(normalizeOverlayStudioConfig({ ...begun, canvasFormat: format, scenes }), {
    kind: 'team',
    reference: '7',
    shown: true,
  })
  // Without this, two missing widgets would count as equal below and the test would pass with
  // nothing on the picture.
  expect(placeIn(shown)).toBeDefined()
  expect(placeIn(edit(shown, { donorsShown: true }))).toEqual(placeIn(shown))
})

/** The usual configuration, with these fields in the wide picture of its open project. */
function configWith(change: (layout: OverlayStudioFormatLayout) => Partial<OverlayStudioFormatLayout>) {
  const begun = normalizeOverlayStudioConfig({})
  const fields = change(projectLayout(begun, 'live', 'landscape'))
  const scenes = begun.scenes.map((scene) => (scene.id === 'live' ? withFields(scene, 'landscape', fields) : scene))
  return normalizeOverlayStudioConfig({ ...begun, ...fields, scenes })
}

test('the fundraiser leaves the invitation to a giveaway in view', () => {
  const full = configWith((layout) => {
    // The second widget is switched on over the result of the first; starting from `layout` again
    // could undo what the first has changed.
    const withGoal = { ...layout, ...withWidgetShown(layout, 'goal', true) }
    return { ...withGoal, ...withWidgetShown(withGoal, 'subathon', true) }
  })
  const { widgets } = projectLayout(edit(full, { shown: true }), 'live', 'landscape')
  const [fundraiser, invitation] = ['charity', 'entry'].map((id) =>
    areaOf(widgets.find((widget) => widget.id === id)!, 'landscape'),
  )
  expect(shared(fundraiser!, invitation!)).toBe(0)
})

test('switched on, the fundraiser is seen on a project that began empty', () => {
  // Hides every widget, the fundraiser's too. It comes back because `charityEnabled` turns from
  // false to true, which makes `withPlaces` count it as brought.
  const empty = configWith(() => ({ hiddenWidgetIds: [...overlayWidgetIds] }))
  expect(showsWidget(projectLayout(edit(empty, { shown: true }), 'live', 'landscape'), 'charity')).toBe(true)
})

test('a project without a fundraiser takes over the one that runs beside it, in both formats', () => {
  const one = edit(normalizeOverlayStudioConfig({}), { kind: 'team', reference: '7', label: 'Kids', shown: true })
  const [live, pause] = ['live', 'brb'].map((id) => projectOf(one, id))
  // Portrait is looked at on purpose: the edit was made in landscape, yet label and reference have
  // reached it.
  expect([live!, pause!].map(({ formatLayouts }) => isEmptyFundraiser(formatLayouts.portrait))).toEqual([false, true])
  // The only one that runs is the project's own, which isn't offered to itself.
  expect(fundraisersBeside(one, live!)).toEqual([])
  const [known] = fundraisersBeside(one, pause!)
  // Goal, label and amounts are copied, but not `charityEnabled`: what was taken over stays off
  // until someone switches it on.
  const { landscape, portrait } = withFundraiserOf(pause!, known!).formatLayouts
  for (const layout of [landscape, portrait])
    expect(layout).toMatchObject({ charityLabel: 'Kids', charityEnabled: false, charityGoal: { reference: '7' } })
})

test('what was entered while another scene was open comes along to the one that viewers see', () => {
  const begun = normalizeOverlayStudioConfig({})
  const live = projectOf(begun, 'live')
  // Nothing is entered on the open project and none runs elsewhere, so there is nothing to offer.
  expect(fundraiserFor(begun, live, 'live')).toBeUndefined()
  // A label alone makes the fundraiser count as entered. It isn't switched on, so it can only be
  // found as the open project's, not among those that run.
  const entered = edit({ ...begun, activeScene: 'brb' }, { label: 'Books' })
  expect(fundraiserFor(entered, live, 'live')).toMatchObject({ id: 'brb', charityLabel: 'Books' })
})
