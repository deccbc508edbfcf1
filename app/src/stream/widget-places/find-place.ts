import { type Area, shared } from './area.ts'
import { areaAt, HAIR, homeOf, isOfKind, type Picture, type PlacedId, type Standing, sheets } from './boxes.ts'
import type { Home } from './sheets.ts'

function withoutEdge({ left, right, top, bottom }: Area): Area {
  return { left: left + HAIR, right: right - HAIR, top: top + HAIR, bottom: bottom - HAIR }
}

export interface FoundPlace {
  home: Home
  /** What it stands on, since no place was free. */
  on: readonly PlacedId[]
}

/**
 * Where a newcomer stands: at home. Where that would hide something, it takes the first spare place that is free; where none
 * is, one where it hides only what passes, and else it goes home all the same. What only passes keeps nobody from home but
 * those who share it.
 */
export function findPlace(id: PlacedId, picture: Picture, standing: readonly Standing[]): FoundPlace {
  const { format } = picture
  const home = homeOf(id, picture)
  if (isOfKind(id, 'covers') || isOfKind(id, 'behind')) return { home, on: [] }
  const sharesHome = (other: PlacedId) =>
    shared(areaAt(other, homeOf(other, picture), format), areaAt(id, home, format)) > 0
  const others = standing.filter(
    (other) => isOfKind(id, 'passes') || !isOfKind(other.id, 'passes') || sharesHome(other.id),
  )
  const hidden = (place: Home) => {
    const area = withoutEdge(areaAt(id, place, format))
    return others.filter((other) => shared(other.area, area) > 0)
  }
  const [, , wide, high, box] = home
  const roomy = sheets[format].spare.filter(([, , , highest]) => (box ?? high) <= highest)
  const spare = roomy.map(([x, y, widest]): Home => [x, y, Math.min(wide, widest), high, box])
  const places = [home, ...spare]
  const place =
    places.find((each) => hidden(each).length === 0) ??
    places.find((each) => hidden(each).every((other) => isOfKind(other.id, 'passes'))) ??
    home
  return { home: place, on: hidden(place).map((other) => other.id) }
}
