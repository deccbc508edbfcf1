/*
 * Checks that changing a project's look keeps what its creator has put into it. An evening is
 * built as a whole configuration, each way to change the design is wrapped as a function that
 * returns configuration fields, and the content is read out before and after for comparison. Two
 * further tests follow widgets through an emptied project and back, and check what is said about
 * the fundraiser's card.
 */
import { expect, test } from 'vitest'
import { studioCaptureLayers } from '../../broadcast/devices/capture-layers.ts'
import { applyCountdownDesign } from '../design-packs/packed-project.ts'
import { withWidgetShown } from '../overlay-projects/layout-items.ts'
import {
  addOtherFormatItems,
  addWidgetToOverlayFormats,
  selectOverlayFormat,
} from '../overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { clearOverlayProjectCanvas, overlayStarters } from '../overlay-projects/overlay-starters.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../overlay-projects/placed-projects.ts'
import { applyPortraitPreset } from '../overlay-projects/portrait-presets.ts'
import { showsWidget } from '../overlay-projects/present-widgets.ts'
import { designFieldsOf } from '../overlay-projects/project-fields.ts'
import { projectOf, withEachLayout, withFields } from '../overlay-projects/project-layout.ts'
import { restartedFrom, withProject } from '../overlay-projects/project-list.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { withDesignOf } from '../overlay-projects/with-design.ts'
import { withLook, withTheme } from '../overlay-projects/with-theme.ts'
import { withThemeForAll } from '../project-editor/theme-for-all.ts'
import { wornFields } from '../scene-library/worn-design.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { applyStreamPanelPreset } from '../stream-panels/stream-panels.ts'
import { fundraiserStays } from './window/fundraiser-stays.ts'

const pictures = ['hats', 'teas', 'lamps'].map((name, place) => {
  const id = `6f0c1c8e-0000-4000-8000-00000000000${place}`
  return { id, name, fileName: `${id}.png`, mimeType: 'image/png' }
})
const [hats, teas, lamps] = pictures.map(({ id }) => id)

interface Evening {
  sponsors: (string | undefined)[]
  link: string
  raised: number
  goal: number
  camera: string | null
}

/** The Live project on one evening, in both formats. */
function eveningWith({ sponsors, link, raised, goal, camera }: Evening, format: OverlayStudioCanvasFormat) {
  const automation = { reminder: { enabled: true, message: 'Give at {link}', platforms: ['twitch'] } }
  const layer = { name: 'Camera', kind: 'camera', xPercent: 80, yPercent: 80, widthPercent: 20, heightPercent: 20 }
  const begun = readProjects({ assets: pictures })
  // One was chosen in the studio, the other one in the editor.
  const cameras = {
    landscape: {
      captureLayers: [{ ...layer, id: 'capture-1', deviceId: camera, opacity: 1, visible: true, locked: false }],
    },
    portrait: { captureSources: { version: 1, cameraId: camera, displayId: null } },
  }
  // Both formats get the same content, apart from the camera, which each of them stores in a
  // different shape.
  const live = withEachLayout(projectOf(begun, 'live'), (layout, canvas) => {
    const withGoal = { ...layout, ...withWidgetShown(layout, 'goal', true) }
    // The second call starts from the result of the first, so a field that both return carries
    // both changes.
    const shown = { ...withGoal, ...withWidgetShown(withGoal, 'charity', true) }
    // The layers and values come after the spread and so override what showing the widgets has
    // set. For tonight, hats and teas become visible sponsors and lamps is hidden.
    return {
      ...shown,
      layers: layout.layers.map((one) => ({
        ...one,
        visible: sponsors.includes(one.id),
        sponsor: sponsors.includes(one.id),
      })),
      charityGoal: { kind: 'manual', reference: '', currency: 'USD', donationUrl: link, automation },
      charityLabel: 'For the shelter',
      charityCurrent: raised,
      charityTarget: 500,
      goalMetric: 'manual',
      goalLabel: 'New chair',
      goalCurrent: goal,
      goalTarget: 200,
      creatorLabel: 'Ada plays',
      credits: { enabled: true, closing: 'Thank you' },
      ...cameras[canvas],
    }
  })
  // The slug and the countdown's length are set in the open format alone, so a road that copies
  // them to the other format is noticed too.
  const named = withFields(live, format, { browserSlug: 'ada-live', countdownMinutes: 12 })
  // The changed configuration is also passed through readProjects before it is compared, so the
  // comparison sees what the road did and not what reading does.
  return readProjects({ ...begun, ...withProject(begun, selectOverlayFormat(named, format)), canvasFormat: format })
}

