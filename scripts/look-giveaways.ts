/*
 * Films giveaway draws picture by picture on a clock that the script moves itself, so that a slow
 * machine changes nothing in the pictures. The routes answer from `shown`, `buffer` and `alerts`,
 * which the loop at the end sets for each scene. Each round first clears the screen, lets the
 * pages read the new look, publishes the draw and waits for it to appear before filming. All
 * sources are filmed side by side, and the sheets are put together after the last scene.
 */
import type { Page } from 'playwright-core'
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { overlayPage } from '../app/src/base/overlay-server/main/index.ts'
import { openWheelDisplay } from '../app/src/community/giveaways/giveaway-display-state.ts'
import { LocalWheelEventBuffer, type WheelPublication } from '../app/src/community/giveaways/local-wheel-events.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import type { OverlayStudioCanvasFormat } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { streamDesignCollections } from '../app/src/stream/stream-design/design-collections.ts'
import { streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Films giveaways as viewers see them, over a bright and a dark game: `npm run script look-giveaways.ts [scene …]`.
 * The pictures land in .run/look-giveaways, with a sheet of them for each source. SOURCES=portrait-dark films only there,
 * and STILL=1 what viewers see whose system asks for less motion.
 */

const PAGE = '/giveaways'
const PICTURE = '0d7f0000-0000-4000-8000-000000000000'
const logo = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 360" width="640" height="360">
  <defs><linearGradient id="a" x2="1" y2="1"><stop stop-color="#1d3a8f"/><stop offset="1" stop-color="#e2557b"/></linearGradient></defs>
  <rect width="640" height="360" rx="30" fill="url(#a)"/><circle cx="320" cy="130" r="86" fill="#ffd35c"/>
  <path d="M262 130l42 42 78-84" fill="none" stroke="#1d2130" stroke-width="26"/></svg>`

const people = ['River', 'mara_codes', 'BigHeartBen', 'Lumen', 'Ana Sofía', 'NovaPlays', 'Old Timer', 'PixelPetra']
/**
 * Scenes pick winners from this list by position, for example 1 for the long word and 7 for the
 * row of W, so the order must stay.
 */
const hostile = [
  '<img src=x onerror=alert(1)>',
  'Donaudampfschifffahrtselektrizitätenhaup',
  '\u202eeman desrever',
  '🦊🌙👩‍👩‍👧‍👦🎉🦊🌙👩‍👩‍👧‍👦🎉',
  'نجمة الليل في السماء',
  '夜狐の配信を見る人',
  '&lt;b&gt;bold&lt;/b&gt;',
  'WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW',
]
const crowd = (count: number) =>
  Array.from({ length: count }, (_, place) => {
    // Steps of five through sixteen names reach each name once in the first sixteen places, since
    // 5 and 16 share no factor. Lumen, at position 3, comes up at place 7. So a crowd of sixteen
    // or more holds every possible winner with the name unchanged.
    const name = [...people, ...hostile][(place * 5) % 16]!
    // Later places get their number added to keep the names distinct: place 16 is River again and
    // becomes "River16". Cutting to thirty characters leaves room for the number.
    return place < 16 ? name : `${name.slice(0, 30)}${place}`
  })

/**
 * The fields of a publication are optional here because a scene without `entrants` publishes no
 * draw and shows only the open giveaway.
 */
interface Scene extends Partial<WheelPublication> {
  /** What is recorded, from the draw on. */
  seconds: number
  /** The draw was made before, so that the page joins it later. */
  late?: number
  /**
   * How long the winner has to answer. Without it the draw is published with no claim.
   */
  claimSeconds?: number
  /**
   * Laid over the usual live state when the page asks for it.
   */
  look?: Partial<StudioState>
  /**
   * The names on display while people can still enter. A scene may have both these and a draw.
   */
  open?: readonly string[]
  /** Somebody supports the creator in the middle of it. */
  alert?: true
}

const dressed: Partial<StudioState> = {
  wheelCenterImageAssetId: PICTURE,
  wheelTopImageAssetId: PICTURE,
  wheelColors: ['#00b4d8', '#ff006e', '#ffd166'],
}
/**
 * Shared by most draws. Scenes spread it first, so that their own winner or length replaces it.
 */
const draw = { winner: 'Lumen', claimSeconds: 15, seconds: 9 }

const scenes: Record<string, Scene> = {
  open: { open: people, seconds: 3 },
  'open-long': { open: [...people, ...hostile], seconds: 3 },
  'open-500': { open: crowd(500), seconds: 3 },
  'open-vault': { ...draw, open: people, entrants: people, revealStyle: 'vault', seconds: 3 },
  wheel: { ...draw, entrants: people },
  'wheel-alert': { ...draw, entrants: people, alert: true },
  'wheel-2': { ...draw, entrants: ['Lumen', 'River'] },
  'wheel-30': { ...draw, entrants: crowd(30) },
  'wheel-100': { ...draw, entrants: crowd(100) },
  'wheel-500': { ...draw, entrants: crowd(500), winner: hostile[1]! },
  ...Object.fromEntries(
    streamDesignCollections.map(({ id }) => [
      `wheel-${id}`,
      { ...draw, entrants: people, look: { design: streamDesignForCollection(id) } },
    ]),
  ),
  'wheel-dressed': { ...draw, entrants: people, look: dressed },
  'wheel-card': { ...draw, entrants: people, look: { winnerCardImageAssetId: PICTURE } },
  shuffle: { ...draw, entrants: people, revealStyle: 'shuffle' },
  'shuffle-500': { ...draw, entrants: crowd(500), winner: hostile[7]!, revealStyle: 'shuffle' },
  vault: { ...draw, entrants: people, revealStyle: 'vault' },
  'vault-long': { ...draw, entrants: crowd(500), winner: hostile[0]!, revealStyle: 'vault' },
  simple: { ...draw, entrants: people, revealStyle: 'simple' },
  standing: { seconds: 18, winner: 'Lumen', entrants: people.slice(0, 6), revealStyle: 'standing' },
  'standing-end': { seconds: 14, winner: 'Lumen', entrants: people, revealStyle: 'standingQuick', late: 32 },
  'standing-40': { seconds: 6, winner: 'Lumen', entrants: crowd(40), revealStyle: 'standing', late: 21 },
  'standing-500': { seconds: 6, winner: hostile[4]!, entrants: crowd(500), revealStyle: 'standingQuick', late: 90 },
}

let shown: Scene = { seconds: 0 }
let now = Date.now()
/**
 * Only ever grows, since pages remember their place in it by number.
 */
const alerts: object[] = []
const raid = {
  platform: 'Twitch',
  eventType: 'Raid',
  senderName: 'NovaPlays',
  title: 'NovaPlays is raiding with 125 viewers',
}
const buffer = new LocalWheelEventBuffer()
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))

const stage = await startPictureStage('look-giveaways', (router) => {
  router.get(PAGE, () => overlayPage({ title: 'Giveaways', script: 'alerts-page', data: { project: 'live' } }))
  router.get('/studio-asset/', () => ({ type: 'image/svg+xml', body: logo }))
  router.post('/alert-delivery', () => ({ status: 204 }))
  router.get('/events', ({ query }) => {
    // `after` is how many alerts the page already has. With one raid in the list, 0 returns it
    // along with a next value of 1, and 1 then returns nothing. Each page counts for itself, so
    // all of them get the raid.
    const events = alerts.slice(Number(query.get('after')))
    return json({ events, nextAfter: alerts.length, providerRead: true })
  })
  // Reads as of the moment of the draw, the same `now` it was published with, because the pages'
  // clock is not the machine's.
  router.get('/wheel-events', ({ query }) => json(buffer.read(Number(query.get('after')), now)))
  router.get('/claim-state', () => json(null))
  router.get('/giveaway-display-state', () => {
    const { open } = shown
    // Only the crowd of 500 is over the limit and also reports hidden names.
    const wheel = open && openWheelDisplay({ slices: open, hiddenNames: open.length > 400 ? 120 : 0 })
    return json(open ? { keyword: '!giveaway', prizeName: 'A signed mug', openWheel: wheel } : {})
  })
  router.get(STUDIO_STATE, ({ query }) => {
    const config = studioState(readProjects({}), 'live', query.get('format') as OverlayStudioCanvasFormat)
    return json({ config: { ...config, ...shown.look }, modules })
  })
})

const STEP = 50
const PICTURES = 12

/** Moves all motions on by so much; nothing but this moves them. */
function moveOn(milliseconds: number): void {
  // This function runs inside the page and can use only its argument and what the page has, so the
  // step is passed in.
  for (const motion of document.getAnimations()) {
    // Pausing keeps real time from carrying the motion on between steps. Motions that started
    // since the last step are caught here too.
    if (motion.playState === 'running') motion.pause()
    // An endless motion has an infinite end and a missing effect gives no number. The comparison
    // below is false for both, so they are just moved on and `finish`, which throws for an endless
    // motion, is not reached.
    const end = Number(motion.effect?.getComputedTiming().endTime)
    const next = Number(motion.currentTime ?? 0) + milliseconds
    // A paused motion set to its end would stay paused. Finishing it tells the page that it is
    // over, so that whatever waits for that goes on.
    if (next >= end) motion.finish()
    else motion.currentTime = next
  }
}

async function turn(page: Page, milliseconds: number): Promise<void> {
  for (let turned = 0; turned < milliseconds; turned += STEP) {
    // The clock goes first, so that motions started by its timers are moved in the same step.
    // Small steps keep timers and motions together.
    await page.clock.runFor(STEP)
    await page.evaluate(moveOn, STEP)
  }
}

/** What the page asks for gets its real time; on its own clock hardly any passes. */
async function turnUntil(page: Page, reached: string): Promise<void> {
  // There is no limit here: the loop ends only when the selector matches, so wait only for what
  // the page will surely reach.
  while (!(await page.locator(reached).count())) {
    await page.waitForTimeout(2 * STEP)
    await turn(page, 2 * STEP)
  }
}

/** Films at an even pace, however busy the machine is. */
async function film(page: Page, name: string, seconds: number): Promise<string[]> {
  const pictures: string[] = []
  for (let picture = 1; picture <= PICTURES; picture += 1) {
    // Nine seconds make twelve steps of 750 milliseconds. `turn` rounds up to whole steps of 50,
    // so the 1,167 of a fourteen-second film become 1,200. The first picture comes after one such
    // stretch, not at the very start.
    await turn(page, (seconds * 1000) / PICTURES)
    pictures.push(`${name}-${String(picture).padStart(2, '0')}`)
    await page.screenshot({ path: stage.fileOf(pictures.at(-1)!) })
  }
  return pictures
}

const { SOURCES = '', STILL } = process.env
/**
 * Part of a name is enough: "dark" keeps every source that has it in its name.
 */
const sources = (await stage.openSources(PAGE)).filter(({ name }) => name.includes(SOURCES))
if (STILL) await Promise.all(sources.map(({ page }) => page.emulateMedia({ reducedMotion: 'reduce' })))
const sheets: { name: string; format: OverlayStudioCanvasFormat; pictures: string[] }[] = []
/**
 * The clock can only be paused at a time that is still ahead, and half a minute leaves room for
 * that. One common time for all pages lets a single draw fit each of them.
 */
const start = Date.now() + 30_000
await Promise.all(sources.map(({ page }) => page.clock.pauseAt(start)))
for (const scene of chosen(Object.keys(scenes))) {
  // What was on screen before leaves it.
  shown = { seconds: 0 }
  buffer.hide()
  await Promise.all(sources.map(({ page }) => turnUntil(page, '.giveawayPlace[hidden]')))
  shown = scenes[scene]!
  // The project's look is read every other second.
  for (let round = 0; round < 5; round += 1) {
    // Five rounds give 2.5 seconds on the page's clock, enough for one reading of the look, and
    // the real pauses let the answer arrive.
    await Promise.all(sources.map(({ page }) => turn(page, 500).then(() => page.waitForTimeout(200))))
  }
  const { entrants, winner = '', seconds, late = 0, claimSeconds, revealStyle } = shown
  if (entrants) {
    // Taken from a page, whose clock has left the machine's behind. `late` puts the draw into the
    // past: with 32 the pages join it when it is already 32 seconds old.
    now = (await sources[0]!.page.evaluate(() => Date.now())) - late * 1000
    const at = (after: number) => new Date(now + after * 1000).toISOString()
    // The claim opens six seconds after the draw and, with 15 seconds to answer, ends at 21. A
    // film of nine seconds therefore still reaches its opening.
    const claim = claimSeconds ? { claimOpensAt: at(6), claimDeadline: at(6 + claimSeconds) } : undefined
    // Added before the draw is published, so that the raid is already waiting when the wheel
    // starts.
    if (shown.alert) alerts.push(raid)
    buffer.publish({ entrants, winner, now, ...(revealStyle && { revealStyle }), ...(claim && { claim }) })
  }
  const films = await Promise.all(
    sources.map(async ({ page, name, format }) => {
      await turnUntil(page, '.giveawayPlace:not([hidden])')
      return { name: `${scene}-${name}`, format, pictures: await film(page, `${scene}-${name}`, seconds) }
    }),
  )
  sheets.push(...films)
}
for (const { name, format, pictures } of sheets) {
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 6, format, pictures)
}
await stage.close()
