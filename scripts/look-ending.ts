import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { CREDITS_ROLL } from '../app/src/evening/credits/credits-roll.ts'
import { creditRows } from '../app/src/evening/stream-reports/credit-rows.ts'
import { type CreditEntry, creditCategories } from '../app/src/evening/stream-reports/stream-recap.ts'
import { countdownPackId, DESIGN_PACKS } from '../app/src/stream/design-packs/design-pack.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  type CanvasFormat,
  defaultOverlayWidgetPlacement,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of how a stream begins and ends, over a bright and a dark game: `npm run script look-ending.ts`. They land
 * in .run/look-ending, with a sheet of all of them for each format.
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
const entries: CreditEntry[] = creditCategories.flatMap((category) =>
  [...people, longest].map((name) => ({
    category,
    title: `${name} ${did[category]}`,
    platform: 'Twitch',
    reference: '',
  })),
)
const credits = { enabled: true, seconds: SECONDS, closing: 'Thank you, all of you. See you on Friday!' }

let shown: 'countdown' | 'neon' | 'credits' = 'countdown'

function stateOf(format: CanvasFormat): StudioState {
  const widget = shown === 'credits' ? 'credits' : 'countdown'
  return {
    ...studioState(readProjects({}), 'live', format),
    ...{ creatorBannerEnabled: false, eventFeedEnabled: false, chatEnabled: false },
    widgets: [defaultOverlayWidgetPlacement(widget, format)],
    countdownEnabled: shown !== 'credits',
    countdownStartedAt: new Date(Date.now() - 1000).toISOString(),
    countdownEndsAt: new Date(Date.now() + 754_000).toISOString(),
    ...(shown === 'neon' && { countdownDesign: countdownPackId }),
    credits,
  }
}

const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-ending', (router) => {
  serveOutputPages(router)
  router.get(STUDIO_STATE, ({ query }) =>
    json({ config: stateOf(query.get('format') as CanvasFormat), modules, [DESIGN_PACKS]: [countdownPackId] }),
  )
  router.get(CREDITS_ROLL, ({ query }) => {
    const rows = creditRows(entries, { categories: [...creditCategories] })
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
const pictures: Record<CanvasFormat, string[]> = { landscape: [], portrait: [] }

async function keep(moment: string): Promise<void> {
  await Promise.all(
    sources.map(async ({ page, name, format }) => {
      await page.screenshot({ path: stage.fileOf(`${moment}-${name}`) })
      pictures[format].push(`${moment}-${name}`)
    }),
  )
}

for (const look of ['countdown', 'neon'] as const) {
  shown = look
  await sources[0]!.page.waitForTimeout(4000)
  await keep(look)
}
shown = 'credits'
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
for (const format of ['landscape', 'portrait'] as const) {
  await stage.takeSheet(`sheet-${format}`, format === 'landscape' ? 2 : 5, format, pictures[format])
}
await stage.close()
