import { isRecord } from '../../../../base/core/normalize.ts'
import { isBetweenGames } from '../../../overlay-projects/overlay-project.ts'
import {
  canvasSizes,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../../../overlay-projects/widget-placement.ts'
import { gameplayFrameMask } from '../../gameplay-frame-mask.ts'
import { installProjectPreviewHealth } from './preview-health.ts'
import { previewLayers } from './preview-layers.ts'
import { installSceneMediaPreview } from './scene-media-preview.ts'

export interface PreviewStageOptions {
  /** The overlay server's. */
  origin: string
  format: OverlayStudioCanvasFormat
  generation: number
}

/** Runs in the preview's document: fits the project's pages into it, and hands them what the window says. */
export function installPreviewStage({ origin, format, generation }: PreviewStageOptions): void {
  const { width, height } = canvasSizes[format]
  const stage = document.getElementById('stage')!
  const gameplay = document.getElementById('gameplay')!
  const frames = previewLayers.flatMap((id) => (document.getElementById(id) as HTMLIFrameElement | null) ?? [])
  /** A page that isn't there yet can't be addressed. */
  const loaded = new Set<HTMLIFrameElement>()
  let draft: Record<string, unknown> | undefined

  // The smaller ratio keeps the whole canvas in view: one of 1920 by 1080 in a window of 960 by
  // 600 gets min(0.5, 0.56), so 0.5. Without a size the last scale stays.
  function fit(): void {
    if (innerWidth > 0 && innerHeight > 0)
      stage.style.transform = `scale(${Math.min(innerWidth / width, innerHeight / height)})`
  }

  /** Stands for the captured game, with a hole where the camera comes through. */
  function drawGame(shown: Record<string, unknown>): void {
    const { widgets, hideCaptureGuides, activeScene } = shown
    // A draft without a list of widgets leaves the game as it was drawn.
    if (!Array.isArray(widgets)) return
    const played = hideCaptureGuides !== true && !isBetweenGames(String(activeScene), shown)
    const placements = widgets as OverlayStudioWidgetPlacement[]
    const box = placements.find(({ id }) => id === 'gameplay')
    gameplay.hidden = !box || box.opacity === 0 || !played
    // Without a place of its own, the game is behind everything.
    stage.classList.toggle('game', !box)
    if (!box) return
    Object.assign(gameplay.style, {
      left: `${box.xPercent}%`,
      top: `${box.yPercent}%`,
      width: `${box.widthPercent}%`,
      height: box.heightPercent === undefined ? '' : `${box.heightPercent}%`,
      clipPath: gameplayFrameMask(placements, height / width),
    })
  }

  addEventListener('message', ({ source, data }) => {
    // The pages post their reports to this same window; those are not from the parent and must not
    // be passed around.
    if (source !== window.parent || !isRecord(data)) return
    if (data.type === 'qiv-project-placements') {
      draft = data
      drawGame(data)
    }
    // Only the draft is remembered, so a test that arrives before a page has loaded doesn't reach
    // it later.
    for (const frame of loaded) frame.contentWindow?.postMessage(data, origin)
  })
  for (const frame of frames) {
    // Fires again when the health code loads a page a second time, so that page gets the draft
    // too.
    frame.addEventListener('load', () => {
      loaded.add(frame)
      if (draft) frame.contentWindow?.postMessage(draft, origin)
    })
  }
  addEventListener('resize', fit)
  new ResizeObserver(fit).observe(document.documentElement)
  fit()
  installSceneMediaPreview(origin)
  // `undefined` picks the default time limit.
  installProjectPreviewHealth(origin, undefined, generation)
}
