/*
 * Builds whole projects with widgets switched on, serves the real output pages with invented data
 * and photographs them stacked as one picture. The main loop puts the current scene into `scene`
 * and `open`, the routes read both whenever a page asks, and `takePicture` turns the clock long
 * enough for the pages to take up the change. As these two are shared by all sources, only one
 * scene can be in work at a time. Times that run out are worked out anew in each answer, so they
 * look the same however long the run takes.
 */
import type { Page } from 'playwright-core'
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { steadyNow } from '../app/src/base/core/steady-time.ts'
import { chatSamples } from '../app/src/chat/chat-feed/chat-samples.ts'
import { CHAT_WIDGET_LINES } from '../app/src/chat/chat-feed/chat-widget-line.ts'
import { type GameQueueState, newGameQueue, publicGameQueue } from '../app/src/community/game-queue/game-queue.ts'
import { STREAM_QUEUE } from '../app/src/community/game-queue/queue-on-stream.ts'
import { openWheelDisplay } from '../app/src/community/giveaways/giveaway-display-state.ts'
import { LocalWheelEventBuffer } from '../app/src/community/giveaways/local-wheel-events.ts'
import { POINT_GAME_HOST } from '../app/src/community/monthly-points/monthly-points.ts'
import { STREAM_POLL } from '../app/src/community/polls/poll-on-stream.ts'
import { crowdHelp } from '../app/src/community/viewer-crowd/crowd-command.ts'
import { STREAM_CROWD } from '../app/src/community/viewer-crowd/crowd-on-stream.ts'
import { withWidgetShown } from '../app/src/stream/overlay-projects/layout-items.ts'
import type { OverlayStudioScene } from '../app/src/stream/overlay-projects/overlay-project.ts'
import { createOverlayStarterProject, overlayStarters } from '../app/src/stream/overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioAsset } from '../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import { withFields } from '../app/src/stream/overlay-projects/project-layout.ts'
import {
  canvasFormats,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { RECENT_SUPPORTERS } from '../app/src/stream/recent-supporters/supporter-line.ts'
import { streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { serveAlertPages } from '../app/src/support/alerts/main/overlay-pages.ts'
import { CHARITY_EVENTS } from '../app/src/support/charity/charity-alert-event.ts'
import { CHARITY_DONORS, CHARITY_QR, STREAM_CHARITY } from '../app/src/support/charity/charity-progress.ts'
import { CharityDonationQr } from '../app/src/support/charity/main/charity-donation-qr.ts'
import { addToGoal } from '../app/src/support/goals/goal-counting.ts'
import { goalFromInput } from '../app/src/support/goals/goal-form.ts'
import { newGoalSet } from '../app/src/support/goals/goal-set.ts'
import { STREAM_GOALS, streamGoals } from '../app/src/support/goals/stream-goals.ts'
import { newSubscriptionGoal } from '../app/src/support/goals/subscription-goal.ts'
import { normalizeSponsorBanner } from '../app/src/support/sponsors/sponsor-banner.ts'
import { shareSponsorAcrossFormats } from '../app/src/support/sponsors/sponsor-formats.ts'
import { STREAM_SPONSORS } from '../app/src/support/sponsors/sponsors-on-stream.ts'
import { newTimer } from '../app/src/support/subathon/subathon-timer.ts'
import { SUBATHON_TIMER, timerDisplay } from '../app/src/support/subathon/timer-display.ts'
import {
  type CrowdMember,
  type CrowdView,
  tavrinCharacters,
  tavrinColors,
} from '../packages/events/src/crowd/tavrin-looks.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of whole projects, with all their pages over a bright and a dark game and a creator before the camera:
 * `npm run script look-places.ts [scene …]`. They land in .run/look-places, with a sheet of all of them for each format.
 */

interface Scene {
  project: OverlayStudioScene
  /** In the order in which somebody switches them on. */
  on?: readonly OverlayStudioWidgetId[]
  /**
   * Gives the crowd a help card, which `crowd` adds to its answer.
   */
  help?: true
  /**
   * Lets the giveaway route answer with a keyword, a prize and an open wheel instead of an empty
   * object.
   */
  giveaway?: true
}

/**
 * Read from an empty object, so the pictures start from the projects as they come and not from
 * what somebody has saved.
 */
const { scenes: fresh } = readProjects({})
const project = (id: string) => fresh.find((scene) => scene.id === id)!
const starter = (id: string) => createOverlayStarterProject(overlayStarters.find((each) => each.id === id)!, 'custom-1')

const evening = ['goal', 'subathon', 'sponsor', 'tavrins'] as const
/**
 * The scenes all, all-back and all-mixed switch on the same nine widgets in three orders, as each
 * widget is added to the layout that the ones before it have left. A widget added here belongs in
 * all-mixed too, which has its own list.
 */
const all = ['goal', 'subathon', 'poll', 'queue', 'charity', 'monthly', 'ticker', 'tavrins', 'sponsor'] as const
const shown = ['chat', 'events'] as const

const scenes: Record<string, Scene> = {
  live: { project: project('live') },
  evening: { project: project('live'), on: evening },
  poll: { project: project('live'), on: ['poll'] },
  giveaway: { project: project('live'), on: [...evening, 'charity'], giveaway: true },
  help: { project: project('live'), on: evening, help: true },
  ...Object.fromEntries(['starting', 'brb', 'ending'].map((id) => [id, { project: project(id) }])),
  ...Object.fromEntries(overlayStarters.map(({ id }) => [id, { project: starter(id), on: [...shown, ...evening] }])),
  rest: { project: project('live'), on: ['countdown', 'watermark', 'donor-scroller', 'poll', 'subathon'] },
  all: { project: project('live'), on: all },
  'all-back': { project: project('live'), on: all.toReversed() },
  'all-mixed': {
    project: project('live'),
    on: ['poll', 'tavrins', 'charity', 'sponsor', 'queue', 'ticker', 'monthly', 'goal', 'subathon'],
  },
}

/**
 * Ties the asset, its file name and the sponsor's count in the state answer together; all three
 * have to use the same id.
 */
const SPONSOR = '00000000000000000001'
/**
 * The asset calls itself a PNG, but its address is answered with this drawing as SVG, and the
 * browser goes by the type in the answer.
 */
const artwork = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 400"><rect width="800" height="400" rx="50" fill="#103f35"/>
<circle cx="200" cy="200" r="120" fill="#f4c95d"/><text x="360" y="235" font-family="Georgia" font-size="84" fill="#fff">Northlight</text></svg>`
const sponsor = normalizeOverlayStudioAsset({
  ...{ id: SPONSOR, fileName: `${SPONSOR}.png`, mimeType: 'image/png', sponsor: true },
  sponsorBanner: normalizeSponsorBanner({
    ...{ composed: true, name: 'Northlight Tea', offer: '20% off your first box', code: 'ROBIN20' },
    ...{ website: 'https://northlight-tea.example/', accent: '#24bd82' },
  }),
  sponsorDetails: { goal: { enabled: true, name: 'Tea for everybody', target: 50_000, reward: 'I drink chilli tea' } },
})!

/**
 * Switches the widgets on one after another, each on the scene that the one before has returned:
 * for evening the goal in every format, then the subathon, then the sponsor, then the tavrins.
 * Without a list the project comes back as it began.
 */
function arranged({ project: begun, on = [] }: Scene): OverlayStudioScene {
  return on.reduce((scene, id) => {
    // A sponsor needs its asset and is handed the whole scene once, so it does not go through the
    // formats one by one like the other widgets.
    if (id === 'sponsor') return shareSponsorAcrossFormats(scene, sponsor)
    const show = (each: OverlayStudioScene, format: OverlayStudioCanvasFormat) =>
      withFields(each, format, withWidgetShown(each.formatLayouts[format], id, true))
    return canvasFormats.reduce(show, scene)
  }, begun)
}

const names = [
  'Ada',
  'نجمة الليل',
  '🦊 夜狐 Fox 🌙',
  'Donaudampfschifffahrtsgesellschaft',
  'Sam',
  'Robin',
  'BigHeartBen',
]
/**
 * Slots count from 1. Steps of 7 through the characters keep neighbours from simply following the
 * order of the list, and the players at 0, 3 and 6 get a colour of their own while the others
 * carry no colour field at all.
 */
const players = names.map(
  (name, index): CrowdMember => ({
    ...{ slot: index + 1, name, growthStage: 3, reaction: 'idle', reactionAt: 0 },
    character: tavrinCharacters[(index * 7) % tavrinCharacters.length]!,
    ...(index % 3 === 0 && { color: tavrinColors[index % tavrinColors.length]! }),
  }),
)
/**
 * The name serves as key and user id too, so no name may stand twice in the queue.
 */
const inQueue = (...people: string[]): GameQueueState['waiting'] =>
  people.map((name) => ({ key: name, platform: 'twitch', userId: name, name }))
const queue = publicGameQueue({
  ...newGameQueue('one', new Date().toISOString()),
  ...{ enabled: true, mode: 'open', called: inQueue('BigHeartBen'), waiting: inQueue('Ada', 'Sam', 'Robin', 'Avery') },
})
/**
 * The votes add up to 1000, which `poll` states as its total by hand, so a change here needs the
 * same change there. The shares are 61.2, 24.5 and 14.3 percent.
 */
const votes = [
  { label: 'Harbor', votes: 612 },
  { label: 'Desert outpost', votes: 245 },
  { label: 'Old town', votes: 143 },
]
/**
 * Has no end yet; the state answer adds one that lies 75 seconds ahead each time.
 */
const poll = { question: 'Which map do we play next?', options: votes, total: 1000, status: 'open', visible: true }
const counted = { metric: 'subs', reset: 'never', target: 100 }
/**
 * Goes through the same steps as a goal from the form and then counts 17 of 100. The id is set by
 * hand, because the first line of the ticker points to it.
 */
const goals = [
  addToGoal({ ...goalFromInput({ ...counted, label: 'Pie face' }, undefined, '2026-11'), id: 'goal-1' }, 17),
]
const set = newGoalSet()
const lines = [
  { kind: 'goal' as const, goalId: 'goal-1' },
  { kind: 'text' as const, text: 'Thank you all for being here tonight!' },
]
/**
 * The scores fall by one from 4200 to 4196, so no two viewers tie and the ranks 1 to 5 agree with
 * them.
 */
const standings = {
  month: '2026-12',
  rows: names
    .slice(0, 5)
    .map((viewer, index) => ({ viewer, platform: 'Twitch', rank: index + 1, score: 4200 - index })),
}
/**
 * The donation address here is also what the QR code is drawn from, and the number in the campaign
 * key is the reference that `config` gives for the participant.
 */
const charity = {
  ...{ status: 'fresh', message: 'Extra Life · updated', name: 'Nova plays for kids', raised: 1284.5, target: 2500 },
  ...{ updatedAt: Date.now(), campaignKey: 'participant:565475', donationCount: 48 },
  donationUrl: 'https://www.extra-life.org/participants/565475/donate',
}
const supporters = [
  { eventType: 'Gift', title: 'BigHeartBen gifted 20 subscriptions' },
  { eventType: 'Super Chat', title: 'Jonas Weber sent a $50.00 Super Chat' },
  { eventType: 'Gift', title: 'نجمة الليل sent 5 Roses' },
  { eventType: 'Subscription', title: '🦊 夜狐 Fox 🌙 subscribed' },
]

/**
 * Each module counts as enabled, so no widget is missing merely because its module is switched
 * off.
 */
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const buffer = new LocalWheelEventBuffer()
const codes = new CharityDonationQr()
/**
 * Names a design collection that all scenes wear; when it is unset or empty, the design of the
 * state stays.
 */
const { DESIGN } = process.env
/**
 * Begins with the live scene, since the pages are opened and ask for their state before the main
 * loop has chosen one.
 */
let scene: Scene = scenes.live!
let open = arranged(scene)

function config(format: OverlayStudioCanvasFormat) {
  // The project on show is the only one in the list and also the active one, and the sponsor is
  // the only asset, so the widget has its picture to refer to.
  const state = studioState(
    { ...readProjects({}), scenes: [open], activeScene: open.id, assets: [sponsor] },
    open.id,
    format,
  )
  const participant = { kind: 'participant', reference: '565475', currency: 'USD' }
  // An empty label is replaced as well, not only a missing one.
  const creatorLabel = state.creatorLabel || 'Robin plays Harbor Lights'
  const filled = {
    creatorLabel,
    goalLabel: 'New microphone',
    goalCurrent: 640,
    goalTarget: 1000,
    charityLabel: 'Game day for kids',
  }
  // Later spreads win: the filled values replace those of the state, and a design from the
  // environment replaces the state's own. The countdown ends 754 seconds after each answer, so it
  // starts again at 12:34 whenever a page asks.
  return {
    ...state,
    ...filled,
    charityGoal: { ...participant, display: { layout: 'progress', showQr: true } },
    countdownEndsAt: new Date(Date.now() + 754_000).toISOString(),
    ...(DESIGN && { design: streamDesignForCollection(DESIGN) }),
  }
}

function crowd(): CrowdView {
  const view: CrowdView = { names: true, movement: 'roam', players }
  // The card's end moves along with each answer, a minute ahead, so it does not run out while the
  // pictures are taken.
  return scene.help ? { ...view, helpCard: { text: crowdHelp.help, expiresAt: Date.now() + 60_000 } } : view
}

const WHOLE = '/whole'
/**
 * The order is the order of the layers: the frames lie exactly over each other and later ones are
 * painted on top, so the alerts cover the foreground and that covers the background. The drawn
 * camera and game come before all three and stay beneath them.
 */
const pages = ['background', 'foreground', 'alerts-giveaways']
const frameStyle = 'position:absolute;inset:0;width:100%;height:100%;border:0'
const stage = await startPictureStage('look-places', (router) => {
  serveOutputPages(router)
  serveAlertPages(router)
  router.get(WHOLE, ({ query }) => {
    // The format asked of the outer page is passed on to each frame, which would otherwise not
    // know which layout to show.
    const frames = pages.map(
      (page) => `<iframe src="/browser/${page}/live?format=${query.get('format')}" style="${frameStyle}"></iframe>`,
    )
    return { type: 'text/html', body: `<body style="margin:0"><div id="real"></div>${frames.join('')}` }
  })
  router.get('/studio-asset/', () => ({ type: 'image/svg+xml', body: artwork }))
  // No events, so no alert covers the widgets; the standings of the month travel in the same
  // answer.
  router.get('/events', () => json({ events: [], standings, nextAfter: 0, arcadeRound: null, providerRead: true }))
  router.get('/wheel-events', ({ query }) => json(buffer.read(Number(query.get('after')), Date.now())))
  router.get('/claim-state', () => json(null))
  router.get('/giveaway-display-state', () => {
    const openWheel = openWheelDisplay({ slices: names, hiddenNames: 0 })
    return json(scene.giveaway ? { keyword: '!giveaway', prizeName: 'A signed mug', openWheel } : {})
  })
  router.get(CHARITY_EVENTS, () => json({ feed: 'one', cursor: 0, events: [] }))
  router.get(CHARITY_DONORS, () => json({ version: '1', lines: ['Jonas Weber — $50.00'] }))
  router.get(CHARITY_QR, () => ({ type: 'image/svg+xml', body: codes.svg(charity.donationUrl) }))
  router.get(STUDIO_STATE, ({ query }) => {
    // Is 3 hours and 42 minutes. The end is reckoned from the steady clock and not from the date,
    // and anew in each answer, so the timer shows about the same in each picture.
    const remainingMs = 13_320_000
    const running = { mode: 'running', session: 1, remainingMs, endAt: steadyNow() + remainingMs } as const
    // The parts stand under the names that the app's own modules export, so they stay in step with
    // what the pages look for.
    return json({
      config: config(query.get('format') as OverlayStudioCanvasFormat),
      modules,
      [POINT_GAME_HOST]: 'monthly',
      [CHAT_WIDGET_LINES]: chatSamples('twitch'),
      [RECENT_SUPPORTERS]: supporters,
      [STREAM_CHARITY]: charity,
      [STREAM_CROWD]: crowd(),
      [STREAM_GOALS]: streamGoals(newSubscriptionGoal(), {
        ...set,
        goals,
        ticker: { ...set.ticker, enabled: true, lines },
      }),
      [STREAM_POLL]: { ...poll, heard: true, endsAt: Date.now() + 75_000 },
      [STREAM_QUEUE]: queue,
      [STREAM_SPONSORS]: { [SPONSOR]: { current: 12_550 } },
      [SUBATHON_TIMER]: timerDisplay({ ...newTimer(), ...running }, true),
    })
  })
})

/** Who sits before the camera, and where the player aims. */
function drawReal([camera, game]: ({ xPercent: number; yPercent: number; widthPercent: number } | undefined)[]): void {
  // Runs in the browser and therefore gets the boxes handed over. Their order is fixed by the
  // caller: first the camera, then the game.
  const real = document.querySelector<HTMLElement>('#real')!
  // The style attribute is left open here, and `inner` has to close it: it begins with more
  // styles, ends them with a quote and a bracket, and then goes on with the content. A box's
  // position is its middle, so one at 50% with a width of 40% begins at 30%. Without a box nothing
  // is drawn.
  const at = (box: typeof camera, shape: string, inner: string) =>
    box
      ? `<div style="position:absolute;left:${box.xPercent}%;top:${box.yPercent}%;width:${box.widthPercent}%;aspect-ratio:${shape};translate:-50% -50%;${inner}</div>`
      : ''
  const face =
    'background:#5a6b7f"><i style="position:absolute;left:31%;top:14%;width:38%;height:56%;border-radius:50%;background:#f0c9a4"></i><i style="position:absolute;left:15%;top:74%;width:70%;height:26%;border-radius:50% 50% 0 0;background:#3f7d58"></i>'
  const aim =
    'outline:2px dashed #f0f"><i style="position:absolute;left:50%;top:50%;width:70px;height:70px;border:6px solid #f0f;border-radius:50%;translate:-50% -50%"></i>'
  // The game goes in first, so that the camera lies over it where the two overlap.
  real.innerHTML = at(game, '16/9', aim) + at(camera, '4/3', face)
}

async function takePicture(page: Page, format: OverlayStudioCanvasFormat, name: string): Promise<void> {
  const { widgets } = open.formatLayouts[format]
  // A box that is fully transparent counts as missing, so nothing is drawn behind a camera or a
  // game that the project does not show.
  await page.evaluate(
    drawReal,
    ['camera', 'gameplay'].map((id) => widgets.find((box) => box.id === id && box.opacity > 0)),
  )
  // Timers need the page's clock, while answers and pictures need real time, so the two take
  // turns: 5.5 seconds on the clock and 2 real ones in all. In between, an answer that came in can
  // start the next timer.
  for (let turn = 0; turn < 5; turn += 1) {
    await page.clock.runFor(1100)
    await page.waitForTimeout(400)
  }
  await page.screenshot({ path: stage.fileOf(name) })
}

/** How high everything has come out, in percent of the picture. */
async function measure(page: Page, format: string): Promise<void> {
  // The first frame is the outer page itself and is skipped; the others are the three layers.
  const found = await Promise.all(
    page
      .frames()
      .slice(1)
      .map((frame) =>
        frame.evaluate(() =>
          [...document.querySelectorAll<HTMLElement>('main > *')].flatMap((place) => {
            // Where a place holds a panel, the panel is measured, as the place around it can be
            // larger than what is seen.
            const panel = place.querySelector<HTMLElement>('.panel') ?? place
            const { left, top, width, height } = panel.getBoundingClientRect()
            // Each frame fills the whole window, so percentages of the frame are percentages of
            // the picture: a left edge of 64 in a width of 1280 gives 5.0.
            const percent = [
              (100 * left) / innerWidth,
              (100 * top) / innerHeight,
              (100 * width) / innerWidth,
              (100 * height) / innerHeight,
            ]
            // Places without width or height are left out, as they show nothing; the empty list
            // vanishes in the flatMap.
            return width && height
              ? [
                  `${place.dataset.widget ?? ''} ${panel.className}: ${percent.map((each) => each.toFixed(1)).join(' ')}`,
                ]
              : []
          }),
        ),
      ),
  )
  console.log(format, found.flat())
}

const sources = await stage.openSources(WHOLE)
const wanted = chosen(Object.keys(scenes))
for (const name of wanted) {
  // Both are set before a page's clock is turned, so that the next state the pages ask for is
  // already that of this scene.
  scene = scenes[name]!
  open = arranged(scene)
  await Promise.all(sources.map(({ page, format, name: source }) => takePicture(page, format, `${name}-${source}`)))
  // With MEASURE set, only the sources with dark in their name are measured, one after another, so
  // the printed lists keep their order.
  if (process.env.MEASURE)
    for (const { page, name: source } of sources.filter(({ name: each }) => each.includes('dark')))
      await measure(page, `${name} ${source}`)
}
// Each source gets a sheet of its own with all the chosen scenes, made of the names under which
// `takePicture` has saved them.
for (const { format, name } of sources) {
  const pictures = wanted.map((each) => `${each}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 6, format, pictures)
}
await stage.close()
