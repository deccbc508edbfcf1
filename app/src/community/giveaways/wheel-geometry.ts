import { fairPick, type Pick } from './fair-pick.ts'
import type { WheelLabelLayout } from './wheel-event.ts'

/**
 * Where a wheel comes to rest and where its names stand. The wheel has a slice for each entrant, in the entrants' order;
 * slice 0 is centred at the top, the others follow clockwise, and so do all angles. The pointer stands at the top and
 * doesn't turn.
 */

const noEntrants = 'The wheel needs at least one entrant.'
/** From here on, the slices are so thin that names run along the radius. */
const RADIAL_FROM = 10
/** How far from the middle of its slice the pointer may rest, in thousandths of a slice: never near an edge. */
const OFF_CENTRE = 350

const rounded = (value: number) => (Math.sign(value) * Math.round(Math.abs(value) * 10_000)) / 10_000 || 0
const between = (least: number, most: number, value: number) => Math.max(least, Math.min(most, value))
/** The same direction in [0, 360). */
export const turned = (degrees: number): number => ((degrees % 360) + 360) % 360
/** The same direction in [-180, 180). */
const halfTurned = (degrees: number) => turned(degrees + 180) - 180

/** How far the wheel turns until one of the winner's slices is under the pointer. */
export function wheelLandingRotation(
  entrants: readonly string[],
  winner: string,
  pick: Pick,
  fullTurns?: number,
): number {
  if (!Array.isArray(entrants) || entrants.length === 0) throw new Error(noEntrants)
  const slices = entrants.flatMap((name, index) => (name === winner ? [index] : []))
  if (slices.length === 0) throw new Error('The winner must be on the wheel.')
  const slice = 360 / entrants.length
  const landing = slices[pick(slices.length)] ?? slices[0]!
  const turns = Number.isFinite(fullTurns) ? Math.max(1, Math.floor(fullTurns!)) : 5 + pick(3)
  const offset = ((pick(2 * OFF_CENTRE + 1) - OFF_CENTRE) / 1000) * slice
  return rounded(turns * 360 - landing * slice + offset)
}

export function calculateWheelTargetRotation(
  entrants: readonly string[],
  winner: string,
  fullTurns?: number,
  pick = fairPick,
): number {
  return wheelLandingRotation(entrants, winner, pick, fullTurns)
}

export function wheelSliceUnderPointer(entrantCount: number, rotationDegrees: number): number {
  const count = Math.max(1, entrantCount)
  const slice = 360 / count
  return Math.floor(turned(slice / 2 - rotationDegrees) / slice) % count
}

/** The turn that keeps a name upright while the wheel hasn't turned. */
function uprightAtStart(angle: number, radial: boolean): number {
  if (!radial) return angle > 90 && angle < 270 ? angle + 180 : angle
  const turn = halfTurned(angle - 90)
  if (turn > 90) return turn - 180
  return turn < -90 ? turn + 180 : turn
}

/** The turn with which a name is upright once the wheel rests at `rest`. */
function uprightAtRest(angle: number, radial: boolean, rest: number): number {
  let onScreen = halfTurned(angle + rest - (radial ? 90 : 0))
  if (onScreen > 90) onScreen -= 180
  else if (onScreen <= -90) onScreen += 180
  return halfTurned(onScreen - rest)
}

/** A label for each slice. With the rotation at which the wheel will rest, all names can be read there. */
export function calculateWheelLabelLayouts(entrantCount: number, finalRotationDegrees?: number): WheelLabelLayout[] {
  if (!Number.isInteger(entrantCount) || entrantCount < 1) throw new Error(noEntrants)
  const radial = entrantCount >= RADIAL_FROM
  const slice = 360 / entrantCount
  const radius = entrantCount === 1 ? 0 : entrantCount === 2 ? 24 : 31
  const arc = (2 * Math.PI * Math.max(radius, 18)) / entrantCount
  const height = between(2.5, 13, 0.72 * arc)
  const size = {
    widthPercent: rounded(radial ? between(24, 32, 34 - 0.12 * entrantCount) : between(6, 38, 0.82 * arc)),
    heightPercent: rounded(height),
    fontSizePixels: rounded(
      radial
        ? between(9, 24, Math.min(900 / entrantCount, 5.4 * height))
        : between(7, 22, 48 / Math.sqrt(entrantCount)),
    ),
    orientation: radial ? 'radial' : 'tangential',
  } as const
  const rest = Number.isFinite(finalRotationDegrees) ? turned(finalRotationDegrees!) : undefined

  return Array.from({ length: entrantCount }, (_, index) => {
    const angle = index * slice
    const radians = (angle * Math.PI) / 180
    return {
      leftPercent: rounded(50 + Math.sin(radians) * radius),
      topPercent: rounded(50 - Math.cos(radians) * radius),
      rotationDegrees: rounded(rest === undefined ? uprightAtStart(angle, radial) : uprightAtRest(angle, radial, rest)),
      ...size,
    }
  })
}
