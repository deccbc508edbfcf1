import { type Pick, pickFrom } from './fair-pick.ts'

const DIGITS = /[\da-f]{8}/g
/** "expand 16-byte k", as ChaCha wants it beside a key of that length. */
const CONSTANTS = [0x61707865, 0x3120646e, 0x79622d36, 0x6b206574]
const COLUMNS_AND_DIAGONALS = [
  [0, 4, 8, 12],
  [1, 5, 9, 13],
  [2, 6, 10, 14],
  [3, 7, 11, 15],
  [0, 5, 10, 15],
  [1, 6, 11, 12],
  [2, 7, 8, 13],
  [3, 4, 9, 14],
] as const
const ROUNDS = 10

const turned = (word: number, bits: number) => (word << bits) | (word >>> (32 - bits))

/** One block of the ChaCha20 stream cipher. */
function block(start: Uint32Array): Uint32Array {
  const words = start.slice()
  const mix = (into: number, from: number, target: number, bits: number) => {
    words[into]! += words[from]!
    words[target] = turned(words[target]! ^ words[into]!, bits)
  }
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [a, b, c, d] of COLUMNS_AND_DIAGONALS) {
      mix(a, b, d, 16)
      mix(c, d, b, 12)
      mix(a, b, d, 8)
      mix(c, d, b, 7)
    }
  }
  return words.map((word, place) => word + start[place]!)
}

/**
 * Chance that several pages share: with the same seed, a random UUID, and the same part of the show they all pick alike.
 * Without the seed nobody can foresee it.
 */
export function sharedPick(seed: string, part: number, turn = 0): Pick {
  const key = (seed.replaceAll('-', '').match(DIGITS) ?? []).map((digits) => Number.parseInt(digits, 16))
  const start = new Uint32Array(16)
  start.set([...CONSTANTS, ...key.slice(0, 4), ...key.slice(0, 4)])
  start[14] = part
  start[15] = turn
  let drawn: Uint32Array = new Uint32Array(0)
  let place = 0
  return pickFrom(() => {
    if (place === drawn.length) {
      drawn = block(start)
      start[12]! += 1
      place = 0
    }
    place += 1
    return drawn[place - 1]!
  })
}

/** The list in an order of chance. */
export function shuffled<Item>(items: readonly Item[], pick: Pick): Item[] {
  const mixed = [...items]
  for (let last = mixed.length - 1; last > 0; last -= 1) {
    const other = pick(last + 1)
    ;[mixed[last], mixed[other]] = [mixed[other]!, mixed[last]!]
  }
  return mixed
}
