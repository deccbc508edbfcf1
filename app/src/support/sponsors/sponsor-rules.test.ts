/*
 * Checks the rules for sponsors from end to end: whose turn it is, when a campaign runs, how
 * amounts are read and written, and where the first sponsor's box goes. Most tests build a config
 * or project through the same normalizers and starters that the app's modules export, apply an
 * edit, and look at the layouts that come out. Projects are replaced rather than changed, so one
 * starting project can serve several cases within a test.
 */
import { expect, test } from 'vitest'
import { withWidgetShown } from '../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import { createBlankOverlayProject, overlayStarters } from '../../stream/overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../../stream/overlay-projects/placed-projects.ts'
import { lastingWidgets, sponsorsIn } from '../../stream/overlay-projects/present-widgets.ts'
import { projectOf, withFields } from '../../stream/overlay-projects/project-layout.ts'
import { restartedFrom } from '../../stream/overlay-projects/project-list.ts'
import { homePlacement } from '../../stream/overlay-projects/widget-places.ts'
import { studioState } from '../../stream/overlay-widgets/studio-state.ts'
import { shared } from '../../stream/widget-places/area.ts'
import { areaOf } from '../../stream/widget-places/boxes.ts'
import {
  parseSponsorGoalAmount,
  sponsorCommandProblem,
  sponsorGoalAmount,
  sponsorInCampaign,
} from './sponsor-details.ts'
import { withSharedSponsor, withSponsor } from './sponsor-edits.ts'
import {
  projectsWithSponsors,
  shareSponsorAcrossFormats,
  sponsorInBothFormats,
  widgetsBeforeSponsors,
} from './sponsor-formats.ts'
import { sponsorPlacementShown, sponsorTurn } from './sponsor-turn.ts'

/**
 * One sponsor for each number of seconds given. The ids end in the index, and going through the
 * normalizer fills in the fields that are left out here.
 */
function assets(...seconds: number[]) {
  const saved = seconds.map((durationSeconds, index) => {
    const id = `0000000000000000000${index}`
    const file = { id, fileName: `${id}.png`, mimeType: 'image/png' }
    return { ...file, sponsor: true, zIndex: index + 1, sponsorBanner: { durationSeconds } }
  })
  return normalizeOverlayStudioConfig({ assets: saved })
}

test('sponsors take turns by the clock, each for its own time', () => {
  const { assets: sponsors } = assets(5, 20, 15)
  // The index of the sponsor whose turn it is, or -1 when nobody has one.
  const at = (seconds: number, offset = 0) =>
    sponsors.findIndex(({ id }) => id === sponsorTurn(sponsors, 'landscape', seconds * 1000, offset)?.sponsor.id)
  // A round lasts 5 + 20 + 15 = 40 seconds: the first has 0 to 5, the second 5 to 25, the third 25
  // to 40. A turn's end already belongs to the next sponsor, and at 40 the round starts over.
  expect([0, 4.999, 5, 24.999, 25, 39.999, 40].map((seconds) => at(seconds))).toEqual([0, 0, 1, 1, 2, 2, 0])
  // An offset of 1 moves everyone on by one place, so the second sponsor has the start.
  expect(at(0, 1)).toBe(1)
  expect(sponsorTurn(sponsors, 'portrait', 6000)?.endsAt).toBe(25_000)
  // This changes the shared list, so it has to come last. Without the second sponsor, the third
  // follows at 5 seconds.
  sponsors[1]!.showLandscape = false
  expect(at(5)).toBe(2)
})

test.each([
  ['was never moved', {}, true],
  ['stands there', { widgets: [{ id: 'sponsor', opacity: 1 }] }, true],
  ['is faded out', { widgets: [{ id: 'sponsor', opacity: 0 }] }, false],
  ['was taken off', { widgets: [{ id: 'sponsor', opacity: 1 }], hiddenWidgetIds: ['sponsor'] }, false],
])('sponsors are on screen, and counted, where their place %s', (_, layout, shown) => {
  // Each case gives only the fields it is about, which is why the type is forced.
  expect(sponsorPlacementShown({ widgets: [], hiddenWidgetIds: [], ...layout } as never)).toBe(shown)
})

test('a campaign lasts from its first morning to its last night', () => {
  const campaign = { campaignStart: '2026-12-01', campaignEnd: '2026-12-31' }
  // Times without a zone are local, as campaign days are.
  const days = ['2026-11-30T23:00', '2026-12-01T00:01', '2026-12-31T23:59', '2027-01-01T00:00']
  expect(days.map((day) => sponsorInCampaign(campaign, Date.parse(day)))).toEqual([false, true, true, false])
})

test('amounts are read and written as people do', () => {
  const [money, orders] = [{ unit: 'money', currency: '$' } as const, { unit: 'orders', currency: '$' } as const]
  // Money is held in cents, orders as plain counts. Anything below zero is written as zero.
  expect([12_550, 50_000, -5].map((cents) => sponsorGoalAmount(money, cents))).toEqual(['$125.50', '$500', '$0'])
  expect([1, 1234].map((count) => sponsorGoalAmount(orders, count))).toEqual(['1 order', '1,234 orders'])
  // A comma before two digits is read as a decimal mark, one before three digits as a thousands
  // mark: "49,99" is 4999 cents, "1,200" is 120,000.
  expect(
    ['$25.5', '49.99', '49,99', '1,200', 'lots', '-3'].map((typed) => parseSponsorGoalAmount(money, typed)),
  ).toEqual([2550, 4999, 4999, 120_000, undefined, undefined])
  expect(parseSponsorGoalAmount(orders, '3.5')).toBeUndefined()
  expect(sponsorCommandProblem('tea', ['tea'])).toBe('Another sponsor already uses !tea.')
})

