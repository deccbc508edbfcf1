/*
 * Serves the overlay pages with made-up answers and photographs them scene by scene. The routes
 * read `shown` and `donated` anew at each request, so the loop sets these two and then lets the
 * pages' clocks run until they have caught up. The pages are opened once and go from scene to
 * scene. At the end, the pictures of each foreground source are put together on a sheet.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { serveAlertPages } from '../app/src/support/alerts/main/overlay-pages.ts'
import { CHARITY_EVENTS, CHARITY_LOGO } from '../app/src/support/charity/charity-alert-event.ts'
import {
  CHARITY_DONORS,
  CHARITY_QR,
  type CharityProgress,
  STREAM_CHARITY,
} from '../app/src/support/charity/charity-progress.ts'
import { CharityDonationQr } from '../app/src/support/charity/main/charity-donation-qr.ts'
import { serveCharityArtwork } from '../app/src/support/charity/main/charity-routes.ts'
import type { CharityDisplay, CharityGoal } from '../app/src/support/fundraiser/charity-goal.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of the Charity card, its donors and a donation over a bright and a dark game:
 * `npm run script look-charity.ts [scene …]`. They land in .run/look-charity, with a sheet of all of them for each format.
 */

interface Scene {
  /**
   * A scene names only what differs; `stateOf` and the routes lay it over the usual values.
   */
  goal?: Partial<CharityGoal>
  display?: Partial<CharityDisplay>
  /**
   * Null spreads to nothing and leaves the usual total. A field set to undefined does replace its
   * value, and JSON then leaves it out, which is how `waiting` has no amounts.
   */
  progress?: Partial<CharityProgress> | null
  /**
   * Laid on last, so it can also overrule what `stateOf` has switched on.
   */
  look?: Partial<StudioState>
  widget?: 'charity' | 'donor-scroller'
  /** A donor is thanked, on the page of the alerts. */
  donation?: boolean
}

const donate = 'https://www.extra-life.org/participants/565475/donate'
/**
 * The usual total, at about 51 percent of its target. `reached` raises it to 2750 of 2500, past
 * the end of the bar.
 */
const total: CharityProgress = {
  status: 'fresh',
  message: 'Extra Life · updated',
  name: 'Nova plays for kids',
  raised: 1284.5,
  target: 2500,
  updatedAt: Date.now(),
  campaignKey: 'participant:565475',
  donationUrl: donate,
  hospitalName: 'Riverside Children’s Hospital',
  eventName: 'Game day',
  teamName: 'The Night Owls',
  captainName: 'Nova',
  participantCount: 7,
  donationCount: 48,
}
/**
 * 39 letters without a place to break the line. The message of `long` comes to 93 characters with
 * two of them, so its cut at 120 takes nothing away.
 */
const word = 'Honorificabilitudinitatibusquestionably'
/**
 * A manual goal gets null in place of the total, so its amounts have to come from `look`: 320 of
 * 500.
 */
const manual: Scene = {
  goal: { kind: 'manual', donationUrl: 'https://give.example/food-bank' },
  look: { charityLabel: 'Dinner for 500 neighbours', charityCurrent: 320, charityTarget: 500 },
}
/**
 * Switches off the card, which `stateOf` would otherwise show, to leave the donors by themselves.
 */
const donors: Scene = { widget: 'donor-scroller', look: { charityEnabled: false } }
const scroller = { enabled: true, template: 'Look at this legend — {name} — {amount}' }

/**
 * The keys also name the pictures, so they have to work as part of a file name.
 */
const scenes: Record<string, Scene> = {
  progress: { display: { showQr: false } },
  campaign: { display: { layout: 'campaign', message: 'Every dollar buys time with a doctor.' } },
  team: { display: { layout: 'team', showStats: true } },
  hospital: { display: { layout: 'hospital' } },
  manual,
  old: { progress: { status: 'stale', updatedAt: Date.now() - 900_000 }, display: { showQr: false } },
  reached: { progress: { raised: 2750 }, display: { layout: 'campaign' } },
  waiting: { progress: { raised: undefined, target: undefined, donationUrl: undefined, status: 'loading' } },
  long: {
    display: { layout: 'team', showStats: true, message: `${word} ${word} for everybody`.slice(0, 120) },
    look: { charityLabel: `${word} and all the others who play tonight for the children` },
    progress: { raised: 123_456_789.12, target: 1e9 },
  },
  designed: {
    display: { layout: 'hospital', message: 'Thank you for every heartbeat.' },
    look: { design: { collection: 'extra-life', motion: true, extraLifeStyle: 'hospital' } },
  },
  donation: { display: { layout: 'hospital' }, donation: true },
  donors: { ...donors, display: { donorScroller: scroller as never } },
  'donors-line': {
    ...donors,
    display: { donorScroller: { ...scroller, mode: 'line', template: '{name} {amount}' } as never },
  },
}

