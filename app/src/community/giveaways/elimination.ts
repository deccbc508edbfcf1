import { standingFinalSpinSeconds } from './giveaway-reveal.ts'
import { sharedPick, shuffled } from './shared-chance.ts'
import { survivorColours } from './wheel-colours.ts'

/** One entry on the wheel of an elimination. */
export interface Slice {
  /** The viewer's name; somebody with several entries has several slices. */
  readonly n: string
  /** Its place among the entrants at the start, which no other slice has. */
  readonly i: number
  readonly colour: string
}

type Clash = (slice: Slice | undefined, other: Slice | undefined) => boolean

/** Neighbours of one colour would look like one large slice. */
const clashes: Clash = (slice, other) => slice !== undefined && slice.colour === other?.colour

function intoGap(placed: Slice[], slice: Slice): void {
  const gap = placed.findIndex(
    (after, place) => place > 0 && !clashes(placed[place - 1], slice) && !clashes(slice, after),
  )
  placed.splice(gap < 0 ? placed.length : gap, 0, slice)
}

/** Orders slices so that neighbours differ in colour wherever that is possible, also across the wheel's seam. */
export function settle(slices: readonly Slice[]): Slice[] {
  const left = [...slices]
  const placed: Slice[] = []
  while (left.length > 0) {
    const fitting = left.findIndex((slice) => !clashes(placed.at(-1), slice))
    const [next] = left.splice(Math.max(0, fitting), 1)
    if (fitting < 0) intoGap(placed, next!)
    else placed.push(next!)
  }
  if (placed.length > 2 && clashes(placed.at(-1), placed[0])) intoGap(placed, placed.pop()!)
  return placed
}

/** What is needed to know an elimination at any moment, without having seen what came before. */
export interface Elimination {
  readonly slices: readonly Slice[]
  readonly survivor: Slice
  readonly spins: number
  /** The slice that this spin takes off the wheel. */
  out(spin: number): Slice
  /** The wheel's slices while this spin runs, as they stand after so many of its shuffles. */
  arrange(spin: number, shuffle: number): Slice[]
  /** Where within its slice the pointer rests after this spin, from -0.35 to 0.35. */
  lean(spin: number): number
}

const PART = { survivor: 0, order: 1, spins: 2 }
const LEAN = 350

/** All pages that show a draw have its seed, and see the same slices leave at the same time. */
export function createElimination(entrants: readonly string[], winner: string, seed: string): Elimination {
  const viewers = [...new Set(entrants)]
  const colours = new Map(viewers.map((name, place) => [name, survivorColours[place % survivorColours.length]!]))
  const slices = entrants.map((n, i) => ({ n, i, colour: colours.get(n)! }))
  const own = slices.filter(({ n }) => n === winner)
  const candidates = own.length > 0 ? own : slices
  const survivor = candidates[sharedPick(seed, PART.survivor)(candidates.length)]!
  const others = slices.filter((slice) => slice !== survivor)
  const order = shuffled(others, sharedPick(seed, PART.order))

  return {
    slices: settle(slices),
    survivor,
    spins: order.length,
    out: (spin) => order[spin]!,
    arrange: (spin, shuffle) =>
      settle(shuffled([survivor, ...order.slice(spin)], sharedPick(seed, PART.spins + spin, 1 + shuffle))),
    lean: (spin) => (sharedPick(seed, PART.spins + spin)(2 * LEAN + 1) - LEAN) / 1000,
  }
}

export interface Timeline {
  /** Milliseconds for each second that a spin has. */
  readonly unit: number
  startOf(spin: number): number
  lengthOf(spin: number): number
  /** The spin that runs so long after the start; -1 before the first. */
  spinAt(elapsed: number): number
}

const INTRO = 2
const OUTRO = 2

/** When each spin begins. With less time than all of them need, every one is shorter by as much. */
export function eliminationTimeline(spins: number, spinSeconds: number, length: number): Timeline {
  const ordinary = Math.max(0, spins - 1)
  const needed = INTRO + ordinary * spinSeconds + (spins > 0 ? standingFinalSpinSeconds : 0) + OUTRO
  const unit = Math.min(1000, length / needed)
  return {
    unit,
    startOf: (spin) => (INTRO + spin * spinSeconds) * unit,
    lengthOf: (spin) => (spin < ordinary ? spinSeconds : standingFinalSpinSeconds) * unit,
    spinAt: (elapsed) => Math.min(spins - 1, Math.max(-1, Math.floor((elapsed / unit - INTRO) / spinSeconds))),
  }
}
