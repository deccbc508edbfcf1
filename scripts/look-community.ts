/*
 * Photographs polls, the game queue, monthly points and arcade games as the alerts page shows
 * them. A scene holds just its differences from a usual poll and queue; the two routes merge them
 * at each request. The loop puts a scene in place, raises a counter that releases its events once,
 * and lets the pages' clocks run before the picture. All pages share this state, so the scenes
 * follow one another while the pages of one scene are taken together.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { type GameQueueState, newGameQueue, publicGameQueue } from '../app/src/community/game-queue/game-queue.ts'
import { STREAM_QUEUE } from '../app/src/community/game-queue/queue-on-stream.ts'
import { POINT_GAME_HOST } from '../app/src/community/monthly-points/monthly-points.ts'
import { type PollOnStream, STREAM_POLL } from '../app/src/community/polls/poll-on-stream.ts'
import type { PollView } from '../app/src/community/polls/shared-poll.ts'
import { overlayStudioThemes } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { outputPage } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { ALERTS_PAGE } from '../app/src/support/alerts/browser-source.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of what viewers take part in, over a bright and a dark game: `npm run script look-community.ts [scene …]`.
 * They land in .run/look-community, with a sheet of all of them for each format.
 */

const longName = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk'

/**
 * A missing part and an empty one differ: an empty poll or queue stands for the usual one
 * unchanged, while a missing one leaves it out of the state.
 */
interface Scene {
  look?: Partial<StudioState>
  poll?: Partial<PollView & Pick<PollOnStream, 'heard'>>
  queue?: Partial<GameQueueState>
  /** The month's best, and who plays for points. */
  monthly?: { game?: object }
  /** What the control center tells of its games. */
  arcade?: { round?: object; result?: object }
}

/**
 * The total is summed from the counts so that the two cannot disagree: 612, 245 and 143 make 1000.
 */
const votes = (...counts: [label: string, votes: number][]) => ({
  options: counts.map(([label, count]) => ({ label, votes: count })),
  total: counts.reduce((sum, [, count]) => sum + count, 0),
})
/**
 * The state route lays its own end time over the one given here, 75 seconds after the request,
 * unless a scene brings one itself.
 */
const usualPoll: PollView = {
  question: 'Which map do we play next?',
  ...votes(['Harbor', 612], ['Desert outpost', 245], ['Old town', 143]),
  status: 'open',
  visible: true,
  endsAt: 0,
}

/**
 * The name also serves as key and user id, so the names in one queue have to differ.
 */
const players = (...names: string[]): GameQueueState['waiting'] =>
  names.map((name) => ({ key: name, platform: 'twitch', userId: name, name }))
/**
 * Scenes replace whole fields of this queue: one that names a waiting list gets that list instead
 * of this one, not both joined.
 */
const usualQueue: GameQueueState = {
  ...newGameQueue('one', new Date().toISOString()),
  enabled: true,
  mode: 'open',
  called: players('BigHeartBen'),
  waiting: players('Ada', 'نجمة الليل', '🦊 夜狐 Fox 🌙', longName, 'Sam', 'Robin', 'Avery'),
}

/**
 * Every overlay theme gets a scene of its own name with the usual poll and queue. The named scenes
 * follow, so one that shared a theme's name would replace it.
 */
const scenes: Record<string, Scene> = {
  ...Object.fromEntries(
    overlayStudioThemes.map((theme) => [theme, { look: { theme, accentColor: '#ff4d2e' }, poll: {}, queue: {} }]),
  ),
  party: { queue: { mode: 'paused', called: players('Ada', 'Sam', 'Robin', longName, 'Avery'), waiting: [] } },
  empty: { queue: { called: [], waiting: [] } },
  unheard: { poll: { heard: false }, queue: { mode: 'paused' } },
  standings: { monthly: {} },
  wheel: {
    monthly: {
      game: {
        title: 'The bonus wheel stopped',
        message: '',
        rewardGame: { labels: ['Double points'], selectedIndex: 0 },
      },
    },
  },
  race: {
    arcade: {
      round: {
        label: 'Crowd Race',
        command: '!race',
        entrants: 40,
        drawn: ['Ada', 'نجمة الليل', longName].map((name) => ({ name })),
      },
    },
  },
  raced: {
    arcade: {
      result: {
        title: 'Crowd Race results',
        entrants: 40,
        placements: ['Ada', '🦊 夜狐 Fox 🌙', longName, 'Sam'].map((name, index) => ({ place: index + 1, name })),
      },
    },
  },
  tie: {
    poll: {
      ...votes(['Pizza', 12], ['Pasta', 12], ['Salad', 3]),
      question: 'Dinner?',
      status: 'closed',
      result: {
        kind: 'tie',
        choices: [0, 1],
        message: 'The poll has ended in a tie between Pizza and Pasta, with 12 votes each.',
      },
    },
  },
  nobody: {
    poll: {
      ...votes(['Yes', 0], ['No', 0]),
      question: 'Ready?',
      status: 'closed',
      result: { kind: 'no-votes', choices: [], message: 'The poll has ended. No votes were cast.' },
    },
  },
  incomplete: {
    poll: { ...votes(['Dragon', 3], ['Troll', 0]), question: 'Which boss next?', status: 'closed', incomplete: true },
  },
  many: {
    poll: {
      question: `Shall we build a ${longName} or rather something that fits on the screen?`,
      ...votes(...Array.from({ length: 10 }, (_, place): [string, number] => [`${longName} ${place + 1}`, 10 - place])),
    },
  },
}

