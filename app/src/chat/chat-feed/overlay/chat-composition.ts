import type {
  OverlayStudioCanvasFormat,
  OverlayStudioWidgetPlacement,
} from '../../../stream/overlay-projects/widget-placement.ts'
import { type KeptEdges, keptInside } from '../../../stream/overlay-widgets/kept-inside.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { homeOf } from '../../../stream/widget-places/boxes.ts'

/** Letters grow with the box, within what reads well on a screen of that format. */
const compositions = {
  landscape: { lettersAcross: 20, smallest: 28, largest: 40 },
  portrait: { lettersAcross: 21, smallest: 34, largest: 52 },
} as const satisfies Record<OverlayStudioCanvasFormat, object>

/** In percent of the canvas. Closer to the edge, screens cut things off and players show their buttons. */
export const CHAT_EDGES = { x: 0, y: 5 } as const satisfies KeptEdges

export interface ChatComposition {
  /** The middle and the height of the room that chat may take, in percent of the canvas. It is never cut off. */
  left: number
  top: number
  height: number
  letters: number
}

export function composeChat(
  { format, ...stage }: Pick<Stage, 'format' | 'width' | 'height'>,
  { heightPercent, widthPercent, xPercent, yPercent }: OverlayStudioWidgetPlacement,
): ChatComposition {
  const { lettersAcross, smallest, largest } = compositions[format]
  const [, , , usual] = homeOf('chat', { format })
  const height = heightPercent ?? usual
  const letters = Math.min(Math.max((stage.width * widthPercent) / 100 / lettersAcross, smallest), largest)
  const middle = keptInside({ xPercent, yPercent }, { width: widthPercent, height }, CHAT_EDGES)
  return {
    left: middle.xPercent,
    top: middle.yPercent,
    height,
    letters,
  }
}
