/*
 * Serves the overlay's own output pages with made-up state and photographs them in both formats.
 * The routes read `shown` and `design` anew for each request, so the loops below only set one of
 * them, give the pages time to ask again and take the pictures. The countdown looks and the
 * credits share one set of pages; the scenes between games then get fresh pages for each scene.
 * File names gather in `pictures` by format, in the order the sheets at the end show them.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { CREDITS_ROLL } from '../app/src/evening/credits/credits-roll.ts'
import { creditRows } from '../app/src/evening/stream-reports/credit-rows.ts'
import { type CreditEntry, creditCategories } from '../app/src/evening/stream-reports/stream-recap.ts'
import { countdownPackId, DESIGN_PACKS } from '../app/src/stream/design-packs/design-pack.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import type { OverlayStudioCanvasFormat } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { homePlacement } from '../app/src/stream/overlay-projects/widget-places.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { RECENT_SUPPORTERS } from '../app/src/stream/recent-supporters/supporter-line.ts'
import { streamDesignCollections } from '../app/src/stream/stream-design/design-collections.ts'
import { streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of how a stream begins and ends, over a bright and a dark game, and of the scenes between games:
 * `npm run script look-ending.ts [design …]`. They land in .run/look-ending, with a sheet of all of them for each format.
 */

const SECONDS = 300
const people = ['River', 'mara_codes', 'BigHeartBen', 'نجمة الليل', 'Ana Sofía', '夜狐 Fox 🌙', 'PixelPetra', 'Lumen']
const longest = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk'
const did = {
  followers: 'followed',
  subscriptions: 'subscribed',
  gifts: 'sent Roses',
  donations: 'cheered',
  raids: 'raided',
}
/**
 * Each category gets nine entries, one for each of the eight people and one for the long unbroken
 * word, with titles such as "River followed". `did` needs a verb for each category, or its titles
 * would end in "undefined".
 */
const entries: CreditEntry[] = creditCategories.flatMap((category) =>
  [...people, longest].map((name) => ({
    category,
    title: `${name} ${did[category]}`,
    platform: 'Twitch',
    reference: '',
  })),
)
const credits = { enabled: true, seconds: SECONDS, closing: 'Thank you, all of you. See you on Friday!' }

/**
 * Read by `stateOf` at each request. "neon" is the countdown again, only with another design.
 */
let shown: 'countdown' | 'neon' | 'credits' = 'countdown'

function stateOf(format: OverlayStudioCanvasFormat): StudioState {
  const widget = shown === 'credits' ? 'credits' : 'countdown'
  // Later spreads win, so these values replace what the usual live state brings. The countdown is
  // worked out anew for each answer: it began a second ago and has 754 seconds left, which is
  // 12:34, however late in the run the page asks.
  return {
    ...studioState(readProjects({}), 'live', format),
    ...{ creatorBannerEnabled: false, eventFeedEnabled: false, chatEnabled: false },
    widgets: [homePlacement(widget, format)],
    countdownEnabled: shown !== 'credits',
    countdownStartedAt: new Date(Date.now() - 1000).toISOString(),
    countdownEndsAt: new Date(Date.now() + 754_000).toISOString(),
    ...(shown === 'neon' && { countdownDesign: countdownPackId }),
    credits,
  }
}

/** The scenes between games, which have a page behind the words as well. */
const breaks = ['starting', 'brb', 'ending'] as const
const lines = [
  ['twitch', 'mara_codes', 'That boss never stood a chance'],
  ['youtube', 'Jonas Weber', 'Good evening from Hamburg! Is this the long version of the level?'],
].map(([platform, authorName, message], id) => ({ id: `${id}`, platform, authorName, message }))
const supporters = [
  { eventType: 'Gift', title: 'BigHeartBen gifted 20 subscriptions' },
  { eventType: 'Subscription', title: 'Oda subscribed' },
]
/**
 * Undefined stands for the scene without a chosen design, which is called "plain" in the file
 * names.
 */
let design: string | undefined

