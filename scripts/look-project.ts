/*
 * Serves the output pages from a picture stage and photographs each chosen scene on every opened
 * source, then puts each source's pictures on a sheet. A scene is a set of changes, which stateOf
 * lays over the usual state whenever a page asks for it. The route handler reads the module
 * variables shown and now at that moment, so both must be set before the pages' clocks run on.
 * Scenes therefore go one after another, while the sources of one scene can work side by side.
 */
import type { Page } from 'playwright-core'
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { chatSamples } from '../app/src/chat/chat-feed/chat-samples.ts'
import { CHAT_WIDGET_LINES } from '../app/src/chat/chat-feed/chat-widget-line.ts'
import { normalizeOverlayStudioAsset } from '../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import { overlayStudioThemes } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import type { SupporterLine } from '../app/src/stream/recent-supporters/supporter-line.ts'
import {
  applyStreamPanelPreset,
  type CommunityMember,
  type StreamPanelStyle,
} from '../app/src/stream/stream-panels/stream-panels.ts'
import { newTimer } from '../app/src/support/subathon/subathon-timer.ts'
import { SUBATHON_TIMER, timerDisplay } from '../app/src/support/subathon/timer-display.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of a project's simple widgets over a bright and a dark game: `npm run script look-project.ts [scene …]`.
 * They land in .run/look-project, with a sheet of all of them for each format.
 */

const longName = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk'
const word = 'Honorificabilitudinitatibusquestionably'
/**
 * The even-odd rule leaves the inner rectangle unpainted: from 60 to 740 across and 60 to 390
 * down, the game behind shows through.
 */
const frame = `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="450"><path d="M0 0h800v450H0zM60 60v330h680V60z" fill="#00b4d8" fill-rule="evenodd"/><circle cx="400" cy="30" r="18" fill="#fff"/></svg>`
/**
 * The asset in stateOf and creatorImageAssetId of the long scene must both use this id, or the
 * banner would point at an asset that is not in the state.
 */
const PICTURE = '0123456789abcdef'

/**
 * Sent for scenes that bring no list of their own. Right-to-left text, emoji and Chinese
 * characters are mixed in to show how the rows cope with them.
 */
const supporters: Partial<SupporterLine>[] = [
  { eventType: 'Gift', title: 'BigHeartBen gifted 20 subscriptions' },
  { eventType: 'Super Chat', title: 'Jonas Weber sent a $50.00 Super Chat' },
  { eventType: 'Gift', title: 'نجمة الليل sent 5 Roses' },
  { eventType: 'Subscription', title: '🦊 夜狐 Fox 🌙 subscribed' },
]

/**
 * Also the source of the keys allowed in boxes, so a widget added here can be changed by a scene
 * at once.
 */
const placed = ['gameplay', 'camera', 'creator', 'events', 'goal', 'countdown', 'watermark'] as const

type Change = Partial<OverlayStudioWidgetPlacement>

/**
 * Apart from the three fields declared here, whatever a scene holds is copied straight into the
 * studio state.
 */
interface Scene extends Partial<StudioState> {
  /** Of single widgets, or of all. */
  boxes?: Partial<Record<(typeof placed)[number] | 'all', Change>>
  /**
   * Replaces the default list instead of adding to it, and travels beside the config, not inside
   * it.
   */
  supporters?: Partial<SupporterLine>[]
  /** Widgets share panels, in one of which this one has its turn. */
  grouped?: [style: StreamPanelStyle, turn: CommunityMember]
}

/**
 * The goal stands at 640 of 1000, so its bar has both a filled and an empty part. Chat stays off
 * unless a scene is grouped.
 */
const usual: Scene = {
  creatorLabel: 'Starting soon',
  creatorBannerEnabled: true,
  eventFeedEnabled: true,
  goalEnabled: true,
  goalLabel: 'New microphone',
  goalCurrent: 640,
  goalTarget: 1000,
  countdownEnabled: true,
  watermarkEnabled: true,
  chatEnabled: false,
}

/**
 * The themes come first, so a scene written out below would replace a theme of the same name. The
 * long scene keeps its goal half a unit under a billion, which gives the widest numbers together
 * with a fraction.
 */
const scenes: Record<string, Scene> = {
  ...Object.fromEntries(overlayStudioThemes.map((theme) => [theme, { theme, accentColor: '#ff4d2e' }])),
  long: {
    creatorLabel: `${word} with ${longName} and all of you, on this very long evening`,
    creatorImageAssetId: PICTURE,
    goalLabel: `${word} for the whole community and everybody else`,
    goalCurrent: 999_999_999.5,
    goalTarget: 1_000_000_000,
    supporters: [
      { eventType: 'Gift', title: `${longName} gifted 100 subscriptions` },
      { eventType: 'Gift'.repeat(60), title: `${'W'.repeat(60)} sent 5000 ${word}` },
      ...supporters,
    ],
  },
  borders: {
    boxes: {
      creator: { borderStyle: 'solid' },
      events: { borderStyle: 'neon', borderUseAccent: false, borderColor: '#00ffaa', heightPercent: 12 },
      goal: { borderStyle: 'pulse', borderWidth: 8 },
      camera: { borderStyle: 'neon', borderWidth: 6 },
      gameplay: { borderStyle: 'solid', borderWidth: 10 },
    },
  },
  own: {
    boxes: {
      all: { panelColor: '#ffffff', accentColor: '#0077b6' },
      creator: { fontPreset: 'playfair' },
      goal: { fontPreset: 'mono', textColor: '#7b2d26', panelColor: '#fff3b0' },
    },
  },
  shaped: {
    boxes: {
      creator: { aspectRatioLocked: false, heightPercent: 5 },
      goal: { aspectRatioLocked: false, heightPercent: 4, widthPercent: 60 },
      countdown: { aspectRatioLocked: false, heightPercent: 24 },
      watermark: { aspectRatioLocked: false, heightPercent: 10 },
    },
  },
  'grouped-chat': { grouped: ['detailed', 'chat'], creatorBannerEnabled: false },
  'grouped-events': { grouped: ['clean', 'events'], creatorBannerEnabled: false },
}

