/*
 * The timer is shown in two places: on a project's page, where it is a widget, and on a page of
 * its own. Both are opened once and fed by `display`, which works out the timer from the scene in
 * `shown` at each request. The loop sets `shown`, lets the pages catch up and saves their
 * pictures, so scenes can't overlap.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { steadyNow } from '../app/src/base/core/steady-time.ts'
import { overlayPage } from '../app/src/base/overlay-server/main/index.ts'
import { overlayStudioThemes } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { outputPage } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, type StudioState, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { ALERTS_PAGE } from '../app/src/support/alerts/browser-source.ts'
import { newTimer, type SubathonState } from '../app/src/support/subathon/subathon-timer.ts'
import {
  SUBATHON_PAGE,
  SUBATHON_STATE,
  SUBATHON_TIMER,
  timerDisplay,
} from '../app/src/support/subathon/timer-display.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of the subathon's timer in every look over a bright and a dark game:
 * `npm run script look-subathon.ts [scene …]`. They land in .run/look-subathon, with a sheet of all of them for each format.
 */

const HOUR = 3_600_000

interface Scene {
  look?: Partial<StudioState>
  timer?: Partial<SubathonState>
}

/**
 * There is a scene for each theme, so a new theme is included without a change here. The scenes
 * below come later and would replace a theme of the same name.
 */
const scenes: Record<string, Scene> = {
  ...Object.fromEntries(overlayStudioThemes.map((theme) => [theme, { look: { theme, accentColor: '#ff4d2e' } }])),
  paused: { timer: { mode: 'paused', remainingMs: 61_000 } },
  longest: { timer: { remainingMs: 168 * HOUR } },
  separate: { timer: { output: { source: 'separate', visible: true } } },
}

/**
 * Empty until the loop starts, so the pages first load with the usual look and a running timer.
 */
let shown: Scene = {}
/**
 * The end is counted from now at each request, so the time left starts afresh with each answer.
 * Without a time from the scene it is 3.7 hours, which is 3:42:00. The scene's own fields are
 * spread last, so `paused` replaces the running mode and stands at 61 seconds. `longest` has 168
 * hours, or seven days.
 */
function display() {
  const remainingMs = shown.timer?.remainingMs ?? 3.7 * HOUR
  const running = { mode: 'running', session: 1, remainingMs, endAt: steadyNow() + remainingMs } as const
  return timerDisplay({ ...newTimer(), ...running, ...shown.timer }, true)
}

const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-subathon', (router) => {
  router.get(ALERTS_PAGE, ({ rest }) => outputPage({ title: 'Alerts & Giveaways', script: 'alerts-page' }, rest))
  router.get(SUBATHON_PAGE, () => overlayPage({ title: 'Subathon timer', script: 'subathon-page', data: null }))
  router.get(SUBATHON_STATE, () => json(display()))
  router.get(STUDIO_STATE, ({ query }) => {
    const format = query.get('format') as OverlayStudioCanvasFormat
    const usual = studioState(readProjects({}), 'live', format)
    const widgets = [defaultOverlayWidgetPlacement('subathon', format)]
    return json({
      config: { ...usual, chatEnabled: false, widgets, ...shown.look },
      modules,
      [SUBATHON_TIMER]: display(),
    })
  })
})
/**
 * `Promise.all` keeps the order of the addresses, so the first result belongs to the project's
 * page.
 */
const [onProject, onItsOwn] = await Promise.all(
  [`${ALERTS_PAGE}live`, SUBATHON_PAGE].map((path) => stage.openSources(path)),
)
const wanted = chosen(Object.keys(scenes))

for (const name of wanted) {
  shown = scenes[name]!
  const sources = name === 'separate' ? onItsOwn! : onProject!
  // The sources of one scene can run side by side, because they share the same `shown`. The next
  // scene has to wait for them.
  await Promise.all(
    sources.map(async ({ page, name: source }) => {
      // In small steps: a page hides the timer when an answer seems to take too long.
      for (let turn = 0; turn < 4; turn += 1) {
        // Four turns move the page's clock by 4.4 seconds, with half a second of real time after
        // each for answers to arrive.
        await page.clock.runFor(1100)
        await page.waitForTimeout(500)
      }
      await page.screenshot({ path: stage.fileOf(`${name}-${source}`) })
    }),
  )
}
// The sheet takes its names from the project's sources, also for `separate`, whose picture comes
// from the timer's own page. Both sets of sources therefore need the same names.
for (const { format, name } of onProject!) {
  const pictures = wanted.map((scene) => `${scene}-${name}`)
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 3 : 7, format, pictures)
}
await stage.close()
