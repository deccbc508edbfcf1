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

/** Whoever pays for the stream is seen, and so are the creator's face and how long they still stream. All others count 1. */
const worth: Partial<Record<PlacedId, number>> = { sponsor: 5, camera: 4, charity: 4, gameplay: 2, subathon: 2 }
/** What runs by is read beside whoever stands there already. */
const worthBehind: typeof worth = { ...worth, ticker: 0.05 }
/** As the pages of a project draw them: of two that share a place, the first is hidden. */
const backToFront: readonly PlacedId[] = [
  ...(['gameplay', 'camera', 'ticker', 'tavrins', 'watermark', 'events', 'goal', 'charity', 'donor-scroller'] as const),
  ...(['creator', 'sponsor', 'countdown', 'chat', 'subathon', 'monthly', 'queue', 'poll'] as const),
]
/** What the one before it loses of that, with words around it. */
const CROWDED = 0.1
/**
 * Shares of that: of a vote, which is gone after some minutes; of a sponsor who has a place, but isn't there yet; of others'
 * homes; and of what is around a face.
 */
const PASSING = 0.3
const EXPECTED = 0.5
const AWAITED = 0.05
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

/** A part of the picture, and what is lost with it. */
interface Stake {
  area: Area
  value: number
}

function stakesOf(id: PlacedId, { id: other, area, around }: Standing, share = 1): Stake[] {
  const [hidden, shown] = backToFront.indexOf(other) < backToFront.indexOf(id) ? [other, id] : [id, other]
  const lost = ((hidden === id ? worthBehind : worth)[hidden] ?? 1) + CROWDED * (worth[shown] ?? 1)
  const value = share * lost * (isOfKind(other, 'passes') ? PASSING : 1)
  return around
    ? [
        { area, value },
        { area: around, value: AROUND * value },
      ]
    : [{ area, value }]
}

/** A torn edge is a loss, and of what is hidden by a quarter nobody can read the rest. */
function lossUnder(area: Area, stakes: readonly Stake[]): number {
  const inner = withoutEdge(area)
  return stakes.reduce((sum, stake) => {
    const hidden = shared(stake.area, inner) / Math.min(sizeOf(stake.area), sizeOf(area))
    return hidden > 0 ? sum + stake.value * Math.min(1, 0.4 + 3 * hidden) : sum
  }, 0)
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
  const keepsAway = (other: Standing) =>
    isOfKind(id, 'passes') || !isOfKind(other.id, 'passes') || shared(homeArea(other.id), own) > 0
  const isHome = [...standing.filter(keepsAway), ...expected].every(({ area }) => !hides(own, area))
  if (isHome) return { home, on: [] }

  const known = [...standing, ...expected].map((other) => other.id)
  const awaited = placedIds.filter((other) => other !== id && isOfKind(other, 'lasts') && !known.includes(other))
  const stakes = [
    ...standing.flatMap((other) => stakesOf(id, other)),
    ...expected.flatMap((other) => stakesOf(id, other, EXPECTED)),
    ...awaited.flatMap((other) => stakesOf(id, { id: other, area: homeArea(other) }, AWAITED)),
  ]
  const lossAt = (place: Home) => {
    const area = areaAt(id, place, format)
    const far = Math.hypot(place[0] - home[0], place[1] - home[1]) / 100
    const inward = Math.min(area.left, 100 - area.right) / 50
    return lossUnder(area, stakes) + FAR * far + MIDDLE * inward
  }
  const places = placesBeside(home, own, [...standing, ...expected], edges[format])
  const [best] = places.map((place) => ({ place, loss: lossAt(place) })).toSorted((one, other) => one.loss - other.loss)
  const { place } = best!
  const hidden = standing.filter(({ area }) => hides(areaAt(id, place, format), area))
  return { home: place, on: hidden.map((other) => other.id) }
}
