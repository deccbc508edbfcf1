import './names-reel.css'
import { element } from '@qiv/events/element'
import { sharedPick, shuffled } from '../shared-chance.ts'
import { spun } from './spin-curve.ts'

/** How many names are drawn at once; the outermost can't be seen. */
const ROWS = 7
const MIDDLE = 3
/** While the reel is fast, so many names pass in a second. */
const NAMES_PER_SECOND = 7

export interface NamesReelOptions {
  entrants: readonly string[]
  winner: string
  seed: string
  /** In milliseconds, of the reel's own turn. */
  length: number
  elapsed: number
}

export interface NamesReel {
  readonly root: HTMLElement
  stop(): void
}

/** The names in an order of chance, over and over, so that the winner comes by where the reel will stop. */
function namesOf({ entrants, winner, seed }: NamesReelOptions, last: number): (row: number) => string {
  const order = shuffled(entrants, sharedPick(seed, 0))
  const first = order.indexOf(winner) - last
  return (row) => order[(((row + first) % order.length) + order.length) % order.length]!
}

/** A drum of names that is turned once and rolls out. */
export function createNamesReel(options: NamesReelOptions): NamesReel {
  const { length, elapsed } = options
  const last = Math.round((length / 1000) * NAMES_PER_SECOND)
  const nameAt = namesOf(options, last)
  const rows = Array.from({ length: ROWS }, () => element('p', { class: 'reelName', dir: 'auto' }))
  const root = element('div', { class: 'namesReel' }, ...rows)
  const startedAt = performance.now() - elapsed
  let frame = 0

  function draw(): void {
    const moment = (performance.now() - startedAt) / length
    const at = spun(moment) * last
    const top = Math.floor(at) - MIDDLE
    for (let row = top; row < top + ROWS; row += 1) {
      const line = rows[((row % ROWS) + ROWS) % ROWS]!
      const name = nameAt(row)
      if (line.textContent !== name) line.textContent = name
      const away = row - at
      const angle = away * 22
      line.style.transform = `rotateX(${(-angle).toFixed(2)}deg) translateZ(3.3em)`
      line.style.opacity = Math.max(0, 1 - Math.abs(away) * 0.46).toFixed(3)
    }
    if (moment < 1) frame = requestAnimationFrame(draw)
  }
  frame = requestAnimationFrame(draw)
  return { root, stop: () => cancelAnimationFrame(frame) }
}
