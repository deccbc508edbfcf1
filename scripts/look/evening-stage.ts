/*
 * Shows composed evenings in a browser through the app's own output pages and measures what they
 * draw. startEveningStage registers the answers to the pages' questions; configOf and liveOf turn
 * an evening into the state among them. A page loads one document with two frames, and a header on
 * each request names the evening, so one stage can answer for many evenings at once. show has to
 * come before showGift, which only changes that header and lets the loaded page find the gift.
 * Both end in measure, which waits until the drawing stands still.
 */
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { fakeHost } from '../../app/src/base/core/main/fake-core.ts'
import { json, type OverlayRequest } from '../../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../../app/src/base/core/service-contract.ts'
import { steadyNow } from '../../app/src/base/core/steady-time.ts'
import { CHAT_WIDGET_LINES } from '../../app/src/chat/chat-feed/chat-widget-line.ts'
import { STREAM_QUEUE } from '../../app/src/community/game-queue/queue-on-stream.ts'
import { LocalWheelEventBuffer } from '../../app/src/community/giveaways/local-wheel-events.ts'
import { POINT_GAME_HOST } from '../../app/src/community/monthly-points/monthly-points.ts'
import { STREAM_POLL } from '../../app/src/community/polls/poll-on-stream.ts'
import { STREAM_CROWD } from '../../app/src/community/viewer-crowd/crowd-on-stream.ts'
import { readProjects } from '../../app/src/stream/overlay-projects/placed-projects.ts'
import { showsWidget } from '../../app/src/stream/overlay-projects/present-widgets.ts'
import { canvasSizes, type OverlayStudioCanvasFormat } from '../../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../../app/src/stream/overlay-widgets/studio-state.ts'
import { RECENT_SUPPORTERS } from '../../app/src/stream/recent-supporters/supporter-line.ts'
import { serveDesignMaterial } from '../../app/src/stream/stream-design/main/index.ts'
import { streamDesignForCollection } from '../../app/src/stream/stream-design/stream-design.ts'
import { serveAlertPages } from '../../app/src/support/alerts/main/overlay-pages.ts'
import { CHARITY_EVENTS } from '../../app/src/support/charity/charity-alert-event.ts'
import { CHARITY_DONORS, CHARITY_QR, STREAM_CHARITY } from '../../app/src/support/charity/charity-progress.ts'
import { CharityDonationQr } from '../../app/src/support/charity/main/charity-donation-qr.ts'
import { STREAM_GOALS } from '../../app/src/support/goals/stream-goals.ts'
import { STREAM_SPONSORS } from '../../app/src/support/sponsors/sponsors-on-stream.ts'
import { newTimer } from '../../app/src/support/subathon/subathon-timer.ts'
import { SUBATHON_TIMER, timerDisplay } from '../../app/src/support/subathon/timer-display.ts'
import { type CrowdMember, tavrinCharacters } from '../../packages/events/src/crowd/tavrin-looks.ts'
import { root } from '../bundles.ts'
import { artwork, type Evening, people } from './composed-evening.ts'
import { type DrawnWidget, findDrawnThings } from './drawn-things.ts'
import { startPictureStage } from './picture-stage.ts'

/**
 * The evening's project and sponsor replace the stored scenes and assets, so the state is built
 * from these two alone.
 */
function configOf({ project, sponsor, sizes: of, charity, look }: Evening, format: OverlayStudioCanvasFormat) {
  const state = studioState(
    { ...readProjects({}), scenes: [project], activeScene: project.id, assets: [sponsor] },
    project.id,
    format,
  )
  const [current, target] = { short: [3, 10], usual: [640, 1000], long: [128_450, 1_000_000] }[of.goal!]!
  // All three labels follow the size of the creator widget, also those for the goal and the
  // charity.
  const [creatorLabel, goalLabel, charityLabel] = {
    short: ['Robin', 'Microphone', 'For kids'],
    usual: ['Robin plays Harbor Lights', 'New microphone', 'Game day for kids'],
    long: [
      'Robin plays Harbor Lights until midnight',
      'A new microphone for the podcast',
      'Nova’s great game day for kids',
    ],
  }[of.creator!]
  // What comes after the state replaces fields of the same name in it. The design is added only
  // when the evening has a look.
  return {
    ...{ ...state, creatorLabel, goalLabel, goalCurrent: current, goalTarget: target, charityLabel },
    charityGoal: {
      ...{ kind: 'participant', reference: '565475', currency: 'USD' },
      display: {
        layout: charity.layout,
        showQr: true,
        donorScroller: { enabled: state.widgets.some(({ id }) => id === 'donor-scroller') },
      },
    },
    ...(look && { design: streamDesignForCollection(look) }),
  }
}

