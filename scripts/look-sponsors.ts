/*
 * One stage of browser pages stays open for the whole run, and its router answers from values held
 * in this script. The variable `shown` decides which scene the studio state describes. The loop
 * sets it, moves the clock of each page on so that the new state is asked for and drawn, and then
 * saves the pictures. Scenes therefore have to run one after another. The sheets come last,
 * because they are put together from pictures that were already taken.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { normalizeOverlayStudioAsset } from '../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { normalizeSponsorBanner, type SponsorBanner } from '../app/src/support/sponsors/sponsor-banner.ts'
import type { SponsorGoal } from '../app/src/support/sponsors/sponsor-details.ts'
import { STREAM_SPONSORS } from '../app/src/support/sponsors/sponsors-on-stream.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of sponsor banners and their goals over a bright and a dark game:
 * `npm run script look-sponsors.ts [scene …]`. They land in .run/look-sponsors, with a sheet for each format.
 */

interface Scene {
  banner: Partial<SponsorBanner>
  goal?: Partial<SponsorGoal>
  look?: Partial<StudioState>
  /** Where other widgets leave less room. */
  widthShare?: number
}

const tea = { composed: true, name: 'Northlight Tea', offer: '20% off your first box', code: 'ROBIN20' }
const website = 'https://northlight-tea.example/'
const goal = { enabled: true, name: 'Tea for everybody', target: 50_000, reward: 'I drink chilli tea live' }

/**
 * A scene names just what differs from the usual. `artwork` has an empty banner, so the uploaded
 * drawing stands without composed text, while `long` uses unbroken words and rows of W to show
 * what happens when text doesn't fit.
 */
const scenes: Record<string, Scene> = {
  spotlight: { banner: { ...tea, website, accent: '#24bd82' }, goal },
  clean: { banner: { ...tea, style: 'clean', accent: '#e0532f' }, goal: { ...goal, style: 'slim' } },
  neon: { banner: { ...tea, style: 'neon', website, portraitLayout: 'compact' }, goal: { ...goal, style: 'theme' } },
  artwork: { banner: {} },
  designed: { banner: { ...tea, website }, goal, look: { design: { collection: 'neon-pulse' } } },
  small: { banner: { ...tea, website, portraitLayout: 'compact' }, goal, widthShare: 0.51 },
  'no code': { banner: { ...tea, website, code: '', portraitLayout: 'compact' }, widthShare: 0.51 },
  long: {
    banner: {
      composed: true,
      name: 'W'.repeat(48),
      offer: 'Honorificabilitudinitatibusquestionably good tea for the whole evening',
      code: 'HONORIFICABILITUDINITATIBUS2026X',
      website: `${'very-long-address-of-'.repeat(2)}northlight.example`,
      portraitLayout: 'compact',
    },
    goal: { ...goal, name: 'W'.repeat(48), reward: 'W'.repeat(80), target: 100_000_000 },
  },
}

const artwork = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 400"><rect width="800" height="400" rx="50" fill="#103f35"/>
<circle cx="200" cy="200" r="120" fill="#f4c95d"/><path d="M130 200h140v40a60 60 0 0 1-140 0z" fill="#103f35"/>
<text x="360" y="235" font-family="Georgia" font-size="110" fill="#fff">Northlight</text></svg>`

function stateOf({ banner, goal: saved, look, widthShare = 1 }: Scene, format: OverlayStudioCanvasFormat): StudioState {
  // The same id is the key under `STREAM_SPONSORS` in the state route. Change both together, or
  // the current amount no longer belongs to this sponsor.
  const id = '00000000000000000001'
  const sponsor = normalizeOverlayStudioAsset({
    id,
    fileName: `${id}.png`,
    mimeType: 'image/png',
    sponsor: true,
    sponsorBanner: normalizeSponsorBanner(banner),
    sponsorDetails: { goal: saved },
  })!
  const usual = studioState(readProjects({}), 'live', format)
  const place = defaultOverlayWidgetPlacement('sponsor', format)
  // Just the width shrinks, and the rest of the placement stays. With a share of 0.51, a default
  // width of 40 percent would become 20.4.
  const widgets = [{ ...place, widthPercent: place.widthPercent * widthShare }]
  // `look` is spread last, so a scene can replace any field that is set before it.
  return { ...usual, chatEnabled: false, widgets, assets: [sponsor], ...look }
}

const wanted = chosen(Object.keys(scenes))
/**
 * The pages open before the loop starts, so there must be a scene to answer with by then.
 */
let shown = scenes[wanted[0]!]!
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-sponsors', (router) => {
  serveOutputPages(router)
  router.get('/studio-asset/', () => ({ type: 'image/svg+xml', body: artwork }))
  // `shown` is read at each request, not when the route is added, so a page that asks again gets
  // the new scene. The current amount stays the same: 12_550 of 50_000 is 25.1 percent, and in
  // `long` it is about 0.01 percent.
  router.get(STUDIO_STATE, ({ query }) =>
    json({
      config: stateOf(shown, query.get('format') as OverlayStudioCanvasFormat),
      modules,
      [STREAM_SPONSORS]: { '00000000000000000001': { current: 12_550 } },
    }),
  )
})
const sources = await stage.openSources('/browser/foreground/live')

for (const name of wanted) {
  shown = scenes[name]!
  for (const { page } of sources) {
    // `runFor` fires the page's timers on its own clock, while `waitForTimeout` lets real time
    // pass for the answers to arrive. The second, shorter round lets timers run that were set
    // after an answer.
    await page.clock.runFor(3000)
    await page.waitForTimeout(500)
    await page.clock.runFor(100)
    await page.waitForTimeout(500)
  }
  await Promise.all(
    sources.map(({ page, name: source }) => page.screenshot({ path: stage.fileOf(`${name}-${source}`) })),
  )
}
for (const { format, name } of sources) {
  // These names must be built just as in the loop above, since they refer to the saved pictures.
  const pictures = wanted.map((scene) => `${scene}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 2 : 6, format, pictures)
}
await stage.close()