/**
 * Empty until the loop starts, so pages opened before that get no poll, queue, standings or arcade
 * round.
 */
let shown: Scene = {}
/** Each scene's events are told once. */
let turn = 0
/**
 * Ranks go from 1 to 5 and scores fall by 700 from 4200 to 1400, so that order and score agree.
 */
const standings = {
  month: '2026-12',
  rows: ['Robin', 'نجمة الليل', '🦊 夜狐 Fox 🌙', longName, 'Sam'].map((viewer, index) => ({
    viewer,
    platform: 'Twitch',
    rank: index + 1,
    score: 4200 - 700 * index,
  })),
}
/**
 * Gives undefined for a scene without a queue; otherwise the scene's fields win over the usual
 * ones before the public view is made.
 */
const queueNow = () => shown.queue && publicGameQueue({ ...usualQueue, ...shown.queue })
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-community', (router) => {
  router.get(ALERTS_PAGE, ({ rest }) => outputPage({ title: 'Alerts & Giveaways', script: 'alerts-page' }, rest))
  // Answers with the scene's events as long as the page's position lies behind the counter. In the
  // fifth scene a page asking after 4 gets them along with the next position 5; asking after 5, it
  // gets an empty list.
  router.get('/events', ({ query }) => {
    const now = Date.now()
    const { round, result } = shown.arcade ?? {}
    // Absent parts come out as undefined and are dropped by the flatMap, so a scene with neither a
    // result nor a wheel tells nothing.
    const told = [
      result && { eventType: 'Arcade Result', arcadeGame: result },
      shown.monthly?.game && { eventType: 'Points Wheel', ...shown.monthly.game },
    ].flatMap((event) => (event ? { platform: 'QIV Control', ...event } : []))
    // The closing time is counted from the same moment that is sent as the server's time, so a
    // round has 45 seconds left in every answer.
    return json({
      events: Number(query.get('after')) < turn ? told : [],
      standings: shown.monthly && standings,
      nextAfter: turn,
      arcadeRound: round ? { status: 'open', closesAt: now + 45_000, serverNow: now, ...round } : null,
      providerRead: true,
    })
  })
  router.get(STUDIO_STATE, ({ query }) => {
    const format = query.get('format') as OverlayStudioCanvasFormat
    const usual = studioState(readProjects({}), 'live', format)
    // A scene with monthly points places that widget, the others place the alert widget instead;
    // poll and queue are placed in both cases.
    const widgets = (['poll', 'queue', shown.monthly ? 'monthly' : 'alert'] as const).map((id) =>
      defaultOverlayWidgetPlacement(id, format),
    )
    // The scene's look comes last so that its theme and accent colour win over the usual state.
    return json({
      config: { ...usual, chatEnabled: false, widgets, ...shown.look },
      modules,
      [POINT_GAME_HOST]: 'monthly',
      [STREAM_QUEUE]: queueNow(),
      [STREAM_POLL]: shown.poll && { ...usualPoll, heard: true, endsAt: Date.now() + 75_000, ...shown.poll },
    })
  })
})
const sources = await stage.openSources(`${ALERTS_PAGE}live`)
const wanted = chosen(Object.keys(scenes))

for (const name of wanted) {
  // Scene and counter change without an await between them, so no request can be answered with the
  // new scene and the old count.
  shown = scenes[name]!
  turn += 1
  await Promise.all(
    sources.map(async ({ page, name: source }) => {
      // Four short rounds rather than one long one: what the page's timers request in one round
      // has real time to arrive before the next. Together they make 4.4 seconds of page time and
      // at least 1.6 real seconds.
      for (let look = 0; look < 4; look += 1) {
        await page.clock.runFor(1100)
        await page.waitForTimeout(400)
      }
      await page.screenshot({ path: stage.fileOf(`${name}-${source}`) })
    }),
  )
}
for (const { format, name } of sources) {
  // Follows the order in which the scenes were chosen and repeats the file names given above.
  const pictures = wanted.map((scene) => `${scene}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 6, format, pictures)
}
await stage.close()