function liveOf({ sizes: of, goals, poll, queue, charity, sponsor }: Evening) {
  // These are 10 minutes, 3 hours 42 minutes, and 123 hours 45 minutes, so that the clock gets
  // more digits to show.
  const remainingMs = { short: 600_000, usual: 13_320_000, long: 445_500_000 }[of.subathon!]
  // The end is worked out again for each answer, so every question about the state finds the full
  // remaining time. It uses steadyNow, not the wall clock.
  const running = { mode: 'running', session: 1, remainingMs, endAt: steadyNow() + remainingMs } as const
  const lines = { short: 2, usual: 6, long: 14 }[of.chat!]
  const said = [
    'gg',
    'Good evening from Hamburg! Is this the long version?',
    'That boss never stood a chance, one more round?',
  ]
  // Slots count from 1, while the character is chosen from the place counted from 0. The list is
  // cut to 3, 7 or 12 players further down.
  const crowd = people[of.tavrins!].map(
    (name, slot): CrowdMember => ({
      ...{ slot: slot + 1, name, growthStage: 3, reaction: 'idle', reactionAt: 0 },
      character: tavrinCharacters[(slot * 7) % tavrinCharacters.length]!,
    }),
  )
  // The keys in brackets are the names under which the pages look up each part. Every module
  // counts as enabled, so none is missing because it is switched off.
  return {
    modules: MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null })),
    [POINT_GAME_HOST]: 'monthly',
    [CHAT_WIDGET_LINES]: Array.from({ length: lines }, (_, place) => ({
      ...{ id: `line-${place}`, platform: 'twitch', authorName: people[of.chat!][place % 12] },
      message: said[place % 3],
    })),
    [RECENT_SUPPORTERS]: people[of.events!]
      .slice(0, 4)
      .map((name) => ({ eventType: 'Gift', title: `${name} gifted 20 subscriptions` })),
    [STREAM_CHARITY]: charity.progress,
    [STREAM_CROWD]: {
      names: true,
      movement: 'roam',
      players: crowd.slice(0, { short: 3, usual: 7, long: 12 }[of.tavrins!]),
    },
    [STREAM_GOALS]: goals,
    [STREAM_POLL]: poll,
    [STREAM_QUEUE]: queue,
    [STREAM_SPONSORS]: { [sponsor.id]: { current: of.sponsor === 'long' ? 12_845_050 : 12_550 } },
    [SUBATHON_TIMER]: timerDisplay({ ...newTimer(), ...running }, true),
  }
}
/** Names the evening, and what has happened on it, in each question of a page. */
const HEADER = 'x-evening'
const WHOLE = '/whole'
/** These move all the time. */
const moving = ['tavrins', 'ticker']

/**
 * The page is the place of the frame in the document: 0 for the foreground, 1 for the alerts. The
 * higher one lies in front, which lossesOf relies on.
 */
export type PlacedThings = DrawnWidget & { page: number }

