/*
 * Shows moving scenes and placed pieces on the served output pages and photographs them on every
 * opened source. A look holds the studio state to show and, if wanted, a moment to set off and the
 * times after it to photograph. The state route reads the module variable shown, so a look must be
 * finished on all sources before the next one starts. Picture names are collected per source on
 * the way and put on one sheet each at the end.
 */
import type { Page } from 'playwright-core'
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import {
  createSceneKitPiece,
  createSceneKitStarter,
  type SceneKit,
  type SceneKitPiece,
} from '../app/src/stream/scenes/scene-kit.ts'
import { type SceneKitKind, sceneKitKinds } from '../app/src/stream/scenes/scene-pieces.ts'
import { createSceneKitText, type SceneTextDecorationId, sceneTextStyles } from '../app/src/stream/scenes/scene-text.ts'
import { animatedCollections, streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of moving scenes and placed pieces over a bright and a dark game: `npm run script look-scenes.ts [scene …]`.
 * They land in .run/look-scenes, with a sheet of all of them for each format.
 */

interface Look extends Partial<StudioState> {
  /** What happens on the stream, and the moments after it that are looked at, in milliseconds. */
  moment?: string
  /**
   * Counted from the moment itself, not from the picture before, and in rising order. Each entry
   * gives one picture; without the field there is a single one at 0.
   */
  after?: number[]
}

const design = (collection: string, fields: object = {}) => ({ ...streamDesignForCollection(collection), ...fields })
/**
 * The level is full unless the fields say otherwise, as winter-light does.
 */
const winter = (fields?: object) => design('winter-lights', { seasonalLevel: 'full', ...fields })
const newYear = (fields?: object) => design('new-year', { seasonalLevel: 'full', ...fields })

/**
 * Makes one new piece of each kind, in the order given. The optional edit changes a piece in
 * place, and what it returns is ignored.
 */
function kit(
  style: SceneKit['style'],
  kinds: readonly SceneKitKind[],
  edit?: (piece: SceneKitPiece) => void,
): SceneKit {
  const pieces = kinds.map((kind) => createSceneKitPiece(kind))
  if (edit) for (const piece of pieces) edit(piece)
  return { version: 2, theme: 'winter-holidays', style, pieces }
}

/** Every text style, with each decoration somewhere. */
function words(): SceneKit {
  // The place picks decorations and words from lists of six, so a seventh text style would need an
  // entry in both.
  const texts = sceneTextStyles.map(({ id }, place): SceneKitPiece => {
    const text = createSceneKitText(id)
    const put = (name: SceneTextDecorationId) => {
      // Only switches the decoration on and keeps its other settings.
      text.deco[name] = { ...text.deco[name], on: true }
    }
    // Snow lies on every second text. Place 3 gets it too, through its list in the next step.
    text.deco.snow.on = place % 2 === 0
    for (const name of [['icicles'], ['lights', 'hat'], ['sparkles'], ['garland', 'snow'], [], ['hat']][place]!)
      put(name as SceneTextDecorationId)
    text.words = ['Merry Christmas!', 'Happy Holidays', 'Thank you all', 'Let it snow', 'مساء الخير', 'Goal'][place]!
    if (place === 5) text.detail = 'goal'
    // Two columns in landscape, with rows 30 apart: place 3 lands at x 74 and y 36. Upright there
    // is one column with steps of 15, so place 5 lands at y 79.
    const at = { x: place % 2 ? 74 : 26, y: 6 + Math.floor(place / 2) * 30, w: 44 }
    const upright = { x: 50, y: 4 + place * 15, w: 90 }
    // The id is replaced by one made from the place, which keeps the pieces apart and the same in
    // every run.
    return { ...createSceneKitPiece('text'), id: `text-${place}`, text, layout: { landscape: at, portrait: upright } }
  })
  return { version: 2, theme: 'winter-holidays', style: 'polished', pieces: texts }
}

/** No scene, and room for all pieces. */
const pieces = { ...streamDesignForCollection('winter-lights'), seasonalScene: false, seasonalLevel: 'full' }

/**
 * The countdown is set once, when the script starts, to 754 seconds or 12:34 from then.
 */
const widgets: Look = {
  ...{ creatorBannerEnabled: true, creatorLabel: 'Starting soon', countdownEnabled: true, eventFeedEnabled: true },
  ...{ goalEnabled: true, goalLabel: 'New microphone', goalCurrent: 640, goalTarget: 1000 },
  countdownEndsAt: new Date(Date.now() + 754_000).toISOString(),
}

/**
 * Looks without a design, such as pieces-plain, keep the one that studioState gives. The last
 * entries show the widgets in each animated collection with its scene switched off.
 */
const looks: Record<string, Look> = {
  winter: { design: winter() },
  'winter-light': { design: winter({ seasonalLevel: 'light' }) },
  'winter-follow': { design: winter(), moment: 'follow', after: [600] },
  'winter-gift': { design: winter(), moment: 'gift', after: [700] },
  'winter-raid': { design: winter(), moment: 'raid', after: [1600] },
  'winter-goal': { design: winter(), moment: 'goal', after: [1100] },
  'new-year': { design: newYear() },
  'new-year-gift': { design: newYear(), moment: 'gift', after: [1000, 1800] },
  'new-year-raid': { design: newYear(), moment: 'raid', after: [1900] },
  polished: { design: pieces, sceneKit: kit('polished', sceneKitKinds) },
  cartoon: { design: pieces, sceneKit: kit('cartoon', sceneKitKinds) },
  'pieces-widgets': { ...widgets, design: pieces, sceneKit: kit('polished', sceneKitKinds) },
  'pieces-plain': { ...widgets, sceneKit: kit('polished', sceneKitKinds) },
  words: { design: pieces, sceneKit: words() },
  starter: { sceneKit: createSceneKitStarter() },
  ...Object.fromEntries(
    animatedCollections.map((id) => [`${id}-widgets`, { ...widgets, design: design(id, { seasonalScene: false }) }]),
  ),
}

const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
let shown: Look = {}

const stage = await startPictureStage('look-scenes', (router) => {
  serveOutputPages(router)
  router.get(STUDIO_STATE, ({ query }) => {
    // The moment and its times are meant for this script, so they are kept out of the state sent
    // to the page.
    const { moment: _, after: __, ...fields } = shown
    const format = query.get('format') as OverlayStudioCanvasFormat
    const state = studioState(readProjects({}), 'live', format)
    const boxes = (['creator', 'goal', 'countdown'] as const).map((id) => defaultOverlayWidgetPlacement(id, format))
    // The look's fields come last and can replace the chat setting and the three boxes.
    return json({ config: { ...state, chatEnabled: false, widgets: boxes, ...fields }, modules })
  })
})

const sources = await stage.openSources('/browser/foreground/live')

/**
 * First lets the page settle: a jump in page time, 300 real milliseconds for loading, then page
 * time again. Only then is the moment set off, so its times count from a scene already running.
 */
async function takePictures(page: Page, names: readonly string[], { moment, after = [0] }: Look): Promise<void> {
  await page.clock.fastForward(3000)
  await page.waitForTimeout(300)
  await page.clock.runFor(300)
  if (moment) {
    // All moments use this one event, and the detail says which of them it is.
    await page.evaluate((detail) => document.dispatchEvent(new CustomEvent('qiv-spooky-reaction', { detail })), moment)
  }
  let now = 0
  for (const [place, name] of names.entries()) {
    // Moves on by the difference to the last picture: for 1000 and 1800 the clock runs 1000 and
    // then 800. A difference of 0 becomes 1, so the clock still takes a step.
    await page.clock.runFor(after[place]! - now || 1)
    now = after[place]!
    await page.screenshot({ path: stage.fileOf(name) })
  }
}

/**
 * Collected by source name, because looks can have more than one picture and the sheet needs every
 * one in order.
 */
const pictures: Record<string, string[]> = {}
for (const look of chosen(Object.keys(looks))) {
  shown = looks[look]!
  const moments = shown.after ?? [0]
  await Promise.all(
    sources.map(({ page, name }) => {
      // The first picture has no number and the second ends in 2: new-year-gift, then
      // new-year-gift-2, each followed by the source's name.
      const names = moments.map((_, place) => `${look}${place ? `-${place + 1}` : ''}-${name}`)
      pictures[name] = [...(pictures[name] ?? []), ...names]
      return takePictures(page, names, shown)
    }),
  )
}
for (const { format, name } of sources) {
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 6, format, pictures[name]!)
}
await stage.close()
