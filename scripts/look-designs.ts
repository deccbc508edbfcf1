/*
 * Lays the foreground page and the alerts page over each other and photographs both for every
 * chosen design. The state route builds the studio state from the current design, and the events
 * route hands out alerts from a growing list. For each design the loop sets it, turns the paused
 * clocks on, sends one alert and takes the picture while the alert stands. The next design starts
 * after that alert has gone on every page, because design and alerts are shared by all of them.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { fakeHost } from '../app/src/base/core/main/fake-core.ts'
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { overlayPage } from '../app/src/base/overlay-server/main/index.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { streamDesignCollections } from '../app/src/stream/stream-design/design-collections.ts'
import { serveDesignMaterial } from '../app/src/stream/stream-design/main/index.ts'
import { normalizeStreamDesign, streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { root } from './bundles.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Lays out every design with an alert, chat, a goal, a timer and a banner, over a bright and a dark game, in both formats:
 * `npm run script look-designs.ts [collection …]`. They land in .run/look-designs, with sheets of all of them.
 * NAMES=arabic, chinese, hindi, thai or long gives everybody such a name, COLORS=#0b1a3a,#3a0b1a the creator such colors.
 */

type Box = readonly [x: number, y: number, width: number]
/**
 * Place and width are percentages of the canvas. A widget without a box for a format is left out
 * there, as the events are in portrait.
 */
const boxes: Partial<Record<OverlayStudioWidgetId, Partial<Record<OverlayStudioCanvasFormat, Box>>>> = {
  camera: { landscape: [87, 81, 19], portrait: [74, 94, 28] },
  creator: { landscape: [26, 12, 38], portrait: [50, 7, 82] },
  alert: { landscape: [73, 33, 45], portrait: [50, 70, 86] },
  countdown: { landscape: [14, 34, 19], portrait: [27, 94, 42] },
  goal: { landscape: [27, 52, 42], portrait: [50, 15.5, 82] },
  chat: { landscape: [27, 79, 42], portrait: [50, 33, 82] },
  events: { landscape: [63, 82, 25] },
}
const placed = Object.keys(boxes) as (keyof typeof boxes)[]

const namesakes: Record<string, readonly [string, string, string]> = {
  usual: ['River Song', 'Jonas Weber', 'BigHeartBen'],
  arabic: ['عبد الرحمن بن يوسف', 'جميلة الليل', 'شيخ المحبين'],
  chinese: ['今晚的月色真美', '夜狐小姐', '慢慢来不着急'],
  thai: ['สมชายใจดี', 'น้ำฝนยามเช้า', 'พี่เสือใจกว้าง'],
  hindi: ['अनुष्का श्रीवास्तव', 'रात का राजा', 'दिल से गेमर'],
  long: ['TheQuickestRiverQueen_jpg', 'xX_DarkSniperGrandmaster99_Xx', 'Donaudampfschifffahrtskapitän'],
}
/**
 * The three names go to the alert, a chat author and the gift giver, in this order. A word that is
 * not a key above has no names to take apart, and the script stops here.
 */
const [celebrated, writer, giver] = namesakes[process.env.NAMES ?? 'usual']!

const said = [
  ['twitch', 'mara_codes', 'That boss never stood a chance', 'subscriber'],
  ['youtube', writer, 'Good evening from Hamburg! Is this the long version of the level?'],
  ['kick', '夜狐 Fox', 'gg, one more round?', 'moderator'],
] as const
/**
 * The role is undefined for an entry with three parts. The index serves as id, which is enough
 * because the list stays the same for the whole run.
 */
const lines = said.map(([platform, authorName, message, role], id) => ({
  id: `${id}`,
  platform,
  authorName,
  message,
  role,
}))
const supporters = [
  { eventType: 'Gift', senderName: giver, title: `${giver} gifted 20 subscriptions` },
  { eventType: 'Subscription', senderName: 'Oda', title: 'Oda subscribed' },
]
const alert = {
  platform: 'Twitch',
  eventType: 'Subscription',
  senderName: celebrated,
  title: `${celebrated} resubscribed`,
  message: 'Seven months already! Thank you for the calm evenings.',
  durationSeconds: 3,
}

/** Looks that a collection has beside its usual one. */
const others: Record<string, object> = {
  'extra-life-game-day': { ...streamDesignForCollection('extra-life'), extraLifeStyle: 'game-day' },
  'blossom-night': { collection: 'blossom', primary: '#d9a7ff', secondary: '#f6c2cf' },
}
/**
 * A single colour sets just the primary one, and without the variable both stay undefined.
 */
const [primary, secondary] = process.env.COLORS?.split(',') ?? []
/**
 * Leaves a missing colour out altogether, so no undefined value lands in the design object.
 */
const colours = { ...(primary && { primary }), ...(secondary && { secondary }) }
/**
 * The chosen colours go into the usual collections; the extra looks keep their own and would win
 * if a name occurred twice.
 */
const designs: Record<string, object> = {
  ...Object.fromEntries(streamDesignCollections.map(({ id }) => [id, { collection: id, ...colours }])),
  ...others,
}

let design: unknown
/**
 * Grows by one alert per design and is not shortened, since the pages' positions are indexes into
 * it.
 */
const sent: object[] = []
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))

