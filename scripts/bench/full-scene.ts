/*
 * Measures a decorated scene twice in one browser: first animated, under a steady run of
 * reactions, then with its motion switched off. The stage serves the output page and a made-up
 * studio state, and the page builds its scene from that answer. Both runs share one flag, read
 * anew at each request, so it has to change before the second page opens. The first run yields
 * script times from a trace, the second a count of paints.
 */
import type { Browser, Page } from 'playwright-core'
import { json } from '../../app/src/base/core/main/index.ts'
import { readProjects } from '../../app/src/stream/overlay-projects/placed-projects.ts'
import { serveOutputPages } from '../../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../../app/src/stream/overlay-widgets/studio-state.ts'
import { createSceneKitPiece, type SceneKit, type SceneKitPiece } from '../../app/src/stream/scenes/scene-kit.ts'
import { sceneKitKinds } from '../../app/src/stream/scenes/scene-pieces.ts'
import { streamDesignForCollection } from '../../app/src/stream/stream-design/stream-design.ts'
import { painted } from '../../tests/painted.ts'
import { startPictureStage } from '../look/picture-stage.ts'
import { middle } from './middle.ts'
import { recordPages } from './page-work.ts'

const PIECES = 40
const MOMENTS = 20
const SECONDS = 10

/** As many pieces as a project may have, of all kinds. */
function fullKit(still: boolean): SceneKit {
  // The kinds are taken in turn and start over after the last, so each gets nearly the same number
  // of pieces.
  const pieces: SceneKitPiece[] = []
  while (pieces.length < PIECES) {
    const piece = createSceneKitPiece(sceneKitKinds[pieces.length % sceneKitKinds.length]!, pieces)
    if (still) piece.motion.mode = 'steady'
    // These two kinds carry a twinkle setting besides their motion, and it has to rest too, or the
    // still page would go on painting.
    if (still && (piece.kind === 'border' || piece.kind === 'camera-frame')) piece.twinkle = 'steady'
    pieces.push(piece)
  }
  return { version: 2, theme: 'winter-holidays', style: 'polished', pieces }
}

const winter = streamDesignForCollection('winter-lights')!
const everything = { snow: 100, burst: 100, wind: 60, lights: true, ornaments: true, frost: true, drift: true }

interface SceneFigures {
  /** Milliseconds of script in the middle frame, while a raid of moments goes through the scene. */
  script: number
  frames: number
  /** How often a page with the same pieces paints while nothing on it moves. */
  stillPaints: number
}

/** What the fullest scene costs on a page of 1920 by 1080. */
export async function fullScene(): Promise<SceneFigures> {
  let still = false
  let browser: Browser | undefined
  const stage = await startPictureStage('bench-scene', (router, opened) => {
    browser = opened
    serveOutputPages(router)
    router.get(STUDIO_STATE, () => {
      const state = studioState(readProjects({}), 'live', 'landscape')
      const design = { ...winter, seasonalLevel: 'full', seasonalControls: everything, motion: !still }
      return json({ config: { ...state, chatEnabled: false, design, sceneKit: fullKit(still) } })
    })
  })
  const open = async (): Promise<Page> => {
    const page = await browser!.newPage({ viewport: { width: 1920, height: 1080 } })
    // Zero turns Playwright's time limits off, so a slow machine takes longer instead of failing.
    page.setDefaultTimeout(0)
    await page.goto(`${stage.origin}/browser/foreground/live?format=landscape`)
    await page.locator('.kitPiece').first().waitFor()
    return page
  }
  try {
    const page = await open()
    // Recording starts once a piece is attached and visible, which keeps the page's loading before
    // that out of the figures.
    const eventsUntilNow = await recordPages(browser!, 'devtools.timeline')
    for (let moment = 0; moment < MOMENTS; moment += 1) {
      const detail = ['raid', 'gift', 'subscription', 'follow'][moment % 4]!
      await page.evaluate(
        (kind) => document.dispatchEvent(new CustomEvent('qiv-spooky-reaction', { detail: kind })),
        detail,
      )
      // 10 seconds over 20 moments leaves 500 ms between them, and each of the four kinds comes
      // five times.
      await page.waitForTimeout((SECONDS * 1000) / MOMENTS)
    }
    // One event stands for one animation callback, so two callbacks in the same drawn frame count
    // twice. Those without processor time are dropped.
    const frames = (await eventsUntilNow()).filter(({ name, tdur }) => name === 'FireAnimationFrame' && tdur)
    // The moving page has to be gone before paints are counted in the same browser.
    await page.close()
    still = true
    const resting = await open()
    await resting.waitForTimeout(3000)
    const stillPaints = (await painted(browser!, resting)).length
    // The trace tells microseconds: a tdur of 4200 becomes 4.2 ms.
    return { script: middle(frames.map(({ tdur = 0 }) => tdur / 1000)), frames: frames.length, stillPaints }
  } finally {
    await stage.close()
  }
}

export function fullSceneText({ script, frames, stillPaints }: SceneFigures): string {
  return `${script.toFixed(1)} ms in the middle of ${frames} frames, and ${stillPaints} paints`
}

if (process.argv[1] === import.meta.filename) console.log(fullSceneText(await fullScene()))
