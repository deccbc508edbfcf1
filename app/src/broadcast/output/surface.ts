import type { BroadcastCanvasMode } from '../devices/broadcast-plan.ts'
import { type BroadcastCanvas, type CanvasSize, canvasSizes } from '../shared/canvas.ts'

/** Where a canvas lies in the window that composes it, in pixels. */
export interface CanvasArea extends CanvasSize {
  x: number
  y: number
}

const landscape = { x: 0, y: 0, ...canvasSizes.landscape }
const portrait = { x: 0, y: 0, ...canvasSizes.portrait }

/** Both formats stand side by side in one window, so that a film or a camera is opened once for both. */
const areas: Readonly<Record<BroadcastCanvasMode, Partial<Record<BroadcastCanvas, CanvasArea>>>> = {
  landscape: { landscape },
  portrait: { portrait },
  dual: { landscape, portrait: { ...portrait, x: landscape.width } },
}

export function isCanvasMode(mode: unknown): mode is BroadcastCanvasMode {
  return typeof mode === 'string' && Object.hasOwn(areas, mode)
}

/** Nothing for a canvas that this output doesn't have. */
export function canvasArea(mode: BroadcastCanvasMode, canvas: BroadcastCanvas): CanvasArea | undefined {
  return areas[mode][canvas]
}

export function surfaceSize(mode: BroadcastCanvasMode): CanvasSize {
  const all = Object.values(areas[mode])
  return {
    width: Math.max(...all.map(({ x, width }) => x + width)),
    height: Math.max(...all.map(({ y, height }) => y + height)),
  }
}
