import type { Point } from './canvas-box.ts'

/** A box by its edges, in percent of the canvas. */
export interface Edges {
  x: readonly [left: number, centre: number, right: number]
  y: readonly [top: number, middle: number, bottom: number]
}

export function edgesOf(centre: Point, width: number, height: number): Edges {
  const around = (at: number, size: number) => [at - size / 2, at, at + size / 2] as const
  return { x: around(centre.x, width), y: around(centre.y, height) }
}

/** The canvas' own lines: where aligned boxes stand, and its middle. */
const canvas: Edges = { x: [2, 50, 98], y: [2, 50, 98] }

export interface Guided {
  centre: Point
  /** Where a line shows what the box stands in line with. */
  lines: Partial<Point>
}

interface Snap {
  /** How far the box has to move. */
  off: number
  line: number
}

function snaps(own: readonly number[], others: readonly (readonly number[])[]): Snap[] {
  return own.flatMap((edge) => others.flat().map((line) => ({ off: line - edge, line })))
}

function nearest(all: readonly Snap[], reach: number): Snap | undefined {
  let best: Snap | undefined
  for (const snap of all) {
    const { off } = snap
    if (Math.abs(off) <= reach && Math.abs(off) < Math.abs(best?.off ?? Infinity)) best = snap
  }
  return best
}

/** The lines at which a box stands beside another one, with room for what their design draws between them. */
function besides([first, , last]: Edges['x'], others: readonly Edges['x'][], room: number): Snap[] {
  if (room === 0) return []
  return others.flatMap(([start, , end]) => [
    { off: start - room - last, line: start - room },
    { off: end + room - first, line: end + room },
  ])
}

/**
 * Brings a box in line with the canvas or another box, or beside one, when it is that close to it. Boxes that stand side
 * by side keep `room` between them.
 */
export function guided(
  centre: Point,
  size: Point,
  others: readonly Edges[],
  reach: Point,
  room: Point = { x: 0, y: 0 },
): Guided {
  const own = edgesOf(centre, size.x, size.y)
  const along = (axis: 'x' | 'y') => {
    const lines = others.map((edges) => edges[axis])
    return nearest(
      [...snaps(own[axis], [canvas[axis], ...lines]), ...besides(own[axis], lines, room[axis])],
      reach[axis],
    )
  }
  const [x, y] = [along('x'), along('y')]
  return {
    centre: { x: centre.x + (x?.off ?? 0), y: centre.y + (y?.off ?? 0) },
    lines: { ...(x && { x: x.line }), ...(y && { y: y.line }) },
  }
}
