import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import type { SeasonalControls, SeasonalEffectControl } from '../stream-design/seasonal-scene.ts'
import type { StreamDesignSettings } from '../stream-design/stream-design.ts'
import { controlsOf } from './scene-effects.ts'

/** Whether a design's scene shows in this format, and how much of each effect. One that only the other has counts 0. */
export function seasonalSceneForFormat(
  design: StreamDesignSettings,
  format: OverlayStudioCanvasFormat,
): { shown: boolean; controls: SeasonalControls } {
  const { seasonalShowIn, seasonalEffectShowIn = {} } = design
  const controls = controlsOf(design)
  for (const [name, only] of Object.entries(seasonalEffectShowIn) as [
    SeasonalEffectControl,
    OverlayStudioCanvasFormat,
  ][]) {
    if (only !== format && typeof controls[name] === 'number') controls[name] = 0
  }
  return { shown: (seasonalShowIn ?? format) === format, controls }
}
