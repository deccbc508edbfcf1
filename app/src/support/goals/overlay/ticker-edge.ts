import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { projectWidgetShown } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { normalizeStreamGoals, STREAM_GOALS } from '../stream-goals.ts'

/** In pixels of the canvas. */
const HALF_A_TICKER = 34
/** In percent of the canvas: one that stands higher has others beneath it. */
const LOWEST_PART = 12

/**
 * How much of the picture's lower edge a running ticker takes, in pixels; 0 where none runs there. A preview always shows
 * one.
 */
export function tickerEdge(
  state: Pick<StudioState, 'widgets' | 'hiddenWidgetIds'>,
  live: UnknownRecord,
  { height, preview }: Pick<Stage, 'height' | 'preview'>,
): number {
  const runs = preview || normalizeStreamGoals(live[STREAM_GOALS]).ticker !== undefined
  const ticker = runs && projectWidgetShown(state, 'ticker') && state.widgets.find(({ id }) => id === 'ticker')
  const below = ticker ? 100 - ticker.yPercent : LOWEST_PART
  return below < LOWEST_PART ? (height * below) / 100 + HALF_A_TICKER : 0
}