/** All that no design may touch. */
function matterOf(config: OverlayStudioConfig) {
  const { id, name, formatLayouts } = projectOf(config, 'live')
  return canvasFormats.map((format) => {
    const { layers, browserSlug, charityGoal, charityLabel, charityCurrent, charityTarget, ...layout } =
      formatLayouts[format]
    const { goalMetric, goalLabel, goalCurrent, goalTarget, creatorLabel, credits, countdownMinutes } = layout
    // Layers and cameras are reduced to ids and visibility: a design may move or resize them, but
    // not swap, hide or reorder them.
    return {
      sponsors: layers.filter(({ sponsor, visible }) => sponsor && visible).map((layer) => layer.id),
      fundraiser: [layout.charityEnabled, charityGoal, charityLabel, charityCurrent, charityTarget],
      goal: [goalMetric, goalLabel, goalCurrent, goalTarget],
      words: [id, name, browserSlug, creatorLabel, credits, countdownMinutes],
      camera: studioCaptureLayers(formatLayouts[format]).map(({ deviceId, visible }) => [deviceId, visible]),
    }
  })
}

type Road = (config: OverlayStudioConfig, project: OverlayStudioScene) => Partial<OverlayStudioConfig>

/**
 * The two evenings differ in every field, so anything carried over from last month's project shows
 * up in the comparison, such as 12 raised where 320 is expected.
 */
const lastMonth: Evening = { sponsors: [lamps], link: 'https://old.example.org', raised: 12, goal: 40, camera: null }
const tonight: Evening = {
  sponsors: [hats, teas],
  link: 'https://new.example.org',
  raised: 320,
  goal: 180,
  camera: 'cam',
}
const aurora = streamDesignForCollection('aurora')!
/**
 * Lets a change that knows only a project be used as a road, by putting the changed project back
 * into the configuration.
 */
const replaced =
  (change: (project: OverlayStudioScene) => OverlayStudioScene): Road =>
  (config, project) =>
    withProject(config, change(project))
/**
 * For changes that return fields of a layout: they are written to the format that the project has
 * open.
 */
const inOpenFormat = (change: (project: OverlayStudioScene) => Partial<OverlayStudioScene>): Road =>
  replaced((project) => withFields(project, project.canvasFormat, change(project)))

/**
 * The keys serve as test titles and are matched by the pattern for emptied projects below, so a
 * road that clears a canvas needs blank or empty in its name. Starters are added under their own
 * ids, so a new one is covered without a change here.
 */
