/*
 * Photographs the goal widget and the ticker in one set of overlay pages that stay open for the
 * whole run. The state route builds its answer from `shown`, using `stateOf` for the project and
 * `goalSetOf` for the further goals and the ticker. For each scene the loop sets `shown`, moves
 * the pages' clock on until they have read it, and takes a picture. Scenes with a `before` pass
 * through an empty state and that earlier state first, so that the page sees the count rise.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { overlayStudioThemes } from '../app/src/stream/overlay-projects/layout-record.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { addToGoal } from '../app/src/support/goals/goal-counting.ts'
import { goalFromInput } from '../app/src/support/goals/goal-form.ts'
import { newGoalSet, type Ticker } from '../app/src/support/goals/goal-set.ts'
import { STREAM_GOALS, streamGoals } from '../app/src/support/goals/stream-goals.ts'
import { newSubscriptionGoal, type SubscriptionGoal } from '../app/src/support/goals/subscription-goal.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of goals, their celebrations and the ticker over a bright and a dark game:
 * `npm run script look-goals.ts [scene …]`. They land in .run/look-goals, with a sheet of all of them for each format.
 */

interface Scene {
  /**
   * Replaces fields of the usual live state, including the ones `stateOf` sets itself.
   */
  look?: Partial<StudioState>
  /** What the further goals were made with, and how much was counted. */
  goals?: [fields: object, counted: number][]
  /**
   * Laid over a newly made subscription goal, so only the differing fields are named.
   */
  subscription?: Partial<SubscriptionGoal>
  /**
   * Being there at all switches the ticker on, so an empty object is enough.
   */
  ticker?: Partial<Ticker>
  /** A moment before, so that the picture catches what happens in between. */
  before?: Scene
}

const word = 'Honorificabilitudinitatibusquestionably'
/**
 * The targets are 50, 100, 150 and 200, and the last label is one that hardly fits.
 */
const milestones = ['Cake on my face', 'Karaoke hour', 'A new tattoo', `${word} party`].map((label, index) => ({
  id: String(index),
  label,
  target: 50 * (index + 1),
}))
const bySubscriptions: Scene = { look: { goalMetric: 'subscriptions' }, subscription: { total: 31, target: 50 } }
/**
 * Out of a target of 100, the count is also the percentage.
 */
const byHand = (goalCurrent: number): Scene => ({ look: { goalCurrent, goalTarget: 100 } })
/** Thanks belong to the project's design. */
const thanking = (goalCurrent: number): Scene => ({
  look: { ...byHand(goalCurrent).look, design: { collection: 'neon-pulse', celebrations: true } },
})
/**
 * A repeating goal that is past its target, a goal in another metric and a plain goal that has
 * gone beyond its target, 5,200 of 5,000.
 */
const usualGoals: Scene['goals'] = [
  [{ label: 'Pie face', repeat: true, target: 10 }, 17],
  [{ label: 'Charity stream', metric: 'support', target: 500 }, 12_550],
  [{ label: 'Bits for the band', metric: 'bits', target: 5000 }, 5200],
]

/**
 * A step replaces the one before it completely, so `before` has to repeat everything that should
 * stay the same. In "half" only the main goal moves, from 49 to 50 of 100. In "own" it stays at 64
 * while the further goals move: one from 17 to 20, which completes its second ten, the other from
 * 4 to 5 of 10, which is its half.
 */