/**
 * Built anew for each request, so the countdown has 754 seconds, or 12:34, left in every answer.
 * The goal stands at 640 of 1000, which is 64 percent.
 */
function config(format: OverlayStudioCanvasFormat) {
  const now = Date.now()
  return {
    ...studioState(readProjects({}), 'live', format),
    creatorLabel: 'Friday night with Mira',
    goalEnabled: true,
    goalLabel: 'New microphone',
    goalCurrent: 640,
    goalTarget: 1000,
    countdownEnabled: true,
    countdownStartedAt: new Date(now - 1000).toISOString(),
    countdownEndsAt: new Date(now + 754_000).toISOString(),
    eventFeedEnabled: boxes.events?.[format] !== undefined,
    widgets: placed.flatMap((id) => {
      // Returning an empty list makes flatMap skip the widget. Otherwise the usual placement stays
      // and just its position and width are replaced.
      const box = boxes[id]?.[format]
      if (!box) return []
      const [xPercent, yPercent, widthPercent] = box
      return { ...defaultOverlayWidgetPlacement(id, format), xPercent, yPercent, widthPercent }
    }),
    design: normalizeStreamDesign(design),
  }
}

const stage = await startPictureStage('look-designs', (router) => {
  serveOutputPages(router)
  serveDesignMaterial({ server: router, host: fakeHost(join(root, 'app')) })
  router.get('/alerts', () => overlayPage({ title: 'Alerts', script: 'alerts-page', data: { project: 'live' } }))
  // One page with two frames of full size, the alerts on top. Their order matters beyond the
  // layering: the script later finds the alerts as the third frame, after the page itself and the
  // foreground.
  router.get('/both', ({ query }) => {
    const frame = (path: string) =>
      `<iframe src="${path}?format=${query.get('format')}" style="position:absolute;width:100%;height:100%;border:0"></iframe>`
    return {
      type: 'text/html; charset=utf-8',
      body: `<!doctype html><body style="margin:0">${frame('/browser/foreground/live')}${frame('/alerts')}`,
    }
  })
  router.get(STUDIO_STATE, ({ query }) =>
    json({ config: config(query.get('format') as OverlayStudioCanvasFormat), modules, supporters, chat: lines }),
  )
  // The position is the number of alerts a page has had: after 2, with three sent, it gets the
  // third and the new position 3.
  router.get('/events', ({ query }) => {
    const after = Number(query.get('after'))
    return json({ events: sent.slice(after), nextAfter: sent.length, testAfter: 0, directAfter: 0, providerRead: true })
  })
  router.post('/alert-delivery', () => ({ status: 204 }))
})

const STEP = 250

/** Turns the page's clock on; what the page loads has real time as well. */
async function turn(page: Page, steps: number): Promise<void> {
  // Twelve steps are three seconds for the page but take about a fifth of a second, with a short
  // real pause after each for requests to come back.
  for (let step = 0; step < steps; step += 1) {
    await page.clock.runFor(STEP)
    await page.waitForTimeout(15)
  }
}

/**
 * Looks first and turns after, so a state already reached costs no time. It goes on until the
 * element is there, so pass a selector that the alerts frame is sure to reach.
 */
async function turnUntil(page: Page, reached: string): Promise<void> {
  while (!(await page.frames()[2]!.locator(reached).count())) await turn(page, 1)
}

/** Entrances are over; what never ends stands still somewhere on its way. */
function holdStill(): void {
  // Runs inside the page and so may not use anything from this script.
  for (const motion of document.getAnimations()) {
    // An endless animation has an infinite end, and one without an effect gives no number; both
    // are set to 2400 milliseconds, the others to their end.
    const end = Number(motion.effect?.getComputedTiming().endTime)
    motion.pause()
    motion.currentTime = Number.isFinite(end) ? end : 2400
  }
}

/**
 * Waits for the alert to stand, stops all motion in every frame and takes the picture. Then it
 * waits until the alert's box is hidden, so the next design does not begin with the old alert
 * still showing.
 */
async function takePicture(page: Page, name: string): Promise<void> {
  await turnUntil(page, '#box[data-phase="in"]')
  await page.waitForTimeout(250)
  for (const frame of page.frames()) await frame.evaluate(holdStill)
  await page.screenshot({ path: stage.fileOf(name) })
  await turnUntil(page, '[hidden] > #box')
}

const wanted = chosen(Object.keys(designs))
const sources = await stage.openSources('/both')
// From here the pages' time moves just when the script turns it on. The moment to pause at must
// lie ahead of the page's present time, hence the added minute.
for (const { page } of sources) await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 60_000)
for (const name of wanted) {
  design = designs[name]
  // Gives the pages three seconds of their time to take up the new design before the alert is
  // sent.
  await Promise.all(sources.map(({ page }) => turn(page, 12)))
  // The design's name makes each alert's id different, though the rest of the alert is the same.
  sent.push({ ...alert, alertAuditId: name })
  await Promise.all(sources.map((source) => takePicture(source.page, `${name}-${source.name}`)))
}
for (const { format, name } of sources) {
  // The sheet repeats the order of the chosen designs, with the names under which their pictures
  // were saved.
  const pictures = wanted.map((look) => `${look}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 6, format, pictures)
}
await stage.close()
