/*
 * Takes a few pictures of each crowd scene while the crowd moves in real time. The foreground page
 * gets its crowd from the state route, which hands out whatever scene is current. The loop swaps
 * the scene and waits until every open page has its series before going on, since they all read
 * the same variable. The members are computed from their index, so a scene has the same crowd in
 * each run.
 */
import { json } from '../app/src/base/core/main/index.ts'
import { MODULE_IDS } from '../app/src/base/core/service-contract.ts'
import { crowdHelp } from '../app/src/community/viewer-crowd/crowd-command.ts'
import { STREAM_CROWD } from '../app/src/community/viewer-crowd/crowd-on-stream.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { FOREGROUND_PAGE } from '../app/src/stream/overlay-widgets/browser-source.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import {
  type CrowdMember,
  type CrowdView,
  tavrinCharacters,
  tavrinColors,
} from '../packages/events/src/crowd/tavrin-looks.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Films the viewers' crowd over a bright and a dark game: `npm run script look-crowd-on-stream.ts [scene …]`. The pictures
 * land in .run/look-crowd-on-stream, a few moments of each scene below each other.
 */

const MOMENTS = 4
const names = [
  'Ada',
  'نجمة الليل',
  '🦊 夜狐 Fox 🌙',
  'Donaudampfschifffahrtsgesellschaft',
  'Sam',
  '<b>Robin</b>',
  'BigHeartBen',
]

/**
 * Slots count from 1 and names after the seventh become viewer_7 and so on. Steps of seven through
 * the designs reach them all unless their number is a multiple of seven. Every third member has a
 * colour of its own, growth runs from 0 to 4 over and over, and the fields from the callback come
 * last, so they win.
 */
const members = (count: number, more: (index: number) => Partial<CrowdMember> = () => ({})): CrowdMember[] =>
  Array.from({ length: count }, (_, index) => ({
    slot: index + 1,
    name: names[index] ?? `viewer_${index}`,
    character: tavrinCharacters[(index * 7) % tavrinCharacters.length]!,
    ...(index % 3 === 0 && { color: tavrinColors[index % tavrinColors.length]! }),
    growthStage: index % 5,
    reaction: 'idle',
    reactionAt: 0,
    ...more(index),
  }))
const roaming = (players: CrowdMember[]): CrowdView => ({ names: true, movement: 'roam', players })
/**
 * The scene of forty picks from this list by remainder 6, so its length and that number belong
 * together.
 */
const reactions = ['wave', 'dance', 'bow', 'sit', 'sleep', 'hi'] as const

/**
 * Among the forty, indexes 0, 6, 12 up to 36 react. That is seven members for six reactions, so
 * the last of them waves like the first.
 */
const scenes: Record<string, CrowdView> = {
  few: roaming(members(7, () => ({ growthStage: 3 }))),
  forty: roaming(
    members(40, (index) => (index % 6 === 0 ? { reaction: reactions[(index / 6) % 6]!, reactionAt: 1 } : {})),
  ),
  party: roaming(members(40, () => ({ reaction: 'celebrate', reactionAt: 1 }))),
  rows: { ...roaming(members(50)), movement: 'stationary' },
  help: { ...roaming(members(5)), helpCard: { text: crowdHelp.help, expiresAt: 0 } },
}

/**
 * Begins with a real scene, so the pages already have a crowd when they open.
 */
let shown = scenes.few!
const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const stage = await startPictureStage('look-crowd-on-stream', (router) => {
  serveOutputPages(router)
  router.get(STUDIO_STATE, ({ query }) => {
    const format = query.get('format') as OverlayStudioCanvasFormat
    const usual = studioState(readProjects({}), 'live', format)
    // The crowd is the sole widget placed and chat is switched off, which keeps other things out
    // of the picture.
    const widgets = [defaultOverlayWidgetPlacement('tavrins', format)]
    return json({ config: { ...usual, chatEnabled: false, widgets }, modules, [STREAM_CROWD]: shown })
  })
})
const sources = await stage.openSources(`${FOREGROUND_PAGE}live`)
for (const name of chosen(Object.keys(scenes))) {
  shown = scenes[name]!
  await Promise.all(
    sources.map(async ({ page, format, name: source }) => {
      // Cuts out the strip in the lower part of the canvas, in pixels of each format; a change of
      // canvas size or of the widget's usual place needs new numbers.
      const clip =
        format === 'landscape'
          ? { x: 200, y: 780, width: 1520, height: 250 }
          : { x: 0, y: 1480, width: 1080, height: 380 }
      // Here real time passes instead of a clock being turned on. Four moments 1.5 seconds apart
      // show the scene over about six seconds, in files ending in 0 to 3.
      for (let moment = 0; moment < MOMENTS; moment += 1) {
        await page.waitForTimeout(1500)
        await page.screenshot({ path: stage.fileOf(`${name}-${source}-${moment}`), clip })
      }
    }),
  )
}
await stage.close()
