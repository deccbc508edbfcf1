/*
 * Plays donation alerts and the charity frames in real overlay pages and photographs each at set
 * seconds after it begins. Every scene opens fresh pages, which are filmed one by one. A film
 * starts with an empty charity feed, then `given` and `happened` put one donation into it, and the
 * page picks that up by itself. A scene without a donation gets an event sent straight to its
 * document instead.
 */
import { join } from 'node:path'
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { streamDesignForCollection } from '../app/src/stream/stream-design/stream-design.ts'
import { serveAlertPages } from '../app/src/support/alerts/main/overlay-pages.ts'
import { CHARITY_EVENTS, CHARITY_LOGO } from '../app/src/support/charity/charity-alert-event.ts'
import { STREAM_CHARITY } from '../app/src/support/charity/charity-progress.ts'
import { serveCharityArtwork } from '../app/src/support/charity/main/charity-routes.ts'
import { clipAddress, EXTRA_LIFE_CLIPS, extraLifeClip } from '../app/src/support/extra-life/extra-life-media.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Films the Extra Life look over a bright and a dark game, in both formats: `npm run script look-extra-life.ts [scene …]`.
 * Each scene's pictures stand side by side in `.run/look-extra-life`.
 */

const clip = (id: string) => {
  // The id has to be a known clip, or taking the fields apart throws. A clip shorter than three
  // seconds still keeps its alert up for three.
  const { mimeType, durationSeconds } = extraLifeClip(id)!
  return {
    visualUrl: clipAddress(extraLifeClip(id)!),
    visualMimeType: mimeType,
    extraLifeMediaId: id,
    durationSeconds: Math.max(3, durationSeconds),
  }
}
const logo = { visualUrl: CHARITY_LOGO, visualMimeType: 'image/svg+xml', durationSeconds: 8 }

/**
 * `page` is the output page to open. Leaving out `donation` means that nothing goes through the
 * charity feed.
 */
interface Scene {
  page: 'alerts-giveaways' | 'foreground'
  donation?: object
  /** When pictures are taken, in seconds after it happened. */
  at: readonly number[]
}
/**
 * The fields of `donation` are laid over the common donation further down, so a scene names only
 * what differs, as the long card does with its title and hospital label. The seconds in `at` must
 * rise, because the pictures are taken in that order.
 */
const scenes: Record<string, Scene> = {
  card: { page: 'alerts-giveaways', donation: clip('donation-5'), at: [0.3, 0.9, 2.4, 4.8] },
  'long-card': {
    page: 'alerts-giveaways',
    donation: {
      ...clip('donation-5'),
      title: 'Honorificabilitudinitatibusquestionably and all of the night shift donated $1,250.00',
      extraLifeHospitalLabel: 'Supporting The Very Long Riverside and Lakeside University Hospital for Children',
    },
    at: [2],
  },
  wings: { page: 'alerts-giveaways', donation: clip('wings'), at: [0.3, 0.8, 1.3, 1.9] },
  header: { page: 'alerts-giveaways', donation: logo, at: [0.5, 1.2, 2, 2.8] },
  frames: { page: 'foreground', at: [0.2, 0.6, 1.2, 2] },
}

function stateOf(format: OverlayStudioCanvasFormat) {
  const usual = studioState(readProjects({}), 'live', format)
  const off = { chatEnabled: false, goalEnabled: false, creatorBannerEnabled: false, eventFeedEnabled: false }
  // Starts from the widget's default placement for the format and replaces only the values in the
  // box.
  const place = (id: 'gameplay' | 'camera', box: object) => ({ ...defaultOverlayWidgetPlacement(id, format), ...box })
  const isWide = format === 'landscape'
  const widgets = [
    place('gameplay', { xPercent: 50, yPercent: isWide ? 46 : 40, widthPercent: isWide ? 84 : 94 }),
    place('camera', { xPercent: isWide ? 84 : 50, yPercent: 78, widthPercent: isWide ? 24 : 60 }),
    defaultOverlayWidgetPlacement('charity', format),
    defaultOverlayWidgetPlacement('alert', format),
  ]
  const display = { layout: 'hospital', showQr: false, showStats: false, message: 'Thank you for every heartbeat.' }
  const charityGoal = { kind: 'participant', reference: '565475', currency: 'USD', display }
  const design = streamDesignForCollection('extra-life')
  // The order matters: the usual live state first, then the widgets that would distract are
  // switched off, then what the charity look needs.
  return { ...usual, ...off, charityEnabled: true, charityLabel: 'Game day for kids', widgets, charityGoal, design }
}

