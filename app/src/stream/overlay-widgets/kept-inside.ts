import { isRecord } from '../../base/core/normalize.ts'

/** How far a widget keeps from two opposite edges of the picture, in percent of it. */
export type KeptEdge = number | readonly [before: number, after: number]

/** Without a value it may hang over. */
export interface KeptEdges {
  x?: KeptEdge
  y?: KeptEdge
}

interface Centre {
  xPercent: number
  yPercent: number
}

function kept(centre: number, size: number, edge: KeptEdge | undefined): number {
  if (edge === undefined) return centre
  const [before, after] = typeof edge === 'number' ? [edge, edge] : edge
  const first = before + size / 2
  return Math.min(Math.max(centre, first), Math.max(first, 100 - after - size / 2))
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
  const isShare = (share: unknown) => typeof share === 'number' && share >= 0 && share <= 100
  const isEdge = (edge: unknown): edge is KeptEdge =>
    Array.isArray(edge) ? edge.length === 2 && edge.every(isShare) : isShare(edge)
  if (!isRecord(value)) return {}
  return { ...(isEdge(value.x) && { x: value.x }), ...(isEdge(value.y) && { y: value.y }) }
}