/** Draws whole evenings with the stream's own pages, as viewers see them. */
export async function startEveningStage(name: string, evenings: readonly Evening[]) {
  const buffer = new LocalWheelEventBuffer()
  const codes = new CharityDonationQr()
  // A header of "12 gift" gives the evening with place 12 and its gift, "12" the same evening
  // without it. A missing or unknown place falls back to the first evening, so the list must not
  // be empty.
  const eveningOf = ({ headers }: Pick<OverlayRequest, 'headers'>) => {
    const [place, hasGift] = String(headers[HEADER]).split(' ')
    return {
      evening: evenings.find((each) => each.place === Number(place)) ?? evenings[0]!,
      hasGift: hasGift === 'gift',
    }
  }
  // Set while the stage starts, and needed later by openPage, which can only be called once that
  // has finished.
  let browser: Browser
  const stage = await startPictureStage(name, (router, opened) => {
    browser = opened
    serveOutputPages(router)
    serveAlertPages(router)
    serveDesignMaterial({ server: router, host: fakeHost(join(root, 'app')) })
    // Both frames fill the window, and the later one covers the earlier. Their order therefore
    // decides what is in front and which page number a widget gets.
    router.get(WHOLE, ({ query }) => {
      const frames = ['foreground', 'alerts-giveaways'].map(
        (page) =>
          `<iframe src="/browser/${page}/live?format=${query.get('format')}" style="position:absolute;inset:0;width:100%;height:100%;border:0"></iframe>`,
      )
      return { type: 'text/html', body: `<body style="margin:0;background:#456">${frames.join('')}` }
    })
    router.get('/studio-asset/', () => ({ type: 'image/svg+xml', body: artwork }))
    const rows = people.usual
      .slice(0, 5)
      .map((viewer, index) => ({ viewer, platform: 'Twitch', rank: index + 1, score: 4200 - index }))
    const standings = { month: '2026-12', rows }
    // Without a gift the answer keeps nextAfter at 0, so a page that asks again from there still
    // gets the gift once the header announces it. With the gift it becomes 1, and a question after
    // 1 brings no second alert.
    router.get('/events', (request) => {
      const { evening, hasGift } = eveningOf(request)
      const events =
        hasGift && request.query.get('after') === '0' ? [{ ...evening.gift, createdAt: new Date().toISOString() }] : []
      return json({ events, standings, nextAfter: hasGift ? 1 : 0, arcadeRound: null, providerRead: true })
    })
    router.post('/alert-delivery', () => ({ status: 204 }))
    router.get('/wheel-events', ({ query }) => json(buffer.read(Number(query.get('after')), Date.now())))
    router.get('/claim-state', () => json(null))
    router.get('/giveaway-display-state', () => json({}))
    router.get(CHARITY_EVENTS, () => json({ feed: 'one', cursor: 0, events: [] }))
    router.get(CHARITY_DONORS, () => json({ version: '1', lines: ['Jonas Weber — $50.00'] }))
    // The code is drawn from the donation link of the evening that is asking, the same link that
    // its charity progress carries.
    router.get(CHARITY_QR, (request) => {
      const { donationUrl } = eveningOf(request).evening.charity.progress
      return { type: 'image/svg+xml', body: codes.svg(donationUrl) }
    })
    // Built anew for each question, from the header for the evening and from the query for the
    // format.
    router.get(STUDIO_STATE, (request) => {
      const { evening } = eveningOf(request)
      const format = request.query.get('format') as OverlayStudioCanvasFormat
      return json({ config: configOf(evening, format), ...liveOf(evening) })
    })
  })

  // The first frame is the outer document, which has no widgets of its own. findDrawnThings runs
  // inside the frame, so it can't use anything from this process.
  async function findAll(page: Page): Promise<PlacedThings[]> {
    const found = page
      .frames()
      .slice(1)
      .map(async (frame, place) => (await frame.evaluate(findDrawnThings)).map((each) => ({ ...each, page: place })))
    return (await Promise.all(found)).flat()
  }

  /** What stands on the picture once nothing grows or shrinks any more. */
  async function measure(page: Page): Promise<PlacedThings[]> {
    let [known, drawn]: [string, PlacedThings[]] = ['', []]
    // Gives up after 30 turns, at least 7.5 seconds, and then returns the last drawing even if it
    // still changes.
    for (let turn = 0; turn < 30; turn += 1) {
      await page.waitForTimeout(250)
      drawn = await findAll(page)
      // For widgets that never rest only the id is compared; their areas would differ each time
      // and use up all the turns.
      const stands = drawn.map(({ id, grounds, things }) => [id, !moving.includes(id) && [grounds, things.length]])
      const said = JSON.stringify(stands)
      // Two drawings in a row have to match, and the fourth turn is the earliest that counts,
      // after about a second. An empty drawing never counts as settled, since the pages may still
      // be loading.
      if (turn > 2 && drawn.length > 0 && said === known) break
      known = said
    }
    return drawn
  }

  return {
    fileOf: stage.fileOf,
    close: stage.close,
    /** A page of its own for each format; it shows one evening after the other. */
    async openPage(format: OverlayStudioCanvasFormat) {
      const page = await browser.newPage({ viewport: canvasSizes[format] })
      page.on('pageerror', (error) => console.error(error))
      return {
        page,
        // The header has to be set before the page is opened, because the requests of the frames
        // carry it too.
        async show(evening: Evening): Promise<PlacedThings[]> {
          await page.setExtraHTTPHeaders({ [HEADER]: String(evening.place) })
          await page.goto(`${stage.origin}${WHOLE}?format=${format}`)
          return measure(page)
        },
        /** What viewers see while the alert for the evening's gift is there; nothing where none comes. */
        async showGift(evening: Evening): Promise<PlacedThings[]> {
          // Without this, an evening that has no gift, or a format that leaves the alert out,
          // would wait below for a box that never comes.
          if (!evening.gift || !showsWidget(evening.project.formatLayouts[format], 'alert')) return []
          // The page is not loaded again: its next question for events carries the new header and
          // brings the gift.
          await page.setExtraHTTPHeaders({ [HEADER]: `${evening.place} gift` })
          // The alerts are the last frame. Waiting fails with an error if the box doesn't become
          // visible in time.
          await page.frames().at(-1)!.locator('#box').waitFor()
          return measure(page)
        },
      }
    },
  }
}