const donation = {
  charityModuleRevision: '1',
  cursor: 1,
  platform: 'Extra Life',
  eventType: 'donation',
  senderName: 'Jonas Weber',
  title: 'Jonas Weber donated $50.00',
  message: 'Thank you for supporting Game day for kids!',
  extraLifeHospitalLabel: 'Supporting Riverside Children’s Hospital',
  support: { valueCents: 5000, currency: 'USD' },
}
/**
 * About 51 percent of the target is raised, so the progress is neither empty nor full.
 */
const total = { status: 'fresh', message: '', name: 'Nova plays for kids', raised: 1284.5, target: 2500 }
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))

const wanted = chosen(Object.keys(scenes))
let given: object | undefined
/**
 * Counts the films of the whole run and is never set back. It serves as the feed's cursor and as
 * part of the donation's id, so two films never share an id.
 */
let happened = 0
const stage = await startPictureStage('look-extra-life', (router) => {
  serveOutputPages(router)
  serveAlertPages(router)
  router.get(STUDIO_STATE, ({ query }) => {
    const config = stateOf(query.get('format') as OverlayStudioCanvasFormat)
    return json({ config, modules, [STREAM_CHARITY]: { ...total, hospitalName: 'Riverside Children’s Hospital' } })
  })
  // This feed stays empty, which leaves the charity feed as the one source of alerts.
  router.get('/events', () => json({ events: [], nextAfter: 0, testAfter: 0, directAfter: 0, providerRead: true }))
  router.get(CHARITY_EVENTS, () => {
    // The scene's own fields come after the common ones, and the cursor comes last so that it
    // replaces the fixed 1. While nothing is given the feed still names its cursor: the first page
    // reads 0 with no events, then 1 together with "charity-1".
    const events = given ? [{ ...donation, id: `charity-${happened}`, ...given, cursor: happened }] : []
    return json({ feed: 'one', cursor: happened, events })
  })
  serveCharityArtwork(router, 'app')
  router.get(EXTRA_LIFE_CLIPS, ({ rest }) => {
    const { fileName, mimeType } = extraLifeClip(rest)!
    return { type: mimeType, file: join('app/assets/extra-life-media', fileName) }
  })
})

for (const name of wanted) {
  const { page: path, donation: alert, at } = scenes[name]!
  given = undefined
  const sources = await stage.openSources(`/browser/${path}/live`)
  // One after the other: four films at once would all be late.
  for (const { page, format, name: source } of sources) {
    // The donation of the film before must be gone before this page runs, or it would find it in
    // the feed and show it too early.
    given = undefined
    // Three seconds on the page's clock let its timers fire, and the real pause after it lets the
    // answers to their requests arrive. Only then does the clock run on, so that the film shows
    // motions at their true pace.
    await page.clock.runFor(3000)
    await page.waitForTimeout(400)
    await page.clock.resume()
    // Raised before the donation is given, so that no answer can carry the new donation with the
    // old cursor.
    happened += 1
    given = alert
    // The page asks for the feed in its own time. Waiting for the class makes the seconds count
    // from when the alert is live, not from when it was given.
    if (alert) await page.waitForFunction(() => document.body.classList.contains('alertLive'))
    else {
      await page.evaluate(() => document.dispatchEvent(new CustomEvent('qiv-extra-life-donation')))
    }
    const began = performance.now()
    const pictures: string[] = []
    for (const seconds of at) {
      // Measured from the start of the film, so the time a picture takes does not add up. If the
      // first one is done after 0.5 seconds, the one at 0.9 waits another 0.4; one that is already
      // late is taken at once.
      await page.waitForTimeout(Math.max(0, seconds * 1000 - (performance.now() - began)))
      pictures.push(`${name}-${source}-${seconds}`)
      await page.screenshot({ path: stage.fileOf(pictures.at(-1)!) })
    }
    await stage.takeSheet(`film-${name}-${source}`, format === 'landscape' ? 2 : 4, format, pictures)
    // Closes the whole context, so this page neither asks the routes nor costs computing time
    // during the next film. Each source therefore needs a context of its own.
    await page.context().close()
  }
}
await stage.close()