test('a shared sponsor runs in both formats, and pages never get what is said in chat', () => {
  let config = assets(10)
  const { id } = config.assets[0]!
  const edit = { chat: { script: 'Only for me' }, goal: { name: 'Tea' } }
  // An edit returns only the parts of the config that it changes, so these are laid over the old
  // one and normalized again before the next edit.
  config = normalizeOverlayStudioConfig({ ...config, ...withSponsor(config, id, edit) })
  config = normalizeOverlayStudioConfig({ ...config, ...withSharedSponsor(config, config.assets[0]!) })
  expect(sponsorInBothFormats(projectOf(config, ''), id)).toBe(true)
  // The goal's name has to arrive, which shows that the sponsor's details are sent at all.
  // Otherwise the missing script would prove nothing.
  for (const format of ['landscape', 'portrait'] as const) {
    const told = JSON.stringify(studioState(config, '', format))
    expect(told).toContain('"name":"Tea"')
    expect(told).not.toContain('Only for me')
  }
})

test('a sponsor is named with the projects that it was added to, and with no other', () => {
  let config = normalizeOverlayStudioConfig({ assets: [{ ...assets(10).assets[0], sponsor: false }] })
  expect(projectsWithSponsors(config)).toEqual([])
  for (const activeScene of ['live', 'ending']) {
    // The sponsor is added to the project that is open, so each round opens another. The result is
    // carried on, or the second round would lose the first.
    config = { ...config, activeScene, ...withSharedSponsor({ ...config, activeScene }, config.assets[0]!) }
  }
  expect(projectsWithSponsors(config)).toEqual(['Live', 'Ending'])
})

test('a sponsor joins without moving, or showing, anything that was placed before', () => {
  const [asset] = assets(10).assets
  const share = (project: OverlayStudioScene) => shareSponsorAcrossFormats(project, asset!).formatLayouts
  const live = projectOf(readProjects({}), 'live')
  const blank = createBlankOverlayProject('custom-1', 'Mine', 'portrait')
  for (const project of [live, blank]) {
    for (const format of ['landscape', 'portrait'] as const) {
      const { widgets, hiddenWidgetIds } = project.formatLayouts[format]
      // Within this loop the name stands for a layout and hides the imported function that
      // compares areas.
      const shared = share(project)[format]
      const others = (boxes: typeof widgets) => boxes.filter(({ id }) => id !== 'sponsor')
      expect([others(shared.widgets), shared.hiddenWidgetIds]).toEqual([others(widgets), hiddenWidgetIds])
    }
  }
  // With no boxes in the way, the sponsor gets its usual place.
  expect(share(withFields(live, 'portrait', { widgets: [] })).portrait.widgets).toEqual([
    homePlacement('sponsor', 'portrait'),
  ])
})

test.each(['queue', 'charity'] as const)('on a tall picture with a %s, the first sponsor stands clear', (id) => {
  const [asset] = assets(10).assets
  const live = projectOf(readProjects({}), 'live')
  // The widget has to be there before the sponsor joins, because a free place is looked for only
  // when the first one comes.
  const shown = withFields(live, 'portrait', withWidgetShown(live.formatLayouts.portrait, id, true))
  const layout = shareSponsorAcrossFormats(shown, asset!).formatLayouts.portrait
  const [place] = sponsorsIn(layout).map((box) => areaOf(box, 'portrait'))
  const hides = lastingWidgets(layout).filter((box) => shared(areaOf(box, 'portrait'), place!) > 0)
  expect(hides).toEqual([])
})

test('the first sponsor comes where nothing hides it, unless its creator chose the place: what stands there is named', () => {
  const [asset] = assets(10).assets
  const live = projectOf(readProjects({}), 'live')
  const before = (project: OverlayStudioScene) => widgetsBeforeSponsors(project, 'portrait')
  const timed = withFields(live, 'portrait', withWidgetShown(live.formatLayouts.portrait, 'subathon', true))
  const { widgets } = timed.formatLayouts.portrait
  // Moved from its usual height, the box counts as placed by the creator and is left there, even
  // with something before it.
  const chosen = widgets.map((box) => (box.id === 'sponsor' ? { ...box, yPercent: 74 } : box))
  const placed = withFields(timed, 'portrait', { widgets: chosen })
  // Neither project has a sponsor yet, so there is nothing to hide.
  expect([before(timed), before(placed)]).toEqual([[], []])
  expect(before(shareSponsorAcrossFormats(timed, asset!))).toEqual([])
  // The chosen place is kept although the chat covers it, and the chat is named.
  expect(before(shareSponsorAcrossFormats(placed, asset!))).toEqual(['chat'])
  expect(before(shareSponsorAcrossFormats(live, asset!))).toEqual([])
  // Sponsors stand before the creator's words, which this starter has in the same place.
  const sidebar = overlayStarters.find(({ id }) => id === 'gameplay-sidebar')!
  const started = shareSponsorAcrossFormats(restartedFrom(sidebar, live), asset!)
  expect(widgetsBeforeSponsors(started, 'landscape')).toEqual([])
})