const scenes: Record<string, Scene> = {
  one: byHand(64),
  more: { ...byHand(64), goals: usualGoals, ticker: {} },
  subscriptions: {
    ...bySubscriptions,
    subscription: { total: 31, target: 50, label: 'Cake on my face', milestoneMode: 'queue', milestones },
  },
  long: {
    look: { goalLabel: `${word} for the whole community and everybody else`, goalCurrent: 99, goalTarget: 1e9 },
    goals: Array.from({ length: 8 }, (_, index) => [
      {
        label: `${word} ${'W'.repeat(39)}`,
        prize: word,
        target: 10 ** (index + 1),
        repeat: index % 2 > 0,
        giveaway: true,
      },
      10 ** (index + 1) * 2.7,
    ]),
    ticker: { speed: 'fast' },
  },
  half: { ...thanking(50), goals: usualGoals, before: { ...thanking(49), goals: usualGoals } },
  own: {
    ...thanking(64),
    goals: [
      [{ label: 'Pie face', repeat: true, target: 10 }, 20],
      [{ label: 'Hot sauce', target: 10 }, 5],
    ],
    before: {
      ...thanking(64),
      goals: [
        [{ label: 'Pie face', repeat: true, target: 10 }, 17],
        [{ label: 'Hot sauce', target: 10 }, 4],
      ],
    },
  },
  eight: {
    ...byHand(0),
    goals: ['Pie face', 'Hot sauce', 'Karaoke', 'Push-ups', 'New camera', 'Cat fund', 'Horror night', 'Tattoo'].map(
      (label, index) => [
        { label, repeat: index % 2 > 0, target: 10 * (index + 1) },
        7 * (index + 1) + (index % 3) * 12,
      ],
    ),
    ticker: {},
  },
  almost: { ...byHand(99), goals: [[{ label: 'Pie face', target: 1000 }, 999]] },
  reached: { ...thanking(100), before: thanking(99) },
  'reached-later': byHand(100),
  ...Object.fromEntries(
    overlayStudioThemes.map((theme) => [
      theme,
      { look: { ...byHand(100).look, theme }, goals: usualGoals, ticker: {} },
    ]),
  ),
  shining: {
    ...byHand(64),
    goals: [[{ label: 'Pie face', repeat: true, target: 10 }, 20]],
    before: { ...byHand(64), goals: [[{ label: 'Pie face', repeat: true, target: 10 }, 17]] },
  },
}

function goalSetOf({ goals = [], ticker }: Scene) {
  const made = goals.map(([fields, counted], index) => {
    // Used where a scene leaves a field out; its own fields win. The id comes from the position,
    // so a goal must keep its place between `before` and the scene to count as the same goal with
    // a higher number.
    const usual = { metric: 'subs', reset: 'never', target: 100 }
    return addToGoal({ ...goalFromInput({ ...usual, ...fields }, undefined, '2026-11'), id: `goal-${index}` }, counted)
  })
  // One line for each goal and a closing text, so even a scene without goals has something to run.
  const lines = [
    ...made.map(({ id }) => ({ kind: 'goal' as const, goalId: id })),
    { kind: 'text' as const, text: 'Thank you all for being here tonight!' },
  ]
  const set = newGoalSet()
  // The scene's own ticker fields come last and can replace the lines as well. An empty object
  // changes nothing more but has already switched the ticker on.
  return { ...set, goals: made, ticker: { ...set.ticker, enabled: ticker !== undefined, lines, ...ticker } }
}

function stateOf({ look }: Scene, format: OverlayStudioCanvasFormat): StudioState {
  // Both widgets are always placed; whether the ticker runs is decided in the goal set.
  const widgets = (['goal', 'ticker'] as const).map((id) => defaultOverlayWidgetPlacement(id, format))
  const usual = studioState(readProjects({}), 'live', format)
  return { ...usual, chatEnabled: false, goalEnabled: true, goalLabel: 'New microphone', widgets, ...look }
}

const wanted = chosen(Object.keys(scenes))
/**
 * Starts empty, as the pages already ask for state before the first scene.
 */
let shown: Scene = {}
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-goals', (router) => {
  serveOutputPages(router)
  router.get(STUDIO_STATE, ({ query }) =>
    json({
      config: stateOf(shown, query.get('format') as OverlayStudioCanvasFormat),
      modules,
      [STREAM_GOALS]: streamGoals({ ...newSubscriptionGoal(), ...shown.subscription }, goalSetOf(shown)),
    }),
  )
})
const sources = await stage.openSources('/browser/foreground/live')

for (const name of wanted) {
  const scene = scenes[name]!
  // The empty step clears away the scene before. Without it the page would go straight from that
  // scene's numbers to the earlier state and might celebrate a rise that belongs to neither.
  for (const step of scene.before ? [{}, scene.before, scene] : [scene]) {
    shown = step
    await Promise.all(
      sources.map(async ({ page }) => {
        // The last step after a `before` runs only 1.1 seconds, and 0.1 more below, so that the
        // picture falls into the celebration. All other steps get three seconds to settle.
        await page.clock.runFor(step === scene && scene.before ? 1100 : 3000)
        // Requests are answered in real time, which the page's clock does not wait for. The short
        // run after it lets the page work with what has arrived.
        await page.waitForTimeout(700)
        await page.clock.runFor(100)
      }),
    )
  }
  await Promise.all(
    sources.map(({ page, name: source }) => page.screenshot({ path: stage.fileOf(`${name}-${source}`) })),
  )
}
for (const { format, name } of sources) {
  // The names are built again from the scenes instead of being collected, so each sheet keeps the
  // order of the scenes although the pictures were taken side by side.
  const pictures = wanted.map((scene) => `${scene}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 2 : 7, format, pictures)
}
await stage.close()