function stateOf(scene: Scene, format: OverlayStudioCanvasFormat): StudioState {
  // Takes out what is not studio state, so that only real state fields remain to be spread at the
  // end.
  const { boxes = {}, supporters: _, grouped, ...fields } = scene
  const picture = { id: PICTURE, fileName: `${PICTURE}.png`, mimeType: 'image/png', widthPercent: 14, xPercent: 90 }
  // Later entries win: the studio's defaults, then the usual values, then the scene's own fields.
  // For one widget the order is default placement, all, its own box: in the scene own, the goal
  // gets the panel colour #fff3b0 instead of #ffffff but keeps the accent #0077b6 from all. The
  // countdown began a second before now and ends 754 seconds after it, which is 12:34.
  const state = {
    ...studioState(readProjects({}), 'live', format),
    ...usual,
    countdownStartedAt: new Date(now - 1000).toISOString(),
    countdownEndsAt: new Date(now + 754_000).toISOString(),
    widgets: placed.map((id) => ({ ...defaultOverlayWidgetPlacement(id, format), ...boxes.all, ...boxes[id] })),
    assets: [normalizeOverlayStudioAsset({ ...picture, borderStyle: 'solid' })!],
    ...fields,
  }
  if (!grouped) return state
  const [style, community] = grouped
  // Chat and subathon have to be among the widgets before the preset is applied, since the preset
  // works on the state it is handed.
  const more = (['chat', 'subathon'] as const).map((id) => defaultOverlayWidgetPlacement(id, format))
  const all = applyStreamPanelPreset({ ...state, widgets: [...state.widgets, ...more] }, style)
  // Turns on the chat that the usual values keep off, and picks the member whose turn it is
  // without losing the other panel settings of the preset.
  return { ...all, chatEnabled: true, streamPanels: { ...all.streamPanels, community } }
}

/**
 * 5,025,000 milliseconds are 1:23:45. The timer is paused and made only once, so all scenes show
 * the same time.
 */
const timer = timerDisplay({ ...newTimer(), mode: 'paused', remainingMs: 5_025_000, session: 1 }, true)

/**
 * The time that stateOf counts from. It is set again from a page's clock before each scene.
 */
let now = Date.now()
let shown: Scene = {}
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))

const stage = await startPictureStage('look-project', (router) => {
  serveOutputPages(router)
  // The same drawing answers for any asset asked for here, although stateOf describes the asset as
  // a PNG.
  router.get('/studio-asset/', () => ({ type: 'image/svg+xml', body: frame }))
  // Built anew for each request, from the current scene and the format named in the query, so
  // sources of different formats get their own placements.
  router.get(STUDIO_STATE, ({ query }) =>
    json({
      config: stateOf(shown, query.get('format') as OverlayStudioCanvasFormat),
      modules,
      supporters: shown.supporters ?? supporters,
      [CHAT_WIDGET_LINES]: chatSamples('twitch'),
      [SUBATHON_TIMER]: timer,
    }),
  )
})

const sources = await stage.openSources('/browser/foreground/live')

/**
 * Page time and real time are both needed: the clock calls run the page's timers, while the wait
 * between them gives requests and loading 700 real milliseconds. The last second of page time lets
 * whatever arrived in the wait play out.
 */
async function takePicture(page: Page, name: string): Promise<void> {
  await page.clock.runFor(3000)
  await page.waitForTimeout(700)
  await page.clock.runFor(1000)
  await page.screenshot({ path: stage.fileOf(name) })
}

const wanted = chosen(Object.keys(scenes))
for (const scene of wanted) {
  // The pages' clocks are moved by hand and drift from the computer's, so the countdown is
  // reckoned from the page's own time. Otherwise it would show a different rest in each scene.
  now = await sources[0]!.page.evaluate(() => Date.now())
  shown = scenes[scene]!
  // Has to finish before the next round, because all sources share the one shown scene.
  await Promise.all(sources.map(({ page, name }) => takePicture(page, `${scene}-${name}`)))
}
for (const { format, name } of sources) {
  // Must follow the same naming pattern as the calls of takePicture above, or the sheet would look
  // for pictures that were not taken.
  const pictures = wanted.map((scene) => `${scene}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 6, format, pictures)
}
await stage.close()