const roads: Record<string, Road> = {
  ...Object.fromEntries(
    overlayStarters.map((starter) => [starter.id, replaced((project) => restartedFrom(starter, project))]),
  ),
  'last month’s design': replaced((project) =>
    withDesignOf(project, projectOf(eveningWith(lastMonth, 'landscape'), 'live')),
  ),
  'an empty wide canvas': replaced((project) => clearOverlayProjectCanvas(project, 'landscape')),
  'an empty tall canvas': replaced((project) => clearOverlayProjectCanvas(project, 'portrait')),
  'a theme': (config) => withTheme(config, 'neon'),
  'a design by words': (config, project) =>
    withLook(config, designFieldsOf({ ...project, theme: 'neon', charityEnabled: false, goalCurrent: 0 })),
  'a theme for all scenes': (config) => withThemeForAll(config, aurora),
  'a design of the library': inOpenFormat((project) => wornFields(project, 'project', aurora)),
  'a design of the fundraiser': inOpenFormat((project) => wornFields(project, 'charity', aurora)),
  'grouped panels': inOpenFormat((project) => applyStreamPanelPreset(project, 'clean')),
  'a tall arrangement': inOpenFormat((project) => applyPortraitPreset(project, 'game-first')),
  'a countdown from a pack': (config, { id, canvasFormat }) =>
    applyCountdownDesign(config, { projectId: id, format: canvasFormat }),
  'the other format’s items': replaced((project) => addOtherFormatItems(project).scene),
  'a widget': replaced((project) => addWidgetToOverlayFormats(project, 'poll', canvasFormats)),
}

const emptied = /blank|empty/

// Each road runs once with each format open, because several of them work on the open format only.
test.each(canvasFormats.flatMap((format) => Object.keys(roads).map((road) => [road, format] as const)))(
  '%s changes only the look, with %s open',
  (road, format) => {
    const before = eveningWith(tonight, format)
    const after = readProjects({ ...before, ...roads[road]!(before, projectOf(before, 'live')) })
    // This holds for the emptying roads as well: content is kept even where it is no longer shown.
    // The design by words hands in a goal of 0 and the fundraiser switched off, yet 180 and the
    // switch must remain.
    expect(matterOf(after)).toEqual(matterOf(before))
    const { formatLayouts } = projectOf(after, 'live')
    // Both layouts are checked, not only the open one. The list holds the widgets that went
    // missing, so a failure names them.
    for (const layout of Object.values(formatLayouts))
      if (!emptied.test(road))
        expect(['charity', 'goal', 'sponsor'].filter((id) => !showsWidget(layout, id as 'goal'))).toEqual([])
  },
)

test.each(['blank-landscape', 'blank-portrait'])('what runs is back with the next design after %s', (empty) => {
  const begun = projectOf(eveningWith(tonight, 'landscape'), 'live')
  const project = withEachLayout(begun, (layout) => withWidgetShown(layout, 'countdown', true))
  const restarted = (from: OverlayStudioScene, id: string) =>
    restartedFrom(overlayStarters.find((one) => one.id === id)!, from)
  const shown = ({ formatLayouts }: OverlayStudioScene) =>
    canvasFormats.map((format) =>
      (['charity', 'goal', 'countdown'] as const).filter((id) => showsWidget(formatLayouts[format], id)),
    )
  const blank = restarted(project, empty)
  // Either blank starter empties both formats, although its id names only one.
  expect(shown(blank)).toEqual([[], []])
  const next = restarted(blank, 'gameplay-focus')
  expect(shown(next)).toEqual(shown(project))
  expect(fundraiserStays(blank, next)).toContain('its card comes back')
  // What its creator has taken off stays away.
  const without = withEachLayout(project, (layout) => withWidgetShown(layout, 'goal', false))
  // With the goal taken off first, only the fundraiser and the countdown return, so what comes
  // back depends on what was shown before emptying.
  expect(shown(restarted(restarted(without, empty), 'gameplay-focus'))).toEqual(shown(without))
})

test('whoever is asked about another design reads whether their fundraiser’s card stays', () => {
  const project = projectOf(eveningWith(tonight, 'landscape'), 'live')
  const starter = (id: string) => restartedFrom(overlayStarters.find((one) => one.id === id)!, project)
  const blank = starter('blank-landscape')
  // In order: a starter that keeps the card, an empty one, and an empty project's design worn by
  // the present project. The last two must give the same answer.
  const said = [starter('camera-focus'), blank, withDesignOf(project, blank)].map((next) =>
    fundraiserStays(project, next),
  )
  const leaves = expect.stringContaining('its card leaves the picture')
  expect(said).toEqual([expect.stringContaining('stays as it is now'), leaves, leaves])
})
