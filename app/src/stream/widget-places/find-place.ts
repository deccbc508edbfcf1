import { type Area, shared, sizeOf } from './area.ts'
import {
  areaAt,
  hides,
  homeOf,
  isOfKind,
  type Picture,
  type PlacedId,
  placedIds,
  type Standing,
  withoutEdge,
} from './boxes.ts'
import type { Home } from './sheets.ts'

/** Whoever pays for the stream is seen, and so is the creator's face. All others count 1. */
const worth: Partial<Record<PlacedId, number>> = { sponsor: 5, camera: 4, charity: 4, gameplay: 2 }
/**
 * Shares of that: of a vote, which is gone after some minutes; of a sponsor who has a place, but isn't there yet; of others'
 * homes; and of what is around a face.
 */
const PASSING = 0.2
const EXPECTED = 0.25
const AWAITED = 0.1
const AROUND = 0.05
/** What it costs to stand in the middle of the picture, or across the picture from one's home. */
const MIDDLE = 0.1
const FAR = 0.1
/** Between neighbours, in percent of the picture. */
const GAP = 0.5

/** How much of the picture others may take. Below a tall one, telephones lay their own things over it. */
const edges: Record<Picture['format'], Area> = {
  landscape: { left: 4, right: 98, top: 1, bottom: 99.5 },
  portrait: { left: 1.5, right: 98.5, top: 0, bottom: 80 },
}

export interface FoundPlace {
  home: Home
  /** What it stands on, since no place was free. */
  on: readonly PlacedId[]
}

/** All places in line with what stands there, or beside it, and with the picture's edges. */
function placesBeside(home: Home, size: Area, standing: readonly Standing[], edge: Area): Home[] {
  const [x, y, ...shape] = home
  const [wide, high] = [(size.right - size.left) / 2, (size.bottom - size.top) / 2]
  const areas = standing.map(({ area }) => area)
  const across = areas.flatMap(({ left, right }) => [left - GAP - wide, left + wide, right - wide, right + GAP + wide])
  const down = areas.flatMap(({ top, bottom }) => [top - GAP - high, bottom + GAP + high])
  const isWithin = (at: number, half: number, first: number, last: number) => at - half >= first && at + half <= last
  const xs = new Set([x, edge.left + wide, edge.right - wide, ...across])
  const ys = [...new Set([y, edge.top + high, edge.bottom - high, ...down])]
  return [...xs]
    .filter((each) => each === x || isWithin(each, wide, edge.left, edge.right))
    .flatMap((each) =>
      ys.filter((at) => at === y || isWithin(at, high, edge.top, edge.bottom)).map((at): Home => [each, at, ...shape]),
    )
}

/**
 * Where a newcomer stands: at home, or as near to it as it hides nothing; on a full picture, where least is lost. What only
 * passes keeps nobody from home but those who share it. Whoever is `expected` has a place of their own already.
 */
export function findPlace(
  id: PlacedId,
  picture: Picture,
  standing: readonly Standing[],
  expected: readonly Standing[] = [],
): FoundPlace {
  const { format } = picture
  const home = homeOf(id, picture)
  if (isOfKind(id, 'covers') || isOfKind(id, 'behind')) return { home, on: [] }
  const homeArea = (other: PlacedId) => areaAt(other, homeOf(other, picture), format)
  const own = homeArea(id)
  const others = standing.filter(
    (other) => isOfKind(id, 'passes') || !isOfKind(other.id, 'passes') || shared(homeArea(other.id), own) > 0,
  )
  const hiddenAt = (place: Home, among = others) =>
    among.filter((other) => hides(areaAt(id, place, format), other.area))
  if (hiddenAt(home, [...others, ...expected]).length === 0) return { home, on: [] }

  const worthOf = (other: PlacedId) => {
    const isReal = other === 'camera' || other === 'gameplay'
    const most = Math.max(worth[other] ?? 1, isReal ? 0 : (worth[id] ?? 1))
    return most * (isOfKind(other, 'passes') ? PASSING : 1)
  }
  const known = [...others, ...expected].map((other) => other.id)
  const homeless = placedIds.filter((other) => other !== id && isOfKind(other, 'lasts') && !known.includes(other))
  const awaited = homeless.map((other) => ({ id: other, area: homeArea(other) }))
  const lossAt = (place: Home) => {
    const area = areaAt(id, place, format)
    const inner = withoutEdge(area)
    /** A torn edge is a loss, and of what is hidden by a quarter nobody can read the rest. */
    const shareOf = (other: Area) => {
      const hidden = shared(other, inner) / Math.min(sizeOf(other), sizeOf(area))
      return hidden > 0 ? Math.min(1, 0.3 + 3 * hidden) : 0
    }
    const lose = (sum: number, { id: other, area: seen, around }: Standing) =>
      sum + worthOf(other) * (shareOf(seen) + (around ? AROUND * shareOf(around) : 0))
    const far = Math.hypot(place[0] - home[0], place[1] - home[1]) / 100
    const inward = Math.min(area.left, 100 - area.right) / 50
    return (
      others.reduce(lose, 0) +
      EXPECTED * expected.reduce(lose, 0) +
      AWAITED * awaited.reduce(lose, 0) +
      FAR * far +
      MIDDLE * inward
    )
  }
  const places = placesBeside(home, own, [...others, ...expected], edges[format]).map((place) => ({
    place,
    loss: lossAt(place),
  }))
  const { place } = places.reduce((best, each) => (each.loss < best.loss ? each : best))
  return { home: place, on: hiddenAt(place).map((other) => other.id) }
}
