import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { OverlayStudioWidgetId } from '../../../stream/overlay-projects/widget-placement.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { projectWidgetShown } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { designReach } from '../../../stream/stream-design/apply-stream-design.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { normalizeStreamGoals, STREAM_GOALS } from '../stream-goals.ts'

type Boxes = Pick<StudioState, 'widgets' | 'hiddenWidgetIds'>

/** In pixels of the canvas. */
const HALF_A_TICKER = 34
/** The height of viewers' characters with their names, of the picture's, when they are as large as usual. */
const CROWD = 0.107
/** Between what runs there and a panel, in pixels of the canvas. */
const AIR = 14
/** In percent of the canvas: one that stands higher has others beneath it. */
const LOWEST_PART = 12

/**
 * How much of the picture's lower edge a running ticker takes, in pixels; 0 where none runs there. A preview always shows
 * one.
 */
export function tickerEdge(
  state: Boxes,
  live: UnknownRecord,
  { height, preview }: Pick<Stage, 'height' | 'preview'>,
): number {
  const runs = preview || normalizeStreamGoals(live[STREAM_GOALS]).ticker !== undefined
  const ticker = runs && projectWidgetShown(state, 'ticker') && state.widgets.find(({ id }) => id === 'ticker')
  const below = ticker ? 100 - ticker.yPercent : LOWEST_PART
  return below < LOWEST_PART ? (height * below) / 100 + HALF_A_TICKER : 0
}

/** The same where viewers' characters walk. On top of a ticker, the wheel and the chat stand before them anyway. */
export function lowerEdge(state: Boxes, live: UnknownRecord, stage: Pick<Stage, 'height' | 'preview'>): number {
  const crowd = projectWidgetShown(state, 'tavrins') && state.widgets.find(({ id }) => id === 'tavrins')
  const walksThere = crowd && 100 - crowd.yPercent < LOWEST_PART
  return Math.max(tickerEdge(state, live, stage), walksThere ? CROWD * stage.height : 0)
}

/**
 * What a panel in the lower half of the picture keeps free beneath it when so much of the edge is taken; else 0. What a
 * design draws around one of them may reach the other, but not its words.
 */
export function clearOfEdge(id: OverlayStudioWidgetId, state: StudioState, edge: number): number {
  const stands = state.widgets.find((widget) => widget.id === id)?.yPercent ?? 0
  if (edge === 0 || stands <= 50) return 0
  const [above, , below] = designReach(widgetDesign(state, id))
  return edge + Math.max(AIR, above, below)
}