const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-ending', (router) => {
  serveOutputPages(router)
  // Lays the two planes of a scene over each other as frames of the same size. The foreground
  // comes second in the document and so lies on top. The scene's name and the format are handed on
  // to both frames.
  router.get('/break/', ({ query, rest }) => {
    const frame = (plane: string) =>
      `<iframe src="/browser/${plane}/${rest}?format=${query.get('format')}" style="position:absolute;width:100%;height:100%;border:0"></iframe>`
    return {
      type: 'text/html; charset=utf-8',
      body: `<!doctype html><body style="margin:0">${frame('background')}${frame('foreground')}`,
    }
  })
  router.get(STUDIO_STATE, ({ query }) => {
    const format = query.get('format') as OverlayStudioCanvasFormat
    // Only the three scenes between games match here; a request for another project, such as
    // "live", gets the state that follows `shown`.
    const project = breaks.find((id) => id === query.get('project'))
    if (!project) return json({ config: stateOf(format), modules, [DESIGN_PACKS]: [countdownPackId] })
    // Only the two times are taken over. By now `shown` is "credits", for which `stateOf` switches
    // the countdown off, and that must not reach these scenes.
    const { countdownStartedAt, countdownEndsAt } = stateOf(format)
    const worn = { countdownStartedAt, countdownEndsAt, design: design && streamDesignForCollection(design) }
    const config = { ...studioState(readProjects({}), project, format), ...worn }
    return json({ config, modules, chat: lines, [RECENT_SUPPORTERS]: supporters })
  })
  router.get(CREDITS_ROLL, ({ query }) => {
    const rows = creditRows(entries, { categories: [...creditCategories] })
    // The rows are sent only to a page that does not yet name the revision given below. Both
    // places must hold the same text, or the rows would go out with each answer.
    const known = query.get('known') === '1:1'
    return json({
      stopped: false,
      ...credits,
      revision: '1:1',
      creator: 'ann',
      pressed: true,
      ...(!known && { rows }),
    })
  })
})
const sources = await stage.openSources('/browser/foreground/live')
const pictures: Record<OverlayStudioCanvasFormat, string[]> = { landscape: [], portrait: [] }

async function keep(moment: string): Promise<void> {
  // All sources are photographed at once, so within one moment the order of names depends on which
  // picture is finished first. The moments themselves stay in order because each call is awaited.
  await Promise.all(
    sources.map(async ({ page, name, format }) => {
      await page.screenshot({ path: stage.fileOf(`${moment}-${name}`) })
      pictures[format].push(`${moment}-${name}`)
    }),
  )
}

for (const look of ['countdown', 'neon'] as const) {
  shown = look
  // Waiting on one page is enough: the time is real and passes for the others as well.
  await sources[0]!.page.waitForTimeout(4000)
  await keep(look)
}
shown = 'credits'
/**
 * The sheet sits in the page's frame. No pause is needed after switching to the credits, because
 * evaluating on a locator waits until the element is there.
 */
const names = sources.map(({ page }) => page.frameLocator('iframe').locator('.creditsSheet'))
for (const [moment, share] of [
  ['beginning', 0.25],
  ['middle', 0.6],
  ['end', 0.999],
] as const) {
  // A busy machine takes longer for a picture than the roll has.
  await Promise.all(
    names.map((sheet) =>
      sheet.evaluate(
        (rolling, time) => {
          // Pausing comes first, so that the roll stays at the set time until the picture is
          // taken. The time is in milliseconds: a quarter of 300 seconds is 75,000. The last share
          // gives 299,700, just short of the end, where the motion is not yet over.
          for (const motion of rolling.getAnimations()) {
            motion.pause()
            motion.currentTime = time
          }
        },
        share * SECONDS * 1000,
      ),
    ),
  )
  await keep(moment)
}
/**
 * Without an argument two designs stand for all of them, since each one adds a picture for every
 * scene and format.
 */
const looks = process.argv[2] ? chosen(streamDesignCollections.map(({ id }) => id)) : ['aurora', 'letterpress']
for (const project of breaks) {
  // The file names below carry the format but not the source, so one source for each format has to
  // remain, or pictures would overwrite each other.
  const scenes = (await stage.openSources(`/break/${project}`)).filter(({ name }) => name.endsWith('dark'))
  for (const look of [undefined, ...looks]) {
    design = look
    await scenes[0]!.page.waitForTimeout(4000)
    for (const { page, format } of scenes) {
      const name = `${project}-${look ?? 'plain'}-${format}`
      await page.screenshot({ path: stage.fileOf(name) })
      pictures[format].push(name)
    }
  }
  // The next scene has its own address and opens its own pages, so these are no longer needed.
  await Promise.all(scenes.map(({ page }) => page.close()))
}
for (const format of ['landscape', 'portrait'] as const) {
  await stage.takeSheet(`sheet-${format}`, format === 'landscape' ? 2 : 5, format, pictures[format])
}
await stage.close()
