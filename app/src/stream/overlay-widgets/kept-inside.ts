import { isRecord } from '../../base/core/normalize.ts'

/** How far a widget keeps from the edges of the picture, in percent of it. Without a value it may hang over. */
export interface KeptEdges {
  x?: number
  y?: number
}

interface Centre {
  xPercent: number
  yPercent: number
}

function kept(centre: number, size: number, edge: number | undefined): number {
  if (edge === undefined) return centre
  const first = edge + size / 2
  return Math.min(Math.max(centre, first), Math.max(first, 100 - first))
}

/** Where a widget is drawn that was placed there: the stream and the editor's canvas ask the same. */
export function keptInside(
  { xPercent, yPercent }: Centre,
  { width, height }: { width: number; height: number },
  { x, y }: KeptEdges,
): Centre {
  return { xPercent: kept(xPercent, width, x), yPercent: kept(yPercent, height, y) }
}

export function normalizeKeptEdges(value: unknown): KeptEdges {
  const isEdge = (edge: unknown): edge is number => typeof edge === 'number' && edge >= 0 && edge <= 50
  if (!isRecord(value)) return {}
  return { ...(isEdge(value.x) && { x: value.x }), ...(isEdge(value.y) && { y: value.y }) }
}