/**
 * Builds the answer in layers, where the later one wins: the usual state, the widgets switched
 * off, the Charity card, then the scene's own look. The alert is always placed too, beside the
 * scene's widget.
 */
function stateOf({ goal, display, look, widget = 'charity' }: Scene, format: OverlayStudioCanvasFormat): StudioState {
  const widgets = ([widget, 'alert'] as const).map((id) => defaultOverlayWidgetPlacement(id, format))
  const usual = studioState(readProjects({}), 'live', format)
  const charityGoal = {
    kind: 'participant',
    reference: '565475',
    currency: 'USD',
    display: { layout: 'progress', showQr: true, showStats: false, message: '', ...display },
    ...goal,
  }
  const off = { chatEnabled: false, goalEnabled: false, creatorBannerEnabled: false, eventFeedEnabled: false }
  return { ...usual, ...off, charityEnabled: true, charityLabel: 'Game day for kids', widgets, charityGoal, ...look }
}

/** Without a moment of its own: the page's clock runs ahead. */
const donation = {
  charityModuleRevision: '1',
  cursor: 1,
  id: 'charity-1',
  platform: 'Extra Life',
  eventType: 'donation',
  senderName: 'Jonas Weber',
  title: 'Jonas Weber donated $50.00',
  message: 'Thank you for supporting Game day for kids!',
  visualUrl: CHARITY_LOGO,
  visualMimeType: 'image/svg+xml',
  durationSeconds: 30,
}

const wanted = chosen(Object.keys(scenes))
/**
 * Set before the pages open, because they may ask for their state while they load.
 */
let shown = scenes[wanted[0]!]!
let donated = false
/**
 * All modules are on, at the same revision that the donation carries.
 */
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const codes = new CharityDonationQr()
const stage = await startPictureStage('look-charity', (router) => {
  serveOutputPages(router)
  serveAlertPages(router)
  router.get(STUDIO_STATE, ({ query }) =>
    json({
      config: stateOf(shown, query.get('format') as OverlayStudioCanvasFormat),
      modules,
      [STREAM_CHARITY]: shown.goal?.kind === 'manual' ? null : { ...total, ...shown.progress },
    }),
  )
  // The general feed stays empty, so the donation below is the only event that these routes hand
  // out.
  router.get('/events', () => json({ events: [], nextAfter: 0, testAfter: 0, directAfter: 0, providerRead: true }))
  // The cursor moves together with the list: 0 while nothing has come, 1 with the donation, whose
  // own cursor is also 1.
  router.get(CHARITY_EVENTS, () => json({ feed: 'one', cursor: donated ? 1 : 0, events: donated ? [donation] : [] }))
  router.get(CHARITY_DONORS, () =>
    json({
      version: '1',
      lines: ['Look at this legend — Jonas Weber — $50.00', 'Look at this legend — Skyler — $5.00'],
    }),
  )
  router.get(CHARITY_QR, () => ({ type: 'image/svg+xml', body: codes.svg(donate) }))
  serveCharityArtwork(router, 'app')
})

const sources = {
  'alerts-giveaways': await stage.openSources('/browser/alerts-giveaways/live'),
  foreground: await stage.openSources('/browser/foreground/live'),
}
for (const name of wanted) {
  shown = scenes[name]!
  // A donation has to arrive while the page is watching, so the first pass answers without it and
  // the second with it. For other scenes both passes are the same and merely give the page more
  // time. The first pass also takes back the donation of an earlier scene.
  for (const step of [false, shown.donation === true]) {
    donated = step
    await Promise.all(
      sources[shown.donation ? 'alerts-giveaways' : 'foreground'].map(async ({ page }) => {
        // The pages' clock moves only when told to, but answers from the server take real time. So
        // the timers run for 4 seconds, half a real second lets the answers in, and 2 more seconds
        // play out what they changed.
        await page.clock.runFor(4000)
        await page.waitForTimeout(500)
        await page.clock.runFor(2000)
      }),
    )
  }
  // Only the page that the scene is about is photographed: the alerts for a donation, the
  // foreground for the rest.
  await Promise.all(
    sources[shown.donation ? 'alerts-giveaways' : 'foreground'].map(({ page, name: source }) =>
      page.screenshot({ path: stage.fileOf(`${name}-${source}`) }),
    ),
  )
}
// The sheets go by the names of the foreground's sources. A donation's picture comes from the
// alerts page, so it is found here only if the sources of both pages have the same names.
for (const { format, name } of sources.foreground) {
  const pictures = wanted.map((scene) => `${scene}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 7, format, pictures)
}
await stage.close()
