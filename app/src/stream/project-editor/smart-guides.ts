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

function nearest(own: readonly number[], others: readonly number[], reach: number) {
  let best: { off: number; line: number } | undefined
  for (const edge of own) {
    for (const line of others) {
      const off = line - edge
      if (Math.abs(off) <= reach && Math.abs(off) < Math.abs(best?.off ?? Infinity)) best = { off, line }
    }
  }
  return best
}

/** Brings a box in line with the canvas or another box when it is that close to it. */
export function guided(centre: Point, size: Point, others: readonly Edges[], reach: Point): Guided {
  const own = edgesOf(centre, size.x, size.y)
  const all = [canvas, ...others]
  const x = nearest(
    own.x,
    all.flatMap((edges) => edges.x),
    reach.x,
  )
  const y = nearest(
    own.y,
    all.flatMap((edges) => edges.y),
    reach.y,
  )
  return {
    centre: { x: centre.x + (x?.off ?? 0), y: centre.y + (y?.off ?? 0) },
    lines: { ...(x && { x: x.line }), ...(y && { y: y.line }) },
  }
}
