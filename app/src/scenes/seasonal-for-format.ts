import type { CanvasFormat } from '../overlay-studio/widget-placement.ts'
import {
  isSeasonalCollection,
  type SeasonalControls,
  type SeasonalEffectControl,
  seasonalControlDefaults,
} from '../stream-design/seasonal-scene.ts'
import type { StreamDesignSettings } from '../stream-design/stream-design.ts'

/** Whether a design's scene shows in a format, and what it has there: an effect of the other format alone has nothing. */
export function seasonalSceneForFormat(
  { collection, seasonalControls, seasonalShowIn, seasonalEffectShowIn = {} }: StreamDesignSettings,
  format: CanvasFormat,
): { shown: boolean; controls: SeasonalControls } {
  const usual = isSeasonalCollection(collection) ? seasonalControlDefaults[collection] : {}
  const controls: SeasonalControls = { ...usual, ...seasonalControls }
  for (const [name, only] of Object.entries(seasonalEffectShowIn) as [SeasonalEffectControl, CanvasFormat][]) {
    if (only !== format && typeof controls[name] === 'number') controls[name] = 0
  }
  return { shown: (seasonalShowIn ?? format) === format, controls }
}
